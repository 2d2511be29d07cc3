// What every window has to keep, also those that nobody has thought of here.
#include <fmt/format.h>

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

}  // namespace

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
