#pragma once

class Lord;

/// Whom a lord finds around his city when he founds it.
void settleAround(Lord& lord);
