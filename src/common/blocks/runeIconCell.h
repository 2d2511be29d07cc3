#pragma once

#include <memory>

#include "common/View.h"
#include "model/records/runes.h"

struct runeData;

/// A rune as a card, on every screen: a cell of its own ("zzmaa.csb"), or on a node with the same widgets.
class runeIconCell final : public View {
 public:
  using View::View;

  /// The first cell that shows a new rune takes its "new" mark.
  void setData(std::shared_ptr<const runeData> rune);
  /// One that has just been drawn: its first level goes without saying.
  void setDrawn(std::shared_ptr<const runeData> rune);
  const std::shared_ptr<const runeData>& data() const { return data_; }
  void selectCell() { widget("selected").setVisible(true); }
  void unselectCell() { widget("selected").setVisible(false); }

 private:
  std::shared_ptr<const runeData> data_;
};
