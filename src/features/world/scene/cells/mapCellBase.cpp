/*
 * Keeps what stands on one tile in step with the server's record. refresh() reads the record and
 * runs refreshKind, refreshContent and refreshLandState in that order; they give each part a look,
 * and show() replaces a node only if its look differs from the one kept in parts_. refreshContent
 * may also run alone and then reads the record itself. The nameplate hangs on the map's labels
 * layer instead of the cell's node, so it is made, placed and removed apart from the other parts.
 */
#include "world/scene/cells/mapCellBase.h"

#include <fmt/format.h>

#include "common/blocks/countdown.h"
#include "common/effects/mAnimation.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/constants.h"
#include "rules/placePictures.h"

/// The sign at a city on the map, and what it says.
struct CityStatusIcon {
  std::string_view img;
  TextId text;
};
/// By kind of protection; the last is that of a captive lord.
static constexpr CityStatusIcon cityStatusIcons[] = {
    {"waicheng_tubiao_xin_huang.png", "protectionOfNewLords"_text},
    {"waicheng_tubiao_mianzhan_huang.png", "truce"_text},
    {"waicheng_tubiao_shou_zi.png", "underGuard"_text},
    {"waicheng_tubiao_lx.png", "cityFallen"_text}};

mapCellBase::mapCellBase(Node& node, WorldMapView& map, Tile tile) : View(node), map_(map), tile_(tile) {}

void mapCellBase::refresh() {
  const auto cell = getCellData(tile_);
  // Without a record everything stays as it was last shown.
  if (!cell) return;
  // The building has to exist before refreshContent, which hides it behind a guest or a boss.
  refreshKind(*cell);
  refreshContent();
  refreshLandState(*cell);
}

void mapCellBase::leave() { hidePlate(); }

// An invisible node still leaves the plate on its own layer, and a kind may have more elsewhere;
// the virtual leave() takes these away.
void mapCellBase::hide() {
  node().setVisible(false);
  leave();
}

// ---------------------------------------------------------------- parts

Node* mapCellBase::show(Part part, const std::string& look, Callback<std::unique_ptr<Node>()> make,
                        Vec2 offset, int64_t z) {
  // The first use of a part creates an entry with an empty look and no node, so asking for an
  // empty look then does nothing and returns null.
  Shown& shown = parts_[part];
  // With the same look the offset, the layer and the factory are all ignored. Whatever should
  // change the node must therefore be part of the look, or be set by the caller on the node
  // returned.
  if (shown.look == look) return shown.node;
  if (shown.node) shown.node->remove();
  shown = {look};
  if (look.empty()) return nullptr;
  // The cell's node owns the part and parts_ keeps a plain pointer, so take a part away only
  // through show(), which clears that pointer too.
  shown.node = &node().add(make(), z);
  shown.node->setPosition(centre() + offset);
  return shown.node;
}

// The picture may be captured by reference, since the factory runs before show() returns.
Node* mapCellBase::show(Part part, const std::string& picture, Vec2 offset, int64_t z) {
  return show(
      part, picture, [&picture] { return std::make_unique<Image>(picture); }, offset, z);
}

void mapCellBase::showMain(const std::string& picture) {
  if (Node* building = show(main, picture)) {
    // Kinds look the building up by this name, to scale it or to let it drop.
    building->setName("icon");
    building->setAnchor({0.5, 0});
    // Replaces the centred place that show() gave it: the foot of the picture stands in the middle
    // of the node's lower edge.
    building->setPosition({centre().x, 0});
  }
}

void mapCellBase::showBar(Part part, const Lasting& lasting, Vec2 offset, Callback<void()> onEnd) {
  // No time left, as with an empty deadline, means an empty look, which removes the bar.
  const bool runs = lasting.until.left() > 0;
  // Its bar keeps running; only the end may have moved.
  Node* panel = show(
      part, runs ? "bar" : "", [] { return engine().layouts.load("waaa.csb"); }, offset, 10);
  if (!panel) return;
  auto& icon = widgetBelow<Image>(*panel, "icon");
  icon.setVisible(!lasting.icon.empty());
  if (!lasting.icon.empty()) icon.setPicture(lasting.icon);
  // Set on each call, also for a bar that is kept, so a new deadline takes effect without a new
  // layout.
  countDown(widgetBelow<Text>(*panel, "Text_time"), lasting.until,
            {.bar = widgetBelow<Bar>(*panel, "LoadingBar_time"),
             .wholeSeconds = lasting.seconds,
             .drains = lasting.drains,
             .onEnd = own([this, part, onEnd] {
               // The bar goes before onEnd runs. showDiggers puts up the next bar in this same
               // part from there; in the other order that new bar would be removed.
               show(part, "");
               onEnd();
             })});
}

