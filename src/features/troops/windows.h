// Windows that lead to each other, apart from those in troops.h.
#pragma once

struct soldierNumData;

/// Sends some of the soldiers home for good.
void openDissolve(const soldierNumData& soldiers);
/// What makes soldiers stronger, and the ways there.
void openWaysToImprove();
