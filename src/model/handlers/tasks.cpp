// Tasks, chapters and function buttons.
#include "model/families.h"

Rules taskRules() { return {}; }
