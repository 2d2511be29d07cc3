// Archaeology.
#pragma once

#include <cstdint>

/// The page of the books that opens.
void openArchaeology(int64_t menu);
