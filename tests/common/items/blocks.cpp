// The shared blocks, on the screen that shows them all.
#include "common/blocks/RedPoint.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/blocksShowcase.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/constants.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "rules/icons.h"
#include "tests/Stage.h"

TEST(blocks, claimingAsksTheServerAndRestsMeanwhile) {
  Stage stage;
  openBlocks();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("task_1/Text_plunderNum"), "120/500");
  EXPECT_EQ(stage.text("task_3/Text_plunderNum"), "50/50");
  // 120 of 500 is 24 percent. The cast throws if the node is no Bar.
  EXPECT_DOUBLE_EQ(dynamic_cast<Bar&>(*stage.find("task_1/LoadingBar")).percent(), 24);
  EXPECT_FALSE(stage.find("task_1/Button_get")->enabled());
  EXPECT_FALSE(stage.shows("task_3/Button_get") || stage.shows("task_2/Image_got"));

  stage.tap("task_2/Button_get");
  // The button rests from the tap on, before any answer, so a second tap can't claim again.
  EXPECT_FALSE(stage.find("task_2/Button_get")->enabled());
  stage.wait(0.6);
  EXPECT_TRUE(stage.shows("task_2/Image_got"));
  EXPECT_TRUE(stage.shows("rewardPopupLayer")) << "the server's answer brings the reward";
}

TEST(blocks, costsSayWhatIsMissingAndHowToGetIt) {
  Stage stage;
  openBlocks();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("cost_1/owned"), "12.3k");
  EXPECT_EQ(stage.text("cost_2/need"), "/5,000");
  // Only what is short is red and offers a way to get more; cost_1 has enough and therefore no
  // such button.
  EXPECT_EQ(stage.find("cost_2/owned")->color(), COLOR_RED);
  EXPECT_FALSE(stage.shows("cost_1/more"));
  stage.tap("cost_2/more");
  EXPECT_EQ(stage.text("prop_name"), "Wood");
}

TEST(blocks, anExchangeOfGemsIsAcceptedOnceAndRefusedOnce) {
  Stage stage;
  openBlocks();
  // Both rounds end at 0 gems: the first exchange uses them up, and the refused second one must
  // change nothing. The mask has to be gone after either answer.
  for (const char* gems : {"0", "0"}) {
    stage.wait(0.5);
    stage.tap("btn_exchange");
    stage.wait(0.5);
    stage.tap("btn_ok");
    stage.wait(1);
    EXPECT_EQ(stage.text("gems"), gems);
  }
  EXPECT_FALSE(stage.shows("waitMask"));
}

namespace {

class tabs final : public View {
 public:
  using View::View;
  // Both fields stand before the bar because its callbacks use them: they exist before it and are
  // destroyed after it.
  std::string log;
  bool allowed = true;
  TabBar bar{*this,
             {"tab_1", "tab_2", "tab_3"},
             [this](int tab) { log += std::to_string(tab); },
             {.pages = {"page_1", "page_2", "page_3"}, .allow = [this](int) { return allowed; }}};
};

}  // namespace

TEST(TabBar, tellsOfOtherTabsOnlyAndMayRefuse) {
  Stage stage;
  auto& view = stage.open<tabs>("blocks");
  // Tabs count from 0, and -1 means that none has been chosen yet.
  EXPECT_EQ(view.bar.selected(), -1);
  // Selecting by code changes the page but isn't reported, and neither is a tap on the tab that is
  // already open. So the log holds just the 2 of tab_3.
  view.bar.select(1);
  EXPECT_TRUE(stage.shows("page_2") && !stage.shows("page_1"));
  stage.tap("tab_2");
  EXPECT_EQ(view.log, "");
  stage.tap("tab_3");
  view.allowed = false;
  stage.tap("tab_1");
  EXPECT_EQ(view.log, "2");
  EXPECT_EQ(view.bar.selected(), 2);
}

TEST(RedPoint, followsThePlayersStateUntilItIsRemoved) {
  Stage stage;
  auto& view = stage.open<tabs>("blocks");
  change(rankState()).UI_REDPOINT["payBtn"] = {{"45", 1}, {"46", 0}};
  change(rankState()).red_point = {"45"};
  // The point looks for its button by name, so the name has to be set first.
  view.widget("btn_push").setName("payBtn");
  RedPoint(view, "payBtn");
  EXPECT_TRUE(stage.shows("payBtn/redpoint"));
  removeRedPoint(45);
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("payBtn/redpoint"));
  EXPECT_TRUE(rankState().red_point.empty());
  removeRedPoint("nobody knows it");
  removeRedPoint(46, false);
  // Three more or less known ids were removed, but only two commands went out. The size is
  // asserted first because the next line reads an element. The number 45 is sent as the text "45".
  ASSERT_EQ(stage.sent.size(), 2u);
  EXPECT_EQ(stage.sent[0].c["id"], Value("45"));
}

TEST(icons, followQualityAndAge) {
  Stage stage;
  EXPECT_EQ(qualityFrame(1), "beibao_kuang_hui.png");
  EXPECT_EQ(qualityFrame(6), "beibao_kuang_hong.png");
  EXPECT_EQ(qualityFrame(7), "");
  // An item's 106 gets the frame of quality 6, and a plain 1 that of quality 1.
  EXPECT_EQ(getItemQualityFrame(106), "beibao_kuang_hong.png");
  EXPECT_EQ(getItemQualityFrame(1), "beibao_kuang_hui.png");
  EXPECT_EQ(resourceIconById(9003), "gongyong_tubiao_shitou.png");
  EXPECT_EQ(resourceIconById(9005), "");
  // The icon may be a list split by semicolons or a single number.
  const Value many = Value::table({{"icon", "a;b;c"}}), one = Value::table({{"icon", 7}});
  EXPECT_EQ(getEraIcon(many), "a.png") << "before there is a town centre";
  EXPECT_EQ(getEraSmallIcon(one), "sicon_7.png");
  // Up to 9,999 the number is written in full. The unit is chosen before rounding, so 999,999
  // becomes 1000.0k and not 1.0m.
  for (auto [number, text] : {std::pair{12345.0, "12.3k"},
                              {9999, "9,999"},
                              {10000, "10.0k"},
                              {1.5e6, "1.5m"},
                              {999'999, "1000.0k"},
                              {1e9, "1.0b"}})
    EXPECT_EQ(me::formatShortNumber(number), text);
  EXPECT_EQ(me::parseThousands("1,234,567"), 1234567);
}
