// Signs that call the player lead to what they stand for, and go once he has been there.
#include "activity/activity.h"
#include "city/city.h"
#include "common/AtStart.h"
#include "engine/ui/Image.h"
#include "model/state/ranks.h"
#include "shell/shell.h"
#include "tables/activities.h"
#include "tables/goods.h"
#include "tests/shell/Player.h"

namespace {

// The time is in milliseconds and falls at 22:13:20 UTC.
struct Evening {
  Evening() { setServerNow(1'700'000'000'000); }
};

// Evening is a base and not a member because bases are constructed first: the clock is set before
// the world, the lord and the player come into being.
class Signs : public testing::Test, Evening {
 protected:
  Signs() {
    AtStart::run();
    openLoading();
    while (!player.shows("mainCity")) player.look(0.1);
    player.look(2);
  }
  /// Those that can be seen there.
  static void find(Node& node, std::vector<Node*>& signs) {
    // A hidden node or a template is left out with everything below it, so a sign in a closed
    // panel doesn't count.
    if (!node.visible() || node.isTemplate()) return;
    const auto* image = dynamic_cast<const Image*>(&node);
    if (image && image->picture() == "badge.png") signs.push_back(&node);
    // Parents come before their children, so the last sign in the list is the last one met on the
    // way down.
    for (const auto& child : node.children()) find(*child, signs);
  }
  // The middle is given in the node's own coordinates and has to be turned into a point on the
  // screen.
  void tap(const Node& node) {
    player.tap(node.toScreen({node.size().width / 2, node.size().height / 2}));
    player.look(1);
  }
  /// Taps what has the innermost sign in the window until none is left.
  void follow(std::string_view window) {
    // Signs are looked for anew after each tap, since a tap may change the window and the old
    // pointers with it. The limit of 20 turns a sign that stays into a failure instead of an
    // endless loop.
    for (int taps = 0; taps < 20; ++taps) {
      std::vector<Node*> signs;
      find(*player.find(window), signs);
      if (signs.empty()) return;
      // The sign is only a picture; what it sits on is what gets tapped.
      tap(*signs.back()->parent());
    }
    ADD_FAILURE() << window << " keeps a sign";
  }

  // The order of these members matters: the lord is made from the world and the player from the
  // lord, and they are destroyed the other way round.
  World world{23};
  Lord lord{world, "player", 23,
            Value::table({{"name", "Aldric"},
                          {"country", 2},
                          {"guideIndex", 99},
                          {"level", 30},
                          {"vipLevel", 4},
                          {"x", 612},
                          {"y", 488}})};
  Player player{lord};
};

/// From the HUD on: behind each is another one, or what he can have.
TEST_F(Signs, leadOn) {
  const auto onHud = [this] {
    std::vector<Node*> signs;
    find(*player.find("mainCity"), signs);
    return signs;
  };
  // Names are kept and not nodes, as the taps below may replace what is on the HUD.
  std::vector<std::string> buttons;
  for (const Node* sign : onHud()) buttons.push_back(sign->parent()->name());
  EXPECT_GT(buttons.size(), 8u);
  for (const std::string& button : buttons) {
    SCOPED_TRACE(button);
    const size_t before = onHud().size();
    tap(*player.find(button));
    std::vector<Node*> signs;
    const Node* windows = player.find("winNode");
    if (!windows || windows->children().empty()) {  // a list slides in, or a menu comes up
      EXPECT_GT(onHud().size(), before);
      tap(*player.find("chat_area"));
    } else {
      // The last child is the window opened last, which lies on top. It must show a further sign
      // or offer something in its text.
      Node& window = *windows->children().back();
      find(window, signs);
      const std::string text = player.text(window.name());
      const auto says = [&](const char* offer) { return text.find(offer) != text.npos; };
      EXPECT_TRUE(!signs.empty() || says("Claim") || says("Free") || says("Sign up") || says("Call the hero"))
          << text;
    }
    winMgr::removeAllWindows();
    player.look(0.5);
  }
}

TEST_F(Signs, waitForWhoGoesToBuyGems) {
  const auto isCalled = [] { return rankState().red_point.contains(std::to_string(ACTIVITY_ID_SUM_COST)); };
  // The gems are spent at once, so the balance ends where it began and only the spending can call
  // him.
  lord.give({{GEMS, 5'000}});
  EXPECT_TRUE(lord.pay({{GEMS, 5'000}}));
  player.look(0.5);
  EXPECT_TRUE(isCalled());
  // Opening the offers alone doesn't take the sign away.
  openOffers();
  player.look(1);
  EXPECT_TRUE(isCalled());
}

TEST_F(Signs, leadToNewLooks) {
  const auto isCalled = [this] {
    winMgr::removeAllWindows();
    openBuildingMenuOfType("center");
    player.look(1);
    return player.shows("cloth/red");
  };
  constexpr int64_t snowPalace = 2811, rider = 2841;
  // The first round follows the signs that are there from the start, the second those of the two
  // goods given at the end of the first. What the last round gives is not looked at.
  for (int time = 0; time < 2; ++time) {
    EXPECT_TRUE(isCalled());
    player.tap("cloth");
    player.look(1);
    follow("citySkinLayer");
    EXPECT_FALSE(isCalled());
    lord.give({{snowPalace, 1}, {rider, 1}});
  }
}

}  // namespace
