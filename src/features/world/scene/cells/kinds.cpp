/*
 * Draws each kind of place on the map from the server's record of its tile. mapCellBase::refresh
 * calls refreshKind, which states the look of each part again; show() compares that look with the
 * last one and rebuilds only what changed, so animations that still apply run on undisturbed.
 * Nameplates, a fort's manor and a station's link to the roads lie outside the cell's own node, so
 * leave() has to take them away. The throne also takes strategies one at a time and plays them in
 * turn.
 */
#include "world/scene/cells/kinds.h"

#include <fmt/format.h>

#include "common/effects/effectAni.h"
#include "common/effects/mAnimation.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/records/kingdom.h"
#include "model/records/looks.h"
#include "model/state/kingdom.h"
#include "protocol/codes.h"
#include "rules/alliance.h"
#include "rules/placePictures.h"
#include "world/scene/MapRoads.h"

static bool isAway() { return journey().isAway(); }

// Gives show() a factory, so the animation is built only if the look has changed. The name is
// captured by value and does not depend on the caller's string.
static Callback<std::unique_ptr<Node>()> playing(std::string anim) {
  return [anim]() -> std::unique_ptr<Node> {
    auto effect = std::make_unique<AnimNode>(anim);
    effect->play(0, true);
    return effect;
  };
}

// ---------------------------------------------------------------- cities

void cityMapCell::refreshKind(const mapCellData& cell) {
  showMain(cityPicture(cell));
  const bool isImproved = cfgStore().row(CfgType::SKIN_STRENGTHEN, cell.adornment)["lv"].toInt() > 1;
  // The look is the same for any improved adornment, so a change from one to another leaves the
  // flag running.
  show(skinFlag, cell.adornment != 0 && isImproved ? "flag1" : "", playing("flag1"), {-60, 50}, 2);
  const auto lord = cell.getOverLordData();
  lord ? showLord(*lord) : hidePlate();
  show(
      flames, cell.show ? "fire" : "",
      [] {
        auto burning = std::make_unique<Node>();
        // All four fires hang on one bare node, so the part can be placed and removed as a whole.
        for (const Vec2 at : {Vec2{-98, -9}, {-16, -49}, {102, -9}, {-46, 41}}) {
          auto& fire = burning->make<AnimNode>("fire");
          fire.setPosition(at);
          fire.setScale(0.5);
          fire.play();
        }
        return burning;
      },
      {0, 20}, 3);
  show(party, cell.cityDestroy == 1 ? "i_button_activit_1" : "", playing("i_button_activit_1"), {0, 26}, 4);
  showTitle(cell);
}

void cityMapCell::showLord(const overLordData& lord) {
  const bool isLordPoint = lord.origin == 1;  // a city that no player owns
  // In these two wars away from home a city without an owner goes unnamed; elsewhere it is
  // labelled as the emperor's city.
  const bool isCentre =
      isLordPoint && isAway() &&
      (journey().isAt(CROSS_ACT_ALLIANCE_WAR_A) || journey().isAt(CROSS_ACT_ALLIANCE_WAR_C));
  if (isCentre)
    hidePlate();
  else
    showPlate({.name = isLordPoint ? "emperorsCity"_text : withAlliance(lord.shorName, lord.name),
               .banner = isLordPoint ? 0 : lord.nationIcon,
               .lord = &lord});
  const bool isSafe = lord.isInCross == 1 || lord.isProtected();
  // A city that no player owns never gets the dome, even if its record says protected. In war C a
  // player's city gets it whether or not isSafe holds.
  showShield(!isLordPoint && (isSafe || journey().isAt(CROSS_ACT_ALLIANCE_WAR_C)), 1.7);
}

