/*
 * Lists three ways to stronger soldiers and leads to the window behind each. A row pairs a text
 * with a member function, and its button calls that function on this window, so a further way
 * takes one more entry in ways_ and its method. Research and city skins have a condition that is
 * tested at the tap; if it fails, a tip says why.
 */
#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "hud/pushedOffer.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/state/buildings.h"
#include "rules/icons.h"
#include "troops/troops.h"
#include "troops/windows.h"

namespace {

/// What makes soldiers stronger, and the ways there.
class improveWaysView final : public View {
 public:
  using View::View;

 private:
  struct Way {
    TextId text;
    void (improveWaysView::*go)();
  };
  void init() override { closeOn({"close", "fixLayout"}); }
  void research();
  void becomeVip() { openVipView(); }
  void dressCity();

  TableList<Way> ways_{*this,
                       "Panel",
                       "cell_bg",
                       {{"researchInSmithy"_text, &improveWaysView::research},
                        {"vipPrivileges"_text, &improveWaysView::becomeVip},
                        {"looksForYourCity"_text, &improveWaysView::dressCity}},
                       [this](Row& row, const Way& way) {
                         row.setText("Text_get", way.text);
                         row.onClick("btn_puton", own([this, go = way.go] { (this->*go)(); }));
                       }};
};

/// In the smithy.
void improveWaysView::research() {
  constexpr int64_t smithy = 3004;
  // If pointHome answers true, the tap ends here and the smithy is not looked up.
  if (pointHome()) return;
  buildingState().building[smithy] ? openResearch(smithy) : showTip("noSmithyYet"_text);
}

void improveWaysView::dressCity() {
  // The level itself is enough: 5 opens the shop, 4 gives the tip.
  constexpr int64_t least = 5;
  getCenterLevel() >= least ? openScoreShop(SHOP_CITY_SKIN) : showTip("townCentreNeedsLevelFive"_text);
}

}  // namespace

void openWaysToImprove() { winMgr::openOnce<improveWaysView>(); }
