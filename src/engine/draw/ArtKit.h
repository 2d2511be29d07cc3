// Turns the name of a picture into a drawing: hand-written SVG parts, put together and coloured by rules.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/geometry.h"

class Files;

/// What a picture is made from. The caption is written over it by the text engine.
struct Drawing {
  std::string svg;
  Size size;     // in points
  Insets slice;  // see Picture
  std::string caption;
  Color captionColor;
  double captionSize = 0;  // points; 0: as large as fits
};

class ArtKit {
 public:
  explicit ArtKit(Files& files);
  ~ArtKit();

  /// Whether a rule knows the name. Cheap: nothing is drawn.
  bool has(std::string_view name);
  /// The name of the other picture that a rule shows for this one; empty if it has its own.
  std::string sameAs(std::string_view name);
  /// The drawing that the rule for this very name, else the first matching pattern, makes of it
  /// ("item_10023.png"); nothing without a rule. Folders in the name don't matter.
  std::optional<Drawing> find(std::string_view name);
  /// What stands in for a picture that nobody knows: a plain frame with the name in it.
  static Drawing standIn(std::string_view name);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};