/// What the lord is called, and the totem beside his gate.
void cityMapCell::showTitle(const mapCellData& cell) {
  constexpr int64_t aboveTheCity = 2;
  // Without a title the lookup is skipped and an empty Value takes the place of the row.
  const Value title = cell.title > 0 ? cfgStore().row(CfgType::ROLE_TITLE, cell.title) : Value();
  const bool isShown = title["type"].toInt() == aboveTheCity;
  // The file name serves as the look too: empty means no ribbon, and another icon means a new one.
  const std::string picture = isShown ? fmt::format("role_title_{}.png", title["icon"].toText()) : "";
  show(
      more, picture,
      [&]() -> std::unique_ptr<Node> {
        auto ribbon = std::make_unique<Image>(picture);
        ribbon->setName("Image_role_title");
        auto& name =
            ribbon->make<Text>(title["name"].toText(), TextStyle{.size = 22, .bold = true, .outline = 1.5});
        name.setMaxWidth(180);
        name.setPosition({ribbon->size().width / 2, ribbon->size().height / 2 - 3});
        return ribbon;
      },
      {0, 150}, 7);
  const Value& skin = cfgStore().row(CfgType::SKIN_STRENGTHEN, cell.totem);
  const bool hasTotem = cell.totem > 0 && cell.showTotem;
  Node* beside = show(totem, hasTotem ? fmt::format("skin{}.png", skin["icon"].toText()) : "", {120, -30}, 2);
  // show() returns null when there is no totem, and the kept node when nothing changed, so the
  // scale may be set again here.
  if (beside) beside->setScale(0.8);
}

// ---------------------------------------------------------------- strongholds

void strongholdMapCell::refreshKind(const mapCellData& cell) {
  showMain(strongholdPicture(cell));
  const auto lord = cell.getOverLordData();
  if (!lord) return hidePlate();
  // PROTECT_TYPE_2 only drops the protection sign; captivity and banner still appear on the plate.
  showPlate({.name = cell.strongHoldName,
             .banner = lord->nationIcon,
             .lord = &*lord,
             .tellsProtection = lord->protectedType != PROTECT_TYPE_2});
  const bool isOwnSite = cell.strongHoldNew && cell.getOccState() == OCC_STATE_OWN;
  const CfgType table = isAway() ? CfgType::CROSS_STRONG_HOLD : CfgType::BASTION_DATA;
  // An empty deadline takes the bar away. While away in war B, refreshLandState sets this same
  // part afterwards, so the lock time it shows replaces this one.
  showBar(bar,
          {.until = isOwnSite ? cell.strongHoldtime : Deadline(),
           .seconds = cfgStore().row(table, 1)["time"].toNumber()},
          {0, 30});
}

// ---------------------------------------------------------------- forts

/// The player's alliance gives it up.
static bool isBeingLeft(const mapCellData& cell) {
  // The order of the tests matters: the record and its famdata may both be absent and are checked
  // before mine is read.
  const auto fort = cell.getFortData();
  return fort && fort->famdata && fort->famdata->mine == 1 && cell.giveup.left() > 0;
}

void fortressMapCell::refreshKind(const mapCellData& cell) {
  if (journey().isAt(CROSS_ACT_FLAG)) {
    const std::string icon = cell.getFortDef()["icon"].toText();
    // Here the look is only a key and not a file: it holds the icon name, so another icon builds a
    // new flag. The factory names the animation itself.
    show(main, "ia/scene_anim_duoqi_01 " + icon, [icon]() -> std::unique_ptr<Node> {
      auto flag = std::make_unique<AnimNode>("scene_anim_duoqi_01");
      flag->play(icon, true);
      return flag;
    });
    showCapture(cell);
  } else {
    showMain(fortPicture(cell));
  }
  const auto fort = cell.getFortData();
  // showCapture uses the same bar part. Without this test the call below would replace the capture
  // countdown it has just set.
  if (!cell.capture)
    showBar(bar, {.until = isBeingLeft(cell) ? cell.giveup : Deadline(), .seconds = 1800}, {0, 60});
  showGeneral(cell);
  show(party, cell.ffrDestroy == 1 ? "i_button_activit_1" : "", playing("i_button_activit_1"), {0, 30}, 4);

  // The dome needs all of it: a fort record, war A, one of these two states, and time left on
  // dtime.
  constexpr int64_t atPeace[] = {FORT_AT_PEACE, FORT_REPAIRED};
  showShield(fort && journey().isAt(CROSS_ACT_ALLIANCE_WAR_A) && std::ranges::count(atPeace, fort->oType) &&
                 fort->dtime.left() > 0,
             2.3);
  const std::string name = cell.getFortDef()["name"].toText();
  showPlate({.name = fort && fort->famdata ? withAlliance(fort->famdata->name, name) : name});
  showManor(cell);
}

// The manor lies on the map's ground layer, not below this node, so hiding or removing the node
// would leave it behind. Once it is gone, the next showManor builds another.
void fortressMapCell::leave() {
  mapCellBase::leave();
  if (manor_) manor_->remove();
}

