#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/geometry.h"

/// A widget as its layout file describes it, styles, includes and repeats worked in.
struct Element {
  std::string tag;
  std::vector<std::pair<std::string, std::string>> attributes;
  std::vector<Element> children;
  std::string where;  // "common/messageBox.xml:12", for messages
  mutable bool checked = false;
};

/// Reads the attributes of one element. A value that can't be read, or an attribute that nobody asks for, is
/// reported with file and line.
class Attributes {
 public:
  explicit Attributes(const Element& element) : element_(element) {}
  ~Attributes();

  const std::string& tag() const { return element_.tag; }
  const std::string& where() const { return element_.where; }
  bool has(std::string_view name) const;
  std::string_view text(std::string_view name, std::string_view otherwise = "") const;
  double number(std::string_view name, double otherwise = 0) const;
  bool flag(std::string_view name, bool otherwise = false) const;  // "yes" or "no"
  /// Which of these it is, from 0; the first one where it is missing.
  int oneOf(std::string_view name, std::initializer_list<std::string_view> values) const;
  Color color(std::string_view name,
              Color otherwise = {}) const;  // "ffd34b", or "000000 60" with 60 % opacity
  /// Numbers separated by blanks ("12 30"), as many as there are.
  std::vector<double> numbers(std::string_view name) const;
  /// Up to `count` of them; missing ones are 0.
  std::vector<double> numbers(std::string_view name, size_t count) const;
  Vec2 point(std::string_view name, Vec2 otherwise = {}) const;
  Size size(std::string_view name, Size otherwise = {}) const;

 private:
  void complain(std::string_view name, std::string_view value, std::string_view expected) const;

  const Element& element_;
  mutable uint64_t asked_ = 0;
};
