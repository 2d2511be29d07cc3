/*
 * Lets the player edit a saved army: soldiers up to the march limit and, if wanted, one ship.
 * setTeamId() must follow the opening, as it loads the saved team into army_ and shipType_ and
 * registers what is drawn. The soldier list and the fill menu both work on army_, and refresh()
 * redraws the totals after either changes it. save() checks the choice and sends it to the server.
 */
#include "common/army/expedCell.h"
#include "common/army/fillModes.h"
#include "common/army/fleet.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/resources.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "world/march/march.h"

namespace {

/// The player puts an army together that marches later.
class ArmyFormationSettingView final : public View {
 public:
  using View::View;
  void setTeamId(int64_t teamId);

 private:
  void init() override;
  void refresh();
  void tapShip(const FleetShip& ship);
  void save();

  // A shipType_ of 0 means that no ship is chosen.
  int64_t teamId_ = 0, shipType_ = 0;
  ArmyChoice army_;
  SoldierList soldiers_{*this,
                        "layout_table_solider",
                        {.choice = army_,
                         .limit = [] { return user().maxTroopsNum; },
                         .changed = [this] { refresh(); },
                         .overLimit = [] { showTip("noMoreSoldiersCanGo"_text); }}};
  TableList<FleetShip> ships_{
      *this,
      "layout_table_ship",
      "layout_item_ship",
      [this](Row& row, const FleetShip& ship) { showShip(row, ship, ship.own && ship.type() == shipType_); },
      {.tap = [this](Row&, const FleetShip& ship) { tapShip(ship); }}};
  fillModeMenu& modes_ = viewOn<fillModeMenu>(widget("panel_team_setting"));
};

/// Those at home and those who are out.
ById<soldierNumData> allSoldiers() {
  // Numbers are added up by soldier id: 100 at home with 30 and 20 out gives 150. New records are
  // made for the sums, so those in soldierState() keep their own numbers.
  ById<soldierNumData> all;
  const auto add = [&all](const ById<soldierNumData>& soldiers) {
    for (const auto& [id, some] : soldiers)
      all.put(id, std::make_shared<soldierNumData>(id, some->num + (all[id] ? all[id]->num : 0)));
  };
  add(soldierState().soldierData);
  for (const auto& out : soldierState().soldierOut) add(out->army);
  return all;
}

void ArmyFormationSettingView::init() {
  closeOn({"btn_close", "btn_cancel"});
  onClick("btn_save", [this] { save(); });
  explain(*this, "btn_text_tip", "savedArmiesExplained"_text);
  onClick("btn_solider_add", openArmyBuffs);
  onClick("img_team_setting", [this] {
    modes_.choose(0, own([this](int64_t mode) {
                    widget<Image>("img_team_icon").setPicture(fillModePicture(mode));
                    setText("text_type", fillModeName(mode));
                    // This changes army_ without going through the list, so the list and the
                    // totals have to be redrawn here.
                    army_.fill(mode, user().maxTroopsNum, true);
                    soldiers_.show(true);
                    refresh();
                  }));
  });
  widget<Image>("img_team_icon").setPicture(fillModePicture(FILL_COSTLY));
}

void ArmyFormationSettingView::setTeamId(int64_t teamId) {
  teamId_ = teamId;
  // The choice must know the soldiers before the saved numbers are filled in. A team that was
  // never saved starts without soldiers and without a ship.
  army_ = ArmyChoice(allSoldiers());
  setText("text_titile", formatText("savedArmyNumber"_text, teamId));
  const auto team = soldierState().armyTeamData[teamId];
  shipType_ = team ? team->shipType : 0;
  army_.fillFrom(team ? team->army : std::map<int64_t, int64_t>(), user().maxTroopsNum);
  shows([this] {
    army_.update(allSoldiers());
    soldiers_.show(true);
    auto ships = fleet();
    // The highest ship type comes first.
    std::ranges::sort(ships, std::greater(), &FleetShip::type);
    ships_.setRecords(std::move(ships));
    refresh();
  });
}

void ArmyFormationSettingView::refresh() {
  showSoldierLimit(*this, army_);
  setText("text_carry", me::formatThousands(army_.carry()));
}

void ArmyFormationSettingView::tapShip(const FleetShip& ship) {
  if (!ship.own) return showTip("dontHaveShipYet"_text);
  // A second tap on the chosen ship takes it away: with 3 chosen, tapping 3 gives 0 and tapping 2
  // gives 2. The rows compare themselves with shipType_ as they are drawn, hence the reload.
  shipType_ = shipType_ == ship.type() ? 0 : ship.type();
  ships_.reload();
}

void ArmyFormationSettingView::save() {
  // An empty army is refused, and so is one above the limit; exactly the limit passes.
  if (army_.total() == 0) return showTip("chooseSoldiersFirst"_text);
  if (army_.total() > user().maxTroopsNum) return showTip("moreThanCanMarch"_text);
  request(build::MSG_SAVE_ARMY_TEAM(
              Value::table({{"id", teamId_}, {"shipType", shipType_}, {"army", army_.toValue()}})),
          [](const Value&) { showTip("saved"_text); }, {.button = widget("btn_save")});
}

}  // namespace

void openArmyFormation(int64_t teamId) {
  winMgr::openOnce<ArmyFormationSettingView>(
      [teamId](ArmyFormationSettingView& window) { window.setTeamId(teamId); });
}

std::string armyTeamIcon(int64_t kind) {
  // Kinds outside 1 to 4 take the first entry: 2 gives "biandui_qi.png", while 0 and 7 give
  // "biandui_4.png".
  constexpr const char* kinds[] = {"4", "bu", "qi", "gong", "che"};
  return std::string("biandui_") + kinds[kind >= 1 && kind <= 4 ? kind : 0] + ".png";
}
