#include "city/screens.h"

#include "common/placeholder.h"

