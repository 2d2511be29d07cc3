#include "world/march/warships.h"

#include "common/MessageBox.h"
#include "common/icons.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "common/userSettings.h"
#include "engine/ui/CheckBox.h"
#include "model/UserDataModel.h"
#include "model/records/runes.h"
#include "model/text.h"
#include "protocol/build.h"

enum : int64_t { IN_REPAIR = 1, GUARDING = 2, READY = 3, AT_SEA = 4 };  // `status` of a ship

bool FleetShip::isReady() const { return own && own->status == READY; }
bool FleetShip::canSail() const { return isReady() || (own && own->status == GUARDING); }

std::string_view FleetShip::statusText() const {
  if (!own) return "tid29008";
  switch (own->status) {
    case IN_REPAIR:
      return "tid90955";
    case GUARDING:
      return "tid91880";
    case AT_SEA:
      return "tid91788";
  }
  return "tid91489";
}

std::string FleetShip::picture() const { return warshipPicture((own ? own->baseShipCfg : row)["icon"]); }

std::vector<FleetShip> fleet() {
  std::vector<FleetShip> ships;
  for (const Value& row : cfgStore()[CfgType::SHIP_DATA].items())
    if (std::ranges::find(ships, row["type"].toInt(), &FleetShip::type) == ships.end())
      ships.push_back({row, user().warshipData[row["type"].toInt()]});
  std::ranges::stable_sort(ships, {}, [](const FleetShip& ship) {
    return ship.canSail() ? 0 : ship.own ? 1 : 2;
  });
  return ships;
}

void refillAmmunition(int64_t shipType) {
  request(build::MSG_SHIP_BL(shipType), [](const Value& c) {
    if (c["needNum"].toInt() <= 0) return showTip(formatText("tid91775"));
    const std::string price = me::formatThousands(c["needNum"].toNumber());
    const Value& item = cfgStore().row(CfgType::ETC, c["sourceId"])["name"];
    me::showConfirm(formatText("tid91774", price, item), [type = c["type"], num = c["addEndure"]](bool ok) {
      if (ok) gameConn.send(build::MSG_WARSHIP_FILL_FIRE(type, num, true));
    });
  });
}

namespace {

class warship_hint final : public View {
 public:
  using View::View;
  void setCallback(Callback<void()> action) { action_ = std::move(action); }

 private:
  void init() override {
    CheckBox& silent = widget<CheckBox>("checkBox");
    onClick("Text_2", [&silent] { silent.setChecked(!silent.checked()); });
    for (const char* name : {"fixLayout", "btn_cancel"})
      onClick(name, [this] { me::closePopup(node(), "msgBox"); });
    onClick("btn_ok", [this, &silent] {
      getUserSettings().setWarshipHint(silent.checked());
      me::closePopup(node(), "msgBox");
      action_();
    });
  }

  Callback<void()> action_;
};

}  // namespace

void confirmShipLeaves(Callback<void()> action) {
  if (getUserSettings().getWarshipHint() != 0) return action();
  auto box = makeView<warship_hint>();
  box->setCallback(std::move(action));
  me::showPopup(std::move(box), "msgBox");
}
