// Draws small scenes of simple solids - walls, roofs, towers, trees - as the city is seen: from above at an
// angle, under one sun. The plot of a house is one wide and deep; x goes to the lower right of the picture, y
// to the lower left, z up.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

#include "rules/plot.h"

// One type serves as point, direction and colour. The product of two vectors goes component by
// component, which is how shade() multiplies a surface's colour by the colour of the light.
struct Vec {
  float x = 0, y = 0, z = 0;
  Vec operator+(Vec o) const { return {x + o.x, y + o.y, z + o.z}; }
  Vec operator-(Vec o) const { return {x - o.x, y - o.y, z - o.z}; }
  Vec operator*(float k) const { return {x * k, y * k, z * k}; }
  Vec operator*(Vec o) const { return {x * o.x, y * o.y, z * o.z}; }
};
inline float dot(Vec a, Vec b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec cross(Vec a, Vec b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// The floor under the squared length keeps a zero vector from dividing by zero; it comes back as
// zero instead of as NaN.
inline Vec unit(Vec a) { return a * (1 / std::sqrt(std::max(dot(a, a), 1e-12f))); }
inline Vec mix(Vec a, Vec b, float k) { return a + (b - a) * k; }
// Eases from 0 to 1 with no slope at either end and stays at 0 or 1 outside the range. `from` and
// `to` must differ, since their difference is the divisor.
inline float step(float from, float to, float x) {
  const float k = std::clamp((x - from) / (to - from), 0.f, 1.f);
  return k * k * (3 - 2 * k);
}

/// 0xd6a545
inline Vec rgb(unsigned hex) {
  // The shift binds tighter than the mask, so each term takes one byte: 0xd6a545 gives 214, 165
  // and 69, or about .84, .65 and .27.
  return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255};
}

/// Always the same number from 0 to 1 for the same place.
inline float chance(int x, int y, int z = 0) {
  // Unsigned arithmetic wraps around, so negative places and large products are well defined and
  // give the same number everywhere. The last 24 bits are kept, as a float can hold them exactly.
  uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(z) * 2147483647u;
  h = (h ^ h >> 13) * 1274126177u;
  return float((h ^ h >> 16) & 0xffffff) / float(0xffffff);
}
// Blends the chances of the four whole-numbered places around the point. Rounding down with floor
// matters: a plain cast would put -.5 and .5 into the same cell. The eased weights hide the
// borders between cells.
inline float noise(float x, float y, int seed = 0) {
  const int i = int(std::floor(x)), j = int(std::floor(y));
  const float u = step(0, 1, x - float(i)), v = step(0, 1, y - float(j));
  const float a = chance(i, j, seed), b = chance(i + 1, j, seed), c = chance(i, j + 1, seed),
              d = chance(i + 1, j + 1, seed);
  return a + (b - a) * u + (c - a) * v + (a - b - c + d) * u * v;
}

// How a point of the scene is seen, in points of the screen.
constexpr float tileWidth = plot::width, tileHeight = plot::height, riseOfOne = plot::rise;

/// Where a point of the ground lies that is seen there, y down.
inline Vec onGround(float x, float y) {
  // Undoes the projection in which x - y moves a point sideways by half a tile width and x + y
  // moves it down by half a tile height. Half a tile right and half a tile down gives 1, 0. It is
  // linear, so draw() also uses it for the steps between samples.
  return {x / tileWidth + y / tileHeight, y / tileHeight - x / tileWidth, 0};
}
inline uint8_t byte(float value) { return uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); }

/// What a surface is made of.
enum class Stuff { plain, stone, planks, tiles, thatch, timber, leaves, stripes, earth, glow };
struct Paint {
  Stuff stuff = Stuff::plain;
  Vec color, other{};  // the other one: beams, stripes
};

/// A picture that a scene has made.
struct Drawn {
  int width = 0, height = 0;
  std::vector<std::array<uint8_t, 4>> pixels;  // red, green, blue, alpha; the colours are not multiplied
  float left = 0, top = 0;                     // of the picture, in points from where 0,0,0 is seen
};

