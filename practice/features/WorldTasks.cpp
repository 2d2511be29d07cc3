// Goals of the whole world, and the rewards for a growing town.
#include <algorithm>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

enum Kind : int64_t { masters = 1, growth, war, discovery };
enum Status : int64_t { notYet, ready, claimed };
enum Phase : int64_t { notOpen, running, reached, over };

class WorldTasks final : public Feature {
 public:
  explicit WorldTasks(Lord& lord) : Feature(lord) {
    using enum MsgType;
    makeTasks();
    on(WORLD_TASK_NAME_LIST, [this](const Value&) {
      Value kinds = Value::list();
      for (const Value& kind : rows("world_task_name").items())
        kinds.push(Value::table({{"defId", kind["id"]}, {"type", kind["id"]}}));
      this->lord.tell(WORLD_TASK_NAME_LIST, Value::table({{"list", kinds}}));
    });
    on(WORLD_TASK_LIST, [this](const Value& c) { tellList(c["type"].toInt()); });
    on(WORLD_TASK_NAME_VIEW, [this](const Value& c) { tellTask(c["id"].toInt()); });
    on(WORLD_TASK_GET, [this](const Value& c) { claim(c["id"].toInt()); });
    on(GROW_WAY_GET, [this](const Value& c) { claimStep(c["id"].toInt()); });
  }

 private:
  struct Task {
    Kind kind;
    Phase phase;
    Status status;
    int64_t value, max, until = 0;  // server time; 0: for ever
  };

  void makeTasks() {
    for (const Value& row : rows("world_task").items()) {
      const int64_t id = row["id"].toInt();
      const Kind kind = id % 4 == 0 ? war : id % 4 == 3 ? discovery : masters;
      if (id <= 4)
        tasks_[id] = {kind,     reached,  id == 2 ? claimed : ready,
                      100 * id, 100 * id, serverNow() - id * 7'200'000};
      else if (id <= 9)
        tasks_[id] = {kind, running, notYet, 37 * id, 100 * id, id == 6 ? 0 : serverNow() + id * 3'600'000};
      else
        tasks_[id] = {kind, notOpen, notYet, 0, 1000 * id};
    }
    tasks_[5].until = serverNow() + 40'000;  // runs out while one watches
  }

  static Value gifts(int64_t id) {
    const std::string gold = std::to_string(5000 * id), gems = std::to_string(20 + 5 * id);
    return "9004:" + gold + ",9008:" + gems + ",104:" + std::to_string(1 + id / 3);
  }
  static Amounts giftsOf(int64_t id) { return {{GOLD, 5000 * id}, {GEMS, 20 + 5 * id}, {104, 1 + id / 3}}; }

  /// The picture of each.
  static int64_t iconOf(int64_t id) {
    enum : int64_t { battle = 1, flag = 5, relic, fort, ship = 9, laurels, people, star = 15, crown };
    constexpr int64_t icons[] = {people, people, battle, flag, fort,    fort, relic, fort,
                                 star,   fort,   battle, ship, laurels, flag, crown, crown};
    return icons[size_t(id - 1) % std::size(icons)];
  }
  Value entry(int64_t id) {
    Task& task = tasks_.at(id);
    const int64_t left = task.until - serverNow();
    if (task.phase == running && task.until != 0 && left <= 0) task.phase = over;
    const int64_t time = task.phase != running ? std::min(task.until, serverNow()) : task.until ? left : -1;
    return Value::table({{"id", id},
                         {"icon", iconOf(id)},
                         {"status", task.status},
                         {"process", task.phase},
                         {"time", time},
                         {"level", 3 + id},
                         {"value", task.value},
                         {"max", task.max},
                         {"stype", 1},
                         {"nameList", task.phase == reached ? "Isolde,Tovar" : ""},
                         {"reward", gifts(id)}});
  }

  void tellList(int64_t kind) {
    Value list = Value::list();
    if (kind == growth)
      for (int64_t level = 2; level <= 30; ++level) list.push(step(level));
    else
      for (const auto& [id, task] : tasks_)
        if (task.kind == kind) list.push(entry(id));
    lord.tell(MsgType::WORLD_TASK_LIST, Value::table({{"type", kind}, {"list", list}}));
  }
  void tellTask(int64_t id) {
    if (!tasks_.contains(id)) return lord.refuse("TASK_NOT_FINISH");
    Value task = entry(id);
    task.set("nameList", "Isolde, Tovar, Kenji");
    Value places = Value::list();
    const char* names[] = {"Isolde", "Tovar", "Kenji", "Maren", "Odo"};
    for (int64_t rank = 1; const char* name : names) {
      const Value reward =
          Value::list({Value::list({GEMS, 120 - 20 * rank}), Value::list({GOLD, 60'000 / rank})});
      places.push(Value::table({{"rank", rank}, {"name", name}, {"value", 98'000 / rank}, {"rw", reward}}));
      ++rank;
    }
    task.set("list", places);
    task.set("unlock", "1303:1");
    lord.tell(MsgType::WORLD_TASK_NAME_VIEW, task);
  }
  void claim(int64_t id) {
    const auto task = tasks_.find(id);
    if (task == tasks_.end() || task->second.status != ready) return lord.refuse("TASK_NOT_FINISH");
    task->second.status = claimed;
    lord.give(giftsOf(id));
    Value items = Value::list();
    for (const auto& [item, count] : giftsOf(id)) items.push(Value::list({item, count}));
    lord.tell(MsgType::WORLD_TASK_GET, Value::table({{"items", items}}));
  }

  int64_t townLevel() const { return lord.building(lord.plotOf("center"))["level"].toInt(); }
  static Value stepGifts(int64_t level) {
    return Value::list({Value::list({GEMS, 5 * level}), Value::list({FOOD, 2000 * level})});
  }
  Value step(int64_t level) const {
    const Status status = level > townLevel() ? notYet : steps_.contains(level) ? claimed : ready;
    return Value::table({{"id", level},
                         {"status", status},
                         {"icon", "item_chest_" + std::string(level % 5 == 0 ? "purple" : "green")},
                         {"showPic", level % 5 != 0},
                         {"reward", stepGifts(level)}});
  }
  void claimStep(int64_t level) {
    if (level > townLevel() || !steps_.insert(level).second) return lord.refuse("TASK_NOT_FINISH");
    lord.give(amountsFrom(stepGifts(level)));
    lord.tell(MsgType::GROW_WAY_GET, Value::table({{"reward", stepGifts(level)}}));
  }

  std::map<int64_t, Task> tasks_;
  std::set<int64_t> steps_;  // claimed
};

const Registered<WorldTasks> registered;

}  // namespace
