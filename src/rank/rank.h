// Rankings and achievements.
#pragma once

#include <cstdint>

void openRankings(int64_t type);
void openAchievements();
