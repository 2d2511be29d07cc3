#pragma once

#include "engine/map/Tile.h"
