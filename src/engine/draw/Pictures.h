// Pictures by name: from an exact file on the search path, or drawn from the art kit's rules.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/geometry.h"

class Files;

/// A picture ready to be placed. Its size is known at once; its pixels are made when it is first drawn.
struct Picture {
  std::string name;
  Size size;     // in points
  Insets slice;  // the frame that keeps its size when the picture is stretched; none: the whole picture scales
  mutable struct {
    int page = -1;                   // the atlas page that holds it; -1: not made yet
    float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
  } place;
};
using PicturePtr = std::shared_ptr<const Picture>;

class Pictures {
 public:
  explicit Pictures(Files& files);
  ~Pictures();

  /// Nothing for an empty name; a neat labelled stand-in for a name that no file and no rule knows.
  PicturePtr get(std::string_view name);
  /// Whether a file or a rule knows the name.
  bool has(std::string_view name);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
  friend class Canvas;
};
