/*
 * Shows gains as flying pictures and rising numbers, driven by three kinds of message. A harvest
 * of buildings brings its own amounts. For a resource spot, flySpotIcons notes the stock, and
 * showSpotGain takes the first increase soon afterwards as the gain. For the market,
 * onPackageUpdate compares the new caravan with the one kept in caravan_, so both must be noted
 * before the message that changes them.
 */
#include "city/HarvestEffects.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/cityView.h"
#include "city/resMoudle.h"
#include "common/effects/flyAway.h"
#include "engine/ui/Text.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "model/text.h"
#include "tables/goods.h"

namespace {

/// Null for what the client does not know.
const Resource* resourceOf(int64_t kind) {
  // The table must stand in the order of the enum: kind 4, RES_GOLD, reads entry 3.
  return kind >= RES_FOOD && kind <= RES_GOLD ? &resources[size_t(kind - RES_FOOD)] : nullptr;
}
std::string iconOf(const Resource& resource) { return "icon_" + std::string(resource.field); }

ResourceKind kindOf(const resMoudle& spot) {
  return spot.data().getDef()["type"].toInt() == 1 ? RES_FOOD : RES_GOLD;
}

}  // namespace

void HarvestEffects::init() {
  using enum MsgType;
  onScene(CITY_GET_RESOURCE, [this](const Value& c) { onHarvest(c["list"]); });
  onScene({ROLE_FOOD_UPDATE, ROLE_GOLD_UPDATE, ROLE_RESOURCE_UPDATE}, [this] { showSpotGain(); });
  onScene({PACKAGE_UPDATE}, [this] { onPackageUpdate(); });
  onBuild(BuildStep::hud, "package", [this] { caravan_ = itemState().packageData; });
}

void HarvestEffects::onShow() {
  // A spot tapped earlier is given up, and the present caravan becomes the one that later updates
  // are compared with.
  spot_ = nullptr;
  caravan_ = itemState().packageData;
}

void HarvestEffects::pulseResIcon(int64_t kind) {
  constexpr int pulsing = 1;
  if (const Resource* resource = resourceOf(kind))
    widget(iconOf(*resource))
        .run(Action::sequence({Action::scaleTo(1, 1.5), Action::scaleTo(1, 1)}), pulsing);
}

// ---------------------------------------------------------------- harvests

void HarvestEffects::onHarvest(const Value& list) {
  int64_t total = 0, kind = 0;
  for (const Value& entry : list.items()) {
    const int64_t amount = entry["data"].toInt();
    // Counted before the building is looked up, so the total includes plots where nothing is
    // found.
    total += amount;
    // The last entry's kind names the whole total, so a list is expected to hold one kind only.
    kind = entry["kind"].toInt();
    buildingObj* building = city().part<CityBuildings>().at(entry["index"].toInt());
    if (!building) continue;
    constexpr double height = 100;
    showHarvestGain(building->node(), {building->node().size().width / 2, height}, amount);
    // The callback holds references to locals of this loop, so collectResource must call it before
    // returning and must not keep it.
    building->collectResource([&] { flyResIcons(kind, building->node()); });
  }
  // An empty list leaves kind at 0, for which nothing is shown.
  showHarvestTotal(kind, total);
}

void HarvestEffects::flySpotIcons(resMoudle& spot) {
  spot_ = spot;
  // kindOf yields only food or gold, so resourceOf is never null here.
  stock_ = getItemCount(resourceOf(kindOf(spot))->id);
  tappedAt_ = engine().now();
  flyResIcons(kindOf(spot), spot.node());
}

/// Other things change the stock too; only what has been added can come from the spot.
void HarvestEffects::showSpotGain() {
  constexpr double aMoment = 5;  // there may have been nothing yet
  if (!spot_ || engine().now() > tappedAt_ + aMoment) return;
  const ResourceKind kind = kindOf(*spot_);
  // The noted stock moves along even when nothing was gained. From 500 down to 450 shows nothing,
  // and a later 480 then counts as a gain of 30, not as a loss of 20.
  const int64_t now = getItemCount(resourceOf(kind)->id), gain = now - std::exchange(stock_, now);
  if (gain <= 0) return;
  showHarvestGain(node(), middleOf(spot_->gain_img), gain);
  showHarvestTotal(kind, gain);
  // Only the first gain is credited to the spot; later ones may have other sources.
  spot_ = nullptr;
}

