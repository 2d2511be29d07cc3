#include "common/blocks/RewardRow.h"

#include "engine/ui/ListView.h"

void RewardRow::show(const Value& pairs) {
  where_.inner().removeChildren();
  const int count = int(pairs.size());
  if (count == 0) return;
  const int columns = look_.perRow > 0 ? look_.perRow : count, rows = (count + columns - 1) / columns;
  auto grid = std::make_unique<Node>();
  for (int i = 0; i < count; i++) {
    Node& node = grid->add(engine().layouts.load("na.csb"));
    node.setName("ItemCell");
    node.tag = i;
    auto& cell = viewOn<ItemCell>(node, ItemCell::Widgets{.tip = "Button_bg"});
    const int64_t defId = pairs[i][0].toInt();
    cell.setItem(defId, pairs[i][1].toInt());
    if (look_.each) look_.each(cell, defId);
    node.setScale(look_.scale);
    constexpr double gap = 10;
    if (look_.pitch.width <= 0) look_.pitch = {node.box().width + gap, node.box().height + gap};
    const auto [width, height] = look_.pitch;
    node.setPosition({(i % columns + 0.5) * width, (rows - i / columns - 0.5) * height});
  }
  const Size size = {columns * look_.pitch.width, rows * look_.pitch.height};
  grid->setSize(size);
  auto* scroll = dynamic_cast<ScrollView*>(&where_);
  if (scroll && !dynamic_cast<ListView*>(scroll)) scroll->setInnerSize(size);
  grid->setPins({.edges = Pins::left | Pins::top});
  where_.add(std::move(grid));
}
