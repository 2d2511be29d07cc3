/*
 * Turns camp and country numbers into the colours and names they are shown with, from fixed
 * tables, with an answer for numbers outside them too.
 */
#include "minigame/scene/GameParams.h"

const CampColors& campColors(int64_t camp) {
  constexpr uint8_t soft = 179;
  static constexpr CampColors colors[] = {{{28, 172, 223, soft}, {54, 180, 196}, {21, 55, 59}},
                                          {{182, 51, 24, soft}, {182, 51, 24}, {55, 30, 24}},
                                          {{196, 102, 19, soft}, {196, 102, 19}, {47, 31, 18}},
                                          {{181, 181, 181, soft}, {181, 181, 181}, {44, 44, 44}}};
  // Camp 1 takes the first entry; 0 is clamped to it and 9 to the fourth.
  return colors[std::clamp<int64_t>(camp, 1, 4) - 1];
}

std::string countryName(int64_t country) {
  // The index is the country number, so the order matters: 0 is the barbarians, 6 gives "?".
  static constexpr TextId names[] = {"barbarians"_text,  "northlands"_text, "westmark"_text,
                                     "sunlitCoast"_text, "jadeRivers"_text, "jungleCrown"_text};
  return country >= 0 && country < std::ssize(names) ? names[country] : std::string("?");
}
