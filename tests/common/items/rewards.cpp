// Rewards as they are shown, and the tips of items.
#include "common/blocks/rewards.h"

#include "common/MessageBox.h"
#include "common/blocks/itemTips.h"
#include "common/blocks/runeIconCell.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/records/runes.h"
#include "model/state/runes.h"
#include "tests/Stage.h"

namespace {

// Each entry is the same item, and the amounts count up from 1000, so the first has 1000 and the
// third 1002. A count of 0 gives an empty list.
Value rewards(int count) {
  Value list = Value::list();
  for (int i = 0; i < count; i++) list.push(Value::table({{"defId", 9001}, {"itemNum", 1000 + i}}));
  return list;
}

struct RewardStage : Stage {
  /// The items on the screen.
  std::vector<Node*> items() {
    // Empty while no popup is up, so a caller that takes items[0] has to open one first. Other
    // children of the container are passed over, and the pointers belong to the scene, so they are
    // good only as long as the popup stands.
    std::vector<Node*> found;
    if (Node* place = find("rewardPopupLayer/items"))
      for (auto& child : place->children())
        if (child->name() == "rewardItem") found.push_back(child.get());
    return found;
  }
  void tapOn() {
    // A tap near the middle of the lower edge, then a second in which this popup goes and the next
    // one comes. Without the wait the caller would count before the change is done.
    Stage::tap(Vec2{640, 20});
    wait(1);
  }
};

}  // namespace

TEST(rewards, pushedListsAppearOneAfterTheOther) {
  RewardStage stage;
  std::string log;
  // An empty list opens nothing and its callback does not run: "never" would turn up in the log
  // that is compared below.
  showRewardPopup(Value::list(), ownerless([&] { log += "never"; }));
  EXPECT_FALSE(stage.shows("rewardPopupLayer"));
  // The second callback runs once for each item and gets its index, which gives the "012" in the
  // log before the "a".
  showRewardPopup(rewards(3), ownerless([&] { log += "a"; }),
                  ownerless([&](Node&, int index) { log += std::to_string(index); }));
  stage.client.ask(Ask::showRewardPopup, rewards(9));
  // Sixteen are more than one popup takes, so they come as 14 and then 2, yet "b" is logged once
  // for both.
  showRewardPopup(rewards(16), ownerless([&] { log += "b"; }));
  stage.wait(1);
  std::vector<size_t> seen;
  // Counts first and taps afterwards, so each popup is counted once. The loop ends when a tap
  // brings up no further popup.
  for (; stage.shows("rewardPopupLayer"); stage.tapOn()) seen.push_back(stage.items().size());
  EXPECT_EQ(seen, (std::vector<size_t>{3, 9, 14, 2}));
  EXPECT_EQ(log, "012ab");
  // The queue is empty by now, so this one appears at once, and its amount of 1000 is written with
  // a separator.
  showRewardPopup(rewards(1));
  EXPECT_EQ(stage.text("label_num"), "1,000");
}

TEST(rewards, standInRowsOfSevenOnTheScreen) {
  RewardStage stage;
  showRewardPopup(rewards(9));
  // Read without waiting, so the places have to be final as soon as the popup opens. Of nine
  // items, 0 to 6 stand in the first row and 7 and 8 in the second.
  auto items = stage.items();
  const Size size = items[0]->size();
  EXPECT_EQ(items[6]->position().y, items[0]->position().y);
  EXPECT_EQ(items[7]->position().x, items[0]->position().x);
  EXPECT_DOUBLE_EQ(items[0]->position().y - items[7]->position().y, size.height + 110);
  // The row is centred on a screen 1280 wide: the first item is as far from the left edge as the
  // seventh is from the right. The tolerance is for rounding.
  EXPECT_NEAR(items[0]->position().x, 1280 - items[6]->position().x, 0.01);
  for (Node* item : items) EXPECT_GT(item->box().y, 0);
}

TEST(rewards, iconsRiseOneAfterTheOther) {
  Stage stage;
  // Pairs of an item id and an amount, where 12345 is shown shortened as 12.3k.
  stage.client.ask(Ask::flyRewardIcons, parseJson("[[9006, 12345], [9001, 5]]"));
  stage.wait(0.1);
  std::vector<Node*> flying;
  // Both icons are in the scene from the start. The second is merely hidden until its turn, so it
  // is the visibility that tells them apart.
  for (auto& child : stage.engine.scene().children())
    if (child->name() == "rewards_bg") flying.push_back(child.get());
  ASSERT_EQ(flying.size(), 2u);
  EXPECT_TRUE(flying[0]->visible() && !flying[1]->visible());
  EXPECT_EQ(stage.text("rewards_num"), "×12.3k");
  stage.wait(0.4);
  // Half a second has passed in all. The pointers taken earlier are used again, so neither icon
  // may have been replaced meanwhile.
  EXPECT_TRUE(flying[1]->visible());
  stage.wait(1);
  EXPECT_FALSE(stage.shows("rewards_bg"));
}

