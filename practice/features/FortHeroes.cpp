// The heroes of forts: their trials, and the soldiers that they offer to their friends.
#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t heroes = 12;
/// Some know the player better than others.
int64_t rankOf(int64_t hero) { return 1 + hero % 4; }
int64_t rowOf(int64_t hero) { return 2000 + hero * 10 + rankOf(hero); }

class FortHeroes final : public Feature {
 public:
  explicit FortHeroes(Lord& lord) : Feature(lord) {
    using enum MsgType;
    on(WORLD_FORT_HERO_GENERAL, [this](const Value&) {
      tellHeroes();
      this->lord.hear({WORLD_FORTRESS_INIT, Value::table()});
    });
    on(WORLD_FORT_HERO_RANK, [this](const Value& c) {
      const auto player = [](int64_t place, const char* name, int64_t share) {
        return Value::table({{"rk", place}, {"nm", name}, {"ht", share}});
      };
      Value ranks = c.copy();
      for (const auto& [field, value] : std::initializer_list<Value::Field>{
               {"id", 2032},
               {"hp", 64'000},
               {"tm", 1'500'000},
               {"cnm", 3},
               {"list", Value::list({player(1, "Kenji", 21), player(2, "Tovar", 13)})},
               {"mrk", player(5, "", 2)}})
        ranks.set(field, value);
      this->lord.tell(WORLD_FORT_HERO_RANK, ranks);
    });
    on(WORLD_FORT_HERO_OPEN, [this](const Value& c) { openTrial(c); });
    on(WORLD_FORT_HERO_HOSTORY_GENERAL, [this](const Value& c) { tellLastTrial(c["type"].toInt()); });
    on(WORLF_FORT_HERO_SOLDIER, [this](const Value&) {
      Value list = Value::list();
      for (int64_t hero = 1; hero <= heroes; ++hero)
        list.push(Value::table({{"id", rowOf(hero)}, {"sd", hero}}));
      this->lord.tell(WORLF_FORT_HERO_SOLDIER, Value::table({{"list", list}}));
    });
    on(WORLD_FORT_RECURIT_SOLDIER, [this](const Value& c) { tellOffers(c["type"].toInt()); });
    on(WORLD_FORT_SOLDIER_UPDATA, [this](const Value& c) { changeOffers(c["type"].toInt()); });
    on(WORLD_FORT_SOLDIER_BUY, [this](const Value& c) { recruit(c["type"].toInt(), c["index"].toInt()); });
  }

 private:
  struct Trial {
    int64_t x, y, until;
  };
  void tellHeroes() const {
    Value list = Value::list();
    for (int64_t hero = 1; hero <= heroes; ++hero) {
      Value one = Value::table({{"id", rowOf(hero)},
                                {"lv", rankOf(hero)},
                                {"st", 0},
                                {"initNm", 4'000 * rankOf(hero)},
                                {"exp", 180 * hero}});
      if (const auto trial = trials_.find(hero); trial != trials_.end() && trial->second.until > serverNow())
        for (const auto& [name, value] : {std::pair<const char*, Value>{"st", 1},
                                          {"stid", rowOf(hero)},
                                          {"x", trial->second.x},
                                          {"y", trial->second.y},
                                          {"tm", trial->second.until - serverNow()},
                                          {"nm", 2'600 * rankOf(hero)},
                                          {"hp", 64'000 * rankOf(hero)}})
          one.set(name, value);
      list.push(one);
    }
    lord.tell(MsgType::WORLD_FORT_HERO_GENERAL, Value::table({{"list", list}}));
  }
  void openTrial(const Value& c) {
    constexpr int64_t lasts = 1'500'000;
    const int64_t x = c["x"].toInt(), y = c["y"].toInt();
    const int64_t hero = row("fortdata", x * 10'000 + y)["herotype"].toInt();
    if (!hero) return lord.refuse("ITEM_NOT_ENOUGH");
    trials_[hero] = {x, y, serverNow() + lasts};
    lord.tell(MsgType::WORLD_FORT_HERO_OPEN, Value::table({{"x", x}, {"y", y}, {"st", 1}}));
  }
  /// One hero has never been tried.
  void tellLastTrial(int64_t hero) const {
    constexpr int64_t untried = 4;
    if (hero == untried) return lord.tell(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL);
    constexpr const char* names[] = {"Kenji",  "Tovar", "Vilgard", "Itzel", "",  // the player
                                     "Ysolde", "Yusuf", "Bram",    "Sanna"};
    Value players = Value::list();
    for (int64_t place = 0; place < std::ssize(names); ++place) {
      const bool isOwn = !*names[place];
      players.push(fmt::format("{},{},{},{},{}", isOwn ? lord.uid : 600 + place,
                               isOwn ? lord.info()["name"].toText() : names[place], 34 - 2 * place,
                               91'000 / (place + 1), 500 - 45 * place));
    }
    constexpr int64_t ago = 3 * 3600;
    lord.tell(
        MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL,
        Value::table({{"id", rowOf(hero)}, {"tm", serverNow() / 1000 - ago}, {"kn", 3}, {"dt", players}}));
  }

  // ---- soldiers
  struct Offer {
    int64_t soldier, count;
    Value price;
    bool isGems, isBought = false;
  };
  std::vector<Offer>& offersOf(int64_t hero) {
    auto& offers = offers_[hero];
    if (!offers.empty()) return offers;
    for (int64_t i = 0; i < 5; ++i) {
      const int64_t rank = 2 + (hero + i + changes_) % 4, count = 40 + 30 * i;
      const int64_t soldier = 100 * (1 + (hero + i) % 4) + rank;
      const bool isGems = i >= 3;
      const Value price =
          isGems
              ? Value::list({Value::list({i == 3 ? GEMS : PAID_GEMS, count / 2})})
              : Value::list({Value::list({FOOD, count * rank * 60}), Value::list({WOOD, count * rank * 40}),
                             Value::list({STONE, count * rank * 10}),
                             Value::list({GOLD, i == 2 ? 2'000'000 : count * rank * 5})});
      offers.push_back({soldier, count, price, isGems});
    }
    return offers;
  }
  void tellOffers(int64_t hero) {
    constexpr int64_t untilNew = 5 * 3'600'000;
    Value list = Value::list();
    for (const Offer& offer : offersOf(hero))
      list.push(Value::table({{"id", offer.soldier},
                              {"nm", offer.count},
                              {"tp", offer.isGems ? 2 : 1},
                              {"nd", offer.price},
                              {"hs", offer.isBought ? 1 : 0}}));
    lord.tell(MsgType::WORLD_FORT_RECURIT_SOLDIER, Value::table({{"id", hero},
                                                                 {"cn", freeChanges_},
                                                                 {"cd", untilNew},
                                                                 {"max", 1'000},
                                                                 {"curWonder", recruited_},
                                                                 {"wonderMax", room},
                                                                 {"list", list}}));
  }
  void changeOffers(int64_t hero) {
    if (freeChanges_ > 0)
      --freeChanges_;
    else if (!lord.pay({{GEMS, row("miracle_rectuit_def", hero)["refreshcost"].toInt()}}))
      return;
    ++changes_;
    offers_.erase(hero);
    tellOffers(hero);
  }
  void recruit(int64_t hero, int64_t index) {
    auto& offers = offersOf(hero);
    if (index < 0 || index >= std::ssize(offers)) return lord.refuse("ITEM_NOT_ENOUGH");
    Offer& offer = offers[size_t(index)];
    if (offer.isBought || !lord.pay(amountsFrom(offer.price))) return;
    offer.isBought = true;
    recruited_ += offer.count;
    lord.addSoldiers(offer.soldier, offer.count);
    lord.tell(
        MsgType::WORLD_FORT_SOLDIER_BUY,
        Value::table({{"dx", index}, {"tm", freeChanges_}, {"curWonder", recruited_}, {"wonderMax", room}}));
  }

  static constexpr int64_t room = 20'000;
  std::map<int64_t, Trial> trials_;
  std::map<int64_t, std::vector<Offer>> offers_;  // by hero
  int64_t freeChanges_ = 2, changes_ = 0, recruited_ = 1'200;
};

const Registered<FortHeroes> registered;

}  // namespace
