/*
 * Checks that rankings between servers are replaced by each message and that an auction price
 * changes only goods already listed.
 */
#include "model/records/cross.h"

#include "tests/model/ModelTest.h"

TEST_F(ModelTest, contestsAndTheAuctionAreListed) {
  receive(MsgType::CROSS_RANK, R"({"list": [{"server": 1, "name": "tid5@3"}]})");
  EXPECT_EQ(user.CrossSeverRank.at(0)->name, "resolved tid5@3");
  // Without content the old ranking goes rather than staying on show.
  receive(MsgType::CROSS_RANK);
  EXPECT_TRUE(user.CrossSeverRank.empty());
  receive(MsgType::CROSS_SEVER_SCORE_RANK, R"({"list": [{"item": [7, "90", "Ada", 3, "North", 12]}]})");
  EXPECT_EQ(user.CrossScoreRank.at(0)->rname, "Ada");

  // A price that comes before the list must not create one.
  receive(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC, R"({"index": 2, "price": 9})");
  EXPECT_FALSE(user.crossSaleList);
  receive(MsgType::MSG_TRANS_CROSS_AUCTION_LIST_TO_GAME,
          R"({"list": [{"index": 1}, {"index": "2", "price": 5}]})");
  receive(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC, R"({"index": 2, "price": 9})");
  // No good has index 3, so this price adds nothing.
  receive(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC, R"({"index": 3, "price": 9})");
  EXPECT_EQ(toJson(user.crossSaleList), R"([{"index":1},{"index":2,"price":9}])");
}
