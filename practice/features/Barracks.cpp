// Soldiers and traps are made, one after the other.
#include "model/records/soldiers.h"
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t trainingTime = 2;  // what gems pay for

class Barracks final : public Feature {
 public:
  explicit Barracks(Lord& lord) : Feature(lord) {
    const Value army = lord.takeFromAccount(MsgType::CITY_P_SOLDIER_INIT);
    for (const Value& one : army["soldier"].items()) lord.soldiers[one["defId"].toInt()] = one["num"].toInt();
    on(MsgType::CITY_P_SOLDIER_VIEW, [this](const Value& c) { show(c["bid"].toInt()); });
    on(MsgType::CITY_P_SOLDIER, [this](const Value& c) { train(c); });
  }
  void signIn() override {
    Value soldiers = Value::list();
    for (const auto& [defId, num] : lord.soldiers)
      soldiers.push(Value::table({{"defId", defId}, {"num", num}}));
    lord.tell(MsgType::CITY_P_SOLDIER_INIT,
              Value::table({{"soldier", soldiers}, {"prod", lord.running(MsgType::CITY_P_SOLDIER_FINISH)}}));
  }

 private:
  /// Milliseconds for one.
  static int64_t unitTime(const Value& soldier) {
    return std::max<int64_t>(soldier["traintime"].toInt() * 20, 100);
  }
  /// The most that a building makes at a time, as its "info" ends: "12,220,460".
  static int64_t mostOf(const Value& building) {
    const std::string info = building["info"].toText();
    return std::atoll(info.substr(info.rfind(',') + 1).c_str());
  }

  void show(int64_t plot) {
    const Value& building = lord.building(plot);
    Value kinds = Value::list();
    int64_t there = 0;
    // "101:0,102:6"
    std::string_view shown = building["show"].text();
    while (!shown.empty()) {
      const int64_t defId = std::atoll(std::string(shown.substr(0, shown.find(':'))).c_str());
      kinds.push(Value::table({{"defid", defId}, {"num", unitTime(row("cfg_soldier", defId))}}));
      there += lord.soldiers[defId];
      shown.remove_prefix(std::min(shown.find(','), shown.size() - 1) + 1);
    }
    const int64_t most = mostOf(building);
    lord.tell(MsgType::CITY_P_SOLDIER_VIEW, Value::table({{"bindex", plot},
                                                          {"tranum", most},
                                                          {"totalNum", most},
                                                          {"wonderMax", 100 * most},
                                                          {"curWonder", there},
                                                          {"list", kinds}}));
  }

  void train(const Value& c) {
    const int64_t plot = c["bid"].toInt(), defId = c["sid"].toInt(), num = c["num"].toInt();
    const Value& soldier = row("cfg_soldier", defId);
    const bool atOnce = c["quick"].toBool();
    if (!soldier || num <= 0) return lord.refuse("SOLDIER_NOT_ENOUGH");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const Amounts cost = costOf(soldier, num);
    const int64_t time = unitTime(soldier);
    if (atOnce ? !lord.payAtOnce(cost, trainingTime, double(time * num) / 1000) : !lord.pay(cost)) return;
    const Value batch = Value::table({{"buildIndex", plot}, {"defId", defId}, {"num", num}, {"time", time}});
    lord.tell(MsgType::CITY_P_SOLDIER, batch);
    lord.begin({.end = MsgType::CITY_P_SOLDIER_FINISH,
                .plot = plot,
                .time = atOnce ? 0 : time,
                .content = batch,
                .done = [this](const Lord::Job& job) { finishOne(job); }});
  }

  /// Or all, if somebody has paid for it.
  void finishOne(const Lord::Job& job) {
    const int64_t units = job.content["num"].toInt(), made = job.time > 0 ? 1 : units;
    Lord::Job rest = job;
    rest.until += rest.time;
    rest.content = job.content.copy();
    rest.content.set("num", units - made);
    lord.addSoldiers(job.content["defId"].toInt(), made);
    lord.tell(MsgType::CITY_P_SOLDIER_FINISH, rest.content);
    if (units > made) lord.begin(std::move(rest));
  }
};

const Registered<Barracks> registered;

}  // namespace
