#pragma once

class Lord;

/// He has more or less of it now.
void tellContribution(Lord& lord);
