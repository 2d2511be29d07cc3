// A day of play, from signing in to signing in again.
#include <algorithm>
#include <optional>

#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/plotWork.h"
#include "model/records/alliance.h"
#include "model/records/buildings.h"
#include "model/records/chat.h"
#include "model/records/forts.h"
#include "model/records/items.h"
#include "model/records/mail.h"
#include "model/records/map.h"
#include "model/records/rallies.h"
#include "model/records/soldiers.h"
#include "model/records/tasks.h"
#include "model/records/techs.h"
#include "model/state/activities.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/chat.h"
#include "model/state/items.h"
#include "model/state/mail.h"
#include "model/state/rallies.h"
#include "model/state/soldiers.h"
#include "model/state/tasks.h"
#include "model/state/techs.h"
#include "practice/day.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

// Plays a recorded day against the client's state. The steps must be taken in order, and the
// position in the day outlives a new sign-in, because signing in replaces the stage but not the
// fixture.
class DayTest : public testing::Test {
 protected:
  /// As the player starts the game: nothing of an earlier run is left.
  void signIn() {
    // Replaces any earlier stage, so the second sign-in of a test starts from a fresh one before
    // the account's messages go in.
    stage.emplace();
    for (const Message& message : richAccount()) gameConn().receive(message);
    initFortDatas();  // as the city does when it opens
  }

  /// What the servers say next; the name is there for the reader.
  void next(std::string_view name) {
    ASSERT_LT(at, day.size());
    // The name is compared with the recorded one, so a step left out or moved fails here and not
    // in some later check. A failed ASSERT leaves only this helper; the test itself goes on.
    const DayStep& step = day[at++];
    ASSERT_EQ(step.name, name);
    // Cleared before the step's messages go in, so hasSent afterwards speaks only of what this
    // step and the lines after it caused.
    stage->sent.clear();
    for (const Message& message : step.messages) (step.cross ? crossConn() : gameConn()).receive(message);
  }

  /// Nothing stays on the screen once the tips have faded.
  void expectNoWindow() {
    // The wait comes first because tips are still on the screen after many steps and would count
    // as something left over.
    stage->wait(3);
    for (const auto& layer : engine().scene().children()) EXPECT_TRUE(layer->children().empty());
    EXPECT_TRUE(engine().overlay().children().empty());
  }

  bool hasSent(MsgType type) const { return stage->hasSent(type); }

  const std::vector<DayStep> day = dayOfPlay();
  size_t at = 0;
  std::optional<Stage> stage;
};

}  // namespace

