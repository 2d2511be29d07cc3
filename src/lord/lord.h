// The lord himself, and how his city looks.
#pragma once

#include <cstdint>

void openLord();
void openCitySkins();
void openAccountBinding();
/// The city has entered another age.
void openNewEra(int64_t era);
/// What strengthens the city for a while; the page of that CITY_BUFF row, if one is given.
void openBuffs(int64_t buff = 0);
