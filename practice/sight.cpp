// What lords see of the land that they share.
#include <algorithm>
#include <cstdlib>

#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/features/FortHeroes.h"
#include "practice/tables.h"
#include "tables/places.h"

namespace {

// The viewer himself is asked for before his allies, so that his own land never depends on what
// areAllies says of a lord and himself.
OccState stateOf(const Lord* owner, const Lord& viewer) {
  return !owner                      ? OCC_STATE_NONE
         : owner == &viewer          ? OCC_STATE_OWN
         : areAllies(*owner, viewer) ? OCC_STATE_ALLIED
                                     : OCC_STATE_HOSTILE;
}

}  // namespace

// Sight is a square, not a circle: the larger of the two distances must be below 40, so an eye at
// x = 100 reaches from 61 to 139. A lord without an entry in eyes sees nothing.
bool Land::isSeen(Tile tile, const Lord& by) const {
  constexpr int64_t sight = 40;
  const auto eye = eyes.find(&by);
  return eye != eyes.end() &&
         std::max(std::abs(eye->second.x - tile.x), std::abs(eye->second.y - tile.y)) < sight;
}

// All who see the tile get the same content. What looks different to each viewer goes through
// changed instead.
void Land::tellOf(Tile tile, MsgType type, const Value& content) const {
  for (const Lord* one : world_.lords)
    if (isSeen(tile, *one)) one->tell(type, content);
}

Value Land::bare(Tile tile) {
  return Value::table(
      {{"x", tile.x}, {"y", tile.y}, {"type", POINT_LAND}, {"uid", 0}, {"state", OCC_STATE_NONE}});
}

// Looks for a city first, then for a place with an owner, then for a guest. A city or a stronghold
// ends the search, while other owned land goes on and can show its guest as well.
Value Land::told(Tile tile, const Lord& viewer) const {
  Value point = bare(tile);
  const auto belongsTo = [&](const Lord& owner, PointType type) {
    point.set("type", type);
    point.set("uid", owner.uid);
    point.set("state", stateOf(&owner, viewer));
  };
  if (const Lord* lord = cityOn(tile)) {
    // A city also answers for tiles next to its own. The one that it is recorded under gets the
    // full look, the others just the owner and the state.
    const bool isWhole = cities.at(lord->uid).tile == tile;
    belongsTo(*lord, isWhole ? POINT_CITY : POINT_CITY_PART);
    // Replaces the state that belongsTo has just set, so it has to come after it.
    if (isCaptiveOf(*lord, viewer)) point.set("state", OCC_STATE_LX);
    if (isWhole)
      point = with(point, {{"show", cities.at(lord->uid).burns()},
                           {"adornment", lord->adornment},
                           {"totem", lord->totem},
                           {"showTotem", lord->showTotem},
                           {"title", lord->title}});
    return point;
  }
  const auto place = places_.find(tile);
  if (place != places_.end()) {
    const auto& [owner, leftAt, hold] = place->second;
    belongsTo(*owner, hold ? POINT_STRONGHOLD : POINT_LAND);
    if (leftAt > serverNow()) {
      point.set("pstatus", 1);
      point.set("time", (leftAt - serverNow()) / 1000);
    }
    if (hold) {
      point.set("strongHoldId", hold->id);
      // A stronghold of level 0 is shown as level 1, and its defense is read from that same row of
      // the table.
      point.set("strongHoldLv", std::max<int64_t>(hold->level, 1));
      point.set("strongHoldName", hold->name);
      point.set("strongHoldDef", row("bastion_data", std::max<int64_t>(hold->level, 1))["defense"]);
      if (hold->state == Stronghold::beingBuilt) point.set("strongHoldNew", 1);
      if (hold->until > serverNow()) point.set("strongHoldtime", (hold->until - serverNow()) / 1000);
      return point;
    }
  }
  const Guest guest = guestAt(tile);
  if (guest.monster) {
    point.set("bossId", guest.monster);
    point.set("bossType", row("boss_data", guest.monster)["type"]);
    point.set("bossTime", guest.until - serverNow());
    point.set("bossHp", guest.left);
  } else if (guest.find) {
    point.set("eventId", guest.find);
    point.set("etime", guest.until - serverNow());
    point.set("data", guest.left);
  }
  // Where there is neither a place nor a guest the answer is an empty Value, by which changed
  // knows bare land.
  return guest || place != places_.end() ? point : Value();
}

