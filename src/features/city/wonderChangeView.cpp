/*
 * Lets the player turn a standing wonder into another kind. Opening collects the possible kinds
 * and picks the first; each new choice resets the workers and recomputes needs, costs and buttons.
 * Moving the workers afterwards updates only costs and buttons. Sending the order does not close
 * the window: the refresh does so once the building state shows that the change is under way or
 * done.
 */
#include "city/city.h"
#include "city/requirements.h"
#include "city/screens.h"
#include "city/workers/WorkerPicker.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// A wonder becomes another one of the same culture and level. The player chooses which, sees what that needs
/// and takes, and sends workers, or pays gems to have it at once.
class wonderChangeView final : public View {
 public:
  using View::View;

  void initWithData(int64_t plot);

 private:
  void init() override;
  void fillCard(Row& card, const Value& def);
  void choose(int index, const Value& def);
  void refreshInfo();
  void updateCost();
  void updateButtons();
  void change(bool atOnce);
  bool isOwn(const Value& def) const { return def["id"] == own_["id"]; }

  int64_t plot_ = 0;
  Value own_, target_;  // BUILDING rows
  // The first needs both buildings and resources, the second only the buildings, as paying gems
  // does not require the resources to be at hand.
  bool canBuild_ = false, canBuildNow_ = false;
  TableList<Value> kinds_{*this,
                          "ImageView_wonders",
                          "wonderItem",
                          [this](Row& card, const Value& def) { fillCard(card, def); },
                          {.tap = [this](Row& card, const Value& def) { choose(card.index, def); }}};
  RequirementList buildings_{*this, "nlist_1"}, resources_{*this, "nlist_2"};
  WorkerPicker workers_{*this,
                        {.slider = "Slider_farmer",
                         .count = "farmer_num",
                         .most = "maxfarmer_num",
                         .plus = "",
                         .minus = "",
                         .rounding = AmountPicker::Rounding::down},
                        [this] {
                          // Runs when the player changes the count, but not when the window sets
                          // it, so refreshInfo calls both functions itself.
                          updateCost();
                          updateButtons();
                        }};
};

}  // namespace

/// A wonder that has not been given a kind yet: it takes its first one for free, and none becomes it again.
static bool isUnshaped(const Value& def) {
  const int64_t id = def["id"].toInt();
  return id >= 18301 && id <= 18330;
}

void wonderChangeView::init() {
  onClick("close", [this] { close(); });
  onClick("btn_allot", openAllotment);
  onClick("btn_change", [this] { change(false); });
  onClick("btn_imme", [this] { change(true); });
}

void wonderChangeView::initWithData(int64_t plot) {
  plot_ = plot;
  own_ = buildingState().building[plot]->getDef();
  std::vector<Value> kinds;
  for (const Value& def : cfgStore()[CfgType::BUILDING].items())
    if (def["type"] == own_["type"] && def["countryId"].toInt() == own_["countryId"].toInt() &&
        def["level"].toInt() == own_["level"].toInt() && !isOwn(def) && !isUnshaped(def))
      kinds.push_back(def);
  // The present kind is left out of the loop and added last, so the list is never empty and its
  // first entry is another kind if there is one.
  kinds.push_back(own_);
  kinds_.setRecords(kinds);
  kinds_.select(0);
  target_ = kinds.front();
  // Comes last because refreshInfo reads plot_, own_ and target_.
  shows([this] { refreshInfo(); });
}

// ---------------------------------------------------------------- the kinds

void wonderChangeView::fillCard(Row& card, const Value& def) {
  card.widget<Image>("item_icon").setPicture(getEraIcon(def));
  card.setText("item_name", def["name"].toText());
  card.widget("Image_select").setVisible(card.selected);
  card.widget("item_mask").setVisible(isOwn(def));
  card.widget("item").setGrey(isOwn(def));
  // The row is captured by value, so the click does not depend on the reference given here.
  card.onClick("btn_desc", [def] { openBuildingInfo(def); });
}

void wonderChangeView::choose(int index, const Value& def) {
  // A tap on the selected card must stop here, or it would throw away the chosen number of
  // workers.
  if (isOwn(def) || index == kinds_.selected()) return;
  kinds_.select(index);
  target_ = def;
  // This also clears the mark that the player chose a count, so refreshInfo suggests the most
  // workers again.
  workers_.set({}, 0);  // the choice was for another one
  refreshInfo();
}

// ---------------------------------------------------------------- what the chosen one takes

void wonderChangeView::refreshInfo() {
  const auto standing = buildingState().building[plot_];
  // The test for a missing building must stand before the one that reads its row.
  const bool isOrdered = buildingState().buildingDateLine[plot_] || !standing || !isOwn(standing->getDef());
  if (isOrdered) return close();  // the answer may have been lost with the link
  canBuildNow_ = buildings_.show(neededBuildings(target_));
  std::vector<Requirement> costs = neededResources(target_);
  if (isUnshaped(own_))
    for (Requirement& cost : costs) cost.text = "0";
  // The list is shown before canBuildNow_ is tested; the other way round, the costs would not be
  // drawn while a building is missing.
  canBuild_ = resources_.show(std::move(costs)) && canBuildNow_;

  workers_.suggestMost({target_["farmer"].toInt(), target_["maxfarmer"].toInt()});
  updateCost();
  updateButtons();
}

void wonderChangeView::updateCost() {
  const double free = user().propertyValue["FreeTime"].toNumber();
  int64_t gems = 0;
  double seconds = 0;
  // A wonder without a kind skips this, so both values stay zero and the change shows as free and
  // immediate.
  if (!isUnshaped(own_)) {
    // Only time beyond the free part costs gems: a time2 of 900 with 300 free leaves 600, and 200
    // leaves none. The number of workers changes the building time below, but not this price.
    const double paid = std::max(target_["time2"].toNumber() - free, 0.0);
    gems = gemsFor(priceOf(target_, paid, PRICE_BUILD_TIME), true);
    seconds = getBuildTimeByWorkers(double(workers_.count()), target_);
  }
  setText("diamond", gems > 0 ? me::formatThousands(gems) : "free"_text);
  setText("need_time", me::formatTimeLeft(seconds));
}

void wonderChangeView::updateButtons() {
  me::setBtnEnabled(widget("btn_change"), canBuild_ && workers_.canBeHad());
  me::setBtnEnabled(widget("btn_imme"), canBuildNow_ && workers_.canBeHad());
}

void wonderChangeView::change(bool atOnce) {
  // Asked again at the click, since the number of idle workers may have fallen after the buttons
  // were last updated.
  if (user().idlefarmer < target_["farmer"].toInt()) return showTip("notEnoughIdleWorkers"_text);
  request(build::WONDER_CHANGE(workers_.count(), atOnce ? 1 : 0, plot_, target_["id"]));
}

void openWonderChange(int64_t plot) {
  // initWithData reads the building without a check of its own.
  if (!buildingState().building[plot]) return;
  winMgr::openOnce<wonderChangeView>([plot](wonderChangeView& window) { window.initWithData(plot); });
}
