#pragma once

#include <cstdint>

/// Which ship sails on a voyage.
void openDispatch(int64_t voyage);
