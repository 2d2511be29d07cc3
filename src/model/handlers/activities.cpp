// Timed activities.
#include "model/families.h"

Rules activityRules() { return {}; }
