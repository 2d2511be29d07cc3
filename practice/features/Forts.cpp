// The forts of the map, which alliances hold.
#include "practice/features/Forts.h"

#include <cstdlib>
#include <string>

#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/features/FortHeroes.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "tables/alliance.h"
#include "tables/formulas.h"

namespace {

// Shows a player the forts on the map, gives his lord the bonuses of those his alliance holds, and
// lets a leader give one up. Who holds what lives in Land, a part of the world, so no state is
// kept here. Giving up runs in two stages: leave marks the fort with a time and sets a timer, and
// when the timer fires the fort loses its holder unless the mark has changed. Abroad, the view and
// the giving up are handed to StrangeLand.
class Forts final : public Feature {
 public:
  explicit Forts(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(WORLD_FORTRESS_INIT, [this](const Value&) { tellAll(); });
    on(FAMILY_FORT_LIST, [this](const Value&) {
      Value held = Value::list();
      for (const auto& [tile, fort] : land_.forts)
        if (isHeldBy(lord, tile))
          held.push(Value::table(
              {{"x", tile.x}, {"y", tile.y}, {"occValue", Land::fortRow(tile)["occValue"]}, {"mine", 1}}));
      const Value& any = rows("fortdata")[0];
      lord.tell(FAMILY_FORT_LIST, {{"maxValue", any["maxOccValue"]}, {"list", held}});
    });
    on(WORLD_FORTRESS_GIVEUP, [this](const Value& c) { leave(tileOf(c), serverNow() + leaving); });
    on(WORLD_FORTRESS_GIVEUP_CALCLE, [this](const Value& c) { leave(tileOf(c), 0); });
  }
  void grant(Bonuses& grant) const override {
    const auto home = land_.cities.find(lord.uid);
    for (const auto& [tile, fort] : land_.forts) {
      if (!isHeldBy(lord, tile)) continue;
      grant.addAll(Land::fortRow(tile)["ext"]);
      // The bonuses of the fort's row count even for a lord without a city here; the extra guards
      // need a city that the fort helps.
      if (home != land_.cities.end() && isHelpedFrom(tile, home->second.tile))
        grant.add("guards", double(guardsOf(tile)));
    }
  }
  /// Whose forts are whose, so that their roads are lit.
  void enterMap() override {
    Value forts = Value::list();
    for (const auto& [tile, fort] : land_.forts)
      forts.push(Value::table({{"x", tile.x}, {"y", tile.y}, {"occ", int64_t(isHeldBy(lord, tile))}}));
    lord.tell(MsgType::WORLD_FORTRESS_UPDATE, {{"list", forts}});
  }

  void tellAll() const {
    if (isAbroad(lord)) {
      lord.tell(MsgType::WORLD_FORTRESS_INIT, {{"point", Value::list()}, {"mpoint", Value::list()}});
      return lord.tell(MsgType::WORLD_FORTRESS_FAMILY_INIT, {{"list", strange_.view(lord)["flist"]}});
    }
    Value own = Value::list(), allied = Value::list(), forts = Value::list();
    for (const auto& [tile, place] : land_.owned())
      if (isOnSideOf(lord, place.owner))
        (place.owner == &lord ? own : allied).push(Value::list({tile.x, tile.y}));
    for (const Value& fort : rows("fortdata").items()) forts.push(land_.fort(Land::fortTile(fort), lord));
    lord.tell(MsgType::WORLD_FORTRESS_INIT, {{"point", own}, {"mpoint", allied}});
    lord.tell(MsgType::WORLD_FORTRESS_FAMILY_INIT, {{"list", forts}});
  }

 private:
  static constexpr int64_t leaving = hour;

  /// "8:Guards:+1000": so many more may stand guard.
  static int64_t guardsOf(Tile fort) {
    const int64_t hero = Land::fortRow(fort)["herotype"].toInt();
    const std::string help = row("hero", heroId(hero, 1))["landClassdesc"].toText();
    // atoll reads from the plus sign on, so the text above gives 1000; a text without a plus gives
    // 0.
    const size_t amount = help.find('+');
    return amount == help.npos ? 0 : std::atoll(help.c_str() + amount);
  }

  /// An hour later it is nobody's, unless its alliance thinks better of it.
  void leave(Tile tile, int64_t at) {
    if (isAbroad(lord)) return strange_.giveUp(lord, tile);
    if (!isHeldBy(lord, tile)) return lord.refuse("NOT_USER_FORTRESS");
    if (!leadsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE");
    // A time of 0 takes an earlier notice back, since the mark then no longer matches the one its
    // timer carries.
    land_.forts.at(tile).leftAt = at;
    land_.changedFort(tile);
    if (at)
      lord.world.after(leaving, [&world = lord.world, &land = land_, tile, at] {
        // The fort is looked up anew because an hour has passed. Comparing the times tells notices
        // apart: given up at 10:00 and again at 10:20, the fort is marked 11:20, so the timer of
        // 11:00 does nothing and that of 11:20 acts.
        const auto known = land.forts.find(tile);
        if (known == land.forts.end() || known->second.leftAt != at) return;
        land.take(tile, nullptr);
        world.part<Marches>().sendStrangersHome();
      });
  }

  Land& land_ = lord.world.part<Land>();
  StrangeLand& strange_ = lord.world.part<StrangeLand>();
};

const Registered<Forts> forts;

}  // namespace

void tellForts(Lord& lord) { lord.feature<Forts>().tellAll(); }
