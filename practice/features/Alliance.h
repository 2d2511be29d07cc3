#pragma once

class Lord;

/// His own one, as it is now.
void tellAlliance(Lord& lord);