// Collects solids, each the space behind a set of planes or, with no planes, a ball. draw() then
// finds with look() which solid each sample of the picture sees, colours and lights it in shade(),
// inks the borders in drawOutlines() and averages the samples into pixels. A solid's box has to
// enclose it, because look() tests only the rays that can meet the box, and colourAt() and
// normalAt() take measures from it too.
class Scene {
 public:
  void box(Vec from, Vec to, Paint sides, Paint top) {
    add({{{-1, 0, 0}, -from.x},
         {{1, 0, 0}, to.x},
         {{0, -1, 0}, -from.y},
         {{0, 1, 0}, to.y},
         {{0, 0, -1}, -from.z},
         {{0, 0, 1}, to.z}},
        from, to, sides, top);
  }
  void box(Vec from, Vec to, Paint paint) { box(from, to, paint, paint); }

  /// A roof over the box's ground, with two gables; its ridge runs along x or y.
  void gable(Vec from, Vec to, bool alongX, Paint roof, Paint ends) {
    const float half = (alongX ? to.y - from.y : to.x - from.x) / 2, rise = to.z - from.z;
    const float k = 1 / std::hypot(half, rise);
    std::vector<Plane> planes{{{0, 0, -1}, -from.z}};
    for (float side : {-1.f, 1.f}) {
      // The normal of a slope leans out by the rise and up by half the span, so a roof with equal
      // half span and rise gets 45 degrees. Both slopes pass through the ridge at the middle and
      // thereby reach the edges of the box exactly at from.z. The ends are upright, which makes
      // colourAt() give them the side paint and the slopes the top paint.
      const Vec slope = (alongX ? Vec{0, side * rise, half} : Vec{side * rise, 0, half}) * k;
      const Vec end = alongX ? Vec{side, 0, 0} : Vec{0, side, 0};
      planes.push_back({slope, dot(slope, {(from.x + to.x) / 2, (from.y + to.y) / 2, to.z})});
      planes.push_back({end, dot(end, side < 0 ? from : to)});
    }
    add(std::move(planes), from, to, ends, roof);
  }

  /// A rock with flat faces that rises to a point. What lies below `from` is left out, and `thicker` lays it
  /// over the same rock: snow.
  void crag(Vec foot, float high, float wide, int look, Paint paint, float from = 0, float thicker = 0) {
    // The shape depends only on `look`, `high` and `wide`. A second call with the same three finds
    // the same faces again, which is what lets a layer of snow fit its rock.
    const int sides = 7 + look % 3;
    std::vector<Plane> planes{{{0, 0, -1}, -foot.z - from}};
    for (int i = 0; i < sides; i++) {
      // Each face is turned by at most .7 of a step from its even place, so the faces stay in
      // order and no gap between them is wide enough to leave the rock open on one side.
      const float angle = 6.2832f * (float(i) + .7f * chance(i, look, 1)) / float(sides),
                  out = wide * (.6f + .6f * chance(i, look, 2)),
                  rise = high * (1 + .35f * chance(i, look, 3));
      // This face cuts the axis at `rise` above the foot and the ground at `out` from it.
      // `thicker` then moves it outwards along its normal.
      const Vec n = unit({std::cos(angle) * rise, std::sin(angle) * rise, out});
      planes.push_back({n, dot(n, foot + Vec{0, 0, rise}) + thicker});
    }
    // No face cuts the axis higher than 1.35 times `high`, so that bounds the point. The box
    // narrows as `from` climbs: with `from` at half of `top`, it reaches half as far, plus the
    // thickness.
    const float top = 1.35f * high, reach = 1.9f * wide * (1 - from / top) + thicker;
    add(std::move(planes), foot + Vec{-reach, -reach, from}, foot + Vec{reach, reach, top}, paint, paint);
  }

  /// A roof that slopes to all four sides.
  void hip(Vec from, Vec to, Paint roof) {
    // The shorter side sets one slope for all four faces. Over a box of 2 by 1 the end faces come
    // in by .5 each and leave a ridge of length 1; over a square all four meet in a point.
    const float half = std::min(to.x - from.x, to.y - from.y) / 2, rise = to.z - from.z;
    const float k = 1 / std::hypot(half, rise);
    std::vector<Plane> planes{{{0, 0, -1}, -from.z}};
    for (Vec out : {Vec{-1, 0, 0}, Vec{1, 0, 0}, Vec{0, -1, 0}, Vec{0, 1, 0}}) {
      const Vec n = Vec{out.x * rise, out.y * rise, half} * k;
      planes.push_back({n, dot(n, {out.x < 0 ? from.x : to.x, out.y < 0 ? from.y : to.y, from.z})});
    }
    add(std::move(planes), from, to, roof, roof);
  }