TEST(rewards, drawnCardsTurnUpWithEachTap) {
  Stage stage;
  int ended = 0;
  const Value cards = parseJson(R"([{"defId": 101, "star": 3}, {"defId": 102}])");
  playCardDrawAnim(cards, ownerless([&] { ended++; }));
  // Comes before the first card has turned up and must not count as a step, or the second card's
  // name would be shown below.
  stage.tap(Vec2{640, 500});  // not yet
  stage.wait(0.7);
  EXPECT_EQ(stage.text("nameTxt"), "Plain Sword Rune");
  stage.tap(Vec2{640, 500});
  stage.wait(0.7);
  EXPECT_EQ(stage.text("nameTxt"), "Fine Sword Rune");
  // The third tap that counts, after the last card. The callback runs and the layer goes within
  // the tap itself, so no wait follows.
  stage.tap(Vec2{640, 500});
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(stage.shows("rootLayer"));

  playCardDrawAnim(cards, ownerless([&] { ended++; }));
  stage.tap("btn_skip");
  // With no cards there is nothing to tap, so the callback runs at once. Together with the full
  // run and the skipped one that makes three.
  playCardDrawAnim(Value::list(), ownerless([&] { ended++; }));
  EXPECT_EQ(ended, 3);

  // A single card needs no tap: it is there after 1 second and gone by itself after 2.5.
  showSingleCard(cards[0]);
  stage.wait(1);
  EXPECT_EQ(stage.text("nameTxt"), "Plain Sword Rune");
  stage.wait(1.5);
  EXPECT_FALSE(stage.shows("nameTxt"));
}

TEST(runeIconCell, showsAwakenedStarsFirstAndTheNewMarkOnce) {
  Stage stage;
  auto& cell = stage.open<runeIconCell>("zzmaa.csb");
  auto rune = std::make_shared<runeData>(
      runeData{parseJson(R"({"id": 1, "defId": 101, "star": 3, "lock": true, "runeSkillId": 12})")});
  // The first setData shows the mark and uses it up, so the second call with the same rune finds
  // it cleared.
  rune->isnew = true;
  change(runeState()).runeBackpack.put(1, rune);
  cell.setData(rune);
  EXPECT_TRUE(stage.shows("newIcon") && stage.shows("lock") && stage.shows("skillPanel"));
  cell.setData(rune);
  EXPECT_FALSE(stage.shows("newIcon"));
  std::string stars;
  for (auto& star : cell.widget("starNode").children()) stars += star->name() + " ";
  // A rune of star 3 gets three nodes, with the two awakened ones, "star1", before the plain one.
  EXPECT_EQ(stars, "star1 star1 star ");
}

TEST(itemTips, tellWhatAnItemIsOrHolds) {
  Stage stage;
  showItemTip(2001, 1234);
  EXPECT_EQ(stage.text("prop_num"), "x1,234");
  EXPECT_FALSE(stage.shows("rune_panel"));
  stage.tap("Button_5");
  // Gives the closed tip time to go, so that the lookups by name that follow meet the next one.
  stage.wait(0.3);
  // Without an amount the number is hidden, not shown as zero.
  showItemTip(2001);
  EXPECT_FALSE(stage.shows("prop_num"));
  stage.tap("Button_5");
  stage.wait(0.3);
  showItemTip(2006);
  EXPECT_EQ(stage.text("rune_panel/nameTxt"), "Noble Sword Rune");
  auto& stars = stage.find("rune_panel/starNode")->children();
  ASSERT_EQ(stars.size(), 3u);
  // Neighbouring stars stand 20 points apart.
  EXPECT_DOUBLE_EQ(stars[1]->position().x - stars[0]->position().x, 20);
  stage.tap("Button_5");
  stage.wait(0.3);

  showItemTip(7102);
  auto& list = dynamic_cast<ScrollView&>(*stage.find("itemContentsTip/list"));
  EXPECT_EQ(list.inner().size().height, 280);
  stage.tap("Button_5");
  stage.wait(0.3);
  constexpr int64_t callToArms = 1391;  // two kinds of warriors for each culture
  // Has to be set before the tip opens, because the choices depend on the player's country.
  // Indexes count from 0, so a cell [1] without a cell [2] means two choices.
  change(user()).countryId = 2;
  showItemTip(callToArms);
  EXPECT_EQ(stage.text("itemContentsTip/descTxt"), "Choose 1 of these.");
  EXPECT_TRUE(stage.shows("itemContentsTip/list/ItemCell[1]"));
  EXPECT_FALSE(stage.shows("itemContentsTip/list/ItemCell[2]"));
  stage.tap("Button_5");
  stage.wait(0.3);
  showItemTip(987654321);
  // Even for such an id something has to come up, whichever of the two forms it takes.
  EXPECT_TRUE(stage.shows("prop_name") || stage.shows("def_panel"));
}

