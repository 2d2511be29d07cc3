/*
 * Lets the player decide which soldiers guard the city, and lists how the server has filled the
 * guards up. The choice lives in army_, which the list edits, fill and choose replace, and the
 * confirm button sends. Whenever the state changes, refresh decides whether that choice may stand
 * or must be made anew, judging by the guards last seen, the limit and whether the player has
 * picked by hand. A second view shows the record of automatic fillings.
 */
#include "common/MessageBox.h"
#include "common/army/expedCell.h"
#include "common/army/fillModes.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/looks.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "troops/guards/guards.h"

namespace {

/// Who guards the city: chosen by hand, or in one of the ways to fill an army.
class defSoldierChoose final : public View {
 public:
  using View::View;
  /// A tenth of each kind.
  void chooseFew();

 private:
  void init() override;
  void refresh();
  void choose();
  void pickMode();
  void fill(int64_t mode);
  void showTotal();
  void send(const Value& army);

  // mode_ is the way to fill that applies when there are no guards to start from, until the player
  // picks another.
  int64_t limit_ = 0, mode_ = FILL_COSTLY;
  // Set by changes in the list and by chooseFew, unset by fill and choose. While it is set, a new
  // limit that the choice still fits does not replace the choice.
  bool isHandPicked_ = false;
  Value known_;  // who guards now
  ArmyChoice army_;
  SoldierList soldiers_{*this,
                        "border",
                        {.choice = army_,
                         .limit = [this] { return limit_; },
                         .changed =
                             [this] {
                               // Must be set here, or the next change of the limit would throw
                               // away what the player has just entered.
                               isHandPicked_ = true;
                               showTotal();
                             },
                         .overLimit = [] { showTip("noMoreSoldiersCanGo"_text); }}};
  CheckBox& auto_ = widget<CheckBox>("petCheckBox");
  fillModeMenu& modes_ = viewOn<fillModeMenu>(widget("Panel_Rec"));
};

/// An assignment is made anew of those at home and those who guard already.
ById<soldierNumData> whoMayGuard() {
  ById<soldierNumData> all;
  // Kinds found in both places are added up: 300 at home and 200 on guard make one entry of 500.
  // Without the guards, those already assigned could not be chosen again.
  for (const auto* soldiers : {&soldierState().soldierData, &soldierState().guardSoldier})
    for (const auto& [id, some] : *soldiers)
      all.put(id, std::make_shared<soldierNumData>(id, some->num + (all[id] ? all[id]->num : 0)));
  return all;
}

void defSoldierChoose::init() {
  closeOn({"close"});
  onClick("Image_Rec", [this] { pickMode(); });
  onClick("Button_Battle", [this] {
    if (army_.rows.empty()) return showTip("noSoldiers"_text);
    Value army = Value::list();  // also those of whom nobody guards any more
    for (const ArmyChoice::Row& row : army_.rows)
      army.push(Value::table({{"id", row.defId}, {"num", row.chosen}}));
    send(army);
  });
  // Sends an empty value instead of rows, once the player has agreed.
  onClick("Button_Cancel", [this] { confirmThen("askAllGuardsLeave"_text, own([this] { send({}); })); });
  onClick("Button_add_army", openArmyBuffs);
  onClick("recordBtn", openGuardRecord);
  explain(*this, "Button_Cell_Tips", "guardsDefendCity"_text);
  explain(*this, "Button_tips", "numberOfGuardsExplained"_text);
  shows(build::MSG_GUARD_ARMY_INIT());
  shows([this] { refresh(); });
}

/// Who is chosen stays chosen, unless others guard now or another number may.
void defSoldierChoose::refresh() {
  const Value& guards = soldierState().guards;
  // Stores the new limit and keeps the old one for the comparison below. user().maxTroopsNum is
  // the fallback for a missing "max".
  const int64_t limit = std::exchange(limit_, guards["max"].toInt(user().maxTroopsNum));
  // No rows means that nothing has been chosen yet, as on the first call.
  const bool isForOthers = army_.rows.empty() || guards["army"] != known_;
  if (isForOthers) {
    // Copied, because the next refresh compares the guards of that time with those of now. The
    // tick is taken over here too, so the player's own tick survives a refresh with the same
    // guards.
    known_ = guards["army"].copy();
    auto_.setChecked(guards["auto"].toBool());
  }
  // Say 900 are chosen and the limit was 1000. At 800 they no longer fit and are chosen anew; at
  // 1200 a choice by hand stays, while an automatic one is made again to use the new room.
  if (isForOthers || army_.total() > limit_ || (limit != limit_ && !isHandPicked_)) return choose();
  const int64_t total = army_.total();
  // Brings the rows up to the present numbers of soldiers. The total was taken before, so a drop
  // shows that chosen soldiers are gone.
  army_.update(whoMayGuard());
  // A proposal is an automatic choice made while nobody guards. It is filled up again after a
  // loss; a choice by hand is left smaller.
  const bool isProposal = !isHandPicked_ && soldierState().guardSoldier.empty();
  if (isProposal && army_.total() < total) return fill(mode_);  // some have left
  soldiers_.show(false);
  showTotal();
}

void defSoldierChoose::pickMode() {
  modes_.choose(mode_, own([this](int64_t mode) {
                  // Remembered, since refresh and choose fill by mode_ later on.
                  mode_ = mode;
                  widget<Image>("modeIcon").setPicture(fillModePicture(mode));
                  setText("Text_Rec", fillModeName(mode));
                  fill(mode);
                }));
}

void defSoldierChoose::fill(int64_t mode) {
  isHandPicked_ = false;
  // Starts from fresh rows, so whatever was picked by hand is dropped.
  army_ = ArmyChoice(whoMayGuard());
  army_.fill(mode, limit_);
  soldiers_.show(true);
  showTotal();
}

/// Those who guard now, if anybody does.
void defSoldierChoose::choose() {
  if (soldierState().guardSoldier.empty()) return fill(mode_);
  isHandPicked_ = false;
  std::map<int64_t, int64_t> guards;
  // The present guards become the wanted numbers, while the rows offer those at home as well.
  for (const auto& [id, soldiers] : soldierState().guardSoldier) guards[id] = soldiers->num;
  army_ = ArmyChoice(whoMayGuard());
  army_.fillFrom(guards, limit_);
  soldiers_.show(true);
  showTotal();
}

void defSoldierChoose::showTotal() {
  setText("Text_TroopsNum", me::formatThousands(army_.total()) + "/");
  auto& limit = widget<Text>("Text_Troopsdem");
  limit.setText(me::formatThousands(limit_));
  limit.setColor(isBuffed("BingliAddPct") ? Color{111, 209, 32} : Color{212, 197, 180});
}

// The tick for automatic filling travels with the army, so ticking it alone, without confirming,
// tells the server nothing. The window closes without waiting for an answer.
void defSoldierChoose::send(const Value& army) {
  sendCommand(build::MSG_GUARD_ARMY_DP(auto_.checked(), army));
  close();
}

void defSoldierChoose::chooseFew() {
  fill(FILL_EVEN);
  // Rounds up, so a kind that has any stays represented: 25 become 3, 1 stays 1 and 0 stays 0. No
  // row grows by this, so the total still fits the limit.
  for (ArmyChoice::Row& row : army_.rows) row.chosen = (row.chosen + 9) / 10;
  // Has to follow fill, which unsets it.
  isHandPicked_ = true;
  soldiers_.show(true);
  showTotal();
}

/// When the server has filled the guards up, and with whom.
class defSoldierAutoFillRecord final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    shows(build::MSG_GUARD_AUTOFILL_RECORD(), [this](const Value& c) { show(c["list"]); });
  }
  void show(const Value& records);
};

