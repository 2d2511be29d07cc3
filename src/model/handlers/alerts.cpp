// Refusals, notices and other announcements.
#include "model/families.h"

Rules alertRules() { return {}; }
