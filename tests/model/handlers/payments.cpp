/*
 * Checks what the model does with messages about purchases and red packets. Each test sends
 * messages and then looks at the user's record and at what was asked of the host: product lists,
 * payments, reports, boxes and tips. Answers given through host.answer stand for the phone and
 * decide which way a payment goes.
 */
#include "model/records/payments.h"
#include "model/Ask.h"
#include "protocol/codes.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, pricesOfThePhonesStoreStay) {
  receive(MsgType::RECHARGE, R"({"list": [{"id": 1, "rmb": "6"}, {"id": 2, "rmb": "30"}]})");
  EXPECT_EQ(toJson(host.asked[Ask::setProductList]),
            R"(["[{\"id\":1,\"rmb\":\"6\"},{\"id\":2,\"rmb\":\"30\"}]"])");
  // Plays the part of the phone's store, which has put in its own price. The flag guards that
  // price from the next list, while the other fields, such as kxgold, are still taken over.
  user.recharge[2]->rmb = "$ 4.99";
  user.recharge[2]->isStorePrice = true;
  receive(MsgType::RECHARGE, R"({"list": [{"id": 1, "rmb": "8"}, {"id": 2, "rmb": "30", "kxgold": 300}]})");
  EXPECT_EQ(user.recharge[1]->rmb, "8");
  EXPECT_EQ(user.recharge[2]->rmb, "$ 4.99");
  EXPECT_EQ(user.recharge[2]->kxgold, 300);
}

TEST_F(ModelTest, paymentsGoTheWayOfTheRegion) {
  host.answer(Ask::getMetaData, [](const std::string&) { return "1"; });
  receive(MsgType::RECHARGE_CHECK);
  // The first check ran without this answer and paid by way 9; from here on the same message leads
  // to 10.
  host.answer(Ask::isAndroid, [] { return true; });
  receive(MsgType::RECHARGE_CHECK);
  EXPECT_EQ(toJson(host.asked[Ask::pay]), "[9,10]");
}

TEST_F(ModelTest, realPaymentsAreReported) {
  receive(MsgType::RECHAGE_RESULT, R"({"test": true, "rmb": 6})");
  receive(MsgType::RECHAGE_RESULT, R"({"test": false, "rmb": 6.5})");
  // The purchase marked as a test is thanked for but not reported. The amount goes out as text.
  EXPECT_EQ(toJson(host.asked[Ask::reportPayment]), R"(["6.5"])");
  EXPECT_EQ(host.boxes, Lines{});
  // The boxes open a moment later, so none is there right after the messages.
  wait(0.1);
  EXPECT_EQ(host.boxes, (Lines{"thanksForPurchase", "thanksForPurchase"}));
}

TEST_F(ModelTest, redPacketsRainWhereTheyAreSeen) {
  user.curSceneId = SCENE_LOGIN;
  receive(MsgType::REDBAO_OPEN, R"({"id": 5, "name": "Ada", "union": "Owls"})");
  EXPECT_EQ(user.hongBao_ID, 0);

  user.curSceneId = SCENE_WORLD;
  receive(MsgType::REDBAO_OPEN, R"({"id": 5, "name": "Ada", "union": "Owls"})");
  EXPECT_EQ(user.hongBao_union, "Owls");
  receive(MsgType::REDBAO_OPEN, R"({"id": 6})");
  EXPECT_EQ(user.hongBao_name, "mysteriousLord");
  EXPECT_EQ(user.hongBao_openState, 1);
  user.curSceneId = SCENE_LOADING;  // the end counts there as well
  receive(MsgType::REDBAO_CLODE, R"({"gem": 12})");
  EXPECT_EQ(user.hongBao_nums, 12);
  EXPECT_EQ(user.hongBao_openState, 0);
}

TEST_F(ModelTest, redPacketsTellWhatWasInThem) {
  rows("etc", R"([{"id": 77, "name": "Seal"}])");
  receive(MsgType::REDBAO_CLICK, R"({"result": 1, "gem": 0})");
  receive(MsgType::REDBAO_CLICK, R"({"result": 1, "itemId": 77, "itemNm": 2})");
  // The result decides before the contents do: 0 means empty although 5 gems are named, while 1
  // with 0 gems is still told as a gain.
  receive(MsgType::REDBAO_CLICK, R"({"result": 0, "gem": 5})");
  EXPECT_EQ(host.tips, (Lines{"redPacketGems(0)", "youReceivedItems(Seal, 2)", "redPacketIsEmpty"}));
}
