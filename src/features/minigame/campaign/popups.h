// What opens over the campaign.
#pragma once

#include "common/View.h"
#include "minigame/scene/GameParams.h"

/// Who waits at a stage, and what a victory brings.
class GameStageInfo final : public View {
 public:
  using View::View;
  /// `stage` and `gate`: rows of MINI_GAME_MAP and MINI_GAME_GATE_AWARD.
  void setData(const Value& stage, const Value& gate, int64_t skill, Owned<void(const GameResult&)> onEnd);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

/// What a box holds. The server gives it out by itself.
class GameStageAward final : public View {
 public:
  using View::View;
  void setData(const Value& rewards);

 private:
  void init() override { closeOn({"close", "fixLayout", "awardBtn"}); }
};

/// What a victory has brought.
class GameStageVictory final : public View {
 public:
  using View::View;
  void setData(const Value& rewards, Owned<void()> onClose);
};

class GameStageSkillInfo final : public View {
 public:
  using View::View;
  /// A row of MINI_GAME_LINE_SKILL.
  void setData(const Value& skill);

 private:
  void init() override { closeOn({"close", "fixLayout", "Button_ok"}); }
};
