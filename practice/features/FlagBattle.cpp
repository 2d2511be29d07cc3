/*
 * Runs a battle for flags in a cycle of two hours that is read from the clock. The constructor
 * opens a battle and sets a timer for the end of the phase; goOn() then clears the sign-ups, opens
 * or closes as the new phase asks, and sets the next timer. Once the lords have had time to get
 * ready, score() calls itself each minute of the fight and turns the holders that take() and
 * giveUp() have entered into points for camps and lords. close() reads these points to hand out
 * prizes and gifts, before the next sign-up empties the list of those who joined.
 */
#include "practice/features/FlagBattle.h"

#include <algorithm>

#include "practice/features/StrangeLand.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

struct FlagPart {
  FlagBattle::Phase phase;
  int64_t time;
};
// The times have to add up to `whole`, 30 + 5 + 60 + 25 = 120 minutes, or the loop in partNow()
// would run past the end.
constexpr FlagPart flagParts[] = {{FlagBattle::signUp, 30 * minute},
                                  {FlagBattle::grouping, 5 * minute},
                                  {FlagBattle::fights, hour},
                                  {FlagBattle::waits, 25 * minute}};
constexpr int64_t whole = 2 * hour;  // then the next one begins

/// What goes on, and how long it has gone on.
std::pair<const FlagPart*, int64_t> partNow() {
  // At 100 minutes, taking off 30, 5 and 60 leaves 5: the phase is `waits`, with 5 minutes gone
  // and 20 left.
  int64_t gone = serverNow() % whole;
  const FlagPart* part = flagParts;
  for (; gone >= part->time; ++part) gone -= part->time;
  return {part, gone};
}

constexpr int64_t everyMinute = 60, pointsOfFlag = 6;  // what a flag earns

}  // namespace

FlagBattle::FlagBattle(World& world) : world_(world) {
  open();
  world_.after(left(), [this] { goOn(); });
}

/// Another battle has begun by then, or the same one goes on.
void FlagBattle::keep(Memory& memory) {
  // When loading, `memory` replaces this number with the saved one; if that is another battle, the
  // fresh state from the constructor stays.
  int64_t battle = begins();
  memory("battle", battle);
  if (battle == begins()) memory("joined", joined)("camps", camps)("flags", flags_)("opened", opened_);
}

FlagBattle::Phase FlagBattle::phase() const { return partNow().first->phase; }
int64_t FlagBattle::left() const { return partNow().first->time - partNow().second; }
// Rounded down to a multiple of two hours. All phases of one battle share it, so it serves as the
// key to its scores.
int64_t FlagBattle::begins() const { return serverNow() / whole * whole; }

void FlagBattle::goOn() {
  if (phase() == signUp) joined.clear();
  if (phase() == fights) open();
  if (phase() == waits) close();
  world_.after(left(), [this] { goOn(); });
}

void FlagBattle::open() {
  camps = {{{"tid47084"}, {"tid47085"}, {"tid47086"}}};  // crimson, azure, golden
  opened_ = serverNow();
  world_.part<Scores>().open(ranking, begins());
  for (const Value& row : rows("netbattle_flag_fortdata").items()) flags_[Land::fortTile(row)] = {};
  // The constructor opens in any phase, so that each flag has the entry that at() needs; points
  // are counted only in a fight.
  if (phase() != fights) return;
  world_.after(ready, [this] {
    world_.part<StrangeLand>().tellVisitors(StrangeLand::flags, MsgType::CROSS_FLAG_READY_OVER);
    score();
  });
}

void FlagBattle::close() {
  const std::vector<Camp> all = standing();
  const Ranking lords = world_.part<Scores>().ranked(ranking, begins());
  for (Lord* lord : world_.lords) {
    if (!joined.contains(lord)) continue;
    const std::string& own = camps[campOf(*lord)].name;
    constexpr const char* battle = "tid94605";
    sendPrize(*lord, std::ranges::find(all, own, &Camp::name) - all.begin() + 1, own);
    const int64_t place = placeOf(*lord, lords);
    sendPrize(*lord, place, battle);
    // Gifts add up: 300 points bring 10 + 20 gems, 1'000 bring 80. Place 0 has no entry in
    // `lords`.
    for (const auto& [least, gems] : gifts)
      if (place && lords[size_t(place - 1)].second >= least) sendGift(*lord, battle, {{GEMS, gems}});
  }
  Value list = Value::list();
  for (const Camp& camp : all)
    list.push(Value::table({{"id", 0}, {"sn", ""}, {"nm", camp.name}, {"sc", camp.points}}));
  world_.part<StrangeLand>().tellVisitors(StrangeLand::flags, MsgType::CROSS_THRONE_END,
                                          Value::table({{"list", list}}));
}

