/*
 * Opens one window that serves several shops, told apart by an id. setShop finds the shop's row in
 * the table at the top, sets the title and the currency picture and asks for the goods; refresh
 * then shows the balance and the wares. The balance has no common home, so owned() reads it from
 * the activity state, the items or the shop's limits, depending on the shop.
 */
#include "common/ScriptScreens.h"
#include "common/blocks/itemTips.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/goodsCard.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/state/activities.h"
#include "model/state/items.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/goods.h"

namespace {

struct ScoreShop {
  int64_t id;
  TextId title;
  int64_t currency;  // an item that stands for it
  // Used when `currency` is 0; such a shop has no item tip behind its picture either.
  std::string_view icon = "";
};
constexpr ScoreShop scoreShops[] = {{SHOP_TURNPLATE, "treasureShop"_text, 0, "turnplateScore.png"},
                                    {SHOP_CITY_SKIN, "cityLooks"_text, 274},
                                    {SHOP_LIMIT_EXCHANGE, "limitedExchange"_text, EXCHANGE_POINTS},
                                    {SHOP_DIGORE, "mineWarShop"_text, 0, "digore8.png"}};

/// A shop that takes what only some events bring.
class scoreShop final : public View {
 public:
  using View::View;
  void setShop(int64_t shopId);

 private:
  void init() override { closeOn({"Button_cancel", "fixLayout"}); }
  int64_t owned() const;
  void refresh();

  // Starts at the first row so that it is never null; setShop keeps that row when the id isn't in
  // the table.
  const ScoreShop* shop_ = scoreShops;
  WareList goods_{*this};
};

void scoreShop::setShop(int64_t shopId) {
  const auto* known = std::ranges::find(scoreShops, shopId, &ScoreShop::id);
  if (known != std::end(scoreShops)) shop_ = known;
  setText("alliance_title", shop_->title);
  widget<Image>("Image_Icon").setPicture(shop_->currency ? itemIcon(shop_->currency) : shop_->icon);
  if (shop_->currency) onClick("Image_Icon", [this] { showItemTip(shop_->currency, owned()); });
  const bool isForLooks = shop_->id == SHOP_CITY_SKIN;  // events don't bring its marble
  widget("tipsTxt").setVisible(!isForLooks);
  // The button is wired for each shop but visible only in the one for city looks, where `currency`
  // is an item that can be looked up.
  onClick("getMoreBtn", [this] { openWaysToGet(shop_->currency); }).setVisible(isForLooks);
  shows(build::SHOP_INIT(shop_->id));
  shows([this] { refresh(); });
}

// `currency` doesn't decide where the balance is kept: the limited exchange shows the picture of
// an item but counts the score that comes with the shop's limits. That score is 0 while the shop
// has no entry there.
int64_t scoreShop::owned() const {
  const auto own = itemState().shopLimit[shop_->id];
  return shop_->id == SHOP_TURNPLATE   ? activityState().turnplateScore
         : shop_->id == SHOP_CITY_SKIN ? getItemCount(shop_->currency)
         : own                         ? own->score
                                       : 0;
}

void scoreShop::refresh() {
  setText("Text_1", me::formatThousands(owned()));
  goods_.showShop(shop_->id, [](const shopItemData& goods) { return goods.id; });
  fitToRows(widget("bg_frame"), goods_.table(), {1240, 696}, 760);
}

}  // namespace

void openScoreShop(int64_t shopId) {
  winMgr::openOnce<scoreShop>([shopId](scoreShop& shop) { shop.setShop(shopId); });
}

static const ScriptScreens scoreShopScreens{{"treasures", [] { openScoreShop(SHOP_TURNPLATE); }},
                                            {"cityLooks", [] { openScoreShop(SHOP_CITY_SKIN); }},
                                            {"mineWar", [] { openScoreShop(SHOP_DIGORE); }},
                                            {"exchange", [] { openScoreShop(SHOP_LIMIT_EXCHANGE); }}};
