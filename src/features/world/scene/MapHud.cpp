/*
 * Ties the buttons and displays of the world map to their actions and to the state. init() binds
 * buttons and messages; from then on each shift of the map passes through onMove(), which carries
 * along the minimap, the compass and the coordinates. The minimap is drawn anew only when an area
 * answer brings marks, and is merely shifted in between. refresh() sets what depends on the
 * player's state and ends with an empty move.
 */
#include "world/scene/MapHud.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/countdown.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "hud/Hud.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/soldiers.h"
#include "model/records/tasks.h"
#include "model/state/soldiers.h"
#include "model/state/tasks.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/placePictures.h"
#include "shell/shell.h"
#include "tables/rankings.h"
#include "world/actions/actions.h"
#include "world/scene/MapMarks.h"

/// The server tells no more often than this how the forts stand.
static constexpr double fortListKeeps = 20;

void MapHud::init() {
  auto& hud = scene().part<Hud>();
  hud.bind("homeBtn", [this](Node&) { map().closeClouds([] { openCityLoading(); }); });
  hud.bind("map_signBtn", [](Node&) { openMarkList(); });
  hud.bind("rune_Btn", [this](Node&) {
    // One button for two things: it ends a search whose finds are shown, and otherwise opens the
    // choice of a target.
    auto& marks = scene().part<MapMarks>();
    marks.showsFound() ? marks.endSearch() : openTargetSearch();
  });
  hud.bind("fortBtn", [this](Node&) {
    // An answer that came at 100 serves until 120, and up to then the list opens without asking.
    // The time counts from the answer, not from the tap.
    if (engine().now() < fortsKeepUntil_) return openFortList();
    request(build::WORLD_FORTRESS_INIT(), own([this](const Value&) {
              fortsKeepUntil_ = engine().now() + fortListKeeps;
              openFortList();
            }),
            {.answer = MsgType::WORLD_FORTRESS_FAMILY_INIT});
  });
  hud.bind("netbattleBtn_gift",
           [](Node&) { journey().isAt(CROSS_ACT_FLAG) ? openFlagRewards() : openBattleRewards(); });
  hud.bind("netbattleBtn_rank", [](Node&) { openRankings(RankType::NETBATTLE_PERSON); });
  hud.bind("worldCompass", [this](Node&) { map().jumpTo(user().majorCityCrood); });
  hud.bind("Button_treat", [](Node&) { openQuickTreatment(); });
  bindVoice();

  using enum MsgType;
  onScene(WORLD_MAP_VIEW, [this](const Value& c) {
    // Answers without marks leave the old ones in place.
    if (c.has("mini")) drawMinimap(c["mini"]);
  });
  onScene({ROLE_ORIGIN_UPDATE}, [this] { map().jumpTo(user().majorCityCrood); });
  onScene(CROSS_FLAG_READY, [this](const Value& c) {
    const Deadline begins(c["countdown"]);
    Node& banner = widget("flagCountdown");
    // With no time left the banner is hidden, even if an earlier message has shown it.
    banner.setVisible(begins.left() > 0);
    countDown(widget<Text>("timer"), begins, {.onEnd = [&banner] { banner.setVisible(false); }});
  });
  onScene({CROSS_FLAG_READY_OVER}, [this] { widget("flagCountdown").setVisible(false); });
  onScene({CROSS_SEVER_ONEXIT}, [this] { map().closeClouds([] { openCityLoading(); }); });
  shows([this] { refresh(); });
}

void MapHud::refresh() {
  widget<Image>("home_btn_icon").setPicture(ownCityPicture());
  widget("rune_Btn").setVisible(taskState().newBtnIDs.contains(BTN_ID_RANK) && !journey().isOnMap());
  refreshQuickTreat();
  // A move by nothing leaves the minimap marks where they are but brings compass and coordinates
  // up to date.
  onMove({});
}

/// The banner belongs to the battle that the player leaves.
void MapHud::onHide() { widget("flagCountdown").setVisible(false); }

void MapHud::onSecond() { RedPoint::set(widget("fortBtn"), map().part<MapMarks>().hasUnread()); }