/// In points; most forts of the cross server rule no land.
static double manorWidth(const mapCellData& fort) {
  constexpr double usual = 6600, tile = 247;
  // At home and in the flag battle the width is the same for each fort, and no table is read.
  if (!isAway() || journey().isAt(CROSS_ACT_FLAG)) return usual;
  // Wars B and C keep this table, war A has its own, and any other event yields 0, which makes
  // showManor draw nothing.
  CfgType table = CfgType::NETBATTLE_PVE_FORTDATA;
  switch (journey().event()) {
    case CROSS_ACT_ALLIANCE_WAR_A:
      table = CfgType::NETBATTLE_ALLIANCE_WAR_FORTDATA;
      break;
    case CROSS_ACT_ALLIANCE_WAR_B:
    case CROSS_ACT_ALLIANCE_WAR_C:
      break;
    default:
      return 0;
  }
  const Value& row = cfgStore().row(table, fort.fortId);
  // The radius counts tiles to either side of the middle one: radiusX 2 gives 5 tiles, 5 * 247 =
  // 1235. A fort without a row rules no land.
  return row ? (2 * row["radiusX"].toNumber() + 1) * tile : 0;
}

/// Under everything that stands on the land; its edge spreads over it again and again.
void fortressMapCell::showManor(const mapCellData& cell) {
  constexpr double seconds = 20;
  const double width = manorWidth(cell);
  if (width <= 0) return;
  const int64_t state = cell.getOccState();
  const std::string picture = state == OCC_STATE_HOSTILE  ? "manor2.png"
                              : state == OCC_STATE_ALLIED ? "manor3.png"
                                                          : "manor1.png";
  // Built once, then only repainted, so the spreading edge does not start over at each refresh.
  // The scale stretches the picture to the width: one 660 wide is scaled by 10 to reach 6600.
  if (!manor_) {
    auto& land = map().ground().layer(MapLayer::ground).make<Image>(picture);
    land.setPosition(node().position());
    land.setScale(width / land.size().width);
    // As a child of the land the edge inherits its scale, so its own scale of 1 covers the land
    // exactly.
    auto& edge = land.make<Image>(picture);
    edge.setPosition({land.size().width / 2, land.size().height / 2});
    // It drops to nothing at once, grows to full size in 20 seconds, and begins again.
    edge.run(Action::forever(Action::sequence({Action::scaleTo(0, 0), Action::scaleTo(seconds, 1)})));
    manor_ = land;
  }
  // The casts hold because manor_ is only ever set to the Image made above, and the edge is its
  // first child. Keep the edge in front if the land gets more children.
  auto& land = static_cast<Image&>(*manor_);
  land.setPicture(picture);
  static_cast<Image&>(*land.children().front()).setPicture(picture);
}

/// A famous general is tried here.
void fortressMapCell::showGeneral(const mapCellData& cell) {
  const auto fort = cell.getFortData();
  // A fort that the player's alliance is giving up shows no general, even while start is 1.
  const bool isTried = fort && fort->famdata && fort->start == 1 && !isBeingLeft(cell);
  const std::string type = cell.getFortDef()["herotype"].toText();
  show(
      more, isTried ? type : "",
      [type] {
        auto general = std::make_unique<Node>();
        general->make<AnimNode>("shenjiang_texiao_shilian").play("idle");
        general->make<Image>(fmt::format("shenjiang_tu_texiao_{}.png", type));
        // Up 10 and down 10 in 3 seconds; the two moves cancel out, so the figure does not drift.
        general->run(
            Action::forever(Action::sequence({Action::moveBy(1.5, {0, 10}), Action::moveBy(1.5, {0, -10})})));
        return general;
      },
      {0, 200}, 8);
}

/// The alliance that holds a fort of the flag battle earns points again and again.
void fortressMapCell::showCapture(const mapCellData& cell) {
  // Once the countdown is over both the bar and the points go, even if the capture record is still
  // there.
  const bool earns = cell.capture && cell.capture->capCountDown.left() > 0;
  if (earns)
    showBar(bar,
            {.until = cell.capture->capCountDown, .seconds = double(cell.capture->capTime), .drains = true},
            {0, 190});
  else
    showBar(bar, {});
  // The number of points is the look, so a change from 5 to 8 writes the text anew. The factory
  // may hold the cell by reference because show() calls it before returning.
  show(
      score, earns ? std::to_string(cell.capture->addScore) : "",
      [&cell]() -> std::unique_ptr<Node> {
        return std::make_unique<Text>(formatText("morePoints"_text, cell.capture->addScore),
                                      TextStyle{.size = 18, .bold = true, .outline = 1.5});
      },
      {0, 222}, 10);
}