  /// A tower, a trunk, a pointed roof: as thick as `below` at its foot and `above` at its top.
  void round(Vec foot, float height, float below, float above, Paint sides, Paint top) {
    constexpr int corners = 14;
    const float r = std::max(below, above), k = 1 / std::hypot(height, below - above);
    std::vector<Plane> planes{{{0, 0, -1}, -foot.z}, {{0, 0, 1}, foot.z + height}};
    for (int i = 0; i < corners; i++) {
      const float angle = 6.2831853f * float(i) / corners;
      // The tilt comes from the difference of the two radii: upright when they are equal, leaning
      // up when it narrows, down when it widens. The plane through the foot at `below` then passes
      // the top at exactly `above`.
      const Vec n = Vec{std::cos(angle) * height, std::sin(angle) * height, below - above} * k;
      planes.push_back({n, dot(n, foot + Vec{std::cos(angle), std::sin(angle), 0} * below)});
    }
    add(std::move(planes), foot - Vec{r, r, 0}, foot + Vec{r, r, height}, sides, top);
    // add() has just put this solid last. The mark makes normalAt() smooth the flat faces and
    // colourAt() wrap its pattern around them.
    solids_.back().isRound = true;
  }
  void round(Vec foot, float height, float below, float above, Paint paint) {
    round(foot, height, below, above, paint, paint);
  }

  /// A flat piece with these corners, one after the other around it: a plank, a part of a sail.
  void panel(const std::vector<Vec>& corners, float thick, Paint paint) {
    // Needs at least three corners, and a convex outline, since the piece is what lies behind all
    // of its planes. It extends `thick` to both sides of the middle, so it is twice that through.
    Vec middle{}, from = corners[0], to = corners[0];
    for (Vec p : corners) {
      middle = middle + p * (1 / float(corners.size()));
      from = {std::min(from.x, p.x), std::min(from.y, p.y), std::min(from.z, p.z)};
      to = {std::max(to.x, p.x), std::max(to.y, p.y), std::max(to.z, p.z)};
    }
    // With four corners the two diagonals give the normal, which settles on a fair average when
    // the corners don't quite lie in one plane.
    const Vec across = corners.size() > 3 ? corners[3] - corners[1] : corners[2] - corners[1],
              n = unit(cross(corners[2] - corners[0], across)), reach{thick, thick, thick};
    std::vector<Plane> planes{{n, dot(n, middle) + thick}, {n * -1, thick - dot(n, middle)}};
    for (size_t i = 0; i < corners.size(); i++) {
      Vec out = unit(cross(corners[(i + 1) % corners.size()] - corners[i], n));
      // The sign depends on which way around the corners were given. Turning the normal away from
      // the middle accepts either order.
      if (dot(out, middle - corners[i]) > 0) out = out * -1;
      planes.push_back({out, dot(out, corners[i]) + .006f});  // so that neighbours leave no gap
    }
    add(std::move(planes), from - reach, to + reach, paint, paint);
  }

  // Radii may differ by axis; look() and normalAt() recover them from the box. None may be 0, as
  // both divide by them.
  void ball(Vec middle, Vec radius, Paint paint) { add({}, middle - radius, middle + radius, paint, paint); }

  /// What is seen between these edges, in points from where 0,0,0 is seen; upwards as much as there is.
  /// `scale`: pixels for a point.
  Drawn draw(float left, float right, float bottom, float scale) const;

 private:
  struct Plane {
    Vec n;
    float d;  // inside, n * p is smaller
  };
  struct Solid {
    std::vector<Plane> planes;  // none: a ball
    Vec from, to;
    Paint sides, top;
    bool isRound = false;
  };
  /// What parallel rays meet first, from a grid on the ground; each ray leads to the eye, the sun or the sky.
  struct View {
    // The ray need not have length 1, and `reach` counts in lengths of it. Its z has to be above 0
    // for points to be traced back to the ground.
    Vec ray, origin, right, down;  // the last three on the ground
    int width, height;
    std::vector<float> reach;    // along the ray; below 0 where it meets only the ground
    // The narrow types set limits: the index of a solid has to fit into 16 bits, and that of a
    // plane into 8.
    std::vector<int16_t> solid;  // -1: the ground
    std::vector<int8_t> plane;
  };

