// Windows that lead to each other, apart from those in troops.h.
#pragma once

#include <cstdint>

/// Sends some of the soldiers of a kind home for good.
void openDissolve(int64_t soldier);
/// What makes soldiers stronger, and the ways there.
void openWaysToImprove();
