/*
 * Shows the armies that allies have in the player's city, and in a second window who has helped
 * before. Both draw from the shared rally state: a refresh replaces the records, and the tables
 * build their rows from them. In the main view a tap unfolds an army, and a button sends it home
 * through the server. That view is laid over a page that already exists, while the history opens
 * as a window and asks for its own data.
 */
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/notices/noticeTexts.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/rallies.h"
#include "model/state/rallies.h"
#include "protocol/build.h"
#include "rules/march/rallyTexts.h"
#include "world/rally/pages.h"
#include "world/rally/rallyArmies.h"

namespace {

using Army = std::shared_ptr<const rallyArmyData>;

/// Who has helped the player's city.
class RepatriateRecord final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    shows(build::ROLE_DEFENS_HISTORY());
    shows([this] { helpers_.setRecords(rallyState().defensHistoryList); });
  }

  TableList<std::shared_ptr<const defensHistoryData>> helpers_{
      *this,
      "Panel_table",
      "relief_cell",
      [](Row& row, const auto& help) {
        // Even rows, 0, 2, 4 and so on, show the mask, which makes the list striped.
        row.widget("img_mask").setVisible(row.index % 2 == 0);
        row.setText("relief_name", help->name);
        row.setText("relief_army_num", me::formatThousands(help->num));
        row.setText("relief_time", timeAgoText(help->time.toNumber()));
      },
      {.empty = "nobodyYet"_text}};
};

/// Armies of allies in the player's city.
class convergeRelief final : public View {
 public:
  using View::View;

 private:
  static constexpr ArmyRow armyRow{
      .arrow = "Button_army_info", .columns = 3, .folded = {1176, 120}, .below = 80};

  void init() override;
  void refresh();
  void show(Row& row, const rallyArmyData& army);

  // Zero means that every row is folded.
  int64_t unfolded_ = 0;  // an army
  TableList<Army> armies_{*this,
                          "Node_5",
                          "con_relief_cell",
                          [this](Row& row, const Army& army) { show(row, *army); },
                          {.tap =
                               [this](Row&, const Army& army) {
                                 // A second tap on the same army folds it, and a tap on another
                                 // opens that one instead. The reload is needed because the
                                 // heights of the rows follow from this id.
                                 unfolded_ = unfolded_ == army->armyId ? 0 : army->armyId;
                                 armies_.reload();
                               },
                           .size = [this](const Army& army) -> Size {
                             return army->armyId == unfolded_ ? armyRow.unfolded(*army) : Size{};
                           }}};
};

void convergeRelief::init() {
  onClick("Button_help_recold", [] { winMgr::openOnce<RepatriateRecord>(); });
  shows([this] { refresh(); });
}

void convergeRelief::refresh() {
  // The soldiers' total decides what is seen: at zero the hint takes the place of the number, and
  // the list stays empty even if the state still holds armies.
  const int64_t now = rallyState().CityteamArmysoliderNum;
  widget("converge_hint").setVisible(now <= 0);
  widget("relief_army_num").setVisible(now > 0);
  setText("relief_army_num", formatText("reinforcementsOfMost"_text, me::formatThousands(now),
                                        me::formatThousands(rallyState().CityteamArmyMaxSoliderNum)));
  std::vector<Army> armies;
  if (now > 0)
    for (const auto& [id, army] : rallyState().teamCityArmyInfoData) armies.push_back(army);
  // unfolded_ is kept over a refresh, so an army that is still there stays open.
  armies_.setRecords(std::move(armies));
}

void convergeRelief::show(Row& row, const rallyArmyData& army) {
  row.setText("relief_name", army.name);
  row.setText("relief_army_num", formatText("soldiersAre"_text, me::formatThousands(soldiersIn(army))));
  row.setText("relief_fighting", formatText("powerIs"_text, me::formatThousands(army.fightPower)));
  // The icon is the one for a rally on a city, chosen by the ally's city; there is no boss, hence
  // the 0.
  row.widget<Image>("relief_city_icon").setPicture(rallyTargetIcon(RALLY_ON_CITY, army.city.toInt(), 0));
  showArrival(row.widget<Text>("relief_time"), army.counttime);

  armyRow.show(row, army, army.armyId == unfolded_);
  // The army's id is fixed when the row is drawn, but the team's id is read at the tap and so is
  // the current one.
  row.onClick("Button_repatriate", [id = army.armyId] {
    sendCommand(build::WORLD_TEAM_REJECT_ARMY(rallyState().CityteamArmyteamId, id));
  });
}

}  // namespace

// The view is put on the caller's node, so no window is opened here.
void showReinforcements(Node& page) { viewOn<convergeRelief>(page); }
