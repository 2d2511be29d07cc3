/*
 * Sets round buttons in an arc around a tapped building or resource spot. `open` closes a menu
 * that stands around something else, then `show` remembers the target and its icon, makes the
 * buttons, spreads them out and shifts everything into the room the layout leaves. A tap on a
 * button only hands its option to `choose`; nothing here carries an option out. Target and icon
 * are held weakly, so either may go while the menu is open. The icon stays lit from `show` until
 * `onExit`.
 */
#include "city/buildings/buildingOptMenuLayer.h"

#include <numbers>

#include "city/buildings/optionMenu.h"
#include "common/Client.h"
#include "common/me.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "model/Ask.h"
#include "model/records/items.h"
#include "model/state/items.h"
#include "model/text.h"
#include "rules/city.h"
#include "rules/runes.h"
#include "tables/goods.h"

namespace {

// How the button of an option looks. An option without a row gets no button.
struct Look {
  std::string_view option, icon;
  TextId label;
};
// The order of the rows has no bearing on the menu, which follows the options it is given. The
// caravan's label is empty because `showCaravan` writes its title.
constexpr Look looks[] = {
    {BTN_INFO, "zhucheng_anniu_xiangqing_zhengchang.png", "info"_text},
    {BTN_UPGRADE, "zhucheng_anniu_shengji_zhengchang.png", "upgrade"_text},
    {BTN_DEFENSE, "zhucheng_chenfang_zhengchang.png", "closed"_text},
    {"build", "zhucheng_jz_zhengchang.png", "build"_text},
    {BTN_BUILD2, "zhucheng_jz_zhengchang.png", "makeIt"_text},
    {"spy", "zhucheng_zhencha_zhengchang.png", "closed"_text},
    {BTN_TRAIN, "zhucheng_xl_zhengchang.png", "train"_text},
    {BTN_TRAIN2, "zhucheng_xl_zhengchang.png", "makeIt"_text},
    {BTN_STUDY, "zhucheng_yj_zhengchang.png", "research"_text},
    {BTN_TREAT, "zhucheng_yiliao_zhengchang.png", "heal"_text},
    {"collect", "zhucheng_anniu_xiangqing_zhengchang.png", "info"_text},
    {BTN_LOG, "zhucheng_xx_zhengchang.png", "incidents"_text},
    {BTN_CHANGE, "zhucheng_zhuanhuan_zhengchang.png", "convert"_text},
    {BTN_GAHTER, "zhucheng_cj_1_zhengchang.png", "gather"_text},
    {BTN_MINING, "zhucheng_cj_zhengchang.png", "gather"_text},
    {"stop", "zhucheng_anniu_quxiao.png", "closed"_text},
    {BTN_FASTER, "zhucheng_anniu_jiasu_1.png", "atOnce"_text},
    {BTN_FASTER_ITEM, "zhucheng_anniu_jiasu.png", "speedUp"_text},
    {BTN_FARMER, "zhucheng_sc_1_zhengchang.png", "workers"_text},
    {BTN_INBUILDING, "zhucheng_fp_1_zhengchang.png", "workers"_text},
    {BTN_HORSE, "zhucheng_mache_zhengchang.png", ""},
    {BTN_TAX, "zhucheng_shuishou_zhengchang.png", "taxes"_text},
    {BTN_ALLIANCESHOP, "zhucheng_anniu_shangchang_1.png", "allianceShop"_text},
    {BTN_GUARD, "zhucheng_jianshou_zhengchang.png", "protection"_text},
    {BTN_WAR, "zhucheng_mz_zhengchang.png", "allianceWar"_text},
    {BTN_BOAT, "zhucheng_anniu_jianchuan.png", "warships"_text},
    {BTN_SAILING, "zhucheng_anniu_hanghai1.png", "voyages"_text},
    {BTN_ALTAR, "zhucheng_anniu_fuwen.png", "theRunes"_text},
    {"relic", "zhucheng_anniu_souxun.png", "theRunes"_text},
    {BTN_TRAIT, "zhucheng_anniu_texing.png", "searchHere"_text},
    {"worship", "zhucheng_anniu_fuwen_gongfeng.png", "worship"_text},
    {BTN_SKIN, "zhucheng_skin_zhengchang_btn.png", "looks"_text},
    {BTN_HERO, "hero_btn.png", "heroes"_text},
    {BTN_CHALLENGE, "shiyan_btn.png", "heroQuest"_text},
    {BTN_FUHUO, "fuhuo_btn.png", "revive"_text},
    {BTN_SOLDIERSGUARD, "zhucheng_guardbtn.png", "guards"_text},
    {BTN_SOLDIERSINFO, "zhucheng_guardinfo.png", "army"_text},
    {BTN_HORNOR, "zhucheng_rongyu.png", "honourPoints"_text},
    {BTN_EXPEDITION, "zhucheng_anniu_yuanzheng.png", "contests"_text},
    {BTN_BOATPVP, "zhucheng_yuanzheng.png", "contests"_text},
};

// Speeding up with items is ringed wherever it is offered, the tax only while some is left to
// collect.
bool isRinged(std::string_view option, std::string_view guideButton) {
  return option == guideButton || option == BTN_FASTER_ITEM || (option == BTN_TAX && isTaxLeft());
}

// One city look in the bag that still has its red point is enough.
bool hasNewCityLook() {
  return std::ranges::any_of(itemState().pkg, [](const auto& entry) {
    return entry.second->redPoint && entry.second->getDef()["useType"].toInt() == USE_CITY_LOOK;
  });
}

// Decides on the red dot, which only the rune search and the looks can get.
bool hasNews(std::string_view option) {
  if (option == BTN_TRAIT) return isRuneFreeSearchReady();
  return option == BTN_SKIN && hasNewCityLook();
}

}  // namespace

