// What a lord does in the arena, and what he is told of its tournaments.
#include <algorithm>
#include <array>
#include <ctime>
#include <set>
#include <utility>

#include "practice/Activity.h"
#include "practice/features/Relics.h"
#include "practice/features/Runes.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/activities/Tournament.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

// In gems for one bet; the stake, the winnings and the price shown to the client all use it.
constexpr int64_t betPrice = 10;

/// From Monday on, by the clock on the wall.
int64_t weekday(int64_t time) {
  // The time is in milliseconds, while localtime wants seconds.
  const std::time_t seconds = time / 1000;
  // tm_wday counts from Sunday as 0. Sunday becomes (0 + 6) % 7 + 1 = 7, and Monday (1 + 6) % 7 +
  // 1 = 1.
  return (std::localtime(&seconds)->tm_wday + 6) % 7 + 1;
}

// A rune that runeOf does not find is left out, so the result can be shorter than the runes saved
// in the line. The index comes from the line, since it is the place where the rune is worn there.
Value runesOf(Lord& lord, const Tournament::Line& line) {
  Value runes = Value::list();
  for (const Tournament::WornRune& one : line.runes)
    if (const Value rune = runeOf(lord, one.id)) runes.push(with(rune, {{"index", one.index}}));
  return runes;
}

/// What went along with the soldiers of a line, as a report has it.
struct Escort {
  // The ship stays a null value when there is none; runes and heroes are then empty lists.
  Value ship = {}, runes = Value::list(), heroes = Value::list();
};

// One lord's view of the tournament that the whole world shares. Requests of the client change his
// entry or are answered from the tournament, and the tournament calls back through own_.ended when
// a part is over, which leads to bets paid, prizes and fresh information.
class Arena final : public Activity {
 public:
  Arena(Lord& lord, const RunningActivity& about);
  // The tournament is a part of the world and not of this object, while own_.ended holds a pointer
  // to this object; so the tournament is told when it goes.
  ~Arena() override { tournament_.leave(lord); }
  /// He can sign up.
  bool hasGift() const override {
    // A lord who has signed up has a group other than 0 and gets no more hints, nor does one whose
    // level fits no division.
    return tournament_.now.stage == SIGN_UP && !own_.group &&
           std::ranges::any_of(std::views::iota(int64_t(1), Tournament::divisions + 1),
                               [this](int64_t group) { return admits(group); });
  }

 private:
  using enum Tournament::Stage;
  using enum Tournament::Phase;
  using Match = Tournament::Match;
  using Progress = Tournament::Progress;
  using Bets = Tournament::Bets;
  static constexpr int64_t lines = Tournament::lines, rounds = Tournament::rounds;

  /// That part of the tournament is over for him.
  void end(const Progress& part);
  void strengthenLines() const;
  Army best() const;
  void awardPrize();
  bool admits(int64_t group) const;
  void signUp(int64_t group);
  void bet(const Value& c);

  // ---- what the client is told
  /// The last tournament is the one that is over, or the one before.
  Progress progress(bool isPast) const {
    // While a tournament is going on, the past one is shown as wholly over, with isPast set so
    // that matches and times are taken from the one before. When the present one is over, it is
    // itself the last.
    return isPast && tournament_.now.stage != OVER ? Progress{OVER, after, true} : tournament_.now;
  }
  void tellInfo(int64_t group, bool isPast);
  void tellResults(int64_t stage);
  Value matchOf(const Match& match, const Progress& now) const;
  // What one staked unit brings back, cut to two decimals. With 30 bets on one side and 70 on the
  // other, 100 * 100 / 30 is 333, so 3.33 for the first. The bets on the winner must not be 0.
  static double odds(const Bets& bets, size_t winner) {
    return double((bets[0] + bets[1]) * 100 / bets[winner]) / 100;
  }
  Value bracket(int64_t group, const Progress& now) const;
  Value timetable() const;
  Value signUps() const;
  Value schedule(const Value& c) const;

  // ---- reports
  Value fights(const Match& match) const;
  Escort escortOf(const Tournament::Player& player, size_t line) const;
  Value report(const Value& c) const;
  Value ownReports() const;
  Value records() const;

  // ---- his formation
  Value formation(const Value& more = {}) const;
  void saveLine(const Value& c);
  void exchangeLines(const Value& c);

