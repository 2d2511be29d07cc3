#pragma once

#include "common/View.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "model/records/payments.h"

/// New buildings on four pages, and gem packs on a fifth.
class buildShopView final : public View {
 public:
  using View::View;

  /// As BUILDING_SHOP rows number them.
  enum Page { SHOPTYPE_RES = 1, SHOPTYPE_MTY, SHOPTYPE_ITA, SHOPTYPE_MAE, SHOPTYPE_IAP };
  void select(Page page);
  /// Selects the page that sells the type and points at its card, as soon as the window is shown.
  void pointAt(std::string_view type);
  /// The button that orders one, or what was pointed at; null if it is on another page.
  Node* offer(std::string_view type);

 private:
  static constexpr Page pages[] = {SHOPTYPE_IAP, SHOPTYPE_RES, SHOPTYPE_ITA, SHOPTYPE_MTY, SHOPTYPE_MAE};

  static void fillBuilding(Row& card, const Value& goods);
  static void fillPack(Row& card, const std::shared_ptr<const rechargeData>& pack);

  void init() override;
  void onShown() override;
  void fill(Page page);
  void point();

  std::string target_;  // what the player has come for
  bool isShown_ = false;

  TabBar tabs_{
      *this, {"bs_IAP", "bs_RES", "bs_ITA", "bs_MTY", "bs_MAE"}, [this](int tab) { fill(pages[tab]); }};
  // BUILDING_SHOP rows
  GridList<Value> buildings_{*this, "list", "building", fillBuilding};
  GridList<std::shared_ptr<const rechargeData>> packs_{*this, "listRecharge", "pack", fillPack};
};