  void add(std::vector<Plane> planes, Vec from, Vec to, Paint sides, Paint top) {
    solids_.push_back({std::move(planes), from, to, sides, top});
  }
  struct Sample {
    Vec colour;
    float alpha;
  };
  class Light;

  void look(View& view, bool details) const;
  static bool isFlat(Vec n) { return std::abs(n.z) > .98f; }
  static Vec normalAt(const Solid& solid, int plane, Vec p);
  static Vec colourAt(const Solid& solid, Vec p, Vec n);
  std::vector<Sample> shade(const View& eye) const;
  void drawOutlines(const View& eye, int thick, std::vector<Sample>& samples) const;

  std::vector<Solid> solids_;
};

// Rays start on the ground and run towards the eye or the light, so the surface that counts is the
// last one they leave, not the first they enter. For each solid, only the grid points within the
// shadow of its box are tried, and the greatest distance is kept. Without `details` only the
// distances are stored, which is all that light needs.
inline void Scene::look(View& view, bool details) const {
  view.reach.assign(size_t(view.width) * view.height, -1);
  if (details) view.solid.assign(view.reach.size(), -1), view.plane.assign(view.reach.size(), 0);
  const float area = view.right.x * view.down.y - view.right.y * view.down.x;
  for (size_t index = 0; index < solids_.size(); index++) {
    const Solid& solid = solids_[index];
    // The part of the grid from which it can be met.
    float x0 = 1e9, x1 = -1e9, y0 = 1e9, y1 = -1e9;
    for (int corner = 0; corner < 8; corner++) {
      const Vec p{corner & 1 ? solid.to.x : solid.from.x, corner & 2 ? solid.to.y : solid.from.y,
                  corner & 4 ? solid.to.z : solid.from.z};
      // Slides the corner along the ray down to the ground; the next lines solve for its grid
      // coordinates, as the grid may lie slanted to x and y.
      const Vec g = p - view.ray * (p.z / view.ray.z) - view.origin;
      const float x = (g.x * view.down.y - g.y * view.down.x) / area,
                  y = (g.y * view.right.x - g.x * view.right.y) / area;
      x0 = std::min(x0, x), x1 = std::max(x1, x), y0 = std::min(y0, y), y1 = std::max(y1, y);
    }
    const Vec middle = (solid.from + solid.to) * .5f, half = (solid.to - solid.from) * .5f;
    for (int y = std::max(0, int(y0)); y <= std::min(view.height - 1, int(y1) + 1); y++)
      for (int x = std::max(0, int(x0)); x <= std::min(view.width - 1, int(x1) + 1); x++) {
        const Vec start = view.origin + view.right * float(x) + view.down * float(y);
        float enter = 0, leave = 1e9;
        int plane = 0;
        if (solid.planes.empty()) {
          const Vec inverse{1 / half.x, 1 / half.y, 1 / half.z};
          const Vec o = (start - middle) * inverse, d = view.ray * inverse;
          const float a = dot(d, d), b = dot(o, d), root = b * b - a * (dot(o, o) - 1);
          // A root of 0 or less means the ray misses the ball or only grazes it. Of the two
          // crossings the farther one is used.
          if (root <= 0) continue;
          leave = (-b + std::sqrt(root)) / a;
        } else {
          for (size_t i = 0; i < solid.planes.size(); i++) {
            const float along = dot(solid.planes[i].n, view.ray),
                        room = solid.planes[i].d - dot(solid.planes[i].n, start);
            // Clips the ray against one plane after another. Planes facing along the ray can only
            // bring the exit nearer, those facing against it only push the entry farther, and a
            // parallel plane either holds the whole ray or none of it. Once the exit lies before
            // the entry, nothing is left.
            if (along > 1e-6f) {
              if (room < leave * along) leave = room / along, plane = int(i);
            } else if (along < -1e-6f) {
              enter = std::max(enter, room / along);
            } else if (room < 0) {
              leave = -1;
            }
            if (leave < enter) break;
          }
          if (leave < enter) continue;
        }
        const size_t at = size_t(y) * view.width + x;
        // On a tie the solid added first stays.
        if (leave <= view.reach[at]) continue;
        view.reach[at] = leave;
        if (details) view.solid[at] = int16_t(index), view.plane[at] = int8_t(plane);
      }
  }
}

