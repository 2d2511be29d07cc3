/*
 * Raises one hero card by steps, each of them a request to the server, either one at a time or in
 * a chain. step() checks the costs and sends the request, stepped() takes the answer and starts a
 * short rest, and the end of the rest either sends the next step or frees the buttons. `goesOn_`,
 * `waiting_` and `next_` together describe that cycle, and showButtons() has to be called after
 * they change. The texts for progress and costs are refreshed apart from it, and the window closes
 * once the card is no longer listed under its old row.
 */
#include <fmt/format.h>

#include "common/blocks/CostRow.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "hero/cards/cards.h"
#include "hero/heldTip.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "model/state/items.h"
#include "protocol/build.h"
#include "tables/goods.h"

namespace {

/// Whether other items can be given for it.
bool isExchanged(int64_t item) {
  return std::ranges::any_of(cfgStore()[CfgType::HERO_MATERIAL].items(), [item](const Value& row) {
    const std::string given = row["destid"].toText();
    // "destid" is a list with commas. Whole entries are compared, so item 12 is not found in
    // "112,30", as a search in the plain text would do.
    return std::ranges::count(me::splitStr(given, ','), std::to_string(item)) > 0;
  });
}

/// Raises a card step by step, or by itself until something is missing.
class fortIdentifyUpgradeView final : public View {
 public:
  using View::View;
  void setBook(int64_t defId);

 private:
  void init() override;
  std::shared_ptr<const heroBookData> book() const;
  bool canPay() const;
  void step();
  void stepped(bool goesOn);
  void stopSteps();
  void showButtons();
  void showProgress();
  void showCosts();
  void openMaterials(int64_t item);

