// The arena: a whole tournament against lords of other servers, of which each part ends with `finish`. Each
// fight is decided by three lines of soldiers.
#include <algorithm>
#include <array>
#include <string>

#include "practice/Battle.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

enum Stage : int64_t { SIGN_UP = 1, PRESELECTION, LAST_32, LAST_16, LAST_8, LAST_4, FINAL, OVER };
enum Phase : int64_t { before, running, after };
constexpr int64_t divisions = 3, lines = 3;
constexpr int64_t betPrice = 10, betsOfOne = 5;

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
  bool isLord = false;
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
  /// Lines, by the attacker.
  int64_t won() const {
    int64_t won = 0;
    for (size_t line = 0; line < lines; ++line) won += fight(line).won;
    return won;
  }
  const Player& winner() const { return won() > 1 ? attacker : defender; }
};

class Arena final : public Activity {
 public:
  Arena(Lord& lord, const RunningActivity& about);

 private:
  // ---- the tournament
  void advance();
  void wait();
  Player self() const;
  std::vector<Player> players(int64_t group, int64_t stage, bool withLord) const;
  std::vector<Match> matches(int64_t group, int64_t stage, bool withLord) const;
  /// Which stage and place a match's number says.
  Match match(int64_t id) const;

  // ---- what the client is told
  void tellInfo(int64_t group, bool isPast);
  void tellResults();
  Value matchOf(const Match& match, const Progress& now) const;
  Value bracket(int64_t group, const Progress& now) const;
  Value timetable() const;
  Value signUps() const;
  Value fights(const Match& match) const;
  void signUp(int64_t group);
  void bet(const Value& c);
  Value ownReports() const;
  Value rounds() const;

  Value formation(const Value& more = {}) const;
  void saveLine(const Value& c);

  Progress now_{SIGN_UP, running};
  bool runs_ = false;
  int64_t began_ = 0, ends_ = 0, group_ = 0, shown_ = 1;  // the lord's division; the one that he looks at
  std::map<int64_t, std::array<int64_t, 2>> bets_;        // by match, on the attacker and the defender
  int64_t betsLeft_ = betsOfOne;
  std::map<int64_t, Value> lines_;
};

Arena::Arena(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
  using enum MsgType;
  const auto answer = [this](MsgType type, std::function<Value(const Value&)> content) {
    on(type, [this, type, content](const Value& c) { lord.tell(type, content(c)); });
  };
  on(PVP_INFO, [this](const Value& c) {
    if (!std::exchange(runs_, true)) wait();
    tellInfo(c["id"].toInt(), c["history"].toBool());
  });
  on(PVP_SIGN_UP, [this](const Value& c) { signUp(c["id"].toInt()); });
  on(PVP_BET, [this](const Value& c) { bet(c); });
  answer(PVP_DETAIL_SCHEDULE, [this](const Value& c) {
    const Progress now = c["history"].toBool() ? Progress{OVER, after, true} : now_;
    Value list = Value::list();
    for (int64_t stage = LAST_32; stage <= std::min<int64_t>(now.stage, FINAL); ++stage)
      for (const Match& one : matches(c["id"].toInt(), stage, !now.isPast)) list.push(matchOf(one, now));
    return Value::table({{"list", list}});
  });
  answer(PVP_PRESELECTION_RECORD, [this](const Value&) { return Value::table({{"record", rounds()}}); });
  answer(PVP_PERSONAL_WAR_REPORT, [this](const Value&) { return Value::table({{"list", ownReports()}}); });
  answer(PVP_TWO_PLAYER_WAR_REPORT, [this](const Value& c) {
    return Value::table({{"list", fights(match(c["id"].toInt()))}});
  });
  answer(PVP_WAR_REPORT_DETAIL, [this](const Value& c) {
    const int64_t id = c["id"].toInt();
    const Battle battle = match(id / 10).fight(size_t(id % 10) % lines);
    return with(battle.pages().at(size_t(c["index"].toInt() == 1 ? 0 : 1)),
                {{"index", c["index"]}, {"success", battle.won}, {"id", c["id"]}, {"uid", c["id"]}});
  });
  answer(PVP_FORMATION_INFO, [this](const Value&) { return formation(); });
  on(PVP_FORMATION_SET, [this](const Value& c) { saveLine(c); });
  answer(PVP_FORMATION_EXCHANGE, [this](const Value& c) {
    const int64_t a = c["ida"].toInt(), b = c["idb"].toInt();
    std::swap(lines_[a], lines_[b]);
    for (const int64_t line : {a, b})
      if (lines_[line])
        lines_[line].set("id", line);
      else
        lines_.erase(line);
    return c;
  });
}

