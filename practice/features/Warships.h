#pragma once

#include "practice/Lord.h"

/// One of the first level. Who has that type already gets experience for it.
void giveWarship(Lord& lord, int64_t type);

/// Why that ship can't leave, as the client knows it; empty if it can, or for type 0: none is to go.
std::string_view obstacleToSail(const Lord& lord, int64_t type);
/// With an army, or for a voyage; nothing for type 0.
void setSail(Lord& lord, int64_t type, Warship::Status away);
/// It guards the harbour again, or is ready, as before.
void moor(Lord& lord, int64_t type);
