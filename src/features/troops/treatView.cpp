/*
 * Lets the player choose among the wounded of one pool and heal them, or shows a healing that runs
 * and ends it for gems. The server's first answer leads to setTreatPool and on to reloadList,
 * which builds army_; the list changes army_, and refreshSummary turns it into a price or, if
 * treatment() finds a job, into the time left. Those two displays write gems_, which treat spends,
 * so the player pays what was last shown.
 */
#include <fmt/format.h>

#include "common/army/expedCell.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/treatment.h"
#include "troops/troops.h"

namespace {

/// Who of the wounded is healed, and what that takes; while the hospital works, how long it still does.
class treatView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void setTreatPool(int64_t plot, int pool);
  void reloadList(bool fromTop = false);
  void refreshSummary();
  void showPrice();
  void showTreatment();
  void selectAll();
  void treat(bool atOnce);
  bool maySwitch(int pool) const;
  std::shared_ptr<const treatJobData> treatment() const { return treatmentOf(pool_, plot_); }

  // plot_ is 0 until the first answer, which is how init tells that one from later ones.
  int64_t plot_ = 0, gems_ = 0;
  int pool_ = TREAT_POOL_SERVER;
  // isHandPicked_ protects the player's own choice from the preselection. isWorking_ remembers
  // whether the last summary saw a job.
  bool isHandPicked_ = false, isWorking_ = false;
  // Declared before soldiers_, which is given it on construction.
  ArmyChoice army_;
  SoldierList soldiers_{*this,
                        "border",
                        {.choice = army_,
                         .limit = [] { return std::numeric_limits<int64_t>::max(); },
                         .changed =
                             [this] {
                               isHandPicked_ = true;
                               refreshSummary();
                             },
                         .fixed = [this] { return bool(treatment()); }},
                        "nobodyIsWounded"_text};
  // The place of a button is the number of its pool, so the order here has to match the pool
  // constants and the texts in maySwitch.
  TabBar pools_{*this,
                {"Button_server", "Button_netserver", "Button_netserver_flag"},
                [this](int pool) { setTreatPool(plot_, pool); },
                {.allow = [this](int pool) { return maySwitch(pool); }}};
};

void treatView::init() {
  closeOn({"close"});
  onClick("Button_All", [this] { selectAll(); });
  onClick("Button_Treat", [this] { treat(false); });
  onClick("Button_Fast", [this] { treat(true); });
  shows(build::CITY_P_REVERT_SOLDIER_VIEW({}), [this](const Value& c) {
    if (plot_) return reloadList();
    // The first answer picks the pool to begin with; if no pool has anybody to treat, the window
    // closes again.
    if (const auto pool = poolToTreat()) return setTreatPool(c["bid"].toInt(), *pool);
    showTip("nobodyIsWounded"_text);
    close();
  });
  shows([this] { refreshSummary(); });
  every(1, [this](double, bool) {
    if (!isWorking_) return;
    const auto job = treatment();
    // A countdown at 0 is enough to close, even if the job is still in the state.
    job && job->countdown.left() > 0 ? showTreatment() : close();
  });
}

void treatView::setTreatPool(int64_t plot, int pool) {
  // Plot and pool come first, because treatment() looks up the job by both and reloadList depends
  // on it. Clearing isHandPicked_ gives the new pool a fresh preselection.
  plot_ = plot;
  pool_ = pool;
  pools_.select(pool);
  isHandPicked_ = false;
  reloadList(true);
}

bool treatView::maySwitch(int pool) const {
  constexpr TextId nobody[] = {"nobodyOfOwnServerWounded"_text, "nobodyWoundedOnCrossServer"_text,
                               "nobodyWoundedInFlagBattle"_text};
  if (woundedOf(pool).empty()) return showTip(nobody[pool]), false;
  // This asks about the pool shown now, not the one tapped: while it heals, the player can't leave
  // it.
  if (treatment()) return showTip("soldiersAreBeingHealedAlready"_text), false;
  return true;
}

/// Those who are healed already stand below those who still wait. Whom the player has chosen stays chosen.
void treatView::reloadList(bool fromTop) {
  ById<soldierNumData> soldiers;
  const auto job = treatment();
  const auto add = [&soldiers](const ById<woundedSoldierData>& wounded) {
    for (const auto& [id, some] : wounded) soldiers.put(id, std::make_shared<soldierNumData>(id, some->num));
  };
  add(woundedOf(pool_));
  // Those being healed are added to those still waiting, so that both appear in one list.
  if (job) add(job->army);
  // A running job overrides the player's choice, as the rows then show who is being healed.
  isHandPicked_ &= !job;
  if (isHandPicked_)
    army_.update(soldiers);
  else
    army_ = ArmyChoice(soldiers);
  if (job) {
    for (ArmyChoice::Row& row : army_.rows)
      if (const auto healed = job->army[row.defId]) row.chosen = healed->total;
    // Rows with nobody in healing move to the front; being stable, this keeps the order within
    // both groups.
    std::ranges::stable_partition(army_.rows, [](const auto& row) { return row.chosen == 0; });
  } else if (!isHandPicked_) {
    preselectByResources(army_, pool_);
  }
  soldiers_.show(fromTop);
  refreshSummary();
}

