/*
 * Plays the messages about the kingdom: its court, treasury and policies, the throne's strategies,
 * and the marks on the map. A detail message of a given type makes the record, and later messages
 * change only the fields they carry, so a change that comes before its detail has nothing to work
 * on. Some effects also depend on the scene the player is in, which the tests set just before the
 * message.
 */
#include "model/records/kingdom.h"
#include "model/Ask.h"
#include "model/mapGeometry.h"
#include "model/records/map.h"
#include "protocol/codes.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, theCourtIsKnownByItsDegrees) {
  user.uid = 8;
  // Degree 1 makes Ada the king, and the uid sent as text must still match the player's own number
  // 8.
  receive(MsgType::KINGDOM_TYPE_DETAIL, R"({"type": 1, "kingWorlds": "Peace", "updateAble": 0,
      "list": [{"degree": 1, "uid": 5, "name": "Ada"}, {"degree": 4, "uid": "8"}]})");
  // The pointer is kept to show that the next messages change this same court.
  auto court = user.kingdom_OfficerData;
  ASSERT_TRUE(court);
  EXPECT_EQ(court->kingId, 5);
  EXPECT_EQ(court->myDegree, 4);

  receive(MsgType::KINGDOM_ADMIN_OFFICER, R"({"list": [{"degree": 1, "uid": 8}]})");
  // The new officers replace the old list, and king and own degree are worked out again from it.
  EXPECT_EQ(court->list.size(), 1u);
  EXPECT_EQ(court->kingId, 8);
  EXPECT_EQ(court->myDegree, 1);
  // Only result 1 changes the motto; a refusal comes with the new text too, which must not be
  // taken over.
  receive(MsgType::KINGDOM_CHANGE_MOTTO, R"({"result": 0, "kingWorlds": "War"})");
  EXPECT_EQ(court->kingWorlds, "Peace");
  receive(MsgType::KINGDOM_CHANGE_MOTTO, R"({"result": 1, "kingWorlds": "War", "updateAble": 1})");
  EXPECT_EQ(court->kingWorlds, "War");

  receive(MsgType::KINGDOM_TYPE_DETAIL, R"({"type": 1, "list": [{"degree": 2, "uid": 6}]})");
  // The new court has neither a king nor the player in it, so both values fall to 0. It is read
  // from the user again, since the pointer above belongs to the earlier detail.
  EXPECT_EQ(user.kingdom_OfficerData->kingId + user.kingdom_OfficerData->myDegree, 0);
}

TEST_F(ModelTest, treasuryAndPoliciesFollowTheirChanges) {
  receive(MsgType::KINGDOM_TYPE_DETAIL, R"({"type": 2, "food": 9, "salary": 1})");
  receive(MsgType::KINGDOM_GIVEN_ITEM, R"({"food": 4})");
  // The message tells what is left, so 4 replaces the 9 and is not taken from it. The salary is
  // not mentioned and stays.
  EXPECT_EQ(user.kingdon_foundationData->stock[0], 4);
  EXPECT_EQ(user.kingdon_foundationData->salary, 1);
  EXPECT_EQ(host.tips, Lines{"sentFromTreasury"});

  receive(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, R"({"crystal": 3})");
  // No policy record has come yet, and a change alone must not make one.
  EXPECT_FALSE(user.kingdom_policyData_national);
  receive(MsgType::KINGDOM_TYPE_DETAIL,
          R"({"type": 3, "myDegree": 2, "crystal": 5, "list": {"11": {"defId": 11}}})");
  user.curSceneId = SCENE_WORLD;  // in the city nothing moves
  receive(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH,
          R"({"crystal": 3, "x": 4, "y": 5, "list": {"11": {"defId": 11, "countdown": 60}}})");
  EXPECT_EQ(user.kingdom_policyData_national->crystal, 3);
  // The countdown of a policy comes in seconds and is kept in milliseconds, unlike that of the
  // throne's strategies, which is used as sent.
  EXPECT_EQ(user.kingdom_policyData_national->list[11]->countdown.left(), 60'000);
  EXPECT_EQ(toJson(host.asked[Ask::jumpToPoint]), R"([{"x":4,"y":5}])");
}

TEST_F(ModelTest, throneStrategiesShowWhereTheThroneIsInView) {
  receive(MsgType::WORLD_THRONE_STRATEGY, R"({"countdown": 1500, "list": [{"defId": 2, "strgCD": 4000}]})");
  EXPECT_EQ(user.throne_Strategy->countdown.left(), 1500);
  EXPECT_EQ(user.throne_Strategy->Strategy.at(0).strgCD.left(), 4000);

  // The throne's cell has to be on the map, or there would be no place to show a strategy. The
  // scene then decides: what starts while the player is in the city is dropped and not kept for
  // later.
  putMapCell(std::make_shared<mapCellData>(THRONE_TILE, POINT_THRONE));
  user.curSceneId = SCENE_CITY;
  receive(MsgType::WORLD_THRONE_STRATEGY_START, R"({"type": 1, "strategyId": 2})");
  EXPECT_TRUE(user.throneStrategyQueue.empty());
  user.curSceneId = SCENE_WORLD;
  receive(MsgType::WORLD_THRONE_STRATEGY_START, R"({"type": 1, "strategyId": 3})");
  EXPECT_EQ(user.throneStrategyQueue, std::deque<int64_t>{3});
}

TEST_F(ModelTest, theKingsMarksGiveWayToThePlayersOwn) {
  receive(MsgType::MAP_MARK_KING, R"({"list": [{"x": 1, "y": 2, "txt": "a"}]})");
  // Each list replaces the one before, so the mark at (1, 2) goes. On one tile the player's own
  // mark wins over the king's, whether that comes before it ("b") or after it ("d").
  receive(MsgType::MAP_MARK_KING,
          R"({"list": [{"x": 3, "y": 4, "txt": "b"}, {"x": 3, "y": 4, "txt": "c", "mine": true},
                                               {"x": 3, "y": 4, "txt": "d"}]})");
  EXPECT_EQ(user.markKingPos.size(), 1u);
  EXPECT_EQ(user.markKingPos[me::tileToKey({3, 4})]->txt, "c");
}

TEST_F(ModelTest, marksGoToTheMap) {
  // A full list first clears both kinds of marks, so that none from before remain. The language
  // makes the name go through the text lookup.
  receive(MsgType::WORLD_MARK_LIST, R"({"list": [{"x": 1, "y": 2, "name": "tid5", "language": 1}]})");
  EXPECT_TRUE(host.asked.contains(Ask::clearSignPoints) && host.asked.contains(Ask::clearAllianceMarks));
  EXPECT_EQ(toJson(host.asked[Ask::addSignPoint]), R"([[{"x":1,"y":2},"resolved tid5"]])");
  receive(MsgType::WORLD_MARK_ADD, R"({"family": [{"x": 3, "y": 4}]})");
  EXPECT_EQ(host.asked[Ask::addAllianceMark].size(), 1u);
  receive(MsgType::WORLD_MARK_DELETE, R"({"type": 1, "x": 3, "y": 4})");
  EXPECT_TRUE(host.asked.contains(Ask::removeAllianceMark));
  // Changes to alliance marks, under family or with type 1, are silent; only the player's own give
  // a tip.
  EXPECT_TRUE(host.tips.empty());
  receive(MsgType::WORLD_MARK_ADD, R"({"list": [{"x": 3, "y": 4}]})");
  receive(MsgType::WORLD_MARK_DELETE, R"({"type": 0, "x": 3, "y": 4})");
  EXPECT_EQ(host.tips, (Lines{"markedOnMap", "markRemoved"}));
}
