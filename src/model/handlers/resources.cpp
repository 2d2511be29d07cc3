// Stocks, stores, land and the lord's properties.
#include "model/families.h"

Rules resourceRules() { return {}; }
