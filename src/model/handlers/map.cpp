// Cells, lords, bosses and troops of the world map.
#include "model/families.h"

Rules mapRules() { return {}; }