inline Vec Scene::colourAt(const Solid& solid, Vec p, Vec n) {
  const bool flat = isFlat(n);
  // Faces that lean up by more than .12 take the top paint, which includes roof slopes. The
  // slanting side of a round solid is the exception: it keeps the side paint if the two are of
  // different stuff. A cone .3 wide at the foot and .4 high has a z of .6 and would otherwise
  // count as top.
  const Paint& paint = n.z > .12f && !(solid.isRound && !flat && solid.top.stuff != solid.sides.stuff)
                           ? solid.top
                           : solid.sides;
  // `along` runs level across the face and `up` climbs it, so courses lie level on walls and roofs
  // alike. On a flat face the level direction is undefined, so x is used.
  const Vec along = flat ? Vec{1, 0, 0} : unit({-n.y, n.x, 0}), up = cross(n, along);
  float u = dot(p, along), v = dot(p, up);
  if (solid.isRound && !flat) {
    const Vec middle = (solid.from + solid.to) * .5f;
    // The angle times the radius is a length along the curve, so stones keep their width around a
    // tower.
    u = std::atan2(p.y - middle.y, p.x - middle.x) * std::max(solid.to.x - solid.from.x, .2f) * .5f;
  }
  const int seed = int(solid.from.x * 37 + solid.from.y * 91);
  // Gives a random number for the cell, 0 in the joint rising to 1 inside it, and the height
  // within the row. Odd rows move by `shift`. For stone at u .1 and v .12, the row is 1 and the
  // column 1, and the nearest edge is .015 away, just past the joint of .014.
  auto cells = [&](float width, float height, float gap, float shift) {
    const int row = int(std::floor(v / height));
    const float x = u / width + (row & 1 ? shift : 0);
    const int column = int(std::floor(x));
    const float fx = x - float(column), fy = v / height - float(row);
    const float edge = std::min(std::min(fx, 1 - fx) * width, std::min(fy, 1 - fy) * height);
    return std::array<float, 3>{chance(column, row, seed), step(0, gap, edge), fy};
  };
  const float grain = noise(u * 30, v * 30, seed);
  switch (paint.stuff) {
    case Stuff::plain:
      return paint.color * (.97f + .06f * grain);
    case Stuff::glow:
      return paint.color;
    case Stuff::stone: {
      const auto [tint, joint, low] = cells(.17f, .095f, .014f, .5f);
      return paint.color * ((.88f + .2f * tint) * (.8f + .2f * joint) * (.96f + .08f * grain));
    }
    case Stuff::planks: {
      // Rows of 9 are far taller than a wall, which leaves the upright joints between planks.
      const auto [tint, joint, low] = cells(.075f, 9, .012f, 0);
      return paint.color *
             ((.86f + .24f * tint) * (.72f + .28f * joint) * (.92f + .16f * noise(u * 50, v * 5, seed)));
    }
    case Stuff::tiles: {
      // `low` is 0 at the lower edge of a row, so each row is darkest there and reads as
      // overlapping the one below.
      const auto [tint, joint, low] = cells(.085f, .085f, .01f, .5f);
      return paint.color * ((.86f + .26f * tint) * (.74f + .3f * step(0, .45f, low)) * (.9f + .1f * joint));
    }
    case Stuff::thatch: {
      const float row = v / .2f - std::floor(v / .2f);
      return paint.color * ((.78f + .3f * noise(u * 60, v * 7, seed)) * (.78f + .28f * step(0, .4f, row)));
    }
    case Stuff::timber: {
      // Beams along the edges, in between, and slanting ones at the corners.
      const bool facesX = std::abs(n.x) > std::abs(n.y);
      const float from = facesX ? solid.from.y : solid.from.x, to = facesX ? solid.to.y : solid.to.x;
      const float x = (facesX ? p.y : p.x) - from, width = to - from, z = p.z - solid.from.z,
                  height = solid.to.z - solid.from.z;
      // The bays are stretched to fill the wall evenly: a width of 1 gives three bays of .333.
      const int bays = std::max(1, int(std::lround(width / .34f)));
      const float bay = width / float(bays), inBay = std::fmod(x, bay), number = std::floor(x / bay);
      const float upright = std::min(inBay, bay - inBay), level = std::min(z, height - z);
      const bool slants = number == 0 || int(number) == bays - 1;
      // Distance from the bay's diagonal, with .7 for a slope of about 45 degrees. In the first
      // and last bay the beam climbs outwards to the top corner.
      const float slant = std::abs((number == 0 ? bay - inBay : inBay) / bay - z / height) * bay * .7f;
      const float beam = std::min({upright, level, slants && height > .2f ? slant : 1.f});
      return mix(paint.other * (.9f + .2f * grain), paint.color * (.95f + .08f * grain),
                 step(.018f, .03f, beam));
    }
    case Stuff::leaves: {
      // Taken from the point itself and not from the face, so the pattern has no seam around a
      // crown.
      const float clumps = noise(p.x * 17 + p.z * 9, p.y * 17 - p.z * 11, seed),
                  fine = noise(p.x * 42 - p.z * 30, p.y * 42 + p.z * 30, seed + 1);
      return paint.color * (.66f + .42f * clumps + .24f * fine);
    }
    case Stuff::stripes:
      // Adding 100 keeps the remainder positive. With u at -.05 it is .15 and the second colour;
      // without it, the negative remainder would widen the stripe next to 0.
      return std::fmod(u + 100, .2f) < .1f ? paint.color : paint.other;
    case Stuff::earth:
      return mix(paint.color, paint.other, noise(p.x * 6, p.y * 6, seed) * .6f + .4f * grain);
  }
  return paint.color;
}

