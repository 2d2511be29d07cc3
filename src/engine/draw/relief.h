// Gives flat drawings the light of the modelled city.
#pragma once

#include "engine/draw/Pixels.h"

/// Raises what lies between dark outlines and lights it from the upper left.
void giveRelief(Pixels& pixels);
