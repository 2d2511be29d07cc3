/*
 * Shows the gem packs as a grid of cards and lets other windows draw the same card. gemPacks picks
 * the offers, showGemPack fills a card and ties its button to buyOffer, which only starts the
 * purchase by posting the offer's id.
 */
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "protocol/Message.h"

namespace {

/// Gems for money.
class rechageShopLayer final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    shows([this] { packs_.setRecords(gemPacks()); });
  }

  GridList<std::shared_ptr<const rechargeData>> packs_{
      *this, "listRecharge", "pack", [](Row& card, const auto& pack) { showGemPack(card, *pack); }};
};

}  // namespace

// Keeps the offers whose type is below 3, in the order of the recharge map.
std::vector<std::shared_ptr<const rechargeData>> gemPacks() {
  constexpr int64_t otherOffers = 3;
  std::vector<std::shared_ptr<const rechargeData>> packs;
  for (const auto& [id, pack] : paymentState().recharge)
    if (pack->type < otherOffers) packs.push_back(pack);
  return packs;
}

void showGemPack(View& card, const rechargeData& pack) {
  card.widget<Image>("icon").setPicture(fmt::format("shangcheng_tubi_zuanshi_{}.png", pack.icon.toText()));
  card.setText("name", me::formatThousands(pack.kxgold));
  card.setText("rmbNum", pack.rmb);
  // A limit above 0 puts the limited bonus in place of the usual one: limit 2 shows limitgivegold
  // and the number 2, while limit 0 shows kxgive and hides xiangou. With neither bonus, giveBg is
  // hidden as well.
  const int64_t times = pack.limit.toInt();
  card.widget("xiangou").setVisible(times > 0);
  card.widget("giveBg").setVisible(times > 0 || pack.kxgive > 0);
  const std::string bonus =
      me::formatThousands(times > 0 ? pack.limitgivegold.toNumber() : double(pack.kxgive));
  card.setText("give", times > 0 ? formatText("gemsOnTopSoOften"_text, bonus, times)
                                 : formatText("gemsOnTop"_text, bonus));
  // The id is copied because the pack may be gone by the time of the tap. The button is locked
  // first, so that a quick second tap doesn't post the same offer again.
  card.onClick("bHall", [&button = card.widget("bHall"), id = pack.id] {
    button.lockClicks(1);
    buyOffer(id);
  });
}

void openRecharge() { winMgr::openOnce<rechageShopLayer>(); }
