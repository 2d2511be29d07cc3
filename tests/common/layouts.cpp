// What every window has to keep, also those that nobody has thought of here.
#include <fmt/format.h>

#include <set>

#include "tests/Stage.h"

namespace {

/// Buttons and the like that no finger reaches, below the node.
void outside(const Node& node, const Rect& screen, std::string& found) {
  for (auto& child : node.children()) {
    if (!child->visible() || child->isTemplate()) continue;
    const Rect box = child->toScreen().bounds({0, 0, child->size().width, child->size().height});
    constexpr double rim = 12;
    const bool out =
        box.x < -rim || box.y < -rim || box.right() > screen.width + rim || box.top() > screen.height + rim;
    const bool covers = box.width >= screen.width && box.height >= screen.height;
    if (child->touchable() && out && !covers)
      found += fmt::format(" \"{}\" at {:.0f} {:.0f}", child->name(), box.x, box.y);
    if (!child->clips()) outside(*child, screen, found);  // what is scrolled may wait outside
  }
}

/// The part of its size at which the window of a layout is drawn.
double drawnPart(const Node& layout) {
  double part = 1;
  for (auto& child : layout.children())
    if (child->pins() && child->pins()->shrinks) part = std::min(part, child->scaleY());
  return part;
}

/// A map without texts, and screens for whoever works on the game.
const std::set<std::string, std::less<>> maySmaller = {"GameStage", "blocksShowcase", "showcase"};

}  // namespace

/// Most phones are 590 points high. A window becomes lower there ("minheight"), or its texts would be too
/// small.
TEST(layouts, windowsKeepTheirSizeOnLongPhones) {
  Stage stage({}, 590);
  for (const std::string& name : stage.engine.layouts.names()) {
    auto root = stage.engine.layouts.load(name);
    if (!root->pins() || root->pins()->heightPart != 1 || maySmaller.contains(name)) continue;
    Node& window = stage.engine.scene().add(std::move(root));
    EXPECT_GE(drawnPart(window), 0.95) << name;
    window.remove();
  }
}

TEST(layouts, everythingThatCanBeTouchedIsOnTheScreen) {
  for (double height : {590, 720, 960}) {
    Stage stage({}, height);
    for (const std::string& name : stage.engine.layouts.names()) {
      auto root = stage.engine.layouts.load(name);
      if (!root->pins() || root->pins()->heightPart != 1) continue;  // a part of something
      Node& window = me::showPopup(std::move(root));
      stage.wait(0.4);
      std::string found;
      outside(window, {0, 0, 1280, height}, found);
      EXPECT_EQ(found, "") << name << " on a screen of " << height << " points";
      stage.shot(fmt::format("{} {}", name, height));
      window.remove();
      stage.wait(0.1);
    }
  }
}
