// The arena: tournaments against lords of other servers, one after the other as long as somebody looks at
// them. The lords of this world take part in the same one. Each fight is decided by three lines of soldiers.
#include "practice/features/activities/Arena.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <map>
#include <string>
#include <utility>

#include "practice/Battle.h"
#include "practice/features/Runes.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

enum Stage : int64_t { SIGN_UP = 1, PRESELECTION, LAST_32, LAST_16, LAST_8, LAST_4, FINAL, OVER };
enum Phase : int64_t { before, running, after };
constexpr int64_t divisions = 3, lines = 3, rounds = 3;  // of the preselection, which leaves 32
constexpr int64_t entrants = 32 << rounds;
constexpr int64_t betPrice = 10, betsOfOne = 5;
constexpr int64_t ofPast = 10'000;  // added to the numbers of matches of the tournament before

/// A tournament from the sign-up until its results go. All that is told of its times follows from this.
struct Part {
  int64_t stage;
  Phase phase;
  int64_t time, round = 1;
};
const std::vector<Part> parts = [] {
  std::vector<Part> parts{{SIGN_UP, running, 10 * minute}};
  for (int64_t round = 1; round <= rounds; ++round) parts.push_back({PRESELECTION, running, minute, round});
  for (int64_t stage = LAST_32; stage <= FINAL; ++stage) {
    parts.push_back({stage, before, 2 * minute});  // for bets
    parts.push_back({stage, running, minute});
    if (stage < FINAL) parts.push_back({stage, after, minute});
  }
  parts.push_back({OVER, after, 10 * minute});
  return parts;
}();

/// From Monday on, by the clock on the wall.
int64_t weekday(int64_t time) {
  const std::time_t seconds = time / 1000;
  return (std::localtime(&seconds)->tm_wday + 6) % 7 + 1;
}

/// How far the tournament has come; past ones went without the lord.
struct Progress {
  int64_t stage;
  Phase phase;
  bool isPast = false;
  bool isFought(int64_t ofStage) const { return ofStage < stage || (ofStage == stage && phase == after); }
};

using Lines = std::array<Army, lines>;
struct Player {
  int64_t id;
  std::string name;
  Lines lines;
  const Lord* lord = nullptr;  // of this world
  int64_t power() const {
    double sum = 0;
    for (const Army& line : lines) sum += strengthOf(line);
    return int64_t(sum);
  }
};

struct Match {
  int64_t id, stage;
  Player attacker, defender;
  Battle fight(size_t line) const {
    Battle battle{.attackers = {{.name = attacker.name, .army = attacker.lines[line]}},
                  .defenders = {{.name = defender.name, .army = defender.lines[line]}}};
    battle.fight();
    return battle;
  }
  /// Lines, by the attacker. Whoever stands in a later match has won all earlier ones, so they are asked for
  /// again and again, and fought once.
  int64_t won() const {
    static std::map<std::pair<Lines, Lines>, int64_t> known;
    constexpr size_t enough = 5000;
    if (known.size() > enough) known.clear();
    const auto [match, isNew] = known.try_emplace({attacker.lines, defender.lines});
    for (size_t line = 0; isNew && line < lines; ++line) match->second += fight(line).won;
    return match->second;
  }
  const Player& winner() const { return won() > 1 ? attacker : defender; }
};

class Arena;
/// What runs at the moment.
struct Tournament {
  explicit Tournament(World&) {}
  std::map<const Lord*, Arena*, ByAge> arenas;  // of all players
  Arena* leader = nullptr;  // who has opened it, and whose clock it follows; null: none runs
  Progress now{SIGN_UP, running};
  size_t part = 0;
  std::vector<int64_t> starts = std::vector<int64_t>(parts.size() + 1);  // of the parts, and the end
  bool isSeen = false;
  int64_t number = 0;
};

