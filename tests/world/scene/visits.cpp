// Coming and going, marks, taps, the move of the city and the land of the cross server.
#include <fmt/format.h>
#include "model/PlayerData.h"
#include "model/records/cross.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "tests/journey.h"
#include "tests/world/scene/MapStage.h"
#include "world/actions/tileMenu.h"
#include "world/scene/CityMove.h"
#include "world/scene/MapMarks.h"
#include "world/scene/MapTaps.h"

namespace {

// Plays the world map as a client would: server messages go in through stage.receive, taps and
// drags through the stage, and the outcome is read from what is shown, from the parts of map() or
// from stage.sent. Each case enters the map before it sends news, since the news is judged by what
// the scene makes of it. Player data is altered through change() before the step that should
// notice it. Short waits let time pass between a message and what is drawn or sent because of it.
TEST_F(MapTest, theCompassPointsHomeFromAfar) {
  change(user()).majorCityCrood = {300, 320};
  enterMap({300, 320});
  EXPECT_FALSE(stage.shows("worldCompass"));
  map().jumpTo({300, 350});
  EXPECT_EQ(stage.text("disTxt"), "30 tiles");
  EXPECT_GT(stage.find("compassIco")->rotation(), 0);  // up and to the right
  stage.tap("worldCompass");
  EXPECT_EQ(map().ground().centre(), (Tile{300, 320}));
}

TEST_F(MapTest, theFlagBattleCountsDownWhateverElseHappens) {
  enterMap();
  stage.receive(MsgType::CROSS_FLAG_READY, R"({"countdown": 60000})");
  // An unrelated message in between must leave the countdown standing; it goes when
  // CROSS_FLAG_READY_OVER comes.
  stage.receive(MsgType::CHANGE_HEAD, R"({"head": 1})");
  EXPECT_TRUE(stage.shows("flagCountdown"));
  stage.receive(MsgType::CROSS_FLAG_READY_OVER, "{}");
  EXPECT_FALSE(stage.shows("flagCountdown"));
}

TEST_F(MapTest, theSmallMapMovesAlong) {
  enterMap();
  // Two of the three entries become marks. The third, at 1, 1, lies some 300 tiles away from the
  // others.
  stage.receive(MsgType::WORLD_MAP_VIEW, R"({"mini": [[300, 320, 1], [301, 321, 3], [1, 1, 9]]})");
  // A reference, so the size and positions read further down are those of the live list and not of
  // a copy.
  auto& marks = stage.find("Panel_miniMap")->children();
  ASSERT_EQ(marks.size(), 2u);
  const Vec2 before = marks[0]->position();
  stage.drag("mapGround", {100, 50});
  // Dragging the ground by 100 shifts a mark by 2, a fiftieth of the way.
  EXPECT_NEAR(marks[0]->position().x, before.x + 2, 0.01);
  // An answer without "mini" must not empty the small map.
  stage.receive(MsgType::WORLD_MAP_VIEW, "{}");
  EXPECT_EQ(marks.size(), 2u);
  stage.tap(stage.find("Panel_miniMap")->toScreen({20, 20}));
  stage.wait(0.5);
  EXPECT_FALSE(tileMenuPlace());  // of the land below it
}

TEST_F(MapTest, marksComeAndGo) {
  enterMap();
  // "list" fills the player's own marks and "family" those of the alliance; "read": 0 is what
  // makes hasUnread() true.
  stage.receive(MsgType::WORLD_MARK_LIST, R"({"list": [{"x": 300, "y": 321, "name": "Mill"}],
                                        "family": [{"x": 301, "y": 321, "type": 2, "read": 0}]})");
  // The tile already has a mark, so this one replaces its name instead of adding a second entry.
  stage.receive(MsgType::WORLD_MARK_ADD, R"({"list": [{"x": 300, "y": 321, "name": "Old mill"}]})");
  auto& marks = map().part<MapMarks>();
  ASSERT_EQ(marks.ownMarks().size(), 1u);
  EXPECT_EQ(marks.ownMarks().begin()->second.name, "Old mill");
  stage.wait(0.1);
  EXPECT_TRUE(stage.shows("ownMark") && stage.shows("allianceMark") && marks.hasUnread());
  stage.receive(MsgType::WORLD_MARK_DELETE, R"({"x": 300, "y": 321, "type": 0})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("ownMark"));
  stage.receive(MsgType::MAP_MARK_KING, R"({"list": [{"x": 300, "y": 321}]})");
  EXPECT_TRUE(stage.shows("kingMark"));
}

TEST_F(MapTest, strangersWhoTakeLandAreAskedAbout) {
  enterMap();
  openTileMenu({301, 321});
  // Two tiles of the same unknown uid arrive, yet one request for the view has to be enough for
  // both.
  for (const char* tile :
       {R"({"x": 301, "y": 321, "uid": 9, "state": 4})", R"({"x": 302, "y": 321, "uid": 9})"})
    stage.receive(MsgType::WORLD_POINT, tile);
  stage.wait(1);
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_VIEW, &Message::t), 1);
  // The answer brings the name in "list" and the tile in "plist"; the menu opened before must pick
  // up the name without being opened again.
  stage.receive(MsgType::WORLD_MAP_VIEW, R"({"list": [{"uid": 9, "name": "Tovar"}],
                                             "plist": [{"x": 301, "y": 321, "uid": 9, "state": 4}]})");
  EXPECT_NE(stage.text("tileInfo").find("Tovar"), std::string::npos) << stage.text("tileInfo");
}

