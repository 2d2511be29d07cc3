/*
 * Builds the name of an item's picture from its ETC row.
 */
#include "common/itemIcons.h"

#include "model/CfgStore.h"

std::string itemIcon(const Value& id) {
  return "item_" + cfgStore().row(CfgType::ETC, id)["icon"].toText("9898") + ".png";
}
