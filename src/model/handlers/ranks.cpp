// Achievements, red points, exile, mini-game stages and rank lists.
#include "model/families.h"

Rules rankRules() { return {}; }
