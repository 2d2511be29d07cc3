/*
 * Shows the push window and leads from it into the city or to the offer. The push arrives through
 * setPushData, which keeps a copy and turns its countdown into a deadline. The upgrade and train
 * buttons share lead(), which closes the window and then picks a building; the gift button sends
 * the kept push on to the window for offers.
 */
#include "activity/activity.h"
#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/blocks/ItemCell.h"
#include "common/winMgr.h"
#include "task/task.h"

namespace {

/// The server's advice to a player who could be stronger: shortcuts to soldiers, and perhaps an offer.
class powerUpgradePush final : public View {
 public:
  using View::View;
  void setPushData(const Value& push);

 private:
  void init() override;
  void openGift();
  /// To the first military building that has time for the option, else to what the barracks can do now.
  void lead(std::string_view option);

  // Kept because openGift passes the whole push on, long after setPushData has returned.
  Value push_;
  Deadline offerEnds_;
};

void powerUpgradePush::init() {
  onClick("btn_close", [this] { close(); });
  onClick("btn_upgrade", [this] { lead(BTN_UPGRADE); });
  onClick("btn_train", [this] { lead(BTN_TRAIN); });
  onClick("btn_gift", [this] { openGift(); });
}

void powerUpgradePush::setPushData(const Value& push) {
  // A copy of its own, since openGift later writes into it.
  push_ = push.copy();
  offerEnds_ = Deadline(push["countdown"]);
  const Value& offer = push["lpd"];
  if (!offer) return widget("panel_gift").remove();  // what is above takes its place
  viewOn<ItemCell>(widget("panel_gift"),
                   ItemCell::Widgets{.icon = "image_icon_gift", .frame = "image_frame_gift", .count = ""})
      .setItem(offer["itemId"].toInt(), 1);
}

void powerUpgradePush::openGift() {
  // The time that is left replaces the countdown as it came, so the offer does not start over: of
  // 600, with 100 gone by, 500 are passed on.
  push_.set("countdown", offerEnds_.left());
  openPushedGifts(Value::list({push_}));
  close();
}

void powerUpgradePush::lead(std::string_view option) {
  static constexpr std::string_view military[] = {BUILDING_TYPE_BARRACK, BUILDING_TYPE_RANGE,
                                                  BUILDING_TYPE_HORSE, BUILDING_TYPE_SIEGE,
                                                  BUILDING_TYPE_WONDER};
  // The window closes first, so nothing below may use its members.
  close();
  if (!mainCity() || mainCity()->isHidden()) {
    if (Node* home = engine().scene().find("homeBtn")) guideHelper::pointAt(*home);
    return;
  }
  buildingObj *idle = nullptr, *barracks = nullptr;
  mainCity()->part<CityBuildings>().each([&](buildingObj& building) {
    if (!std::ranges::count(military, building.type())) return;
    if (building.type() == BUILDING_TYPE_BARRACK) barracks = &building;
    // A building without a record does not count as being at its top level.
    const bool isTop = building.record() && building.record()->getNextLevelDef().isNothing();
    // The first match stays. A building at its top level is passed over for an upgrade only; it
    // can still be chosen for training.
    if (!idle && building.getState() == BUILD_STATE_NORMAL && !(isTop && option == BTN_UPGRADE))
      idle = &building;
  });
  // With every military building busy or ruled out, the barracks stand in and show their menu
  // instead of running the option. Without barracks nothing happens.
  buildingObj* target = idle ? idle : barracks;
  if (!target) return;
  mainCity()->maplayer().focusNode(target->node(), target->own([target, idle, option] {
    idle ? target->handleOpt(option) : target->showOptMenu();
  }));
}

}  // namespace

void openPowerUpgrade(const Value& push) {
  winMgr::openOnce<powerUpgradePush>([&](powerUpgradePush& window) { window.setPushData(push); });
}
