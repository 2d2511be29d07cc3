#pragma once

#include "practice/Lord.h"

/// A look is his for so many more seconds or, with -1, for good. `skin`: a "city_skin" row.
void giveLook(Lord& lord, int64_t skin, int64_t seconds);
