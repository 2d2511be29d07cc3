// What heroes, totems and the world can do for the player.
#pragma once

#include <memory>

struct heroSkillData;

/// Tells about a skill, and lets the player use it.
void openSkillUse(std::shared_ptr<const heroSkillData> skill);
