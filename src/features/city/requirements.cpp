/*
 * Turns the colon-separated building ids in a row's buildLevel into requirements, with icon, name
 * and level, whether they are met, and a button that leads to the building's upgrade.
 */
#include "city/requirements.h"

#include <fmt/format.h>

#include "city/city.h"
#include "common/winMgr.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/records/buildings.h"
#include "model/text.h"
#include "rules/icons.h"

std::vector<Requirement> neededBuildings(const Value& row) {
  std::vector<Requirement> needs;
  const std::string ids = row["buildLevel"].toText();
  for (const std::string_view id : me::splitStr(ids, ':')) {
    const Value& building = cfgStore().row(CfgType::BUILDING, id);
    const std::string type = building["type"].toText();
    // A string of its own, since go captures a copy and runs long after this loop.
    needs.push_back(
        {.icon = getEraSmallIcon(building),
         .text = fmt::format("{} {}{}", building["name"].toText(), getLvPrefix(), building["level"].toInt()),
         .isMet = hasBuildingLevel(type, building["level"].toInt()),
         .button = "go"_text,
         .go = [type] {
           winMgr::removeAllWindows();
           openBuildingUpgrade(type);
         }});
  }
  return needs;
}
