#include "city/screens.h"

#include "common/placeholder.h"

void openProtection() { openPlaceholder("ProtectedView", "tid93956"); }
