// Lotteries, the wheel, exchanges and the road of a lord's first days.
#include <algorithm>
#include <deque>

#include "practice/Activity.h"
#include "practice/features/Shops.h"
#include "practice/tables.h"
#include "tables/shops.h"

namespace {

// Lords pay for chance or trade here: lotteries and a wheel draw from one table of prizes, while a
// code, an exchange and a road of tasks give fixed goods. Where something costs, the price is
// taken first and the goods follow once that has worked. Lotteries and the wheel write their draws
// into one record of the world, kept apart by activity, and their views read from it. What has to
// last for a lord goes through keep. Drawing needs a count of at least one, as the range ends at
// count - 1.
size_t chance(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(serverChance()); }

/// What lords of a world have drawn in each activity, the latest last.
struct Draws {
  explicit Draws(World&) {}
  std::map<int64_t, std::deque<Value>> of;
  void add(const Lord& lord, int64_t activity, const std::pair<int64_t, int64_t>& prize) {
    auto& draws = of[activity];
    draws.push_back(Value::table({{"name", lord.name},
                                  {"itemId", prize.first},
                                  {"itemNum", prize.second},
                                  {"itemNumber", prize.second}}));
    // One draw is added at a time, so dropping one is enough: the 21st pushes out the oldest and
    // twenty remain.
    if (draws.size() > 20) draws.pop_front();
  }
};

/// The prizes of the lotteries, from the best one on.
const Amounts prizes{{322, 1}, {303, 1},   {GEMS, 200}, {105, 1}, {1204, 1}, {331, 1},  {302, 2},  {104, 5},
                     {80, 20}, {GEMS, 30}, {104, 2},    {103, 5}, {1203, 1}, {1211, 5}, {1212, 2}, {124, 1}};

/// One draw or ten, on a strip or in a ring.
class Lottery final : public Activity {
 public:
  using Activity::Activity;
  // A ring shows the first 14 of the 16 prizes. The bound has to be the one that obey draws with,
  // or he could win what he was not shown.
  Value view() override {
    Value items = Value::list(), views = Value::list();
    for (size_t i = 0; i < (isRing() ? 14 : prizes.size()); ++i) {
      items.push(entry(i));
      views.push(prizes[i].first);
    }
    return with(state(), {{"items", items},
                          {"itemsView", views},
                          {"history", listOf(draws_.of[id])},
                          {"countdown", left()},
                          {"discount", !hasShop()},
                          {"max", hasShop() ? Value() : Value(most)},
                          {"gotItems", listOf({gift})}});
  }
  // The number asked for chooses the action: 0 tells the others of the last draw, -1 takes the
  // gift, 1 and 10 draw, and the rest is left to the base class.
  Value obey(const Value& c) override {
    const int64_t times = c["num"].toInt();
    if (times == 0) {  // he has seen what the last draw was
      tellDrawn();
      return Value::table({{"type", 1}, {"score", score()}});
    }
    if (times == -1) return takeGift();
    if (times != 1 && times != 10) return Activity::obey(c);
    // Ten cost 720 instead of 800. If he can't pay, nothing has been drawn or scored yet.
    if (!lord.pay({{money(), times == 1 ? 80 : 720}})) return {};
    Value drawn = Value::list();
    // A single draw that was never told may still lie here. Since drawn_ is also what gets given
    // below, leaving it would hand those prizes out twice.
    drawn_.clear();
    for (int64_t i = 0; i < times; ++i) {
      const size_t prize = chance(isRing() ? 14 : prizes.size());
      drawn.push(entry(prize));
      drawn_.push_back(prizes[prize]);
      draws_.add(lord, id, prizes[prize]);
    }
    // Giving comes before telling, because tellDrawn empties the list.
    lord.give(drawn_);
    if (times > 1) tellDrawn();  // ten are shown at once
    // Points for the shop may pile up, as they are spent there. The others stop at the full box:
    // 195 and a single draw make 200, not 205.
    if (hasShop())
      pointsFor(lord, SHOP_TURNPLATE) += 10 * times;
    else
      score_ = std::min(score_ + 10 * times, most);
    return with(state(), {{"type", 0}, {"items", drawn}});
  }
  Amounts unclaimed() const override { return hasGift_ || score_ < most ? Amounts() : Amounts{gift}; }

