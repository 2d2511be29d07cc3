// A restless player, and a server that says what nobody has asked.
#pragma once

#include <random>
#include <span>
#include <utility>

#include "common/notices/feedback.h"
#include "tests/Stage.h"

using Said = std::pair<MsgType, const char*>;

/// Taps anywhere while windows open and messages come; then all is quiet, and the game must go on.
inline void playRestlessly(Stage& stage, unsigned seed, std::span<const Said> said,
                           std::span<void (*const)()> doors) {
  std::mt19937 random(seed);
  stage.talksSense = false;
  const auto upTo = [&](size_t n) { return size_t(random() % n); };
  for (int step = 0; step < 6'000; step++) {
    if (upTo(60) == 0) winMgr::removeAllWindows();
    if (upTo(15) == 0) doors[upTo(doors.size())]();
    if (upTo(3) == 0) {
      const auto& [type, content] = said[upTo(said.size())];
      stage.receive(type, content);
    }
    stage.tap(Vec2{double(60 + upTo(1140)), double(50 + upTo(590))});
    stage.wait(upTo(10) == 0 ? 1 : 0.05);
  }

  winMgr::removeAllWindows();
  stage.skip(60);  // whatever was awaited has been given up
  stage.wait(1);
  while (stage.shows("MessageBox/btn_ok")) stage.tap("MessageBox/btn_ok"), stage.wait(0.5);
  stage.takeProblems();  // pictures that nobody has, commands that nobody answers
}
