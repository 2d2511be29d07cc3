// To the cross server and back, and its contests.
#include "model/families.h"

Rules crossRules() { return {}; }
