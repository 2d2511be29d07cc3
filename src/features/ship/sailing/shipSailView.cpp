/*
 * Lists the voyages and offers what each allows at its stage: dispatch a ship, speed it up, call
 * it back or claim the reward. shipSailView requests the voyages, fills its table from
 * runeState().shipSailData and hands each record to a shipSailCell. The cell shares that record
 * with the state and compares its status on a timer, so it redraws itself when the stage changes.
 * Dispatching goes on in the window that openDispatch opens.
 */
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/Ways.h"
#include "common/blocks/TableList.h"
#include "common/blocks/descTips.h"
#include "common/blocks/itemTips.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/runes.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"
#include "ship/sailing/shipDispatchView.h"
#include "ship/ship.h"

namespace {

using Voyage = std::shared_ptr<const shipTaskData>;

/// A voyage: what it brings, and what can be done at its stage.
class shipSailCell final : public View {
 public:
  using View::View;
  void setTaskData(const Voyage& voyage);

 private:
  void init() override {
    // While the status is the one drawn last, only the time and the price are renewed; a different
    // status redraws the whole cell. voyage_ starts out null, so setTaskData has to come before
    // the first tick.
    every(1, [this](double, bool) { voyage_->taskStatus == shown_ ? updateLeftTime() : refreshCell(); });
  }
  void refreshCell();
  void updateLeftTime();
  void showRewards(const Value& pairs);
  void dispatch();

  Voyage voyage_;
  int64_t shown_ = 0;  // the stage
};

// May be called again with another voyage: the handlers are set anew with its id, and btn_dispatch
// reads voyage_ at the tap, so the buttons belong to the voyage given last.
void shipSailCell::setTaskData(const Voyage& voyage) {
  voyage_ = voyage;
  const int64_t id = voyage->taskId;
  onClick("btn_speed", [id] {
    // The answer awaited is the general update message, the same one that shipSailView listens to
    // for its notices.
    request(build::MSG_SHIP_EXPEDITION_SPEED(id), {}, {.answer = MsgType::MSG_SHIP_EXPEDITION_UPDATE});
  });
  onClick("btn_return", [id] {
    confirmThenSend("askCallShipBack"_text, build::MSG_SHIP_EXPEDITION_CANCEL(id), "", {},
                    {.answer = MsgType::MSG_SHIP_EXPEDITION_UPDATE});
  });
  onClick("btn_dispatch", [this] { dispatch(); });
  onClick("btn_claim", [id] { request(build::NSG_SHIP_EXPEDITION_REWARD(id)); });
  refreshCell();
}

void shipSailCell::refreshCell() {
  const Value& row = cfgStore().row(CfgType::SHIP_EXPEDITION, voyage_->taskId);
  const Color quality = qualityColor(row["quality"].toInt());
  widget<Image>("image_task_icon").setPicture(warshipLineIcon(row["icon"]));
  setText("text_cell_name", row["name"].toText());
  widget("text_cell_name").setColor(quality);
  widget<Image>("image_ship_type").setPicture(warshipPicture(row["type"]));
  showRewards(parsePairs(row["reward"].text()));
  const Amount extra(row["extreward"]);
  widget<Image>("image_item").setPicture(itemIcon(extra.item));
  setText("text_item_num", "×" + me::formatThousands(extra.count));
  onClick("image_item", [extra] { showItemTip(extra.item, extra.count); });

  // Remembering the status that is drawn now keeps the timer from redrawing the cell until the
  // status changes again.
  const int64_t status = shown_ = voyage_->taskStatus;
  const bool isWaiting = status == shipTaskData::waiting, isSailing = status == shipTaskData::sailing,
             isFinished = status == shipTaskData::finished;
  for (const char* part : {"btn_dispatch", "need"}) widget(part).setVisible(isWaiting);
  for (const char* part : {"btn_speed", "btn_return", "price", "image_back"})
    widget(part).setVisible(isSailing);
  widget("btn_claim").setVisible(isFinished);
  // A status outside the three stages leaves text_task_over in place of the buttons and the time.
  widget("text_task_over").setVisible(!isWaiting && !isSailing && !isFinished);
  widget("text_sail_time").setVisible(isWaiting || isSailing || isFinished);
  widget("text_sail_time").setColor(isSailing ? COLOR_GOLD : isFinished ? COLOR_GREEN : COLOR_BEIGE);
  setText("text_gun_count", row["ammo"].toText());
  if (isWaiting)
    setText("text_sail_time", formatText("voyageTakes"_text, me::formatTimeLeft(row["time"].toNumber())));
  if (isFinished) setText("text_sail_time", "backInTheHarbour"_text);
  // From here on only a voyage at sea is concerned: it has a ship to picture and a time that runs
  // down.
  if (!isSailing) return;
  widget<Image>("image_back").setPicture(warshipPicture(voyage_->shipId));
  updateLeftTime();
}

void shipSailCell::updateLeftTime() {
  // The timer calls this at each stage. Without the test, the length of a waiting voyage or the
  // notice of a finished one would be overwritten by a countdown.
  if (voyage_->taskStatus != shipTaskData::sailing) return;
  // The time left is divided by 1000 before it is formatted, so 90000 is passed on as 90.
  setText("text_sail_time",
          formatText("backInTime"_text, me::formatTimeLeft(double(voyage_->leftTime.left()) / 1000)));
  setText("text_diamond", me::formatThousands(voyage_->tprice()));
}

/// Each with what the player's sailing bonus adds.
void shipSailCell::showRewards(const Value& pairs) {
  Node& place = widget("node_reward");
  // refreshCell runs again whenever the status changes, so the rewards drawn before have to go
  // first or they would pile up.
  place.removeChildren();
  const double bonus = user().propertyValue["HangHaiBonus"].toNumber();
  for (const Value& pair : pairs.items()) {
    const int64_t item = pair[0].toInt(), count = pair[1].toInt();
    View& reward = viewOn<View>(place.add(cloneOf("sail_reward")));
    reward.widget<Image>("icon").setPicture(itemIcon(item));
    reward.onClick("icon", [item, count] { showItemTip(item, count); });
    reward.setText("count", "×" + me::formatShortNumber(count));
    // The bonus is a fraction of the count: at 0.2, a reward of 500 gets an extra 100. Without a
    // bonus the text is emptied, and the tip shows the plain count in either case.
    reward.setText("bonus", bonus > 0 ? "+" + me::formatNumber(double(count) * bonus) : "");
  }
}

void shipSailCell::dispatch() {
  const auto isReady = [](const auto& entry) { return entry.second->status == shipData::ready; };
  // Ships are looked at before the number of voyages, so a player who lacks both is told about the
  // ships. Ammunition plays no part yet; the dispatch window tests it for the ship that is picked.
  if (std::ranges::none_of(runeState().warshipData, isReady)) return showTip("noShipReadyToSail"_text);
  const ShipSailData& sailing = *runeState().shipSailData;
  // taskTm counts up to taskMax: at 4 of 5 one more voyage can start, at 5 of 5 none.
  if (sailing.taskMax <= sailing.taskTm) return showTip("noMoreVoyagesToday"_text);
  openDispatch(voyage_->taskId);
}

// ---------------------------------------------------------------- all voyages

/// What the player's ships can sail for.
class shipSailView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  static void tellOf(const Value& change);