/// Each switch stands for the other state; both are on the same place.
void MapHud::bindVoice() {
  struct Switch {
    const char *on, *off;
    void (sdkBridge::*turnOn)();
    void (sdkBridge::*turnOff)();
    TextId onTip, offTip;
  };
  static constexpr Switch switches[] = {
      {"Button_openMic", "Button_closeMic", &sdkBridge::openMic, &sdkBridge::closeMic, "microphoneIsOn"_text,
       "microphoneIsOff"_text},
      {"Button_openSpeaker", "Button_closeSpeaker", &sdkBridge::openSpeaker, &sdkBridge::closeSpeaker,
       "youHearOthers"_text, "youHearNobody"_text}};
  for (const Switch& one : switches) {
    // Called twice per switch, once for each direction. A click acts, then swaps the button with
    // its partner and locks that one, so that a quick second tap doesn't switch straight back.
    const auto bind = [this](const char* button, const char* other, void (sdkBridge::*turn)(), TextId tip) {
      onClick(button, [this, button, other, turn, tip] {
        (client().sdk.*turn)();
        showTip(tip);
        me::swapPanels(widget(button), widget(other));
        widget(other).lockClicks(1);
      });
    };
    bind(one.on, one.off, one.turnOn, one.onTip);
    bind(one.off, one.on, one.turnOff, one.offTip);
  }
}

// ---------------------------------------------------------------- where the player is

void MapHud::onMove(Vec2 by) {
  constexpr double scale = 50;
  // Needs the same scale as drawMinimap(), or the marks would drift from their places: 100 points
  // on the land are 2 here.
  for (auto& mark : minimap_.children()) mark->setPosition(mark->position() + by * (1 / scale));
  updateCompass();
  const Tile at = map().ground().centre();
  // Each step of a drag comes through here; the text is written only when another tile has reached
  // the middle.
  if (at == shown_) return;
  shown_ = at;
  setText("coord", fmt::format("({},{})", at.x, at.y));
}

/// Points to the player's city while that is out of sight.
void MapHud::updateCompass() {
  const Rect view = map().ground().view();
  const Vec2 home = map().ground().pointOf(user().majorCityCrood), at = home - Vec2{view.x, view.y};
  constexpr double below = 54;
  // Counted from the lower left corner of the view, with margins that let the city's point lie
  // somewhat outside: in a view 1000 wide it is still near at x 1150 and far at 1151.
  const bool isFar =
      at.x + 124 < 0 || at.y + 170 < below || at.x - 150 > view.width || at.y - 70 > view.height - below;
  Node& compass = widget("worldCompass");
  compass.setVisible(isFar);
  if (!isFar) return;
  const Vec2 way = home - view.centre();
  // With x first the angle starts at straight up: a city above gives 0, one to the right 90, one
  // to the left -90.
  widget("compassIco").setRotation(std::atan2(way.x, way.y) * 180 / M_PI);
  setText("disTxt", formatText("someTiles"_text, me::formatThousands(std::floor(marchDistance(
                                                     map().ground().centre(), user().majorCityCrood)))));
}

void MapHud::drawMinimap(const Value& marks) {
  constexpr double scale = 50;
  constexpr std::string_view pictures[] = {"xiaoditu_ziji.png", "xiaoditu_lianmeng.png",
                                           "xiaoditu_dieren.png", "xiaoditu_yaosai.png",
                                           "xiaoditu_yaosai.png"};
  // Marks are placed around what the player sees now, so a drag between question and answer
  // doesn't put them in the wrong place.
  const Vec2 middle{minimap_.size().width / 2, minimap_.size().height / 2},
      seen = map().ground().view().centre();
  minimap_.removeChildren();
  for (const Value& mark : marks.items()) {
    // A mark is x, y and kind. Kinds count from 1, so kind 3 takes the third picture, and numbers
    // outside the list are passed over.
    const int64_t kind = mark[2].toInt();
    if (kind < 1 || kind > std::ssize(pictures)) continue;
    auto& image = minimap_.make<Image>(pictures[kind - 1]);
    image.setScale(0.4);
    // A place 500 points right of the centre stands 10 points right of the minimap's middle.
    image.setPosition(middle +
                      (map().ground().pointOf({mark[0].toInt(), mark[1].toInt()}) - seen) * (1 / scale));
  }
}

// ---------------------------------------------------------------- the cross server

void MapHud::refreshQuickTreat() {
  const auto& offer = soldierState().crossQuickTreat;
  // The offer may be missing, so it is tested first; the labels below read it only when all three
  // conditions hold.
  const bool isShown = offer && offer->show && journey().isAway();
  widget("Button_treat").setVisible(isShown);
  if (!isShown) return;
  setText("timesTxt", std::to_string(offer->times));
  countDown(widget<Text>("treatTimer"), offer->countdown);
}