void defSoldierAutoFillRecord::show(const Value& records) {
  Node& list = widget("ListView");
  // The rows of an earlier answer go first, or they would be listed twice.
  list.removeChildren();
  widget("none").setVisible(records.items().empty());
  for (int place = 0; const Value& entry : records.items()) {
    enum : int64_t { notFilledUp = 11, complete = 12 };  // all else has filled them up
    const int64_t kind = entry["id"].toInt();
    std::string text = formatText(kind == notFilledUp ? "guardsNotFilledUp"_text
                                  : kind == complete  ? "guardsAreComplete"_text
                                                      : "newGuards"_text,
                                  timeAgoText(entry["time"].toNumber()) + " ");
    // Empty before the first kind and a comma from then on, which gives "A x5, B x3".
    const char* before = "";
    if (kind != notFilledUp && kind != complete)
      for (const Value& pair : entry["record"].items())
        text += std::exchange(before, ", ") + cfgStore().row(CfgType::CFG_SOLDIER, pair[0])["name"].toText() +
                " x" + me::formatThousands(pair[1].toNumber());
    auto row = cloneOf<Image>("logcell");
    row->setPicture(place++ % 2 ? "ui_ty_cell_bg.png" : "alliance_alpha_bg.png");
    auto& label = widgetBelow<Text>(*row, "descTxt");
    label.setText(text);
    // The row grows with its text, since a long list of soldiers may wrap.
    row->setSize({row->size().width, label.size().height + 24});
    list.add(std::move(row));
  }
}

}  // namespace

void assignGuards() { winMgr::openOnce<defSoldierChoose>(); }

void chooseFewGuards() {
  // Does nothing unless the window is open.
  if (auto* window = winMgr::getWindow<defSoldierChoose>()) window->chooseFew();
}

void openGuardRecord() { winMgr::openOnce<defSoldierAutoFillRecord>(); }
