// Rankings and achievements.
#pragma once

#include <cstdint>

/// By the RankType of its first list. `mine`: of the mine war, where its enemies are counted.
void openRankings(int64_t type, int64_t mine = 0);
void openAchievements();
