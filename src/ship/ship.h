// Ships and warships.
#pragma once

#include <cstdint>

void openSailing();
void openWarships(int64_t type = 0);
/// Against the warships of others.
void openWarshipBattle();