/// Light comes from the sun and from all over the sky.
class Scene::Light {
 public:
  explicit Light(const Scene& scene) : scene_(scene) {
    for (const Solid& solid : scene.solids_) {
      from_ = {std::min(from_.x, solid.from.x), std::min(from_.y, solid.from.y), 0};
      to_ = {std::max(to_.x, solid.to.x), std::max(to_.y, solid.to.y), std::max(to_.z, solid.to.z)};
    }
    // along() reads the bounds, so they have to be complete before the first view is made.
    sun_ = along(unit({-.62f, .46f, 1.02f}), .016f);
    for (int i = 0; i < 16; i++) {
      // Six rays stand steep and ten lower. Each is turned about 137.5 degrees from the one
      // before, which spreads them around the sky; `flat` keeps their length at 1, so that dot()
      // gives the cosine.
      const float height = i < 6 ? .88f : .55f, angle = float(i) * 2.39996f,
                  flat = std::sqrt(1 - height * height);
      sky_.push_back(along({std::cos(angle) * flat, std::sin(angle) * flat, height}, .04f));
    }
  }

  /// How much of it falls on a surface, at most 1.
  float ofSun(Vec p, Vec n) const {
    const float facing = dot(sun_.ray, n);
    return facing > 0 ? facing * reaching(sun_, p + n * .012f, .02f) : 0;
  }
  float ofSky(Vec p, Vec n) const {
    // Starting at .01 avoids dividing by zero when a face turns away from all rays. Open ground
    // still gets 10.78 / 10.79, nearly 1.
    float open = 0, most = .01f;
    for (const View& view : sky_)
      if (const float part = dot(view.ray, n); part > 0)
        most += part, open += part * reaching(view, p + n * .02f, .03f);
    return open / most;
  }

