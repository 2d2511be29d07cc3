#include "alliance/alliance.h"

#include "common/placeholder.h"

