// How the lord and the city look, titles, buffs and protection.
#include "model/families.h"

Rules lookRules() { return {}; }
