// The tasks of the lord's chapter, his own ones and those of the season pass.
#include <algorithm>

#include "practice/Count.h"
#include "practice/Feature.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"
#include "tables/tasks.h"

namespace {

// Keeps two lists for a lord: the steps of his present chapter, and the other tasks that he has
// yet to claim. A deed goes through hearOf to both, and what has moved is told to the client. A
// chapter runs until its steps are claimed, is then ready, and becomes claimed when finishChapter
// pays its reward; chapter_ already names the next one while he waits for his town centre. Empty
// steps_ mean that he has never signed in, and signIn then opens everything. endDay has to come
// before newDay, which throws the old daily tasks away.
class Tasks final : public Feature {
 public:
  explicit Tasks(Lord& owner)
      : Feature(owner), chapter_(lord.takeFromAccount(MsgType::TASK_CAPHTER_TITLE)["id"].toInt(1)) {
    // What the account holds of these is taken out and dropped, since both lists are built here
    // from the tables.
    for (const MsgType known : {MsgType::TASK_CAPHTER_DATA, MsgType::TASK_LIST}) lord.takeFromAccount(known);
    on(MsgType::TASK_CAPHTER_GET_TASK, [this](const Value& c) { claimOfChapter(c["id"].toInt()); });
    on(MsgType::TASK_CAPHTER_GET_TITLE, [this](const Value&) { finishChapter(); });
    on(MsgType::TASK_COMPLETE, [this](const Value& c) { claim(c["taskDefId"].toInt()); });
    // Looks at unfinished steps of the chapter alone; his tasks in tasks_ don't count.
    lord.seeks = [this](std::string_view condition) {
      return std::ranges::any_of(steps_, [&](const Task& step) {
        return !step.isDone() && step.row["comConType"].text().starts_with(condition);
      });
    };
  }
  void signIn() override {
    if (steps_.empty()) {  // now all that he has is there
      openChapter();
      for (const int64_t type : {TASK_ONCE, TASK_DAILY, TASK_OF_WEEK, TASK_OF_DAY}) open(type);
    }
    if (state_ == CHAPTER_CLAIMED && mayOpen()) openChapter();  // older releases had him wait for longer
    Value list = Value::list();
    for (const Task& task : tasks_) list.push(told(task));
    lord.tell(MsgType::TASK_LIST, {{"list", list}});
    tellChapter();
    tellFunctions();
  }
  /// What he has done counts, though he has not claimed it.
  void endDay() override {
    Amounts awards;
    // Walks a copy, because lord.did may come back through hearOf and change tasks_ meanwhile.
    for (const Task& task : std::vector(tasks_)) {
      // Asked for tomorrow: daily tasks pass each evening, those of the week only on a Sunday, and
      // those done once never.
      if (!task.isDone() || !comesAnew(typeOf(task), today() + 1)) continue;
      addTo(awards, amountsFrom(task.row["awardProps"]));
      lord.did({Deed::finished, task.row["id"].toInt()});
    }
    sendUnclaimed(lord, "tid94665", awards);
  }
  void newDay() override {
    // TASK_ONCE is absent, as those stay until they are claimed.
    for (const int64_t type : {TASK_DAILY, TASK_OF_DAY, TASK_OF_WEEK})
      if (comesAnew(type, today())) renew(type);
  }
  void hearOf(const Deed& deed) override {
    Value steps = Value::list(), tasks = Value::list();
    for (Task& step : steps_)
      if (hasMoved(step, deed)) steps.push(toldOfChapter(step));
    for (Task& task : tasks_)
      if (hasMoved(task, deed)) tasks.push(told(task));
    if (steps.size()) lord.tell(MsgType::TASK_CAPHTER_DATA_UPDATA, {{"list", steps}});
    if (tasks.size()) lord.tell(MsgType::TASK_UPDATE, {{"list", tasks}});
    // Only a raise can end the wait, since mayOpen looks at nothing of his but the level of the
    // town centre.
    if (state_ == CHAPTER_CLAIMED && deed.kind == Deed::raised && mayOpen()) {
      openChapter();
      tellChapter();
      lord.tell(MsgType::TASK_CAPHTER_OPEN, {{"id", chapter_}});
    }
  }

 private:
  struct Task {
    Value row;
    Count count;
    // Must stand after count, as members are initialised in the order of their declaration and
    // this one reads it. A task can so be done from the start.
    int64_t value = count.value();
    bool claimed = false;
    void keep(Memory& memory) { memory("count", count)("value", value)("claimed", claimed); }
    int64_t need() const { return row["num"].toInt(1); }
    bool isDone() const { return value >= need(); }
  };
  static int64_t typeOf(const Task& task) { return task.row["type"].toInt(); }
  static bool hasMoved(Task& task, const Deed& deed) {
    // A finished task is frozen: should its count fall later, he can still claim it.
    if (task.isDone() || !task.count.hears(deed)) return false;
    const int64_t before = std::exchange(task.value, task.count.value());
    return before != task.value;
  }

