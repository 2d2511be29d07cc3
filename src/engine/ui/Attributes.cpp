/*
 * Reads the attributes of one element as typed values. The readers go through text(), which marks
 * in asked_ what was asked for, so that the destructor can report the names nobody asked about.
 * The number, flag and choice readers complain about a value they can't use and still return
 * something, so reading goes on.
 */
#include "engine/ui/Attributes.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <charconv>

#include "engine/core/report.h"

// The mark on the element lets only the first of several readers report. An attribute given twice
// is reported, since text() finds just the first.
Attributes::~Attributes() {
  if (std::exchange(element_.checked, true)) return;
  for (size_t i = 0; i < element_.attributes.size(); i++)
    if (!(asked_ >> i & 1))
      reportProblem(fmt::format("{}: <{}> knows no attribute \"{}\"", element_.where, element_.tag,
                                element_.attributes[i].first));
}

bool Attributes::has(std::string_view name) const { return text(name, "\1") != "\1"; }

std::string_view Attributes::text(std::string_view name, std::string_view otherwise) const {
  for (size_t i = 0; i < element_.attributes.size(); i++)
    if (element_.attributes[i].first == name) {
      asked_ |= uint64_t(1) << i;
      return element_.attributes[i].second;
    }
  return otherwise;
}

void Attributes::complain(std::string_view name, std::string_view value, std::string_view expected) const {
  reportProblem(
      fmt::format("{}: {}=\"{}\" of <{}> should be {}", element_.where, name, value, element_.tag, expected));
}

std::vector<double> Attributes::numbers(std::string_view name) const {
  const std::string_view value = text(name);
  std::vector<double> found;
  // "10 20px" brings a complaint and returns just 10, since a number must end at a blank or at the
  // end of the value.
  for (std::string_view rest = value;;) {
    rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size()));
    if (rest.empty()) return found;
    double number = 0;
    auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    if (error != std::errc() || (end != rest.data() + rest.size() && *end != ' ')) {
      complain(name, value, "numbers");
      return found;
    }
    rest.remove_prefix(end - rest.data());
    found.push_back(number);
  }
}

std::vector<double> Attributes::numbers(std::string_view name, size_t count) const {
  auto found = numbers(name);
  if (found.size() > count)
    complain(name, text(name), fmt::format("{} number{}", count, count == 1 ? "" : "s"));
  // Callers index the result without a check, so it gets exactly count entries: "5" read as two
  // numbers gives 5 and 0, without a complaint.
  found.resize(count);
  return found;
}

// An attribute that is there but empty gives 0, not the default.
double Attributes::number(std::string_view name, double otherwise) const {
  return has(name) ? numbers(name, 1)[0] : otherwise;
}

bool Attributes::flag(std::string_view name, bool otherwise) const {
  std::string_view value = text(name);
  if (value == "yes") return true;
  if (value == "no") return false;
  if (!value.empty()) complain(name, value, "yes or no");
  return otherwise;
}

// The first value is the default, so the list must not be empty. The result is a place in the
// list, and 0 after a complaint too.
int Attributes::oneOf(std::string_view name, std::initializer_list<std::string_view> values) const {
  const std::string_view value = text(name, *values.begin());
  const auto found = std::ranges::find(values, value);
  if (found != values.end()) return int(found - values.begin());
  complain(name, value, fmt::format("one of {}", fmt::join(values, ", ")));
  return 0;
}

Color Attributes::color(std::string_view name, Color otherwise) const {
  std::string_view value = text(name);
  if (value.empty()) return otherwise;
  Color color = Color::hex(value.substr(0, 6));
  int percent = 100;
  // In "ff8000 50" the percentage starts at the eighth character and gives an alpha of 0.5;
  // without one it stays at 100.
  if (value.size() > 7) std::from_chars(value.data() + 7, value.data() + value.size(), percent);
  return color.withAlpha(percent / 100.0);
}

Vec2 Attributes::point(std::string_view name, Vec2 otherwise) const {
  if (!has(name)) return otherwise;
  auto n = numbers(name, 2);
  return {n[0], n[1]};
}

Size Attributes::size(std::string_view name, Size otherwise) const {
  Vec2 p = point(name, {otherwise.width, otherwise.height});
  return {p.x, p.y};
}
