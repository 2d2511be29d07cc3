/*
 * Adds up bonuses by name. What passes is counted in both maps, so a lookup needs the whole sums
 * alone.
 */
#include "practice/Bonuses.h"

#include <algorithm>
#include <charconv>

#include "practice/Memory.h"

void Bonuses::add(std::string_view name, double value, bool passes) {
  sums_[std::string(name)] += value;
  if (passes) passing_[std::string(name)] += value;
}

void Bonuses::addAll(const Value& list, bool passes) {
  const std::string text = list.toText();
  for (size_t at = 0, end; at < text.size(); at = end + 1) {
    // A part ends at "," or ";". One without a colon, or whose number can't be read, keeps the
    // value 0 and is skipped.
    end = std::min(text.find_first_of(",;", at), text.size());
    const size_t colon = text.find(':', at);
    double value = 0;
    if (colon < end) std::from_chars(text.data() + colon + 1, text.data() + end, value);
    if (value) add(text.substr(at, colon - at), value, passes);
  }
}

double Bonuses::operator[](std::string_view name) const {
  const auto known = sums_.find(name);
  return known == sums_.end() ? 0 : known->second;
}

void Bonuses::keep(Memory& memory) { memory("sums", sums_)("passing", passing_); }