 private:
  View along(Vec ray, float cell) const {
    // The top of the scene meets rays that start this far to the side, so the grid is widened by
    // it. The sun's ray, for a scene 1 high, adds about .61 in x and .45 in y. Spare cells around
    // it leave room for reaching() to read four neighbours.
    const Vec shadow = ray * (-to_.z / ray.z);
    View view{.ray = ray,
              .origin = {from_.x + std::min(0.f, shadow.x) - 3 * cell,
                         from_.y + std::min(0.f, shadow.y) - 3 * cell, 0},
              .right = {cell, 0, 0},
              .down = {0, cell, 0},
              .width = int((to_.x - from_.x + std::abs(shadow.x)) / cell) + 7,
              .height = int((to_.y - from_.y + std::abs(shadow.y)) / cell) + 7};
    scene_.look(view, false);
    return view;
  }
  // Follows the ray through p back to the ground and compares distances: p is lit if nothing along
  // its ray is left farther out than p itself. `bias`, together with the callers' small move along
  // the normal, keeps a surface from shading itself through the coarse grid. The four answers are
  // blended, not the distances, which softens the edge of a shadow.
  static float reaching(const View& view, Vec p, float bias) {
    const float reach = p.z / view.ray.z + bias;
    const Vec g = p - view.ray * (p.z / view.ray.z) - view.origin;
    const float x = g.x / view.right.x, y = g.y / view.down.y;
    const int i = int(std::floor(x)), j = int(std::floor(y));
    // Nothing stands outside the grid, so light arrives in full.
    if (i < 0 || j < 0 || i + 1 >= view.width || j + 1 >= view.height) return 1;
    const float u = x - float(i), v = y - float(j);
    auto free = [&](int x, int y) { return view.reach[size_t(y) * view.width + x] <= reach ? 1.f : 0.f; };
    return (free(i, j) * (1 - u) + free(i + 1, j) * u) * (1 - v) +
           (free(i, j + 1) * (1 - u) + free(i + 1, j + 1) * u) * v;
  }

  const Scene& scene_;
  Vec from_{1e9, 1e9, 0}, to_{-1e9, -1e9, 0};
  View sun_;
  std::vector<View> sky_;
};

inline Vec Scene::normalAt(const Solid& solid, int plane, Vec p) {
  const Vec off = p - (solid.from + solid.to) * .5f, half = (solid.to - solid.from) * .5f;
  if (solid.planes.empty())
    return unit({off.x / (half.x * half.x), off.y / (half.y * half.y), off.z / (half.z * half.z)});
  const Vec n = solid.planes[size_t(plane)].n;
  if (!solid.isRound || isFlat(n)) return n;
  // The direction is taken from the axis and the tilt from the plane, so the fourteen faces shade
  // like one curve.
  const Vec out = unit({off.x, off.y, 0}) * std::hypot(n.x, n.y);
  return {out.x, out.y, n.z};
}

inline std::vector<Scene::Sample> Scene::shade(const View& eye) const {
  const Vec sunColour{.90f, .83f, .69f}, skyColour{.69f, .74f, .83f}, up{0, 0, 1};
  const Light light(*this);
  // A point far outside the grid is never in shadow, so this is the sun on open ground, about .8.
  // Dividing by it below makes open ground exactly unshaded.
  const float openSun = light.ofSun({1e6, 1e6, 0}, up);
  std::vector<Sample> samples(eye.reach.size());
  float sky = 0;
  for (int y = 0; y < eye.height; y++)
    for (int x = 0; x < eye.width; x++) {
      const size_t at = size_t(y) * eye.width + x;
      const Vec start = eye.origin + eye.right * float(x) + eye.down * float(y);
      // It changes so slowly that neighbours can share it.
      const bool anew =
          x % 4 == 0 || eye.solid[at] != eye.solid[at - 1] || eye.plane[at] != eye.plane[at - 1];
      if (eye.solid[at] < 0) {
        if (anew) sky = light.ofSky(start, up);
        // Open sky above .9 counts as no shadow. Sun blocked under an open sky gives .5 and an
        // alpha of .425; the most possible is 1.04, or .884, so ground always stays under the .9
        // that draw() tests for.
        const float shadow = .5f * (1 - light.ofSun(start, up) / openSun) + .6f * std::max(0.f, .9f - sky);
        samples[at] = {{.05f, .06f, .12f}, shadow < .02f ? 0 : shadow * .85f};
        continue;
      }
      const Solid& solid = solids_[size_t(eye.solid[at])];
      const Vec p = start + eye.ray * eye.reach[at], n = normalAt(solid, eye.plane[at], p);
      samples[at] = {colourAt(solid, p, n), 1};
      // The side paint decides for the whole solid, its top included.
      if (solid.sides.stuff == Stuff::glow) continue;
      if (anew) sky = light.ofSky(p, n);
      samples[at].colour =
          samples[at].colour * (sunColour * light.ofSun(p, n) + skyColour * (sky * (.82f + .18f * n.z)));
    }
  return samples;
}

