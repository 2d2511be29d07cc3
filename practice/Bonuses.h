#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "protocol/Value.h"

class Memory;

/// What makes a lord faster, stronger or richer, by its name in LORD_INFO; percentages are fractions.
class Bonuses {
 public:
  /// `passes`: only for a time, which his page shows apart.
  void add(std::string_view name, double value, bool passes = false);
  /// As tables write it: "BuildTime:0.05,LandNumAdd:2".
  void addAll(const Value& list, bool passes = false);
  double operator[](std::string_view name) const;
  auto operator<=>(const Bonuses&) const = default;
  void keep(Memory& memory);

  using Sums = std::map<std::string, double, std::less<>>;
  const Sums& all() const { return sums_; }
  const Sums& passing() const { return passing_; }

 private:
  Sums sums_, passing_;
};