  // ---- the chapter
  static Value toldOfChapter(const Task& step) {
    return Value::table({{"id", step.row["id"]},
                         {"status", step.claimed    ? CHAPTER_CLAIMED
                                    : step.isDone() ? CHAPTER_READY
                                                    : CHAPTER_RUNS},
                         {"value", std::min(step.value, step.need())},
                         {"maxValue", step.need()}});
  }
  void tellChapter() const {
    // While he waits, chapter_ is one ahead. Having finished 3 he has chapter_ 4, so the client
    // hears id 3 and nextId 4; once 4 runs, it hears id 4 and nextId 5. Where the table has no
    // next chapter, nextId is 0.
    const int64_t next = chapter_ + (state_ != CHAPTER_CLAIMED);
    lord.tell(MsgType::TASK_CAPHTER_TITLE, {{"id", state_ == CHAPTER_CLAIMED ? chapter_ - 1 : chapter_},
                                            {"status", state_},
                                            {"nextId", row("caphter_title", next) ? next : 0}});
    Value list = Value::list();
    for (const Task& step : steps_) list.push(toldOfChapter(step));
    lord.tell(MsgType::TASK_CAPHTER_DATA, {{"list", list}});
  }
  // False also when the table has no such chapter, so after the last one he stays at claimed.
  bool mayOpen() const {
    const Value& chapter = row("caphter_title", chapter_);
    return chapter && lord.townCentre()["level"].toInt() >= chapter["centerLevel"].toInt();
  }
  void openChapter() {
    state_ = CHAPTER_RUNS;
    steps_ = stepsOf(chapter_);
  }
  // The id of a step divided by ten gives its chapter: 42 belongs to 4, and a chapter has room for
  // ten steps.
  std::vector<Task> stepsOf(int64_t chapter) const {
    std::vector<Task> steps;
    for (const Value& row : rows("caphter_task").items())
      if (row["id"].toInt() / 10 == chapter)  // nobody does a thing twice because he was early
        steps.push_back({row, Count(lord, row["comConType"], Count::birth)});
    return steps;
  }

  void claimOfChapter(int64_t id) {
    const auto step = std::ranges::find(steps_, id, [](const Task& one) { return one.row["id"].toInt(); });
    // The exchange comes last, so a step is marked only if it exists and is done; a second claim
    // finds the mark and is refused.
    if (step == steps_.end() || !step->isDone() || std::exchange(step->claimed, true))
      return lord.refuse("TASK_NOT_FINISH");
    // Set before tellChapter, which sends the status. The reward of the chapter itself is left to
    // finishChapter.
    if (std::ranges::all_of(steps_, &Task::claimed)) state_ = CHAPTER_READY;
    const Amounts awards = contentsOf(step->row["awards"]);
    lord.give(awards);
    tellChapter();
    lord.tell(MsgType::TASK_CAPHTER_GET_TASK, {{"id", id}, {"items", listOf(awards)}});
  }
  static constexpr int64_t archaeology = 4;
  /// What the end of each chapter explains: the allotment of workers, conquest, archaeology.
  static constexpr int64_t functions[] = {0, 20, 3, 0, archaeology};

  /// The buttons that he has. Nobody digs before he has learnt how, but older releases taught it earlier.
  void tellFunctions() const {
    Value open = Value::list({1, 2, 3, 7, 9, 10, 11, 14, 16, 17, 18, 19, 20, 21, 22});
    // There are five functions, so the button is there from chapter_ 5 on, that is, once chapter 4
    // has been finished.
    if (chapter_ >= std::ssize(functions) || lord.done(Deed::dug).times) open.push(archaeology);
    lord.tell(MsgType::TASK_BUTTON_STATUS, {{"buttonId", open}});
  }
  void finishChapter() {
    if (state_ != CHAPTER_READY) return lord.refuse("TASK_NOT_FINISH");
    const Amounts reward = contentsOf(row("caphter_title", chapter_)["reward"]);
    lord.give(reward);
    Value content = Value::table({{"id", chapter_}, {"items", listOf(reward)}});
    // chapter_ is still the finished one here and serves as the index: 1 gives button 20, 2 gives
    // 3, and 3 gives none. The increment has to come after this.
    if (chapter_ < std::ssize(functions) && functions[chapter_])
      content.set("openButton", Value::table({{"id", functions[chapter_]}}));
    ++chapter_;
    // Stays so only if the next chapter can't open yet, for openChapter sets it back to running.
    state_ = CHAPTER_CLAIMED;
    if (mayOpen()) {
      openChapter();
      content.set("openChapter", Value::table({{"id", chapter_}}));
    }
    tellChapter();
    lord.tell(MsgType::TASK_CAPHTER_GET_TITLE, content);
  }

