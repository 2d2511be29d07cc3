// Soldiers guard the city, learn for it and go on patrol.
#include "practice/features/Guards.h"

#include "practice/Battle.h"
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

// Keeps the soldiers whom a lord sets apart as guards: they leave the count of soldiers at home,
// add bonuses, and can go on a patrol that brings a find. assign sets both the guards and the
// posts, which are the strength he wants; a battle lowers the guards but not the posts, and fillUp
// draws on the soldiers at home to close the gap. A patrol goes from idle to onPatrol to backHome,
// and claiming the find leads back to idle. The time left is held by a job in the lord's list, not
// here.
class Guards final : public Feature {
 public:
  explicit Guards(Lord& owner) : Feature(owner) {
    lord.takeFromAccount(MsgType::MSG_GUARD_STATUS_CHANGE);
    on(MsgType::MSG_GUARD_ARMY_INIT, &Guards::showGuards);
    on(MsgType::MSG_GUARD_ARMY_DP, &Guards::assign);
    on(MsgType::MSG_GUARD_AUTOFILL_RECORD, [this](const Value&) {
      lord.tell(MsgType::MSG_GUARD_AUTOFILL_RECORD, {{"list", latestFirst(records_)}});
    });
    on(MsgType::MSG_GUARD_TECH_INIT, [this](const Value&) { showTechs(MsgType::MSG_GUARD_TECH_INIT); });
    on(MsgType::MSG_GUARD_TECH_UP_LEVLE, [this](const Value& c) { learn(c["id"].toInt()); });
    on(MsgType::MSG_GUARD_PATROL_INIT, &Guards::showPatrol);
    on(MsgType::MSG_GUARD_PATROL_START, &Guards::setOut);
    on(MsgType::MSG_GUARD_PATROL_STOP, &Guards::callBack);
    on(MsgType::MSG_GUARD_PATROL_GET, &Guards::claim);
  }
  void signIn() override { tellStatus(); }
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::trained || deed.kind == Deed::healed) fillUp();
  }
  void newDay() override {
    times_ = 0;
    tellStatus();
  }
  /// What the guards have learnt, as long as there are some.
  void grant(Bonuses& grant) const override {
    for (const auto& [defId, num] : lord.guards)
      grant.add("fightPower", row("cfg_soldier", defId)["fight"].toNumber() * double(num));
    // Guards add their strength one by one, but what they have learnt counts in full from the
    // first guard on and not at all without one.
    if (sizeOf(lord.guards) > 0)
      for (const int64_t tech : techs_) grant.addAll(row("armytech", tech)["glass"]);
  }

  /// After a battle all who stand are in the city.
  void post(double standing) {
    for (auto& [defId, num] : lord.guards) {
      // The guards were counted among the soldiers at home, so those who stay on guard are taken
      // out again. With 100 guards and 0.755 standing, 75 remain, as the fraction is cut off; if
      // only 60 such soldiers are at home, 60 remain.
      num = std::min(int64_t(double(num) * standing), lord.soldiers[defId]);
      lord.soldiers[defId] -= num;
    }
    // Filling up comes first, so a shortage is recorded only when nobody at all stepped in; a
    // partial refill leaves a newGuards record instead.
    if (!fillUp() && fillsUp_ && lord.guards != posts_) note(tooFew);
    lord.recount();
  }
  /// Others take the places of those who fell, if he wants that. False if nobody does.
  bool fillUp() {
    if (!fillsUp_ || status_ == onPatrol) return false;
    Amounts fresh;
    // The gap or the soldiers at home, whichever is smaller: with 100 posted, 70 on guard and 20
    // at home, 20 step in. The guard is then still 10 short, so no complete record follows.
    for (const auto& [defId, num] : posts_)
      if (const int64_t more = std::min(num - lord.guards[defId], lord.soldiers[defId]); more > 0) {
        fresh.emplace_back(defId, more);
        lord.guards[defId] += more;
        lord.addSoldiers(defId, -more);
      }
    if (fresh.empty()) return false;
    note(newGuards, fresh);
    if (lord.guards == posts_) note(complete);
    lord.recount();
    return true;
  }

 private:
  enum Status { idle, onPatrol, backHome };
  static constexpr int64_t patrolTime = 20'000, patrols = 3;
  static constexpr std::pair<int64_t, int64_t> finds[] = {{100, 10}, {1000, 25}, {5000, 50}};  // percent more

  static Value entry(int64_t id, int64_t time, const Amounts& record = {}) {
    return Value::table({{"id", id}, {"time", time}, {"record", listOf(record)}});
  }

  /// Heroes of near forts send more of them.
  int64_t most() const { return lord.marchSize() + int64_t(lord.property("guards")); }

  void showGuards() {
    Value bonuses = Value::list();
    Bonuses all;
    grant(all);
    for (const auto& [name, value] : all.all())
      if (value > 0 && name != "fightPower")
        bonuses.push(Value::table({{"name", name}, {"type", 1}, {"value", value}}));
    lord.tell(MsgType::MSG_GUARD_ARMY_INIT,
              {{"status", status_},
               {"max", most()},
               {"army", pairsOf(lord.guards)},
               {"list", bonuses},
               {"red", std::ranges::any_of(techs_, [this](int64_t tech) { return canLearn(tech); })},
               {"auto", fillsUp_}});
  }

  /// Those who guarded come home first.
  void assign(const Value& c) {
    if (status_ == onPatrol) return lord.refuse("GUARD_ARMY_PATROLINT");
    Army wanted;
    int64_t sum = 0;
    for (const Value& some : c["army"].items()) {
      const int64_t defId = some["id"].toInt(), num = some["num"].toInt();
      // The present guards are about to come home, so they count as available: 50 at home and 30
      // on guard allow 80. A refusal here or below leaves guards and posts as they were.
      if (num < 0 || num > lord.soldiers[defId] + lord.guards[defId] || isTrap(defId))
        return lord.refuse("SOLDIER_NOT_ENOUGH");
      if (num > 0) wanted[defId] = num;
      sum += num;
    }
    if (sum > most()) return lord.refuse("TROOP_FULL");
    fillsUp_ = c["auto"].toBool();
    // The old guards go back before the new ones are taken out; in the other order, 80 wanted from
    // 50 at home would bring the count below zero in between.
    for (const auto& [defId, num] : std::exchange(lord.guards, wanted))
      if (num > 0) lord.addSoldiers(defId, num);
    for (const auto& [defId, num] : lord.guards) lord.addSoldiers(defId, -num);
    posts_ = lord.guards;
    lord.recount();
    showGuards();
  }

  // These go out as the ids of records and are saved with them: complete is 12 and newGuards 13,
  // so a new kind belongs at the end.
  enum Record : int64_t { tooFew = 11, complete, newGuards };
  void note(Record what, const Amounts& soldiers = {}) {
    addLatest(records_, entry(what, serverNow() / 1000, soldiers));
  }
  static Value latestFirst(const Value& all) {
    Value list = Value::list();
    // The index is tested before it is lowered, so the unsigned count stops at 0 and an empty list
    // stays empty.
    for (size_t i = all.size(); i-- > 0;) list.push(all[i]);
    return list;
  }

  // ---- what they learn

  bool isUnlocked(int64_t tech) const {
    return lord.building(lord.plotOf("monk"))["level"].toInt() >= row("armytech", tech)["unlock"].toInt();
  }
  /// He can pay the next level.
  bool canLearn(int64_t tech) const {
    const Value& level = row("armytech", tech);
    return isUnlocked(tech) && level["next"].toInt() > 0 && lord.owns(contentsOf(level["need"]));
  }
  void showTechs(MsgType answer) {
    Value list = Value::list();
    for (const int64_t tech : techs_)
      list.push(Value::table({{"id", tech}, {"unlock", int(isUnlocked(tech))}, {"red", canLearn(tech)}}));
    lord.tell(answer, {{"list", list}});
  }
  void learn(int64_t id) {
    // techs_ holds the row of the level reached, and learning puts the id of the next row in its
    // place, so an id that is not a present level is refused. Paying comes after the checks, so a
    // refusal costs nothing.
    const auto tech = std::ranges::find(techs_, id);
    const Value& level = row("armytech", id);
    if (tech == techs_.end() || !isUnlocked(id)) return lord.refuse("TECH_UNLOCK");
    if (level["next"].toInt() <= 0) return lord.refuse("ALREADY_MAX_LEVEL");
    if (!lord.pay(contentsOf(level["need"]))) return;
    *tech = level["next"].toInt();
    lord.recount();
    showTechs(MsgType::MSG_GUARD_TECH_UP_LEVLE);
  }

  // ---- patrols

  /// Gold; the hall of the guards says how much.
  int64_t leastFind() const { return lord.building(lord.plotOf("monk"))["out2"].toInt(500); }
  Lord::Job* patrol() {
    // The job is known by the message it ends with; null means that no patrol is running.
    const auto job = std::ranges::find(lord.jobs, MsgType::MSG_GUARD_STATUS_CHANGE, &Lord::Job::end);
    return job == lord.jobs.end() ? nullptr : &*job;
  }
  void tellStatus() {
    const Lord::Job* job = patrol();
    lord.tell(MsgType::MSG_GUARD_STATUS_CHANGE, {{"status", status_},
                                                 {"times", times_},
                                                 {"max", patrols},
                                                 {"countdown", job ? job->left() / 1000 : 0},
                                                 {"army", pairsOf(lord.guards)}});
  }
  /// What is left of a patrol, or how long the next one takes.
  void showPatrol() {
    const Lord::Job* job = patrol();
    // Milliseconds become seconds: an idle lord sees the full 20, one whose guards are back sees
    // 0.
    const int64_t seconds = (job ? job->left() : status_ == idle ? patrolTime : 0) / 1000;
    Value rules = Value::list();
    for (const auto& [guards, percent] : finds)
      rules.push(Value::table({{"lv", guards}, {"per", std::to_string(percent) + "%"}}));
    lord.tell(MsgType::MSG_GUARD_PATROL_INIT, {{"status", status_},
                                               {"times", times_},
                                               {"max", patrols},
                                               {"items", listOf(found_)},
                                               {"armyTotal", sizeOf(lord.guards)},
                                               {"armyMax", most()},
                                               {"countdown", seconds},
                                               {"defs", rules},
                                               {"base", leastFind()},
                                               {"history", latestFirst(history_)}});
  }
  void become(Status status, int64_t event, const Amounts& found = {}) {
    status_ = status;
    addLatest(history_, entry(event, serverNow() / 1000, found));
    tellStatus();
    showPatrol();
  }
  void setOut() {
    if (status_ != idle) return lord.refuse("GUARD_ARMY_PATROLINT");
    if (times_ >= patrols) return lord.refuse("PATROL_TIMES_NOT_ENOUGHT");
    if (sizeOf(lord.guards) == 0) return lord.refuse("GUARD_ARMY_NOT_ENOUGHT");
    // Counted on departure, so a patrol that is called back still uses up one of the day's three.
    times_++;
    // The job is set up before become runs, since the countdown in its messages is read from it.
    lord.schedule(
        {.end = MsgType::MSG_GUARD_STATUS_CHANGE, .time = patrolTime, .done = [this](const Lord::Job&) {
           int64_t more = 0, size = 1;  // of the patrol
           // The rows rise, so the last one reached decides. 1200 guards reach 100 and 1000, which
           // gives 25 percent more and size 3: 500 gold becomes 625, with 3 marble, 3 bronze and 2
           // silver. The guards are counted at the end of the patrol, not on departure.
           for (const auto& [guards, percent] : finds)
             if (sizeOf(lord.guards) >= guards) more = percent, ++size;
           found_ = {{GOLD, leastFind() * (100 + more) / 100},
                     {ITEM_GUARD_BADGE, 3},
                     {ITEM_MARBLE, size},
                     {BRONZE_HONOUR, size},
                     {SILVER_HONOUR, (size + 1) / 2}};
           become(backHome, 2, found_);
         }});
    become(onPatrol, 1);
  }
  void callBack() {
    if (status_ != onPatrol) return lord.refuse("NOT_FOUND_ARMY");
    // If the job stayed, it would still end later and bring a find for a patrol that was broken
    // off.
    lord.jobs.remove_if([](const Lord::Job& job) { return job.end == MsgType::MSG_GUARD_STATUS_CHANGE; });
    become(idle, 3);
  }
  void claim() {
    if (status_ != backHome) return lord.refuse("NOT_GET_REWARD_CONDITION");
    // The find is emptied as it is handed over, before become sends the list of what is waiting.
    lord.give(std::exchange(found_, {}));
    lord.tell(MsgType::MSG_GUARD_PATROL_GET);
    become(idle, 4);
  }

  void keep(Memory& memory) override {
    memory("guards", lord.guards)("posts", posts_)("records", records_)("techs", techs_)("found", found_)(
        "history", history_)("times", times_)("status", status_)("fillsUp", fillsUp_);
    // A memory saved without posts takes the guards of that moment as the goal, or refills would
    // have nothing to aim at.
    if (memory.reads && !memory.has("posts")) posts_ = lord.guards;
  }
  Army posts_;  // as he has assigned them
  std::vector<int64_t> techs_{100, 200, 300, 400, 500, 600};
  Amounts found_;
  Value history_ = Value::list(), records_ = Value::list();
  int64_t times_ = 0;
  Status status_ = idle;
  bool fillsUp_ = false;
};

const Registered<Guards> guards;

}  // namespace

void postGuards(Lord& lord, double standing) { lord.feature<Guards>().post(standing); }
void fillGuardsUp(Lord& lord) { lord.feature<Guards>().fillUp(); }
