/*
 * Shows one stronghold with its values, its army and either a running countdown or the time of the
 * next upgrade. refresh looks up the tile's cell, then decides from the deadlines and the state
 * which buttons are visible and which of the two parts is drawn. Orders that need a question or
 * gems go through toSend, which sends them and closes the window. Messages about strongholds or
 * given-up land close it as well, while a new name is written in place.
 */
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/records/soldiers.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "world/lands/lands.h"
#include "world/lands/ownLand.h"
#include "world/world.h"

namespace {

using enum bastionData::State;

class strongHoldDetailView final : public View {
 public:
  using View::View;
  void setStronghold(int64_t id) {
    // The stronghold is looked up by its id each time, so the window follows a replaced record. If
    // it is no longer in bastionData, the window closes and refresh is not run, since refresh
    // reads hold_ without a check.
    shows([this, id] {
      hold_ = worldMapData().bastionData[id];
      hold_ ? refresh() : close();
    });
  }

 private:
  void init() override;
  void refresh();
  void showValues();
  void showCountdown(Deadline until);
  void showUpgrade();
  void hurry();
  void cancel();
  // Needs the cell to be known, marked as being given up, and its time not yet over. cell_ may be
  // null, and refresh must have set it before this is asked.
  bool isGivenUp() const { return cell_ && cell_->isGivingUp() && cell_->gtime.left() > 0; }
  int64_t price() const;

