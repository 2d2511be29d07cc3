// Draws a frame. Everything is batched: pictures and glyphs share atlas pages, so a full screen is a handful
// of calls.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Pictures.h"

class Node;

/// How pixels are changed on their way to the screen.
/// `spread`: the vertex alpha says how far the picture has spread, its own alpha where it comes first.
enum class Effect : uint8_t { none, grey, hue, outline, spread, add };

class Canvas {
 public:
  /// Draws into the current OpenGL ES context, which must outlive it; without a screen quads are only
  /// counted.
  Canvas(Pictures& pictures, Fonts& fonts, bool withScreen);
  ~Canvas();

  /// `view` is the visible area in points, `window` the drawable in pixels; bars fill what the shape leaves
  /// free.
  void begin(Size view, int windowWidth, int windowHeight);
  void end();
  /// The last frame, bars included; nothing without a screen.
  Pixels shot();
  /// The same as a PNG file.
  bool savePng(const std::string& path);

  /// What applies to the draws that follow; nodes set it from their own place, colour and effect.
  struct State {
    Affine transform;  // to points of the screen
    Color color;       // multiplied, alpha too
    Effect effect = Effect::none;
    float hue = 0;  // radians, for Effect::hue
  };
  State state;
  /// Multiplies the colours of the whole frame: a scene that darkens.
  Color tint;
  /// Where nodes that float wait until what they float above has been drawn.
  std::vector<std::pair<Node*, State>>* floating = nullptr;
  /// Moves the animated outline; the owner of the frame sets it.
  double seconds = 0;

  /// Clips to an area given in the current transform, inside the clip that holds now.
  void pushClip(const Rect& area);
  void popClip();
  /// The clip in points of the screen: what lies outside need not be drawn.
  const Rect& clip() const;

  void picture(const Picture& picture, const Rect& area);
  /// Makes its pixels now rather than in the frame that first shows it, there so many times its own size.
  void prepare(const Picture& picture, double stretch = 1);
  /// A part of the picture, in fractions of it from the lower left: progress bars, sprite sheets.
  void picturePart(const Picture& picture, const Rect& part, const Rect& area);
  /// A triangle cut out of the picture, its corners in the same fractions: a clock's sweep.
  void pictureTriangle(const Picture& picture, const std::array<Vec2, 3>& part, const Rect& area);
  struct Corner {
    Vec2 at, part;  // in fractions of the picture from the lower left
    Color color;
  };
  /// What lies between four corners, as two triangles that share the first and the third.
  void pictureBetween(const Picture& picture, const std::array<Corner, 4>& corners);
  void text(const TextLayout& text, Vec2 origin);
  void fill(const Rect& area, Color color);
  void polygon(std::span<const Vec2> corners, Color color);  // convex
  void line(std::span<const Vec2> points, double width, Color color);

  struct Count {
    int quads = 0, calls = 0;
  };
  Count count() const;  // of the last frame

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};