  void keep(Memory& memory) override;
  Tournament& tournament_ = lord.world.part<Tournament>();
  // A reference into the tournament's own table, made there if the lord has no entry yet, so what
  // he changes here is what the tournament sees. It needs tournament_ to be set up before it and
  // has to be declared after it.
  Tournament::Entrant& own_ = tournament_.entrants[&lord];
  // Changed by tellInfo and read when results are sent, so that he gets the matches of the
  // division on his screen.
  int64_t shown_ = 1;  // the division that he looks at
};

Arena::Arena(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
  using enum MsgType;
  // For requests that are answered with content of the same type. The content is copied into the
  // handler, since the handler is called long after this constructor has ended.
  const auto answer = [this](MsgType type, std::function<Value(const Value&)> content) {
    on(type, [this, type, content](const Value& c) { lord.tell(type, content(c)); });
  };
  on(PVP_INFO, [this](const Value& c) {
    tournament_.visit(lord);
    tellInfo(c["id"].toInt(), c["history"].toBool());
  });
  on(PVP_SIGN_UP, [this](const Value& c) { signUp(c["id"].toInt()); });
  on(PVP_BET, [this](const Value& c) { bet(c); });
  answer(PVP_DETAIL_SCHEDULE, [this](const Value& c) { return schedule(c); });
  answer(PVP_PRESELECTION_RECORD, [this](const Value&) { return Value::table({{"record", records()}}); });
  answer(PVP_PERSONAL_WAR_REPORT, [this](const Value&) { return Value::table({{"list", ownReports()}}); });
  answer(PVP_TWO_PLAYER_WAR_REPORT, [this](const Value& c) {
    // Reports exist only for a match that is fought; for any other the client gets an empty list.
    const Match one = tournament_.match(c["id"].toInt());
    return Value::table({{"list", tournament_.isFought(one) ? fights(one) : Value::list()}});
  });
  answer(PVP_WAR_REPORT_DETAIL, [this](const Value& c) { return report(c); });
  answer(PVP_FORMATION_INFO, [this](const Value&) { return formation(); });
  on(PVP_FORMATION_SET, [this](const Value& c) { saveLine(c); });
  on(PVP_FORMATION_EXCHANGE, [this](const Value& c) { exchangeLines(c); });
  // A neighbour gets no callback, so end, and with it bets, prizes and information, is for the
  // other lords only.
  if (!lord.isNeighbour()) own_.ended = [this](const Progress& part) { end(part); };
}

/// A tournament goes on from where it was.
void Arena::keep(Memory& memory) {
  memory("lines", own_.lines)("best", own_.best)("group", own_.group);
  memory("bets", own_.bets)("betsLeft", own_.betsLeft);
  // If what is read has no "best", it is worked out from the lines, which therefore have to be
  // read before.
  if (memory.reads && !memory.has("best")) own_.best = best();
  tournament_.keepFor(lord, memory);
}

/// By what goes along with them; nothing serves twice.
void Arena::strengthenLines() const {
  // Shared by all lines: a ship, hero or rune that stands in two lines strengthens just the one
  // that comes first in the loop.
  std::set<int64_t> ships, heroes, runes;
  for (auto& [id, line] : own_.lines) {
    // Begun afresh each time, so that bonuses do not pile up from one tournament to the next.
    line.bonuses = {};
    // The ship is noted as used only if the lord still has it; one that is gone adds nothing.
    if (const auto ship = lord.warships.find(line.ship);
        ship != lord.warships.end() && ships.insert(line.ship).second)
      line.bonuses.add("SoldierAtk", ship->second.bonus("Atk"));
    // The table is keyed by the id of the hero as text, which is turned back into a number here.
    for (const auto& [uid, place] : line.heroes.fields())
      if (const int64_t hero = Value(uid).toInt(); heroes.insert(hero).second)
        grantHero(lord, hero, line.bonuses);
    for (const Tournament::WornRune& rune : line.runes)
      if (runes.insert(rune.id).second) grantRune(lord, rune.id, line.bonuses);
  }
}

