#pragma once

#include "practice/Deed.h"
#include "protocol/Value.h"

/// What a lord has done who had played before the server began: enough for his city, his army and his titles.
Deeds pastDeeds();

/// What an older release has left of a lord, as this one keeps it.
Value renewed(const Value& lord);
