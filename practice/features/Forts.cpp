// The forts of the map, which alliances hold, and the throne in their middle.
#include <array>

#include "practice/Feature.h"
#include "practice/Land.h"
#include "practice/tables.h"

namespace {

class Forts final : public Feature {
 public:
  explicit Forts(Lord& lord) : Feature(lord) {
    using enum MsgType;
    on(WORLD_FORTRESS_INIT, [this](const Value&) { tellAll(); });
    on(FAMILY_FORT_LIST, [this](const Value&) {
      Value held = Value::list();
      for (const auto& [tile, fort] : land_.forts)
        if (isOurs(fort))
          held.push(Value::table(
              {{"x", tile.x}, {"y", tile.y}, {"occValue", Land::fortRow(tile)["occValue"]}, {"mine", 1}}));
      const Value& any = rows("fortdata")[0];
      this->lord.tell(FAMILY_FORT_LIST, Value::table({{"maxValue", any["maxOccValue"]}, {"list", held}}));
    });
    on(WORLD_FORTRESS_GIVEUP, [this](const Value& c) { leave(tileOf(c), serverNow() + leaving); });
    on(WORLD_FORTRESS_GIVEUP_CALCLE, [this](const Value& c) { leave(tileOf(c), 0); });

    // ---- the throne
    on(WORLD_THRONE_INIT, [this](const Value&) {
      this->lord.tell(WORLD_THRONE_INIT, Value::table({{"list", Value::list()}}));
    });
    on(WORLD_THRONE_CREATE, [this](const Value& c) {
      if (c.has("st")) throne_ = c;  // a script says how the throne stands; players only ask
      this->lord.tell(WORLD_THRONE_CREATE, throne_);
    });
    on(WORLD_THRONE_STRATEGY, [this](const Value&) { tellStrategies(); });
    on(WORLD_THRONE_STRATEGY_START, [this](const Value& c) {
      constexpr int64_t rest = 600'000, restOfAll = 300'000;
      const int64_t id = c["strategyId"].toInt();
      if (id < 1 || id > std::ssize(strategyRests_)) return;
      strategyRests_[size_t(id - 1)] = serverNow() + rest;
      strategiesRest_ = serverNow() + restOfAll;
      this->lord.tell(WORLD_THRONE_STRATEGY_START, Value::table({{"strategyId", id}}));
      tellStrategies();
    });
  }
  void grant(Bonuses& grant) const override {
    for (const auto& [tile, fort] : land_.forts)
      if (isOurs(fort)) grant.addAll(Land::fortRow(tile)["ext"]);
  }
  /// Whose forts are whose, so that their roads are lit.
  void enterMap() override {
    Value held = Value::list();
    for (const auto& [tile, fort] : land_.forts)
      if (isOurs(fort)) held.push(Value::table({{"x", tile.x}, {"y", tile.y}, {"occ", 1}}));
    lord.tell(MsgType::WORLD_FORTRESS_UPDATE, Value::table({{"list", held}}));
  }

 private:
  static constexpr int64_t leaving = 3'600'000;

  bool isOurs(const Fort& fort) const {
    const int64_t own = allianceOf(lord);
    return own && fort.alliance == own;
  }
  void tellAll() const {
    Value own = Value::list(), allied = Value::list(), forts = Value::list();
    for (const auto& [tile, place] : land_.owned())
      if (place.owner == &lord || areAllies(*place.owner, lord))
        (place.owner == &lord ? own : allied).push(Value::list({tile.x, tile.y}));
    for (const Value& fort : rows("fortdata").items()) forts.push(land_.fort(Land::fortTile(fort), lord));
    lord.tell(MsgType::WORLD_FORTRESS_INIT, Value::table({{"point", own}, {"mpoint", allied}}));
    lord.tell(MsgType::WORLD_FORTRESS_FAMILY_INIT, Value::table({{"list", forts}}));
  }
  /// An hour later it is nobody's, unless its alliance thinks better of it.
  void leave(Tile tile, int64_t at) {
    const auto fort = land_.forts.find(tile);
    if (fort == land_.forts.end() || !isOurs(fort->second)) return lord.refuse("FORTRESS_PROTECTED");
    fort->second.leftAt = at;
    land_.changedFort(tile);
    if (at)
      lord.world.after(leaving, [&land = land_, tile, at] {
        const auto known = land.forts.find(tile);
        if (known != land.forts.end() && known->second.leftAt == at) land.take(tile, nullptr);
      });
  }

  void tellStrategies() const {
    const auto left = [](int64_t until) { return std::max<int64_t>(until - serverNow(), 0); };
    constexpr int64_t progress[] = {100, 120, 90};
    Value list = Value::list();
    for (size_t i = 0; i < strategyRests_.size(); i++)
      list.push(Value::table(
          {{"defId", int64_t(i + 1)}, {"value", progress[i]}, {"strgCD", left(strategyRests_[i])}}));
    lord.tell(MsgType::WORLD_THRONE_STRATEGY,
              Value::table({{"type", 1}, {"countdown", left(strategiesRest_)}, {"list", list}}));
  }

  Land& land_ = lord.world.part<Land>();
  std::array<int64_t, 3> strategyRests_{};  // until when
  int64_t strategiesRest_ = 0;
  Value throne_ = Value::table({{"st", 0}, {"msc", 100}, {"tm", 0}});
};

const Registered<Forts> registered;

}  // namespace