  TableList<Voyage> voyages_{
      *this,
      "node_sail_table",
      "sailCell",
      [](Row& row, const Voyage& voyage) { viewOn<shipSailCell>(row.node()).setTaskData(voyage); },
      {.empty = "noVoyages"_text}};
};

void shipSailView::init() {
  closeOn({"close", "fixLayout"});
  explain(*this, "btn_help", "voyagesExplained"_text);
  // The awaited answer is the INIT message, the same type that the window requests when it opens,
  // since a refresh brings a new list and not a change to one voyage.
  onClick("btn_refresh", [] {
    request(build::MSG_SHIP_EXPEDITION_REFRESH(), {}, {.answer = MsgType::MSG_SHIP_EXPEDITION_INIT});
  });
  onMessage(MsgType::MSG_SHIP_EXPEDITION_UPDATE, tellOf);
  shows(build::MSG_SHIP_EXPEDITION_INIT());
  shows([this] { refresh(); });
}

void shipSailView::refresh() {
  const ShipSailData& sailing = *runeState().shipSailData;
  constexpr int64_t refreshPrice = 100;
  // A taskFs of zero or less makes the refresh free. The price is only displayed; the request
  // carries no amount.
  const bool isFree = sailing.taskFs.toInt() <= 0;
  setText("text_diamond", isFree ? "free"_text : std::to_string(refreshPrice));
  // Shows what is left, not what is used: with taskMax 10 and taskTm 3 it reads 7/10.
  setText("text_sail_count", fmt::format("{}/{}", sailing.taskMax - sailing.taskTm, sailing.taskMax));
  std::vector<Voyage> voyages;
  // Copies the shared pointers, not the voyages, so the cells look at the same records as the
  // state.
  for (const auto& [id, voyage] : sailing.taskData) voyages.push_back(voyage);
  voyages_.setRecords(std::move(voyages));
}

// Speaks only of a voyage that was at sea before the change. If it waits again, the ship came back
// with nothing; if it is finished, the effect for success plays. Other changes, such as a ship
// that has just set out, pass silently.
void shipSailView::tellOf(const Value& change) {
  const auto voyage = runeState().shipSailData->taskData[change["id"].toInt()];
  if (!voyage || voyage->taskStatusOld != shipTaskData::sailing) return;
  if (voyage->taskStatus == shipTaskData::waiting) showTip("shipCameBackEmpty"_text);
  if (voyage->taskStatus == shipTaskData::finished) wordEffect("EFFECT_WORD_TASK", 100);
}

}  // namespace

void openSailing() { winMgr::openOnce<shipSailView>(); }

// Built along with the program's other static objects, so the name sailwin leads to openSailing
// without any function here having to register it.
static const Ways ways{{"sailwin", openSailing}};
