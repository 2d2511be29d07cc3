#pragma once

#include "practice/Deed.h"

/// What a lord has done who had played before the server began: enough for his city, his army and his titles.
Deeds pastDeeds();