class Arena final : public Activity {
 public:
  Arena(Lord& lord, const RunningActivity& about);
  ~Arena() override;
  /// Whoever comes when none runs finds the sign-up open.
  void visit();
  /// When a stage is fought; the sign-up, when it is open.
  int64_t startOf(int64_t stage, int64_t round = 1) const;

 private:
  // ---- the tournament
  void open();
  void enter(size_t part);
  void advance();
  /// That part is over for the lord.
  void end(const Progress& part);
  void awardPrize();
  int64_t endOf(int64_t stage) const;
  int64_t left() const { return leftUntil(tournament_.starts[tournament_.part + 1]) / 1000; }

  Player self() const;
  Match preselection(int64_t round) const;
  int64_t roundsFought() const;
  /// One that is lost is the last.
  int64_t winsIn(int64_t rounds) const;
  bool isOut() const;
  /// `withLords`: of this tournament; the one before went without them.
  std::vector<Player> players(int64_t group, int64_t stage, bool withLords) const;
  std::vector<Match> matches(int64_t group, int64_t stage, bool withLords) const;
  bool isOwn(const Match& match) const {
    return match.attacker.lord == &lord || match.defender.lord == &lord;
  }
  /// Which stage and place a match's number says.
  Match match(int64_t id) const;
  bool isFought(const Match& match) const {
    return match.id >= ofPast || tournament_.now.isFought(match.stage);
  }

  // ---- what the client is told
  void tellInfo(int64_t group, bool isPast);
  void tellResults(int64_t stage);
  Value matchOf(const Match& match, const Progress& now) const;
  using Bets = std::array<int64_t, 2>;  // on the attacker and the defender
  Bets ownBets(const Match& match) const;
  Bets allBets(const Match& match) const;
  static double odds(const Bets& bets, size_t winner) {
    return double((bets[0] + bets[1]) * 100 / bets[winner]) / 100;
  }
  Value bracket(int64_t group, const Progress& now) const;
  Value timetable() const;
  Value signUps() const;
  Value fights(const Match& match) const;
  Value schedule(const Value& c) const;
  Value report(const Value& c) const;
  bool admits(int64_t group) const;
  void signUp(int64_t group);
  void bet(const Value& c);
  Value ownReports() const;
  Value records() const;

  Value formation(const Value& more = {}) const;
  void saveLine(const Value& c);
  void exchangeLines(const Value& c);

  void keep(Memory& memory) override;

  Tournament& tournament_ = lord.world.part<Tournament>();
  int64_t group_ = 0, shown_ = 1;  // the lord's division; the one that he looks at
  std::map<int64_t, Bets> bets_;   // his own, by match
  int64_t betsLeft_ = betsOfOne;

  /// Who fights in a line of his formation.
  struct WornRune {
    int64_t id = 0, index = 0;
    void keep(Memory& memory) { memory("id", id)("index", index); }
  };
  struct Line {
    int64_t ship = 0;
    Army army = {};
    Value heroes = Value::table();
    std::vector<WornRune> runes = {};
    void keep(Memory& memory) { memory("ship", ship)("army", army)("heros", heroes)("runes", runes); }
  };
  std::map<int64_t, Line> lines_;
};

Arena::Arena(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
  using enum MsgType;
  const auto answer = [this](MsgType type, std::function<Value(const Value&)> content) {
    on(type, [this, type, content](const Value& c) { lord.tell(type, content(c)); });
  };
  on(PVP_INFO, [this](const Value& c) {
    visit();
    tellInfo(c["id"].toInt(), c["history"].toBool());
  });
  on(PVP_SIGN_UP, [this](const Value& c) { signUp(c["id"].toInt()); });
  on(PVP_BET, [this](const Value& c) { bet(c); });
  answer(PVP_DETAIL_SCHEDULE, [this](const Value& c) { return schedule(c); });
  answer(PVP_PRESELECTION_RECORD, [this](const Value&) { return Value::table({{"record", records()}}); });
  answer(PVP_PERSONAL_WAR_REPORT, [this](const Value&) { return Value::table({{"list", ownReports()}}); });
  answer(PVP_TWO_PLAYER_WAR_REPORT, [this](const Value& c) {
    const Match one = match(c["id"].toInt());
    return Value::table({{"list", isFought(one) ? fights(one) : Value::list()}});
  });
  answer(PVP_WAR_REPORT_DETAIL, [this](const Value& c) { return report(c); });
  answer(PVP_FORMATION_INFO, [this](const Value&) { return formation(); });
  on(PVP_FORMATION_SET, [this](const Value& c) { saveLine(c); });
  on(PVP_FORMATION_EXCHANGE, [this](const Value& c) { exchangeLines(c); });
  if (!lord.isNeighbour()) tournament_.arenas[&lord] = this;
}

