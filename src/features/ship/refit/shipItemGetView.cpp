/*
 * Leads the player to more of an item that he needs for his parts. getPartMaterial() hands a
 * resource on to the window for resources; for anything else it opens a list of ways, each a text
 * with a function that opens another window. The number owned is kept up to date while the list is
 * open.
 */
#include "ship/refit/shipItemGetView.h"

#include <fmt/format.h>

#include <span>

#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "ship/windows.h"
#include "tables/goods.h"

namespace {

struct Source {
  TextId text;  // its id
  void (*go)();
};

/// An item, and up to three ways to get more of it.
class shipItemGetView final : public View {
 public:
  using View::View;
  // The ways are only borrowed during this call; each click keeps a copy of its function. More
  // than three ways would be ignored, as there are three rows.
  void setItemData(int64_t item, std::span<const Source> ways);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

void shipItemGetView::setItemData(int64_t item, std::span<const Source> ways) {
  constexpr size_t rows = 3;
  widget<Image>("rune_icon").setPicture(itemIcon(item));
  // An item without a name in ETC is called by the general word.
  setText("Text_rune_name", cfgStore().row(CfgType::ETC, item)["name"].toText("item"_text));
  shows([this, item] {
    setText("Text_rune_num", formatText("ownedNow"_text, me::formatThousands(getItemCount(item))));
  });
  // Rows without a way are hidden: with two ways, cell_bg_3 disappears and gets no text or click.
  for (size_t i = 0; i < rows; ++i) {
    widget(fmt::format("cell_bg_{}", i + 1)).setVisible(i < ways.size());
    if (i >= ways.size()) continue;
    setText(fmt::format("Text_get{}", i + 1), ways[i].text);
    onClick(fmt::format("btn_puton{}", i + 1), [this, go = ways[i].go] {
      close();
      go();
    });
  }
}

}  // namespace

// The count matters for resources alone, where it tells the next window how much is needed; the
// list of ways doesn't show it.
void getPartMaterial(int64_t item, int64_t count) {
  if (const Resource* resource = findResource(item))
    return openResources(resource->name, Value::table({{std::string(resource->name), count}}));
  // Static, so that the lambda below can use the array without capturing it.
  static constexpr Source ways[] = {{"breakSpareParts"_text, openPartBreakingOfMany},
                                    {"orderInWorkshop"_text, openPartOrders},
                                    {"buyInHarbourShop"_text, [] { openQuickShop(SHOP_BOAT); }}};
  winMgr::openOnce<shipItemGetView>([item](shipItemGetView& window) { window.setItemData(item, ways); });
}
