/*
 * Takes a player from VIP 4 to 6 through the confirmation box, once with too few paid gems and
 * once with plenty, while one level arrives by itself with the box open.
 */
#include "items/items.h"
#include "model/PlayerData.h"
#include "tests/Stage.h"

namespace {

TEST(vipView, theNextLevelIsBoughtWithPaidGems) {
  Stage stage;
  change(user()).vip = 4;
  change(user()).vipExp = 100;
  change(user()).paygem = 10;
  openVipView();
  stage.wait(0.5);
  stage.shot("vipView");
  stage.tap("levelBtn");
  stage.wait(0.5);
  stage.shot("MessageBoxVip");
  EXPECT_EQ(stage.text("MessageBoxVip/vip"), "VIP 5");
  stage.tap("MessageBoxVip/btn_ok");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("MessageBox"));  // too few: where to get more
  EXPECT_EQ(stage.lastSent(MsgType::VIP_LEVEL_UP), "");
  stage.tap("MessageBox/btn_cancel");
  stage.wait(0.5);

  change(user()).paygem = 1'000'000;
  stage.tap("levelBtn");
  stage.wait(0.5);
  // The box was opened for the step from 4 to 5. It has to go once level 5 is there: the request
  // is an empty object and names no level.
  stage.receive(MsgType::ROLE_VIP_UPDATE, R"({"level": 5, "vipExp": 0})");  // a purchase has arrived
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("MessageBoxVip")) << "he has agreed to no other price";
  stage.tap("levelBtn");
  stage.wait(0.5);
  stage.tap("MessageBoxVip/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::VIP_LEVEL_UP), "{}");
  stage.receive(MsgType::ROLE_VIP_UPDATE, R"({"level": 6, "vipExp": 0})");
  stage.wait(1);
  EXPECT_TRUE(stage.shows("improveBody[5]/Button_Buy"));
  stage.shot("vipView 6");
}

}  // namespace
