// The kingdom and wars between servers.
#pragma once

void openCrossBattle();
/// Who holds the throne, or how it ended.
void openThroneResult(bool ended);
