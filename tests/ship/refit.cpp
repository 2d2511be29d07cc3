/*
 * Tests the windows in which parts are put on ships, improved, broken up and forged. A tap sends a
 * command and receive plays the server's answer, from which the open windows must draw themselves
 * anew. The tests also cover a link that breaks after an order, when it is unknown whether the
 * order was carried out.
 */
#include "ship/windows.h"
#include "tests/ship/ShipTest.h"

namespace {

// Part 2 has a location and so is on a ship; the other three are spare. The bag shows it first:
// cell 0 is part 2, and cell 1 is part 1.
constexpr std::string_view parts = R"({"t": 105, "i": 2, "shipArmours": [
    {"id": 1, "defid": 111}, {"id": 2, "defid": 154, "location": 1}, {"id": 3, "defid": 161}, {"id": 4, "defid": 211}]})";

struct RefitTest : ShipTest {
  RefitTest() {
    openRefit();
    // The keys are the ship and then the place on it. Place 1 holds part 2, place 2 is empty with
    // id 0, and place 3 has id -1, which means it isn't open yet.
    receive(
        MsgType::MSG_SHIP_REFIT,
        R"({"105": {"2": {"id": 0, "defid": 0}, "1": {"id": 2, "defid": 154}, "3": {"id": -1}}, "208": {}})");
    stage.wait(0.5);
  }
};

TEST_F(RefitTest, partsArePutOnAndImproved) {
  stage.shot("warShipRefitView");
  EXPECT_EQ(stage.text("Image_Skill[2]/Text_NotRefit"), "Opens once place 2 is filled");
  tap("Image_Skill[1]/Button_Refit");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_BAG), R"({"t":105,"i":2})");
  receive(MsgType::MSG_SHIP_REFIT_BAG, parts);
  stage.wait(0.5);
  tap("warShipBagCell[1]");
  // An empty cell must not undo the choice made before it.
  tap("warShipBagCell[7]");  // nothing is there
  tap("Button_equip");
  // Despite their names, comboSkillId carries the id of the part, 1, and armourIndex the place it
  // goes to, 2. The answer below shows the same: place 2 holds part 1.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_EQUIP),
            R"({"shipId":105,"comboSkillId":1,"armourIndex":2})");
  receive(MsgType::MSG_SHIP_REFIT,
          R"({"105": {"1": {"id": 2, "defid": 154}, "2": {"id": 1, "defid": 111}}})");

  tap("Image_Skill[0]/Button_Info");
  stage.mendLink();  // what was ordered may have been done
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_SHIP_REFIT));
  // The part now comes with defid 153 instead of 154, and the window that is already open has to
  // show that one.
  receive(MsgType::MSG_SHIP_REFIT,
          R"({"105": {"1": {"id": 2, "defid": 153}, "2": {"id": 1, "defid": 111}}})");
  EXPECT_EQ(stage.text("refitPartsInfo/Text_Name"), "Royal Guns Lv.3");
  stage.shot("refitPartsInfo");
  // The way to missing fittings leads through the workshop. Once that is closed, the window of the
  // part must still be there for the next tap.
  tap("requirement[1]/optBtn");
  stage.shot("shipItemGetView");
  tap("btn_puton2");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER));
  receive(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER);
  tap("warshipRefitFactoryView/close");
  tap("Button_Level");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_LEVELUP), R"({"shipId":105,"shipComboSkillId":2})");
  // In the request shipComboSkillId was the id of the part, 2; in the answer it is the new defid,
  // 155, and armourId names the part.
  receive(MsgType::MSG_SHIP_REFIT_LEVELUP, R"({"armourId": 2, "shipComboSkillId": 155, "shipId": 105})");
  EXPECT_FALSE(stage.shows("refitPartsInfo")) << "it can't be improved any more";
}

TEST_F(ShipTest, allWindowsFollowToAnotherShip) {
  openWarships(1);
  stage.wait(0.5);
  tap("Button_Refit");
  receive(MsgType::MSG_SHIP_REFIT);
  stage.wait(0.5);
  tap("warShipRefitView/btn_next");
  EXPECT_EQ(stage.text("warShipRefitView/title"), "Galley");
  // One ship on and one back ends at the galley again. The window below has to show the same ship
  // once this one is closed.
  tap("warShipRefitView/btn_next");
  tap("warShipRefitView/btn_prev");
  tap("warShipRefitView/close");
  EXPECT_EQ(stage.text("warshipView/title"), "Galley");
}