TEST_F(DayTest, theStateFollowsEverythingThatHappens) {
  signIn();
  EXPECT_EQ(buildingState().building.size(), 50u);
  EXPECT_EQ(allianceState().familyMemberList.size(), 100u);
  EXPECT_EQ(mailState().mailList.size(), 200u);
  EXPECT_EQ(activityState().activityList.size(), 30u);
  EXPECT_GE(worldMapData().mapCellDatas.size(), 2000u);
  EXPECT_EQ(getMyOverLordData()->name, "Aldric");
  EXPECT_EQ(buildingState().centerBuild->getDef()["level"].toInt(), 18);
  // The centre's level sets a limit for the types listed in its extValue, and the account must
  // keep within them to be a possible one.
  for (const auto& [type, limit] : buildingState().centerBuild->getDef()["extValue"].fields())
    EXPECT_LE(buildingState().buildingTypeNum[type].toInt(), limit.toInt()) << type;
  // A defId without a definition would make later lookups fail far from the cause, so buildings
  // and items are checked one by one here.
  for (const auto& [plot, built] : buildingState().building) EXPECT_TRUE(built->getDef()) << plot;
  for (const auto& [uid, item] : itemState().pkg) EXPECT_TRUE(item->getDef()) << item->defId;
  expectNoWindow();

  // ---- building
  next("a house is begun");
  ASSERT_TRUE(buildingState().buildingDateLine[10016]);
  EXPECT_EQ(buildingState().buildingDateLine[10016]->countdown.left(), 20'000);
  // The clock alone finishes nothing: after 20 seconds the countdown stands at 0, but the work
  // stays listed until the server says that the house stands.
  stage->skip(20);
  EXPECT_EQ(buildingState().buildingDateLine[10016]->countdown.left(), 0);
  next("the house stands");
  EXPECT_FALSE(buildingState().buildingDateLine[10016]);
  EXPECT_EQ(buildingState().building[10016]->getDef()["type"].text(), BUILDING_TYPE_HOUSE);
  EXPECT_EQ(user().idlefarmer, 30);

  next("the town centre grows");
  EXPECT_EQ(workOn(4001).state, BUILD_STATE_UPLEVEL);
  EXPECT_EQ(countBuildingDateLine(BUILDING_TYPE_CENTER), 1);
  next("allies help, and more workers come");
  EXPECT_EQ(buildingState().buildingDateLine[4001]->countdown.left(), 3'600'000);
  next("the town centre is larger");
  EXPECT_EQ(buildingState().centerBuild->getDef()["level"].toInt(), 19);
  EXPECT_EQ(user().grade, 486'000);
  expectNoWindow();

  // ---- soldiers and research
  next("archers are trained");
  EXPECT_EQ(soldierState().produceSoldierData[3003]->countdown.left(), 240'000);
  next("the archers are ready");
  // The finished training keeps its entry with num at 0, unlike the healing below, whose entry
  // disappears.
  EXPECT_EQ(soldierState().produceSoldierData[3003]->num, 0);
  EXPECT_EQ(soldierState().soldierData[302]->num, 2010);
  next("the wounded are healed");
  EXPECT_EQ(soldierState().revertingSoldiers[3005]->army[101]->num, 120);
  next("they are back");
  EXPECT_TRUE(soldierState().revertingSoldiers.empty());
  EXPECT_TRUE(soldierState().desableSoldiers.empty());
  next("masonry is researched");
  EXPECT_EQ(techState().techServerDatas[150107]->lockStatus, TECH_TECHING);
  next("masonry is known");
  EXPECT_EQ(techState().techServerDatas[150107]->lockStatus, TECH_FINISH);
  EXPECT_FALSE(techState().techServerDatas[150106]);

  // ---- shopping
  next("a shop opens");
  // Held across the purchase on purpose: the count of 2 read through it later shows that the
  // purchase updates this same object and does not replace it.
  auto speedUp = (*itemState().shopList[1])[1];
  EXPECT_TRUE(speedUp->canAfford());
  next("two speed-ups are bought");
  EXPECT_EQ(speedUp->buyed, 2);
  EXPECT_EQ(itemState().pkg[12]->incremental, 2);
  EXPECT_EQ(user().diamond, 5160);
  expectNoWindow();

  // ---- alliances
  next("the player leaves the alliance");
  EXPECT_EQ(allianceState().familyUid, 0);
  EXPECT_TRUE(allianceState().familyMemberList.empty());
  next("another one takes him in");
  EXPECT_EQ(allianceState().familyName, "Silver Tide");
  EXPECT_EQ(allianceState().familyList[502]->appalyStatus, 1);
  EXPECT_EQ(allianceState().familyMemberList.size(), 2u);
  next("they greet each other");
  EXPECT_EQ(chatState().msgFamilyInfo.back()->name, "Aldric");
  EXPECT_TRUE(chatState().familyMsgUnread);

  next("a rally gathers");
  EXPECT_EQ(allianceState().allianceConvergeHint.attack, 1);
  EXPECT_EQ(rallyState().teamArmyData[31]->attacker.leader, "Isolde");
  next("the player joins it");
  EXPECT_EQ(rallyState().teamArmyInfoData.size(), 2u);
  // Soldiers on the march no longer count as being in the city, so type 103 has no entry there;
  // the troop itself appears on the map with 90 seconds to go.
  EXPECT_FALSE(soldierState().soldierData[103]);
  EXPECT_EQ(worldMapData().troopData[900]->countdown.left(), 90'000);
  next("the fort falls");
  // One step has to bring several parts of the state into line: the troop is gone, the fort is
  // taken, the report is in the mail and the rally's hint is back to 0.
  EXPECT_TRUE(worldMapData().troopData.empty());
  EXPECT_EQ(worldMapData().fortDatas[6500450]->occ, 1);
  EXPECT_EQ(mailState().mailList[5001]->attacker.name, "Isolde");
  EXPECT_EQ(allianceState().allianceConvergeHint.attack, 0);
  expectNoWindow();

  // ---- the rewards of a chapter, then the next one, then the function that it opens: each waits for the
  // last
  std::vector<std::string> shown;
  // These answers stand in for the windows and only note their names. Since they never report that
  // they have closed, the loop below does that by calling playNextMsg.
  client().answer(Ask::ChapterRewardView,
                  ownerless([&](int64_t, const Value&) { shown.push_back("rewards"); }));
  client().answer(Ask::taskCaphterAni, ownerless([&](int64_t) { shown.push_back("chapter"); }));
  client().answer(Ask::onFunctionUnlocked, ownerless([&](int64_t) { shown.push_back("function"); }));
  next("a chapter is finished");
  for (const char* name : {"rewards", "chapter", "function"}) {
    // Exactly one name each time: two would mean that the next window did not wait for the one
    // before it.
    EXPECT_EQ(shown, std::vector<std::string>{name});
    shown.clear();
    userDataModel().playNextMsg();  // as each of them closes
  }
  EXPECT_TRUE(shown.empty());
  EXPECT_TRUE(taskState().newBtnIDs.contains(BTN_ID_FUNC32));
  expectNoWindow();

  // ---- to the cross server and back
  next("the way to the cross server opens");
  // The connection is reported by hand, after next() has cleared the sent messages. It makes the
  // client identify itself, and the request to enter follows once the cross server has answered.
  crossConn().report(NET_EVT_CONNECTED);
  EXPECT_TRUE(hasSent(MsgType::MSG_CROSS_PLAYER_AUTH));
  next("the cross server lets the player in");
  EXPECT_TRUE(hasSent(MsgType::MSG_CROSS_PLAYER_ENTRY));
  EXPECT_EQ(user().majorCityCrood, (Tile{50, 40}));
  EXPECT_TRUE(journey().isAway());
  // The map of the home server, with its 2,000 cells or more, has given way to that of the cross
  // server. The way back below must restore the city's own position too.
  EXPECT_EQ(worldMapData().mapCellDatas.size(), 1u);
  next("and home again");
  EXPECT_EQ(user().majorCityCrood, (Tile{612, 488}));
  EXPECT_EQ(user().lansize, 36);
  EXPECT_FALSE(journey().isAway());
  expectNoWindow();

  // ---- another device takes over; the game begins anew
  next("somebody signs in elsewhere");
  stage->wait(1);
  stage->tap("msgBox/btn_ok");
  expectNoWindow();
  // Empties the player's data at once, while the restart is reported only after the wait of a
  // little over a second.
  userDataModel().logoutAndRestart();
  EXPECT_EQ(user().uid, 0);
  stage->wait(1.1);
  EXPECT_TRUE(client().again());
  // The whole recorded day has been played, so a step added to it cannot go unnoticed.
  EXPECT_EQ(at, day.size());

  // The same account again: the first alliance is back, and the house built at plot 10016 and the
  // rally are gone. Anything left of the day would show up here.
  signIn();
  EXPECT_EQ(allianceState().familyName, "Oaken Shield");
  EXPECT_EQ(buildingState().building.size(), 50u);
  EXPECT_FALSE(buildingState().building[10016]);
  EXPECT_TRUE(rallyState().teamArmyData.empty());
  expectNoWindow();
}
