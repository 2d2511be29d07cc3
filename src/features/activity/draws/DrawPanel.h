#pragma once

#include "activity/ActivityPanel.h"

class ItemCell;

/// The base of the lotteries: the player pays for one draw, which the panel plays, or for ten at once. The
/// server decides what he gets. Layouts include "drawButtons", and "drawBox" with a gift for those who draw
/// much, of which a "hint" tells.
class DrawPanel : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 protected:
  void init() override;
  void refresh() override;
  void update(const Value& c) override;

  /// Shows how the prize with that id is drawn; `finish` follows.
  virtual void play(int64_t prizeId) = 0;
  /// The player has seen it.
  void finish();
  bool plays() const { return plays_; }

 private:
  void draw(int times);
  void showPrice(std::string_view button, const Value& price, const Value& usual);
  void showBox();

  bool plays_ = false;
  ItemCell* gift_ = nullptr;  // in the box
};
