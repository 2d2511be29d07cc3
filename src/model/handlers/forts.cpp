// Forts, strongholds and roads.
#include "model/families.h"

Rules fortRules() { return {}; }