// ---------------------------------------------------------------- stations

void stationMapCell::refreshKind(const mapCellData& cell) {
  const auto lord = cell.getOverLordData();
  showMain(stationPicture(cell));
  if (lord)
    showPlate({.name = withAlliance(lord->familyName, lord->name), .lord = &*lord});
  else
    hidePlate();
  // Runs at each refresh with the current fortPoint; leave() undoes it by the same tile.
  map().part<MapRoads>().joinStation(tile(), cell.fortPoint);
}

void stationMapCell::leave() {
  mapCellBase::leave();
  map().part<MapRoads>().leaveStation(tile());
}

void stationMapCell::playBuilt() {
  auto effect = std::make_unique<effectAni>("scene_buildStation");
  effect->setPosition(centre() + Vec2{0, 28});
  effect->setScale(0.7);
  effect->playBuildStation();
  node().add(std::move(effect), 9);
  // showMain gives the building this name, so there is something to drop only after refreshKind
  // has shown a picture.
  Node* icon = node().find("icon");
  if (!icon) return;
  // Lifted by 80 and then moved down by 80, the building lands where it stood, while it shrinks
  // from 1.2 to its normal size.
  icon->setY(icon->position().y + 80);
  icon->setScale(1.2);
  icon->run(Action::parallel({Action::moveBy(0.3, {0, -80}, Ease::in), Action::scaleTo(0.3, 1)}));
}

// ---------------------------------------------------------------- the throne

void throneMapCell::refreshKind(const mapCellData& cell) {
  showMain(thronePicture(cell));
  constexpr double drawnFor = 7;  // tiles along each side
  // The picture is drawn for seven tiles: on a node nine tiles wide it is scaled by 9 / 7, about
  // 1.29. showMain has to run first, since it makes the icon.
  widget("icon").setScale(node().size().width / (drawnFor * map().ground().land().tileSize().width));
  const auto holder = cell.getThroneData();
  if (journey().isOnMap() && holder)
    showPlate({.name = withAlliance(holder->shorName, textOrTid(holder->name)),
               .lord = &*holder,
               .tellsProtection = false});
  else
    hidePlate();
  const auto& contest = kingdomState().throne_create;  // at home
  // At home the kingdom's own record of the contest decides, if there is one; otherwise the status
  // comes from the tile.
  const int64_t status = contest && !journey().isOnMap() ? contest->Thronr_type : cell.throneStatus;
  showShield(status == THRONE_CLOSED || status == THRONE_HAS_KING || journey().isAt(CROSS_ACT_ALLIANCE_WAR_C),
             4);
  playStrategy();
}

// Takes the next strategy, plays it, and calls itself when that one ends, until takeThroneStrategy
// gives 0.
void throneMapCell::playStrategy() {
  struct Effect {
    const char* anim;
    Vec2 offset;
  };
  static constexpr Effect effects[] = {{"lapidation", {-230, -100}},
                                       {"BowShoot", {-100, -70}},
                                       {"FuleBom", {-70, 0}},
                                       {"Destruction", {-70, 0}}};
  constexpr int rounds = 5;
  const int64_t next = takeThroneStrategy();
  if (next == 0) return;
  // Strategies count from 1, the table from 0: strategy 1 is lapidation, 4 is Destruction. A
  // negative number becomes huge as a size_t and so fails the range test as well.
  const size_t strategy = size_t(next - 1);
  // A number without an effect is passed over, and the one after it is taken at once.
  if (strategy >= std::size(effects)) return playStrategy();
  auto& effect = node().make<AnimNode>(effects[strategy].anim);
  effect.setZ(me::Z_POPUP);
  effect.setPosition(centre() + effects[strategy].offset);
  effect.play(0, true);
  // The callback keeps its own count: four loop ends take it from 5 to 1 and return, the fifth
  // removes the effect and moves on.
  effect.onLoopEnd(own([this, &effect, left = rounds]() mutable {
    if (--left > 0) return;
    effect.remove();
    playStrategy();
  }));
}
