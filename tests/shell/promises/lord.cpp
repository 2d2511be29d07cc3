// What strengthens the lord himself.
#include "lord/lord.h"
#include "items/items.h"
#include "lord/windows.h"
#include "model/itemQueries.h"
#include "protocol/build.h"
#include "rules/purchase.h"
#include "tables/shops.h"
#include "tests/shell/promises/PromiseTest.h"

// Follows a VIP through one page: the free gift, the pack for paid gems and then the next level.
TEST_F(PromiseTest, ofVips) {
  lord.give({{PAID_GEMS, 10'000}});
  const int64_t level = user().vip;
  int64_t pack = 0, today = 0;
  // Takes two item ids out of the packed text. From a text shaped like "1:2|345|6&789" it reads
  // 345 as the pack and 789 as today's gift, and skips the numbers marked with a star. What does
  // not match leaves the ids at 0.
  std::sscanf(row("vip_df", level)["pkgdata"].toText().c_str(), "%*d:%*d|%ld|%*d&%ld", &pack, &today);
  openVipView();
  play();
  // The pages are numbered by level, so the paths are built from the lord's current one.
  const std::string page = fmt::format("improveBody[{}]/", level);
  expect("today's gift of a VIP", {{{today, 1}}}, [&] { tap(page + "Button_Free"); });
  expect("his pack", price({{PAID_GEMS, page + "cost_item_0"}}) + gains({{pack, 1}}),
         [&] { tapAndAgree(page + "Button_Buy"); });
  tap("levelBtn");
  expect("his next level", price({{PAID_GEMS, "MessageBoxVip/gem"}}), [&] { tap("MessageBoxVip/btn_ok"); });
  EXPECT_EQ(user().vip, level + 1);
}

TEST_F(PromiseTest, ofHonours) {
  // Each medal is paired with the button of the level that it pays for.
  constexpr std::pair<int64_t, const char*> medals[] = {
      {959, "Button_Level1"}, {960, "Button_Level2"}, {961, "Button_Level3"}};
  for (const auto& [medal, button] : medals) lord.give({{medal, 100}});
  openHonourTechs();
  play();
  tap("hornorLayer/Button_Level");
  const double before = property("AtkBigType1Plus");
  for (const auto& [medal, button] : medals)
    expect("a level of honour", price({{medal, std::string(button) + "/Text_Num"}}), [&] { tap(button); });
  // Three levels are bought, each worth 0.01, so the sum is 0.03.
  EXPECT_NEAR(property("AtkBigType1Plus") - before, 0.03, 1e-9);
  tap("hornorLevelUp/close");
  tap("Button_Reset");
  // The medals to be returned are read from the window before giving up, while it still shows
  // them.
  expect("all honour given up",
         price({{ITEM_HONOUR_RESET, "resetHornorLayer/Text_Need_num"}}) +
             gains({{959, int64_t(number("Button_959/label_num"))}}),
         [&] { tap("btn_ok"); });
}

TEST_F(PromiseTest, ofArtifacts) {
  constexpr int64_t iron = 2802, wood = 2803;
  sendCommand(build::MSG_SHENQI_LIST());
  play();
  openArtifact(1);
  play();
  // Both windows number their requirements by position, so the tests name the good that belongs to
  // each row: first the material, then the resource.
  const std::string needs = "shenqiView/nlist_2/requirement";
  expect("a stronger artifact", price({{iron, needs + "[0]/desc"}, {GOLD, needs + "[1]/desc"}}),
         [&] { tap("optBtn_lvup"); });
  tap("optBtn_imme");
  const std::string more = "shenqi_breakthrough/nlist_2/requirement";
  expect("its breakthrough", price({{wood, more + "[0]/desc"}, {STONE, more + "[1]/desc"}}),
         [&] { tap("breakthroughBtn"); });
}

TEST_F(PromiseTest, ofLooks) {
  constexpr int64_t stardust = 2801;
  sendCommand(build::MSG_ADORNMENT_LIST());
  play();
  openCitySkins();
  play();
  tap("skinItem[1]");
  tap("Button_LevelStar");
  // Read before the star is bought, since the bonus must count without the look being put on.
  const double before = property("BuildTime");
  expect("a star for a look",
         price({{stardust, "needitems/requirement[0]/desc"}, {GOLD, "needitems/requirement[1]/desc"}}),
         [&] { tap("Button_LevelUp"); });
  EXPECT_NEAR(property("BuildTime") - before, 0.02, 1e-9) << "though he wears none";
}

TEST_F(PromiseTest, ofBuffs) {
  constexpr int64_t drum = 331;
  openBuffs();
  play();
  // This value still includes the running buff. After an hour 0.2 of it must be gone, and using
  // the drum must bring back exactly this value.
  const double before = property("SoldierAtk");
  pass(3600);  // one was running
  EXPECT_NEAR(before - property("SoldierAtk"), 0.2, 1e-9) << text("Image_Node[0]/Text_desc");
  expect("a buff of the city", {{{drum, -1}}}, [&] { tap("Image_Node[0]/Button_use"); });
  EXPECT_NEAR(property("SoldierAtk"), before, 1e-9);
}

/// Whoever has none buys and uses one in a single order.
TEST_F(PromiseTest, ofBuffsForArmies) {
  lord.give({{GEMS, 1000}});
  // The goods of the shop are known only after it has been asked for.
  lord.hear(build::SHOP_INIT(SHOP_ARMY));
  for (const auto& buff : getShopGoods(SHOP_ARMY)) {
    // Takes away whatever the lord has of this buff, so that the order has to buy it. The deal
    // then names gems alone: the item is bought and used up, so its count does not change.
    EXPECT_TRUE(lord.pay({{buff->defId, lord.owned(buff->defId)}}));
    expect(buff->getDef()["name"].toText(), {{{GEMS, -priceOf(*buff)}}},
           [&] { lord.hear(build::USE_CITY_BUFF_ITEM(buff->defId)); });
  }
}

TEST_F(PromiseTest, ofNamesAndGems) {
  // The window itself decides which case is tested: while it says "Free" nothing may be paid,
  // otherwise the rename items that it shows.
  for (const char* name : {"Astrid", "Sunniva"}) {
    openRename();
    play();
    type("Node_1", name);
    expect("a name", text("price") == "Free" ? Deal() : price({{ITEM_RENAME, "price"}}),
           [&] { tap("doBtn"); });
  }
  openGemExchange();
  play();
  expect("gems for paid ones",
         price({{PAID_GEMS, "Button_E1/price"}}) + gains({{GEMS, int64_t(number("Button_E1/gems"))}}),
         [&] { tap("Button_E1/buy"); });
}
