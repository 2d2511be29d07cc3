/*
 * Turns messages into windows and tips, and watches for the city entering another age. era_ holds
 * the last age that was handled: the hud build step fills it once, and checkEraChange compares it
 * with getEra() after a finished upgrade and when the city is ready.
 */
#include "city/CityWindows.h"

#include "alliance/alliance.h"
#include "city/CityBuildings.h"
#include "city/CityHud.h"
#include "city/buildings/buildingObj.h"
#include "city/city.h"
#include "city/cityView.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "items/items.h"
#include "lord/lord.h"
#include "model/formatText.h"
#include "model/guide.h"
#include "model/records/alliance.h"
#include "model/records/items.h"
#include "model/records/tasks.h"
#include "rules/icons.h"
#include "task/task.h"

void CityWindows::init() {
  openWindows();
  onScene(MsgType::FAMILY_HELP_HINT, [this](const Value& c) { showHelpHint(c); });
  onScene({MsgType::CITY_BUILDING_UPLEVEL_FINISH}, [this] { checkEraChange(); });
  onEvent(News::cityReady, [this] { checkEraChange(); });  // it may have come while nobody heard here
  // Filled only while it is still -1. If the data arrive again, the old age must stay, or a change
  // not yet shown would be lost.
  onBuild(BuildStep::hud, "era", [this] {
    if (era_ < 0) era_ = getEra();
  });
}

/// Whether the player is busy with a window; the options over a building lie below those.
static bool isWindowOpen() {
  const guideView* guide = guideView::current();
  const Node* hint = guide && guide->isHint() ? &guide->node() : nullptr;
  // A guide that is only a hint does not count as a window, nor does what is hidden or lies at
  // Z_TOPMOST or above.
  return std::ranges::any_of(winMgr::openWindows(), [hint](const Node* node) {
    return node != hint && node->visible() && node->z() < me::Z_TOPMOST;
  });
}

void CityWindows::openWindows() {
  onScene({MsgType::CHECK_MONTH}, openMonthCards);
  onScene(MsgType::FAMILY_REQUEST_LIST, [](const Value& c) {
    if (c["type"].toInt() != 0 && !isWindowOpen() && !guideHelper::runs()) openAllianceInvitation(c);
  });
  onScene({MsgType::ELEVEN_SHOP}, openDiscountShop);
}

/// Who has helped, and with what.
void CityWindows::showHelpHint(const Value& c) {
  static constexpr TextId kinds[] = {"research"_text, "upgrade"_text, "build"_text, "heal"_text};
  // A missing ptype becomes -1 and fails the range check, which leaves the word empty. The order
  // of kinds must follow the numbers of ptype: 0 is research, 3 is heal.
  const int64_t kind = c["ptype"].toInt(-1);
  std::string what, where;
  if (kind >= 0 && kind < std::ssize(kinds)) what = kinds[kind];
  if (kind == HELP_UPGRADE || kind == HELP_BUILD) {
    if (const buildingObj* building = city().part<CityBuildings>().at(c["bid"].toInt()))
      where = building->getDef()["name"].toText();
  } else if (kind == HELP_HEAL) {
    where = "soldiersInSentence"_text;
  }
  showTip(formatText("helpedYou"_text, c["name"].toText(), what, where));
}

/// With the town centre the whole city may enter another age.
void CityWindows::checkEraChange() {
  // exchange stores the new age and yields the old one, so a second call for the same change stops
  // here.
  if (std::exchange(era_, getEra()) == getEra()) return;
  openNewEra(era_, own([this] { city().part<CityHud>().setTroopFlag(era_); }));
  city().part<CityBuildings>().each([](buildingObj& one) { one.updateIcon(); });
}
