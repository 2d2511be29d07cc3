// Mails and reports.
#include "model/families.h"

Rules mailRules() { return {}; }
