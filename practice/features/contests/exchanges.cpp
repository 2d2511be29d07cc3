// What events bring, and what it can be traded for.
#include <algorithm>

#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

/// Their only stage is the whole contest, and both have prizes.
void finishBoth(const Score& score, const std::string& contest) {
  score.finish(contest);
  score.finish(contest);
}

/// Goods of "dragon_boat" for medals, which battles bring, or for moon coins from the fields.
class Wares final : public Activity {
 public:
  Wares(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    // Only medals are also traded by a message of their own, which sells a single piece. That
    // handler must tell the view itself, while obey() returns it as the answer.
    if (isForMedals())
      on(MsgType::ACTIVITY_MEDAL_EXCHANGE, [this](const Value& c) {
        if (sell(c["defId"].toInt(), 1)) tell(view());
      });
  }
  Value view() override {
    constexpr int64_t medal = 7406, moonCoin = 7407;
    Value list = Value::list();
    for (const Value& ware : rows("dragon_boat").items()) {
      const int64_t number = ware["id"].toInt();
      list.push(Value::table(
          {{"defId", number},
           {"limit", leftOf(number)},
           {"price", Value::list({Value::list({isForMedals() ? medal : moonCoin, priceOf(number)})})}}));
    }
    // Both fields carry the same balance, whether it is in medals or in moon coins.
    return lasting(Value::table({{"wuXunNm", points()}, {"moonScore", points()}, {"list", list}}));
  }
  Value obey(const Value& c) override {
    return sell(c["defid"].toInt(), c["num"].toInt()) ? view() : Value();
  }
  void hearOf(const Deed& deed) override { earned_.hearOf(deed); }
  void finish() override {
    // Only medals are a contest with prizes. Moon coins just buy goods.
    if (isForMedals()) finishBoth(earned_, "tid94614");
  }

 private:
  bool isForMedals() const { return id == ACTIVITY_ID_MEDAL; }
  // What he spends is kept apart from what he earned. Shopping therefore lowers the balance but
  // not the score that finish() closes.
  int64_t points() const { return earned_.points() - spent_; }
  // The price grows with the square of the number: 20 for the first ware, 80 for the second and
  // 500 for the fifth.
  static int64_t priceOf(int64_t ware) { return 20 * ware * ware; }
  /// Many of the first one, but not all that fields could pay for.
  int64_t leftOf(int64_t ware) { return std::max<int64_t>((ware == 1 ? 50 : 7 - ware) - sold_[ware], 0); }
  bool sell(int64_t ware, int64_t count) {
    const int64_t item = row("dragon_boat", ware)["itemId"].toInt(), left = leftOf(ware);
    // A ware without an item, a count below 1 and a count above the rest are all refused alike,
    // before the price is looked at. The comma lets one statement refuse and return false.
    if (!item || count <= 0 || count > left) return lord.refuse("EXCHANGE_MAX"), false;
    if (priceOf(ware) * count > points())
      return lord.refuse(isForMedals() ? "WUXUN_NOT_ENOUGH" : "MOON_NOT_ENOUGH"), false;
    // Nothing has changed up to here, so a refused sale leaves balance and stock alone.
    spent_ += priceOf(ware) * count;
    sold_[ware] += count;
    lord.give({{item, count}});
    return true;
  }

  void keep(Memory& memory) override { memory("earned", earned_)("spent", spent_)("sold", sold_); }
  // isForMedals() can be asked here because it reads only id, which the base class has already
  // set.
  Score earned_ = isForMedals() ? Score(lord, RankType::PROMITION_MEDAL, begins, "battle:", 20)
                                : Score(lord, 0, begins, "gather:", 10);
  int64_t spent_ = 0;
  std::map<int64_t, int64_t> sold_;
};