void mapCellBase::showShield(bool on, double scale) {
  if (Node* dome = show(shield, on ? "protect" : "", [] {
        auto made = std::make_unique<AnimNode>("protect");
        made->setName("dome");
        made->play();
        // Set on each call because the scale is not part of the look. The dome is three quarters
        // as high as wide: 4 gives 4 by 3.
        return made;
      }))
    dome->setScale(scale, scale * 0.75);
}

// ---------------------------------------------------------------- names

/// From the left: captivity, protection, banner, name.
void mapCellBase::showPlate(const Plate& plate) {
  // The plate is built and placed once; later calls only fill its row anew.
  if (!plate_) {
    plate_ = map_.ground().layer(MapLayer::labels).add(engine().layouts.load("mapPlate"));
    plate_->setName("nameBg");
    plate_->tag = node().tag;
    // On a node 200 high the plate lies 100 - 16 = 84 below the node's position.
    plate_->setPosition(node().position() - Vec2{0, node().size().height / 2 - 16});
  }
  Node& row = widgetBelow(*plate_, "row");
  row.removeChildren();
  const auto icon = [&row](std::string_view name, std::string_view picture) -> Image& {
    auto& image = row.make<Image>(picture);
    image.setName(std::string(name));
    image.setFits(true);
    image.setSize({24, 24});
    return image;
  };
  const auto status = [&](std::string_view name, const CityStatusIcon& sign) {
    icon(name, sign.img);
    row.make<Text>(std::string(sign.text), TextStyle{.size = 16, .outline = 1.5}).setColor(COLOR_BEIGE);
  };
  const overLordData* lord = plate.lord;
  // Without a lord both signs are left out, and the plate holds only banner and name.
  if (lord && lord->hasCityMaster()) status("captiveIcon", cityStatusIcons[3]);
  // Types above 2 share the third sign: type 5 picks index 2. The cap also keeps protection from
  // reaching index 3, the sign of a captive.
  if (lord && lord->isProtected() && plate.tellsProtection)
    status("protectIcon", cityStatusIcons[std::min<int64_t>(lord->protectedType, 2)]);
  if (plate.banner > 0)
    icon("Image_flag", cfgStore().row(CfgType::FAMILY_BANNER_LIST, plate.banner)["icon"].toText() + ".png");
  auto& name = row.make<Text>(plate.name, TextStyle{.size = 18, .bold = true, .outline = 1.5});
  name.setName("name");
  const bool isOwn = lord && lord->uid == user().uid;
  name.setColor(isOwn ? COLOR_LIGHT_GREEN : Color{255, 255, 255});
  // Comes after the row is filled, since it takes the row's width: a row of 150 makes a plate of
  // 170.
  plate_->setSize({row.size().width + 20, plate_->size().height});
}

void mapCellBase::hidePlate() {
  if (plate_) plate_->remove();
}

// ---------------------------------------------------------------- what changes most

void mapCellBase::refreshContent() {
  // Read again here because the diggers' bar calls this method by itself when it ends.
  const auto cell = getCellData(tile_);
  if (!cell) return;
  showTroops(*cell);
  showDiggers(*cell);
  // Clip and speed are fixed when the figure is made, so a figure that stays keeps both through
  // later refreshes.
  const auto figure = [](const std::string& name, std::string_view clip, double speed) {
    return [name, clip, speed]() -> std::unique_ptr<Node> {
      auto made = std::make_unique<AnimNode>(name);
      made->play(clip);
      made->setSpeed(speed);
      return made;
    };
  };

  const std::string guest = eventAnimation(*cell);
  const bool isWagon = guest.ends_with("wagon");
  show(event, guest, figure(guest, isWagon ? "move2" : "", isWagon ? 1 : 0.5), {0, -16});

  // How fast the goods are gathered.
  show(
      eventLevel, isWagon ? cell->getEventDef()["caijilv"].toText() : "",
      [this, &cell]() -> std::unique_ptr<Node> {
        auto badge = engine().layouts.load("zzzaaa.csb");
        widgetBelow<Text>(*badge, "Text_Level").setText(cell->getEventDef()["caijilv"].toText());
        return badge;
      },
      {30, -36}, 1);

  const std::string monster = bossAnimation(*cell);
  // These four play the clip idle2; the rest get an empty clip name.
  const bool isGreat =
      std::ranges::count(std::initializer_list<std::string_view>{"boss_bing_81", "boss_bing_83",
                                                                 "boss_bing_84", "xinmian_nianshou_dalong"},
                         monster);
  // Another boss in the place of one that has gone comes slowly.
  const bool isNew = !parts_[boss].node;
  show(boss, monster, figure(monster, isGreat ? "idle2" : "", isNew ? 1 : 0.5), {0, -16});
  // The building gives way to a guest or a boss and comes back once both names are empty.
  if (parts_[main].node) parts_[main].node->setVisible(guest.empty() && monster.empty());
  showDefence(*cell);
}

