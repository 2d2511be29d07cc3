/*
 * Holds the registered ways in a function-local static, so the list exists before the first `Ways`
 * constant adds to it, whichever source is initialized first.
 */
#include "common/Ways.h"

#include <algorithm>

std::vector<Way>& Ways::all() {
  static std::vector<Way> ways;
  return ways;
}

const Way* Ways::find(std::string_view kind) {
  const auto way = std::ranges::find(all(), kind, &Way::kind);
  return way == all().end() ? nullptr : &*way;
}
