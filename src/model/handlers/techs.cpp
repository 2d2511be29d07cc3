// Research of the city and the alliance.
#include "model/families.h"

Rules techRules() { return {}; }
