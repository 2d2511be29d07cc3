// The windows of the rankings, for each other.
#pragma once

#include <cstdint>

/// What everybody may know of an alliance.
void openAllianceCard(int64_t uid);
