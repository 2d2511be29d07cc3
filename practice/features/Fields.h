#pragma once

#include "practice/Lord.h"

/// How many work on it, and how long it takes them from now on.
void tellWork(Lord& lord, const Lord::Job& job);