// ---------------------------------------------------------------- the tournament

void Arena::wait() {
  const int64_t time = now_.stage == SIGN_UP ? 10 * minute : 3 * minute;
  began_ = serverNow() - minute;
  ends_ = serverNow() + time;
  lord.begin({.time = time, .done = [this](const Lord::Job&) { advance(); }});
}

void Arena::advance() {
  const bool staysInStage = now_.stage >= LAST_32 && now_.phase != after;
  if (staysInStage) {
    now_.phase = Phase(now_.phase + 1);
    if (now_.phase == after) tellResults();
  } else {
    ++now_.stage;
    now_.phase = now_.stage == PRESELECTION ? running : now_.stage == OVER ? after : before;
  }
  if (now_.stage == OVER) {
    constexpr int64_t shown = 112;
    int64_t place = 32;
    for (int64_t stage = LAST_32; stage <= FINAL; ++stage)
      if (std::ranges::any_of(matches(std::max<int64_t>(group_, 1), stage, true),
                              [](const Match& one) { return one.winner().isLord; }))
        place /= 2;
    for (const PrizeBand& band : prizeBands())
      if (group_ && place >= band.first && place <= band.last) lord.give(band.prize, shown);
  } else {
    wait();
  }
  tellInfo(staysInStage ? shown_ : 0, false);
}

Player Arena::self() const {
  Player self{lord.uid, lord.info()["name"].toText(), {}, true};
  for (const auto& [line, saved] : lines_)
    for (const auto& [soldier, count] : amountsFrom(saved["army"])) self.lines[size_t(line)][soldier] = count;
  return self;
}