std::unique_ptr<Text> HarvestEffects::gainText(int64_t amount) {
  const Text& look = widget<Text>("food");
  auto text = std::make_unique<Text>("+" + me::formatThousands(amount), look.style());
  text->setColor(look.color());
  return text;
}

void HarvestEffects::showHarvestGain(Node& parent, Vec2 at, int64_t amount) {
  constexpr double seconds = 2, rise = 60;
  flyAway(parent, gainText(amount), at,
          {Action::parallel({Action::fadeTo(seconds, 0), Action::moveBy(seconds, {0, rise}),
                             Action::scaleTo(seconds, 3)})});
}

void HarvestEffects::showHarvestTotal(int64_t kind, int64_t amount) {
  const Resource* resource = resourceOf(kind);
  if (!resource) return;
  flyAway(node(), gainText(amount), middleOf(widget(resource->field)) + Vec2{-5, -30},
          {Action::moveBy(1, {0, 10})});
}

/// In two arcs, one to each side.
void HarvestEffects::flyResIcons(int64_t kind, Node& source) {
  constexpr int count = 10;
  constexpr double apart = 0.1, seconds = 0.45, turn = 360;
  const Resource* resource = resourceOf(kind);
  if (!resource) return;
  // Both ends are fixed here, before the first icon starts.
  const Vec2 from = middleOf(source), to = middleOf(widget(iconOf(*resource)));
  for (int i = 0; i < count; i++) {
    // Even icons swing to the left and odd ones to the right. They start 0.1 seconds apart, so the
    // tenth leaves at 0.9 and arrives at 1.35.
    const double aside = i % 2 ? 60 : -60;
    flyAway(node(), std::make_unique<Image>(std::string(resource->picture)), from,
            {Action::parallel({Action::bezierTo(seconds, from + Vec2{aside, 60}, to + Vec2{aside, -60}, to),
                               Action::rotateBy(seconds, turn * seconds)}),
             apart * i});
  }
}

Vec2 HarvestEffects::middleOf(const Node& source) const {
  // The detour over the screen is needed because the source may lie under another parent, with its
  // own shift and scale.
  return node().fromScreen(source.toScreen({source.size().width / 2, source.size().height / 2}));
}

// ---------------------------------------------------------------- the market

/// What the caravan has brought waits over the market; once it is taken, it flies into the bag.
void HarvestEffects::onPackageUpdate() {
  constexpr double apart = 0.5;
  // Exchanged before the market is looked up, so the comparison stays right even when there is no
  // market yet.
  const auto before = std::exchange(caravan_, itemState().packageData);
  buildingObj* market = city().part<CityBuildings>().ofType(BUILDING_TYPE_MARKET);
  if (!market) return;
  if (caravan_->status == packageData::arrived) return market->showGainBtn();
  market->hideGainBtn();
  // Awards fly only when the caravan goes from arrived to another status, and they are read from
  // the old package.
  if (!before || before->status != packageData::arrived) return;
  double wait = 0;
  // exchange hands over the old value, so the awards start at 0, 0.5, 1 and so on.
  for (const Value& award : before->award.items()) playPackageAni(award, std::exchange(wait, wait + apart));
}

void HarvestEffects::playPackageAni(const Value& award, double wait) {
  auto picture = std::make_unique<Image>(itemIcon(award[0].toInt()));
  // The count is a child of the picture, so it moves and scales with it.
  auto& count =
      picture->make<Text>(fmt::format("x {}", award[1].toInt()), TextStyle{.size = 26, .outline = 1.5});
  count.setAnchor({0.5, 1});
  count.setPosition({picture->size().width / 2, -1});
  picture->setScale(0.1);

  const Size screen = me::screenSize();
  const Action down = Action::moveBy(0.1, {0, -30}), up = Action::moveBy(0.1, {0, 30});
  const Action rise =
      Action::parallel({Action::moveBy(0.4, {0, screen.height / 3 + 110}), Action::scaleTo(0.4, 1)});
  const Action intoBag =
      Action::parallel({Action::moveTo(0.5, middleOf(widget("bagBtn"))), Action::scaleTo(0.5, 0.3)});
  flyAway(node(), std::move(picture), {screen.width / 2, screen.height / 4},
          {Action::sequence({rise, down, up, down, Action::delay(0.2), intoBag}), wait});
}
