#include "engine/draw/ArtKit.h"

#include <fmt/format.h>

struct ArtKit::Inside {};

ArtKit::ArtKit(Files&) {}
ArtKit::~ArtKit() = default;

std::optional<Drawing> ArtKit::find(std::string_view) { return {}; }

Drawing ArtKit::standIn(std::string_view name) {
  return {
      .svg = R"(<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><rect x="1" y="1" width="98"
                    height="98" rx="8" fill="#39424e" stroke="#b9975b" stroke-width="2"/></svg>)",
      .size = {100, 100},
      .slice = {12, 12, 12, 12},
      .caption = std::string(name),
      .captionColor = {230, 220, 190}};
}
