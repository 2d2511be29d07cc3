#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/winMgr.h"
#include "hud/pushedOffer.h"

namespace {

/// The server's advice to a player who could be stronger: shortcuts to soldiers, and perhaps an offer.
class powerUpgradePush final : public View {
 public:
  using View::View;

 private:
  void init() override;
  /// To the first military building that has time for the option, else to what the barracks can do now.
  void lead(std::string_view option);
};

void powerUpgradePush::init() {
  onClick("btn_close", [this] { close(); });
  onClick("btn_upgrade", [this] { lead(BTN_UPGRADE); });
  onClick("btn_train", [this] { lead(BTN_TRAIN); });
}

void powerUpgradePush::lead(std::string_view option) {
  static constexpr std::string_view military[] = {BUILDING_TYPE_BARRACK, BUILDING_TYPE_RANGE,
                                                  BUILDING_TYPE_HORSE, BUILDING_TYPE_SIEGE,
                                                  BUILDING_TYPE_WONDER};
  close();
  if (pointHome() || !mainCity()) return;
  buildingObj *idle = nullptr, *barracks = nullptr;
  mainCity()->part<CityBuildings>().each([&](buildingObj& building) {
    if (!std::ranges::count(military, building.type())) return;
    if (building.type() == BUILDING_TYPE_BARRACK) barracks = &building;
    const bool isTop = building.record() && building.record()->getNextLevelDef().isNothing();
    if (!idle && building.getState() == BUILD_STATE_NORMAL && !(isTop && option == BTN_UPGRADE))
      idle = &building;
  });
  buildingObj* target = idle ? idle : barracks;
  if (!target) return;
  mainCity()->maplayer().focusNode(target->node(), target->own([target, idle, option] {
    idle ? target->handleOpt(option) : target->showOptMenu();
  }));
}

}  // namespace

void openPowerUpgrade(const Value& push) {
  winMgr::openOnce<powerUpgradePush>([&](powerUpgradePush& window) { showPushedOffer(window, push); });
}
