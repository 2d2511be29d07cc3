// What activities sell: packs, cards and a fund. All for money that nobody has to pay.
#include <fmt/format.h>

#include <cmath>
#include <cstdlib>

#include "practice/Activity.h"
#include "practice/features/Items.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"

namespace {

// A pack as it is sold: itemId is the item that is opened, gems the paid gems that come with it.
// The prices are C strings that aren't copied, so they must outlive the pack, as literals do.
struct Pack {
  int64_t itemId, gems;
  const char *price, *before;
  int64_t limit = 0;  // 0: as often as he likes
  int64_t hours = 0;  // of its sale, from the lord's first look on

  // Skips the currency sign, since atof would stop at it and return 0. "$4.99" instead of "$19.99"
  // leaves 24.96 of 100, so 75 percent off. Both prices must hold a sign and a number, so it isn't
  // for packs whose before is "".
  int64_t percentOff() const {
    return std::lround(100 - 100 * std::atof(price + 1) / std::atof(before + 1));  // "$4.99"
  }
};

/// An offer whose pack opens as soon as it is paid.
void sell(Lord& lord, int64_t offer, const Pack& pack, std::function<bool()> isLeft,
          std::function<void()> then) {
  // The pack and both functions are copied into the offer, so a caller may pass temporaries. The
  // lord is held by reference and has to outlive his offers. Offers of all activities share this
  // map, so their numbers must differ.
  lord.offers[offer] = {
      .price = pack.price, .gems = pack.gems, .isLeft = isLeft, .sold = [&lord, pack, then] {
        applyItems(lord, pack.itemId, 1);
        // A fifth as many GEMS come on top of the paid ones, by whole division: 300 bring 60. The
        // views work out the same fifth for descGold, so the two must change together.
        lord.give({{PAID_GEMS, pack.gems}, {GEMS, pack.gems / 5}});  // those on top
        // Comes last, so that the goods are there before the caller counts the purchase and tells
        // of it.
        then();
      }};
}

/// Packs on sale. Those of activity 11 last some hours, unless he renews them.
class Packs final : public Activity {
 public:
  Packs(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    for (size_t i = 0; i < std::size(packs); ++i) {
      // View counts down to endOf alone. The offer itself stays open ten minutes longer, so a
      // payment that was begun just before the end still goes through.
      constexpr int64_t toPay = 10 * minute;  // for whoever has begun to in time
      const auto isLeft = [this, i] {
        // Looking up with [] leaves entries of 0 in bought_, which is why the counts told after a
        // sale skip those that aren't above 0.
        return (limitOf(i) == 0 || bought_[i] < limitOf(i)) && leftUntil(endOf(i) + toPay);
      };
      sell(lord, offerOf(i), packs[i], isLeft, [this, i] {
        ++bought_[i];
        Value counts = Value::table();
        // The map counts packs from 0, but view gives them ids from 1, so the keys told here are
        // shifted by one to match.
        for (const auto& [number, count] : bought_)
          if (count > 0) counts.set(std::to_string(number + 1), count);
        tell(Value::table({{"gls", counts}}));
      });
    }
    if (isHot())
      on(MsgType::ROLE_REFRESH_LIMIT_PACKAGE, [this](const Value&) {
        constexpr int64_t renewal = 77;
        // Paid first: without the item nothing changes, and the old counts and hours go on.
        if (!lord.pay({{renewal, 1}})) return;
        // Counts and hours start afresh together. With the hours alone, a pack bought up to its
        // limit would stay closed, and with the counts alone, its time would still be over.
        bought_.clear();
        since_ = serverNow();
        show();
      });
  }
  Value view() override {
    // The hours start with the first look. As since_ is kept, later looks don't start them again.
    if (!since_) since_ = serverNow();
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
                                 {"descPercent", pack.percentOff()},
                                 {"limit", limitOf(i)},
                                 {"value", bought_[i]}});
      if (isHot()) told.set("time", inSeconds(leftUntil(endOf(i))));
      list.push(told);
    }
    return lasting(Value::table({{"rewarder", list}}));
  }

 private:
  static constexpr Pack packs[] = {{7101, 300, "$0.99", "$4.99", 1, 24},
                                   {7102, 1000, "$4.99", "$19.99", 2, 12},
                                   {7103, 1000, "$4.99", "$14.99", 0, 18},
                                   {7104, 3000, "$9.99", "$49.99", 3, 24}};
  bool isHot() const { return id == ACTIVITY_ID_HOT_GIFT; }
  // Activity 11 has the offers 11000 to 11003. The number must stay the same for a pack, as view
  // sends it as rid and the offer is stored under it.
  int64_t offerOf(size_t number) const { return id * 1000 + int64_t(number); }
  // While hot, isHot() adds one to each limit: 1, 2, 0, 3 become 2, 3, 1, 4. So the pack without a
  // limit elsewhere can be bought once per renewal there.
  int64_t limitOf(size_t number) const { return packs[number].limit + isHot(); }
  // A hot pack ends after its own hours, but not later than the activity: one of 24 hours, first
  // seen 5 hours before ends, is on sale for 5.
  int64_t endOf(size_t number) const {
    return isHot() ? std::min(since_ + packs[number].hours * hour, ends) : ends;
  }

  void keep(Memory& memory) override { memory("bought", bought_)("since", since_); }
  // How many of each pack were bought, by its index from 0 in packs. Reordering packs would give
  // the kept counts to others.
  std::map<size_t, int64_t> bought_;
  int64_t since_ = 0;
};

