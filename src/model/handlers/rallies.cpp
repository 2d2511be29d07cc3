// Rallies, defence history and attack warnings.
#include "model/families.h"

Rules rallyRules() { return {}; }