TEST_F(RefitTest, onlySparePartsAreBroken) {
  tap("Button_Store");
  receive(MsgType::MSG_SHIP_REFIT_BAG, parts);
  stage.wait(0.5);
  stage.shot("warShipBagView");
  tap("warShipBagCell[0]");
  EXPECT_FALSE(stage.find("Button_dec")->enabled()) << "it is on a ship";
  tap("warShipBagCell[1]");
  tap("Button_dec");
  stage.shot("warshipBreakView");
  tap("btn_takeoff");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_BREAK),
            R"({"shipArmourId":1,"batch":false,"armourType":1})");
  receive(MsgType::MSG_SHIP_REFIT_BAG, parts);

  tap("Button_auto_dec");
  receive(MsgType::MSG_SHIP_REFIT_BAG, parts);
  stage.wait(0.5);
  // Without this, the single part broken above would still count as sent, and the check that
  // nothing goes out without a chosen quality would fail.
  stage.sent.clear();
  tap("Button_takeoff");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_SHIP_REFIT_BREAK)) << "nobody has said which";
  tap("quality1");
  tap("quality6");
  EXPECT_EQ(stage.text("Text_Nums6"), "(1)");
  // Breaking whole qualities is asked about first, so the command goes out only after the box is
  // confirmed.
  tap("Button_takeoff");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_BREAK),
            R"({"qualities":[1,6],"batch":true,"armourType":1})");
  receive(MsgType::MSG_SHIP_REFIT_BAG, parts);
  tap("warshipAutoBreakView/close");
  tap("cbox3");
  // The kind chosen first has nothing in store; the next one lists the fittings, which can't be
  // broken, so the button goes.
  EXPECT_TRUE(stage.shows("nothing"));
  tap("cbox5");
  EXPECT_FALSE(stage.shows("nothing"));
  EXPECT_EQ(stage.text("article_name"), "Ship Fittings");
  EXPECT_FALSE(stage.shows("Button_dec"));
}

TEST_F(RefitTest, ordersAreFinishedForFewerAndFewerGems) {
  tap("Button_Factory");
  // Status 1 is an order that runs, 0 one that is done and -1 one not yet begun. The time is in
  // milliseconds.
  receive(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER, R"({"list": [{"id": 1, "status": 1, "time": 90000, "gem": 7},
      {"id": 2, "status": 0, "item": [[3102, 4]]}, {"id": 3, "status": -1}]})");
  EXPECT_EQ(stage.text("Image_order[0]/Text_Cost"), "7");
  stage.wait(1.1);
  stage.shot("warshipRefitFactoryView");
  // The server's 7 gems stand only until the window counts for itself. With 88.9 s left it shows
  // 3, and after 55.1 s in all, with 34.9 s left, it shows 1.
  EXPECT_EQ(stage.text("Image_order[0]/Text_Cost"), "3");
  stage.wait(54);
  EXPECT_EQ(stage.text("Image_order[0]/Text_Cost"), "1");
  const std::pair<const char*, MsgType> buttons[] = {
      {"Image_order[0]/Button_Begin", MsgType::MSG_SHIP_REFIT_FACTORY_ORDER_QUICK},
      {"Image_order[1]/Button_Begin", MsgType::MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE},
      {"Image_order[2]/Button_Begin", MsgType::MSG_SHIP_REFIT_FACTORY_ORDER_START}};
  // The same kind of button sends a different command for each status. The list is sent again
  // after each tap, so that the next order still has its status when its turn comes.
  for (const auto& [button, command] : buttons) {
    tap(button);
    EXPECT_TRUE(stage.hasSent(command)) << button;
    receive(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER,
            R"({"list": [{"id": 1, "status": 1, "time": 90000, "gem": 7},
        {"id": 2, "status": 0, "item": [[3102, 4]]}, {"id": 3, "status": -1}]})");
  }
}

/// The button that begins an order finishes it for gems from then on.
TEST_F(RefitTest, whoBeginsTwiceDoesNotPay) {
  constexpr std::string_view running = R"({"list": [{"id": 1, "status": 1, "time": 90000, "gem": 3}]})";
  tap("Button_Factory");
  receive(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER, R"({"list": [{"id": 1, "status": -1}]})");
  stage.wait(0.5);
  tap("Button_Begin");
  // The link breaks before the order is confirmed, so the player can't know whether it has begun;
  // the list that follows says that it has.
  stage.mendLink();
  tap("MessageBox/btn_ok");  // he shall look whether it was done
  receive(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER, running);
  // This tap comes right after the list has turned the button into one that costs gems, and must
  // send nothing. As tap itself waits half a second, the next one comes 1.5 s later and counts.
  tap("Button_Begin");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER_QUICK));
  stage.wait(1);
  tap("Button_Begin");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER_QUICK));
}

}  // namespace
