/*
 * Gives the names under which a lord's purse is both kept and told, and turns his state into those
 * two forms. `keep` passes the fields through a Memory under fixed names, while `told` builds the
 * table for the client and adds what it works out from his city, his land, his jobs and the clock.
 * Both finish with the purse under `purseName`, so one change of a name there reaches both.
 */
#include "practice/Role.h"

#include <algorithm>

#include "practice/Land.h"

std::string_view purseName(int64_t id) {
  // The table of resources goes first; the names below serve only for ids that it does not have.
  if (const Resource* resource = findResource(id)) return resource->name;
  // Whatever is none of the three compared ids ends up as "contribution", so a new kind of purse
  // entry needs a case here or it shares that key.
  return id == GEMS ? "gem" : id == PAID_GEMS ? "paygem" : id == STAMINA ? "power" : "contribution";
}

// `forever` is -1 and would count as long past, so it has to be tested apart from the clock.
bool Look::isHis() const { return until == forever || until > serverNow(); }

void Role::keep(Memory& memory) {
  memory("name", name)("country", country)("level", level)("exp", exp)("fightPower", fightPower);
  memory("head", head)("image", image)("title", title)("x", x)("y", y);
  memory("familyUid", familyUid)("familyDegree", familyDegree)("familyName", familyName)("shorName",
                                                                                         shorName);
  memory("vipLevel", vipLevel)("vipExp", vipExp)("todayExp", todayExp)("vipUntil", vipUntil);
  memory("buy", buy)("daily", daily)("showVip", showVip)("looks", looks)("adornment", adornment);
  memory("totem", totem)("armyAdornment", armyAdornment)("armySkin", armySkin)("showTotem", showTotem);
  memory("moveCity", moveCity)("updateName", updateName)("bindingReward", bindingReward);
  memory("guideIndex", guideIndex)("vaults", vaults);
  // Goes by the ids already in the purse, so the entries that Role.h starts it with decide which
  // amounts are kept.
  for (auto& [id, amount] : purse) memory(purseName(id), amount);
}

Value Lord::told() const {
  const Land& land = world.part<Land>();
  const City& city = land.cities.at(uid);
  // The job that ends in ROLE_POWER_UPDATE, if one runs. Its time left is told in whole seconds,
  // and as 0 when there is none.
  const auto stamina = std::ranges::find(jobs, MsgType::ROLE_POWER_UPDATE, &Job::end);
  // Times that end are told as what is left of them, not as moments: `vipUntil` becomes "vipTime",
  // and the shield is converted by `inSeconds`. `vaults.at` throws for a missing id, so the four
  // goods must stay in that map.
  Value told = Value::table({{"uid", uid},
                             {"sid", world.sid},
                             {"sysTime", serverNow()},
                             {"source", "practice"},
                             {"name", name},
                             {"country", country},
                             {"level", level},
                             {"exp", exp},
                             {"fightPower", fightPower},
                             {"head", head},
                             {"image", image},
                             {"title", title},
                             {"x", x},
                             {"y", y},
                             {"lansize", land.sizeOf(*this)},
                             {"farmer", property("farmer")},
                             {"maxPower", fullStamina},
                             {"updatePowerTime", stamina == jobs.end() ? 0 : stamina->left() / 1000},
                             {"protectedType", city.shieldNow()},
                             {"protectedTime", inSeconds(city.shieldLeft())},
                             {"protectFood", vaults.at(FOOD)},
                             {"protectWood", vaults.at(WOOD)},
                             {"protectStone", vaults.at(STONE)},
                             {"protectGold", vaults.at(GOLD)},
                             {"familyUid", familyUid},
                             {"familyDegree", familyDegree},
                             {"familyName", familyName},
                             {"shorName", shorName},
                             {"vipLevel", vipLevel},
                             {"vipExp", vipExp},
                             {"todayExp", todayExp},
                             {"vipTime", leftUntil(vipUntil)},
                             {"buy", listOf(buy)},
                             {"daily", daily},
                             {"showVip", showVip},
                             {"adornment", adornment},
                             {"totem", totem},
                             {"armyAdornment", armyAdornment},
                             {"armySkin", armySkin},
                             {"showTotem", showTotem},
                             {"moveCity", moveCity},
                             {"updateName", int64_t(updateName)},
                             {"bindingReward", bindingReward},
                             {"guideIndex", guideIndex},
                             {"upgradLv", upgradLv},
                             {"upgradMax", upgradMax},
                             {"hss", int64_t(hss)}});
  // Amounts lie at the top level of the table, beside the other fields and not in a list of their
  // own.
  for (const auto& [id, amount] : purse) told.set(purseName(id), amount);
  return told;
}
