#pragma once

#include "practice/Lord.h"

/// From 1 on. The better he knows the hero of a fort, the stronger that one is; from some rank on he has the
/// hero's card.
int64_t rankWith(const Lord& lord, int64_t hero);
