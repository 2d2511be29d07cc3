// The wounded are healed, and the dead revived.
#include "practice/Feature.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "tables/formulas.h"
#include "tables/gameConstants.h"

namespace {

// Brings lost soldiers back in two ways. Healing takes the wounded, costs resources and runs as a
// job on the plot of the abbey; they join the army when it ends. Reviving takes the dead, costs
// gems, works at once and is limited for each day. Both narrow the request down by chosen, so that
// no more are charged for than lie there. The lists of wounded and dead belong to the lord, and
// only the count of the revived is kept here.
constexpr int64_t revivalsADay = 50;

class Hospital final : public Feature {
 public:
  explicit Hospital(Lord& owner) : Feature(owner) {
    if (lord.isOld()) {
      lord.wounded = {{101, 120}, {201, 40}};
      lord.dead = {{101, 30}, {301, 12}};
    }
    on(MsgType::CITY_P_REVERT_SOLDIER_VIEW, &Hospital::showWounded);
    on(MsgType::CITY_P_REVERT_SOLDIER, &Hospital::heal);
    on(MsgType::CITY_P_RELIVE_SOLDIER_VIEW, &Hospital::showDead);
    on(MsgType::CITY_P_RELIVE_SOLDIER, &Hospital::revive);
  }

  void newDay() override { revived_ = 0; }
  void hearOf(const Deed& deed) override {
    // Battles fill the beds and healing empties them, and heal reports a deed for each kind of
    // soldier, so the client's number follows both.
    if (deed.kind == Deed::won || deed.kind == Deed::lost || deed.kind == Deed::healed) tellOfWounded();
  }
  void enterMap() override { tellOfWounded(); }
  void signIn() override {
    tellOfWounded();
    // The list gets a name in the loop because items() is read from it all the way through; a
    // temporary could be gone before the first round.
    for (const Value running = lord.running(MsgType::CITY_P_REVERT_SOLDIER_FINISH);
         const Value& job : running.items())
      lord.tell(MsgType::CITY_P_REVERT_SOLDIER_LINE, job);
  }

 private:
  void tellOfWounded() const {
    const int64_t count = sizeOf(lord.wounded);
    // The count goes under another key while he is abroad.
    lord.tell(MsgType::MSG_WOUNDED_SOLDIER_EXIST,
              {{"dis", count > 0}, {"abbey", plot() > 0}, {isAbroad(lord) ? "capture" : "ab", count}});
  }
  int64_t plot() const { return lord.plotOf("abbey"); }
  int64_t beds() const { return lord.building(plot())["out2"].toInt(); }

  void showWounded() const {
    lord.tell(MsgType::CITY_P_REVERT_SOLDIER_VIEW, {{"bid", plot()},
                                                    {"list", tablesOf(lord.wounded, "defId")},
                                                    {"listc", Value::list()},
                                                    {"capture", Value::list()},
                                                    {"treatNumAdd", beds()}});
  }

  /// Who is asked for, and of them only those that lie there.
  static Amounts chosen(const Value& army, const Army& from) {
    Amounts chosen;
    for (const Value& one : army.items()) {
      const auto there = from.find(one["id"].toInt());
      // Asked for 50 where 40 lie, he gets 40. Kinds that are not there, zero and negative numbers
      // drop out, so an empty result means that there is nobody to treat.
      const int64_t count = there == from.end() ? 0 : std::min(one["num"].toInt(), there->second);
      if (count > 0) chosen.emplace_back(there->first, count);
    }
    return chosen;
  }