// What is told of a city besides its point. Nothing in it depends on the viewer, so changed can
// build it once for all of them.
Value Land::card(const Lord& lord) const {
  const City& city = cities.at(lord.uid);
  Value card = Value::table({{"uid", lord.uid},
                             {"name", lord.name},
                             {"centerId", lord.townCentre()["id"]},
                             {"familyName", lord.familyName},
                             {"shorName", lord.shorName},
                             {"nationIcon", world_.part<Alliances>().flagOf(lord)},
                             {"cityDefense", city.wallsLeft()},
                             {"cityMaxDefense", city.walls()}});
  const Alliance* captor = world_.part<Alliances>().find(city.captor);
  card.set("cityMasterName", captor ? captor->name : "");
  // The kind of shield counts only while it protects. After that none is told, and the time is
  // left out.
  card.set("protectedType", city.isProtected() ? city.shield : City::none);
  if (city.isProtected()) card.set("protectedTime", leftUntil(city.shieldUntil));
  return card;
}

// The tile must be in places_ and have a hold: at throws for an unknown tile, but an absent hold
// is not checked for.
Value Land::stronghold(Tile tile) const {
  const Stronghold& hold = *places_.at(tile).hold;
  return Value::table({{"strongHoldId", hold.id},
                       {"state", hold.state},
                       {"strongHoldName", hold.name},
                       {"x", tile.x},
                       {"y", tile.y},
                       {"strongHoldLv", hold.level},
                       {"army", pairsOf(hold.soldiers)},
                       {"defense", row("bastion_data", std::max<int64_t>(hold.level, 1))["defense"]},
                       {"strongHoldtime", leftUntil(hold.until)}});
}

// Those who see the tile get the new point first. Then the owner gets the details, wherever he is
// looking.
void Land::changedHold(Tile tile) {
  changed(tile);
  places_.at(tile).owner->tell(MsgType::WORLD_STRONG_HOLD_UPDATE, stronghold(tile));
}

void Land::changed(Tile tile) {
  const Lord* city = cityOn(tile);
  const Value about = city ? card(*city) : Value::table();
  for (const Lord* one : world_.lords) {
    if (!isSeen(tile, *one)) continue;
    // Asked anew for each lord, since the state depends on who looks. Without a city about has no
    // fields, so an empty answer stays empty for the checks below.
    const Value point = withAll(told(tile, *one), about);
    if (point) known[one].insert(tile);
    // A tile that has become empty is told too, as bare land, so that what the client had there is
    // overwritten.
    one->tell(MsgType::WORLD_POINT, point ? point : bare(tile));
  }
}

// A fort that others hold has type 1 and yet no state, as only the holder's side is told apart.
// One that nobody holds ends early, without name, mine and start.
Value Land::fort(Tile tile, const Lord& viewer) const {
  constexpr int64_t whole = 100;
  const auto held = forts.find(tile);
  const bool isOurs = isHeldBy(viewer, tile);
  Value fort = Value::table({{"x", tile.x},
                             {"y", tile.y},
                             {"type", int64_t(held != forts.end())},
                             {"state", isOurs ? OCC_STATE_ALLIED : OCC_STATE_NONE},
                             {"defense", whole},
                             {"srcDefense", whole}});
  if (held == forts.end()) return fort;
  fort.set("name", held->second.shortName);
  fort.set("mine", int64_t(isOurs));
  fort.set("start", int64_t(hasTrial(viewer, tile)));
  if (held->second.leftAt > serverNow()) fort.set("giveup", held->second.leftAt - serverNow());
  return fort;
}

// Goes to each lord whether he sees the tile or not, built for him alone because state, mine and
// start differ.
void Land::changedFort(Tile tile) const {
  for (const Lord* one : world_.lords) one->tell(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, fort(tile, *one));
}

// Serves both ways: with a captor it tells the ransom so far against the whole price, without one
// that the lord is free.
void Land::tellCaptor(const Lord& lord) const {
  const City& city = cities.at(lord.uid);
  const Alliance* captor = world_.part<Alliances>().find(city.captor);
  if (!captor) return lord.tell(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS);
  lord.tell(MsgType::FAMILY_CAPTIVE, {{"camp", captor->shortName + " "},
                                      {"name", captor->name},
                                      {"resource", city.ransom},
                                      {"maxResource", City::ransomPrice}});
}