 private:
  // Twenty single draws or two of ten fill the box.
  static constexpr int64_t most = 200;
  static constexpr std::pair<int64_t, int64_t> gift{303, 2};
  bool isRing() const {
    return id == ACTIVITY_ID_TIME_TURNPLATE_YB_NEW || id == ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW;
  }
  /// Its points are spent there; those of the others fill a box.
  bool hasShop() const { return id == ACTIVITY_ID_TIME_TURNPLATE; }
  // With a shop score_ stays 0, so the box of that lottery never fills and its gift can't be
  // taken.
  int64_t score() const { return hasShop() ? pointsFor(lord, SHOP_TURNPLATE) : score_; }
  int64_t money() const {
    return id == ACTIVITY_ID_TIME_TURNPLATE_YB || id == ACTIVITY_ID_TIME_TURNPLATE_YB_NEW ? PAID_GEMS : GEMS;
  }
  // Ids count from one, so index 0 is told as 1. Indexes 0, 5, 10 and 15 carry the "ext" mark.
  static Value entry(size_t prize) {
    return Value::table({{"id", int64_t(prize) + 1},
                         {"item", Value::list({prizes[prize].first, prizes[prize].second})},
                         {"ext", prize % 5 == 0}});
  }
  // For the gift, 2 means taken, 1 ready and 0 not reached yet. The "nom" prices of 100 and 900
  // are told but not charged; obey takes 80 or 720.
  Value state() const {
    const auto price = [this](int64_t amount) { return Value::list({money(), amount}); };
    return Value::table({{"score", score()},
                         {"gotStatus", hasGift_         ? 2
                                       : score_ >= most ? 1
                                                        : 0},
                         {"onceNeed", price(80)},
                         {"tenNeed", price(720)},
                         {"nomOnceNeed", price(100)},
                         {"nomTenNeed", price(900)}});
  }
  /// To all who play, as the list that they see grows.
  void tellDrawn() {
    // The exchange leaves drawn_ empty, so asking again tells nobody the same prizes twice.
    const Value news =
        Value::table({{"activityId", id}, {"name", lord.name}, {"items", listOf(std::exchange(drawn_, {}))}});
    if (news["items"].size() == 0) return;
    lord.tell(MsgType::TIME_TURNPLARE_RECODE, news);
    for (const Lord* other : lord.others()) other->tell(MsgType::TIME_TURNPLARE_RECODE, news);
  }
  Value takeGift() {
    // The score stays at its top after the gift is taken, so the flag alone keeps him from taking
    // it again.
    if (hasGift_ || score_ < most) return lord.refuse("NOT_GET_REWARD_CONDITION"), Value();
    hasGift_ = true;
    award(lord, {gift});
    return with(state(), {{"type", 3}});
  }

  // Prizes not yet told are left out: they were given at the draw, and just their announcement is
  // lost.
  void keep(Memory& memory) override { memory("score", score_)("hasGift", hasGift_); }
  Draws& draws_ = lord.world.part<Draws>();
  int64_t score_ = 0;
  bool hasGift_ = false;
  Amounts drawn_;  // what nobody has been told yet
};

/// Eight prizes on a wheel that takes vigour.
class Wheel final : public Activity {
 public:
  using Activity::Activity;
  /// The latest prizes stand on top, so that he finds there what he has won as the link broke.
  Value view() override {
    // These eight must be the ones that obey draws from, in the same order. Draws are stored
    // oldest first, hence the reversal.
    return Value::table({{"list", listOf({prizes.begin(), prizes.begin() + 8})},
                         {"activityNum", lord.vigour},
                         {"rewarder", listOf(std::views::reverse(draws_.of[id]))}});
  }
  Value obey(const Value&) override {
    constexpr int64_t price = 200;
    // Too little vigour is answered with an alert instead of a refusal, and nothing is taken.
    if (lord.vigour < price) return Value::table({{"alertId", 568}});
    lord.vigour -= price;
    const auto& prize = prizes[chance(8)];
    lord.give({prize});
    // The record has to be written before the others are told, as they get its last entry.
    draws_.add(lord, id, prize);
    for (Lord* other : lord.others()) other->tell(MsgType::ACTIVITY_DARW_RECORD, draws_.of[id].back());
    lord.did({Deed::drew, Deed::wheel});
    return Value::table({{"itemId", prize.first}, {"itemNumber", prize.second}, {"vigour", lord.vigour}});
  }

