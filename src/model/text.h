// Texts taken apart and numbers written out.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "protocol/Value.h"

namespace me {

/// The parts between the separators; none of an empty text.
std::vector<std::string_view> splitStr(std::string_view text, char separator);

/// "1,234,567"; fractions are dropped.
std::string formatThousands(double number, std::string_view separator = ",");

}  // namespace me

/// "9001:5,9002:3" as a list of pairs, [["9001", "5"], ["9002", "3"]].
Value parsePairs(std::string_view text);
