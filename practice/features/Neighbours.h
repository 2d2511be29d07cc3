#pragma once

class Lord;
class World;

/// Whom a lord finds around his city when he founds it.
void settleAround(Lord& lord);
/// All whom the server remembers are there again.
void recallNeighbours(World& world);
void endNeighbours(World& world);
