/*
 * Fills a grid with the gem packs, read anew from gemPacks() on each refresh; showGemPack draws
 * each card, so the look of a card is settled there and not here.
 */
#include "activity/ActivityPanel.h"
#include "common/blocks/TableList.h"
#include "items/items.h"
#include "model/records/payments.h"

namespace {

/// Gems for money.
class rechargeGemCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override { packs_.setRecords(gemPacks()); }

  GridList<std::shared_ptr<const rechargeData>> packs_{
      *this,
      "rlist",
      "ritem",
      [](Row& card, const auto& pack) { showGemPack(card, *pack); },
      {.empty = "nothingHereYet"_text}};
};

const Activities<rechargeGemCell> rechargeGem{ACTIVITY_ID_RECHARGE_GEM};

}  // namespace