/// Cards that are bought once and give something every day.
class Cards final : public Activity {
 public:
  Cards(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    for (const Card& card : cards) {
      // A card can't be bought again while it runs, so days are never added to a running one. It
      // is for sale again from the day until on.
      const auto isLeft = [this, &card] { return statusOf(card) == toBuy; };
      const Amounts gems{{PAID_GEMS, card.gems}};
      lord.offers[card.id] = {.price = card.price, .goods = gems, .isLeft = isLeft, .sold = [=, this, &card] {
                                lord.give(gems);
                                // Until is the first day without the card. Bought on day 100 for 7
                                // days, it is 107, and days 100 to 106 count. With claimed at 0,
                                // the gift of the first day can be had at once.
                                bought_[card.id] = {today() + card.days, 0};
                                tell(told(card));
                              }};
    }
  }
  Value view() override {
    Value list = Value::list();
    for (const Card& card : cards) list.push(told(card));
    return Value::table({{"list", list}, {"clientShow", "7,80;302,70"}});
  }
  Value obey(const Value& c) override {
    const auto card = std::ranges::find(cards, c["defid"].toInt(), &Card::id);
    // Unknown ids and cards without a gift today are left to the base class. The first check must
    // stay in front, as the second reads the card.
    if (card == std::end(cards) || statusOf(*card) != toClaim) return Activity::obey(c);
    // Marked before the answer is made, so that told reports the card as claimed today.
    bought_[card->id].claimed = today();
    lord.give(card->daily);
    return told(*card);
  }
  bool hasGift() const override {
    return std::ranges::any_of(cards, [this](const Card& card) { return statusOf(card) == toClaim; });
  }
  /// He has paid for every day, also for those on which nobody plays.
  void endDay() override {
    // Makes up for all unclaimed days since the last claim in one go, so it also works when days
    // were skipped.
    for (const Card& card : cards) {
      const auto known = bought_.find(card.id);
      if (known == bought_.end()) continue;
      auto& [until, claimed] = known->second;
      // Days after the card's last one don't count, and neither do those before the purchase, for
      // which claimed is 0. Bought on day 100 for 7 days and claimed last on 102: at the end of
      // day 105, 3 are left. On day 110 it would be 4, up to 106.
      const int64_t last = std::min(today(), until - 1),
                    left = last - std::max(claimed, until - 1 - card.days);
      if (left <= 0) continue;
      // Changes the kept entry itself, as claimed is a reference into bought_. Once it has reached
      // until - 1, an expired card yields 0 left and sends nothing more.
      claimed = last;
      send(times(card.daily, left));
    }
  }

