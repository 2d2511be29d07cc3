// Taxes, which a lord collects a few times a day, and what his lands bring him.
#include "practice/Feature.h"
#include "practice/Land.h"
#include "practice/tables.h"
#include "tables/process.h"

namespace {

// Gives a lord taxes for vigour or gems, and two gifts for the lands that he owns. A collection
// uses up some of the day's times, brings goods by the level of the town centre, and show then
// tells the client the new state. Lands are counted afresh whenever they are asked for; only the
// times used, the level rewarded so far and the start of the growing gift are kept. A new day
// clears the times alone.
class Taxes final : public Feature {
 public:
  explicit Taxes(Lord& owner) : Feature(owner) {
    lord.takeFromAccount(MsgType::CITY_TAX_INFO);
    on(MsgType::CITY_TAX_INFO, [this](const Value&) { show(false); });
    on(MsgType::CITY_TAX_GET, &Taxes::collect);
    lord.gifts["inf_lv"] = [this] { return influence() > rewarded_; };
    on(MsgType::ROLE_INFLUENCE_LEVEL_REWARD, [this](const Value&) {
      // rewarded_ never falls, so levels that are lost with his lands and won again bring no
      // second reward.
      if (rewarded_ >= influence()) return lord.refuse("NOT_GET_REWARD_CONDITION");
      // From level 2 to level 5 he gets 20 * 3 = 60 gems. The exchange returns the old level while
      // it stores the new one.
      lord.give({{GEMS, 20 * (influence() - std::exchange(rewarded_, influence()))}}, PROCESS_ITEM);
      lord.tell(MsgType::ROLE_INFLUENCE_LEVEL_REWARD);
    });
    on(MsgType::ROLE_INFLUENCE_FIXED_REWARD, [this](const Value&) {
      if (filled() < ready) return lord.refuse("NOT_GET_REWARD_CONDITION");
      // 13 lands after two hours give 7200 * 13 / 100 = 936 gold. since_ is reset only afterwards,
      // because filled reads it.
      lord.give({{GOLD, filled() * lands() / 100}});
      since_ = serverNow();
      lord.tell(MsgType::ROLE_INFLUENCE_FIXED_REWARD);
    });
  }
  // The ten times of a day are a bonus like others: left reads the whole property, so more of it
  // means more times.
  void grant(Bonuses& grant) const override { grant.add("TaxTimeAdd", 10); }
  void signIn() override { show(true); }
  void newDay() override {
    free_ = paid_ = 0;
    show(true);
  }

 private:
  static constexpr int64_t price = 30, gems = 20;  // of vigour, or of gems
  static constexpr int64_t aLevel = 5, ready = 3'600, most = 28'800;

  /// Of one time: more with the level of the town centre.
  Amounts yield() const {
    const int64_t level = lord.townCentre()["level"].toInt();
    return {{FOOD, 100 * level},
            {WOOD, 100 * level},
            {STONE, 200 * level},
            {GOLD, int64_t(200 * double(level) * (1 + lord.property("GoldAdd")))}};
  }
  int64_t left() const { return int64_t(lord.property("TaxTimeAdd")) - free_ - paid_; }
  // With 100 of vigour and 7 times left, 100 / 30 allows three.
  int64_t atOnce() const { return std::min(lord.vigour / price, left()); }

  // ---- the influence of his lands: a level for every five, and a gift that grows for eight hours
  int64_t lands() const { return lord.world.part<Land>().sizeOf(lord); }
  // 13 lands make level 2, and show tells the other 3 of 5 as progress.
  int64_t influence() const { return lands() / aLevel; }
  // In seconds, while serverNow counts milliseconds; it stops growing at 28800.
  int64_t filled() const { return std::min((serverNow() - since_) / 1000, most); }

  /// How much he has of each kind of land.
  Value points() const {
    std::map<std::string, std::pair<int64_t, int64_t>> kinds;  // one that is named so, and how many
    for (const auto& [tile, place] : lord.world.part<Land>().owned()) {
      if (place.owner != &lord) continue;
      auto& [id, count] = kinds[Land::ground(tile)["name"].toText()];
      // Overwritten for each tile of that name, so the last id met stands for the kind.
      id = Land::ground(tile)["id"].toInt();
      ++count;
    }
    Value points = Value::list();
    for (const auto& [name, kind] : kinds)
      points.push(Value::table({{"name", nameOf("map_event_data", kind.first)}, {"num", kind.second}}));
    return points;
  }

  void show(bool first) const {
    Value info = Value::table();
    // The size is the index: 0 for food, and one more after each set. The names must therefore
    // keep the order of yield.
    for (const char* name : {"food", "wood", "stone", "gold"}) info.set(name, yield()[info.size()].second);
    Value content = Value::table({{"maxCount", left() + free_ + paid_},
                                  {"newFreeCount", free_},
                                  {"newPayCount", paid_},
                                  {"payNeed", gems},
                                  {"freeNeed", price},
                                  {"quickNeedScore", atOnce() * price},
                                  {"quickTimes", atOnce()},
                                  {"score", lord.vigour},
                                  {"info", info},
                                  {"influence", Value::table({{"id", influence()},
                                                              {"exp", lands() % aLevel},
                                                              {"maxExp", aLevel},
                                                              {"rewardLevel", influence() > rewarded_},
                                                              {"times", lands() ? filled() : 0},
                                                              {"maxTimes", lands() ? most : 0},
                                                              {"points", points()}})}});
    if (first) content.set("init", true);
    lord.tell(MsgType::CITY_TAX_INFO, content);
  }

  void collect(const Value& c) {
    const bool forGems = c["useGem"].toBool();
    // For gems it is a single time, even if he asks for quick.
    const int64_t wanted = c["quick"].toBool() && !forGems ? atOnce() : 1;
    // Fewer than none can be left if TaxTimeAdd has shrunk since he collected, hence the
    // comparison with 1.
    if (left() < 1 || wanted < 1 || (!forGems && lord.vigour < price))
      return lord.refuse("TAX_SCORE_NOT_ENOUGHT");
    // Nothing has been counted yet, so a payment that fails uses up no time.
    if (forGems && !lord.pay({{GEMS, gems}})) return;
    (forGems ? paid_ : free_) += wanted;
    if (!forGems) lord.vigour -= wanted * price;
    lord.give(times(yield(), wanted));
    lord.tell(MsgType::CITY_TAX_GET, {{"quick", c["quick"]}});
    show(false);
    lord.did({Deed::taxed, 0, wanted});
  }

  void keep(Memory& memory) override {
    memory("free", free_)("paid", paid_)("rewarded", rewarded_)("since", since_);
  }
  int64_t free_ = 0, paid_ = 0;
  // Starting from now, the gift of a new lord grows from zero.
  int64_t rewarded_ = 0, since_ = serverNow();
};

const Registered<Taxes> taxes;

}  // namespace