/// Things that turn up wherever he is busy, and are traded in sets.
class Festival final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const auto& [item, needs] : sets) list.push(Value::table({{"id", item}, {"need", listOf(needs)}}));
    return lasting(with(collected(), {{"items", list}}));
  }
  Value obey(const Value& c) override {
    const int64_t count = c["num"].toInt();
    const auto set = sets.find(c["defid"].toInt());
    // An unknown set and a count below 1 are left to the base class, so neither pay() nor give()
    // sees a count of 0 or less.
    if (set == sets.end() || count < 1) return Activity::obey(c);
    // Every thing in the set is needed count times, and all are paid in one go. Three of 102 cost
    // three each of 7401, 7403 and 7404.
    Amounts price;
    for (const int64_t item : set->second) price.emplace_back(item, count);
    // Paying comes first, so a lord who lacks one of the things gets nothing.
    if (!lord.pay(price)) return {};
    lord.give({{set->first, count}});
    return collected();
  }
  void hearOf(const Deed& deed) override {
    constexpr std::pair<Deed::Kind, int64_t> finds[] = {{Deed::harvested, 7401},
                                                        {Deed::raised, 7402},
                                                        {Deed::beaten, 7403},
                                                        {Deed::helped, 7404},
                                                        {Deed::researched, 7405}};
    // The search compares only the kind of the deed. Kinds that are not in the table bring
    // nothing.
    const auto find = std::ranges::find(finds, deed.kind, [](const auto& one) { return one.first; });
    if (find != std::end(finds)) lord.give({{find->second, 1}});
  }

 private:
  Value collected() const {
    Value counts = Value::table();
    // The range has to cover the items that hearOf() gives, or the lord would not see what he has
    // found.
    for (int64_t item = 7401; item <= 7405; ++item) counts.set(std::to_string(item), lord.owned(item));
    return Value::table({{"needs", counts}});
  }
  static inline const std::map<int64_t, std::vector<int64_t>> sets{{101, {7401, 7402}},
                                                                   {102, {7401, 7403, 7404}},
                                                                   {ITEM_FIRECRACKER, {7401, 7403}},
                                                                   {301, {7402, 7405}},
                                                                   {302, {7401, 7402, 7403, 7404, 7405}}};
};

