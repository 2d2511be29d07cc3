#pragma once

#include <cstdint>

class Lord;
class World;

/// His own one and its members, as they are now.
void tellAlliance(Lord& lord);
/// To the members of the alliance that holds them.
void tellCaptives(World& world, int64_t captor);
