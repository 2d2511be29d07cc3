// Pictures by name: from an exact file on the search path, or drawn from the art kit's rules.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/geometry.h"
#include "engine/draw/Pixels.h"

class Files;
class Texts;

/// A picture ready to be placed. Its size is known at once; its pixels are made when it is first drawn.
struct Picture {
  std::string name;
  Size size;     // in points
  Insets slice;  // the frame that keeps its size when the picture is stretched; without one all of it scales
  int id = -1;   // copies with another slice share their pixels through it
  // What is written over its middle.
  std::string caption{};
  Color captionColor{};
  double captionSize = 0;  // points; 0: as large as fits
};
using PicturePtr = std::shared_ptr<const Picture>;

class Pictures {
 public:
  /// `texts` has what is written on pictures.
  Pictures(Files& files, Texts& texts);
  ~Pictures();

  /// Nothing for an empty name; a neat labelled stand-in for a name that no file and no rule knows.
  PicturePtr get(std::string_view name);
  /// Whether a file or a rule knows the name.
  bool has(std::string_view name);
  /// Files have come or gone: from now on names are looked up anew.
  void refresh();
  /// The same for one name.
  void refresh(std::string_view name);

  /// The whole picture at that size, without its caption. Photos never get larger than they are.
  Pixels draw(const Picture& picture, int width, int height);
  /// Whether there is something to see at a place of the picture, in fractions from the lower left: about as
  /// exact as a finger. Shadows don't count.
  bool isSolid(const Picture& picture, Vec2 at);
  const Files& files() const;

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};
