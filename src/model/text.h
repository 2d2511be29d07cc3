// Texts taken apart, and numbers, durations and moments written out as the player reads them.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/Value.h"

namespace me {

/// The parts between the separators; none of an empty text.
std::vector<std::string_view> splitStr(std::string_view text, char separator);
/// The parts would outlive a text that nobody keeps.
template <std::same_as<std::string> Text>
void splitStr(Text&& text, char separator) = delete;

/// "1,234,567", rounded down.
std::string formatThousands(double number, std::string_view separator = ",");
/// The number that such a text stands for.
double parseThousands(std::string_view text);
/// "9,999", "12.3k", "1.5m" or "1.0b".
std::string formatShortNumber(double number);
/// "1,234,567" or "0.25": thousands apart, two decimals at most.
std::string formatNumber(double number);

/// "27:05:09"; nothing left is "0:00:00".
std::string formatTimeLeft(double seconds);
/// "2d 03:05:09", and without days as formatTimeLeft: for what may take long.
std::string formatActTimeLeft(double seconds);

// ---- moments, in the player's time zone

std::string formatClockTime(double seconds);     // "08:05:09"
std::string formatScheduleTime(double seconds);  // "08:05"
std::string formatDate(double ms);               // "2024/03/05", so that "-" can join two of them
std::string formatDateTime(double ms);           // "2024/03/05 08:05"

/// The name of an alliance member's rank: 1 leader, 2 vice chief, 3 officer, 4 member.
std::string degreeName(int64_t degree);

/// What is sent of a typed text: without control characters, broken bytes and blanks around it. Line breaks
/// stay.
std::string cleanInputText(std::string_view typed);

}  // namespace me

/// "9001:5,9002:3" as a list of pairs, [["9001", "5"], ["9002", "3"]].
Value parsePairs(std::string_view text);
