// The hall of the kingdom.
#include "common/blocks/TabBar.h"
#include "common/blocks/fillScroll.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/ScrollView.h"
#include "kingdom/court/court.h"
#include "kingdom/kingdom.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "protocol/build.h"

namespace {

class kingdomDescLayer final : public View {
 public:
  using View::View;

 private:
  void onEnter() override {  // in its place, as wide as the window leaves it
    fillScrollText(widget<ScrollView>("configTxt1"),
                   cfgStore().row(CfgType::THRONE_DEF, 1)["preDes"].toText(), 22);
  }
};

// A page with a detail is built only when that detail has come from the server, so its code may
// read the state without checking for it.
struct Page {
  std::string_view button;
  int64_t detail;  // a KingdomType that it waits for; 0: none
  std::unique_ptr<Node> (*make)();
};
// The position is the tab's number: showPage uses it as index, the tab bar lists the buttons in
// the same order, and the two constants below name places in it. Moving a line means changing
// those as well.
constexpr Page pages[] = {
    {"Button_officer", type_officer, makeOfficers},
    {"Button_foundation", type_foundation, makeTreasury},
    {"Button_nationalPolicy", type_nationalPolicy, makePolicies},
    {"Button_desc", 0, [] { return makeView<kingdomDescLayer>().release(); }},
};
constexpr int policies = 2, description = 3;

class kingdomMainView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showPage(int page);

  static bool isContested() {
    return kingdomState().throne_create && kingdomState().throne_create->Thronr_type == THRONE_CONTESTED;
  }

  Node& content_ = widget("Panel_content");
  TabBar tabs_{*this,
               {pages[0].button, pages[1].button, pages[2].button, pages[3].button},
               [this](int page) { showPage(page); },
               {.allow = [](int page) {
                 // While the throne is contested the description alone can be opened. A tap on the
                 // officers, page 0, then gives the tip and the page stays.
                 if (page == description || !isContested()) return true;
                 showTip("courtClosedDuringContest"_text);
                 return false;
               }}};
};

void kingdomMainView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_cross", openCrossContests);
  // Starts on a page that the tabs would allow too.
  showPage(isContested() ? description : policies);
}

void kingdomMainView::showPage(int page) {
  tabs_.select(page);
  // Emptied before the request, because take builds the page only into an empty content.
  content_.removeChildren();
  const Page& chosen = pages[page];
  if (!chosen.detail) return void(content_.add(chosen.make()));
  // The detail can arrive again while the page is open; then the page that stands there is kept,
  // along with what the player is doing in it. Holding chosen by reference is fine, as pages lives
  // as long as the program.
  const auto take = [this, &chosen](const Value&) {
    if (content_.children().empty()) content_.add(chosen.make());
  };
  shows(build::KINGDOM_TYPE_DETAIL(chosen.detail), take, {.fits = where("type", chosen.detail)});
}

}  // namespace

void openKingdom() { winMgr::openOnce<kingdomMainView>(); }
void closeKingdom() { winMgr::removeWindowByName(className<kingdomMainView>()); }
