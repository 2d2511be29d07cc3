// What the player can do with an army that is on its way.
#pragma once

struct worldTroopData;

/// What its kind allows: calls it back, hurries it or shows its rally, after the question that belongs to it.
void orderMarch(const worldTroopData& march);
