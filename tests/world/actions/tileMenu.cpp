// The options of a tile as a player uses them.
#include "world/actions/tileMenu.h"

#include "model/PlayerData.h"
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/state/alliance.h"
#include "model/state/looks.h"
#include "model/state/soldiers.h"
#include "tests/world/scene/MapStage.h"

namespace {

// Sets the player's city at 300,300 and the map nearby, with 50 soldiers of 101 at home. Without
// soldiers the attack button would not lead to a march.
class TileMenu : public MapTest {
 protected:
  TileMenu() {
    change(user()).x = change(user()).y = 300;
    enterMap({300, 320});
    change(soldierState()).soldierData.put(101, std::make_shared<soldierNumData>(101, 50));
  }
  /// What the server tells of a tile, and the player's tap on it.
  void open(const std::string& point) {
    // The point is set into plist as it is; its uid 9 ties it to the player named in list, from
    // whom the menu takes the name.
    stage.receive(
        MsgType::WORLD_MAP_VIEW,
        R"({"list": [{"uid": 9, "name": "A&B<img", "centerId": 10105}], "plist": [)" + point + "]}");
    // The tap reads its place from the same JSON, so it meets the tile just told of.
    const Value c = parseJson(point);
    openTileMenu({c["x"].toInt(), c["y"].toInt()});
    stage.wait(0.5);
  }
  // State 1 is a stranger's tile here; the tests below use 2 for the player's own and 4 for an
  // ally's.
  static constexpr const char* hostileCity = R"({"x": 301, "y": 320, "type": 100, "uid": 9, "state": 1})";
};

TEST_F(TileMenu, asksBeforeAnAttackEndsTheShield) {
  // A shield of type 0 has to be given up by a request of its own, sent along with the march's
  // path.
  change(looksState()).protectedType = 0;
  change(looksState()).protectedTime = Deadline(60'000);
  open(hostileCity);
  stage.tap("Button_Battle");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_cancel");
  // lastSent gives an empty string if no such message has gone out, so this says that declining
  // sends nothing.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_PATH), "");
  open(hostileCity);
  stage.tap("Button_Battle");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_CANCEL_PROTECTED), "{}");
  EXPECT_NE(stage.lastSent(MsgType::WORLD_MAP_PATH), "");
  EXPECT_FALSE(stage.shows("Button_Battle"));
}

TEST_F(TileMenu, asksBeforeAnAttackEndsAnyOtherShield) {
  // With another type the question is the same, but agreeing sends the path alone.
  change(looksState()).protectedType = 1;
  change(looksState()).protectedTime = Deadline(60'000);
  open(hostileCity);
  stage.tap("Button_Battle");
  stage.wait(0.5);
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_PATH), "");
  stage.tap("MessageBox/btn_ok");
  EXPECT_NE(stage.lastSent(MsgType::WORLD_MAP_PATH), "");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_CANCEL_PROTECTED), "");  // the march itself ends it
}

TEST_F(TileMenu, staysOpenWhereNobodyCanMarch) {
  // With nobody to send, the tap neither asks for a path nor closes the menu.
  change(soldierState()).soldierData.clear();
  open(hostileCity);
  stage.tap("Button_Battle");
  EXPECT_TRUE(stage.shows("Button_Battle"));
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_PATH), "");
}

TEST_F(TileMenu, stationsNoMoreInAnAllysCityThanFindRoom) {
  stage.receive(MsgType::ROLE_PROPERTY_UPDATE, R"({"list": [{"name": "BingliAdd", "value": 1000}]})");
  open(R"({"x": 301, "y": 320, "type": 100, "uid": 9, "state": 4})");
  stage.tap("Button_Station");
  // 5000 - 4990 leaves room for 10, fewer than the 50 soldiers at home, so 10 are proposed.
  stage.receive(MsgType::WORLD_CITY_TEAM_VIEW, R"({"nowSolider": 4990, "maxSoliderNum": 5000})");
  stage.receive(MsgType::WORLD_MAP_PATH, "{}");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_TroopsNum"), "10/");
}

