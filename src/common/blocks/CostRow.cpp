/*
 * Fills the widgets of a cost and returns whether it can be paid. One comparison decides the
 * colour, the mark and whether the way to more is visible, so these cannot disagree.
 */
#include "common/blocks/CostRow.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/text.h"

bool CostRow::show(int64_t item, int64_t owned, int64_t need, Callback<void()> getMore) {
  constexpr Color enoughColour{65, 229, 33};
  // Exactly the price is enough: 500 of 500 is green, 499 of 500 is red.
  const bool enough = owned >= need;
  if (!names_.icon.empty()) window_.widget<Image>(names_.icon).setPicture(itemIcon(item));
  auto& count = window_.widget<Text>(names_.owned);
  count.setText(me::formatShortNumber(owned));
  count.setColor(enough ? enoughColour : COLOR_RED);
  window_.setText(names_.need, "/" + me::formatShortNumber(need));
  if (!names_.mark.empty())
    window_.widget<Image>(names_.mark)
        .setPicture(enough ? "shengji_tubiao_manzhu.png" : "shengji_tubiao_buzu.png");
  if (!names_.more.empty()) window_.onClick(names_.more, std::move(getMore)).setVisible(!enough);
  return enough;
}
