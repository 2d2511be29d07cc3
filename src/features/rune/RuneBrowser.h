#pragma once

#include "common/blocks/runeIconCell.h"
#include "rune/RuneLineList.h"
#include "rune/SortMenu.h"

/// Runes as a grid that the player sorts, with what the chosen one gives and the lock for it, on the layout
/// "runeBrowser".
class RuneBrowser final : public View {
 public:
  explicit RuneBrowser(Node& node);

  /// While a window is filled anew, the rune that was chosen and the place in the list stay.
  void show(Runes runes);
  /// Nothing in an empty list.
  Rune chosen() const { return cells_.selection(); }
  void hideLock() { hasLock_ = false, showDetails(); }
  /// Another rune is chosen, or there is news of it.
  void onChosen(Callback<void()> told) { told_ = std::move(told); }

  runeIconCell& card() { return card_; }

 private:
  void init() override;
  void sort();
  void showDetails();

  bool hasLock_ = true;
  Runes runes_;
  Callback<void()> told_;
  runeIconCell& card_ = viewOn<runeIconCell>(widget("runeInfo"));
  SortMenu order_;
  GridList<Rune> cells_;
  RuneLineList lines_{*this, "list_property"};
};
