/*
 * Fills the widgets that show what a material can be made into. show asks nextMaterial for the
 * step up, draws up to four parts and the counts, and hands the step back to the caller. An empty
 * result stands both for no material and for one that has nothing better.
 */
#include "rune/MaterialParts.h"

#include <fmt/format.h>

#include "engine/ui/Image.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/text.h"

MaterialParts::MaterialParts(View& window)
    : window_(window), made_(viewOn<ItemCell>(window.widget("made"))) {}

NextMaterial MaterialParts::show(const Material& material) {
  constexpr int64_t slots = 4;
  constexpr Color enough{9, 241, 60};
  const NextMaterial next = material ? nextMaterial(material->defId) : NextMaterial();
  for (const char* part : {"currentMT", "way", "counts"}) window_.widget(part).setVisible(bool(next));
  window_.setText("hint", material && !next ? "noBetterMaterial"_text : "fourMakeBetterMaterial"_text);
  window_.setText("clTxt", material ? material->getDef()["name"].toText() : "");
  const int64_t owned = next ? ownedMaterial(next.part) : 0;
  // Icons stand for parts in hand, up to the number needed: of 4 needed, 6 owned fill four slots
  // and 2 fill two. A material with nothing better fills one slot with itself.
  const int64_t filled = next ? std::min(owned, next.count) : material ? 1 : 0;
  for (int64_t slot = 1; slot <= slots; ++slot) {
    auto& icon = window_.widget<Image>(fmt::format("cailiao{}", slot));
    icon.setVisible(slot <= filled);
    if (slot <= filled) icon.setPicture(itemIcon(next ? next.part : material->defId));
  }
  if (!next) return next;
  made_.setItem(next.id, 1);
  window_.setText("currentMTName", cfgStore().row(CfgType::ETC, next.id)["name"].toText());
  window_.setText("clNumsTxt1", me::formatThousands(owned));
  window_.widget("clNumsTxt1").setColor(owned < next.count ? COLOR_RED : enough);
  window_.setText("clNumsTxt2", fmt::format("/{}", next.count));
  return next;
}
