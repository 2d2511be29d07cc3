/*
 * Lists the items that can be given for others and leads to the exchange of the one that is
 * tapped. The rows come from the HERO_MATERIAL table, and the number owned is read as each row is
 * filled. The item the player came for is only passed on, so that the exchange window can select
 * it.
 */
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "common/winMgr.h"
#include "hero/cards/cards.h"
#include "hero/cards/exchange.h"
#include "model/formatText.h"
#include "model/itemQueries.h"

namespace {

/// What can be exchanged for the items that raise cards.
class fortIdentifyMaterialView final : public View {
 public:
  using View::View;
  // It is read when a button is tapped, not while the list is filled, so setting it needs no
  // refresh.
  void setWanted(int64_t item) { wanted_ = item; }

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    shows([this] { refresh(); });
  }
  /// The best ones first.
  void refresh() {
    std::vector<HeroExchange> all;
    for (const Value& row : cfgStore()[CfgType::HERO_MATERIAL].items())
      if (!row["destid"].toText().empty()) all.push_back({row["id"].toInt(), row["soureid"].toInt()});
    // Higher item ids come first; the order rests on the ids alone.
    std::ranges::sort(all, std::greater(), &HeroExchange::item);
    materials_.setRecords(std::move(all));
  }

  int64_t wanted_ = 0;
  GridList<HeroExchange> materials_{
      *this, "Node_tab", "a_shop_cell_bg", [this](Row& row, const HeroExchange& material) {
        const Value& item = cfgStore().row(CfgType::ETC, material.item);
        const int64_t owned = getItemCount(material.item);
        viewOn<ItemCell>(row.widget("item")).setItem(material.item, owned);
        row.setText("a_s_goods_name", item["name"].toText());
        row.setText("a_s_goods_details", cutTextWidth(item["describe"].toText(), 45));
        row.onClick("Button_buy", [this, material] { openHeroExchange(material, wanted_); });
        // Items the player has none of stay in the list, but cannot be exchanged.
        me::setBtnEnabled(row.widget("Button_buy"), owned > 0);
      }};
};

}  // namespace

void openHeroMaterials(int64_t wanted) {
  winMgr::openOnce<fortIdentifyMaterialView>(
      [wanted](fortIdentifyMaterialView& view) { view.setWanted(wanted); });
}