Arena::~Arena() {
  tournament_.arenas.erase(&lord);
  if (tournament_.leader == this) tournament_.leader = nullptr;
}

// ---------------------------------------------------------------- the tournament

void Arena::visit() {
  if (!tournament_.leader) open();
  tournament_.isSeen = true;
}

/// A tournament goes on from where it was.
void Arena::keep(Memory& memory) {
  memory("lines", lines_)("group", group_)("bets", bets_)("betsLeft", betsLeft_);
  if (memory.reads ? tournament_.leader || !memory.has("starts") : tournament_.leader != this) return;
  std::vector<int64_t> starts = tournament_.starts;
  memory("number", tournament_.number)("starts", starts)("part", tournament_.part)("seen",
                                                                                   tournament_.isSeen);
  if (!memory.reads || starts.size() != tournament_.starts.size()) return;
  tournament_.leader = this;
  tournament_.starts = starts;
  enter(std::min(tournament_.part, parts.size() - 1));
}

void Arena::open() {
  int64_t time = tournament_.starts[0] = serverNow();
  for (size_t i = 0; i < parts.size(); ++i) tournament_.starts[i + 1] = time += parts[i].time;
  tournament_.leader = this;
  tournament_.isSeen = false;
  ++tournament_.number;
  for (const auto& [one, arena] : tournament_.arenas) {
    arena->group_ = 0;
    arena->bets_.clear();
    arena->betsLeft_ = betsOfOne;
  }
  enter(0);
}

void Arena::enter(size_t part) {
  tournament_.part = part;
  tournament_.now = {parts[part].stage, parts[part].phase};
  lord.schedule({.done = [this](const Lord::Job&) { advance(); }, .until = tournament_.starts[part + 1]});
}

void Arena::advance() {
  // Where somebody has hurried it, all that follows comes earlier, too.
  const int64_t early = tournament_.starts[tournament_.part + 1] - serverNow();
  for (size_t i = tournament_.part + 1; i < tournament_.starts.size(); ++i) tournament_.starts[i] -= early;
  const Progress ended = tournament_.now;
  if (ended.stage == SIGN_UP && !tournament_.isSeen) {
    tournament_.leader = nullptr;
    return;
  }
  tournament_.part + 1 < parts.size() ? enter(tournament_.part + 1) : open();
  for (const auto& [one, arena] : tournament_.arenas) arena->end(ended);
}

void Arena::end(const Progress& part) {
  const bool wasFought = part.stage >= LAST_32 && part.phase == running;
  if (wasFought) tellResults(part.stage);
  if (wasFought && tournament_.now.stage == OVER) awardPrize();
  tellInfo(tournament_.now.stage == part.stage ? shown_ : 0, false);
}

void Arena::awardPrize() {
  if (!group_ || !self().power()) return;
  int64_t place = entrants >> winsIn(rounds);
  for (int64_t stage = LAST_32; stage <= FINAL; ++stage)
    if (std::ranges::any_of(matches(group_, stage, true),
                            [this](const Match& one) { return one.winner().lord == &lord; }))
      place /= 2;
  sendPrize(lord, place, "tid91197", true);
}

