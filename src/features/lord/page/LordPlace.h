#pragma once

#include "arch/arch.h"
#include "common/blocks/ItemCell.h"

/// A place of the layout "lordSlot". A tap lets the player choose what goes there.
class LordPlace final : public View {
 public:
  using View::View;
  /// `canFill`: something lies ready for it.
  void show(const LordSlot& slot, bool canFill);

 private:
  ItemCell& item_ =
      viewOn<ItemCell>(node(), ItemCell::Widgets{.icon = "img_icon", .frame = "img_quality", .count = ""});
};

/// The five of a tab, "img_1" to "img_5".
class LordPlaces {
 public:
  explicit LordPlaces(View& tab);
  /// The place that the slot names.
  void show(const LordSlot& slot, bool canFill) {
    places_.at(size_t(slot.position - 1))->show(slot, canFill);
  }

 private:
  std::vector<LordPlace*> places_;
};
