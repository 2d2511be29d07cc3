#pragma once

#include <array>
#include <map>

#include "common/View.h"

/// The player's two armies in the mine war: what they do, how long that takes, and how they walk over the
/// map. The layout includes "mineArmy" as "army1" and "army2"; marches go between "soldierAniNode" and "ore1"
/// to "ore5".
class MineArmies {
 public:
  /// `goToPage` brings the player to where one of them digs.
  MineArmies(View& window, Callback<void(int64_t page)> goToPage);
  MineArmies(const MineArmies&) = delete;

  /// `page`: the one that is shown; an army that comes home walks only there.
  void show(const Value& army, int64_t page, bool walks);
  /// All that there are.
  void showAll(const Value& armies, int64_t page);
  void stopWalking();
  void stopWalking(int64_t id);

 private:
  void clear(size_t place);
  void walk(const Value& army, bool home);
  void act(const Value& army);

  View& window_;
  Callback<void(int64_t)> goToPage_;
  std::array<Value, 2> armies_;           // nothing where there is none
  std::array<double, 2> wholeSeconds_{};  // of what they do
  std::array<View*, 2> slots_;
  std::map<int64_t, Weak<Node>> walks_;
};
