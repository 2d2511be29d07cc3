// Goals of the whole world, one after the other, and the rewards for a growing town.
#include <algorithm>
#include <set>

#include "practice/Activity.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

/// What all lords reach together.
struct WorldGoals {
  // The goals are a part of the world, so each lord's WorldTasks works on this one object and sees
  // the same reached goals.
  explicit WorldGoals(World& world) : world(world) {}

  // Holds a goal as it stood when it was reached. Later deeds no longer change this ranking, so
  // prizes by place stay the same however late a lord claims them.
  struct Reached {
    int64_t time;
    Ranking ranking;
    void keep(Memory& memory) { memory("time", time)("ranking", ranking); }
  };

  /// Of lords, where so many have to reach the number; else of deeds.
  static int64_t most(const Value& row) { return row["lords"].toInt(row["num"].toInt()); }
  // Counts anew for every lord on each call, so it costs more than reading a stored ranking; look
  // therefore asks isOpen first.
  Ranking ranking(const Value& row) const {
    return rankedBy(world, [&](Lord& lord) { return Count(lord, row["comConType"], Count::birth).value(); });
  }
  // With "lords" set, a lord adds 1 once his own count is at least num; otherwise all deeds are
  // summed. For num 10 and lords 3, counts of 12, 10 and 4 give 2 of 3. Without lords and with num
  // 20 they sum to 26, which is cut to 20.
  static int64_t value(const Value& row, const Ranking& ranking) {
    int64_t sum = 0;
    for (const auto& [one, done] : ranking) sum += row["lords"] ? int64_t(done >= row["num"].toInt()) : done;
    return std::min(sum, most(row));
  }
  /// Of its kind the first that is not reached is open.
  bool isOpen(const Value& row) const {
    // With ids 1, 2 and 3 of one type and only 1 reached, 2 is open, but 3 is not, since 2 still
    // lies before it.
    return !reached.contains(row["id"].toInt()) &&
           std::ranges::none_of(rows("world_task").items(), [&](const Value& other) {
             return other["type"] == row["type"] && other["id"].toInt() < row["id"].toInt() &&
                    !reached.contains(other["id"].toInt());
           });
  }
  // Can be called at any time: it does nothing for a goal that is reached, not yet open or not yet
  // full.
  void look(const Value& row) {
    if (!isOpen(row)) return;
    Ranking now = ranking(row);
    if (value(row, now) < most(row)) return;
    // Once the row is stored, isOpen is false for it, so the world is told a single time. The
    // ranking is moved away here and must not be read afterwards.
    reached[row["id"].toInt()] = {serverNow(), std::move(now)};
    world.tell(MsgType::WORLD_TASK_COMPLETE, Value::table({{"id", row["id"]}}));
  }

  World& world;
  std::map<int64_t, Reached> reached;  // by row
  void keep(Memory& memory) { memory("reached", reached); }
};

// Links one lord to the shared goals: his deeds make the world's goals be looked at, while what he
// has claimed is his own and is kept with him.
class WorldTasks final : public Feature {
 public:
  explicit WorldTasks(Lord& owner) : Feature(owner) {
    using enum MsgType;
    // One count for each row, in the order of the table; hearOf finds the count of a row by the
    // same index.
    for (const Value& row : rows("world_task").items()) own_.emplace_back(lord, row["comConType"]);
    on(WORLD_TASK_NAME_LIST, [this](const Value&) {
      Value kinds = Value::list();
      for (const Value& kind : rows("world_task_name").items())
        kinds.push(Value::table({{"defId", kind["id"]}, {"type", kind["id"]}}));
      lord.tell(WORLD_TASK_NAME_LIST, {{"list", kinds}});
    });
    on(WORLD_TASK_LIST, [this](const Value& c) { tellList(c["type"].toInt()); });
    on(WORLD_TASK_NAME_VIEW, [this](const Value& c) { tellTask(c["id"].toInt()); });
    on(WORLD_TASK_GET, [this](const Value& c) { claim(c["id"].toInt()); });
    on(GROW_WAY_GET, [this](const Value& c) { claimStep(c["id"].toInt()); });
    // The kind is copied into the callback, because the row of the loop is gone when the callback
    // is asked.
    for (const Value& kind : rows("world_task_name").items())
      lord.gifts["world_task_" + kind["id"].toText()] = [this, kind = kind["id"].toInt()] {
        return hasGift(kind);
      };
  }
  // His own count only decides which goals the deed can touch. Whether such a goal is reached is
  // then worked out over all lords in look.
  void hearOf(const Deed& deed) override {
    const auto all = rows("world_task").items();
    for (size_t i = 0; i < all.size(); ++i)
      if (own_[i].hears(deed)) goals_.look(all[i]);
  }

 private:
  // These numbers go to the client as "status", so their order matters.
  enum Status : int64_t { notYet, ready, claimed };
  static constexpr size_t honoured = 5;  // places with a prize of their own
  static constexpr int64_t growth = 2;   // the kind with the steps of his own town

  int64_t townLevel() const { return lord.townCentre()["level"].toInt(); }
  // Places count from 0 here: the first gets 12 gems and 3000 gold, the fifth (place 4) gets 4
  // gems and 600 gold.
  static Amounts prizeOf(size_t place) {
    return {{GEMS, 12 - 2 * int64_t(place)}, {GOLD, 3000 / int64_t(place + 1)}};
  }

