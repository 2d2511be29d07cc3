/*
 * Finds the player's skins, the table rows of their levels and the names of their pictures. The
 * looks state keeps skins in separate maps by type, and skinsOf and findSkin both choose one
 * through `maps`. A skin's `strengthen` leads to its level row, and the `icon` there to the
 * picture.
 */
#include "rules/skins.h"

#include <set>

#include "model/records/buildings.h"
#include "model/records/items.h"
#include "model/records/looks.h"
#include "model/state/buildings.h"
#include "model/state/items.h"
#include "model/state/looks.h"
#include "model/text.h"
#include "rules/icons.h"

namespace {

const ById<skinData>* maps(int64_t type) {
  const LooksState& u = looksState();
  const ById<skinData>* all[] = {&u.citySkinDatas, &u.citySkinTotemDatas, &u.citySkinArmyDatas,
                                 &u.citySkinMarchDatas};
  // The type less one is the index, so the order of the list matters. A type below SKIN_CITY or
  // above SKIN_ARMY falls back to the nearer of the two instead of reading outside the list.
  return all[std::clamp<int64_t>(type, SKIN_CITY, SKIN_ARMY) - 1];
}

}  // namespace

std::vector<std::shared_ptr<const skinData>> skinsOf(int64_t type) {
  std::vector<std::shared_ptr<const skinData>> skins;
  for (const auto& [id, skin] : *maps(type)) skins.push_back(skin);
  std::ranges::sort(skins, {}, [](const auto& skin) { return skin->strengthen; });
  return skins;
}

std::shared_ptr<const skinData> findSkin(int64_t id) {
  // The table says which map to search, so the type need not be known.
  return (*maps(cfgStore().row(CfgType::CITY_SKIN, id)["type"].toInt()))[id];
}
int64_t typeOf(const skinData& skin) { return cfgStore().row(CfgType::CITY_SKIN, skin.id)["type"].toInt(); }
const Value& levelOf(const skinData& skin) {
  return cfgStore().row(CfgType::SKIN_STRENGTHEN, skin.strengthen);
}

std::string citySkinPicture(const Value& level) {
  // An icon of 0 means no picture of its own: the city then looks as its era does, by its central
  // building. Without that building the name is empty.
  if (level["icon"].toInt() != 0) return "cityskin" + level["icon"].toText() + "_1.png";
  return buildingState().centerBuild ? getEraIcon(buildingState().centerBuild->getDef()) : "";
}
std::string totemPicture(const Value& level) { return "skin" + level["icon"].toText() + ".png"; }

std::string skinPicture(const skinData& skin) {
  const Value& level = levelOf(skin);
  switch (typeOf(skin)) {
    case SKIN_CITY:
      return citySkinPicture(level);
    case SKIN_TOTEM:
      return totemPicture(level);
    // Each type other than city and totem shares this form of name.
    default:
      return "armyskin_" + level["icon"].toText() + ".png";
  }
}

bool skinsHaveRedPoint(const ById<skinData>& skins) {
  // One cell may name several items, separated by commas. Collecting them first means going
  // through the bag just once, and ids are compared as text because the cells hold text.
  std::set<std::string> items;
  for (const auto& [id, skin] : skins)
    for (std::string_view item :
         me::splitStr(cfgStore().row(CfgType::CITY_SKIN, skin->id)["item"].text(), ','))
      items.emplace(item);
  return std::ranges::any_of(itemState().pkg, [&](const auto& entry) {
    return entry.second->redPoint && items.contains(std::to_string(entry.second->defId));
  });
}
