/*
 * Shows the player's soldiers in two lists, those at home and those outside, with totals above
 * them and a panel for the saved armies. An update of the window runs refresh, which rebuilds the
 * numbers and both lists from the soldier state. The lists are made of groups: atHome and outside
 * gather them, fill draws a group as a row, and fillCard draws its soldiers in a table within that
 * row. The panel of saved armies is apart from this and is filled each time it is opened.
 */
#include <fmt/format.h>

#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/buildings.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/ArmyChoice.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"
#include "tables/gameConstants.h"
#include "troops/soldierCard.h"
#include "troops/troops.h"
#include "troops/windows.h"
#include "world/world.h"

namespace {

/// What the player has under arms: at home by their arm, with the guards, and outside by armies and
/// strongholds.
class armyView final : public View {
 public:
  using View::View;

 private:
  /// Soldiers who stand together.
  struct Group {
    // The kind decides what a row offers: only armies show wounded and a position, and only
    // soldiers at home can be dismissed.
    enum Kind { home, guards, army, garrison } kind;
    std::string title;
    std::vector<std::shared_ptr<const soldierNumData>> soldiers;
    Tile at = {};  // of those outside

    int64_t count(bool wounded = false) const {
      int64_t sum = 0;
      // Fit and wounded soldiers stand in the same list and are told apart by idisable. With 100
      // fit and 20 wounded, count() gives 100 and count(true) gives 20.
      for (const auto& some : soldiers) sum += some->idisable == wounded ? some->num : 0;
      return sum;
    }
  };

  void init() override;
  void refresh();
  void showNumbers();
  void fill(Row& row, const Group& group);
  void fillCard(Row& card, const std::shared_ptr<const soldierNumData>& soldiers, Group::Kind kind);
  static std::vector<Group> atHome();
  static std::vector<Group> outside();

  void showTeams();