TEST(itemTips, whatIsHeldInAChestIsExplainedOnTheScreen) {
  Stage stage;
  showItemTip(7102);
  stage.wait(0.5);
  Node* cell = stage.find("itemContentsTip/list/Button_bg");
  for (Vec2 corner : {Vec2{0, 0}, Vec2{1270, 0}, Vec2{0, 710}, Vec2{1270, 710}}) {
    // The tip goes back to the origin first, so that the cell's place is measured without the
    // shift of the round before. If the point is then at (400, 300), the corner (1270, 0) needs
    // the tip at (870, -300), and the finger lands exactly on the cell.
    stage.find("itemContentsTip")->setPosition({});
    const Vec2 at = cell->toScreen({10, 10});
    stage.find("itemContentsTip")->setPosition(corner - at);
    stage.engine.touches.began(0, corner);
    // Looked for while the finger is still down, since the bubble goes as soon as it is lifted.
    Node* bubble = stage.find("descNode");
    if (!bubble || !bubble->visible()) {
      ADD_FAILURE() << "no bubble";
      break;
    }
    // Its lower left corner on the screen. With its size added, the whole bubble has to lie within
    // 1280 x 720, with 0.01 to spare for rounding.
    const Vec2 low = bubble->toScreen({0, 0});
    EXPECT_GE(low.x, -0.01);
    EXPECT_GE(low.y, -0.01);
    EXPECT_LE(low.x + bubble->size().width, 1280.01);
    EXPECT_LE(low.y + bubble->size().height, 720.01);
    stage.engine.touches.ended(0, corner);
    EXPECT_FALSE(bubble->visible());
  }
}

TEST(rewards, aFaultyLayoutHarmsNobody) {
  Stage stage;
  // Each of these windows now loads without the widgets its code looks for. The calls below have
  // to get through all the same.
  for (auto file : {"rewardPopupLayer", "flyingReward", "cardDrawLayer", "cardShow", "MessageBox"})
    stage.emptyLayout("common/" + std::string(file) + ".xml");
  const Value runes = Value::list({Value::table({{"cfgId", 1}})});
  showRewardPopup(rewards(3));
  flyRewardIcons(Value::list({Value::list({9001, 5})}));
  playCardDrawAnim(runes);
  showSingleCard(runes[0]);
  me::showConfirm("<txt0018,ffffff>Rich&");
  // Long enough for the delayed steps of the windows to run too, not just their opening.
  stage.wait(5);
  // The missing widgets must be reported, not passed over in silence. Taking the problems also
  // clears them away.
  EXPECT_FALSE(stage.takeProblems().empty());
}

TEST(itemTips, soldierCardsOpenTheirOwnWindowAndTheChooserTellsTheBackpack) {
  Stage stage;
  int64_t asked = 0;
  Value chosen;
  // Nobody answers Ask::soldierInfoLayer yet, so the common tip stands in for it.
  showItemTip(2007);
  EXPECT_TRUE(stage.shows("itemDetailTip")) << "until there is such a window";
  stage.tap("Button_5");
  stage.client.answer(Ask::soldierInfoLayer,
                      ownerless([&](int64_t, int64_t num, const std::string&) { return asked = num, true; }));
  showItemTip(2007);
  EXPECT_FALSE(stage.shows("itemDetailTip"));
  EXPECT_EQ(asked, 100);

  stage.client.events.listen(News::itemChosen, ownerless([&](int64_t id) { chosen = id; }));
  showUseItemChooser(2001, 3);
  // The choice is told as news that carries the item's id, and the chooser closes within the same
  // tap.
  stage.tap("Button_Choose");
  EXPECT_EQ(chosen, Value(2001));
  EXPECT_FALSE(stage.shows("itemDetailTip"));
}
