#include "items/items.h"

#include "common/placeholder.h"

void openMonthCards() { openPlaceholder("monthView", "tid08118"); }