  void heal(const Value& c) {
    const Amounts patients = chosen(c["army"], lord.wounded);
    if (patients.empty() || !plot()) return lord.refuse("NO_CAN_TREAT_SOLDIER");
    // The abbey takes one job at a time.
    if (lord.jobOn(plot())) return lord.refuse("IN_TREATING");
    PriceRequest training;
    Value army = Value::list();
    double count = 0;
    for (const auto& [defId, num] : patients) {
      // The price of healing is worked out from what training the same soldiers would cost, added
      // up over all kinds.
      const PriceRequest some = priceOf(row("cfg_soldier", defId)) * double(num);
      for (size_t i = 0; i < some.stock.size(); ++i) training.stock[i] += some.stock[i];
      army.push(Value::list({defId, num}));
      count += double(num);
    }
    const PriceRequest price =
        priceToHeal(training, count, std::atof(constant(PARTS_FOR_HEALING).toText().c_str()),
                    lord.property("ZiLiaoDiscount"), lord.property("TreatTime"));
    Amounts cost;
    for (size_t i = 0; i < price.stock.size(); ++i)
      cost.emplace_back(resources[i].id, int64_t(price.stock[i]));
    const bool atOnce = c["quick"].toBool();
    // At once, the time is part of the price and the job gets a time of 0; otherwise only the
    // resources are paid. The formula counts in seconds and the job in milliseconds, so 2.5
    // becomes 2500.
    if (atOnce ? !lord.payAtOnce(cost, PRICE_JOB_TIME, price.time) : !lord.pay(cost)) return;
    const int64_t time = atOnce ? 0 : int64_t(1000 * price.time);
    const Value job = Value::table(
        {{"bid", plot()}, {"time", time}, {"ptime", 0}, {"type", c["type"].toInt()}, {"army", army}});
    lord.tell(MsgType::CITY_P_REVERT_SOLDIER, job);
    // The job holds its own copies of the patients and the cost, as both outlive this call. The
    // soldiers stay among the wounded until it is done, so calling it off has only to return the
    // cost.
    lord.schedule(
        {.end = MsgType::CITY_P_REVERT_SOLDIER_FINISH,
         .plot = plot(),
         .time = time,
         .content = job,
         .done =
             [this, patients](const Lord::Job& done) {
               lord.tell(done.end, Value::table({{"bid", done.plot}, {"type", done.content["type"]}}));
               for (const auto& [defId, most] : patients) {  // others may have healed some
                 // With 40 paid for and 25 still lying there, 25 join the army; the number of
                 // wounded cannot fall below zero here.
                 const int64_t num = std::min(most, lord.wounded[defId]);
                 lord.wounded[defId] -= num;
                 lord.addSoldiers(defId, num);
                 lord.did({Deed::healed, defId, num});
               }
             },
         .calledOff = [this, cost](const Lord::Job&) { lord.give(cost); }});
  }

  void showDead() const {
    lord.tell(MsgType::CITY_P_RELIVE_SOLDIER_VIEW, {{"bid", plot()},
                                                    {"total", sizeOf(lord.dead)},
                                                    {"treatNumAdd", revivalsADay},
                                                    {"relive", revived_},
                                                    {"list", tablesOf(lord.dead, "defId")}});
  }

  void revive(const Value& c) {
    // The class has to be named, because the variable hides the method.
    const Amounts chosen = Hospital::chosen(c["army"], lord.dead);
    double gems = 0;
    int64_t count = 0;
    for (const auto& [defId, num] : chosen) {
      gems += gemsToRevive(row("cfg_soldier", defId), double(num));
      count += num;
    }
    // The whole request is refused, not cut down: after 45 revived today 5 more pass and 6 do not.
    if (revived_ + count > revivalsADay) return lord.refuse("RELIVE_DAILY_MAX");
    // The discount divides: at 0.25, a price of 100 becomes 100 / 1.25 = 80, before it is made
    // whole.
    if (!lord.pay({{GEMS, wholeGems(gems / (1 + lord.property("FuHuoDiscount")))}})) return;
    revived_ += count;
    for (const auto& [defId, num] : chosen) {
      lord.dead[defId] -= num;
      lord.addSoldiers(defId, num);
    }
    lord.tell(MsgType::CITY_P_RELIVE_SOLDIER, {{"bid", plot()}});
  }

  void keep(Memory& memory) override { memory("revived", revived_); }
  int64_t revived_ = 0;
};

const Registered<Hospital> hospital;

}  // namespace
