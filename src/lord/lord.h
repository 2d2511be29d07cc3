// The lord himself, and how his city looks.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

void openLord();
void openCitySkins();
void openAccountBinding();
/// The city has entered another age. `onArrival` is called at the height of the show.
void openNewEra(int64_t era, Callback<void()> onArrival = {});
/// What strengthens the city for a while; the page of that CITY_BUFF row, if one is given.
void openBuffs(int64_t buff = 0);