// If the old target has gone, its weak reference is null and matches nothing, so that menu is
// replaced as well.
bool buildingOptMenuLayer::open(Content content) {
  if (auto* open = winMgr::getWindow<buildingOptMenuLayer>()) {
    if (open->target_ == &content.target) return false;
    open->close();
  }
  constexpr int64_t belowWindows = 0;
  winMgr::addWindow(makeView<buildingOptMenuLayer>(), belowWindows).show(std::move(content));
  return true;
}

void buildingOptMenuLayer::init() {
  // This is how `closeBuildingMenu` reaches the menu without knowing the window.
  client().answer(Ask::hideMenu, own([this] { close(); }));
  // Once a second, so that the time left on the caravan's button counts down.
  every(1, [this](double, bool) { showCaravan(); });
  every(0, [this](double, bool) {
    if (!target_) close();  // a spot that is exhausted, a site that was called off
  });
}

// The action has to stop before the colour is reset, or it would go on tinting the icon.
static void putOut(Node& icon) {
  icon.stopActions();
  icon.setColor({});
}

void buildingOptMenuLayer::onExit() {
  // The icon may have gone before the menu does.
  if (icon_) putOut(*icon_);
}

// The order matters: `fanOut` counts the buttons that `addOption` has made, and `place` needs the
// size that `fanOut` gives the arc.
void buildingOptMenuLayer::show(Content content) {
  target_ = content.target;
  icon_ = content.icon;
  putOut(*icon_);  // the tap has lit it
  me::highlightNode(*icon_);
  setText("buildName", content.title);
  for (std::string_view option : content.options) addOption(option, content);
  shows([this] { showCaravan(); });
  fanOut();
  place(content.busy);

  constexpr double seconds = 0.1;
  // `y` is the height to start from. The plate starts at full height and only stretches sideways,
  // to 1.1 and back to 1; the arc starts at nothing and grows both ways. Each takes 0.2 seconds in
  // all.
  const auto popIn = [](Node& node, double y) {
    node.setScale(0, y);
    node.run(Action::sequence({Action::scaleTo(seconds, 1.1, y ? y : 1.1), Action::scaleTo(seconds, 1)}));
  };
  popIn(plate_, 1);
  popIn(menus_, 0);
}

void buildingOptMenuLayer::addOption(std::string_view option, const Content& content) {
  const Look* look = std::ranges::find(looks, option, &Look::option);
  // Rows may list options that have no look; they are passed over without a gap in the arc.
  if (look == std::end(looks)) return;
  Button& button = menus_.add(cloneOf<Button>("option"));
  // `showCaravan` finds its button by this name.
  button.setName(std::string(option));
  button.setPictures(look->icon);
  if (!look->label.empty()) button.setTitle(look->label);
  // Each button takes its own copy of the callback, since `content` ends with `show`.
  button.onClick([choose = content.choose, option = button.name()] { choose(option); });
  widgetBelow(button, "buttonAni").setVisible(isRinged(option, content.guideButton));
  widgetBelow(button, "red").setVisible(hasNews(option));
  // Without a price, as when `gems` is left at 0, the text stays as the layout has it.
  if (option == BTN_FASTER && content.gems > 0)
    widgetBelow<Text>(button, "price").setText(me::formatThousands(content.gems));
}

