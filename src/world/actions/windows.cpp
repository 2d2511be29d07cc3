/*
 * Opens a placeholder in place of the list of forts.
 */
#include "common/placeholder.h"
#include "world/actions/actions.h"

void openFortList() { openPlaceholder("fortWorld", "tid28002"); }
