#pragma once

#include <string>
#include <string_view>

/// The id of a text, written "soldOut"_text. Where a text is wanted it becomes the one of the current
/// language, so no id is ever shown; nothing else turns into an id. The build fails if there is no such text.
class TextId {
 public:
  /// No text, which "" says as well.
  constexpr TextId() = default;
  constexpr TextId(const char (&)[1]) {}

  constexpr std::string_view name() const { return name_; }
  constexpr bool empty() const { return name_.empty(); }
  explicit constexpr operator bool() const { return !empty(); }
  operator const std::string&() const;
  operator std::string_view() const { return static_cast<const std::string&>(*this); }

  friend constexpr bool operator==(TextId a, TextId b) = default;
  friend std::string operator+(TextId id, std::string_view rest) { return std::string(id) += rest; }
  friend std::string operator+(std::string text, TextId id) { return text += std::string_view(id); }

 private:
  friend constexpr TextId operator""_text(const char* name, size_t length);

  std::string_view name_;
};

constexpr TextId operator""_text(const char* name, size_t length) {
  TextId id;
  id.name_ = {name, length};
  return id;
}
