// Offers, month cards, pushed gifts and red packets.
#include "model/families.h"

Rules paymentRules() { return {}; }
