#pragma once

#include "practice/Lord.h"

/// Nobody may attack his city for so many more milliseconds.
void addTruce(Lord& lord, int64_t time);
/// Who attacks can be attacked.
void endProtection(Lord& lord);
