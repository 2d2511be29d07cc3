/*
 * Fills a card with the picture, name, number and type of some soldiers, and lets its tips button
 * open the window about them.
 */
#include "troops/soldierCard.h"

#include "engine/ui/Image.h"
#include "model/records/soldiers.h"
#include "model/text.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"
#include "troops/troops.h"

void showSoldierCard(View& card, const soldierNumData& soldiers) {
  const Value& row = soldiers.getDef();
  card.widget<Image>("item_icon").setPicture(cfgRowIcon(row));
  card.setText("Text_name", row["name"].toText());
  card.setText("Text_num", me::formatThousands(soldiers.num));
  card.setText("Text_type", soldierSmallTypeNames(row["smallType"].toInt()));
  // Id and number are copied, so the handler doesn't need `soldiers` to outlive this call.
  card.onClick("Image_Tips", [defId = soldiers.defId, num = soldiers.num] { openSoldierInfo(defId, num); });
}
