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
  void showGuards();

 private:
  void init() override;
  void showTotal();
  static void fillBonus(Row& row, const Value& bonus);

  static bool onPatrol() { return soldierState().guard_patrol_status == 1; }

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
  onClick("Button_Setting", [this] { onPatrol() ? showTip("guardsAreOnPatrol"_text) : openGuardChoice(); });
  onClick("Button_Tech", [this] {
    RedPoint::set(widget("Button_Tech"), false);
    openGuardTechs();
  });
  onClick("Button_Patrol", openGuardPatrol);
  onClick("Button_Help", [] { winMgr::openOnce<defSoldierHelp>(); });
  onMessage(MsgType::MSG_GUARD_ARMY_INIT, [this] { showGuards(); });
  onMessage(MsgType::MSG_GUARD_STATUS_CHANGE, [this] { guards_.reload(); });
  onMessage(MsgType::ROLE_BUFF_UPDATE, [this] { showTotal(); });
}

void defSoldierLayer::showGuards() {
  const Value& known = soldierState().guards;
  bonuses_.setRecords(known["list"].toVector());
  std::vector<soldierNumData> guards;
  for (const Value& pair : known["army"].items()) guards.emplace_back(pair[0].toInt(), pair[1].toInt());
  guards_.setRecords(std::move(guards));
  showTotal();
  RedPoint::set(widget("Button_Tech"), known["red"].toBool());
}

void defSoldierLayer::showTotal() {
  double total = 0;
  for (const soldierNumData& soldiers : guards_.records()) total += double(soldiers.num);
  setText("Text_Max",
          formatText("outOf"_text, me::formatThousands(total),
                     me::formatThousands(soldierState().guards["max"].toInt(user().maxTroopsNum))));
}

void defSoldierLayer::fillBonus(Row& row, const Value& bonus) {
  const Value& property = cfgStore().row(CfgType::LORD_INFO, bonus["name"]);
  const std::string name = property["name"].toText();
  row.self<Image>().setPicture(row.index % 2 ? "ui_ty_cell_bg.png" : "alliance_alpha_bg.png");
  row.setText("Text_itemName", bonus["type"].toInt() == 1 ? formatText("shareOfGuards"_text, name) : name);
  row.setText("Text_itemNum", propertyText(property, bonus["value"].toNumber()));
}

}  // namespace

void openGuards() {
  openOnReply<defSoldierLayer>(build::MSG_GUARD_ARMY_INIT(),
                               [](defSoldierLayer& window, const Value&) { window.showGuards(); });
}
