#pragma once

/// Fort heroes.
struct HeroState {
  bool heroSkillStatus = false;
};
