#pragma once

#include "practice/Land.h"

/// Against the guardian of his floor.
void fightInMaze(Lord& lord, const Army& army);
