// The throne, the court and the marks on the map.
#include "model/families.h"

Rules kingdomRules() { return {}; }
