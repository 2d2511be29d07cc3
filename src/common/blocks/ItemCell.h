#pragma once

#include "common/View.h"

class Image;

/// An item in the frame of its quality, with its count. The layout "na.csb" is such a cell; others name their
/// widgets, where an empty name is not there.
///
///   ItemCell& chosen_ = viewOn<ItemCell>(widget("slot"));
///   ItemCell& other = viewOn<ItemCell>(row.node(), ItemCell::Widgets{.icon = "Image_item"});
///   other.setItem(9008, 50);
class ItemCell final : public View {
 public:
  struct Widgets {
    std::string_view icon = "Goods_Icon", frame = "Image_quality", count = "label_num", name = "";
    std::string_view tip = "";  // tells about the item when it is tapped
  };
  explicit ItemCell(Node& node) : ItemCell(node, Widgets()) {}
  ItemCell(Node& node, const Widgets& names);

  void setItem(int64_t defId, int64_t count);
  /// Where it goes without saying, nothing is left of it.
  void showCount(bool on);
  /// An empty place.
  void clear() { show(false); }

 private:
  void show(bool on);

  Image *icon_, *frame_;
  Text *count_, *name_;
  Node* tip_;
  // Of "na.csb": what the count stands on, and a word in the corner.
  Node *countBack_ = optional("num_bg"), *corner_ = optional("Upper_bg");
};
