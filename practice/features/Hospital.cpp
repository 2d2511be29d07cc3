// The wounded are healed, and some of the dead come back.
#include <cmath>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

using Soldiers = std::map<int64_t, int64_t>;

class Hospital final : public Feature {
 public:
  explicit Hospital(Lord& lord) : Feature(lord) {
    on(MsgType::CITY_P_REVERT_SOLDIER_VIEW, [this](const Value&) { showWounded(); });
    on(MsgType::CITY_P_REVERT_SOLDIER, [this](const Value& c) { heal(c); });
    on(MsgType::CITY_P_RELIVE_SOLDIER_VIEW, [this](const Value&) { showDead(); });
    on(MsgType::CITY_P_RELIVE_SOLDIER, [this](const Value& c) { revive(c["army"]); });
  }
  /// An old player has been at war.
  void signIn() override {
    if (!atWar_ && lord.plotOf("abbey") && !lord.soldiers.empty()) {
      atWar_ = true;
      lord.wounded = {{101, 420}, {201, 160}, {302, 90}};
      lord.dead = {{101, 35}, {202, 12}};
    }
    tellWounded();
    for (const Lord::Job& job : lord.jobs)
      if (job.end == MsgType::CITY_P_REVERT_SOLDIER_FINISH) {
        Value running = job.content.copy();
        running.set("ptime", job.time - job.left());
        lord.tell(MsgType::CITY_P_REVERT_SOLDIER_LINE, running);
      }
  }

 private:
  static constexpr int64_t mostHealed = 5000, mostRevived = 20;

  static Value listOf(const Soldiers& soldiers) {
    Value list = Value::list();
    for (const auto& [defId, num] : soldiers)
      if (num > 0) list.push(Value::table({{"defId", defId}, {"num", num}}));
    return list;
  }
  /// Whether there are so many of all who are asked for.
  static bool has(Soldiers& soldiers, const Value& army) {
    if (army.size() == 0) return false;
    for (const Value& some : army.items())
      if (some["num"].toInt() <= 0 || some["num"].toInt() > soldiers[some["id"].toInt()]) return false;
    return true;
  }
  void sendHome(Soldiers& from, const Value& army) {
    for (const Value& some : army.items()) {
      const int64_t defId = some["id"].toInt(), num = some["num"].toInt();
      from[defId] -= num;
      lord.addSoldiers(defId, num);
    }
  }

  void tellWounded() {
    lord.tell(MsgType::MSG_WOUNDED_SOLDIER_EXIST,
              Value::table({{"dis", listOf(lord.wounded).size() > 0}, {"abbey", lord.plotOf("abbey") > 0}}));
  }
  void showWounded() {
    lord.tell(MsgType::CITY_P_REVERT_SOLDIER_VIEW, Value::table({{"bid", lord.plotOf("abbey")},
                                                                 {"list", listOf(lord.wounded)},
                                                                 {"listc", Value::list()},
                                                                 {"capture", Value::list()},
                                                                 {"treatNumAdd", mostHealed}}));
  }

  void heal(const Value& c) {
    constexpr int64_t share = 4, time = 2;  // of a soldier's price, and how gems pay for it
    const int64_t plot = lord.plotOf("abbey");
    const Value& army = c["army"];
    if (lord.jobOn(plot)) return lord.refuse("IN_TREATING");
    if (!has(lord.wounded, army)) return lord.refuse("NO_CAN_TREAT_SOLDIER");
    std::map<int64_t, int64_t> cost;
    int64_t count = 0;
    Value pairs = Value::list();
    for (const Value& some : army.items()) {
      const int64_t num = some["num"].toInt();
      for (const auto& [id, amount] : costOf(row("cfg_soldier", some["id"].toInt()), num)) cost[id] += amount;
      count += num;
      pairs.push(Value::list({some["id"], num}));
    }
    Amounts price;
    for (const auto& [id, amount] : cost) price.emplace_back(id, amount / share);
    const double seconds = double(2 * count - 1) / (1 + lord.property("TreatTime"));
    const bool atOnce = c["quick"].toBool();
    if (atOnce ? !lord.payAtOnce(price, time, seconds) : !lord.pay(price)) return;
    const int64_t needed = atOnce ? 0 : practiceTime(seconds);
    const Value job = Value::table(
        {{"bid", plot}, {"time", needed}, {"ptime", 0}, {"type", c["type"]}, {"army", pairs}});
    lord.tell(MsgType::CITY_P_REVERT_SOLDIER, job);
    lord.begin({.end = MsgType::CITY_P_REVERT_SOLDIER_FINISH,
                .plot = plot,
                .time = needed,
                .content = job,
                .done = [this, army = army.copy()](const Lord::Job& done) {
                  sendHome(lord.wounded, army);
                  lord.tell(done.end, Value::table({{"bid", done.plot}, {"type", done.content["type"]}}));
                  tellWounded();
                }});
  }

  void showDead() {
    int64_t total = 0;
    for (const auto& [defId, num] : lord.dead) total += num;
    lord.tell(MsgType::CITY_P_RELIVE_SOLDIER_VIEW, Value::table({{"bid", lord.plotOf("abbey")},
                                                                 {"total", total},
                                                                 {"treatNumAdd", mostRevived},
                                                                 {"relive", revived_},
                                                                 {"list", listOf(lord.dead)}}));
  }

  void revive(const Value& army) {
    if (!has(lord.dead, army)) return lord.refuse("NO_CAN_TREAT_SOLDIER");
    int64_t count = 0;
    double gems = 0;
    for (const Value& some : army.items()) {
      const int64_t num = some["num"].toInt();
      gems += std::ceil(row("cfg_soldier", some["id"].toInt())["fuhuocost"].toNumber() * double(num) - 1e-9);
      count += num;
    }
    if (revived_ + count > mostRevived) return lord.refuse("RELIVE_DAILY_MAX");
    if (!lord.pay({{GEMS, int64_t(gems)}})) return;
    revived_ += count;
    sendHome(lord.dead, army);
    lord.tell(MsgType::CITY_P_RELIVE_SOLDIER);
  }

  int64_t revived_ = 0;  // today
  bool atWar_ = false;
};

const Registered<Hospital> registered;

}  // namespace
