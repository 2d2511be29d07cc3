#pragma once

#include "common/View.h"

struct soldierNumData;

/// So many soldiers of a kind, and more about them, on a copy of "soldierItem" from the layout "gaaa.csb".
void showSoldierCard(View& card, const soldierNumData& soldiers);
