// Soldiers and traps are made, one after the other, promoted together, and dismissed.
#include "practice/Battle.h"
#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

// Orders are checked, paid for and then put on the building as a job, of which each plot has one
// at a time. A trained batch is timed by the single soldier: finishSome() hands out those that are
// ready and schedules the rest again. A promotion is timed as a whole; its old soldiers leave when
// it begins, and the new ones come when it ends. Which kinds a building handles, and which it can
// already make, comes from its "show" column through kindsOf().
class Barracks final : public Feature {
 public:
  explicit Barracks(Lord& owner) : Feature(owner) {
    const Value army = lord.takeFromAccount(MsgType::CITY_P_SOLDIER_INIT);
    for (const Value& one : army["soldier"].items()) lord.soldiers[one["defId"].toInt()] = one["num"].toInt();
    on(MsgType::CITY_P_SOLDIER_VIEW, [this](const Value& c) { show(c["bid"].toInt()); });
    on(MsgType::CITY_P_SOLDIER, &Barracks::train);
    on(MsgType::CITY_UP_SOLDIER_INIT, &Barracks::offerPromotion);
    on(MsgType::CITY_UP_SOLDIER, &Barracks::promote);
    on(MsgType::MSG_CITY_SOLIDER_DEL, [this](const Value& c) {
      // The count must be positive, because it is negated below: -5 would otherwise add five
      // soldiers.
      const int64_t defId = c["sid"].toInt(), num = c["num"].toInt();
      num > 0 && num <= lord.soldiers[defId] ? lord.addSoldiers(defId, -num)
                                             : lord.refuse("SOLDIER_NOT_ENOUGH");
    });
  }
  void signIn() override {
    lord.tell(MsgType::CITY_P_SOLDIER_INIT, {{"soldier", tablesOf(lord.soldiers, "defId")},
                                             {"prod", lord.running(MsgType::CITY_P_SOLDIER_FINISH)}});
  }

 private:
  /// For one soldier of that row.
  double seconds(int64_t plot, const Value& soldier, double workers) const {
    return secondsToTrain(soldier, lord.building(plot), workers, lord.property("TrainTime"));
  }
  double seconds(int64_t plot, const Value& soldier) const {
    return seconds(plot, soldier, double(lord.workers[plot]));
  }
  /// The most that a building makes at a time.
  int64_t mostOf(int64_t plot) const { return lord.building(plot)["out2"].toInt(); }

  /// The most that there may be of what it makes: the gate has room for one batch of traps.
  int64_t mostInAll(int64_t plot) const {
    // With an "out2" of 50, the gate holds 50 traps in all, while another building may have 5000
    // of its soldiers.
    return lord.building(plot)["type"].text() == "door" ? mostOf(plot) : 100 * mostOf(plot);
  }
  int64_t madeBy(int64_t plot) {
    int64_t there = 0;
    // Every kind shown is counted, even one whose level is not reached. Soldiers still being made
    // are not in it.
    for (const auto& [defId, level] : kindsOf(plot)) there += lord.soldiers[defId];
    return there;
  }

  /// What a building shows, "101:0,102:6": a soldier, and the level that it takes; 0 once it is reached.
  Amounts kindsOf(int64_t plot) const { return contentsOf(lord.building(plot)["show"]); }
  bool canTrain(int64_t plot, int64_t defId) const {
    // Only a kind with level 0 matches: of "101:0,102:6", 101 can be trained and 102 cannot.
    return std::ranges::count(kindsOf(plot), std::pair(defId, int64_t(0))) > 0;
  }

  void show(int64_t plot) {
    Value kinds = Value::list();
    // Kinds that cannot be trained yet are listed as well, each with the milliseconds for one
    // soldier.
    for (const auto& [defId, level] : kindsOf(plot))
      kinds.push(Value::table(
          {{"defid", defId}, {"num", int64_t(1000 * seconds(plot, row("cfg_soldier", defId)))}}));
    lord.tell(MsgType::CITY_P_SOLDIER_VIEW, {{"bindex", plot},
                                             {"tranum", mostOf(plot)},
                                             {"totalNum", mostInAll(plot)},
                                             {"wonderMax", mostInAll(plot)},
                                             {"curWonder", madeBy(plot)},
                                             {"list", kinds}});
  }

