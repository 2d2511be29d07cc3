// The tasks of the lord and of his chapter. Nobody watches what he does here: his tasks are done as time
// passes.

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

enum ChapterTask : int64_t { open = 1, ready = 2, claimed = 3 };

class Tasks final : public Feature {
 public:
  explicit Tasks(Lord& lord)
      : Feature(lord),
        chapter_(lord.takeFromAccount(MsgType::TASK_CAPHTER_TITLE)),
        tasks_(lord.takeFromAccount(MsgType::TASK_CAPHTER_DATA)["list"]),
        list_(lord.takeFromAccount(MsgType::TASK_LIST)["list"]) {
    if (!chapter_) {
      chapter_ = Value::table({{"id", 1}, {"status", 1}, {"nextId", 2}});
      tasks_ = tasksOf(1);
      Value first = tasks_[0];
      first.set("status", ready);
      first.set("value", 1);
    }
    if (lord.isOld()) addPassTasks();
    for (Value task : list_.items())
      task.set("item", Value::list({Value::list({task["defId"], task["value"], task["count"]})}));
    on(MsgType::TASK_CAPHTER_GET_TASK, [this](const Value& c) { claim(c["id"].toInt()); });
    on(MsgType::TASK_CAPHTER_GET_TITLE, [this](const Value&) { finishChapter(); });
    on(MsgType::TASK_COMPLETE, [this](const Value& c) { complete(c["taskDefId"].toInt()); });
  }
  void signIn() override {
    lord.tell(MsgType::TASK_LIST, Value::table({{"list", list_}}));
    tellChapter();
    if (!std::exchange(begun_, true)) beginTasks();
  }

 private:
  void tellChapter() const {
    lord.tell(MsgType::TASK_CAPHTER_TITLE, chapter_);
    lord.tell(MsgType::TASK_CAPHTER_DATA, Value::table({{"list", tasks_}}));
  }
  static Value tasksOf(int64_t chapter) {
    Value tasks = Value::list();
    for (const Value& task : rows("caphter_task").items())
      if (task["id"].toInt() / 10 == chapter)
        tasks.push(Value::table({{"id", task["id"]}, {"status", open}, {"value", 0}, {"maxValue", 1}}));
    return tasks;
  }

  void beginTasks() {
    for (const Value& task : tasks_.items()) {
      if (task["status"].toInt() != open) continue;
      lord.begin(
          {.time = 120'000, .done = [this, task = Value(task)](const Lord::Job&) mutable {
             if (task["status"].toInt() != open) return;
             task.set("status", ready);
             task.set("value", task["maxValue"]);
             lord.tell(MsgType::TASK_CAPHTER_DATA_UPDATA, Value::table({{"list", Value::list({task})}}));
           }});
    }
  }

  /// Those of the season pass, of which some are done.
  static bool isOfPass(const Value& row) { return row["type"].toInt() == 4 || row["type"].toInt() == 5; }
  void addPassTasks() {
    for (const Value& task : rows("task_list").items())
      if (const int64_t id = task["id"].toInt(); isOfPass(task))
        list_.push(Value::table({{"id", id},
                                 {"defId", id},
                                 {"progress", id % 3 ? 2 : 3},
                                 {"value", id % 3 ? 1 : 5},
                                 {"count", 5}}));
  }

  void complete(int64_t id) {
    constexpr int64_t done = 2;
    Value others = Value::list(), task;
    for (const Value& one : list_.items())
      if (one["id"].toInt() == id)
        task = one;
      else
        others.push(one);
    if (task["progress"].toInt() < done) return lord.refuse("TASK_NOT_FINISH");
    list_ = others;
    const Value& def = row("task_list", task["defId"].toInt());
    lord.give(amountsFrom(def["awardProps"]));
    lord.tell(MsgType::TASK_COMPLETE, Value::table({{"id", id}}));
    if (isOfPass(def))  // "0|30": activities/holyLand.cpp takes the points
      lord.hear({MsgType::MSG_HOLELAND_SCORE,
                 Value::table({{"points", contentsOf(def["awards"].text())[0].second}})});
  }

  void claim(int64_t id) {
    for (Value task : tasks_.items()) {
      if (task["id"].toInt() != id || task["status"].toInt() != ready) continue;
      const Value& awards = row("caphter_task", id)["awards"];
      task.set("status", claimed);
      lord.give(amountsFrom(awards));
      const bool all = std::ranges::all_of(tasks_.items(),
                                           [](const Value& one) { return one["status"].toInt() == claimed; });
      if (all) chapter_.set("status", ready);
      tellChapter();
      return lord.tell(MsgType::TASK_CAPHTER_GET_TASK, Value::table({{"id", id}, {"items", awards}}));
    }
    lord.refuse("TASK_NOT_FINISH");
  }

  void finishChapter() {
    if (chapter_["status"].toInt() != ready) return lord.refuse("TASK_NOT_FINISH");
    const int64_t id = chapter_["id"].toInt(), next = chapter_["nextId"].toInt();
    const Amounts reward = contentsOf(row("caphter_title", id)["reward"].text());
    Value content = Value::table({{"id", id}, {"items", listOf(reward)}});
    lord.give(reward);
    if (row("caphter_title", next)) {
      chapter_ = Value::table({{"id", next}, {"status", 1}, {"nextId", next + 1}});
      tasks_ = tasksOf(next);
      beginTasks();
      content.set("openChapter", Value::table({{"id", next}}));
      constexpr int64_t functions[] = {0, 20, 3};  // the allotment of workers, conquest
      if (id < std::ssize(functions)) content.set("openButton", Value::table({{"id", functions[id]}}));
      tellChapter();
    }
    lord.tell(MsgType::TASK_CAPHTER_GET_TITLE, content);
  }

  bool begun_ = false;
  Value chapter_, tasks_;  // the chapter's
  Value list_;
};

const Registered<Tasks> registered;

}  // namespace