TEST_F(MapTest, theThroneIsAskedAboutFirst) {
  enterMap(THRONE_TILE);
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3})");  // as every sign-in brings it
  // News nobody asked for opens no menu. The tap below sends the request, and its answer opens it.
  EXPECT_FALSE(tileMenuPlace());
  stage.tap("mapGround");
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_THRONE_CREATE, &Message::t), 1);
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3})");
  EXPECT_EQ(tileMenuPlace(), THRONE_TILE);
  stage.tap("mapGround");
  stage.tap("mapGround");  // again, but he doesn't wait for the answer
  openWorldTile({606, 600});
  stage.wait(1);
  stage.receive(MsgType::WORLD_MAP_VIEW);
  // The answer to the two taps comes after another tile was opened, so it must not pull the menu
  // back to the throne.
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3})");
  EXPECT_EQ(tileMenuPlace(), (Tile{606, 600}));
}

TEST_F(MapTest, theHeartsOfThePeopleAreWatched) {
  enterMap(THRONE_TILE);
  EXPECT_TRUE(stage.shows("dome"));
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 2, "fsn": "OAK", "fnm": "Oakheart"})");
  EXPECT_FALSE(stage.shows("dome"));
  openTileMenu(THRONE_TILE);
  // The braces are doubled because fmt would take single ones for placeholders; the one {} left
  // takes the hearts. The message says "st": 2 each time.
  const auto tellHearts = [this](int hearts) {
    stage.receive(
        MsgType::WORLD_THRONE_MORALE,
        fmt::format(R"({{"st": 2, "msc": 100, "list": [{{"fnm": "Oakheart", "sc": {}}}]}})", hearts));
  };
  tellHearts(20);
  // Emptied so that the count covers just the 61 seconds that follow: the request is repeated in
  // that time, but once.
  stage.sent.clear();
  stage.wait(61);
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_THRONE_MORALE, &Message::t), 1);
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3, "kingName": "Sigrun"})");
  // This still says "st": 2 after the throne went to 3, and the dome must stay all the same.
  tellHearts(0);
  EXPECT_TRUE(stage.shows("dome"));
  EXPECT_EQ(stage.text("throne_king_name"), "Sigrun");
}

