// Names, colours and ids that screens of many folders share.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/geometry.h"
#include "tables/shops.h"

// ---- colours of texts; the red can be read on dark windows
inline constexpr Color COLOR_GREY{127, 127, 127}, COLOR_RED{255, 104, 92}, COLOR_LIGHT_GREEN{166, 232, 81},
    COLOR_GREEN{28, 248, 64}, COLOR_GOLD{255, 212, 110}, COLOR_WHITE{255, 255, 255},
    COLOR_BEIGE{212, 205, 185}, COLOR_DARK_GREY{103, 103, 103};

/// The colour of a quality from 1 to 6, as six hexadecimal digits; white for any other.
constexpr std::string_view qualityColorHex(int64_t quality) {
  constexpr std::string_view colours[] = {"ffffff", "40be40", "3094ed", "b949a7", "d96730", "d01f1f"};
  return colours[quality >= 1 && quality <= 6 ? quality - 1 : 0];
}
/// The same for names on dark windows, where it has to be lighter.
inline Color qualityColor(int64_t quality) {
  const auto lighter = [](uint8_t part) { return uint8_t(part + (255 - part) * 2 / 5); };
  const Color plain = Color::hex(qualityColorHex(quality));
  return {lighter(plain.r), lighter(plain.g), lighter(plain.b)};
}

// ---- who walks in the city, and along which of its points, "paht_p" and the number
inline constexpr int MAX_CITY_FARMERS = 50;
inline constexpr int cityPathSheep[] = {20, 14, 15, 16, 19, 17, 18, 20, 21, 22, 23, 24, 10, 6, 5, 25, 20, 27};
inline constexpr int cityPathStarts[] = {21, 13, 41, 29, 19, 26};  // a walker begins at one of them
inline constexpr int cityPathLeft[] = {26, 26, 14, 15, 16, 19, 17, 18, 20, 21, 22, 23, 24, 10, 6, 5, 25, 26};
inline constexpr int cityPathRight[] = {25, 25, 5, 6, 10, 12, 9, 8, 16, 15, 14, 27, 1, 26, 25};
inline constexpr int guardPatrolPathIds[] = {41, 1, 38, 39, 38, 1, 40, 44, 32, 45, 32, 44, 40, 43, 6, 29, 42};

/// The activity buttons of the city and the world map, "act_btn_" and the number, in the order on the screen.
inline constexpr int activityBtnIds[] = {52, 53, 54, 55, 56, 57, 18, 58, 65, 82, 83, 104};

// ---- the game's languages as others call them
struct LanguageNames {
  std::string_view code;  // the game's
  std::string_view sdk;   // the phone's side and the customer service
  int number;             // servers
};
inline constexpr LanguageNames languageNames[] = {
    {"en", "en", 1}, {"yn", "id", 2}, {"cn", "zh_CN", 3}, {"tn", "zh_TW", 4}};

/// English for an unknown code.
constexpr const LanguageNames& languageNamesOf(std::string_view code) {
  for (const LanguageNames& names : languageNames)
    if (names.code == code) return names;
  return languageNames[0];
}
constexpr std::string_view sdkLanguageCodes(std::string_view code) { return languageNamesOf(code).sdk; }
constexpr int languageNumIds(std::string_view code) { return languageNamesOf(code).number; }