TEST_F(TileMenu, asksNothingAsLongAsAllMarchesAreOut) {
  change(looksState()).protectedType = 1;
  change(looksState()).protectedTime = Deadline(60'000);
  // One march is allowed and the army below takes it. The shield would bring up the question, but
  // it must not be asked while no march could follow.
  change(user()).propertyValue.set("TroopsAdd", 1);
  stage.receive(MsgType::WORLD_ARMY_DP, R"({"list": [{"id": 5, "uid": 7, "status": 44, "ox": 302}]})");
  open(hostileCity);
  for (const char* button : {"Button_Battle", "Button_ArchBattle"}) {
    stage.tap(button);
    stage.wait(0.5);
    EXPECT_FALSE(stage.shows("MessageBox")) << button;
  }
  // The army is gone, and the menu that stayed open lets the same button ask again.
  stage.receive(MsgType::WORLD_MAP_ARMY_REMOVE_TABLE, R"({"list": [{"id": 5}]})");
  stage.tap("Button_Battle");
  EXPECT_TRUE(stage.shows("MessageBox"));
}

TEST_F(TileMenu, showsNamesAsTheyAre) {
  // The name holds characters that mean something in markup. They must come through unchanged both
  // in the name's own text and within the longer tile text.
  open(hostileCity);
  EXPECT_EQ(stage.text("Text_Name"), "A&B<img");
  EXPECT_NE(stage.text("tileInfo").find("A&B<img"), std::string::npos) << stage.text("tileInfo");
}

TEST_F(TileMenu, tellsOnlyTheOwnerHowStrongHisDefenceIs) {
  const auto hold = [](const char* more) {
    return R"({"x": 301, "y": 320, "type": 110, "uid": 9, "strongHoldLv": 1, )" + std::string(more) + "}";
  };
  // The owner sees the figures. Others see a share rounded up, 501 of 2,000 being 25.05% and so
  // 26%, or question marks if the server sent no defence.
  for (const auto& [more, defence] : {std::pair{R"("state": 2, "strongHoldDef": 500)", "500/2,000"},
                                      {R"("state": 1, "strongHoldDef": 501)", "26%"},
                                      {R"("state": 1)", "????"}}) {
    open(hold(more));
    EXPECT_EQ(stage.text("Text_Name"), "A&B<img");
    EXPECT_EQ(stage.text("Text_Hp"), defence) << more;
  }
}

TEST_F(TileMenu, staysOpenUntilThePlayerIsSureToGiveLandUp) {
  open(R"({"x": 301, "y": 320, "type": 0, "uid": 9, "state": 2})");
  stage.tap("Button_GiveUp");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_cancel");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_DROP_POINT), "");
  // The menu is not opened again here, so the second tap works only if declining has left it open.
  stage.wait(0.5);
  stage.tap("Button_GiveUp");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_DROP_POINT), R"({"x":301,"y":320})");
  EXPECT_FALSE(stage.shows("Button_GiveUp"));
}

TEST_F(TileMenu, isOfOneTileAndFollowsIt) {
  open(hostileCity);
  EXPECT_EQ(tileMenuPlace(), (Tile{301, 320}));
  const Vec2 before = stage.find("mapOptMenuLayer/fixLayout")->position();
  // The menu has to move with the ground; 30 allows for some difference in the distance.
  stage.drag("mapGround", {0, 200});
  EXPECT_NEAR(stage.find("mapOptMenuLayer/fixLayout")->position().y, before.y + 200, 30);
  // Opening for another tile replaces the first menu, and after closing there is no place at all.
  openTileMenu({300, 322});
  EXPECT_EQ(tileMenuPlace(), (Tile{300, 322}));
  closeTileMenu();
  EXPECT_EQ(tileMenuPlace(), std::nullopt);
}