void treatView::refreshSummary() {
  const bool working = bool(treatment());
  // exchange stores the new value and returns the old one, so this holds only when a job seen
  // before is gone. The first summary starts from false, and a window without a job stays open.
  if (std::exchange(isWorking_, working) && !working) return close();  // all are healed
  const std::string count = me::formatThousands(army_.total());
  setText("Text_TroopsNum", pool_ == TREAT_POOL_SERVER
                                ? fmt::format("{}/{}", count, me::formatThousands(soldierState().treatNumAdd))
                                : formatText("plainValue"_text, count));
  widget("Node_res").setVisible(!working);
  widget("Node_treating").setVisible(working);
  for (const char* button : {"Button_All", "Button_Treat"}) me::setBtnEnabled(widget(button), !working);
  widget<Button>("Button_Fast").setTitle(working ? "finishNow"_text : "healAtOnce"_text);
  working ? showTreatment() : showPrice();

  // Everything from here on reads gems_, which the line above has just renewed.
  const double discount = user().propertyValue["ZiLiaoDiscount"].toNumber();
  const bool cheaper = gems_ > 0 && discount > 0 && pool_ == TREAT_POOL_SERVER;
  setText("rateTxt", cheaper ? formatText("yourBonusIs"_text, me::formatNumber(discount * 100)) : "");
  auto& gems = widget<Text>("Text_Diamond");
  gems.setText(me::formatThousands(gems_));
  gems.setColor(user().diamond < gems_ && !working ? COLOR_RED : COLOR_WHITE);
}

void treatView::showPrice() {
  const PriceRequest price = treatPrice(army_, pool_);
  constexpr const char* texts[] = {"Text_food", "Text_mood", "Text_stone", "Text_gold"};
  constexpr const char* buttons[] = {"optBtn_food", "optBtn_mood", "optBtn_stone", "optBtn_gold"};
  Value needs = Value::table();
  const Stock owned = ownedStock();
  // The table has to be complete before the next loop, because each button's handler copies it. In
  // a single loop the first button would know only the first resource.
  for (size_t i = 0; i < owned.size(); i++) needs.set(resources[i].name, price.stock[i]);
  for (size_t i = 0; i < owned.size(); i++) {
    const double amount = price.stock[i];
    // Owning exactly the amount is enough; with 500 needed, 499 turns the text red and shows the
    // button for getting more.
    const bool tooFew = amount > owned[i];
    auto& text = widget<Text>(texts[i]);
    text.setText(me::formatShortNumber(amount));
    text.setColor(tooFew ? COLOR_RED : COLOR_BEIGE);
    onClick(buttons[i], [i, needs] { openResources(resources[i].name, needs); }).setVisible(tooFew);
  }
  setText("Text_MarchTime", me::formatTimeLeft(price.time));
  gems_ = gemsFor(price);
}

void treatView::showTreatment() {
  const auto job = treatment();
  // Without a job, time and price drop to 0. The price uses the exact time, and only the text is
  // rounded up.
  const double left = job ? double(job->countdown.left()) / 1000 : 0;
  gems_ = gemsFor({.time = left, .index = PRICE_JOB_TIME});
  setText("Text_leftTime", formatText("healingLeft"_text, me::formatTimeLeft(std::ceil(left))));
  // Written here too, because the timer in init calls this method without refreshSummary.
  setText("Text_Diamond", me::formatThousands(gems_));
}

void treatView::selectAll() {
  // Works as a switch: if every row is already chosen in full, all are cleared. Either result
  // counts as hand-picked, so a reload keeps even an empty choice.
  const bool all = std::ranges::all_of(army_.rows, [](const auto& row) { return row.chosen == row.num; });
  for (ArmyChoice::Row& row : army_.rows) row.chosen = all ? 0 : row.num;
  isHandPicked_ = true;
  soldiers_.show(false);
  refreshSummary();
}

void treatView::treat(bool atOnce) {
  // Fixed at the click and copied into `send`. Button_Treat is disabled while a job runs, so
  // finishing goes through Button_Fast, with atOnce set.
  const bool finishes = bool(treatment());
  if (!finishes && army_.total() == 0) return showTip("chooseWhoIsHealedFirst"_text, "ff0000");
  auto send = own([this, atOnce, finishes] {
    const Message order = finishes ? build::CITY_QUICK_GEM(plot_)
                                   : build::CITY_P_REVERT_SOLDIER(army_.toValue(), int(atOnce), pool_);
    // A refusal leaves the choice. What is done at once has no answer of its own.
    if (!atOnce) return request(order, own([this](const Value&) { close(); }));
    sendCommand(order);
    close();
  });
  // Ordinary healing takes the same path with a price of 0.
  spendGems(atOnce ? gems_ : 0, send);
}

}  // namespace

// Takes no plot, since the first answer brings it as "bid".
void openHospital() { winMgr::openOnce<treatView>(); }
