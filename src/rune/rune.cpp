/*
 * Opens a placeholder for each rune screen; the tab makes no difference.
 */
#include "rune/rune.h"

#include "common/placeholder.h"

void openRuneAltar(int64_t) { openPlaceholder("runeAltarView", "tid08126"); }
void openRuneSearch() { openPlaceholder("runeSearch", "tid08127"); }