// Here part is what has just ended, and tournament_.now is already what comes next.
void Arena::end(const Progress& part) {
  // Lines can be changed only during sign-up, so their bonuses are worked out once it ends and
  // hold for the fights that follow.
  if (part.stage == SIGN_UP) strengthenLines();
  // A stage has several phases; only the end of the running one brings results, so bets are not
  // paid when the time for betting ends.
  const bool wasFought = part.stage >= LAST_32 && part.phase == running;
  if (wasFought) tellResults(part.stage);
  // Must come after the running phase of the last match; the check of the new stage makes it
  // happen once for a tournament.
  if (wasFought && tournament_.now.stage == OVER) awardPrize();
  // Within a stage he keeps the division that he looks at; with a new stage, 0 takes him back to
  // his own.
  tellInfo(tournament_.now.stage == part.stage ? shown_ : 0, false);
  lookForGifts(lord);
  if (part.stage >= FINAL && lord.home) tellCrossEvents(lord);  // it is over, or the next one has begun
}

/// Of the soldiers who are at home or in his lines, as many as three lines take.
Army Arena::best() const {
  // Lines draw on the same soldiers as those at home, so the two are not added; the larger counts.
  // With 100 at home and lines of 80 and 50, sent grows to 80 and then 130, and all goes from 100
  // to 130.
  Army all = lord.soldiers, sent;
  for (const auto& [id, line] : own_.lines)
    for (const auto& [soldier, count] : line.army)
      all[soldier] = std::max(all[soldier], sent[soldier] += count);
  return strongestOf(all, lines * lord.marchSize());
}

void Arena::awardPrize() {
  // Without a division or without any strength in his lines he gets no prize.
  if (!own_.group || !tournament_.player(lord).power()) return;
  // Each round won halves the field, and so does each match won later. One who is among the last 8
  // and wins three more matches goes from 8 to 4, 2 and 1; one who loses keeps the place he had.
  int64_t place = Tournament::size >> tournament_.winsIn(rounds, lord);
  for (int64_t stage = LAST_32; stage <= FINAL; ++stage)
    if (std::ranges::any_of(tournament_.matches(own_.group, stage, true),
                            [this](const Match& one) { return one.winner().lord == &lord; }))
      place /= 2;
  sendPrize(lord, place, "tid91197", true);
}

// ---------------------------------------------------------------- what the client is told