  using Soldiers = std::shared_ptr<const soldierNumData>;
  std::shared_ptr<const bastionData> hold_;
  std::shared_ptr<const mapCellData> cell_;
  // A null record stands for a free slot: it shows the empty picture and hides the parts that
  // would need a soldier's row.
  TableList<Soldiers> army_{*this, "Panel_army", "trainItem", [](Row& row, const Soldiers& soldiers) {
                              row.widget("item_empty").setVisible(!soldiers);
                              for (const char* part : {"item_icon", "Text_name", "num_bg"})
                                row.widget(part).setVisible(bool(soldiers));
                              if (!soldiers) return;
                              row.widget<Image>("item_icon").setPicture(cfgRowIcon(soldiers->getDef()));
                              row.setText("Text_name", soldiers->getDef()["name"].toText());
                              row.setText("item_num", me::formatThousands(soldiers->num));
                            }};
};

/// News of any stronghold closes the window, but not the question above it.
Owned<void()> toSend(const Message& order) {
  // The action holds only a copy of the order and finds the window by name, not through this, so
  // it does not depend on the window that started it.
  return ownerless([order] {
    sendCommand(order);
    winMgr::removeWindowByName("strongHoldDetailView");
  });
}

void strongHoldDetailView::init() {
  closeOn({"fixLayout", "close"});
  onClick("Button_update", [this] { openStrongholdCost(hold_->point, hold_); });
  onClick("Button_imm", [this] { hurry(); });
  onClick("Button_cancel", [this] { cancel(); });
  onClick("Button_remove", [this] {
    confirmThen(formatText("askGiveUpStronghold"_text, hold_->name),
                toSend(build::WORLD_MAP_DROP_POINT(hold_->point.x, hold_->point.y, {})));
  });
  onClick("Button_ChangeName", [this] {
    if (journey().isAway()) return showTip("noNewNamesOnCrossServer"_text);
    openStrongholdName(hold_->point);
  });
  onClick("Strong_Button", [] { openLands(); });

  using enum MsgType;
  // Only a change to stands or grows closes the window; news with another state leaves it open.
  onMessage(WORLD_STRONG_HOLD_UPDATE, [this](const Value& c) {
    if (const int64_t state = c["state"].toInt(); state == stands || state == grows) close();
  });
  onMessage({WORLD_MAP_DROP_POINT, WORLD_STRONG_HOLD_UPlEVEL, WORLD_STRONG_HOLD_SPEEDUP,
             WORLD_STRONG_HOLD_CANCELUP},
            [this] { close(); });
  // An answer without a name falls back to the present one. The record is renamed first, because
  // the label and later windows read the name from it.
  onMessage(BASTION_CHANGE_NAME, [this](const Value& c) {
    renameStronghold(hold_->id, c["name"].toText(hold_->name));
    setText("Stronghold_Name", hold_->name);
    showTip("strongholdRenamed"_text);
  });
}

void strongHoldDetailView::refresh() {
  // Must come first: isGivenUp reads cell_, and the choice of deadline and buttons below rests on
  // it.
  cell_ = getCellData(hold_->point);
  showValues();
  // Giving up goes before an upgrade, so if both are running the countdown shows the time until
  // the land is lost.
  const Deadline until = isGivenUp() ? cell_->gtime : hold_->strongHoldtime;
  const bool runs = until.left() > 0;
  // Cancelling is for a running countdown, hurrying for a running upgrade, and upgrading for a
  // stronghold at rest that has a next level. On another server the countdown is still shown, but
  // without its cancel button.
  widget("Node_Cancel").setVisible(runs);
  widget("Button_cancel").setVisible(!journey().isAway());
  widget("Button_imm").setVisible(runs && hold_->state == grows);
  widget("Button_update").setVisible(!runs && hold_->getDef()["nextlvid"].toInt() > 0);
  widget("Button_remove").setVisible(hold_->state == stands && !isGivenUp());
  runs ? showCountdown(until) : showUpgrade();
}

void strongHoldDetailView::showValues() {
  const Value& row = hold_->getDef();
  // Writes the present value and the most that this level allows, such as "1,200/5,000".
  const auto ofMost = [](int64_t now, const Value& most) {
    return fmt::format("{}/{}", me::formatThousands(now), me::formatThousands(most.toNumber()));
  };
  setText("Stronghold_Name", hold_->name);
  setText("currentLevel", std::to_string(hold_->strongHoldLv));
  setText("title_hp_num", ofMost(hold_->defense, row["defense"]));
  setText("title_strength_num", ofMost(hold_->getBastionSoldierNum(), row["num"]));
  setText("title_speed_num", fmt::format("+{}%", row["speed"].toInt()));
  setText("Strong_num", fmt::format("({}/{})", worldMapData().bastionData.size(), strongholdsAllowed()));

  constexpr size_t slots = 5;
  std::vector<Soldiers> army;
  for (const auto& [id, soldiers] : hold_->getArmyMap()) army.push_back(soldiers);
  // Filled up to five slots with null records: two kinds of soldiers give three empty slots. A
  // longer army is not cut.
  if (army.size() < slots) army.resize(slots);
  army_.setRecords(std::move(army));
}

/// Of the upgrade, though the land may be given up sooner.
int64_t strongHoldDetailView::price() const {
  // left() counts in milliseconds and the price wants seconds: 90000 becomes 90.
  const double seconds = double(hold_->strongHoldtime.left()) / 1000;
  return gemsFor({.time = seconds, .index = PRICE_BUILD_TIME, .tech = 0}, true);
}

void strongHoldDetailView::showCountdown(Deadline until) {
  const TextId text = hold_->state == grows ? "upgradeIs"_text : "givenUpIn"_text;
  // The price falls with the time left, so it is written again whenever the countdown asks for its
  // text.
  countDown(widget<Text>("Text_cancel"), until, {.text = own([this, text](double seconds) {
                                                   setText("Text_imm_diamond", me::formatThousands(price()));
                                                   return formatText(text, me::formatTimeLeft(seconds));
                                                 })});
}

void strongHoldDetailView::showUpgrade() {
  const Value& next = strongholdRow(hold_->getDef()["nextlvid"].toInt());
  const double bonus = user().propertyValue["BuildTime"].toNumber();
  // A bonus of 0.25 divides the time by 1.25, so 3600 seconds become 2880; it does not take a
  // quarter off.
  setText("Text_updateTime", me::formatTimeLeft(strongholdSeconds(next) / (1 + bonus)));
}

void strongHoldDetailView::hurry() {
  // Nothing is bought while the window for costs is open. The price is taken at the tap, not from
  // the label.
  if (winMgr::getWindow("buildTradeLayer")) return;
  spendGems(price(), toSend(build::WORLD_STRONG_HOLD_SPEEDUP(hold_->point.x, hold_->point.y)));
}

// One button serves both countdowns, with the same precedence as in refresh: land being given up
// is kept, otherwise the upgrade is stopped. If neither is going on any more, the tap does
// nothing.
void strongHoldDetailView::cancel() {
  const Tile tile = hold_->point;
  const bool isGivenUp = this->isGivenUp();
  if (!isGivenUp && hold_->state != grows) return;
  const Message order = isGivenUp ? build::WORLD_MAP_DROP_POINT_CANCEL(tile.x, tile.y)
                                  : build::WORLD_STRONG_HOLD_CANCELUP(tile.x, tile.y);
  confirmThen(formatText(isGivenUp ? "keepLandAfterAll"_text : "askStopUpgrade"_text), toSend(order));
}

}  // namespace

void openStronghold(std::shared_ptr<const bastionData> hold) {
  // Only the id is handed on; the window fetches the record itself, so a null must be stopped
  // here.
  if (hold)
    winMgr::openOnce<strongHoldDetailView>(
        [&](strongHoldDetailView& window) { window.setStronghold(hold->id); });
}