 private:
  Draws& draws_ = lord.world.part<Draws>();
};

/// WELCOME is good once; whatever else is typed is no code.
class Codes final : public Activity {
 public:
  Codes(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    // The code comes with a message of its own, so it is handled here and not in obey.
    on(MsgType::EXCHANGE_ACTIVITY, [this](const Value& c) {
      // The flag is set only if the code was right, since && stops before the exchange otherwise.
      // A wrong code thus doesn't use up the gift. The answer is 1 for the first use, -1 for a
      // later one and 0 for no code.
      const bool isCode = c["giftCode"].text() == "WELCOME", isNew = isCode && !std::exchange(isUsed_, true);
      if (isNew) award(lord, {{GEMS, 20}});
      lord.tell(MsgType::EXCHANGE_ACTIVITY, {{"value", isNew ? 1 : isCode ? -1 : 0}});
    });
  }

 private:
  void keep(Memory& memory) override { memory("isUsed", isUsed_); }
  bool isUsed_ = false;
};

/// Goods for other goods.
class Exchange final : public Activity {
 public:
  using Activity::Activity;
  Value view() override { return lasting(state()); }
  Value obey(const Value& c) override {
    const int64_t number = c["defid"].toInt() - 1, count = c["num"].toInt();
    // Offers are numbered from one. A count below one has to be stopped here, as it would turn
    // price and goods around and lower what is done.
    if (number < 0 || number >= std::ssize(offers_) || count < 1) return Activity::obey(c);
    Offer& offer = offers_[size_t(number)];
    // A request is met in full or not at all: with 8 of 10 done, asking for 3 is refused although
    // 2 are left.
    if (offer.done + count > offer.limit) return lord.refuse("EXCHANGE_MAX"), Value();
    if (!lord.pay(times(offer.price, count))) return {};
    lord.give(times(offer.goods, count));
    // Counted after paying, so a failed payment leaves the limit untouched.
    offer.done += count;
    return state();
  }