  void train(const Value& c) {
    const int64_t plot = c["bid"].toInt(), defId = c["sid"].toInt(), num = c["num"].toInt();
    const Value& soldier = row("cfg_soldier", defId);
    const bool atOnce = c["quick"].toBool();
    if (!canTrain(plot, defId) || num <= 0) return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
    // Both limits apply: the batch must fit the building, and together with what is there it must
    // stay within the total.
    if (num > mostOf(plot) || madeBy(plot) + num > mostInAll(plot))
      return lord.refuse("BUILDING_PRODUCTION_THAN_MAX");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const Amounts cost = costOf(soldier, num);
    const double one = seconds(plot, soldier);
    // At once, the time of the whole batch is paid for along with its cost; otherwise the cost
    // alone.
    if (atOnce ? !lord.payAtOnce(cost, PRICE_JOB_TIME, one * double(num)) : !lord.pay(cost)) return;
    // This is the time of one soldier, not of the batch, and finishSome() counts on that.
    const auto time = int64_t(1000 * one);
    const Value batch = Value::table({{"buildIndex", plot}, {"defId", defId}, {"num", num}, {"time", time}});
    lord.tell(MsgType::CITY_P_SOLDIER, batch);
    // A time of 0 makes finishSome() hand out the whole batch. When called off, the count is read
    // from the job's content, which finishSome() lowers as it goes: of 10 ordered and 4 made, the
    // cost of 6 comes back. The soldier's table row is held by reference and has to outlive the
    // job.
    lord.schedule(
        {.end = MsgType::CITY_P_SOLDIER_FINISH,
         .plot = plot,
         .time = atOnce ? 0 : time,
         .content = batch,
         .done = [this](const Lord::Job& job) { finishSome(job); },
         .seconds = [this, plot, &soldier](double workers) { return seconds(plot, soldier, workers); },
         .calledOff = [this, &soldier](
                          const Lord::Job& job) { lord.give(costOf(soldier, job.content["num"].toInt())); }});
  }

  // ---- promotions, to the highest kind that can be trained

  struct Promotion {
    // A target of 0 means that no promotion is possible, and then the other numbers must not be
    // used.
    int64_t from, to = 0, most;
    double seconds = 0;
    Amounts price = {};  // of one
  };
  Promotion promotionOf(const Value& c) {
    const int64_t plot = c["bid"].toInt(), from = c["sid"].toInt();
    const Value& old = row("cfg_soldier", from);
    // Limited by the batch of the building and by how many of the old kind he has.
    Promotion promotion{.from = from, .most = std::min(mostOf(plot), lord.soldiers[from])};
    const Amounts kinds = kindsOf(plot);
    // The old kind has to belong to this building. The last match wins, so the list must run
    // upwards for it to be the highest: from 101, "101:0,102:0,103:6" leads to 102.
    for (const auto& [defId, level] : kinds)
      if (level == 0 && defId > from && std::ranges::count(kinds, from, &Amounts::value_type::first))
        promotion.to = defId;
    const Value& next = row("cfg_soldier", promotion.to);
    // Only the difference between the two kinds is charged, in time as in resources.
    promotion.seconds = seconds(plot, next) - seconds(plot, old);
    // One entry for each resource, zeros included, in the order of the table, since
    // offerPromotion() reads them by position. A resource that the new kind needs less of costs
    // nothing and is not paid back.
    for (const Resource& one : resources)
      promotion.price.emplace_back(one.id,
                                   std::max<int64_t>(next[one.name].toInt() - old[one.name].toInt(), 0));
    return promotion;
  }

