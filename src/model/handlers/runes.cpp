// Runes, warships and expeditions.
#include "model/families.h"

Rules runeRules() { return {}; }