 private:
  struct Card {
    int64_t id;
    const char *price, *title, *content;
    int64_t gems, days;
    Amounts daily;
  };
  // The offers hold references to these cards, which is why they are static. The id is offer
  // number, key in bought_ and defid of a claim at once.
  static inline const Card cards[] = {
      {7, "$4.99", "tid93744", "tid43060", 300, 30, {{GEMS, 20}, {103, 2}}},
      {302, "$1.99", "tid93861", "tid43061", 100, 7, {{GEMS, 12}, {103, 1}}},
      {307, "$4.99", "tid93864", "tid43061", 300, 7, {{FOOD, 10'000}, {WOOD, 10'000}, {STONE, 5'000}}}};
  struct Bought {
    int64_t until = 0, claimed = 0;  // days
    void keep(Memory& memory) { memory("until", until)("claimed", claimed); }
  };
  // The numbers go to the client as they are: -1, 0 and 1. Fund has other ones, where 0 means
  // claimed.
  enum Status : int64_t { toBuy = -1, toClaim, claimedToday };
  Bought boughtOf(const Card& card) const {
    const auto known = bought_.find(card.id);
    return known == bought_.end() ? Bought{} : known->second;
  }
  Status statusOf(const Card& card) const {
    const Bought known = boughtOf(card);
    // A card never bought has until 0 and so counts as expired. Expiry is checked first, so a gift
    // claimed on an earlier day doesn't matter once the card is over.
    return known.until <= today() ? toBuy : known.claimed == today() ? claimedToday : toClaim;
  }
  Value told(const Card& card) const {
    const Bought known = boughtOf(card);
    const int64_t left = std::max<int64_t>(known.until - today(), 0);
    // The day counts from 1: of 7 days, 7 left is day 1 and 1 left is day 7. A card that isn't
    // running has 0 left and shows day 8. Until is a day number, so it is multiplied by day to get
    // a time.
    return Value::table({{"id", card.id},
                         {"status", statusOf(card)},
                         {"title", card.title},
                         {"content", card.content},
                         {"items", listOf(card.daily)},
                         {"limit", 1},
                         {"day", card.days - left + 1},
                         {"time", leftUntil(known.until * day)}});
  }
  void keep(Memory& memory) override { memory("bought", bought_); }
  std::map<int64_t, Bought> bought_;
};

/// Pays back at every level of the town centre.
class Fund final : public Activity {
 public:
  Fund(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    // Sold once for good, as nothing sets active_ back.
    const auto isLeft = [this] { return !active_; };
    lord.offers[offer] = {.price = "$9.99", .isLeft = isLeft, .sold = [this] {
                            active_ = true;
                            show();
                          }};
  }
  // The 8820 is what all levels pay together, 126 * 70. It is written out, so it must follow when
  // levels or the 70 change.
  Value view() override {
    Value list = Value::list();
    for (const int64_t level : levels) list.push(told(level));
    return Value::table({{"list", list},
                         {"rechargeId", offer},
                         {"active", active_},
                         {"changeLimit", 680},  // are sold for as much
                         {"multiplying", Value::list({1297, 8820})}});
  }
  Value obey(const Value& c) override {
    const int64_t level = c["defid"].toInt();
    // The level must be one of the list, since statusOf alone would also open level 7 to a lord
    // whose town centre has reached 10.
    if (std::ranges::count(levels, level) == 0 || statusOf(level) != toClaim) return Activity::obey(c);
    claimed_.insert(level);
    // The same 70 per level as in told: level 6 pays 420.
    lord.give({{PAID_GEMS, level * 70}});
    return Value::table({{"list", Value::list({told(level)})}});
  }
  bool hasGift() const override {
    return std::ranges::any_of(levels, [this](int64_t level) { return statusOf(level) == toClaim; });
  }

 private:
  static constexpr int64_t offer = 1000, levels[] = {1, 6, 10, 14, 18, 22, 25, 30};  // 126 together
  enum Status : int64_t { claimed, toClaim, closed };
  // Claimed wins over the rest. Levels that were reached before the purchase open as soon as the
  // fund is active, and before it they are closed however high the town centre is.
  Status statusOf(int64_t level) const {
    const bool isReached = level <= lord.townCentre()["level"].toInt();
    return claimed_.contains(level) ? claimed : active_ && isReached ? toClaim : closed;
  }
  Value told(int64_t level) const {
    return Value::table(
        {{"lv", level}, {"status", statusOf(level)}, {"rewarder", Value::list({PAID_GEMS, level * 70})}});
  }
  void keep(Memory& memory) override { memory("active", active_)("claimed", claimed_); }
  bool active_ = false;
  std::set<int64_t> claimed_;
};

/// Packs of which each opens the next.
class Privileges final : public Activity {
 public:
  Privileges(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    for (int64_t level = 1; level <= 6; ++level) {
      constexpr int64_t fleet = 33, timber = 3110, fittings = 3101, lessons = 1212;  // timber for each ship
      // Two levels in a row share a timber: (level + 1) / 2 is 1, 1, 2, 2, 3, 3, so levels 1 and 2
      // get 3111 and levels 5 and 6 get 3113.
      const Amounts goods =
          id == fleet
              ? Amounts{{timber + (level + 1) / 2, 10 * level}, {fittings, 5 * level}, {lessons, 2 * level}}
              : Amounts{{103, 3 * level}, {302, level}};
      // Levels are bought strictly in order, once each: with two in bought_, just level 3 is open,
      // and after the sixth none is.
      const auto isNext = [this, level] { return int64_t(bought_.size()) == level - 1; };
      // The prices run from $4.99 for level 1 over $9.99 to $29.99 for level 6. The offer number
      // is the one that view lists.
      lord.offers[id * 100 + level] = {.price = fmt::format("${}.99", 5 * level - 1),
                                       .gems = 300 * level,
                                       .goods = goods,
                                       .isLeft = isNext,
                                       .sold = [this, level, goods] {
                                         lord.give(goods);
                                         lord.give({{PAID_GEMS, 300 * level}});
                                         // Lengthens the list that isNext measures, and so closes
                                         // this level and opens the next.
                                         bought_.push(level);
                                         tell(Value::table({{"gls", bought_}}));
                                       }};
    }
  }
  Value view() override {
    Value list = Value::list();
    for (int64_t level = 1; level <= 6; ++level) list.push(id * 100 + level);
    return Value::table({{"list", list}, {"gls", bought_}, {"cd", "6300,80"}, {"std", left()}});
  }

 private:
  void keep(Memory& memory) override { memory("bought", bought_); }
  Value bought_ = Value::list();
};

/// A pack every day for who has bought it, and more for several days.
class Plan final : public Activity {
 public:
  Plan(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    const auto isLeft = [this] { return !bought_; };
    // The empty before is fine here, as this view shows no percentage.
    sell(lord, offer, {pack, 100, "$1.99", ""}, isLeft, [this] {
      bought_ = today();
      tell(state());
    });
  }
  Value view() override {
    Value content = state(), list = Value::list();
    for (const auto& [number, chest] : chests) list.push(Value::list({number, chest}));
    content.set("rid", offer);
    content.set("rwd", pack);
    content.set("tl", length);
    content.set("tr", list);
    content.set("ls", claimed_);
    return content;
  }
  /// The first pack has come with the purchase.
  void newDay() override {
    // Bought on day 100, the mails come on days 101 to 106, when days() is 2 to 7. With the pack
    // from sell that makes seven.
    if (bought_ && days() <= length) mailTo(lord, notice("tid94640", "tid94641", {{pack, 1}}));
  }
  Value obey(const Value& c) override {
    const int64_t number = c["defid"].toInt();
    if (!isToClaim(number)) return Activity::obey(c);
    // The keys are strings, as claimed_ goes to the client as a table. Marked before state() is
    // told, so that the answer shows the chest as taken.
    claimed_.set(std::to_string(number), 1);
    applyItems(lord, chests[number - 1].second, 1);
    return state();
  }
  bool hasGift() const override { return isToClaim(1) || isToClaim(2) || isToClaim(3); }

 private:
  static constexpr int64_t offer = 2300, pack = 7101, length = 7;  // days
  // The day from which a chest can be had, and its item. Chests are numbered from 1 by their place
  // here, and hasGift names the three numbers one by one.
  static constexpr std::pair<int64_t, int64_t> chests[] = {{1, 7101}, {3, 7102}, {7, 7104}};
  // The day of purchase counts as 1. Without a purchase it is 0, which keeps even the first chest
  // closed.
  int64_t days() const { return bought_ ? today() - bought_ + 1 : 0; }
  bool isToClaim(int64_t number) const {
    // The range is checked before the number is used as an index, as it comes from the client.
    // There is no last day: a chest not fetched within the week stays open.
    return number >= 1 && number <= std::ssize(chests) && chests[number - 1].first <= days() &&
           !claimed_.has(std::to_string(number));
  }
  Value state() const { return Value::table({{"buy", bought_ > 0}, {"nm", days()}, {"gls", claimed_}}); }

  void keep(Memory& memory) override { memory("bought", bought_)("claimed", claimed_); }
  int64_t bought_ = 0;  // on that day
  Value claimed_ = Value::table();
};

/// One pack: for the first purchase, or for gems while a lord is new.
class Single final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value content = Value::table({{"items", listOf(goods)}, {"status", status()}});
    if (id == firstPurchase) {
      content.set("clientShow", 300);
      return content;
    }
    content.set("price", price);
    content.set("itemId", GEMS);
    content.set("time", left() / 1000);
    content.set("clientShow", fmt::format("{},80", price));
    return content;
  }
  Value obey(const Value& c) override {
    if (status() != 1) return Activity::obey(c);
    // The first purchase gift costs nothing here. For the other one, a lord who can't pay gets an
    // empty answer and isTaken_ stays false, so he may try again.
    if (id != firstPurchase && !lord.pay({{GEMS, price}})) return {};
    isTaken_ = true;
    lord.give(goods);
    return Value::table({{"status", 2}, {"price", price}, {"items", listOf(goods)}});
  }
  // The pack for gems doesn't count as a gift, since it has to be paid for.
  bool hasGift() const override { return id == firstPurchase && status() == 1; }

 private:
  static constexpr int64_t firstPurchase = 1, price = 60;
  static inline const Amounts goods{{GEMS, 12}, {103, 5}, {302, 1}, {80, 20}};
  // 1 can be taken, 2 is taken, 3 waits for a first purchase. Only the gift for the first purchase
  // can be in 3; the pack for gems starts with 1.
  int status() const {
    const bool isToBuy = id == firstPurchase && lord.done(Deed::bought).times == 0;  // of whatever kind
    return isTaken_ ? 2 : isToBuy ? 3 : 1;
  }

  void keep(Memory& memory) override { memory("isTaken", isTaken_); }
  bool isTaken_ = false;
};

/// Offers that the server makes a lord by itself, new ones each day.
class GiftOffers final : public Feature {
 public:
  explicit GiftOffers(Lord& owner) : Feature(owner) {
    using enum MsgType;
    for (int64_t id = 1; id <= 4; ++id) {
      // Open again the next day, when newDay empties bought_.
      const auto isLeft = [this, id] { return !bought_.contains(id); };
      sell(lord, 1100 + id, {7100 + id, 800, "$4.99", ""}, isLeft, [this, id] {
        bought_.insert(id);
        for (const MsgType push : {MSG_GIFT_PUSH, MSG_TIME_GIFT_PUSH}) lord.tell(push, told(id));
      });
    }
    on(MSG_GIFT_LIST_UPDATE, [this](const Value&) { lord.tell(MSG_GIFT_LIST_UPDATE, list()); });
    on(MSG_TIME_GIFT_LIST_UPDATE, [this](const Value& c) {
      lord.tell(MSG_TIME_GIFT_LIST_UPDATE, with(list(), {{"id", c["id"]}}));
    });
    on(MSG_TIME_GIFT_READ, [this](const Value& c) {
      // A set, so reading the same offer twice counts once in isAnyUnread.
      read_.insert(c["id"].toInt());
      lord.tell(MSG_TIME_GIFT_READ, {{"readable", isAnyUnread()}});
    });
    on(MSG_CHECK_POPWIN, [this](const Value& c) {
      // The last message decides: with a notice of 0 the greeting is wanted again, otherwise it is
      // silenced.
      unwanted_.erase(c["id"].toInt());
      if (c["notice"].toInt()) unwanted_.insert(c["id"].toInt());
    });
  }
  void signIn() override {
    tellButtons();
    // Takes the old day and notes today in one step. A first sign-in finds 0 and isn't greeted,
    // and neither is a second one on the same day.
    const int64_t last = std::exchange(seenOn_, today());
    if (last && last != today() && !lord.goesOn) greet();
  }
  void newDay() override {
    bought_.clear();
    read_.clear();
    // After the clearing, so that the buttons show the offers as unread again.
    tellButtons();
    // With lord.home set as the day changes, he counts as seen on the new day, so signing in again
    // later that day brings no greeting.
    if (lord.home) seenOn_ = today();
  }

 private:
  static int64_t left() { return leftUntil(tomorrow()); }
  bool isAnyUnread() const { return read_.size() < 4; }
  void tellButtons() const {
    if (!lord.isOld()) return;
    const Value offers = Value::table({{"push", left()}, {"readable", isAnyUnread()}});
    lord.tell(MsgType::MSG_GIFT_BTN_PUSH, offers);
    lord.tell(MsgType::MSG_TIME_GIFT_BTN_PUSH, offers);
  }
  /// Who comes back on another day hears of one offer, unless he doesn't want to hear of it again.
  void greet() const {
    enum Greeting : int64_t { firstPurchase = 1, buildersCrate, captainsTrunk };  // rows of LOGIN_POPUP
    // Changes daily in turn: day 99 gives 1, day 100 gives 2 and day 101 gives 3. An unwanted one
    // isn't replaced by another, so that day has none.
    const int64_t greeting = today() % 3 + 1;
    const bool isOver = greeting == firstPurchase && lord.done(Deed::bought).times > 0;
    if (!lord.isOld() || isOver || unwanted_.contains(greeting)) return;
    const Value entry =
        Value::table({{"id", greeting == captainsTrunk ? 4 : 1}, {"defId", greeting}, {"countdown", left()}});
    lord.tell(MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN, {{"list", Value::list({entry})}});
  }
  Value list() const {
    Value list = Value::list();
    for (int64_t id = 1; id <= 4; ++id) list.push(told(id));
    return Value::table({{"list", list}});
  }
  // The numbers repeat those given to sell in the constructor: offer 1100 + id, item 7100 + id,
  // 800 gems. The 75 percent is $4.99 against 19.99, written out because these packs have no price
  // before.
  Value told(int64_t id) const {
    constexpr int bought = 3;
    return Value::table({{"id", id},
                         {"status", bought_.contains(id) ? bought : 0},
                         {"countdown", left()},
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

  void keep(Memory& memory) override {
    memory("bought", bought_)("read", read_)("unwanted", unwanted_)("seenOn", seenOn_);
  }
  // Bought_ and read_ hold offer ids of the current day and are emptied by newDay. Unwanted_ holds
  // greetings instead and lasts over the days.
  std::set<int64_t> bought_, read_, unwanted_;
  int64_t seenOn_ = 0;  // the day
};

const Registered<GiftOffers> giftOffers;
// The same class runs under two ids, and isHot tells them apart: hours, renewal and the higher
// limits belong to the first.
const Running<Packs> packs{{.id = ACTIVITY_ID_HOT_GIFT, .group = shopGroup, .days = 1},
                           {.id = ACTIVITY_ID_VALUE_GIFT, .group = shopGroup, .discount = "80%"}};
const Running<Single> singles{
    {.id = ACTIVITY_ID_NEW_COMER, .group = shopGroup, .discount = "80%", .when = RunningActivity::once},
    {.id = ACTIVITY_ID_FIRST_BUY, .group = offerGroup, .days = forEver}};
const Running<Plan> plan{{.id = ACTIVITY_ID_EVERY_DAY_BUY, .group = offerGroup, .days = forEver}};
const Running<Cards> cards{{.id = ACTIVITY_ID_MONTH_CARD, .group = offerGroup, .days = forEver}};
const Running<Fund> fund{{.id = ACTIVITY_ID_FOUNDATION, .group = offerGroup, .days = forEver}};
// Both sell six levels, but the id decides about the goods: 33 gives ship materials, any other id
// the plain ones.
const Running<Privileges> privileges{{.id = ACTIVITY_ID_VIP, .group = offerGroup, .days = forEver},
                                     {.id = ACTIVITY_ID_WARSHIP_VIP, .group = offerGroup, .discount = "80%"}};
/// Its panel shows what is for sale anyway.
const Running<Activity> gemPacks{{.id = ACTIVITY_ID_RECHARGE_GEM, .group = offerGroup}};

}  // namespace
