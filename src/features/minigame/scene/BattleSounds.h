#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "common/View.h"
#include "common/sound/soundFiles.h"  // who plays sounds names them

/// The music and the effects of a battle, as far as the player wants to hear them. They end with it, and
/// nothing else does.
class BattleSounds final : public View {
 public:
  using View::View;

  /// Nothing happens while more than `limit` of it sound already.
  void playEffect(std::string_view file, int limit = 2);

 private:
  void init() override;
  void onExit() override;

  int music_ = -1;
  std::map<std::string, std::vector<int>, std::less<>> playing_;  // by file
};
