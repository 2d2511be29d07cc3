// Chat lines.
#include "model/families.h"

Rules chatRules() { return {}; }
