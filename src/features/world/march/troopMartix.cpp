/*
 * Builds the figures of one army on the map and turns them into the direction of its march. init()
 * makes the lord, then either soldiers or a follower, and the bar with time, pet and heroes.
 * turn() does the rest: it takes places from the layout, rotates them around the lord and sets who
 * stands in front. The figures belong to the node, and the pointers kept here just refer to them.
 * An army of the player can also be tapped for its options.
 */
#include "world/march/troopMartix.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>

#include "common/blocks/countdown.h"
#include "common/effects/mAnimation.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/records/map.h"
#include "protocol/codes.h"
#include "tables/goods.h"
#include "world/march/MarchOperationNode.h"
#include "world/march/pets.h"

namespace {

// Over the dust at 99 and under the load bar at 1000.
constexpr int64_t lordZ = 999;

const Value& lookOf(int64_t id) { return cfgStore().row(CfgType::SKIN_STRENGTHEN, id); }

std::string lordOf(const worldTroopData& march) {
  // A negative uid is no player's, so such an army gets the boss figure and its skin is not looked
  // up.
  if (march.uid < 0) return "boss_bing_82";
  const std::string own = lookOf(march.armySkin)["lord"].toText();
  return own.empty() ? "lord" : own;
}

}  // namespace

void troopMartix::init() {
  constexpr int64_t barZ = 1000;
  lord_ = &walker(lordOf(*march_), lordZ);
  const Value& look = lookOf(march_->armyAdornment);
  // Soldiers take the place of a follower in a joined rally, even if the adornment has one. An
  // army with a negative uid gets neither unless it has that status.
  if (march_->m_Status == TROOP_STATE_RALLY_JOINED)
    addSoldiers();
  else if (march_->uid >= 0 && look["follow"])
    follower_ = &walker(look["follow"].toText(), lordZ);
  addLoadBar(look);
  // Armies of others end here and take no taps.
  if (march_->uid != user().uid) return;
  Node& touch = widget("panel_touch");
  touch.setZ(barZ);
  onClick("panel_touch", [this] { showMarchOpt(); });
}

mAnimation& troopMartix::walker(const std::string& name, int64_t z) {
  mAnimation& made = node().add(std::make_unique<mAnimation>(name), z);
  made.playAction(ACTION_MOVE);
  return made;
}

/// Three of each kind that the player's people are known for, in a cloud of dust.
void troopMartix::addSoldiers() {
  const std::string army = cfgStore().row(CfgType::COUNTRY, user().countryId)["army"].toText();
  const auto kinds = me::splitStr(army, ',');
  // Three figures share a kind, and their places count from n1. With two kinds there are six
  // figures: n1 to n3 of the first, n4 to n6 of the second.
  for (size_t i = 0; i < 9 && i / 3 < kinds.size(); i++)
    others_.emplace_back(&walker("bing_" + std::string(kinds[i / 3]), 0), fmt::format("n{}", i + 1));
  dust_ = &node().make<AnimNode>("ui_anim_xingjunyanwu");
  dust_->setZ(99);
  dust_->play("3");
}

void troopMartix::turn(Vec2 from, Vec2 to) {
  // The same way again changes nothing, so repeated calls don't start the walking animation over.
  if (from == from_ && to == to_) return;
  from_ = from, to_ = to;
  const int direction = mAnimation::calcDirection(from, to);
  const double angle = std::atan2(to.y - from.y, to.x - from.x);
  lord_->playAction(ACTION_MOVE, direction);
  // The places in the layout are meant for an army heading right, at angle 0. For one heading
  // straight up, a place at -60, 0 becomes 0, -60 and so is still behind the lord.
  const auto put = [&](Node& one, std::string_view name) {
    const Vec2 place = widget(name).position();
    one.setPosition({place.x * std::cos(angle) - place.y * std::sin(angle),
                     place.x * std::sin(angle) + place.y * std::cos(angle)});
  };
  const auto walk = [&](mAnimation& figure, std::string_view name) {
    put(figure, name);
    figure.playAction(ACTION_MOVE, direction);
  };
  for (auto& [figure, name] : others_) {
    walk(*figure, name);
    // Whoever stands lower on the screen is drawn in front: y -40 gives 760 and y 40 gives 680.
    figure->setZ(720 - int64_t(figure->position().y));
  }
  if (dust_) {
    put(*dust_, "n8");
    // Radians become degrees with the sign turned: straight up gives -90.
    dust_->setRotation(-angle * 180 / std::numbers::pi);
  }
  if (!follower_) return;
  // Whoever comes towards the player hides nothing of the lord, and leaves room for the heroes.
  const bool comes = direction == DIR_DOWN || direction == DIR_DOWN_LEFT || direction == DIR_DOWN_RIGHT;
  const bool isNear = lookOf(march_->armyAdornment)["follow"].text() == "armyskin_yijijuechen";
  // One follower has a place of its own in every direction. The others stand at n5 unless they
  // come towards the player; then it is nfly without heroes and n8 with them.
  walk(*follower_, isNear ? "ntw" : !comes ? "n5" : march_->hero.items().empty() ? "nfly" : "n8");
  follower_->setZ(comes ? lordZ - 1 : lordZ);
}

void troopMartix::addLoadBar(const Value& look) {
  auto made = engine().layouts.load("expedLoadBar");
  made->setPosition({0, 95});
  View& bar = viewOn<View>(node().add(std::move(made), 1000));
  countDown(bar.widget<Text>("time"), march_->countdown,
            {.bar = bar.widget<Bar>("timeBar"), .wholeSeconds = march_->time});
  const auto cell = [&bar](std::string_view place) -> heroCell& {
    return viewOn<heroCell>(bar.widget(place).add(engine().layouts.load("heroCell")));
  };
  if (const int64_t pet = march_->pet.toInt(); pet > 0) cell("pet").setItem(pet);
  // Entries whose row is not a hero card are passed over; each of the others gets a cell of its
  // own.
  for (const Value& entry : march_->hero.items())
    if (const Value& row = cfgStore().row(CfgType::ETC, entry["id"]); row["useType"].toInt() == USE_HERO_CARD)
      cell("node_item").setHero(row, entry["level"].toInt());
  if (!look["nameplate"] || march_->m_Status == TROOP_STATE_RALLY_JOINED) return;
  auto& plate = bar.node().make<AnimNode>(look["nameplate"].toText());
  plate.play("Animation1");
  plate.setScale(0.5);
  // The plate is centred on the bar and sits higher, at 92 instead of 47, when there are heroes.
  plate.setPosition({bar.node().size().width / 2, march_->hero.items().empty() ? 47.0 : 92.0});
}

void troopMartix::showMarchOpt() {
  // The reference is weak: while the options are open another tap does nothing, and once they are
  // gone it is empty and they can open again.
  if (options_) return;
  constexpr int64_t above = 1001;
  auto options = makeView<MarchOperationNode>();
  options->setData(march_);
  options->node().setPosition({6, 40});
  options_ = node().add(options.release(), above);
  node().setZ(1);  // in front of the other armies
}
