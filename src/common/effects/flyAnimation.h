#pragma once

#include "common/effects/mAnimation.h"

/// A bird ("ying_fx") whose shadow flies along on the ground. Its actions are "dh" and, gliding, "dhh".
class flyAnimation final : public mAnimation {
 public:
  explicit flyAnimation(std::string_view armature);

  void moveTo(Vec2 target, Callback<void()> onArrive = {}, std::string_view action = ACTION_MOVE) override;

 private:
  mAnimation& shadow_;
};