  void offerPromotion(const Value& c) {
    const Promotion one = promotionOf(c);
    if (!one.to) return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
    lord.tell(MsgType::CITY_UP_SOLDIER_INIT, {{"bid", c["bid"]},
                                              {"oid", one.from},
                                              {"nid", one.to},
                                              {"onum", lord.soldiers[one.from]},
                                              {"nnum", lord.soldiers[one.to]},
                                              {"tranum", one.most},
                                              {"time", int64_t(1000 * one.seconds)},
                                              {"needFood", one.price[0].second},
                                              {"needWood", one.price[1].second},
                                              {"needStone", one.price[2].second},
                                              {"needGold", one.price[3].second}});
  }

  void promote(const Value& c) {
    const Promotion one = promotionOf(c);
    const int64_t plot = c["bid"].toInt(), num = c["num"].toInt();
    // The promotion is worked out again from the request, so an offer shown earlier binds nothing.
    if (!one.to || num <= 0 || num > one.most) return lord.refuse("SOLDIER_NOT_ENOUGH");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const bool atOnce = c["quick"].toBool();
    const double seconds = one.seconds * double(num);
    const Amounts price = times(one.price, num);
    if (atOnce ? !lord.payAtOnce(price, PRICE_JOB_TIME, seconds) : !lord.pay(price)) return;
    // They leave only after the payment has succeeded, and can then be neither dismissed nor
    // promoted a second time while the job runs.
    lord.addSoldiers(one.from, -num);
    const Value batch = Value::table({{"buildIndex", plot},
                                      {"defId", one.to},
                                      {"oid", one.from},
                                      {"num", num},
                                      {"time", int64_t(1000 * seconds)},
                                      {"type", 1}});
    lord.tell(MsgType::CITY_P_SOLDIER, batch);
    // The time covers all of them, so one completion delivers the full number and reports that
    // none are left. If it is called off, both the old soldiers and the whole price return.
    // Inside, the method is called through this, because the local number of the same name hides
    // it.
    lord.schedule({.end = MsgType::CITY_P_SOLDIER_FINISH,
                   .plot = plot,
                   .time = atOnce ? 0 : int64_t(1000 * seconds),
                   .content = batch,
                   .done =
                       [this, one, num](const Lord::Job& job) {
                         lord.addSoldiers(one.to, num);
                         lord.tell(MsgType::CITY_P_SOLDIER_FINISH, with(job.content.copy(), {{"num", 0}}));
                         lord.did({Deed::promoted, one.to, num});
                       },
                   .seconds =
                       [this, one, plot](double workers) {
                         return this->seconds(plot, row("cfg_soldier", one.to), workers) -
                                this->seconds(plot, row("cfg_soldier", one.from), workers);
                       },
                   .calledOff =
                       [this, one, num, price](const Lord::Job&) {
                         lord.addSoldiers(one.from, num);
                         lord.give(price);
                       }});
  }

  /// Or several, if an item has saved more time than one takes; or all, if somebody has paid for it.
  void finishSome(const Lord::Job& job) {
    // One is ready when the job ends, and one more for each full time that has passed since. With
    // 10 seconds each and an end 25 seconds ago, 3 of 5 are made. An end set to zero lies so far
    // back that all are, and a time of 0 is kept out of the division.
    const int64_t defId = job.content["defId"].toInt(), units = job.content["num"].toInt(),
                  made = job.time > 0 ? std::min(units, 1 + (serverNow() - job.until) / job.time) : units;
    // The copy keeps the callbacks, so the rest finishes or is called off in the same way.
    Lord::Job rest = job;
    // Moved on from the old end and not from now, so that no time is lost: in that example the
    // next one is due in 5 seconds.
    rest.until += made * rest.time;
    rest.content = job.content.copy();
    rest.content.set("num", units - made);
    // The part of the next soldier's time that has already passed, here 5 of 10 seconds, and never
    // below zero.
    rest.content.set("ptime", std::max<int64_t>(rest.time - rest.left(), 0));
    lord.addSoldiers(defId, made);
    lord.tell(MsgType::CITY_P_SOLDIER_FINISH, rest.content);
    // Comes after the client is told, because the job is moved away here. With none left, the plot
    // is not taken up again.
    if (units > made) lord.schedule(std::move(rest));
    lord.did({Deed::trained, defId, made});
  }
};

const Registered<Barracks> barracks;

}  // namespace
