#include "city/city.h"
#include "common/me.h"
#include "hud/pushedOffer.h"
#include "model/records/buildings.h"
#include "troops/troops.h"

namespace {

/// The server reminds the player of his wounded, and perhaps has an offer for him.
class curePush final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_close"});
    onClick("btn_upgrade", [this] { lead([] { openBuildingUpgrade(BUILDING_TYPE_ABBEY); }); });
    onClick("btn_cure", [this] { lead([] { focusBuildingOfType(BUILDING_TYPE_ABBEY, openHospital); }); });
  }
  void lead(void (*toHospital)()) {
    close();
    if (!pointHome() && hasBuildingLevel(BUILDING_TYPE_ABBEY, 0)) toHospital();
  }
};

}  // namespace

void openWoundedHint(const Value& push) {
  auto window = makeView<curePush>();
  showPushedOffer(*window, push);
  me::showPopup(std::move(window));
}
