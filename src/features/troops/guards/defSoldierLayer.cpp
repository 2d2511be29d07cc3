/*
 * Shows who guards the city, how many of the possible number they are, and the bonuses they give,
 * with buttons to the assignment, the technologies, the patrol and a help page. What is shown
 * comes from soldierState(), which refresh reads afresh and hands to the two lists. While the
 * guards are on patrol their cards are grey and the assignment stays shut.
 */
#include "common/blocks/RedPoint.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/properties.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "troops/guards/guards.h"
#include "troops/soldierCard.h"
#include "troops/troops.h"

namespace {

/// What guards are good for.
class defSoldierHelp final : public View {
 public:
  using View::View;

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

/// The soldiers who guard the city, and what that gives.
class defSoldierLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  static void fillBonus(Row& row, const Value& bonus);

  static bool onPatrol() { return soldierState().guard_patrol_status == 1; }

  // Lasts as long as the window: after a look at the technologies the red point stays away, even
  // if the state still says "red", until the window is opened anew.
  bool hasSeenTechs_ = false;
  GridList<soldierNumData> guards_{*this,
                                   "list",
                                   "soldierItem",
                                   [](Row& card, const soldierNumData& soldiers) {
                                     showSoldierCard(card, soldiers);
                                     card.widget("item_icon").setGrey(onPatrol());
                                   },
                                   {.empty = "nobodyGuardsTheCity"_text}};
  TableList<Value> bonuses_{*this, "ListView_cells", "bonus", fillBonus, {.empty = "noGuardBonusYet"_text}};
};

void defSoldierLayer::init() {
  closeOn({"close"});
  // The assignment opens only when nobody is on patrol; otherwise a tip says why not.
  onClick("Button_Setting", [] { onPatrol() ? showTip("guardsAreOnPatrol"_text) : assignGuards(); });
  onClick("Button_Tech", [this] {
    hasSeenTechs_ = true;
    openGuardTechs();
  });
  onClick("Button_Patrol", openGuardPatrol);
  onClick("Button_Help", [] { winMgr::openOnce<defSoldierHelp>(); });
  RedPoint(*this, "Button_Tech", [this] { return soldierState().guards["red"].toBool() && !hasSeenTechs_; });
  shows(build::MSG_GUARD_ARMY_INIT());
  shows([this] { refresh(); });
}

void defSoldierLayer::refresh() {
  const Value& known = soldierState().guards;
  bonuses_.setRecords(known["list"].toVector());
  std::vector<soldierNumData> guards;
  // An entry of "army" is a pair of soldier id and number.
  for (const Value& pair : known["army"].items()) guards.emplace_back(pair[0].toInt(), pair[1].toInt());
  // Added up before the records are moved into the list, as guards is not to be read after that.
  double total = 0;
  for (const soldierNumData& soldiers : guards) total += double(soldiers.num);
  guards_.setRecords(std::move(guards));
  // The limit falls back to user().maxTroopsNum when "max" is missing, as in the assignment
  // window.
  setText("Text_Max", formatText("outOf"_text, me::formatThousands(total),
                                 me::formatThousands(known["max"].toInt(user().maxTroopsNum))));
}

void defSoldierLayer::fillBonus(Row& row, const Value& bonus) {
  // The bonus names its property; the row found by that name supplies both the caption and the way
  // the value is written.
  const Value& property = cfgStore().row(CfgType::LORD_INFO, bonus["name"]);
  const std::string name = property["name"].toText();
  row.self<Image>().setPicture(row.index % 2 ? "ui_ty_cell_bg.png" : "alliance_alpha_bg.png");
  // Type 1 puts the name into the wording for a share of the guards; other types show the bare
  // name.
  row.setText("Text_itemName", bonus["type"].toInt() == 1 ? formatText("shareOfGuards"_text, name) : name);
  row.setText("Text_itemNum", propertyText(property, bonus["value"].toNumber()));
}

}  // namespace

void openGuards() { winMgr::openOnce<defSoldierLayer>(); }
