/*
 * Opens a placeholder for each of the two screens, the same one for every ranking type.
 */
#include "rank/rank.h"

#include "common/placeholder.h"

void openRankings(int64_t) { openPlaceholder("rankView", "tid08139"); }
void openAchievements() { openPlaceholder("achievementView", "tid08140"); }