/// Ink where something ends before what lies behind it, so that small things read on any ground.
inline void Scene::drawOutlines(const View& eye, int thick, std::vector<Sample>& samples) const {
  const Vec ink{.10f, .075f, .07f};
  // About .7 of the distance on both axes, so that the line is as thick on slants as on straight
  // edges.
  const int slanted = std::max(1, thick * 7 / 10);
  const std::pair<int, int> around[] = {{thick, 0},          {-thick, 0},         {0, thick},
                                        {0, -thick},         {slanted, slanted},  {-slanted, slanted},
                                        {slanted, -slanted}, {-slanted, -slanted}};
  for (int y = 0; y < eye.height; y++)
    for (int x = 0; x < eye.width; x++) {
      const size_t at = size_t(y) * eye.width + x;
      if (eye.solid[at] < 0) continue;
      float most = 0;
      for (auto [dx, dy] : around) {
        if (x + dx < 0 || y + dy < 0 || x + dx >= eye.width || y + dy >= eye.height) continue;
        const size_t next = size_t(y + dy) * eye.width + x + dx;
        // The ink goes on the nearer solid, whose reach is greater, and fades in as the gap grows
        // from .1 to .3 ray lengths. Edges within one solid get none, as its samples share an
        // index.
        if (eye.solid[next] < 0)
          most = .9f;
        else if (eye.solid[next] != eye.solid[at])
          most = std::max(most, .8f * step(.1f, .3f, eye.reach[at] - eye.reach[next]));
      }
      samples[at].colour = mix(samples[at].colour, ink, most);
    }
}

inline Drawn Scene::draw(float left, float right, float bottom, float scale) const {
  constexpr int fine = 2;           // samples each way in a pixel
  constexpr float outline = 1.15f;  // points
  float top = 0;
  // The highest a box can appear is its upper corner farthest from the eye, at the least x and y.
  // Anything lower than the origin leaves `top` at 0.
  for (const Solid& solid : solids_)
    top = std::max(top, solid.to.z * riseOfOne - (solid.from.x + solid.from.y) * tileHeight / 2);
  top = std::ceil(top + 3);

  Drawn drawn{.width = int(std::lround((right - left) * scale)),
              .height = int(std::lround((top + bottom) * scale)),
              .left = left,
              .top = -top};
  const float step1 = 1 / (scale * fine);
  // Along this ray the rise in z cancels the move down the screen, so all its points are seen at
  // one spot. The origin is moved by half a sample to sit in the middle of the first one.
  View eye{.ray = {1, 1, tileHeight / riseOfOne},
           .origin = onGround(left + step1 / 2, -top + step1 / 2),
           .right = onGround(step1, 0),
           .down = onGround(0, step1),
           .width = drawn.width * fine,
           .height = drawn.height * fine};
  look(eye, true);
  std::vector<Sample> samples = shade(eye);
  drawOutlines(eye, std::max(1, int(std::lround(outline * scale * fine))), samples);

  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++) {
      Sample sum{{}, 0};
      for (int k = 0; k < fine * fine; k++) {
        const Sample& sample = samples[size_t(y * fine + k / fine) * eye.width + x * fine + k % fine];
        // Colours are weighted by alpha and divided by its sum afterwards, so that clear samples
        // don't tint the edge of a solid.
        sum = {sum.colour + sample.colour * sample.alpha, sum.alpha + sample.alpha};
      }
      if (sum.alpha > 0) sum.colour = sum.colour * (1 / sum.alpha);
      // Long shadows end softly where the picture does.
      const float edge = float(std::min({x, y, drawn.width - 1 - x, drawn.height - 1 - y})) / scale;
      // Shadows alone stay below .9 and fade over the last 14 points; pixels covered by solids
      // keep their full alpha even at the border.
      const float alpha = sum.alpha / (fine * fine);
      drawn.pixels.push_back({byte(sum.colour.x), byte(sum.colour.y), byte(sum.colour.z),
                              byte(alpha < .9f ? alpha * step(0, 14, edge) : alpha)});
    }
  return drawn;
}
