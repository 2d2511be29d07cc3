#pragma once

class Lord;

/// His own one and its members, as they are now.
void tellAlliance(Lord& lord);
