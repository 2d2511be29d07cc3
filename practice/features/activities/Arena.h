#pragma once

#include <cstdint>

class Lord;

/// When the tournament ends in which he can take part; one begins if there is none.
int64_t endOfTournament(Lord& lord);