  // ---- his own tasks
  static Value told(const Task& task) {
    // There is no number for a claimed task, because claim removes it from the list.
    enum : int64_t { runs = 2, done };
    const int64_t value = std::min(task.value, task.need());
    return Value::table({{"id", task.row["id"]},
                         {"defId", task.row["id"]},
                         {"progress", task.isDone() ? done : runs},
                         {"item", Value::list({Value::list({task.row["id"], value, task.need()})})},
                         {"value", value},
                         {"count", task.need()}});
  }
  /// Whether there are new ones from that day on.
  static bool comesAnew(int64_t type, int64_t date) {
    return type == TASK_OF_WEEK ? isMonday(date) : type != TASK_ONCE;
  }
  void renew(int64_t type) {
    // He has not signed in yet; signIn will open all kinds at once.
    if (steps_.empty()) return;
    Value gone = Value::list();
    std::erase_if(tasks_, [&](const Task& task) {
      if (typeOf(task) == type) gone.push(task.row["id"]);
      return typeOf(task) == type;
    });
    // Goes out before open tells the new ones: they come from the same table, so an id can be in
    // both messages.
    lord.tell(MsgType::TASK_DELETE, {{"list", gone}});
    open(type);
  }
  void open(int64_t type) {
    Value news = Value::list();
    for (const Value& row : rows("task_list").items())
      if (row["type"].toInt() == type && row["chapter"].toInt() <= chapter_) {  // he can't do others yet
        Task task{row, Count(lord, row["comConType"])};
        if (lord.isOld() && task.isDone()) continue;  // long ago
        // Told before the move below, which leaves the task without its contents.
        news.push(told(task));
        tasks_.push_back(std::move(task));
      }
    lord.tell(MsgType::TASK_UPDATE, {{"list", news}});
  }
  void claim(int64_t id) {
    const auto task = std::ranges::find(tasks_, id, [](const Task& one) { return one.row["id"].toInt(); });
    if (task == tasks_.end() || !task->isDone()) return lord.refuse("TASK_NOT_FINISH");
    // Copied, as the erase destroys the task. It is gone before anything is given, so the deed at
    // the end no longer meets it and a second claim finds nothing.
    const Value row = task->row;
    tasks_.erase(task);
    lord.give(amountsFrom(row["awardProps"]));
    lord.tell(MsgType::TASK_COMPLETE, {{"id", id}});
    lord.did({Deed::finished, id});
  }

  void keep(Memory& memory) override {
    std::vector<int64_t> open;  // what he has claimed is gone
    for (const Task& task : tasks_) open.push_back(task.row["id"].toInt());
    // When writing, this stores the ids gathered above; when reading, it puts the stored ones in
    // their place, and the tasks are made again from them.
    memory("chapter", chapter_)("open", open)("state", state_);
    if (memory.reads) {
      const auto isKept = [&](const Task& step) { return memory.has("step" + step.row["id"].toText()); };
      // For one who waits these are the steps of the finished chapter: with chapter_ 4 and
      // claimed, those of 3.
      steps_ = stepsOf(state_ == CHAPTER_CLAIMED ? chapter_ - 1 : chapter_);
      if (open.empty() && std::ranges::none_of(steps_, isKept)) steps_.clear();  // he has never played
      // A task whose row has left the table is dropped. The others must exist before the last
      // loop, which reads their counts and values.
      for (const int64_t id : open)
        if (const Value& row = ::row("task_list", id))
          tasks_.push_back({row, Count(lord, row["comConType"])});
    }
    for (Task& step : steps_) {
      memory("step" + step.row["id"].toText(), step);
      if (state_ == CHAPTER_CLAIMED) step.claimed = true;     // older releases kept those of the next one
      step.value = std::max(step.value, step.count.value());  // they may have counted less
    }
    for (Task& task : tasks_) memory("task" + task.row["id"].toText(), task);
  }

  int64_t chapter_;
  ChapterStatus state_ = CHAPTER_RUNS;  // claimed: until the town centre is high enough for the next one
  std::vector<Task> steps_;             // of the chapter
  std::vector<Task> tasks_;
};

const Registered<Tasks> tasks;

}  // namespace
