// The lord himself, and how his city looks.
#pragma once

#include <cstdint>

void openLord();
void openCitySkins();
void openAccountBinding();
/// The city has entered another age.
void openNewEra(int64_t era);
