// The mine war: three categories of mines, with strangers in some of them.
#include <algorithm>
#include <array>

#include "practice/Activity.h"
#include "practice/tables.h"

namespace {

class Mines final : public Activity {
 public:
  Mines(Lord& lord, const RunningActivity& about) : Activity(lord, about) {
    using enum MsgType;
    on(ACTIVITY_DIGORE_JOIN, [this](const Value& c) { join(c["id"].toInt(), c["reg"].toBool()); });
    on(ACTIVITY_DIGORE_SHOW, [this](const Value& c) { showPage(c["page"].toInt()); });
    on(ACTIVITY_DIGORE_DETAIL, [this](const Value& c) { showMine(c["index"].toInt()); });
    on(ACTIVITY_DIGORE_EXPED, [this](const Value& c) { send(c); });
    on(ACTIVITY_DIGORE_ARMY_CALLBACK, [this](const Value& c) { callBack(c["id"].toInt()); });
    on(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, [this](const Value& c) {
      this->lord.tell(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, c);
      arriveHome(c["id"].toInt());
    });
  }
  /// Who has signed up can fight at once.
  Value view() override {
    Value list = Value::list();
    for (int64_t number = 1; number <= 3; ++number)
      list.push(Value::table({{"id", number},
                              {"level", 25 - 8 * number},
                              {"maxLv", number == 1 ? 0 : 32 - 8 * number},
                              {"levelAchieve", number == 1},
                              {"size", 180 * number + (category_ == number)},
                              {"max", number == 3 ? 99'999 : 500},
                              {"fightPower", number == 3 ? 0 : 4'200'000 / number},
                              {"inReg", category_ == number},
                              {"inFight", category_ == number}}));
    return Value::table(
        {{"status", category_ ? 2 : 1}, {"countdown", 7200}, {"score", 2000}, {"list", list}});
  }

 private:
  static constexpr int64_t mines = 15, onPage = 5;
  enum Status : int64_t { setsOut = 2000, comesHome, digs };
  struct Army {
    int64_t id, mine, status;
    std::map<int64_t, int64_t> soldiers;
    int64_t until;
    int64_t size() const {
      int64_t sum = 0;
      for (const auto& [kind, count] : soldiers) sum += count;
      return sum;
    }
  };

  void join(int64_t number, bool joins) {
    category_ = joins ? number : 0;
    const Value all = view(), own = all["list"][number - 1];
    lord.tell(MsgType::ACTIVITY_DIGORE_JOIN, own);
    Value content = all.copy();
    content.set("activityId", id);
    lord.tell(MsgType::ACTIVITY_INIT_VIEW, content);
  }

  /// Every third mine has strangers; those of every sixth are of the lord's own server.
  static int64_t strangers(int64_t mine) { return mine % 3 == 1 ? 1 + mine % 4 : 0; }
  static bool isHostile(int64_t mine) { return strangers(mine) && mine % 2; }
  static int64_t kindOf(int64_t mine) { return mine % 4 + 1; }
  const Army* ownIn(int64_t mine) const {
    for (const auto& [number, army] : armies_)
      if (army.mine == mine && army.status == digs) return &army;
    return nullptr;
  }

  void showPage(int64_t page) const {
    Value list = Value::list();
    for (int64_t mine = (page - 1) * onPage; mine < std::min(page * onPage, mines); ++mine) {
      const bool isOwn = ownIn(mine);
      const int64_t diggers = strangers(mine) + isOwn;
      list.push(Value::table({{"index", mine},
                              {"id", kindOf(mine)},
                              {"server", isHostile(mine) ? "S12 Eastmark"
                                         : diggers       ? "S1 Kingsbridge"
                                                         : ""},
                              {"player", diggers},
                              {"mine", isOwn},
                              {"mineServer", !isHostile(mine)},
                              {"num", 1500 * (mine + 1)},
                              {"lastUpdate", 300},
                              {"protectTime", mine == 4 ? 900 : 0}}));
    }
    lord.tell(
        MsgType::ACTIVITY_DIGORE_SHOW,
        Value::table({{"id", category_}, {"pageSize", mines / onPage}, {"updateTime", 30}, {"list", list}}));
  }

  static Value soldiersOf(const std::map<int64_t, int64_t>& soldiers) {
    Value list = Value::list();
    for (const auto& [kind, count] : soldiers) list.push(Value::table({{"n", kind}, {"v", count}}));
    return list;
  }
  void showMine(int64_t mine) const {
    Value list = Value::list();
    const auto add = [&](int64_t uid, const Value& name, const std::map<int64_t, int64_t>& soldiers,
                         int64_t size) {
      list.push(Value::table({{"roleUid", uid},
                              {"server", isHostile(mine) ? "S12 " : "S1 "},
                              {"name", name},
                              {"carray", size * 3},
                              {"totalCarray", size * 10},
                              {"soliderNum", size},
                              {"data", size * 2},
                              {"itemNum", size / 4},
                              {"list", soldiersOf(soldiers)}}));
    };
    const Army* own = ownIn(mine);
    if (own) add(lord.uid, "You", own->soldiers, own->size());
    constexpr const char* names[] = {"Bram", "Ysolde", "Tovar", "Itzel"};
    for (int64_t i = 0; i < strangers(mine); ++i)
      add(9000 + i, names[i % 4], {{101, 300 + 50 * i}, {301, 120}}, 420 + 50 * i);
    lord.tell(MsgType::ACTIVITY_DIGORE_DETAIL,
              Value::table({{"id", category_},
                            {"page", mine / onPage + 1},
                            {"index", mine},
                            {"defId", kindOf(mine)},
                            {"num", 1500 * (mine + 1)},
                            {"server", isHostile(mine) ? "S12 Eastmark" : ""},
                            {"size", list.size()},
                            {"status", own               ? 3
                                       : isHostile(mine) ? 2
                                                         : 1},
                            {"protectTime", mine == 4 ? 900 : 0},
                            {"armyId", own ? own->id : 0},
                            {"list", list}}));
  }

  // ---- armies
  void tell(const Army& army) const {
    lord.tell(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE,
              Value::table({{"id", army.id},
                            {"page", army.mine / onPage + 1},
                            {"index", army.mine},
                            {"alive", army.size()},
                            {"total", army.size()},
                            {"status", army.status},
                            {"countdown", std::max<int64_t>(army.until - serverNow(), 0) / 1000}}));
  }
  /// `then` happens when it is over, unless the army does something else by then.
  void set(Army& army, Status status, int64_t time, void (Mines::*then)(int64_t)) {
    army.status = status;
    army.until = serverNow() + time;
    tell(army);
    lord.begin({.time = time, .done = [this, number = army.id, status, then](const Lord::Job&) {
                  const auto known = armies_.find(number);
                  if (known != armies_.end() && known->second.status == status) (this->*then)(number);
                }});
  }
  void send(const Value& c) {
    Army army{.id = ++last_, .mine = c["index"].toInt()};
    for (const Value& kind : c["army"].items()) {
      const int64_t id = kind["id"].toInt(), count = kind["num"].toInt();
      if (count <= 0 || lord.soldiers[id] < count) return lord.refuse("SOLDIER_NOT_ENOUGH");
      army.soldiers[id] += count;
    }
    if (army.soldiers.empty() || armies_.size() > 1) return lord.refuse("SOLDIER_NOT_ENOUGH");
    for (const auto& [id, count] : army.soldiers) lord.addSoldiers(id, -count);
    set(armies_[army.id] = army, setsOut, walk, &Mines::arrive);
  }
  void arrive(int64_t number) {
    Army& army = armies_[number];
    set(army, digs, 3'600'000, &Mines::callBack);
    showPage(army.mine / onPage + 1);
  }
  void callBack(int64_t number) {
    if (const auto known = armies_.find(number); known != armies_.end())
      set(known->second, comesHome, walk, &Mines::arriveHome);
  }
  void arriveHome(int64_t number) {
    const auto known = armies_.find(number);
    if (known == armies_.end()) return;
    for (const auto& [id, count] : known->second.soldiers) lord.addSoldiers(id, count);
    known->second.until = 0;
    tell(known->second);
    armies_.erase(known);
  }

  static constexpr int64_t walk = 8000;
  int64_t category_ = 0, last_ = 0;
  std::map<int64_t, Army> armies_;
};

const Running<Mines> running{{.id = 57, .group = 3, .days = 36'500}};

}  // namespace
