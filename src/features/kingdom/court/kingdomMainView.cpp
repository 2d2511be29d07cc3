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

struct Page {
  std::string_view button;
  int64_t detail;  // a KingdomType that it waits for; 0: none
  std::unique_ptr<Node> (*make)();
};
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
  void ask();

  static bool isContested() {
    return kingdomState().throne_create && kingdomState().throne_create->Thronr_type == THRONE_CONTESTED;
  }

  Node& content_ = widget("Panel_content");
  TabBar tabs_{*this,
               {pages[0].button, pages[1].button, pages[2].button, pages[3].button},
               [this](int page) { showPage(page); },
               {.allow = [](int page) {
                 if (page == description || !isContested()) return true;
                 showTip("courtClosedDuringContest"_text);
                 return false;
               }}};
};

void kingdomMainView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_cross", openCrossContests);
  onMessage(MsgType::KINGDOM_TYPE_DETAIL, [this](const Value& c) {
    const Page& page = pages[tabs_.selected()];
    if (page.detail && c["type"].toInt() == page.detail && content_.children().empty())
      content_.add(page.make());
  });
  // It has a new king, or none; or it has paid for a policy.
  onMessage({MsgType::WORLD_THRONE_CREATE, MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH}, [this] { ask(); });
  showPage(isContested() ? description : policies);
}

void kingdomMainView::showPage(int page) {
  tabs_.select(page);
  content_.removeChildren();
  pages[page].detail ? ask() : void(content_.add(pages[page].make()));
}

void kingdomMainView::ask() {
  const int64_t detail = pages[tabs_.selected()].detail;
  if (!detail) return;
  // The treasury tells what the player's office earns, and a policy what it costs of the treasury.
  if (detail == type_foundation) sendCommand(build::KINGDOM_TYPE_DETAIL(type_officer));
  if (detail == type_nationalPolicy) sendCommand(build::KINGDOM_TYPE_DETAIL(type_foundation));
  askFor(*this, build::KINGDOM_TYPE_DETAIL(detail));
}

}  // namespace

void openKingdom() { winMgr::openOnce<kingdomMainView>(); }
void closeKingdom() { winMgr::removeWindowByName(className<kingdomMainView>()); }