/// Where the market's caravan is.
void buildingOptMenuLayer::showCaravan() {
  // Most menus have no such button, and the timer runs in them too.
  auto* horse = optional<Button>(BTN_HORSE);
  if (!horse) return;
  using enum packageData::Status;
  constexpr Color green{116, 255, 102}, red{232, 68, 68};
  const auto caravan = itemState().packageData;
  // No caravan at all counts as `none`, so the branch for `underWay` below can read its times
  // without another check.
  const int64_t status = caravan ? caravan->status : int64_t(none);
  horse->setPictures(status == none ? "zhucheng_mache_hui.png" : "zhucheng_mache_zhengchang.png");
  // The time left is divided by 1000 before it is formatted: 90000 becomes 90 seconds.
  horse->setTitle(status == underWay  ? me::formatTimeLeft(double(caravan->times.left()) / 1000)
                  : status == arrived ? "arrived"_text
                  : status == gone    ? "closed"_text
                                      : "");
  // The plain colour has to be set as well, because the same button may have been green or red a
  // second ago.
  horse->titleText().setColor(status == arrived ? green : status == gone ? red : Color{});
}

/// An arc whose middle is lowest.
void buildingOptMenuLayer::fanOut() {
  // Neighbours are 15 degrees apart on a circle of radius 420. With three buttons the outer ones
  // stand about 109 points to the side of the middle one and 14 higher; with two, each is 7.5
  // degrees off the middle, about 55 points.
  constexpr double radius = 420, step = 15 * std::numbers::pi / 180;
  const auto& buttons = menus_.children();
  // Without this, `buttons[0]` would not exist and the size minus one would wrap around.
  if (buttons.empty()) return;
  const Size button = buttons[0]->size();
  // Steps from the middle to the last button: 1 for three buttons, 1.5 for four.
  const double end = double(buttons.size() - 1) / 2;
  const auto placeAt = [&](double i) {
    return Vec2{radius * std::sin(i * step), radius * (1 - std::cos(i * step)) + button.height / 2};
  };
  // The last button is both the farthest out and the highest, so it alone gives the size. That
  // holds up to a quarter turn to each side, which is thirteen buttons.
  menus_.setSize({placeAt(end).x * 2 + button.width, placeAt(end).y + button.height / 2});
  for (size_t i = 0; i < buttons.size(); i++)
    buttons[i]->setPosition(placeAt(double(i) - end) + Vec2{menus_.size().width / 2, 0});
}

static void keepWithin(const Rect& room, Node& node) {
  // How far to move along one axis. In a room from 0 to 640, a box from -20 to 180 moves by 20 and
  // one from 600 to 700 by -60. If the box is larger than the room, the lower edge wins and the
  // other sticks out.
  const auto shift = [](double from, double to, double least, double most) {
    return std::max(least - from, std::min(0.0, most - to));
  };
  const Rect box = node.box();
  node.setPosition(node.position() + Vec2{shift(box.x, box.right(), room.x, room.right()),
                                          shift(box.y, box.top(), room.y, room.top())});
}

void buildingOptMenuLayer::place(bool busy) {
  const Size size = target_->size();
  // The target lies in another part of the scene, so its middle goes through screen coordinates to
  // reach those of this view.
  const Vec2 middle = node().fromScreen(target_->toScreen({size.width / 2, size.height / 2}));
  const bool isTall = size.height > 300;
  // The name stands 150 points above the middle, or 240 if busy; for a tall target it is 180 or
  // 270.
  plate_.setPosition(middle + Vec2{0, (isTall ? 180.0 : 150.0) + (busy ? 90 : 0)});
  menus_.setPosition(middle - Vec2{0, isTall ? 160.0 : 120.0});
  const Rect room = widget("room").box();
  // Plate and arc are shifted separately, so near an edge they need not stay centred on the target
  // or on each other.
  keepWithin(room, plate_);
  keepWithin(room, menus_);
}