  // A reached goal stays notYet for a lord whose town centre is below the level of the row; it
  // turns ready once he has built it up.
  Status statusOf(const Value& row) const {
    const int64_t id = row["id"].toInt();
    if (claimed_.contains(id)) return claimed;
    return goals_.reached.contains(id) && townLevel() >= row["level"].toInt() ? ready : notYet;
  }
  bool hasGift(int64_t kind) const {
    // Steps begin at level 2, so a town of level 5 has four of them. claimStep lets in only levels
    // from 2 to the town's, so fewer than four in steps_ means that one is waiting.
    if (kind == growth) return std::ssize(steps_) < townLevel() - 1;
    return std::ranges::any_of(rows("world_task").items(), [&](const Value& row) {
      return row["type"].toInt() == kind && statusOf(row) == ready;
    });
  }
  Value entry(const Value& row) const {
    // How far the world is, sent as "process"; "status" beside it tells how far this lord is.
    enum : int64_t { notOpen, running, reached };
    const auto known = goals_.reached.find(row["id"].toInt());
    const bool isReached = known != goals_.reached.end();
    const auto ranking = isReached ? known->second.ranking : goals_.ranking(row);
    std::string names;
    // Names are joined by commas, three at most, and stay empty until the goal is reached.
    for (size_t place = 0; isReached && place < std::min<size_t>(ranking.size(), 3); ++place)
      names += (place ? "," : "") + ranking[place].first->name;
    return Value::table({{"id", row["id"]},
                         {"icon", row["icon"]},
                         {"status", statusOf(row)},
                         {"process", isReached            ? reached
                                     : goals_.isOpen(row) ? running
                                                          : notOpen},
                         {"time", isReached ? known->second.time : -1},
                         {"level", row["level"]},
                         {"value", isReached ? goals_.most(row) : goals_.value(row, ranking)},
                         {"max", goals_.most(row)},
                         {"stype", 1},
                         {"nameList", names},
                         {"reward", row["reward"]}});
  }
  void tellList(int64_t kind) {
    // Looked at first, so that a goal that is full by now appears as reached in the list that
    // follows.
    for (const Value& row : rows("world_task").items()) goals_.look(row);
    Value list = Value::list();
    if (kind == growth)
      for (int64_t level = 2; level <= 30; ++level) list.push(step(level));
    else
      for (const Value& row : rows("world_task").items())
        if (row["type"].toInt() == kind) list.push(entry(row));
    lord.tell(MsgType::WORLD_TASK_LIST, {{"type", kind}, {"list", list}});
  }
  void tellTask(int64_t id) const {
    const Value& row = ::row("world_task", id);
    if (!row) return lord.refuse("TASK_NOT_FINISH");
    const auto known = goals_.reached.find(id);
    // The ranking is live until the goal is reached and fixed from then on.
    const auto ranking = known == goals_.reached.end() ? goals_.ranking(row) : known->second.ranking;
    Value places = Value::list();
    for (size_t place = 0; place < std::min(ranking.size(), honoured); ++place)
      places.push(Value::table({{"rank", int64_t(place) + 1},
                                {"name", ranking[place].first->name},
                                {"value", ranking[place].second},
                                {"rw", listOf(prizeOf(place))}}));
    lord.tell(MsgType::WORLD_TASK_NAME_VIEW, with(entry(row), {{"list", places}}));
  }
  void claim(int64_t id) {
    const Value& row = ::row("world_task", id);
    // Ready implies that the goal is in reached, which the call of at() below relies on.
    if (!row || statusOf(row) != ready) return lord.refuse("TASK_NOT_FINISH");
    // Noted before anything is given, so a second request finds the status claimed and is refused.
    claimed_.insert(id);
    Amounts goods = contentsOf(row["reward"]);
    // This place counts from 1, and 0 gets no extra prize. The third has place 3 and gets
    // prizeOf(2): 8 gems and 1000 gold on top of the reward.
    const auto place = size_t(placeOf(lord, goals_.reached.at(id).ranking));
    if (place > 0 && place <= honoured)
      for (const auto& prize : prizeOf(place - 1)) goods.push_back(prize);
    lord.give(goods);
    lord.tell(MsgType::WORLD_TASK_GET, {{"items", listOf(goods)}});
    lookForGifts(lord);
  }

  // ---- the growing town
  static Amounts stepGifts(int64_t level) { return {{GEMS, level}, {FOOD, 200 * level}}; }
  // Every fifth level has the purple chest and no picture. Level 10, for instance, gives 10 gems
  // and 2000 food.
  Value step(int64_t level) const {
    const Status status = level > townLevel() ? notYet : steps_.contains(level) ? claimed : ready;
    return Value::table({{"id", level},
                         {"status", status},
                         {"icon", "item_chest_" + std::string(level % 5 == 0 ? "purple" : "green")},
                         {"showPic", level % 5 != 0},
                         {"reward", listOf(stepGifts(level))}});
  }
  void claimStep(int64_t level) {
    // The insert comes last in the condition, so a level out of range is refused without being
    // noted, and a level already claimed fails the insert.
    if (level < 2 || level > townLevel() || !steps_.insert(level).second)
      return lord.refuse("TASK_NOT_FINISH");
    lord.give(stepGifts(level));
    lord.tell(MsgType::GROW_WAY_GET, {{"reward", listOf(stepGifts(level))}});
    lookForGifts(lord);
  }

  // Only what he has claimed is kept here. The counts are made anew by the constructor, and the
  // goals keep themselves in WorldGoals.
  void keep(Memory& memory) override { memory("claimed", claimed_)("steps", steps_); }
  std::vector<Count> own_;  // by row: what of his deeds matters
  WorldGoals& goals_ = lord.world.part<WorldGoals>();
  std::set<int64_t> claimed_, steps_;
};

const Registered<WorldTasks> worldTasks;

}  // namespace
