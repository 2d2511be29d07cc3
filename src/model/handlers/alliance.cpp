// The alliance: the server calls it a family.
#include "model/families.h"

Rules allianceRules() { return {}; }
