#pragma once

#include "practice/Lord.h"

/// One of the first level. Who has that type already gets experience for it.
void giveWarship(Lord& lord, int64_t type);
