// What the defence against an invasion opens.
#pragma once

#include <cstdint>

/// The player says how many waves he wants to face.
void chooseWaves(int64_t count);
/// Who is coming.
void openInvaders();
