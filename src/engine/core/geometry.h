// Points, sizes, colours and transforms. y grows upwards; rotation is clockwise, in degrees.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string_view>

struct Vec2 {
  double x = 0, y = 0;

  Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  Vec2 operator*(double k) const { return {x * k, y * k}; }
  Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  bool operator==(const Vec2&) const = default;
  double length() const { return std::hypot(x, y); }
};

struct Size {
  double width = 0, height = 0;

  Size operator*(double k) const { return {width * k, height * k}; }
  bool operator==(const Size&) const = default;
};

struct Rect {
  double x = 0, y = 0, width = 0, height = 0;

  Rect() = default;
  Rect(double x, double y, double width, double height) : x(x), y(y), width(width), height(height) {}
  Rect(Vec2 origin, Size size) : x(origin.x), y(origin.y), width(size.width), height(size.height) {}

  double right() const { return x + width; }
  double top() const { return y + height; }
  Vec2 centre() const { return {x + width / 2, y + height / 2}; }
  bool contains(Vec2 p) const { return p.x >= x && p.x <= right() && p.y >= y && p.y <= top(); }
  bool overlaps(const Rect& o) const { return x < o.right() && o.x < right() && y < o.top() && o.y < top(); }
  Rect intersection(const Rect& o) const {
    double left = std::max(x, o.x), bottom = std::max(y, o.y);
    return {left, bottom, std::max(0.0, std::min(right(), o.right()) - left),
            std::max(0.0, std::min(top(), o.top()) - bottom)};
  }
  bool operator==(const Rect&) const = default;
};

/// Distances from the four edges; in a picture the parts that keep their size when it is stretched.
struct Insets {
  double left = 0, top = 0, right = 0, bottom = 0;
  bool operator==(const Insets&) const = default;
};

struct Color {
  uint8_t r = 255, g = 255, b = 255, a = 255;

  bool operator==(const Color&) const = default;
  Color withAlpha(double alpha) const {
    return {r, g, b, uint8_t(std::lround(a * std::clamp(alpha, 0.0, 1.0)))};
  }
  /// Both filters one behind the other.
  Color operator*(Color o) const {
    auto times = [](int x, int y) { return uint8_t((x * y + 127) / 255); };
    return {times(r, o.r), times(g, o.g), times(b, o.b), times(a, o.a)};
  }
  /// Six hexadecimal digits, with or without "#"; white where they are none.
  static Color hex(std::string_view digits);
};

/// Maps (x, y) to (a x + c y + tx, b x + d y + ty).
struct Affine {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  /// First `inner`, then this.
  Affine operator*(const Affine& inner) const {
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  /// The way back; a flattened transform leads everything to the origin.
  Affine inverse() const {
    double det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
  }
  static Affine translation(Vec2 t) { return {1, 0, 0, 1, t.x, t.y}; }
  /// The smallest upright rectangle around the transformed one.
  Rect bounds(const Rect& r) const {
    Vec2 p[] = {(*this)({r.x, r.y}), (*this)({r.right(), r.y}), (*this)({r.x, r.top()}),
                (*this)({r.right(), r.top()})};
    auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
    auto [bottom, top] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
    return {left, bottom, right - left, top - bottom};
  }
};
