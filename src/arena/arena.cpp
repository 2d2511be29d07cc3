/*
 * Opens the arena's main window as a placeholder named "PvpMainView".
 */
#include "arena/arena.h"

#include "common/placeholder.h"

void openArena() { openPlaceholder("PvpMainView", "tid08138"); }
