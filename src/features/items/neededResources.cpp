/*
 * Turns prices into the lines of a requirement list, each with owned amount or cost, a met flag
 * and an action that helps to get more. neededItems reads a price text of item and count pairs,
 * neededResources a table row with one column per resource. Nothing is spent here.
 */
#include <array>

#include "common/blocks/RequirementList.h"
#include "common/notices/feedback.h"
#include "engine/core/Engine.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "tables/goods.h"

void getMore(int64_t item, int64_t count) {
  if (user().curSceneId != SCENE_CITY) return showTip("onlyInCity"_text);
  // An item that is no resource goes to the ways to get it. For a resource, the count becomes a
  // table with one need, such as wood: 500, for the resource window.
  const Resource* resource = findResource(item);
  if (!resource) return openWaysToGet(item);
  openResources(resource->name, Value::table({{std::string(resource->name), count}}));
}

std::vector<Requirement> neededItems(std::string_view price) {
  std::vector<Requirement> needs;
  const Value pairs = parsePairs(price);
  for (const Value& pair : pairs.items()) {
    const int64_t item = pair[0].toInt(), count = pair[1].toInt(), owned = getItemCount(item);
    needs.push_back({.icon = itemIcon(item),
                     .text = me::formatShortNumber(owned) + "/" + me::formatThousands(count),
                     .isMet = owned >= count,
                     .button = "getMoreOfIt"_text,
                     .go = [item, count] { getMore(item, count); },
                     .item = item});
  }
  return needs;
}

std::vector<Requirement> neededResources(const Value& row, const ResourceTarget& target) {
  constexpr int64_t technology = 2;
  // These are positions in resources, so a new order there changes which resource leads. A fifth
  // entry would leave a 0 at the end of the array and list the first resource twice.
  std::array<size_t, resources.size()> order{0, 1, 2, 3};
  if (target.type.toInt() == technology) order = {3, 1, 2, 0};  // takes gold above all
  std::vector<Requirement> needs;
  for (const size_t i : order) {
    const std::string_view kind = resources[i].name;
    // A resource that costs nothing gets no line. The action hands over the whole row, so the
    // window can mark the other shortages too.
    if (const int64_t cost = row[kind].toInt(); cost > 0)
      needs.push_back({.icon = std::string(resources[i].picture),
                       .text = me::formatThousands(cost),
                       .isMet = getItemCount(resources[i].id) >= cost,
                       .button = "getMoreOfIt"_text,
                       .go = [kind, row, target] { openResources(kind, row, target); }});
  }
  return needs;
}
