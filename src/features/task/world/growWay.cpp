/*
 * Draws the steps of growth as a winding road in a scroll view, joined by lines that show how far
 * the town has come. Each call removes the old road and builds a new one from the list. After a
 * claim the step's status is changed and the owner is called, which can then draw the road again.
 * The first drawing scrolls to a reward that can be claimed, while later ones return to where the
 * player was.
 */
#include <fmt/format.h>

#include "common/request.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Shape.h"
#include "engine/ui/Text.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "task/world/worldTasks.h"
#include "troops/troops.h"

namespace {

constexpr int perRow = 5;

/// It winds: one row to the right, the next one back.
Vec2 placeOf(int index, Size area, double height) {
  // With an area 500 wide, index 4 ends row 0 at x 450, and index 5 begins row 1 at x 450 too,
  // because odd rows count from the right. Neighbours are thus always one step apart, and the line
  // between rows is straight.
  const int row = index / perRow, column = index % perRow;
  const double across = (row % 2 == 0 ? column : perRow - 1 - column) + 0.5;
  return {across * area.width / perRow, height - (row + 0.5) * 160};
}

}  // namespace

void showGrowWay(View& window, ScrollView& road, const Value& steps, Callback<void()> claimed) {
  const auto all = steps.items();
  // Rounds up to whole rows: 11 steps take 3 rows, or 480. It is at least the view's own height,
  // so a short road still starts at its upper edge.
  const double height = std::max(road.size().height, 160.0 * double((all.size() + perRow - 1) / perRow));
  // This and the offset have to be read before the children are removed.
  const bool isNew = road.inner().children().empty();
  const Vec2 offset = road.offset();
  road.inner().removeChildren();
  road.setInnerSize({0, height});
  // Both shapes are added before the cells, so that the lines lie beneath them.
  auto& way = road.make<Shape>();
  auto& ahead = road.make<Shape>();  // from where the town is to its next level
  ahead.run(Action::forever(Action::sequence({Action::fadeTo(1.5, 255), Action::fadeTo(1.5, 0)})));
  const int64_t level = getCenterLevel();
  window.setText("text_center_lv", formatText("townCentreLevel"_text, level));
  Node* next = nullptr;
  for (int index = 0; const Value& step : all) {
    const int64_t id = step["id"].toInt(), status = step["status"].toInt();
    const Vec2 place = placeOf(index, road.size(), height);
    if (index > 0) {
      constexpr Color lit{214, 165, 69}, dark{70, 74, 84};
      const std::vector<Vec2> line{placeOf(index - 1, road.size(), height) + Vec2{0, 16},
                                   place + Vec2{0, 16}};
      // In a town of level 7 the line to step 7 is lit and the one to step 8 dark, with the
      // pulsing line drawn over it.
      way.addLine(line, 9, id <= level ? lit : dark);
      if (id == level + 1) ahead.addLine(line, 9, lit);
    }
    auto& cell = viewOn<View>(road.add(window.cloneOf("item_box")));
    cell.node().setName(fmt::format("step_{}", id));
    cell.node().setPosition(place);
    auto& icon = cell.widget<Image>("img_icon");
    icon.setPicture(step["icon"].toText() + ".png");
    const bool isBoxed = step["showPic"].toInt() == 1;
    cell.widget("img_box").setVisible(isBoxed);
    icon.setScale(isBoxed ? 1 : 1.4);
    cell.widget("panel").setGrey(status == CLAIMED);
    cell.widget("claimed").setVisible(status == CLAIMED);
    cell.widget("img_select").setVisible(id == level + 1);
    cell.setText("text_lv", formatText("townCentreNumber"_text, id));
    auto& light = cell.widget<AnimNode>("open");
    light.setVisible(status == CLAIMABLE);
    if (status == CLAIMABLE) light.play(0, true);
    // A step not yet reached shows its rewards, a claimable one asks for them, and a claimed one
    // does nothing.
    cell.onClick("panel", [step, status, claimed] {
      if (status == NOT_YET) openAwards(step["reward"], "rewards"_text);
      if (status != CLAIMABLE) return;
      request(build::GROW_WAY_GET(step["id"]), ownerless([step = Value(step), claimed](const Value&) mutable {
                step.set("status", int64_t(CLAIMED));
                claimed();
              }));
    });
    if (status == CLAIMABLE && !next) next = &cell.node();
    ++index;
  }
  if (!isNew)
    road.scrollTo(offset);
  else if (next)
    road.scrollToNode(*next);
}
