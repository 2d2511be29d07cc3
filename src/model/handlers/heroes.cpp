// Fort heroes.
#include "model/families.h"

Rules heroRules() { return {}; }