TEST_F(MapTest, newsOfATrialLeaveThePlayerWhereHeIs) {
  constexpr const char* trial = R"({"id": 1, "hp": 5, "cnm": 2, "tm": 90000})";
  const Tile fort{300, 300};
  enterMap(fort);
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
                R"({"x": 300, "y": 300, "type": 103, "name": "Oaks", "mine": 1, "start": 1})");
  stage.receive(MsgType::WORLD_FORT_HERO_RANK, trial);  // his army has fought there
  EXPECT_FALSE(tileMenuPlace());
  stage.tap("mapGround");
  EXPECT_NE(stage.lastSent(MsgType::WORLD_FORT_HERO_RANK), "");
  // The first answer opens the menu, the second must leave it open at the same place rather than
  // toggle it.
  for (int i = 0; i < 2; i++) {
    stage.receive(MsgType::WORLD_FORT_HERO_RANK, trial);
    EXPECT_EQ(tileMenuPlace(), fort);
  }
  EXPECT_TRUE(stage.shows("Button_open_fort_exper"));
  // With "start" at 0 the button goes, but the menu stays on the fort.
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
                R"({"x": 300, "y": 300, "type": 103, "name": "Oaks", "mine": 1, "start": 0})");
  EXPECT_FALSE(stage.shows("Button_open_fort_exper"));
  EXPECT_EQ(tileMenuPlace(), fort);
  openTileMenu({302, 306});
  stage.receive(MsgType::WORLD_FORT_HERO_RANK, trial);
  EXPECT_EQ(tileMenuPlace(), (Tile{302, 306}));

  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
                R"({"x": 300, "y": 300, "type": 103, "name": "Oaks", "mine": 1, "start": 1})");
  // Tapped by tile, so the fort's answer is still due when the second tile is chosen.
  for (const Tile next : {fort, Tile{302, 306}}) map().part<MapTaps>().tap(next);
  stage.receive(MsgType::WORLD_FORT_HERO_RANK, trial);  // he has tapped elsewhere before it came
  EXPECT_EQ(tileMenuPlace(), (Tile{302, 306}));
}

TEST_F(MapTest, theRestAfterATrialIsNotPaidForOnceItIsOver) {
  enterMap({300, 300});
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
                R"({"x": 300, "y": 300, "type": 103, "name": "Oaks", "mine": 1, "start": 1})");
  // The rest lasts 30000 ms. After 1 second confirming still sends the request; after 40 the rest
  // has run out while the box stood open, and nothing may be sent.
  for (const double wait : {1, 40}) {
    stage.tap("mapGround");
    stage.receive(MsgType::WORLD_FORT_HERO_RANK, R"({"id": 2011, "cnm": 2, "tm": 900000, "cd": 30000})");
    stage.tap("Button_open_once");
    stage.wait(wait);
    // Without this the request of the first round would count in the second.
    stage.sent.clear();
    stage.tap("onceADayBox/btn_ok");
    EXPECT_EQ(stage.hasSent(MsgType::WORLD_FORT_CLEAR_TIME), wait < 30);
    stage.receive(MsgType::WORLD_FORT_CLEAR_TIME);
  }
}

