// The treasure maze: thirty tiles on each floor, and a guardian at the way on.
#include "practice/features/activities/maze.h"

#include <algorithm>
#include <array>

#include "practice/Activity.h"
#include "practice/Battle.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"
#include "tables/gameConstants.h"

namespace {

/// What all maps of this world have paid for. Whoever finds a star gets a part of it.
struct PrizePool {
  explicit PrizePool(World&) {}
  // No winner is told as long as won is 0.
  int64_t gems = 1000, won = 0, wonAt = 0;
  std::string winner = {};
  void keep(Memory& memory) { memory("gems", gems)("won", won)("wonAt", wonAt)("winner", winner); }
  Value told() const {
    const Value pool = Value::table({{"poolType", GEMS}, {"pool", gems}});
    return won ? with(pool, {{"winnerNum", won}, {"winnerName", winner}, {"winTime", wonAt}}) : pool;
  }
};

// A floor is built with its finds hidden; dig uncovers them for stamina, among them the guardian.
// Once he is found, fight may beat him, and that lets climb pay out the floor and build the next
// or another of the same height. Boxes of floors left behind are opened apart from this. The gem
// pool is shared by all lords of the world.
class Maze final : public Activity {
 public:
  Maze(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    using enum MsgType;
    on(MSG_MAZE_INIT, [this](const Value&) {
      // The first maps are given once; begun_ is kept, so a later visit doesn't bring them again.
      if (!std::exchange(begun_, true)) lord.give({{ITEM_MAZE_MAP, 3}, {ITEM_SENIOR_MAZE_MAP, 1}});
      tellFloor();
    });
    on(MSG_MAZE_PLAY, [this](const Value& c) { dig(c["index"].toInt()); });
    on(MAZE_FLOOR_AWARD_VIEW, [this](const Value& c) { tellRewards(c["level"].toInt()); });
    on(MAZE_SWAP_FLOOR, [this](const Value& c) { climb(c["level"].toInt(), c["mapState"].toInt()); });
    // Searching the floor below again needs no victory and leaves the present floor as it is. It
    // pays what the first floor would, as depthOf counts a floor left behind as old.
    on(MAZE_SWAP_LAST_FLOOR, [this](const Value& c) {
      if (floor_ == firstFloor) return lord.refuse("MAZE_SEEK_TREASURE_NO_WIN");
      if (!payMap(c["mapState"].toInt())) return;
      const Amounts found = findsOn(floor_ - 1, c["mapState"].toInt());
      lord.give(found);
      lord.tell(MAZE_SWAP_LAST_FLOOR, {{"allNotAutoUseItem", listOf(found)}});
    });
    on(MAZE_FLOOR_GET_BOX, [this](const Value& c) { openBox(c["level"].toInt()); });
    // Gives a new maze its tiles; a kept one gets its own back through keep.
    build();
  }
  Amounts unclaimed() const override {
    Amounts all;
    for (const int64_t floor : floorsWithBox)
      if (isToOpen(floor)) addTo(all, rewardOf(floor, 1));
    return all;
  }

  void fight(const Army& army) {
    // The guardian has to be uncovered before he can be fought, and once beaten he can't be fought
    // again on this floor.
    if (hasWon_ || !open_[size_t(guard_ - 1)]) return lord.refuse("NOT_FOUND_BOSS");
    // Stamina is gone whether he wins or loses.
    if (!lord.pay({{STAMINA, constant(STAMINA_FOR_HERO).toInt()}})) return;
    // The guardian grows evenly: 125 soldiers on the first floor, 500 on the fourth.
    constexpr int64_t guards = 101, perFloor = 125;
    Battle battle{.at = {floor_, guard_},
                  .over = Battle::FIND,
                  .attackers = {{.lord = &lord, .army = army}},
                  .defenders = {{.name = "tid94616", .army = {{guards, perFloor * floor_}}}},
                  .isTrial = true};
    battle.fight();
    hasWon_ = battle.won;
    const Amounts reward = hasWon_ ? Amounts{{302, depthOf(floor_)}, {GEMS, 20}} : Amounts();
    // The loot is set before the report is made, so that the report can show it.
    lord.give(battle.loot = reward);
    battle.report(MAZE);
    lord.tell(MsgType::MAZE_FIGHT_RESULT,
              {{"index", guard_}, {"isWin", hasWon_}, {"bossNotAutoUseItem", listOf(reward)}});
  }

 private:
  static constexpr int tiles = 30;
  static constexpr int64_t guardian = 8, star = 10, firstFloor = 1;
  static constexpr int64_t floorsWithBox[] = {1, 3, 5, 10, 15, 20, 30};