std::vector<Player> Arena::players(int64_t group, int64_t stage, bool withLord) const {
  constexpr std::array names{"Vilgard", "Itzel", "Kenji", "Ysolde",  "Yusuf",  "Tovar", "Maren",  "Hakon",
                             "Suri",    "Odo",   "Sanna", "Ximena",  "Ragna",  "Tariq", "Emeric", "Liv",
                             "Akira",   "Berit", "Cyrus", "Dalia",   "Einar",  "Farah", "Goran",  "Hana",
                             "Ivar",    "Jora",  "Kamal", "Leofric", "Mirela", "Njal",  "Oriel",  "Petra"};
  if (stage > LAST_32) {
    std::vector<Player> winners;
    for (const Match& one : matches(group, stage - 1, withLord)) winners.push_back(one.winner());
    return winners;
  }
  constexpr double strongest[] = {55'000, 25'000, 9'000};  // of a division, in all three lines
  static const double ofOne = strengthOf(Army{{103, 1}});
  std::vector<Player> all;
  for (int64_t i = 0; i < std::ssize(names); ++i) {
    const double strength = strongest[group - 1] * (1 - double((i * 11 + group * 5) % 32) / 50);
    Player player{group * 100 + i, names[size_t(i + group * 7) % names.size()], {}};
    for (size_t line = 0; line < lines; ++line)
      player.lines[line][103] = int64_t(strength / ofOne * (line == size_t(i) % lines ? 0.4 : 0.3));
    all.push_back(player);
  }
  if (withLord && group == group_) all[2] = self();
  return all;
}

std::vector<Match> Arena::matches(int64_t group, int64_t stage, bool withLord) const {
  const std::vector<Player> all = players(group, stage, withLord);
  std::vector<Match> matches;
  for (size_t i = 0; i + 1 < all.size(); i += 2)
    matches.push_back({group * 1000 + stage * 100 + int64_t(i) / 2, stage, all[i], all[i + 1]});
  return matches;
}

Match Arena::match(int64_t id) const {
  const auto all = matches(std::clamp<int64_t>(id / 1000, 1, divisions),
                           std::clamp<int64_t>(id / 100 % 10, LAST_32, FINAL), true);
  return all[size_t(std::max<int64_t>(id % 100, 0)) % all.size()];
}

// ---------------------------------------------------------------- what the client is told

Value Arena::matchOf(const Match& match, const Progress& now) const {
  const bool isFought = now.isFought(match.stage);
  const auto bets = bets_.find(match.id);
  const std::array<int64_t, 2> own = bets == bets_.end() ? std::array<int64_t, 2>{} : bets->second;
  const int64_t atkBet = 40 + match.attacker.power() % 97 + own[0],
                defBet = 40 + match.defender.power() % 89 + own[1], won = isFought ? match.won() : 0;
  const auto odds = [&](int64_t bet) { return Value(double((atkBet + defBet) * 100 / bet) / 100); };
  const int64_t time =
      began_ + (match.stage - now.stage) * 9 * minute + (now.phase == before ? 3 * minute : 0);
  Value content = Value::table({{"id", match.id},
                                {"nid", match.stage},
                                {"session", 1},
                                {"date", (time / day + 3) % 7 + 1},
                                {"time", time},
                                {"canBet", !now.isPast && match.stage == now.stage && now.phase == before},
                                {"start", isFought ? 1 : 0},
                                {"showMails", isFought},
                                {"atkWin", won},
                                {"defendWin", isFought ? lines - won : 0},
                                {"atkBet", atkBet},
                                {"defenBet", defBet},
                                {"myAtkBet", own[0]},
                                {"myDefenBet", own[1]},
                                {"atkPL", odds(atkBet)},
                                {"defenPL", odds(defBet)}});
  const std::array<const char*, 8> keys[] = {{"atacker", "atkName", "atkServer", "atkFamily", "atkFightPower",
                                              "atkCenterId", "atkAdornment", "atkImage"},
                                             {"defender", "defName", "defServer", "defFamily",
                                              "defFightPower", "defCenterId", "defAdornment", "defImage"}};
  const auto& servers = lord.world.part<StrangeLand>().fight(StrangeLand::battleOfServers).sides;
  for (const int side : {0, 1}) {
    const Player& player = side == 0 ? match.attacker : match.defender;
    const int64_t look = player.id % 7;
    const Value values[] = {player.id,
                            player.name,
                            servers[player.isLord ? 0 : 1 + size_t(look) % 3].name,
                            player.isLord ? lord.info()["familyName"] : Value(""),
                            player.power(),
                            10130 - look * 4,
                            look < 4 && !player.isLord ? 110 + look * 10 : 0,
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

Value Arena::timetable() const {
  Value stages = Value::list();
  for (int64_t stage = SIGN_UP; stage <= FINAL; ++stage) {
    const int64_t start = began_ + (stage - now_.stage) * 30 * minute;
    stages.push(Value::table({{"status", stage},
                              {"date", (start / day + 3) % 7 + 1},
                              {"start", start},
                              {"close", stage == now_.stage ? start + 25 * minute : start + 24 * minute}}));
  }
  return stages;
}

Value Arena::signUps() const {
  constexpr std::pair<int64_t, int64_t> levels[] = {{25, 0}, {15, 24}, {5, 14}};
  const int64_t level = lord.townCentre()["level"].toInt(1);
  Value list = Value::list();
  for (int64_t group = 1; group <= divisions; ++group) {
    const auto [least, most] = levels[group - 1];
    list.push(Value::table({{"id", group},
                            {"level", least},
                            {"maxLv", most},
                            {"size", 260 + group * 90 + (group == group_)},
                            {"fightPower", (5 - group) * 48'000'000},
                            {"levelAchieve", level >= least && (most == 0 || level <= most) ? 1 : 0},
                            {"inReg", group == group_}}));
  }
  return list;
}

void Arena::tellInfo(int64_t group, bool isPast) {
  const Progress now = isPast ? Progress{OVER, after, true} : now_;
  shown_ = group ? group : std::max<int64_t>(group_, 1);
  Value reports = Value::list();
  if (now.stage >= LAST_8)
    reports = bracket(shown_, now);
  else if (now.stage >= LAST_32)
    for (const Match& one : matches(shown_, now.stage, true)) reports.push(matchOf(one, now));
  const int64_t left = leftUntil(ends_) / 1000;
  lord.tell(MsgType::PVP_INFO, {{"status", now.stage},
                                {"stp", int64_t(now.phase)},
                                {"group", shown_},
                                {"id", shown_},
                                {"name", "B 7"},
                                {"history", isPast},
                                {"inReg", group_ > 0},
                                {"line", std::ssize(lines_) == lines},
                                {"faild", false},
                                {"stages", timetable()},
                                {"list", signUps()},
                                {"election", Value::table({{"join", group_ > 0},
                                                           {"totalUser", 512},
                                                           {"curUser", 128},
                                                           {"curRound", 3},
                                                           {"round", 4},
                                                           {"countdown", left},
                                                           {"winTimes", 2},
                                                           {"faild", false}})},
                                {"vs", Value::table({{"curRound", 1},
                                                     {"round", 1},
                                                     {"countdown", left},
                                                     {"reports", reports},
                                                     {"betNeedId", int64_t(GEMS)},
                                                     {"betPrice", betPrice},
                                                     {"myBet", betsOfOne - betsLeft_},
                                                     {"betTimes", betsLeft_}})}});
}

/// Each match as it ends, and what the lord has won by his bets.
void Arena::tellResults() {
  for (const Match& one : matches(shown_, now_.stage, true)) {
    const Value result = matchOf(one, now_);
    lord.tell(MsgType::PVP_MATCH_DATA_UPDATE, {{"group", shown_},
                                               {"stp", int64_t(now_.phase)},
                                               {"curRound", 1},
                                               {"countdown", 0},
                                               {"reportId", one.id},
                                               {"atkWin", result["atkWin"]},
                                               {"defendWin", result["defendWin"]},
                                               {"start", 1}});
  }
  for (const auto& [id, bets] : bets_) {
    const Match one = match(id);
    const int64_t won = bets[one.won() > 1 ? 0 : 1];
    if (one.stage == now_.stage && won) lord.give({{GEMS, won * betPrice * 2}});
  }
}

void Arena::signUp(int64_t group) {
  if (now_.stage != SIGN_UP) return lord.refuse("ACTIVITY_NO_OPEN");
  group_ = group;
  lord.tell(MsgType::PVP_SIGN_UP, {{"list", signUps()}, {"inReg", group_ > 0}});
}

void Arena::bet(const Value& c) {
  const Match one = match(c["id"].toInt());
  if (one.stage != now_.stage || now_.phase != before) return lord.refuse("CANT_BET_STATUS");
  if (one.attacker.isLord || one.defender.isLord) return lord.refuse("COMPETITON_CANT_BET_SELF_OR_RIVAL");
  if (betsLeft_ <= 0) return lord.refuse("BET_TIMES_NOTENOUGHT");
  if (!lord.pay({{GEMS, betPrice}})) return;
  --betsLeft_;
  ++bets_[one.id][c["index"].toInt() == 1 ? 0 : 1];
  lord.tell(MsgType::PVP_BET,
            with(matchOf(one, now_),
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
                            {"time", serverNow() - 4 * minute},
                            {"attacker", match.attacker.id},
                            {"attackerName", match.attacker.name},
                            {"defender", match.defender.id},
                            {"defenderName", match.defender.name},
                            {"win", match.fight(size_t(road)).won ? 1 : 2}}));
  return list;
}

Value Arena::ownReports() const {
  Value list = Value::list();
  for (int64_t stage = std::min<int64_t>(now_.stage, FINAL); group_ && stage >= LAST_32; --stage)
    for (const Match& one : matches(group_, stage, true)) {
      if (!now_.isFought(stage) || !(one.attacker.isLord || one.defender.isLord)) continue;
      const Value fought = fights(one);
      for (const Value& fight : fought.items()) list.push(fight);
    }
  return list;
}

/// Who comes from the preselection into the last 32 has met three of the others.
Value Arena::rounds() const {
  constexpr int64_t fought = 3;
  const auto others = players(std::max<int64_t>(group_, 1), LAST_32, false);
  Value list = Value::list();
  for (int64_t round = fought; round >= 1; --round) {
    const Match match{.attacker = self(), .defender = others[size_t(10 + round)]};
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
                            {"time", (serverNow() - (4 - round) * 5 * minute) / 1000},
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
  constexpr int64_t traps = 99;
  Value soldiers = Value::list();
  for (const auto& [kind, num] : lord.soldiers)
    if (num > 0 && row("cfg_soldier", kind)["bigType"].toInt() != traps)
      soldiers.push(Value::table({{"id", kind}, {"num", num}}));
  Value content = Value::table({{"mySoldiers", soldiers}, {"armys", listOf(std::views::values(lines_))}});
  if (more) content.set("updateId", more);
  return content;
}

void Arena::saveLine(const Value& c) {
  if (now_.stage != SIGN_UP) return lord.refuse("ACTIVITY_NO_OPEN");
  Value army = Value::list(), heroes = Value::table(), runes = Value::list();
  for (const Value& some : c["army"].items()) army.push(Value::list({some["id"], some["num"]}));
  for (const Value& hero : c["hero"].items()) heroes.set(hero["id"].toText(), hero["loc"]);
  for (const Value& one : c["rune"].items()) {
    Value rune = lord.rune(one["id"].toInt()).copy();
    rune.set("index", one["loc"]);
    runes.push(rune);
  }
  const int64_t id = c["id"].toInt();
  lines_[id] =
      Value::table({{"id", id}, {"ship", c["ship"]}, {"army", army}, {"heros", heroes}, {"runes", runes}});
  lord.tell(MsgType::PVP_FORMATION_SET, formation(id));
}

const Running<Arena> running_{{.id = 65, .group = 0}};

}  // namespace