 private:
  struct Offer {
    Amounts price, goods;
    int64_t limit, done = 0;
  };
  Value state() const {
    Value list = Value::list();
    for (size_t i = 0; i < offers_.size(); ++i)
      list.push(Value::table({{"defId", int64_t(i) + 1},
                              {"source", listOf(offers_[i].price)},
                              {"target", listOf(offers_[i].goods)},
                              {"limit", offers_[i].limit},
                              {"num", offers_[i].done}}));
    return Value::table({{"list", list}});
  }
  // The same code saves and loads: the counts are gathered, handed to memory, which may replace
  // them, and copied back. When saving, the copy changes nothing. The smaller size bounds the loop
  // in case the saved list is longer or shorter than the offers.
  void keep(Memory& memory) override {
    std::vector<int64_t> done;
    for (const Offer& one : offers_) done.push_back(one.done);
    memory("done", done);
    for (size_t i = 0; i < std::min(done.size(), offers_.size()); ++i) offers_[i].done = done[i];
  }
  // The place in this list is both the id that is told and the place of the saved count. New
  // offers belong at the end, or old counts would move to other goods.
  std::vector<Offer> offers_{{{{FOOD, 4'000}, {WOOD, 4'000}}, {{103, 1}}, 10},
                             {{{GEMS, 30}}, {{302, 1}}, 5},
                             {{{STONE, 6'000}, {GOLD, 1'000}, {GEMS, 10}}, {{1212, 1}}, 3},
                             {{{322, 3}}, {{303, 1}}, 1}};
};

/// Each of his first days opens tasks, and a chest stands at the end of the road.
class KingRoad final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const Task& task : tasks_)
      if (isOpen(task.row))
        list.push(Value::table({{"id", task.row["id"]}, {"status", task.status()}, {"cur", task.done()}}));
    // The activity runs a day longer than its tasks, so the day told is held at 7.
    return lasting(Value::table({{"day", std::min<int64_t>(dayNumber(), days)},
                                 {"count", done()},
                                 {"max", int64_t(tasks_.size())},
                                 {"status", isOpened_ ? 2 : 0},
                                 {"canAwardTime", leftUntil(begins + days * day)},
                                 {"items", listOf(chest(done()))},
                                 {"list", list}}));
  }
  Value obey(const Value& c) override {
    if (c["defid"].toInt() == 0) return openChest(c);
    // The day is checked before claim is called, so a task of a later day can't be claimed early.
    const Task* task = isOpen(row("king_road", c["defid"].toInt())) ? claim(tasks_, c["defid"]) : nullptr;
    if (!task) return Activity::obey(c);
    award(lord, contentsOf(task->row["awards"]));
    return Value::table({{"defid", c["defid"]}, {"status", 2}});
  }
  // The chest grows with claimed tasks, so each ready one is counted as claimed before the chest
  // is added. With 18 claimed and 2 ready it is that of 20 tasks: 50 gems, three of 302 and six of
  // 103.
  Amounts unclaimed() const override {
    Amounts all;
    int64_t claimed = done();
    for (const Task& task : tasks_)
      if (isOpen(task.row) && task.status() == Task::ready)
        addTo(all, contentsOf(task.row["awards"])), ++claimed;
    if (dayNumber() > days && !isOpened_) addTo(all, chest(claimed));
    return all;
  }

 private:
  static constexpr int64_t days = 7;
  bool isOpen(const Value& row) const { return row["day"].toInt() <= dayNumber(); }
  int64_t done() const { return std::ranges::count_if(tasks_, &Task::isClaimed); }
  /// The more he has done, the more is in it.
  static Amounts chest(int64_t done) {
    // Twelve tasks make 34 gems, two of 302 and four of 103; the divisions round down.
    return {{GEMS, 10 + 2 * done}, {302, 1 + done / 10}, {103, 2 + done / 5}};
  }
  Value openChest(const Value& c) {
    // On days one to seven the first test ends the condition, so asking early doesn't mark the
    // chest as opened. Tasks claimed after the opening add nothing to it.
    if (dayNumber() <= days || std::exchange(isOpened_, true)) return Activity::obey(c);
    award(lord, chest(done()));
    return Value::table({{"defid", 0}, {"status", 2}});
  }

  void keep(Memory& memory) override { memory("tasks", tasks_)("isOpened", isOpened_); }
  std::vector<Task> tasks_ = tasksOf(lord, "king_road");
  bool isOpened_ = false;
};

const Running<Lottery> lotteries{{.id = ACTIVITY_ID_TIME_TURNPLATE, .group = festivalGroup},
                                 {.id = ACTIVITY_ID_TIME_TURNPLATE_YB, .group = festivalGroup},
                                 {.id = ACTIVITY_ID_TIME_TURNPLATE_ZS, .group = festivalGroup},
                                 {.id = ACTIVITY_ID_TIME_TURNPLATE_YB_NEW, .group = festivalGroup},
                                 {.id = ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW, .group = festivalGroup}};
const Running<Wheel> wheel{{.id = ACTIVITY_ID_TURNPLATE, .group = festivalGroup, .days = 1}};
const Running<Codes> codes{{.id = ACTIVITY_ID_GIFT_EXCHANGE, .group = festivalGroup, .days = forEver}};
const Running<Exchange> exchange{{.id = ACTIVITY_ID_LIMITED_TIME_EXCHANGE, .group = festivalGroup}};
// Seven days for the tasks and an eighth for the chest, which opens once the day number is above
// 7.
const Running<KingRoad> kingRoad{
    {.id = ACTIVITY_ID_KING_ROAD, .group = ownButton, .days = 8, .when = RunningActivity::once}};

}  // namespace