TEST_F(TileMenu, listsTheArmiesThatStay) {
  // Army 6 stands on 302 and must not be listed for 301, hence no second cell.
  stage.receive(MsgType::WORLD_ARMY_DP, R"({"list": [
      {"id": 5, "uid": 9, "name": "Itzel", "shorName": "OAK", "status": 44, "ox": 301, "oy": 320},
      {"id": 6, "uid": 9, "name": "Other", "status": 44, "ox": 302, "oy": 320}]})");
  open(hostileCity);
  EXPECT_EQ(stage.text("stationCell[0]/stationText"), "(OAK)Itzel");
  EXPECT_EQ(stage.find("stationCell[1]"), nullptr);
  // An army that arrives later joins the open list without another tap.
  stage.receive(MsgType::WORLD_ARMY_DP_UPDATE, R"({"list": [
      {"id": 7, "uid": 9, "name": "Late", "status": 44, "ox": 301, "oy": 320}]})");
  EXPECT_EQ(stage.text("stationCell[1]/stationText"), "Late");
  // Armies leave in two ways, by removal and by going into battle. When both are gone the whole
  // panel disappears.
  stage.receive(MsgType::WORLD_MAP_ARMY_REMOVE_TABLE, R"({"list": [{"id": 7}]})");
  stage.receive(MsgType::WORLD_BATTLE_INFO, R"({"id": 5})");
  EXPECT_FALSE(stage.shows("stationInfo"));
}

TEST_F(TileMenu, tellsWhoFightsForTheThrone) {
  map().jumpTo(THRONE_TILE);
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 1, "fsn": "OAK", "fnm": "Oaken Shield"})");
  openTileMenu(THRONE_TILE);
  EXPECT_FALSE(stage.shows("rank_1"));
  // The ranks appear with the morale message, one for each alliance in its list: two here, so no
  // third.
  stage.receive(
      MsgType::WORLD_THRONE_MORALE,
      R"({"st": 1, "msc": 100, "list": [{"fnm": "Oaken Shield", "sc": 40}, {"fnm": "Wolves", "sc": 30}]})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("rank_2"));
  EXPECT_FALSE(stage.shows("rank_3"));
  stage.shot("throneInfo");
  // The open menu turns from the fight to the king when the state changes.
  stage.receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3, "kingName": "Maren"})");
  stage.wait(0.1);
  EXPECT_TRUE(stage.shows("Panel_king"));
}

TEST_F(TileMenu, keepsTheButtonsThatThePlayerTouches) {
  open(hostileCity);
  // The same node must remain when armies arrive; a button built anew would lose the finger that
  // is on it.
  const Node* attack = stage.find("Button_Battle");
  stage.receive(MsgType::WORLD_ARMY_DP,
                R"({"list": [{"id": 5, "uid": 9, "status": 44, "ox": 301, "oy": 320}]})");
  EXPECT_EQ(stage.find("Button_Battle"), attack);
}

TEST_F(TileMenu, unmarksWhatThePlayerMay) {
  // The tile bears two marks, the player's own of type 0 and the alliance's of type 1.
  stage.receive(MsgType::WORLD_MARK_LIST,
                R"({"list": [{"x": 301, "y": 320}], "family": [{"x": 301, "y": 320, "type": 1}]})");
  // At degree 4 the alliance's mark is out of reach, so the tap deletes the player's own at once.
  change(allianceState()).familyDegree = 4;
  open(hostileCity);
  stage.tap("Button_SignCancel");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MARK_DELETE), R"({"x":301,"y":320,"type":0})");
  stage.sent.clear();
  // At degree 1 both could go, so nothing is sent until the player has picked one.
  change(allianceState()).familyDegree = 1;
  open(hostileCity);
  stage.tap("Button_SignCancel");
  stage.wait(0.5);
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MARK_DELETE), "");
  stage.tap("img_mark2");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MARK_DELETE), R"({"x":301,"y":320,"type":1})");
}

}  // namespace
