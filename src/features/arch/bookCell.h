#pragma once

#include "common/blocks/ItemCell.h"

struct itemData;

/// A relic book that could be made.
struct Recipe {
  int64_t book = 0;
  bool isOpen = false;
  int64_t times = 0;  // so often can it be made now
};

/// A book or find in a grid, on the layout "bookCell".
class bookCell final : public View {
 public:
  using View::View;
  /// How many can be made now, or that it can be raised.
  void showRecipe(const Recipe& recipe);
  /// What a manual speaks of is grey until it is found.
  void showFound(int64_t defId, bool isFound);
  /// So many of the player's own are chosen.
  void showChoice(const itemData& find, int64_t chosen);

 private:
  void showStrip(const std::string& text, bool raises = false);

  ItemCell& item_ =
      viewOn<ItemCell>(node(), ItemCell::Widgets{.icon = "Image_Icon", .frame = "Image_quity", .count = ""});
};
