/*
 * The window that orders a new building or a higher level. open() fills it through setBuilding;
 * refresh weighs the row's needs and costs against what the player has and keeps the outcome in
 * flags, which showWorkers turns into enabled buttons. Both buttons lead through order() to
 * send(), the one for gems by way of spendGems. refresh also closes the window once the order
 * shows in the building state.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingLook.h"
#include "city/buildings/buildingObj.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/requirements.h"
#include "city/screens.h"
#include "city/workers/WorkerPicker.h"
#include "common/MessageBox.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/records/looks.h"
#include "model/state/buildings.h"
#include "model/state/looks.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What a new building or the next level of one takes and brings, and the orders to build it: with workers
/// and time, or at once for gems.
class buildLevelUpLayer final : public View {
 public:
  using View::View;

  /// `row`: BUILDING row of the level to be reached. `shopId`: what the build shop sells, for a new building.
  void setBuilding(int64_t plot, const Value& row, int64_t shopId = 0);

 private:
  void init() override;
  void refresh();
  void showWorkers();
  bool isOrdered() const;
  int64_t price() const;
  void orderNow();
  void order(bool atOnce);
  void send(bool atOnce, bool endsShield = false);

  Value row_;
  // shopId_ is 0 for an upgrade. The title, the shield question and the choice of request depend
  // on it.
  int64_t plot_ = 0, shopId_ = 0;
  // canBuildNow_ covers needed buildings and workers, canBuild_ the costs as well. isFree_ is what
  // the last refresh found, kept for the timer to compare with.
  bool canBuildNow_ = false, canBuild_ = false, isFree_ = false;

  Button& normal_ = widget<Button>("optBtn_lvup");
  Button& instant_ = widget<Button>("optBtn_imme");
  WorkerPicker workers_{*this,
                        {.slider = "Slider_farmer",
                         .most = "maxfarmer_num",
                         .plus = "",
                         .minus = "",
                         .rounding = AmountPicker::Rounding::down},
                        [this] { showWorkers(); }};
  RequirementList needs_{*this, "nlist_1"}, costs_{*this, "nlist_2"};
};

}  // namespace

static void open(int64_t plot, const Value& row, int64_t shopId) {
  // There is no row when the building has no further level; nothing opens then.
  if (!row) return;
  winMgr::openOnce<buildLevelUpLayer>(
      [&](buildLevelUpLayer& window) { window.setBuilding(plot, row, shopId); });
}
void openBuildLevelUp(int64_t plot) {
  if (const auto standing = buildingState().building[plot]) open(plot, standing->getNextLevelDef(), 0);
}
void openConstruction(int64_t plot, const Value& goods) { open(plot, goods["def"], goods["id"].toInt()); }

/// A buff that lets the player build it for nothing. Its effect reads "house:5,food:8": up to these levels.
static bool isBuiltFree(const Value& row) {
  return std::ranges::any_of(looksState().buff_list_building_up, [&](const auto& buff) {
    // A buff may still be in the list when its time is up, so the time is tested here.
    if (buff->countDown.left() <= 0) return false;
    const Value pairs = parsePairs(buff->getDef()["effect"].toText());
    return std::ranges::any_of(pairs.items(), [&](const Value& pair) {
      // With "house:5" a house row of level 5 is free and one of level 6 is not.
      return pair[0].text() == row["type"].text() && row["level"].toInt() <= pair[1].toInt();
    });
  });
}

static buildingObj* buildingAt(int64_t plot) {
  // Null outside the city and possibly for an empty plot, so callers have to test it.
  return mainCity() ? mainCity()->part<CityBuildings>().at(plot) : nullptr;
}

// ---------------------------------------------------------------- what it shows

void buildLevelUpLayer::init() {
  closeOn({"fixLayout", "close"});
  onClick("optBtn_lvup", [this] { order(false); });
  onClick("optBtn_imme", [this] { orderNow(); });
  onClick("btn_allot", [] {
    winMgr::removeWindowByName("buildShopView");
    openAllotment();
  });
  every(1, [this](double, bool) {
    // The comparison works both ways: a buff that begins while the window is open also leads to a
    // refresh.
    if (isFree_ != isBuiltFree(row_)) refresh();  // the buff has ended
  });
}

/// It is built, or stands already.
bool buildLevelUpLayer::isOrdered() const {
  const auto standing = buildingState().building[plot_];
  // Either work is going on at the plot, or what stands there already has the id of the row to be
  // reached.
  return buildingState().buildingDateLine[plot_] ||
         (standing && standing->getDef()["id"].toInt() == row_["id"].toInt());
}

void buildLevelUpLayer::setBuilding(int64_t plot, const Value& row, int64_t shopId) {
  plot_ = plot;
  row_ = row;
  shopId_ = shopId;
  setText("name", row["name"].toText());
  setText("nextLevel", row["level"].toText());
  setText("desc", row["desc"].toText());
  setText("levelupDesc", row["nextlvdes"].toText());
  showBuilding(widget<Image>("icon"), row, widget("iconPlace").size());
  normal_.setTitle(shopId ? "build"_text : "upgrade"_text);
  // refresh reads the row, the plot and the shop id, so they are set before this.
  shows([this] { refresh(); });
  const buildingObj* standing = buildingAt(plot);
  if (standing && standing->isResBuilding()) sendCommand(build::CITY_RESOURCE_INFO(plot));
}

void buildLevelUpLayer::refresh() {
  if (isOrdered()) return close();  // the answer may have been lost with the link
  const WorkerLimits limits{row_["farmer"].toInt(), row_["maxfarmer"].toInt()};
  // The suggestion comes before showWorkers below, which reads the count for the time and the
  // buttons.
  workers_.suggestMost(limits);

  std::vector<Requirement> needs = neededBuildings(row_), costs = neededResources(row_, {1, plot_});
  needs.push_back({.icon = "gongyong_tubiao_gongren_1.png",
                   .text = fmt::format("{} {}", "workers"_text, limits.least),
                   .isMet = user().idlefarmer >= limits.least,
                   .button = "go"_text,
                   .go = openAllotment});
  // Gems can stand in for resources but not for buildings or workers, so this flag leaves the
  // costs out. It has to be worked out before `needs` is moved away.
  canBuildNow_ = std::ranges::all_of(needs, &Requirement::isMet);
  isFree_ = isBuiltFree(row_);
  if (isFree_)
    for (Requirement& cost : costs) {
      // The buff waives the costs only; the needs above still have to be met.
      cost.text = "0";
      cost.isMet = true;
    }
  needs_.show(std::move(needs));
  // costs_.show() stands on the left of && so that the list is drawn even when the needs are not
  // met.
  canBuild_ = costs_.show(std::move(costs)) && canBuildNow_;
  const int64_t gems = price();
  setText("ndiamond", gems > 0 ? me::formatThousands(gems) : "free"_text);
  showWorkers();
}

void buildLevelUpLayer::showWorkers() {
  // The time depends on the number of workers, so this runs again whenever the picker reports a
  // change.
  setText("ntime",
          me::formatTimeLeft(isBuiltFree(row_) ? 0 : getBuildTimeByWorkers(double(workers_.count()), row_)));
  me::setBtnEnabled(normal_, canBuild_ && workers_.canBeHad());
  me::setBtnEnabled(instant_, canBuildNow_ && workers_.canBeHad());
}

// ---------------------------------------------------------------- the orders

int64_t buildLevelUpLayer::price() const {
  // The chosen number of workers is not read here, so moving the slider needs no new price.
  return isBuiltFree(row_) ? 0 : gemsFor(priceOf(row_, row_["time2"].toNumber(), PRICE_BUILD_TIME));
}

void buildLevelUpLayer::orderNow() {
  // The order is given from the callback only, so nothing is sent before the gems are settled.
  spendGems(price(), own([this] { order(true); }));
}

void buildLevelUpLayer::order(bool atOnce) {
  constexpr int64_t endsShield = 10;
  // For a new building nothing stands on the plot yet, and null is expected.
  if (buildingObj* standing = buildingAt(plot_)) standing->collectBeforeUpgrade();
  const bool isShielded =
      looksState().protectedTime.left() > 0 && looksState().protectedType == PROTECT_TYPE_0;
  // The question comes only for an upgrade of the centre to exactly level 10 under a running
  // shield of type 0. Going from 9 to 10 asks; going from 10 to 11 does not.
  if (shopId_ || !isShielded || row_["type"].text() != BUILDING_TYPE_CENTER ||
      row_["level"].toInt() != endsShield)
    return send(atOnce);
  confirmThen("askGiveUpNewLordsProtection"_text, own([this, atOnce] { send(atOnce, true); }));
}

/// The answer closes the window.
void buildLevelUpLayer::send(bool atOnce, bool endsShield) {
  // The protocol takes the flag as a number: 1 at once, 0 with time.
  const int64_t workers = workers_.count(), quick = atOnce;
  request(shopId_ ? build::CITY_BUILDING_STRUCT(shopId_, plot_, workers, quick)
                  : build::CITY_BUILDING_UPLEVEL(plot_, workers, quick),
          ownerless([endsShield](const Value&) {
            // The shield is given up only when the answer has come, not along with the order. The
            // callback holds nothing but a copied flag, so it does not need the window, which may
            // be closed by then.
            if (endsShield) sendCommand(build::ROLE_CANCEL_PROTECTED());
          }),
          {.button = atOnce ? instant_ : normal_});
}