/// Points open boxes, and good luck buys gifts.
class Luck final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value gifts = Value::list(), boxes = Value::list(), claimed = Value::table();
    for (const auto& [item, price] : prices)
      gifts.push(Value::table({{"id", item},
                               {"need", Value::list({7406, price})},
                               {"max", most},
                               {"cur", bought_[item]},
                               {"status", 0}}));
    for (const auto& [item, points] : needed)
      boxes.push(Value::table({{"id", item}, {"need", Value::list({points})}}));
    for (const int64_t item : opened_) claimed.set(std::to_string(item), 1);
    // gd is what can still be spent on the gifts in er, and sc the points that open the boxes in
    // tr. Opening a box costs no points.
    return lasting(Value::table({{"gd", luck()},
                                 {"sc", score_.points()},
                                 {"er", gifts},
                                 {"tr", boxes},
                                 {"gls", claimed},
                                 {"open", 1},
                                 {"show", 1},
                                 {"exg", exchanged_},
                                 {"countdown", left() / 1000}}));
  }
  Value obey(const Value& c) override {
    constexpr int64_t box = 2;
    const int64_t item = c["defid"].toInt();
    if (c["typeid"].toInt() == box) {
      // The order matters: insert() marks the box as opened and must run only when the item is
      // known and the points suffice. For a box opened before, it returns false, so no box is
      // given twice.
      if (!needed.contains(item) || needed.at(item) > score_.points() || !opened_.insert(item).second)
        return Activity::obey(c);
      award(lord, {{item, 1}});
    } else {
      // contains() comes first, so an unknown item gets no entry in bought_ and at() on the next
      // line always finds a price.
      if (!prices.contains(item) || bought_[item] >= most) return lord.refuse("EXCHANGE_MAX"), Value();
      if (prices.at(item) > luck()) return lord.refuse("POINT_NOTENOUGHT"), Value();
      // The luck itself is never reduced. It falls because luck() subtracts spent_.
      spent_ += prices.at(item);
      ++bought_[item];
      ++exchanged_;
      lord.give({{item, 1}});
    }
    // The view is made after the change, so it shows the new luck, counts and opened boxes.
    return with(view(), {{"typeid", c["typeid"]}});
  }
  void hearOf(const Deed& deed) override { score_.hearOf(deed); }
  Amounts unclaimed() const override {
    // Only boxes can be left over. Luck that was not spent brings nothing here.
    Amounts all;
    for (const auto& [item, points] : needed)
      if (points <= score_.points() && !opened_.contains(item)) all.emplace_back(item, 1);
    return all;
  }
  void finish() override { finishBoth(score_, "tid94615"); }

 private:
  static constexpr int64_t most = 3;
  static inline const std::map<int64_t, int64_t> prices{
      {103, 20}, {301, 50}, {302, 120}, {105, 200}, {7104, 400}},
      needed{{7101, 500}, {7102, 2000}, {7103, 5000}, {7104, 10'000}};
  /// Building brings points, and whatever he gathers good luck.
  int64_t luck() const { return 2 * harvests_.value() - spent_; }

  void keep(Memory& memory) override {
    // harvests_ and spent_ belong together. If only the first were remembered, luck already used
    // could be spent again.
    memory("score", score_)("harvests", harvests_)("spent", spent_)("exchanged", exchanged_)(
        "bought", bought_)("opened", opened_);
  }
  Score score_{lord, 8, begins, "buildMinutes:", 10};
  Count harvests_{lord, "gather:"};
  int64_t spent_ = 0, exchanged_ = 0;
  std::map<int64_t, int64_t> bought_;
  std::set<int64_t> opened_;
};

/// Tasks that bring points for a shop.
class PointTasks final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return lasting(Value::table({{"open", 1}, {"countDown", left() / 1000}, {"list", list()}}));
  }
  Value obey(const Value& c) override {
    // claim() gives no task when there is nothing to claim, and then the base class answers.
    // Points are given only for a task it returns.
    const Task* task = claim(tasks_, c["defid"]);
    if (!task) return Activity::obey(c);
    lord.give({{EXCHANGE_POINTS, task->row["points"].toInt()}});
    return Value::table({{"list", list()}});
  }
  Amounts unclaimed() const override {
    Amounts all;
    // Only tasks that are ready count, so those already claimed do not bring their points a second
    // time.
    for (const Task& task : tasks_)
      if (task.status() == Task::ready) addTo(all, {{EXCHANGE_POINTS, task.row["points"].toInt()}});
    return all;
  }

 private:
  Value list() const {
    Value list = Value::list();
    // The number needed is put behind the text with an @, so a task to be done five times has a
    // desc that ends in @5.
    for (const Task& task : tasks_)
      list.push(Value::table({{"id", task.row["id"]},
                              {"desc", task.row["desc"].toText() + "@" + std::to_string(task.need())},
                              {"awardNum", task.row["points"]},
                              {"times", task.done()},
                              {"target", task.need()},
                              {"status", task.status()}}));
    return list;
  }
  void keep(Memory& memory) override { memory("tasks", tasks_); }
  std::vector<Task> tasks_ = tasksOf(lord, "limit_exchange");
};

// Both ids run the same class, and isForMedals() picks currency, score and prizes by the id.
const Running<Wares> wares{{.id = ACTIVITY_ID_MEDAL, .when = RunningActivity::alike},
                           {.id = ACTIVITY_ID_REDEEM_EXCHANGE, .group = festivalGroup}};
const Running<Festival> festival{{.id = ACTIVITY_ID_SPRING_FESTIVAL, .group = festivalGroup}};
const Running<Luck> luck{
    {.id = ACTIVITY_ID_NEW_YEAR, .group = festivalGroup, .when = RunningActivity::alike}};
const Running<PointTasks> pointTasks{{.id = ACTIVITY_ID_LIMIT_EXCHANGE}};

}  // namespace
