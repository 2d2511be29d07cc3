// What activities sell: packs, cards and a fund. All for money that nobody has to pay.
#include <fmt/format.h>

#include "practice/Activity.h"
#include "practice/features/Items.h"

namespace {

struct Pack {
  int64_t itemId, gems;
  const char *price, *before;
  int64_t limit = 0;    // 0: as often as he likes
  int64_t seconds = 0;  // of its sale
};

/// An offer whose pack opens as soon as it is paid.
void sell(Lord& lord, int64_t offer, const Pack& pack, std::function<void()> then) {
  lord.offers[offer] = {Value::table({{"rmb", pack.price}, {"kxgold", pack.gems}, {"items", Value::list()}}),
                        [&lord, pack, then] {
                          applyItems(lord, pack.itemId, 1);
                          lord.give({{PAID_GEMS, pack.gems}, {GEMS, pack.gems / 5}});  // those on top
                          then();
                        }};
}

/// Packs on sale. Those of activity 11 end, one of them soon.
class Packs final : public Activity {
 public:
  Packs(Lord& lord, int64_t id) : Activity(lord, id), since_(serverNow()) {
    for (size_t i = 0; i < std::size(packs); ++i)
      sell(lord, offerOf(i), packs[i], [this, i] {
        ++bought_[i];
        Value counts = Value::table();
        for (const auto& [number, count] : bought_)
          if (count > 0) counts.set(std::to_string(number + 1), count);
        tell(Value::table({{"gls", counts}}));
      });
    if (isHot())
      on(MsgType::ROLE_REFRESH_LIMIT_PACKAGE, [this](const Value&) {
        constexpr int64_t renewal = 77;
        if (!this->lord.pay({{renewal, 1}})) return;
        bought_.clear();
        since_ = serverNow();
        Value content = view();
        content.set("activityId", this->id);
        this->lord.tell(MsgType::ACTIVITY_INIT_VIEW, content);
      });
  }
  Value view() override {
    Value list = Value::list();
    for (size_t i = 0; i < std::size(packs); ++i) {
      const Pack& pack = packs[i];
      Value told = Value::table({{"id", i + 1},
                                 {"bg", i + 1},
                                 {"itemId", pack.itemId},
                                 {"rid", offerOf(i)},
                                 {"kxgold", pack.gems},
                                 {"descPrice", pack.before},
                                 {"descGold", pack.gems / 5},
                                 {"descPercent", 60 + 10 * i},
                                 {"limit", isHot() ? pack.limit + 1 : pack.limit},
                                 {"value", bought_[i]}});
      if (isHot()) told.set("time", std::max<int64_t>(pack.seconds - (serverNow() - since_) / 1000, 0));
      list.push(told);
    }
    return Value::table(
        {{"rewarder", list}, {"openDate", serverNow() - 86'400'000}, {"endDate", serverNow() + 259'200'000}});
  }