  int64_t defId_ = 0;
  Value item_, resource_;  // what a step takes: [id, count]
  bool goesOn_ = false;    // step follows step
  bool waiting_ = false;   // for the answer to one
  Timer next_;             // a short rest before the next one
  CheckBox& buys_ = widget<CheckBox>("CheckBox_AutoBuy");
  Node& glow_ = widget("autoBuyGlow");
};

void fortIdentifyUpgradeView::init() {
  closeOn({"close", "fixLayout"});
  onClick("optBtn_lvup", [this] { step(); });
  onClick("optBtn_imme", [this] {
    // The same button starts and stops the chain, so a second tap must not send another step.
    if (goesOn_) return stopSteps();
    goesOn_ = true;
    step();
  });
  // The glow draws attention to the box for buying. Using the box puts it out, and stepped()
  // lights it again while the box is not ticked.
  buys_.onChanged(own([this](bool) { glow_.setVisible(false); }));
  glow_.run(Action::pulse(1.25, 0.3));
  const HeldTip progress{"shenjiang_kaiqi.png", "progress"_text, "heroStepRules"_text};
  for (const char* part : {"LoadingBar_progress", "Image_Ask"}) explainWhileHeld(widget(part), progress);
}

std::shared_ptr<const heroBookData> fortIdentifyUpgradeView::book() const {
  // Cards are listed under the row of their present level, so a card that has risen is not found
  // by the old `defId_` and the result is null.
  for (const auto& one : heroState().worldIdentifyList.heroList)
    if (one->defId == defId_) return one;
  return nullptr;
}

void fortIdentifyUpgradeView::setBook(int64_t defId) {
  defId_ = defId;
  const Value &row = cfgStore().row(CfgType::HERO_BOOK_TYPE, defId), &next = nextBook(row);
  // The price of a step stands in the row of the next level, not in that of the present one. Only
  // the first pair of each list is used.
  item_ = parsePairs(next["needitem"].toText())[0];
  resource_ = parsePairs(next["needsource"].toText())[0];
  setText("Text_sellNum",
          formatText("gemsForEachMissingItem"_text, me::formatThousands(next["itemprice"].toNumber())));
  setText("Text_generalName", row["herobookname"].toText());
  showBookBonuses(widget("bonuses"), row);
  showBookSkills(widget("skills"), row);
  showButtons();
  shows(build::WORLD_FORT_HERO_UPGRADE_DETIAL(defId));
  shows([this] {
    showProgress();
    showCosts();
  });
}

// ---------------------------------------------------------------- steps

/// Gems can buy the items that are missing, but no resources.
bool fortIdentifyUpgradeView::canPay() const {
  // With the box ticked an empty Value takes the place of the item, so that only the resource is
  // asked for. The item comes first in the list, and the tip names just the first thing that is
  // missing.
  for (const Value& need : {buys_.checked() ? Value() : item_, resource_})
    if (const int64_t id = need[0].toInt(); getItemCount(id) < need[1].toInt())
      return showTip(tooLittleOf(id)), false;
  return true;
}

void fortIdentifyUpgradeView::step() {
  // Both buttons and the timer lead here. The timer's callback empties `next_` before it calls, or
  // the chain would end at this line.
  if (waiting_ || next_) return;  // never two at once
  // A lack of means ends the chain too, so that the button does not go on offering to stop it.
  if (!canPay()) return stopSteps();
  waiting_ = true;
  showButtons();
  request(build::WORLD_FORT_HERO_UPGRADE(defId_, goesOn_ ? 1 : 0, buys_.checked() ? 1 : 0),
          own([this](const Value& c) { stepped(c["voluntarily"].toInt() == 1); }),
          {.button = widget("optBtn_lvup"), .failed = own([this] { stepped(false); })});
}

/// `goesOn`: the server has not run out of anything.
void fortIdentifyUpgradeView::stepped(bool goesOn) {
  waiting_ = false;
  // Can end the chain but not start it: if the player has stopped it while the answer was under
  // way, `goesOn_` is false and stays so, even if the server would go on.
  goesOn_ &= goesOn;
  if (!buys_.checked()) glow_.setVisible(true);
  // The rest follows a single step as well and keeps both buttons disabled for half a second.
  next_ = after(0.5, [this] {
    next_ = {};
    goesOn_ ? step() : showButtons();
  });
  showButtons();
}

void fortIdentifyUpgradeView::stopSteps() {
  goesOn_ = false;
  // Cancels the rest and empties `next_` in one go. `waiting_` is left as it is, because the
  // answer to a step already sent is still to come.
  engine().timers.stop(std::exchange(next_, {}));
  showButtons();
}

void fortIdentifyUpgradeView::showButtons() {
  // Idle, both buttons work. In a chain only the automatic one does, to stop it. After a single
  // step, or a chain stopped while its answer is awaited, neither does until the rest is over.
  const bool isBusy = waiting_ || next_;
  me::setBtnEnabled(widget("optBtn_lvup"), !isBusy && !goesOn_);
  me::setBtnEnabled(widget("optBtn_imme"), !isBusy || goesOn_);
  widget<Button>("optBtn_imme").setTitle(goesOn_ ? "stop"_text : "automatic"_text);
}

// ---------------------------------------------------------------- what it shows

void fortIdentifyUpgradeView::showProgress() {
  const auto card = book();
  if (!card) return close();  // it has risen
  widget<Bar>("LoadingBar_progress").setPercent(card->progress);
  setText("Text_progress", formatText("progressIs"_text, fmt::format("{:.2f}", card->progress)));
  // Progress with a time limit is cleared when the limit runs out. The callback first drops it
  // from the local state and then shows the card again, now without progress.
  const bool isLostLater = card->countTime.left() > 0;
  widget("clear").setVisible(isLostLater);
  if (isLostLater)
    countDown(widget<Text>("Text_clearTime"), card->countTime, {.onEnd = own([this] {
                                                                  loseCardProgress(defId_);
                                                                  showProgress();
                                                                })});
  widget("step_gems").setVisible(card->diamondCost > 0);
  setText("Text_sellNum_food", me::formatThousands(card->diamondCost));
}

void fortIdentifyUpgradeView::showCosts() {
  widget("Panel_item").setVisible(bool(item_));
  // An id of 0 means that a step takes no such item.
  if (const int64_t id = item_[0].toInt()) {
    CostRow(*this, {.icon = "Image_item", .owned = "item_owned", .need = "item_need", .more = "optBtn_0"})
        .show(id, getItemCount(id), item_[1].toInt(), [this, id] { openMaterials(id); });
    widget<Button>("optBtn_0").setTitle(isExchanged(id) ? "exchange"_text : "getMore"_text);
    setText("item_name", cfgStore().row(CfgType::ETC, id)["name"].toText());
    onClick("Image_item", [this, id] { openMaterials(id); });
  }

  widget("Panel_resource").setVisible(bool(resource_));
  if (const int64_t id = resource_[0].toInt()) {
    const int64_t need = resource_[1].toInt();
    CostRow(*this, {.icon = "Image_res", .owned = "res_owned", .need = "res_need", .more = "optBtn"})
        .show(id, getItemCount(id), need, [this, id, need] {
          const Resource* resource = findResource(id);
          if (!resource) return;
          // The chain is ended before another window covers this one, so that no steps are paid
          // for out of sight.
          stopSteps();
          openResources(resource->name, Value::table({{std::string(resource->name), need}}));
        });
    setText("res_name", cfgStore().row(CfgType::ETC, id)["name"].toText());
  }
}

/// Those who own nothing to exchange are told what it is that they need.
void fortIdentifyUpgradeView::openMaterials(int64_t item) {
  constexpr int64_t ofHeroes = 24;
  stopSteps();
  if (!isExchanged(item)) return openWaysToGet(item);
  const bool hasAny = std::ranges::any_of(
      itemState().pkg, [](const auto& entry) { return entry.second->getDef()["type"].toInt() == ofHeroes; });
  // The item is handed on as the wanted one, so the exchange window can choose it among its
  // offers.
  if (hasAny) return openHeroMaterials(item);
  const Value& row = cfgStore().row(CfgType::ETC, item);
  showTip(row["name"].toText() + ": " + row["describe"].toText());
}

}  // namespace

void openBookUpgrade(int64_t book) {
  winMgr::openOnce<fortIdentifyUpgradeView>([book](fortIdentifyUpgradeView& view) { view.setBook(book); });
}
