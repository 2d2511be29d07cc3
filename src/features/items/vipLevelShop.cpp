/*
 * Opens the shop for VIP goods: it asks for the contents of SHOP_VIP, then shows the player's
 * level and the wares, and a button leads to the items for VIP time.
 */
#include <tuple>

#include "common/request.h"
#include "items/goodsCard.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "protocol/build.h"

namespace {

/// Goods that each VIP level unlocks.
class vipLevelShop final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    onClick("Button_GetPoint", [] { openVipItems(1); });
    shows(build::SHOP_INIT(SHOP_VIP));
    shows([this] {
      setText("Text_vipLevel", "VIP" + std::to_string(user().vip));
      goods_.showShop(SHOP_VIP, [](const shopItemData& goods) {
        // Tuples compare from left to right: `itemtype` first, `sort` within the same type, and
        // `id` settles what is still equal.
        return std::tuple(goods.itemtype, goods.sort, goods.id);
      });
    });
  }

  WareList goods_{*this};
};

}  // namespace

void openVipShop() { winMgr::openOnce<vipLevelShop>(); }
