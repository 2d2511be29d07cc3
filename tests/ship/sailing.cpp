/*
 * Plays the sailing window against messages fed by hand in the server's place. The fixture opens
 * the window and then delivers the list of voyages. A test taps a control, compares the message
 * that went out or the tip that came up, and delivers the answer, after which the labels and
 * buttons are read again.
 */
#include "tests/ship/ShipTest.h"

namespace {

struct SailingTest : ShipTest {
  SailingTest() {
    openSailing();
    // Two voyages are left for the day, as 10 - 8 = 2. An entry with st 0 can be dispatched; the
    // one with st 1 is at sea for 3000 ms more, which the first test outlasts by waiting 4
    // seconds.
    receive(MsgType::MSG_SHIP_EXPEDITION_INIT, R"({"tm": 8, "max": 10, "fs": 1, "list": [
        {"id": 11, "st": 0}, {"id": 12, "st": 1, "sd": 2, "tm": 3000}, {"id": 21, "st": 3}]})");
    stage.wait(0.5);
  }
};

TEST_F(SailingTest, aShipIsSentAndBringsGoods) {
  stage.shot("shipSailView");
  EXPECT_EQ(stage.text("text_sail_count"), "2/10");
  tap("sailCell[0]/btn_dispatch");
  stage.shot("shipDispatchView");
  EXPECT_FALSE(stage.shows("panel_item[1]")) << "the galley is on guard";
  tap("panel_item[0]");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_EXPEDITION), R"({"id":11,"type":1})");
  receive(MsgType::MSG_SHIP_EXPEDITION_UPDATE, R"({"id": 11, "st": 1, "sd": 1, "tm": 60000})");
  receive(MsgType::MSG_SHIP_EXPEDITION, R"({"tm": 9})");
  EXPECT_EQ(stage.text("text_sail_count"), "1/10");

  stage.wait(4);  // the other one comes home by itself
  tap("sailCell[1]/btn_claim");
  EXPECT_EQ(stage.lastSent(MsgType::NSG_SHIP_EXPEDITION_REWARD), R"({"id":12})");
  receive(MsgType::NSG_SHIP_EXPEDITION_REWARD, R"({"id": 12})");
  EXPECT_FALSE(stage.shows("btn_claim"));

  tap("sailCell[0]/btn_return");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_EXPEDITION_CANCEL), R"({"id":11})");
  receive(MsgType::MSG_SHIP_EXPEDITION_UPDATE, R"({"id": 11, "st": 0})");
  EXPECT_EQ(tip(), "The ship has come back without goods.");
}

/// The next voyage moves up to where the player has just claimed.
TEST_F(SailingTest, whoClaimsOneAfterTheOtherHurriesNone) {
  receive(MsgType::MSG_SHIP_EXPEDITION_INIT,
          R"({"max": 10, "list": [{"id": 11, "st": 2}, {"id": 12, "st": 1, "sd": 2, "tm": 60000}]})");
  stage.wait(0.5);
  // The point is worked out before the claim, because afterwards this cell shows voyage 12 with
  // its speed button, and the second tap has to land on the very same spot.
  const Vec2 edge = stage.find("sailCell[0]/btn_claim")->toScreen({4, 20});
  stage.tap(edge);
  receive(MsgType::NSG_SHIP_EXPEDITION_REWARD, R"({"id": 11})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("sailCell[0]/btn_speed"));
  stage.tap(edge);
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_SHIP_EXPEDITION_SPEED));
}

TEST_F(SailingTest, itSaysWhyNoShipCanGo) {
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 1, "defId": 105, "staus": 3, "endure": 7})");
  tap("sailCell[0]/btn_dispatch");
  tap("panel_item[0]");
  EXPECT_EQ(tip(), "This ship has too little ammunition.");
  tap("shipDispatchView/close");
  receive(MsgType::MSG_SHIP_EXPEDITION, R"({"tm": 10})");
  tap("sailCell[0]/btn_dispatch");
  EXPECT_EQ(tip(), "No more voyages today.");
  // The voyages are still used up at this point, so the different tip shows that the lack of a
  // ship is noticed before the daily count.
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 1, "defId": 105, "staus": 4})");
  tap("sailCell[0]/btn_dispatch");
  EXPECT_EQ(tip(), "No ship is ready to sail.");
}

}  // namespace