int64_t Arena::startOf(int64_t stage, int64_t round) const {
  const auto part = std::ranges::find_if(parts, [&](const Part& one) {
    return one.stage == stage && one.phase != before && one.round == round;
  });
  return tournament_.starts[size_t(part - parts.begin())];
}
int64_t Arena::endOf(int64_t stage) const {
  size_t part = parts.size();
  while (parts[part - 1].stage != stage || parts[part - 1].phase != running) --part;
  return tournament_.starts[part];
}

Player Arena::self() const {
  Player self{lord.uid, lord.name, {}, &lord};
  for (const auto& [line, saved] : lines_) self.lines[size_t(line)] = saved.army;
  return self;
}

/// Who comes from the preselection into the last 32 has beaten three of those who do not.
Match Arena::preselection(int64_t round) const {
  Player other = players(std::max<int64_t>(group_, 1), LAST_32, false)[size_t(10 + round)];
  for (Army& line : other.lines)
    for (auto& [soldier, count] : line) count = count * (1 + round) / 5;
  return {.id = round, .stage = PRESELECTION, .attacker = self(), .defender = other};
}
int64_t Arena::roundsFought() const {
  return tournament_.now.stage == PRESELECTION  ? parts[tournament_.part].round - 1
         : tournament_.now.stage > PRESELECTION ? rounds
                                                : 0;
}
int64_t Arena::winsIn(int64_t rounds) const {
  int64_t wins = 0;
  while (wins < rounds && preselection(wins + 1).won() > 1) ++wins;
  return wins;
}
bool Arena::isOut() const {
  if (!group_) return false;
  if (tournament_.now.stage <= PRESELECTION) return winsIn(roundsFought()) < roundsFought();
  const auto all = matches(group_, std::min<int64_t>(tournament_.now.stage, FINAL), true);
  return std::ranges::none_of(all, [this](const Match& one) {
    return tournament_.now.isFought(one.stage) ? one.winner().lord == &lord : isOwn(one);
  });
}

