/*
 * Turns pairs of item id and count into a grid of cells inside a scroll view. The grid is built on
 * its own and added once its size is known.
 */
#include "common/blocks/RewardRow.h"

void RewardRow::show(const Value& pairs) {
  where_.inner().removeChildren();
  const int count = int(pairs.size());
  if (count == 0) return;
  // Rounded up: 10 items with 4 per row take (10 + 3) / 4 = 3 rows.
  const int columns = look_.perRow > 0 ? look_.perRow : count, rows = (count + columns - 1) / columns;
  auto grid = std::make_unique<Node>();
  Size room = look_.pitch, pitch = look_.pitch;  // of one, and from one to the next
  for (int i = 0; i < count; i++) {
    Node& node = grid->add(engine().layouts.load("na.csb"));
    node.setName("ItemCell");
    node.tag = i;
    node.setScale(look_.scale);
    auto& cell = viewOn<ItemCell>(node, ItemCell::Widgets{.tip = "Button_bg"});
    const int64_t defId = pairs[i][0].toInt();
    cell.setItem(defId, pairs[i][1].toInt());
    if (look_.each) look_.each(cell, defId);
    constexpr double gap = 10;
    // Without a given pitch the first cell's box sets it for all cells; the gap makes it positive,
    // so this runs once.
    if (pitch.width <= 0) {
      room = {node.box().width, node.box().height};
      pitch = {room.width + gap, room.height + gap};
    }
    // Positions are cell centres and rows count from the bottom: of 3 rows with 4 columns, item 0
    // is two pitches up and item 9 is in column 1 of the lowest.
    node.setPosition({i % columns * pitch.width + room.width / 2,
                      (rows - 1 - i / columns) * pitch.height + room.height / 2});
  }
  const Size size = {(columns - 1) * pitch.width + room.width, (rows - 1) * pitch.height + room.height};
  grid->setSize(size);
  const Size view = where_.size();
  where_.setInnerSize({look_.centred && size.width <= view.width ? 0 : size.width,
                       look_.centred && size.height <= view.height ? 0 : size.height});
  grid->setPins({});
  where_.add(std::move(grid));
}
