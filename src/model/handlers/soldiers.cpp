// Soldiers, training, hospital and guards.
#include "model/families.h"

Rules soldierRules() { return {}; }
