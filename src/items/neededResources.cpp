/*
 * Turns the costs in a table row into requirements, each compared with what the player owns and
 * with a button that leads to more of that resource.
 */
#include <array>

#include "common/blocks/RequirementList.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/text.h"

std::vector<Requirement> neededResources(const Value& row, const ResourceTarget& target) {
  constexpr int64_t technology = 2;
  struct Resource {
    std::string_view kind, icon;
    // A pointer to the member lets one loop read all four amounts. PlayerData inherits them from
    // ResourceState, hence the type.
    int64_t ResourceState::*owned;
  };
  static constexpr Resource resources[] = {{"food", ICON_FOOD, &PlayerData::food},
                                           {"wood", ICON_WOOD, &PlayerData::wood},
                                           {"stone", ICON_STONE, &PlayerData::stone},
                                           {"gold", ICON_GOLD, &PlayerData::gold}};
  std::array order{0, 1, 2, 3};
  // These are indices into `resources`: gold, wood, stone, food.
  if (target.type.toInt() == technology) order = {3, 1, 2, 0};  // takes gold above all
  std::vector<Requirement> needs;
  for (const int i : order) {
    const auto& [kind, icon, owned] = resources[i];
    // A cost of zero gives no requirement, and owning exactly the cost is enough.
    if (const int64_t cost = row[kind].toInt(); cost > 0)
      needs.push_back({.icon = std::string(icon),
                       .text = me::formatThousands(double(cost)),
                       .isMet = user().*owned >= cost,
                       .button = "tid08269",
                       .go = [kind, row, target] { openResources(kind, row, target); }});
  }
  return needs;
}