std::vector<Player> Arena::players(int64_t group, int64_t stage, bool withLords) const {
  constexpr std::array names{"Vilgard", "Itzel", "Kenji", "Ysolde",  "Yusuf",  "Tovar", "Maren",  "Hakon",
                             "Suri",    "Odo",   "Sanna", "Ximena",  "Ragna",  "Tariq", "Emeric", "Liv",
                             "Akira",   "Berit", "Cyrus", "Dalia",   "Einar",  "Farah", "Goran",  "Hana",
                             "Ivar",    "Jora",  "Kamal", "Leofric", "Mirela", "Njal",  "Oriel",  "Petra"};
  if (stage > LAST_32) {
    std::vector<Player> winners;
    for (const Match& one : matches(group, stage - 1, withLords)) winners.push_back(one.winner());
    return winners;
  }
  constexpr double strongest[] = {55'000, 25'000, 9'000};  // of a division, in all three lines
  static const double ofOne = strengthOf(Army{{103, 1}});
  std::vector<Player> all;
  for (int64_t i = 0; i < std::ssize(names); ++i) {
    const int64_t shift = group * 5 + (tournament_.number + 31 - !withLords) * 3;  // others than last time
    const double strength = strongest[group - 1] * (1 - double((i * 11 + shift) % 32) / 50);
    Player player{group * 100 + i, names[size_t(i + group * 2 + shift) % names.size()], {}};
    for (size_t line = 0; line < lines; ++line)
      player.lines[line][103] = int64_t(strength / ofOne * (line == size_t(i) % lines ? 0.4 : 0.3));
    all.push_back(player);
  }
  size_t place = 2;
  for (const auto& [one, arena] : tournament_.arenas) {
    if (!withLords || arena->group_ != group || arena->winsIn(rounds) < rounds) continue;
    all[place] = arena->self();
    place = (place + 17) % all.size();  // friends meet late
  }
  return all;
}

std::vector<Match> Arena::matches(int64_t group, int64_t stage, bool withLords) const {
  const std::vector<Player> all = players(group, stage, withLords);
  std::vector<Match> matches;
  for (size_t i = 0; i + 1 < all.size(); i += 2)
    matches.push_back(
        {(withLords ? 0 : ofPast) + group * 1000 + stage * 100 + int64_t(i) / 2, stage, all[i], all[i + 1]});
  return matches;
}

Match Arena::match(int64_t id) const {
  const auto all = matches(std::clamp<int64_t>(id % ofPast / 1000, 1, divisions),
                           std::clamp<int64_t>(id / 100 % 10, LAST_32, FINAL), id < ofPast);
  return all[size_t(std::max<int64_t>(id % 100, 0)) % all.size()];
}

// ---------------------------------------------------------------- what the client is told

Arena::Bets Arena::ownBets(const Match& match) const {
  const auto bets = bets_.find(match.id);
  return bets == bets_.end() ? Bets{} : bets->second;
}
Arena::Bets Arena::allBets(const Match& match) const {
  Bets all{40 + match.attacker.power() % 97, 40 + match.defender.power() % 89};
  for (const auto& [one, arena] : tournament_.arenas)
    for (const size_t side : {0, 1}) all[side] += arena->ownBets(match)[side];
  return all;
}

Value Arena::matchOf(const Match& match, const Progress& now) const {
  const bool isFought = now.isFought(match.stage);
  const Bets own = ownBets(match), bets = allBets(match);
  const int64_t won = isFought ? match.won() : 0;
  // The one before took as long.
  const int64_t time =
      startOf(match.stage) - (now.isPast ? tournament_.starts.back() - tournament_.starts.front() : 0);
  Value content = Value::table(
      {{"id", match.id},
       {"nid", match.stage},
       {"session", 1},
       {"date", weekday(time)},
       {"time", time},
       {"canBet", !now.isPast && match.stage == now.stage && now.phase == before && !isOwn(match)},
       {"start", isFought ? 1 : 0},
       {"showMails", isFought},
       {"atkWin", won},
       {"defendWin", isFought ? lines - won : 0},
       {"atkBet", bets[0]},
       {"defenBet", bets[1]},
       {"myAtkBet", own[0]},
       {"myDefenBet", own[1]},
       {"atkPL", odds(bets, 0)},
       {"defenPL", odds(bets, 1)}});
  const std::array<const char*, 8> keys[] = {{"atacker", "atkName", "atkServer", "atkFamily", "atkFightPower",
                                              "atkCenterId", "atkAdornment", "atkImage"},
                                             {"defender", "defName", "defServer", "defFamily",
                                              "defFightPower", "defCenterId", "defAdornment", "defImage"}};
  const auto& servers = lord.world.part<StrangeLand>().sides;
  for (const int side : {0, 1}) {
    const Player& player = side == 0 ? match.attacker : match.defender;
    const int64_t look = player.id % 7;
    const Value values[] = {player.id,
                            player.name,
                            servers[player.lord ? 0 : 1 + size_t(look) % 3].name,
                            player.lord ? player.lord->familyName : Value(""),
                            player.power(),
                            10130 - look * 4,
                            look < 4 && !player.lord ? 110 + look * 10 : 0,
                            look % 4 + 1};
    for (size_t i = 0; i < std::size(values); ++i) content.set(keys[side][i], values[i]);
  }
  return content;
}

/// The last seven matches; who fights in the later ones is not known yet.
Value Arena::bracket(int64_t group, const Progress& now) const {
  Value reports = Value::list();
  for (int64_t stage = LAST_8; stage <= FINAL; ++stage)
    for (const Match& one : matches(group, stage, !now.isPast))
      reports.push(stage <= now.stage ? matchOf(one, now) : Value::table({{"id", one.id}, {"nid", stage}}));
  return reports;
}

Value Arena::schedule(const Value& c) const {
  const Progress now = c["history"].toBool() ? Progress{OVER, after, true} : tournament_.now;
  Value list = Value::list();
  for (int64_t stage = LAST_32; stage <= std::min<int64_t>(now.stage, FINAL); ++stage)
    for (const Match& one : matches(c["id"].toInt(), stage, !now.isPast)) list.push(matchOf(one, now));
  return Value::table({{"list", list}});
}

Value Arena::timetable() const {
  Value stages = Value::list();
  for (int64_t stage = SIGN_UP; stage <= FINAL; ++stage)
    stages.push(Value::table({{"status", stage},
                              {"date", weekday(startOf(stage))},
                              {"start", startOf(stage)},
                              {"close", endOf(stage)}}));
  return stages;
}

/// Levels of the town centre, from and to; 0: to the highest.
constexpr std::pair<int64_t, int64_t> levels[] = {{25, 0}, {15, 24}, {5, 14}};
bool Arena::admits(int64_t group) const {
  const auto [least, most] = levels[group - 1];
  const int64_t level = lord.townCentre()["level"].toInt(1);
  return level >= least && (most == 0 || level <= most);
}

Value Arena::signUps() const {
  Value list = Value::list();
  for (int64_t group = 1; group <= divisions; ++group) {
    const auto [least, most] = levels[group - 1];
    const auto isElsewhere = [=](const auto& one) { return one.second->group_ != group; };
    list.push(Value::table({{"id", group},
                            {"level", least},
                            {"maxLv", most},
                            {"size", entrants - std::ranges::count_if(tournament_.arenas, isElsewhere)},
                            {"fightPower", (5 - group) * 48'000'000},
                            {"levelAchieve", int64_t(admits(group))},
                            {"inReg", group == group_}}));
  }
  return list;
}

void Arena::tellInfo(int64_t group, bool isPast) {
  const Progress now = isPast ? Progress{OVER, after, true} : tournament_.now;
  shown_ = group ? group : std::max<int64_t>(group_, 1);
  if (!lord.link) return;  // all these fights take a while
  Value reports = Value::list();
  if (now.stage >= LAST_8)
    reports = bracket(shown_, now);
  else if (now.stage >= LAST_32)
    for (const Match& one : matches(shown_, now.stage, true)) reports.push(matchOf(one, now));
  const int64_t fought = roundsFought(), wins = group_ ? winsIn(fought) : 0;
  lord.tell(MsgType::PVP_INFO, {{"status", now.stage},
                                {"stp", int64_t(now.phase)},
                                {"group", shown_},
                                {"id", shown_},
                                {"name", "B 7"},
                                {"history", isPast},
                                {"inReg", group_ > 0},
                                {"line", std::ssize(lines_) == lines},
                                {"faild", isOut()},
                                {"stages", timetable()},
                                {"list", signUps()},
                                {"election", Value::table({{"join", group_ > 0},
                                                           {"totalUser", entrants},
                                                           {"curUser", entrants >> fought},
                                                           {"curRound", fought + 1},
                                                           {"round", rounds},
                                                           {"countdown", left()},
                                                           {"winTimes", wins},
                                                           {"faild", wins < fought}})},
                                {"vs", Value::table({{"curRound", 1},
                                                     {"round", 1},
                                                     {"countdown", left()},
                                                     {"reports", reports},
                                                     {"betNeedId", int64_t(GEMS)},
                                                     {"betPrice", betPrice},
                                                     {"myBet", betsOfOne - betsLeft_},
                                                     {"betTimes", betsLeft_}})}});
}

/// Each match as it ends, and what the lord has won by his bets.
void Arena::tellResults(int64_t stage) {
  for (const Match& one : lord.link ? matches(shown_, stage, true) : std::vector<Match>())
    lord.tell(MsgType::PVP_MATCH_DATA_UPDATE, {{"group", shown_},
                                               {"stp", int64_t(tournament_.now.phase)},
                                               {"curRound", 1},
                                               {"countdown", 0},
                                               {"reportId", one.id},
                                               {"atkWin", one.won()},
                                               {"defendWin", lines - one.won()},
                                               {"start", 1}});
  for (const auto& [id, bets] : bets_) {
    const Match one = match(id);
    const size_t winner = one.won() > 1 ? 0 : 1;
    if (one.stage != stage || !bets[winner]) continue;
    lord.give({{GEMS, int64_t(double(bets[winner] * betPrice) * odds(allBets(one), winner))}});
  }
}

void Arena::signUp(int64_t group) {
  visit();
  if (tournament_.now.stage != SIGN_UP) return lord.refuse("ACTIVITY_NO_OPEN");
  if (group && !admits(group)) return lord.refuse("NOT_MATCH_LVLIMIT");
  group_ = group;
  lord.tell(MsgType::PVP_SIGN_UP, {{"list", signUps()}, {"inReg", group_ > 0}});
}

void Arena::bet(const Value& c) {
  const Match one = match(c["id"].toInt());
  if (isFought(one) || one.stage != tournament_.now.stage || tournament_.now.phase != before)
    return lord.refuse("CANT_BET_STATUS");
  if (isOwn(one)) return lord.refuse("COMPETITON_CANT_BET_SELF_OR_RIVAL");
  if (betsLeft_ <= 0) return lord.refuse("BET_TIMES_NOTENOUGHT");
  if (!lord.pay({{GEMS, betPrice}})) return;
  --betsLeft_;
  ++bets_[one.id][c["index"].toInt() == 1 ? 0 : 1];
  lord.tell(MsgType::PVP_BET,
            with(matchOf(one, tournament_.now),
                 {{"group", c["group"]}, {"myBet", betsOfOne - betsLeft_}, {"betTimes", betsLeft_}}));
}

// ---------------------------------------------------------------- reports

/// One for each line.
Value Arena::fights(const Match& match) const {
  Value list = Value::list();
  for (int64_t road = 0; road < lines; ++road)
    list.push(Value::table({{"id", match.id * 10 + road},
                            {"nid", match.stage},
                            {"name", "B 7"},
                            {"session", 1},
                            {"road", road},
                            {"time", startOf(match.stage)},
                            {"attacker", match.attacker.id},
                            {"attackerName", match.attacker.name},
                            {"defender", match.defender.id},
                            {"defenderName", match.defender.name},
                            {"win", match.fight(size_t(road)).won ? 1 : 2}}));
  return list;
}

/// What happened in one of them.
Value Arena::report(const Value& c) const {
  const int64_t id = c["id"].toInt();
  const Match one = match(id / 10);
  if (!isFought(one)) return lord.refuse("ACTIVITY_NO_OPEN"), Value::table();
  const Battle battle = one.fight(size_t(id % 10) % lines);
  return with(battle.pages().at(size_t(c["index"].toInt() == 1 ? 0 : 1)),
              {{"index", c["index"]}, {"success", battle.won}, {"id", c["id"]}, {"uid", c["id"]}});
}

Value Arena::ownReports() const {
  Value list = Value::list();
  for (int64_t stage = std::min<int64_t>(tournament_.now.stage, FINAL); group_ && stage >= LAST_32; --stage)
    for (const Match& one : matches(group_, stage, true)) {
      if (!tournament_.now.isFought(stage) || !isOwn(one)) continue;
      const Value fought = fights(one);
      for (const Value& fight : fought.items()) list.push(fight);
    }
  return list;
}

/// His rounds of the preselection, the last one first.
Value Arena::records() const {
  Value list = Value::list();
  for (int64_t round = std::min(roundsFought(), winsIn(rounds) + 1); group_ && round >= 1; --round) {
    const Match match = preselection(round);
    Value data = Value::list();
    for (size_t line = 0; line < lines; ++line) {
      const Battle battle = match.fight(line);
      Value row = Value::list({battle.won ? 1 : 2});
      for (const Troop& troop : {battle.attackers[0], battle.defenders[0]})
        for (const int64_t count :
             {sizeOf(troop.army) + sizeOf(troop.dead), int64_t(troop.kills), sizeOf(troop.dead)})
          row.push(count);
      data.push(row);
    }
    list.push(Value::table({{"id", 1},
                            {"round", round},
                            {"time", startOf(PRESELECTION, round) / 1000},
                            {"empty", 0},
                            {"enemyName", match.defender.name},
                            {"myName", match.attacker.name},
                            {"winRst", match.won() > 1},
                            {"st", 0},
                            {"winTimes", match.won()},
                            {"data", data}}));
  }
  return list;
}

// ---------------------------------------------------------------- the formation

Value Arena::formation(const Value& more) const {
  Value soldiers = Value::list();
  for (const auto& [kind, num] : lord.soldiers)
    if (num > 0 && !isTrap(kind)) soldiers.push(Value::table({{"id", kind}, {"num", num}}));
  Value armies = Value::list();
  for (const auto& [id, line] : lines_) {
    Value runes = Value::list();
    for (const WornRune& one : line.runes)
      if (const Value rune = runeOf(lord, one.id)) runes.push(with(rune, {{"index", one.index}}));
    armies.push(Value::table({{"id", id},
                              {"ship", line.ship},
                              {"army", pairsOf(line.army)},
                              {"heros", line.heroes},
                              {"runes", runes}}));
  }
  Value content = Value::table({{"mySoldiers", soldiers}, {"armys", armies}});
  if (more) content.set("updateId", more);
  return content;
}

void Arena::saveLine(const Value& c) {
  if (tournament_.now.stage != SIGN_UP) return lord.refuse("ACTIVITY_NO_OPEN");
  Line line{.ship = c["ship"].toInt()};
  for (const Value& some : c["army"].items()) line.army[some["id"].toInt()] = some["num"].toInt();
  Army all = line.army;  // the lines share his soldiers; what another one lacks is mended there
  for (const auto& [id, other] : lines_)
    if (id != c["id"].toInt())
      for (const auto& [soldier, count] : other.army)
        if (all.contains(soldier)) all[soldier] += count;
  const auto isThere = [this](const auto& some) {
    return !some.second || (some.second <= lord.soldiers[some.first] && !isTrap(some.first));
  };
  if (sizeOf(line.army) > lord.marchSize() || !std::ranges::all_of(all, isThere))
    return lord.refuse("COMPETITON_TROOP_NOTENOUGHT");
  for (const Value& hero : c["hero"].items()) line.heroes.set(hero["id"].toText(), hero["loc"]);
  for (const Value& one : c["rune"].items()) line.runes.push_back({one["id"].toInt(), one["loc"].toInt()});
  lines_[c["id"].toInt()] = line;
  lord.tell(MsgType::PVP_FORMATION_SET, formation(c["id"]));
}
void Arena::exchangeLines(const Value& c) {
  if (tournament_.now.stage != SIGN_UP) return lord.refuse("ACTIVITY_NO_OPEN");
  const int64_t a = c["ida"].toInt(), b = c["idb"].toInt();
  auto first = lines_.extract(a), second = lines_.extract(b);
  for (const auto& [line, to] : {std::pair(&first, b), {&second, a}}) {
    if (!*line) continue;
    line->key() = to;
    lines_.insert(std::move(*line));
  }
  lord.tell(MsgType::PVP_FORMATION_EXCHANGE, c);
}

constexpr int64_t arenaId = 65;
const Running<Arena> arena{{.id = arenaId, .group = ownButton, .days = forEver}};

}  // namespace

int64_t endOfTournament(Lord& lord) {
  Arena& arena = *runningFor<Arena>(lord, arenaId);
  arena.visit();
  return arena.startOf(OVER);
}