/// Those who gather from an event, and a garrison.
void mapCellBase::showTroops(const mapCellData& cell) {
  std::string mark;
  if (const auto troop = cell.getEventTroop()) {
    // Any other value counts as the player's own troop. Without a troop the mark stays empty and
    // the sign goes.
    constexpr int64_t ally = 0, enemy = -1, stranger = -2;
    mark = troop->occ == ally                              ? "shijian_zhanling_mengyou.png"
           : troop->occ == enemy || troop->occ == stranger ? "shijian_zhanling_dieren.png"
                                                           : "shijian_zhanling_ziji.png";
  }
  if (Node* sign = show(occupier, mark, {0, 62}, 5)) sign->setScale(0.5);
  const bool isThrone = cell.pointType == POINT_THRONE;
  // The offset is applied only when the look changes. That suffices, as the throne has a picture
  // of its own.
  show(garrison,
       !cell.getStationTroop() ? ""
       : isThrone              ? "wangzuo_zhushou_datu.png"
                               : "waicheng_zhuzha_bing_xiao.png",
       isThrone ? Vec2{0, 120} : Vec2{0, 10}, 5);
}

/// One find after the other, until they have gone.
void mapCellBase::showDiggers(const mapCellData& cell) {
  const auto troop = cell.getArchTroop();
  const double period = troop && troop->occ == 1 ? troop->archBookTime : 0;
  // Also keeps a period of 0 out of the division below.
  if (period <= 0) {
    show(diggers, "");
    return;
  }
  // The countdown is in milliseconds and covers all finds. With 250000 left and a period of 60,
  // 250 mod 60 leaves 10 seconds to the next find; exactly 240 seconds leaves 0, which stands for
  // a whole period.
  const double left = std::fmod(double(troop->countdown.left()) / 1000, period);
  showBar(diggers,
          {.until = Deadline::seconds(left > 0 ? left : period),
           .seconds = period,
           .icon = "waicheng_tubiao_kaogu_zhufang.png"},
          {0, 44}, own([this] { refreshContent(); }));
}

/// What its owner has put up, and who guards it.
void mapCellBase::showDefence(const mapCellData& cell) {
  // The choice yields a temporary, which this reference keeps alive to the end of the method, long
  // enough for the factory.
  const Value& row = cell.hasDefenseEvent() ? cell.getDefenseEventDef() : Value();
  // Both numbers are in the look, so a change of either the defence or its guard builds the place
  // anew.
  show(defence, row ? fmt::format("{} {}", cell.devId, cell.devAdornment) : "",
       [&cell, &row]() -> std::unique_ptr<Node> {
         auto place = std::make_unique<Node>();
         place->make<Image>(row["icon"].toText() + ".png");
         auto& level = place->make<Text>(row["level"].toText(), TextStyle{.size = 20, .outline = 1});
         level.setPosition({-30, -34});
         const std::string skin =
             cfgStore().row(CfgType::SKIN_STRENGTHEN, cell.devAdornment)["lord"].toText();
         // Adornment 0 means no guard; an adornment whose row names no figure gets the plain lord.
         if (cell.devAdornment) {
           auto& guard = place->make<mAnimation>(skin.empty() ? "lord" : skin);
           guard.playAni("move2");
           guard.setScale(0.8);
           guard.setPosition({-60, -20});
         }
         return place;
       },
       {0, 10});
}

/// Land that rests from war, or that its owner is giving up.
void mapCellBase::refreshLandState(const mapCellData& cell) {
  // One deadline, gtime, serves both the rest from war and the giving up; isWarFree and isGivingUp
  // tell which is meant.
  const bool isLand = cell.origin != 1 && cell.gtime.left() > 0;
  show(warFree, isLand && cell.isWarFree() ? "waicheng_tubiao_mianzhan.png" : "", {0, 40}, 6);
  const bool isAway = journey().isAway();
  // In this war each cell uses the bar for its boss's lock, or clears it, and nothing below
  // applies.
  if (isAway && journey().isAt(CROSS_ACT_ALLIANCE_WAR_B)) {
    const auto locked = cell.getBossData();
    return showBar(bar, {.until = locked ? locked->lockTime : Deadline(), .seconds = 60, .drains = true},
                   {0, 30});
  }
  if (cell.pointType != POINT_LAND && cell.pointType != POINT_STRONGHOLD) return;
  // Only the owner sees the countdown; to others the land looks as before.
  const bool leaves = isLand && cell.isGivingUp() && cell.ownerId == user().uid;
  showBar(leaving,
          {.until = leaves ? cell.gtime : Deadline(), .seconds = isAway ? 600.0 : 1800.0, .drains = true},
          {0, 30});
}