  // The nearest floor with a box from here on: 10 for floor 6, and 10 itself for floor 10. Above
  // 30 it is the present floor. The search needs the list in rising order.
  int64_t nextBox() const {
    const auto next = std::ranges::lower_bound(floorsWithBox, floor_);
    return next == std::end(floorsWithBox) ? floor_ : *next;
  }
  // Counts from 1 to most, both included, unlike an index.
  int64_t chance(int64_t most) { return std::uniform_int_distribution<int64_t>(1, most)(serverChance()); }
  /// The first floor is the same for everybody, so that scripts know their way.
  void build() {
    constexpr int64_t kinds = 7, nothing = 11;
    open_ = {};
    hasWon_ = false;
    const bool isFirst = floor_ == firstFloor;
    for (int64_t tile = 1; tile <= tiles; ++tile) {
      // Both ways give 0 to 7, and 0 becomes a tile with nothing. On the first floor that happens
      // to tiles 8, 16 and 24.
      const int64_t find = isFirst ? tile % (kinds + 1) : chance(kinds + 1) - 1;
      finds_[size_t(tile - 1)] = find ? find : nothing;
    }
    constexpr int64_t floorsOfStar = 3;
    // Each third floor gets one star, which takes the place of another find.
    if (floor_ % floorsOfStar == 0) finds_[size_t(chance(tiles) - 1)] = star;
    guard_ = isFirst ? 15 : chance(tiles);
    // The guardian is set last, so nothing can cover him and each floor has a way on. A star on
    // the same tile gives way. His row is 8 on even floors and 9 on odd ones.
    finds_[size_t(guard_ - 1)] = guardian + floor_ % 2;
  }
  /// What is found on a floor grows with it up to the last box, and lies there once. Whoever goes on, or
  /// searches again, finds no more than on the first one.
  int64_t depthOf(int64_t floor) const {
    // On floor 7 this gives 7 for the floor itself, 8 for the next and 1 for those below. If floor
    // 7 is searched again, it counts as 1 too, and so does any floor above 30.
    const bool isNew = floor > floor_ || (floor == floor_ && !isSearchedAgain_);
    return isNew && floor <= *std::rbegin(floorsWithBox) ? floor : firstFloor;
  }
  /// Maps and stamina are for sale, so that no floor holds as many gems as it costs.
  static Amounts rewardOf(int64_t floor, int64_t map) {
    // For floor 8 that is 160'000 food, eight of 104, 10 gems and 10 star iron. A map other than 0
    // adds eight of 303, one of 322 and three each of the last two goods.
    Amounts reward{{FOOD, 20'000 * floor}, {104, floor}, {GEMS, 10}, {STAR_IRON, 2 + floor}};
    if (map)
      reward.insert(reward.end(),
                    {{303, floor}, {322, 1}, {GOLD_HONOUR, 1 + floor / 4}, {HEARTWOOD, 1 + floor / 4}});
    return reward;
  }
  Amounts findsOn(int64_t floor, int64_t map) const { return rewardOf(depthOf(floor), map); }

  void tellFloor() {
    Value open = Value::list(), boxes = Value::list();
    // Only uncovered tiles are sent, so the client doesn't learn what lies under the others.
    for (int tile = 1; tile <= tiles; ++tile)
      if (open_[size_t(tile - 1)]) open.push(Value::list({tile, finds_[size_t(tile - 1)]}));
    // 1 is a box already opened, 2 one that waits and 0 one whose floor he hasn't left behind.
    for (const int64_t floor : floorsWithBox)
      boxes.push(Value::table({{"l", floor},
                               {"s", boxes_.contains(floor) ? 1
                                     : floor_ > floor       ? 2
                                                            : 0},
                               {"item", listOf(rewardOf(floor, 1))}}));
    lord.tell(MsgType::MSG_MAZE_INIT, with(pool_.told(), {{"curLevel", floor_},
                                                          {"drawList", open},
                                                          {"exitIndex", 0},
                                                          {"forecast", forecast()},
                                                          {"winBoss", hasWon_},
                                                          {"levelReward", boxes},
                                                          {"nextLevelRewardId", nextBox()},
                                                          {"isOpen", true},
                                                          {"time", left()}}));
  }

  void dig(int64_t tile) {
    // The range is tested first, since the tile is then used as an index.
    if (tile < 1 || tile > tiles || open_[size_t(tile - 1)])
      return lord.refuse("MAZE_SEEK_TREASURE_HAS_DRAWN");
    if (!lord.pay({{STAMINA, perTile}})) return;
    // Opened before the forecast is asked for below, so the third tile already brings the sign.
    open_[size_t(tile - 1)] = true;
    const int64_t find = finds_[size_t(tile - 1)];
    // The find leads to its row in one table, and the type there to a second one that holds item
    // and kind.
    const Value& kind = row("maze_type", row("maze_hunt", find)["typeId"].toInt());
    const int64_t item = kind["icon"].toInt(), type = kind["type"].toInt();
    Value answer = Value::table({{"list", Value::list({Value::list({tile, find})})}});
    // Higher types give no goods here. Type 1 gives a single item; otherwise it is 10 gems, or
    // 1000 of another good times the depth.
    if (type <= 2) {
      const Amounts found{{item, type == 1 ? 1 : item == GEMS ? 10 : 1000 * depthOf(floor_)}};
      lord.give(found);
      answer.set("boxNotAutoUseItem", listOf(found));
    }
    if (find == star) winPool();
    if (const Value hints = forecast(); hints.size()) answer.set("forecast", hints);
    lord.tell(MsgType::MSG_MAZE_PLAY, answer);
  }
  /// After some tiles a sign shows where the guardian is.
  Value forecast() const {
    constexpr int64_t enough = 3;
    return std::ranges::count(open_, true) < enough ? Value::list() : Value::list({Value::list({guard_})});
  }

  /// The deeper he has come, the more.
  void winPool() {
    // The prize is a half from floor 20 on, a quarter from floor 10 and a sixth below. A pool of
    // 1000 pays 500, 250 or 166.
    const int64_t prize = floor_ >= 20 ? 1 : floor_ >= 10 ? 2 : 3;  // rows of MAZE_POOL
    pool_.won = pool_.gems / (2 * prize);
    pool_.gems -= pool_.won;
    pool_.winner = lord.name;
    pool_.wonAt = serverNow();
    lord.give({{GEMS, pool_.won}});
    // Everybody hears of it, the winner too, but only his message carries the number won.
    for (const Lord* one : lord.world.lords)
      one->tell(MsgType::MAZE_PLAYER_WIN_MSG,
                with(pool_.told(), {{"num", one == &lord ? pool_.won : 0}, {"winDefName", prize}}));
  }

  // These come from the same function that pays out, so the preview follows a floor's fall to the
  // first one's finds.
  void tellRewards(int64_t floor) {
    lord.tell(MsgType::MAZE_FLOOR_AWARD_VIEW, {{"levelPower", stamina},
                                               {"preLast", floor < floor_},
                                               {"curReward", listOf(findsOn(floor, 0))},
                                               {"nextReward", listOf(findsOn(floor + 1, 0))},
                                               {"curHighReward", listOf(findsOn(floor, 1))},
                                               {"nextHighReward", listOf(findsOn(floor + 1, 1))}});
  }

  /// What the floor holds is his, whether he goes on or searches another one of the same height.
  void climb(int64_t floor, int64_t map) {
    if (!hasWon_) return lord.refuse("MAZE_SEEK_TREASURE_NO_WIN");
    if (!payMap(map)) return;
    // Worked out before floor_ and isSearchedAgain_ change. Afterwards the floor would count as
    // old, and floor 5 would pay like the first.
    const Amounts found = findsOn(floor_, map);
    lord.give(found);
    // A higher number leads up by exactly one floor, however high it is; the same or a lower one
    // gives a new floor of the present height.
    isSearchedAgain_ = floor <= floor_;
    if (!isSearchedAgain_) ++floor_;
    // Needs the new floor number, which decides star, guardian and fixed tiles.
    build();
    lord.tell(MsgType::MAZE_SWAP_FLOOR, {{"exitIndex", 0}, {"allNotAutoUseItem", listOf(found)}});
    tellFloor();
  }

  bool isToOpen(int64_t floor) const { return floor < floor_ && !boxes_.contains(floor); }
  void openBox(int64_t floor) {
    if (!std::ranges::count(floorsWithBox, floor) || !isToOpen(floor))
      return lord.refuse("NOT_GET_REWARD_CONDITION");
    boxes_.insert(floor);
    lord.give(rewardOf(floor, 1));
    lord.tell(MsgType::MAZE_FLOOR_GET_BOX, {{"item", listOf(rewardOf(floor, 1))}, {"l", floor}, {"s", 1}});
  }

  /// Each map that is used fills the pool.
  bool payMap(int64_t kind) {
    constexpr int64_t gems = 20;
    // Map and stamina are asked for in one payment, and the pool grows only if it works.
    if (!lord.pay({{ITEM_MAZE_MAP + kind, 1}, {STAMINA, stamina}})) return false;
    pool_.gems += gems;
    return true;
  }

  void keep(Memory& memory) override {
    // Finds and guardian are kept with the open tiles, so loading doesn't shuffle a floor that he
    // has begun.
    memory("finds", finds_)("open", open_)("boxes", boxes_)("floor", floor_)("guard", guard_);
    memory("hasWon", hasWon_)("begun", begun_)("again", isSearchedAgain_);
  }
  static constexpr int64_t stamina = 10, perTile = 4;  // what a floor takes, and what is below a tile
  PrizePool& pool_ = lord.world.part<PrizePool>();
  std::array<int64_t, tiles> finds_{};  // MAZE_HUNT rows
  std::array<bool, tiles> open_{};
  std::set<int64_t> boxes_;
  int64_t floor_ = firstFloor, guard_ = 0;
  bool hasWon_ = false, begun_ = false, isSearchedAgain_ = false;
};

const Running<Maze> maze{{.id = ACTIVITY_ID_MAZE, .group = ownButton, .days = 28}};

}  // namespace

void fightInMaze(Lord& lord, const Army& army) {
  // There is no maze for him while the activity isn't running, which is then the refusal.
  const auto maze = runningFor<Maze>(lord, ACTIVITY_ID_MAZE);
  maze ? maze->fight(army) : lord.refuse("ACTIVITY_NO_OPEN");
}
