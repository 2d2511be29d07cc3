#pragma once

#include "practice/Lord.h"

/// Names, flags and colours of alliances are others on the land that somebody sees.
void lookAnew(World& world);
/// What others see of him is different now: his name, his title, how his city looks.
void showAnew(Lord& lord);
/// Nobody may attack his city for so many more milliseconds.
void addTruce(Lord& lord, int64_t time);
/// Who attacks can be attacked.
void endProtection(Lord& lord);
