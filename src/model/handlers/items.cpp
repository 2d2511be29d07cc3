// Backpacks, shops and books.
#include "model/families.h"

Rules itemRules() { return {}; }