 private:
  static constexpr Pack packs[] = {{7101, 300, "$0.99", "$4.99", 1, 3600},
                                   {7102, 1000, "$4.99", "$19.99", 2, 20},
                                   {7103, 1000, "$4.99", "$14.99", 0, 7200},
                                   {7104, 3000, "$9.99", "$49.99", 3, 86'400}};
  bool isHot() const { return id == 11; }
  int64_t offerOf(size_t number) const { return id * 1000 + int64_t(number); }

  std::map<size_t, int64_t> bought_;
  int64_t since_;
};

/// Cards that are bought once and give something every day.
class Cards final : public Activity {
 public:
  Cards(Lord& lord, int64_t id) : Activity(lord, id) {
    for (const int64_t card : cards)
      lord.offers[card] = {
          Value::table({{"rmb", card == 302 ? "$1.99" : "$4.99"}, {"items", listOf({{PAID_GEMS, 300}})}}),
          [this, card] {
            this->lord.give({{PAID_GEMS, 300}});
            status_[card] = 0;
            tell(told(card));
          }};
  }
  Value view() override {
    Value list = Value::list();
    for (const int64_t card : cards) list.push(told(card));
    return Value::table({{"list", list}, {"clientShow", "7,80;302,70"}});
  }
  Value obey(const Value& c) override {
    const int64_t card = c["defid"].toInt();
    const auto status = status_.find(card);
    if (status == status_.end() || status->second != 0) return Activity::obey(c);
    status->second = 1;
    lord.give(rewardOf(card));
    return told(card);
  }

 private:
  static constexpr int64_t cards[] = {7, 302, 307};
  static Amounts rewardOf(int64_t card) {
    if (card == 307) return {{FOOD, 100'000}, {WOOD, 100'000}, {STONE, 50'000}};
    return {{GEMS, card == 7 ? 100 : 60}, {104, 2}};
  }
  Value told(int64_t card) const {
    const auto status = status_.find(card);
    return Value::table({{"id", card},
                         {"status", status == status_.end() ? -1 : status->second},
                         {"title", card == 7     ? "tid93744"
                                   : card == 302 ? "tid93861"
                                                 : "tid93864"},
                         {"content", card == 302 ? "tid43061" : "tid43060"},
                         {"items", listOf(rewardOf(card))},
                         {"limit", 1},
                         {"day", 1}});
  }
  std::map<int64_t, int64_t> status_;  // of those that were bought
};

/// Pays back at every level of the town centre.
class Fund final : public Activity {
 public:
  Fund(Lord& lord, int64_t id) : Activity(lord, id) {
    lord.offers[offer] = {Value::table({{"rmb", "$9.99"}}), [this] {
                            active_ = true;
                            Value content = view();
                            content.set("activityId", this->id);
                            this->lord.tell(MsgType::ACTIVITY_INIT_VIEW, content);
                          }};
  }
  Value view() override {
    Value list = Value::list();
    for (const int64_t level : levels) list.push(told(level));
    return Value::table({{"list", list},
                         {"rechargeId", offer},
                         {"active", active_},
                         {"changeLimit", 980},
                         {"multiplying", Value::list({900, 8820})}});
  }
  Value obey(const Value& c) override {
    const int64_t level = c["defid"].toInt();
    if (told(level)["status"].toInt() != 1 || std::ranges::count(levels, level) == 0)
      return Activity::obey(c);
    claimed_.insert(level);
    lord.give({{PAID_GEMS, level * 60}});
    return Value::table({{"list", Value::list({told(level)})}});
  }

 private:
  static constexpr int64_t offer = 1000, reached = 12, levels[] = {1, 6, 10, 14, 18, 22, 26, 30};
  Value told(int64_t level) const {
    const int status = claimed_.contains(level) ? 0 : active_ && level <= reached ? 1 : 2;
    return Value::table(
        {{"lv", level}, {"status", status}, {"rewarder", Value::list({PAID_GEMS, level * 60})}});
  }
  bool active_ = false;
  std::set<int64_t> claimed_;
};

/// Packs of which each opens the next.
class Privileges final : public Activity {
 public:
  Privileges(Lord& lord, int64_t id) : Activity(lord, id) {
    for (int64_t level = 1; level <= 6; ++level) {
      const Amounts goods{{104, 3 * level}, {302, level}};
      lord.offers[id * 100 + level] = {Value::table({{"rmb", fmt::format("${}.99", 5 * level - 1)},
                                                     {"kxgold", 300 * level},
                                                     {"items", listOf(goods)}}),
                                       [this, level, goods] {
                                         this->lord.give(goods);
                                         this->lord.give({{PAID_GEMS, 300 * level}});
                                         bought_.push(level);
                                         tell(Value::table({{"gls", bought_}}));
                                       }};
    }
  }
  Value view() override {
    Value list = Value::list();
    for (int64_t level = 1; level <= 6; ++level) list.push(id * 100 + level);
    return Value::table({{"list", list}, {"gls", bought_}, {"cd", "6300,80"}, {"std", 86'400'000}});
  }

 private:
  Value bought_ = Value::list();
};

/// The gift for the first purchase, the plan for every day and the pack for new lords.
class Singles final : public Activity {
 public:
  Singles(Lord& lord, int64_t id) : Activity(lord, id) {
    if (id == plan)
      sell(lord, 2300, {7101, 100, "$1.99", ""}, [this] {
        isBought_ = true;
        tell(obeyed());
      });
  }
  Value view() override {
    if (id == plan)
      return Value::table({{"rid", 2300},
                           {"rwd", 7101},
                           {"tl", 7},
                           {"tr", parseJson("[[1, 7101], [3, 7102], [7, 7104]]")},
                           {"buy", isBought_},
                           {"nm", isBought_ ? 1 : 0},
                           {"ls", claimed_}});
    Value content = Value::table({{"items", listOf(goods)}, {"status", status()}});
    if (id == firstPurchase) {
      content.set("clientShow", 300);
      return content;
    }
    content.set("price", price);
    content.set("itemId", GEMS);
    content.set("time", 3600);
    content.set("clientShow", "180,80");
    return content;
  }
  Value obey(const Value& c) override {
    if (id == plan) {
      const std::string number = std::to_string(c["defid"].toInt());
      if (!isBought_ || number != "1" || claimed_.has(number)) return Activity::obey(c);
      claimed_.set(number, 1);
      applyItems(lord, 7101, 1);
      return obeyed();
    }
    if (status() != 1) return Activity::obey(c);
    if (id != firstPurchase && !lord.pay({{GEMS, price}})) return {};
    isBought_ = true;
    lord.give(goods);
    return Value::table({{"status", 2}, {"price", price}, {"items", listOf(goods)}});
  }

 private:
  static constexpr int64_t firstPurchase = 1, plan = 23, price = 180;
  static inline const Amounts goods{{GEMS, 60}, {104, 5}, {302, 2}, {80, 20}};
  int status() const { return isBought_ ? 2 : id == firstPurchase && lord.gemsBought == 0 ? 3 : 1; }
  Value obeyed() const {
    return Value::table({{"buy", isBought_}, {"nm", isBought_ ? 1 : 0}, {"gls", claimed_}});
  }
  bool isBought_ = false;
  Value claimed_ = Value::table();
};

/// Offers that the server makes a lord by itself.
class GiftOffers final : public Feature {
 public:
  explicit GiftOffers(Lord& lord) : Feature(lord), until_(serverNow() + 3'600'000) {
    using enum MsgType;
    for (int64_t id = 1; id <= 4; ++id)
      sell(lord, 1100 + id, {7100 + id, 800, "$4.99", ""}, [this, id] {
        bought_.insert(id);
        for (const MsgType push : {MSG_GIFT_PUSH, MSG_TIME_GIFT_PUSH}) this->lord.tell(push, told(id));
      });
    on(MSG_GIFT_LIST_UPDATE, [this](const Value&) { this->lord.tell(MSG_GIFT_LIST_UPDATE, list()); });
    on(MSG_TIME_GIFT_LIST_UPDATE, [this](const Value& c) {
      Value content = list();
      content.set("id", c["id"]);
      this->lord.tell(MSG_TIME_GIFT_LIST_UPDATE, content);
    });
    on(MSG_TIME_GIFT_READ, [this](const Value& c) {
      read_.insert(c["id"].toInt());
      this->lord.tell(MSG_TIME_GIFT_READ, Value::table({{"readable", read_.size() < 4}}));
    });
  }
  void signIn() override {
    if (!lord.isOld()) return;
    const Value left = Value::table({{"push", until_ - serverNow()}, {"readable", true}});
    lord.tell(MsgType::MSG_GIFT_BTN_PUSH, left);
    lord.tell(MsgType::MSG_TIME_GIFT_BTN_PUSH, left);
  }

 private:
  Value list() const {
    Value list = Value::list();
    for (int64_t id = 1; id <= 4; ++id) list.push(told(id));
    return Value::table({{"list", list}});
  }
  Value told(int64_t id) const {
    constexpr int bought = 3;
    return Value::table({{"id", id},
                         {"status", bought_.contains(id) ? bought : 0},
                         {"countdown", std::max<int64_t>(until_ - serverNow(), 0)},
                         {"read", read_.contains(id)},
                         {"lpd", Value::table({{"id", 1100 + id},
                                               {"rid", 1100 + id},
                                               {"bg", id},
                                               {"itemId", 7100 + id},
                                               {"descPercent", 75},
                                               {"kxgold", 800},
                                               {"descPrice", "19.99"},
                                               {"limit", 1}})}});
  }

  int64_t until_;
  std::set<int64_t> bought_, read_;
};

const Registered<GiftOffers> giftOffers;
const Running<Packs> packs{{.id = 11, .group = 2}, {.id = 45, .group = 2, .discount = "90%"}};
const Running<Singles> singles{
    {.id = 64, .group = 2, .discount = "80%"}, {.id = 1, .group = 99}, {.id = 23, .group = 99}};
const Running<Cards> cards{{.id = 43, .group = 99}};
const Running<Fund> fund{{.id = 10, .group = 99}};
const Running<Privileges> privileges{{.id = 13, .group = 99}, {.id = 33, .group = 99, .discount = "80%"}};
/// Its panel shows the gem packs.
class GemPacks final : public Activity {
 public:
  using Activity::Activity;
  Value view() override { return Value::table(); }
};
const Running<GemPacks> gemPacks{{.id = 44, .group = 99}};

}  // namespace