TEST_F(MapTest, theCityMovesOnlyToFreeLandOfItsOwn) {
  enterMap();
  change(user()).movecity = 3;
  // Tells of a block of two by two tiles, x0 and x0 + 1 by 319 and 320, all of uid 7 in the given
  // state.
  const auto own = [this](int x0, int state) {
    std::string points;
    for (int x = x0; x < x0 + 2; x++)
      for (int y = 319; y < 321; y++)
        points += fmt::format(R"({}{{"x": {}, "y": {}, "type": 0, "uid": 7, "state": {}}})",
                              points.empty() ? "" : ",", x, y, state);
    stage.receive(MsgType::WORLD_MAP_VIEW, "{\"plist\": [" + points + "]}");
  };
  own(320, 2);
  own(326, 1);
  // 321 is in the block of state 2 and may be taken, 327 is in the one of state 1, and nothing was
  // told of 303.
  for (const auto& [x, may] : {std::pair{321, true}, {327, false}, {303, false}}) {
    openCityMove({x, 320});
    stage.wait(0.1);
    EXPECT_EQ(stage.find("btn_ok")->enabled(), may) << x;
    EXPECT_FALSE(stage.shows("btnPanel"));
    EXPECT_EQ(stage.text("text_num"), "1,000 gems");
    stage.tap("btn_cancel");
    EXPECT_TRUE(stage.shows("btnPanel"));
  }
  openCityMove({331, 320});
  EXPECT_FALSE(stage.find("btn_ok")->enabled());
  own(330, 2);  // told of as he gets there
  EXPECT_TRUE(stage.find("btn_ok")->enabled());
  openCityMove({327, 320});
  // The shift between the two places on screen, so the drag brings 321 to where 327 was.
  const Vec2 back = map().ground().pointOf({327, 320}) - map().ground().pointOf({321, 320});
  stage.drag("mapGround", back);
  change(user()).diamond = 2000;
  stage.tap("btn_ok");
  // The first tap only asks; the move is sent once the box is confirmed.
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_MAP_MOVE_CITY));
  stage.tap("onceADayBox/btn_ok");
  const Value c = parseJson(stage.lastSent(MsgType::WORLD_MAP_MOVE_CITY));
  EXPECT_EQ((Tile{c["x"].toInt(), c["y"].toInt()}), (Tile{321, 320}));
}

TEST_F(MapTest, whoGoesStraightToTheCrossServerSeesItsHud) {
  // This puts rune_Btn on the map at home, so its absence later says something.
  change(taskState()).newBtnIDs.insert(BTN_ID_RANK);
  enterMap();
  EXPECT_TRUE(stage.shows("rune_Btn"));
  beAway();
  change(user()).curSceneId = SCENE_CROSS_WORLD;
  change(user()).lansize = 0;
  change(user()).Maxlansize = 10;
  openWorldMap({.targetPos = Tile{40, 41}});
  stage.wait(0.1);
  EXPECT_EQ(stage.text("land"), "0/10");
  EXPECT_FALSE(stage.shows("rune_Btn"));
}

TEST_F(MapTest, theCrossServerHasALandOfItsOwn) {
  enterMap();
  change(user()).curSceneId = SCENE_CROSS_WORLD;
  // 99 is no kind with a land of its own here and gets the same file as the net battle.
  for (const auto& [kind, file] : {std::pair{int64_t(CROSS_ACT_NETBATTLE), "maps/netMap.tmx"},
                                   {int64_t(CROSS_ACT_FLAG), "maps/flag.tmx"},
                                   {int64_t(99), "maps/netMap.tmx"}}) {
    beAway(kind);
    openWorldMap({.targetPos = Tile{40, 41}});
    stage.wait(1);
    EXPECT_EQ(map().ground().file(), file);
    EXPECT_EQ(map().ground().land().columns(), 101);
    EXPECT_EQ(map().ground().centre(), (Tile{40, 41}));
  }
  beAway();
  openWorldMap({.targetPos = Tile{40, 41}});
  stage.wait(1);
  stage.receive(MsgType::WORLD_MAP_VIEW,
                R"({"plist": [{"x": 40, "y": 41, "type": 106, "name": "tid91900"}]})", crossConn());
  stage.wait(0.3);
  // The number in the name fits the tile: 40 * 10000 + 41 = 400041. The "tid91900" of the message
  // has become readable text.
  EXPECT_EQ(stage.text("nameBg[400041]"), "The Emperor's city");
  beAtHome();
  change(user()).curSceneId = SCENE_WORLD;
  openWorldMap({.targetPos = Tile{300, 320}});
  stage.wait(1);
  // Back home the ground has to be loaded anew, with 1201 columns in place of 101.
  EXPECT_EQ(map().ground().land().columns(), 1201);
}

}  // namespace