Value Arena::matchOf(const Match& match, const Progress& now) const {
  // Results stay at 0 until the match is fought, so the client does not learn them early.
  const bool isFought = now.isFought(match.stage);
  const auto ownBets = own_.bets.find(match.id);
  // Without a bet of his own on this match, both of his sides count as 0.
  const Bets own = ownBets == own_.bets.end() ? Bets{} : ownBets->second, bets = tournament_.betsOn(match);
  const int64_t won = isFought ? match.won() : 0;
  // The one before took as long.
  const int64_t time = tournament_.startOf(match.stage) - (now.isPast ? tournament_.length() : 0);
  // Bets are open only for a match of the present stage, before its fights begin, and not for one
  // in which he takes part himself. The lines that the attacker did not win count for the
  // defender.
  Value content = Value::table(
      {{"id", match.id},
       {"nid", match.stage},
       {"session", 1},
       {"date", weekday(time)},
       {"time", time},
       {"canBet", !now.isPast && match.stage == now.stage && now.phase == before && !match.isOf(lord)},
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
  // Both rows name the same eight things in the order of values below; a new entry has to go into
  // all three lists at the same position.
  const std::array<const char*, 8> keys[] = {{"atacker", "atkName", "atkServer", "atkFamily", "atkFightPower",
                                              "atkCenterId", "atkAdornment", "atkImage"},
                                             {"defender", "defName", "defServer", "defFamily",
                                              "defFightPower", "defCenterId", "defAdornment", "defImage"}};
  const auto& servers = lord.world.part<StrangeLand>().sides;
  for (const int side : {0, 1}) {
    const Tournament::Player& player = side == 0 ? match.attacker : match.defender;
    // Taken from the id, so the same player looks the same in every message.
    const int64_t look = player.id % 7;
    // One with a lord behind him gets the first server and his family name. For the others both
    // follow from the id: 16 gives look 2, hence server 3, 10130 - 8 = 10122, adornment 130 and
    // image 3.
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
  // From four matches to the final: 4 + 2 + 1. Those of a stage still to come carry just their id
  // and stage.
  for (int64_t stage = LAST_8; stage <= FINAL; ++stage)
    for (const Match& one : tournament_.matches(group, stage, !now.isPast))
      reports.push(stage <= now.stage ? matchOf(one, now) : Value::table({{"id", one.id}, {"nid", stage}}));
  return reports;
}

Value Arena::schedule(const Value& c) const {
  const Progress now = progress(c["history"].toBool());
  Value list = Value::list();
  // When all is over the stage lies beyond the final, so it is cut to it. Before the last 32 the
  // loop does not run and the list is empty.
  for (int64_t stage = LAST_32; stage <= std::min<int64_t>(now.stage, FINAL); ++stage)
    for (const Match& one : tournament_.matches(c["id"].toInt(), stage, !now.isPast))
      list.push(matchOf(one, now));
  return Value::table({{"list", list}});
}

Value Arena::timetable() const {
  Value stages = Value::list();
  for (int64_t stage = SIGN_UP; stage <= FINAL; ++stage)
    stages.push(Value::table({{"status", stage},
                              {"date", weekday(tournament_.startOf(stage))},
                              {"start", tournament_.startOf(stage)},
                              {"close", tournament_.endOf(stage)}}));
  return stages;
}

/// Levels of the town centre, from and to; 0: to the highest.
constexpr std::pair<int64_t, int64_t> levels[] = {{25, 0}, {15, 24}, {5, 14}};
bool Arena::admits(int64_t group) const {
  // Divisions count from 1, the pairs from 0. Level 24 fits division 2, level 25 division 1; below
  // 5 none fits. A missing level counts as 1.
  const auto [least, most] = levels[group - 1];
  const int64_t level = lord.townCentre()["level"].toInt(1);
  return level >= least && (most == 0 || level <= most);
}

// The list for all divisions, also sent again after each sign-up, so it is worked out from the
// entries as they are now.
Value Arena::signUps() const {
  Value list = Value::list();
  for (int64_t group = 1; group <= Tournament::divisions; ++group) {
    const auto [least, most] = levels[group - 1];
    // Lords who are not neighbours and are signed up elsewhere, or nowhere, leave this division;
    // they are taken off its size.
    const auto isElsewhere = [=](const auto& one) {
      return !one.first->isNeighbour() && one.second.group != group;
    };
    // Only one who could still join this division has his best army compared with it; otherwise an
    // empty army is passed.
    const bool mayCome = !own_.group && admits(group);
    const Army theirs = tournament_.bestOf(group, mayCome ? best() : Army());
    list.push(
        Value::table({{"id", group},
                      {"level", least},
                      {"maxLv", most},
                      {"size", Tournament::size - std::ranges::count_if(tournament_.entrants, isElsewhere)},
                      {"fightPower", int64_t(strengthOf(theirs))},
                      {"levelAchieve", int64_t(admits(group))},
                      {"inReg", group == own_.group}}));
  }
  return list;
}

void Arena::tellInfo(int64_t group, bool isPast) {
  const Progress now = progress(isPast);
  // Set before the return below, so a lord who is offline still has the right division later. 0
  // means his own, or the first if he has none.
  shown_ = group ? group : std::max<int64_t>(own_.group, 1);
  if (!lord.link) return;  // all these fights take a while
  // Before the last 32 there are no single matches to show. From the last 8 on the whole bracket
  // is sent, and in between only the matches of the present stage.
  Value reports = Value::list();
  if (now.stage >= LAST_8)
    reports = bracket(shown_, now);
  else if (now.stage >= LAST_32)
    for (const Match& one : tournament_.matches(shown_, now.stage, true)) reports.push(matchOf(one, now));
  // Whoever has fewer wins than rounds fought has lost one and is out. After 2 rounds with 1 win,
  // "faild" is true, "curRound" is 3 and "curUser" is a quarter of the size.
  const int64_t fought = tournament_.roundsFought(), wins = own_.group ? tournament_.winsIn(fought, lord) : 0;
  lord.tell(MsgType::PVP_INFO, {{"status", now.stage},
                                {"stp", int64_t(now.phase)},
                                {"group", shown_},
                                {"id", shown_},
                                {"name", "B 7"},
                                {"history", isPast},
                                {"inReg", own_.group > 0},
                                {"line", std::ssize(own_.lines) == lines},
                                {"faild", tournament_.isOut(lord)},
                                {"stages", timetable()},
                                {"list", signUps()},
                                {"election", Value::table({{"join", own_.group > 0},
                                                           {"totalUser", Tournament::size},
                                                           {"curUser", Tournament::size >> fought},
                                                           {"curRound", fought + 1},
                                                           {"round", rounds},
                                                           {"countdown", tournament_.left()},
                                                           {"winTimes", wins},
                                                           {"faild", wins < fought}})},
                                {"vs", Value::table({{"curRound", 1},
                                                     {"round", 1},
                                                     {"countdown", tournament_.left()},
                                                     {"reports", reports},
                                                     {"betNeedId", int64_t(GEMS)},
                                                     {"betPrice", betPrice},
                                                     {"myBet", Tournament::Entrant::mostBets - own_.betsLeft},
                                                     {"betTimes", own_.betsLeft}})}});
}

/// Each match as it ends, and what the lord has won by his bets.
void Arena::tellResults(int64_t stage) {
  // An offline lord gets no messages, but the loop over his bets below still runs and pays him.
  for (const Match& one : lord.link ? tournament_.matches(shown_, stage, true) : std::vector<Match>())
    lord.tell(MsgType::PVP_MATCH_DATA_UPDATE, {{"group", shown_},
                                               {"stp", int64_t(tournament_.now.phase)},
                                               {"curRound", 1},
                                               {"countdown", 0},
                                               {"reportId", one.id},
                                               {"atkWin", one.won()},
                                               {"defendWin", lines - one.won()},
                                               {"start", 1}});
  // Bets stay in the table after a match, so the stage is compared: each is paid only when its own
  // stage ends.
  for (const auto& [id, bets] : own_.bets) {
    const Match one = tournament_.match(id);
    // The attacker wins the match with at least two of the three lines.
    const size_t winner = one.won() > 1 ? 0 : 1;
    if (one.stage != stage || !bets[winner]) continue;
    // Two bets at 10 gems with odds of 3.33 give 66.6, paid as 66 gems. The stake is part of that
    // sum.
    lord.give({{GEMS, int64_t(double(bets[winner] * betPrice) * odds(tournament_.betsOn(one), winner))}});
  }
}

void Arena::signUp(int64_t group) {
  // The visit comes before the stage is read, as in PVP_INFO.
  tournament_.visit(lord);
  if (tournament_.now.stage != SIGN_UP) return lord.refuse("SIGN_UP_END");
  // Division 0 needs no check of the level: it takes him out again.
  if (group && !admits(group)) return lord.refuse("NOT_MATCH_LVLIMIT");
  own_.group = group;
  // The strongest army is noted at sign-up and again whenever he saves a line.
  own_.best = best();
  lord.tell(MsgType::PVP_SIGN_UP, {{"list", signUps()}, {"inReg", own_.group > 0}});
  lookForGifts(lord);
}

void Arena::bet(const Value& c) {
  const Match one = tournament_.match(c["id"].toInt());
  // A match of a later stage cannot be bet on either, nor one whose fights are under way.
  if (tournament_.isFought(one) || one.stage != tournament_.now.stage || tournament_.now.phase != before)
    return lord.refuse("CANT_BET_STATUS");
  if (one.isOf(lord)) return lord.refuse("COMPETITON_CANT_BET_SELF_OR_RIVAL");
  if (own_.betsLeft <= 0) return lord.refuse("BET_TIMES_NOTENOUGHT");
  // The price is taken only after every check has passed, and the bet is counted only after it is
  // paid, so a refusal costs neither gems nor one of his bets.
  if (!lord.pay({{GEMS, betPrice}})) return;
  --own_.betsLeft;
  // Index 1 is the attacker, anything else the defender. The first bet on a match creates its
  // entry.
  ++own_.bets[one.id][c["index"].toInt() == 1 ? 0 : 1];
  // Built after the bet is counted, so his own bets in the answer include it.
  lord.tell(MsgType::PVP_BET,
            with(matchOf(one, tournament_.now), {{"group", c["group"]},
                                                 {"myBet", Tournament::Entrant::mostBets - own_.betsLeft},
                                                 {"betTimes", own_.betsLeft}}));
}

// ---------------------------------------------------------------- reports

/// One for each line.
Value Arena::fights(const Match& match) const {
  // The id of a report holds match and line: match 412 and road 2 give 4122, which report takes
  // apart again. "win" is 1 for the attacker and 2 for the defender.
  Value list = Value::list();
  for (int64_t road = 0; road < lines; ++road)
    list.push(Value::table({{"id", match.id * 10 + road},
                            {"nid", match.stage},
                            {"name", "B 7"},
                            {"session", 1},
                            {"road", road},
                            {"time", tournament_.startOf(match.stage)},
                            {"attacker", match.attacker.id},
                            {"attackerName", match.attacker.name},
                            {"defender", match.defender.id},
                            {"defenderName", match.defender.name},
                            {"win", match.fight(size_t(road)).won ? 1 : 2}}));
  return list;
}

Escort Arena::escortOf(const Tournament::Player& player, size_t line) const {
  // A player without a lord, or whose lord is not among those of the world, has no escort; his
  // reports show empty places.
  const auto found = std::ranges::find(lord.world.lords, player.lord);
  if (found == lord.world.lords.end()) return {};
  Lord& owner = **found;
  const auto& lines = tournament_.entrants[&owner].lines;
  const auto saved = lines.find(int64_t(line));
  // A line that was never saved has no escort either.
  if (saved == lines.end()) return {};
  Escort escort;
  if (const auto ship = owner.warships.find(saved->second.ship); ship != owner.warships.end())
    escort.ship = Value::table({{"id", ship->second.defId},
                                {"endure", ship->second.endure},
                                {"maxEndure", ship->second.level()["endure"]}});
  const Value runes = runesOf(owner, saved->second);
  // In a report the id is the kind of the rune, not the single rune that the owner has.
  for (const Value& rune : runes.items()) escort.runes.push(with(rune, {{"id", rune["defId"]}}));
  // Heroes that their owner no longer has are skipped.
  for (const auto& [uid, place] : saved->second.heroes.fields())
    if (const Value card = heroOf(owner, Value(uid).toInt()))
      escort.heroes.push(Value::table({{"id", card["defId"]}, {"level", card["level"]}}));
  return escort;
}

/// What happened in one of them.
Value Arena::report(const Value& c) const {
  const int64_t id = c["id"].toInt();
  const Match one = tournament_.match(id / 10);
  // The refusal is told, and the handler made by answer still sends this empty table.
  if (!tournament_.isFought(one)) return lord.refuse("ACTIVITY_NO_OPEN"), Value::table();
  const size_t line = size_t(id % 10) % lines;
  const Battle battle = one.fight(line);
  const Escort attacker = escortOf(one.attacker, line), defender = escortOf(one.defender, line);
  // A battle has a page for each side; index 1 asks for the first page, anything else for the
  // second.
  return with(battle.pages().at(size_t(c["index"].toInt() == 1 ? 0 : 1)), {{"index", c["index"]},
                                                                           {"success", battle.won},
                                                                           {"id", c["id"]},
                                                                           {"uid", c["id"]},
                                                                           {"attackerShip", attacker.ship},
                                                                           {"attackerRune", attacker.runes},
                                                                           {"atkHeros", attacker.heroes},
                                                                           {"defenderShip", defender.ship},
                                                                           {"defenderRune", defender.runes},
                                                                           {"defendHeros", defender.heroes}});
}

Value Arena::ownReports() const {
  Value list = Value::list();
  // From the newest stage back to the last 32. Without a division the loop ends at once.
  for (int64_t stage = std::min<int64_t>(tournament_.now.stage, FINAL); own_.group && stage >= LAST_32;
       --stage)
    for (const Match& one : tournament_.matches(own_.group, stage, true)) {
      // Skips the stage whose fights are not over yet, and the matches of others.
      if (!tournament_.now.isFought(stage) || !one.isOf(lord)) continue;
      // Kept in a variable so that the list lives as long as the loop over its items.
      const Value fought = fights(one);
      for (const Value& fight : fought.items()) list.push(fight);
    }
  return list;
}

/// His rounds of the preselection, the last one first.
Value Arena::records() const {
  Value list = Value::list();
  // He fights until he loses, so he has one round more than he has won, but not more than were
  // fought. With 4 fought and 2 won there are 3 records; with all 4 won, min(4, 5) leaves 4.
  for (int64_t round = std::min(tournament_.roundsFought(), tournament_.winsIn(rounds, lord) + 1);
       own_.group && round >= 1; --round) {
    const Match match = tournament_.preselection(lord, round);
    Value data = Value::list();
    for (size_t line = 0; line < lines; ++line) {
      const Battle battle = match.fight(line);
      // Seven numbers: who won, then for the attacker and the defender the soldiers at the start,
      // the kills and the dead. The start is not stored, so the living and the dead are added up.
      Value row = Value::list({battle.won ? 1 : 2});
      for (const Troop& troop : {battle.attackers[0], battle.defenders[0]})
        for (const int64_t count :
             {sizeOf(troop.army) + sizeOf(troop.dead), int64_t(troop.kills), sizeOf(troop.dead)})
          row.push(count);
      data.push(row);
    }
    // This time is in seconds, unlike the milliseconds that other messages carry.
    list.push(Value::table({{"id", 1},
                            {"round", round},
                            {"time", tournament_.startOf(PRESELECTION, round) / 1000},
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
  // Traps cannot march, and kinds of which none are left are not offered.
  for (const auto& [kind, num] : lord.soldiers)
    if (num > 0 && !isTrap(kind)) soldiers.push(Value::table({{"id", kind}, {"num", num}}));
  Value armies = Value::list();
  for (const auto& [id, line] : own_.lines)
    armies.push(Value::table({{"id", id},
                              {"ship", line.ship},
                              {"army", pairsOf(line.army)},
                              {"heros", line.heroes},
                              {"runes", runesOf(lord, line)}}));
  Value content = Value::table({{"mySoldiers", soldiers}, {"armys", armies}});
  // Set only after a line was saved, so that the client knows which one has changed.
  if (more) content.set("updateId", more);
  return content;
}

void Arena::saveLine(const Value& c) {
  // Once sign-up is over the lines have their bonuses and are being fought with, so they stay as
  // they are.
  if (tournament_.now.stage != SIGN_UP) return lord.refuse("SIGN_UP_END");
  Tournament::Line line{.ship = c["ship"].toInt()};
  // If a kind of soldier is named twice, the last number counts.
  for (const Value& some : c["army"].items()) line.army[some["id"].toInt()] = some["num"].toInt();
  Army all = line.army;  // the lines share his soldiers; what another one lacks is mended there
  // Adds up the kinds used in the new line over all other lines, leaving out the one that is
  // replaced. With 100 archers, 60 in another line and 50 here, the sum is 110 and the line is
  // refused.
  for (const auto& [id, other] : own_.lines)
    if (id != c["id"].toInt())
      for (const auto& [soldier, count] : other.army)
        if (all.contains(soldier)) all[soldier] += count;
  // A number of 0 passes for any kind, even one that he does not have.
  const auto isThere = [this](const auto& some) {
    return !some.second || (some.second <= lord.soldiers[some.first] && !isTrap(some.first));
  };
  constexpr size_t mostHeroes = 5, mostRunes = 4;
  // Too many heroes or runes get the same refusal as missing soldiers.
  if (!std::ranges::all_of(all, isThere) || c["hero"].size() > mostHeroes || c["rune"].size() > mostRunes)
    return lord.refuse("COMPETITON_TROOP_NOTENOUGHT");
  if (sizeOf(line.army) > lord.marchSize()) return lord.refuse("TROOP_FULL");
  for (const Value& hero : c["hero"].items()) line.heroes.set(hero["id"].toText(), hero["loc"]);
  for (const Value& one : c["rune"].items()) line.runes.push_back({one["id"].toInt(), one["loc"].toInt()});
  // Stored only after all checks, so a refused request leaves the old line untouched.
  own_.lines[c["id"].toInt()] = line;
  // Has to follow the line above, because best reads the saved lines.
  own_.best = best();
  lord.tell(MsgType::PVP_FORMATION_SET, formation(c["id"]));
}
void Arena::exchangeLines(const Value& c) {
  if (tournament_.now.stage != SIGN_UP) return lord.refuse("SIGN_UP_END");
  const int64_t a = c["ida"].toInt(), b = c["idb"].toInt();
  // Both are taken out before either goes back, as the place of one is still held by the other
  // until then. An empty place gives an empty node, and the other line simply moves there. If both
  // ids are the same, the line returns to its place.
  auto first = own_.lines.extract(a), second = own_.lines.extract(b);
  for (const auto& [line, to] : {std::pair(&first, b), {&second, a}}) {
    if (!*line) continue;
    // Moving the node changes its key without copying the line. The soldiers in all lines together
    // stay the same, so best need not be worked out again.
    line->key() = to;
    own_.lines.insert(std::move(*line));
  }
  lord.tell(MsgType::PVP_FORMATION_EXCHANGE, c);
}

// The activity itself runs for ever; whether one can sign up, bet or only look is decided by the
// stage and phase of the tournament.
const Running<Arena> arena{{.id = 65, .group = ownButton, .days = forEver}};

}  // namespace