  TableList<Group> home_{*this, "ScrollView_cell_1", "armyCell",
                         [this](Row&row, const Group&group) { fill(row, group); }},
      outside_{*this,
               "ScrollView_cell_2",
               "armyCell",
               [this](Row&row, const Group&group) { fill(row, group); },
               {.empty = "noArmyIsOutside"_text}};
  // Nothing is left to do on a change of tab, as refresh fills both lists whichever is in view.
  TabBar tabs_{*this, {"cbox1", "cbox2"}, [](int) {}, {.pages = {"ScrollView_cell_1", "ScrollView_cell_2"}}};
};

void armyView::init() {
  closeOn({"close"});
  onClick("Button_add", openWaysToImprove);
  widget("panel_team").setVisible(false);
  onClick("panel_team", [this] { widget("panel_team").setVisible(false); });
  onClick("btn_select_team", [this] { showTeams(); });
  tabs_.select(0);
  // The answer needs no handler of its own here, because refresh reads the numbers from the
  // soldier state.
  shows(build::CITY_ARMY_INFO());
  shows([this] { refresh(); });
}

void armyView::refresh() {
  showNumbers();
  home_.setRecords(atHome());
  outside_.setRecords(outside());
}

void armyView::showNumbers() {
  const CityArmyInfo& army = *soldierState().cityArmyInfo;
  const auto show = [this](std::string_view text, int64_t number) {
    setText(text, me::formatThousands(number));
  };
  // The server counts only when it is asked; soldiers come and go meanwhile.
  const int64_t home = countArmySoldiers();
  show("Text_soldierNum", home);
  show("Text_soldierNum_out", army.outArmyNum);
  show("Text_soldierNum_total", home + army.outArmyNum);
  // toops is subtracted from the total, so with 5 in total and 2 in toops the text is "3/5".
  setText("Text_armyNum", fmt::format("{}/{}", army.totalToops - army.toops, army.totalToops));

  const bool hasHospital = hasBuildingLevel(BUILDING_TYPE_ABBEY, 0);
  if (hasHospital)
    show("Text_revertNum", army.desableSoliderNum);
  else
    setText("Text_revertNum", "noHospital"_text);
  show("Text_revertNum_out", army.outDisableNum);
  const std::string wounded = me::formatThousands(army.desableSoliderNum + army.outDisableNum);
  // The capacity is added only if there is a hospital: 30 wounded at home and 20 outside give
  // "50/200" with room for 200, and just "50" without a hospital.
  setText("Text_revertNum_total",
          hasHospital ? wounded + "/" + me::formatThousands(army.totalDesableSoliderNum) : wounded);
}

// ---------------------------------------------------------------- who is where

std::vector<armyView::Group> armyView::atHome() {
  // Inserting at the front turns the order around: entries met as 1, 2, 3 come out as 3, 2, 1. The
  // strongest are first only as long as the stored order runs from weak to strong.
  const auto strongestFirst = [](const ById<soldierNumData>& soldiers) {
    std::vector<std::shared_ptr<const soldierNumData>> list;
    for (const auto& [id, some] : soldiers) list.insert(list.begin(), some);
    return list;
  };
  std::vector<Group> groups;
  for (const auto& [type, soldiers] : getSoldiersByBigType())
    groups.push_back({Group::home, soldierBigTypeNames(type), strongestFirst(soldiers)});
  // The guards come after all the arms, and their row is there even when there are none.
  groups.push_back({Group::guards, "guards"_text, strongestFirst(soldierState().guardSoldier)});
  return groups;
}

std::vector<armyView::Group> armyView::outside() {
  std::vector<Group> groups;
  for (const auto& out : soldierState().soldierOut) {
    // An index of 0 marks a stronghold, which goes by its name; any other index is an army and
    // becomes the number in its title.
    Group group{out->index ? Group::army : Group::garrison,
                out->index ? formatText("troopsNumber"_text, out->index) : out->name,
                {},
                {int(out->x), int(out->y)}};
    for (const auto& [id, some] : out->army) group.soldiers.push_back(some);
    // The wounded join the same list as the fit, since count separates them again. Entries without
    // soldiers are left out so that they get no empty card.
    for (const auto& [id, some] : out->disable)
      if (some->num > 0) group.soldiers.push_back(some);
    groups.push_back(std::move(group));
  }
  return groups;
}

// Every part is set for each kind of group, also what gets hidden, because a row may have shown
// another group before.
void armyView::fill(Row& row, const Group& group) {
  const bool isArmy = group.kind == Group::army;
  row.setText("Text_soldier", group.title);
  row.setText("Text_soldier_num", me::formatThousands(group.count()));
  row.widget("wounded").setVisible(isArmy);
  row.setText("Text_soldier_disable", me::formatThousands(group.count(true)));
  row.widget("Text_soldier_tag").setVisible(isArmy);
  row.setText("Text_soldier_tag", fmt::format("({},{})", group.at.x, group.at.y));
  row.onClick("Text_soldier_tag", [at = group.at] { jumpToWorldPos(at); });
  // The kind is captured by value, as group is only a reference and a card may be filled after
  // this call has ended.
  TableList(row, "Panel_table", "soldierItem", group.soldiers,
            [this, kind = group.kind](Row& card, const std::shared_ptr<const soldierNumData>& soldiers) {
              fillCard(card, soldiers, kind);
            });
}

void armyView::fillCard(Row& card, const std::shared_ptr<const soldierNumData>& soldiers, Group::Kind kind) {
  constexpr int64_t dismissing = 7;  // level of the town centre that allows it
  showSoldierCard(card, *soldiers);
  card.widget("Image_disable").setVisible(soldiers->idisable);
  // The handler is set on each card, and the visibility decides who can use it: guards and
  // soldiers outside have no button, nor does a town below level 7.
  card.onClick("qiansanBtn", [soldier = soldiers->defId] { openDissolve(soldier); })
      .setVisible(kind == Group::home && getCenterLevel() >= dismissing);
}

// ---------------------------------------------------------------- saved armies

void armyView::showTeams() {
  constexpr TextId names[] = {"firstTeam"_text, "secondTeam"_text, "thirdTeam"_text, "fourthTeam"_text};
  // One VIP level for each team, in order. With a text such as "0,0,5", team 3 opens at VIP 5 and
  // is locked at 4, while teams 1 and 2 are open because of the 0, and team 4 because it has no
  // entry.
  const auto levels = me::splitStr(cfgStore().constant(VIP_FOR_TEAMS).text(), ',');
  widget("panel_team").setVisible(true);
  for (int64_t team = 1; team <= 4; team++) {
    Node& slot = widget(fmt::format("node_{}", team));
    // Teams count from 1, but the levels and names from 0.
    const auto at = size_t(team - 1);
    const int64_t gate = at < levels.size() ? Value(levels[at]).toInt() : 0;
    const bool locked = gate > 0 && user().vip < gate;
    // A team that was never saved has no record and gets the picture for type 0.
    const auto saved = soldierState().armyTeamData[team];
    widgetBelow<Image>(slot, "img_icon").setPicture(armyTeamIcon(saved ? saved->maxArmyType : 0));
    auto& name = widgetBelow<Text>(slot, "text_name");
    name.setText(locked ? formatPercent("fromVipLevel"_text, gate) : names[at]);
    name.setColor(locked ? Color::hex("ff6b5e") : COLOR_WHITE);
    slot.setTouchable(true);
    // The lock is the one found when the panel was filled, so a VIP level gained since then counts
    // from the next opening on.
    slot.onClick(own([this, team, gate, locked] {
      if (locked) return showTip(formatPercent("teamOpensAtVip"_text, gate));
      // The panel is closed first, so that it is not still open when the player comes back from
      // the formation.
      widget("panel_team").setVisible(false);
      openArmyFormation(team);
    }));
  }
}

}  // namespace

void openArmy() { winMgr::openOnce<armyView>(); }