// ---------------------------------------------------------------- camps

std::vector<Lord*> FlagBattle::members(size_t camp) const {
  std::vector<Lord*> members;
  for (Lord* one : world_.lords)
    if (campOf(*one) == camp && (one->isNeighbour() || joined.contains(one))) members.push_back(one);
  return members;
}

std::vector<FlagBattle::Camp> FlagBattle::standing() const {
  std::vector<Camp> all(camps.begin(), camps.end());
  std::ranges::stable_sort(all, std::greater(), &Camp::points);
  return all;
}

// ---------------------------------------------------------------- flags

const Value& FlagBattle::rowOf(Tile flag) { return row("netbattle_flag_fortdata", flag.x * 10'000 + flag.y); }

// The empty `camp` of a free flag equals no number, so it is nobody's.
bool FlagBattle::isOurs(Tile flag, const Lord& lord) const { return flags_.at(flag).camp == campOf(lord); }

Value FlagBattle::told(Tile tile, const Lord& viewer) const {
  const Flag& flag = flags_.at(tile);
  const Value told = with(
      StrangeLand::told(tile, flag.camp ? camps[*flag.camp].name : "", flag.camp && isOurs(tile, viewer)),
      {{"icon", rowOf(tile)["icon"]}});
  if (!flag.camp) return told;
  // 125 seconds after the opening 55 are left. `ready` is two whole minutes, so the count runs out
  // when score() is due.
  const int64_t left = everyMinute - (serverNow() - opened_) / 1000 % everyMinute;
  const Value capture =
      Value::table({{"capCountDown", left}, {"capTime", everyMinute}, {"addScore", pointsOfFlag}});
  return with(told, {{"capture", capture}});
}

Value FlagBattle::all(const Lord& viewer) const {
  Value all = Value::list();
  for (const auto& [tile, flag] : flags_) all.push(told(tile, viewer));
  return all;
}

void FlagBattle::changed(Tile flag) const {
  for (const auto& [lord, visit] : world_.part<StrangeLand>().visitors)
    if (visit.event == StrangeLand::flags)
      lord->tellThere(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, told(flag, *lord));
}

/// Whoever holds a flag has left guards there.
Battle FlagBattle::battle(Tile tile) const {
  const Flag& flag = flags_.at(tile);
  const std::string name = nameOf("netbattle_flag_fortdata", rowOf(tile)["id"].toInt());
  return {.at = tile,
          .name = name,
          .over = Battle::FORT,
          .defenders = {{.name = flag.camp ? camps[*flag.camp].name : name,
                         .army = guardsFrom(rowOf(tile)["capNpc"])}}};
}

void FlagBattle::take(Tile flag, Lord& lord) {
  // Frees the flag first, so that the guards of the old holder turn back before the new one is
  // entered.
  giveUp(flag);
  flags_.at(flag) = {.camp = campOf(lord), .lord = &lord};
  changed(flag);
}

void FlagBattle::giveUp(Tile flag) {
  flags_.at(flag) = {};
  changed(flag);
  for (March* guard : world_.part<Marches>().guards(flag, true)) world_.part<Marches>().turnBack(*guard);
}

void FlagBattle::score() {
  // This ends the chain of timers: once the fights are over, no further one is set.
  if (phase() != fights) return;
  StrangeLand& land = world_.part<StrangeLand>();
  for (const auto& [tile, flag] : flags_) {
    if (!flag.camp) continue;
    camps[*flag.camp].points += pointsOfFlag;
    if (flag.lord) world_.part<Scores>().add(ranking, begins(), *flag.lord, pointsOfFlag);
    land.tellVisitors(StrangeLand::flags, MsgType::CROSS_FLAG_SCORE_OUTER_UPDATE,
                      Value::table({{"x", tile.x}, {"y", tile.y}, {"addScore", pointsOfFlag}}));
  }
  std::vector<Lord*> neighbours;  // who fight as well
  std::ranges::copy_if(world_.lords, std::back_inserter(neighbours), &Lord::isNeighbour);
  // About every third minute a random neighbour takes a random flag, unless his camp has it
  // already or guards stand there.
  if (constexpr uint64_t minutes = 3; serverChance()() % minutes == 0 && !neighbours.empty()) {
    Lord* one = neighbours[serverChance()() % neighbours.size()];
    const Tile flag = std::next(flags_.begin(), int64_t(serverChance()() % flags_.size()))->first;
    if (!isOurs(flag, *one) && world_.part<Marches>().guards(flag, true).empty()) take(flag, *one);
  }
  world_.after(minute, [this] { score(); });
}
