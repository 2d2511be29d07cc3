#pragma once

#include <string>

#include "protocol/Value.h"

/// An entry of the alliance's log as markup: its kind's sentence with its values, and places that can be
/// tapped.
std::string logSentence(const Value& entry);
