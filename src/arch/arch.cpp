/*
 * Opens archaeology as a placeholder, whatever menu is asked for.
 */
#include "arch/arch.h"

#include "common/placeholder.h"

void openArchaeology(int64_t) { openPlaceholder("archLayer", "tid08125"); }
