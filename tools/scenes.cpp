// Paints the grounds of small scenes: "scenes FOLDER" writes the field of the first battle, and the mines
// with their ores.
#include <string>

#include "land.h"
#include "town.h"

namespace {

/// A picture with its ground, on which things stand at points of the picture, y down.
class Stage : public Town {
 public:
  // `plot` is how many points of the picture one tileWidth takes, so scale_ is points per unit of
  // the ground. Larger plots make everything that stands on the ground larger, while the picture
  // keeps its size.
  Stage(int width, int height, float plot)
      : Town(ages[1]), width_(width), height_(height), scale_(plot / tileWidth) {}

  // The middle column of the picture is 0 across and its upper edge is 0 down. paint() hands the
  // same frame to draw, from -half to half and down to height_ / scale_, so both must change
  // together or things slide off their ground.
  Vec at(float x, float y) const { return onGround((x - float(width_) / 2) / scale_, y / scale_); }

  // Lays an opaque ground first and stamps the things over it, so whatever shall be seen has to be
  // added before this call. colourAt gets points of the picture, as at() does, and not pixels.
  template <typename Colour>
  Drawn paint(Colour colourAt) const {
    // fine is pixels per unit of the ground, where scale_ is points per unit; half is half the
    // picture's width in those units.
    const float fine = scale_ * land::pixels, half = float(width_) / 2 / scale_;
    Drawn whole{.width = int(float(width_) * land::pixels), .height = int(float(height_) * land::pixels)};
    // The pixels are appended, so rows must stay the outer loop and columns the inner one.
    for (int y = 0; y < whole.height; y++)
      for (int x = 0; x < whole.width; x++) {
        // The half takes the middle of the pixel, and the division turns pixels back into points,
        // so that patterns keep their size at another land::pixels.
        const Vec c = colourAt((float(x) + .5f) / land::pixels, (float(y) + .5f) / land::pixels);
        whole.pixels.push_back({byte(c.x), byte(c.y), byte(c.z), 255});
      }
    // draw is told the left, right and lower bounds but no upper one. That is why the two pictures
    // are lined up at their lower edges.
    const Drawn things = draw(-half, half, float(height_) / scale_, fine);
    stamp(whole, things, 0, whole.height - things.height);
    return whole;
  }

 private:
  int width_, height_;
  float scale_;
};

// The weights .6 and .4 add up to 1, so the mixed noise stays within the range of a single one.
// Lengths down are half of those across, which flattens the patches like ground seen at a slant.
// The last number of each noise keeps the layers apart.
Vec meadowAt(float x, float y) {
  Vec colour =
      mix(rgb(0x84a850), rgb(0x9cba60), .6f * noise(x / 200, y / 100, 1) + .4f * noise(x / 70, y / 35, 2));
  // Dry patches start where their own noise passes .55, and cover the green by half at most.
  colour = mix(colour, rgb(0xb4bf6c), .5f * step(.55f, .9f, noise(x / 150, y / 70, 3)));
  // Fine grain: for noise from 0 to 1 the factor runs from .9 to 1.1, so the meadow keeps its
  // brightness on the whole.
  return colour * (.9f + .1f * noise(x / 3.2f, y / 2, 5) + .1f * noise(x / 1.6f, y / 4, 6));
}
Vec earthAt(float x, float y) {
  Vec colour =
      mix(rgb(0xa98a5e), rgb(0xc0a273), .6f * noise(x / 120, y / 60, 11) + .4f * noise(x / 34, y / 17, 12));
  colour = colour * (.88f + .12f * noise(x / 4, y / 2.4f, 13) + .08f * noise(x / 14, y / 8, 14));
  // Pebbles, each in a cell of its own.
  const int i = int(std::floor(x / 13)), j = int(std::floor(y / 9));
  // About 16 of 100 cells hold a pebble. The draw depends on the cell alone, so all points of a
  // cell agree about it.
  if (chance(i, j, 15) > .16f) return colour;
  // From the middle of the pebble, in parts of the cell. That middle lies between .3 and .7, and
  // the stone reaches .24 from it, so .06 remains to the border and no stone is cut off there.
  const float u = x / 13 - float(i) - .3f - .4f * chance(i, j, 16),
              v = y / 9 - float(j) - .3f - .4f * chance(i, j, 17);
  // The shadow goes in first, a little larger and shifted right and down, and the stone is mixed
  // over it. Swapped, the shadow would darken the stone.
  return mix(colour * (1 - .3f * step(.3f, .2f, std::hypot(u - .03f, v - .07f))), rgb(0xd6c8a8),
             .8f * step(.24f, .16f, std::hypot(u, v)));
}
/// Darker towards the edges, so that the eye stays in the middle.
Vec framed(Vec colour, float x, float y, float width, float height) {
  // The distance is counted in half widths and half heights: 0 in the middle, 1 halfway along an
  // edge, 1.41 in a corner. Darkening sets in at .72 and is full at 1.25, so corners keep .7 of
  // their colour.
  return colour *
         (1 - .3f * step(.72f, 1.25f,
                         std::hypot((x - width / 2) / (width / 2), (y - height / 2) / (height / 2))));
}

// p is the middle of the floor, and all measures follow from size: as wide as size, .9 of it deep
// and .85 high.
void tent(Stage& s, Vec p, float size, unsigned colour) {
  s.gable({p.x - .5f * size, p.y - .45f * size, 0}, {p.x + .5f * size, p.y + .45f * size, .85f * size}, false,
          stripes(colour, 0xe9dcbc), plain(colour));
  // The entrance is a thin dark slab that begins exactly where the front wall lies and stands out
  // by .01 of the size, so that it shows before the cloth.
  s.box({p.x - .1f * size, p.y + .45f * size, 0}, {p.x + .1f * size, p.y + .46f * size, .5f * size},
        plain(0x2c211b));
}
// The cloth takes the part from .52 to .94 of the pole, for 2.6 from about 1.35 to 2.44. Its
// length of .62 does not follow the height, and it points to greater x on whichever side the pole
// stands.
void standard(Stage& s, Vec p, float high, unsigned colour) {
  s.round(p, high, .045f, .035f, darkOak), s.ball(p + Vec{0, 0, high}, {.07f, .07f, .08f}, gold);
  s.box({p.x, p.y - .012f, high * .52f}, {p.x + .62f, p.y + .012f, high * .94f}, plain(colour));
}

/// Two camps at the edge of a wood, and trodden ground where they meet.
Drawn battlefield() {
  // The places below and the ground's function use 1072 and 542 as plain numbers, so another size
  // has to be entered there too.
  constexpr int width = 1072, height = 542;
  Stage s(width, height, 44);
  const unsigned greens[] = {0x6f9440, 0x7c9f46, 0x648a40, 0x5a8a4e};
  for (int i = 0; i < 46; i++) {
    // i / 45 runs from 0 to 1 over the 46 trees, so the wood reaches from one corner to the other.
    // The last argument of chance keeps the draws for x, y and size apart.
    const float x = 1072 * (float(i) + .6f * chance(i, 1)) / 45, y = 14 + 46 * chance(i, 2);
    const Vec p = s.at(x, y);
    i % 3 ? s.tree(p.x, p.y, 1.9f + .7f * chance(i, 3), greens[i % 4])
          : s.pine(p.x, p.y, 2.5f + .7f * chance(i, 4));
  }
  for (int i = 0; i < 26; i++) {  // below, only what hides nobody
    const Vec p = s.at(1072 * (float(i) + .7f * chance(i, 5)) / 25, 508 + 40 * chance(i, 6));
    i % 4 ? s.bush(p.x, p.y, 1.9f + .8f * chance(i, 7), greens[i % 4]) : s.rock(p.x, p.y, 1.5f);
  }
  for (auto [side, colour] : {std::pair{0.f, 0x2f6fc0u}, {1.f, 0xc0392bu}}) {
    // The distance is counted from the camp's own edge: 52 stays 52 on the left and becomes 1020
    // on the right. `side = side` makes a copy, since a structured binding could not be captured
    // by its bare name before C++20.
    const auto x = [side = side](float from) { return side > 0 ? 1072 - from : from; };
    for (auto [from, y, size] : {std::array{52.f, 130.f, 1.7f}, {38.f, 236.f, 1.5f}, {44.f, 400.f, 1.7f}})
      tent(s, s.at(x(from), y), size, colour);
    // Cloths point right in both camps, so mirroring the poles is not enough. Those on the right
    // move 26 points further in, to 942 instead of 968, which leaves room for the cloth.
    for (float y : {92.f, 178.f, 320.f, 452.f})
      standard(s, s.at(x(104) - (side > 0 ? 26.f : 0.f), y), 2.6f, colour);
    const Vec fire = s.at(x(66), 318);
    s.ball(fire, {.24f, .24f, .1f}, plain(0x3a3230)), s.round(fire, .5f, .16f, .01f, fireLight);
  }
  // An oval around (536, 262), where 1 is its rim, 430 points across and 175 down from the middle.
  // The noise shifts that by up to a quarter, so the rim is ragged. Below .55 it is bare earth,
  // beyond 1.02 meadow, and a blend between.
  return s.paint([](float x, float y) {
    const float trodden =
        std::hypot((x - 536) / 430, (y - 262) / 175) + .5f * (noise(x / 70, y / 34, 21) - .5f);
    Vec colour = mix(earthAt(x, y) * .97f, meadowAt(x, y), step(.55f, 1.02f, trodden));
    return framed(colour, x, y, 1072, 542);
  });
}

/// A dale between rocks, with ways from the camp to each mine.
Drawn mines() {
  constexpr int width = 920, height = 540;
  Stage s(width, height, 40);
  const Paint rock{Stuff::earth, rgb(0x9a8f80), rgb(0xb4a894)},
      dark{Stuff::earth, rgb(0x857a6e), rgb(0x9c9080)};
  for (int i = 0; i < 19; i++) {
    const float x = 920 * (float(i) + .5f * chance(i, 1)) / 18;
    s.crag(s.at(x, 8 + 14 * chance(i, 2)), 1.2f + 1.5f * chance(i, 3), 1.1f + .5f * chance(i, 4), i,
           i % 2 ? rock : dark);
  }
  // Both side edges, from y 60 to 520. The middles lie about 4 points outside the picture, so it
  // cuts through these rocks and trees. int(x) goes into the draws, or both sides would look
  // alike.
  for (int i = 0; i < 11; i++)
    for (float x : {-4.f, 924.f}) {
      const Vec p = s.at(x + 16 * (chance(i, int(x), 5) - .5f), 60 + 46 * float(i));
      i % 3 == 1 ? s.pine(p.x, p.y, 2.4f)
                 : s.crag(p, .9f + .9f * chance(i, int(x), 6), .8f, i * 3 + int(x), i % 2 ? rock : dark);
    }
  // Starts at 230, which leaves the lower left corner open for the camp, where the ways begin.
  for (int i = 0; i < 15; i++) {
    const Vec p = s.at(230 + 700 * (float(i) + .6f * chance(i, 7)) / 15, 522 + 18 * chance(i, 8));
    i % 3 ? s.bush(p.x, p.y, 1.7f, 0x7f9a48) : s.rock(p.x, p.y, 1.7f);
  }
  for (auto [x, y] : {std::pair{262.f, 70.f},
                      {600.f, 66.f},
                      {866.f, 92.f},
                      {70.f, 300.f},
                      {858.f, 420.f},
                      {478.f, 330.f}}) {
    // The first of each group is placed in points, its companions by distances on the ground,
    // which the slant of the view turns.
    const Vec p = s.at(x, y);
    s.pine(p.x, p.y, 2.3f), s.pine(p.x + .6f, p.y - .1f, 1.8f), s.rock(p.x + .2f, p.y + .7f, 1.4f);
  }
  // The mouth of an old gallery, and what stands about.
  const Vec mouth = s.at(862, 300);
  // Three layers, each further to the front: the rock, a frame of oak up to 1.55, and the dark
  // opening from there to 1.57. The opening is smaller by .12 at the sides and the top, which is
  // the wood that remains visible.
  s.crag(mouth, 2.2f, 1.5f, 4, rock),
      s.box(mouth + Vec{-.45f, 1.2f, 0}, mouth + Vec{.45f, 1.55f, 1}, darkOak),
      s.box(mouth + Vec{-.33f, 1.55f, 0}, mouth + Vec{.33f, 1.57f, .88f}, plain(0x1f1814));
  for (auto [x, y] : {std::pair{800.f, 372.f}, {188.f, 486.f}}) {
    const Vec p = s.at(x, y);
    s.cart(p.x, p.y), s.crate(p.x + .9f, p.y + .2f, .3f), s.barrel(p.x + .7f, p.y + .7f);
  }
  return s.paint([](float x, float y) {
    Vec colour = earthAt(x, y) * rgb(0xf0e6da);
    // Ways, as people tread them.
    float way = 1e9;
    // Each way is a line from the camp at (100, 470) to one of these ends; `way` becomes the
    // distance to the nearest of them.
    for (auto [tx, ty] :
         {std::pair{190.f, 190.f}, {460.f, 160.f}, {735.f, 195.f}, {330.f, 412.f}, {640.f, 428.f}}) {
      const float fx = 100, fy = 470, dx = tx - fx, dy = ty - fy, length = std::hypot(dx, dy);
      // along is how far the point has come on the line, in points. beyond is 0 between the two
      // ends, and past either of them how far past.
      const float along = ((x - fx) * dx + (y - fy) * dy) / length,
                  beyond = std::max({0.f, -along, along - length});
      // The distance to the side keeps its sign, so that the sine can bend the way. One full wave
      // over the length is 0 at both ends: the way swings 20 points to one side, then to the
      // other, and still meets the camp and its goal.
      const float aside = ((x - fx) * dy - (y - fy) * dx) / length + 20 * std::sin(6.28f * along / length);
      // Ways across the picture count as further off and so become narrower, as on ground seen at
      // a slant. For the end (460, 160), dx is 360 and the length 475, which gives a factor of
      // 1.27.
      way = std::min(way, std::hypot(aside, beyond) * (1 + .35f * std::abs(dx) / length));
    }
    way += 14 * (noise(x / 26, y / 14, 31) - .5f);
    // Full within 9 points of the line and gone at 24, after the noise has frayed the edge by up
    // to 7 either way.
    colour = mix(colour, rgb(0xdcc498), .6f * step(24, 9, way));
    const float grassy = .6f * noise(x / 110, y / 55, 32) + .4f * noise(x / 34, y / 17, 33);
    // Both factors have to be high: grass needs its own noise and some distance from the ways, or
    // it would grow over them.
    colour = mix(colour, meadowAt(x, y) * .95f, step(.56f, .66f, grassy) * step(18, 44, way));
    return framed(colour * .8f, x, y, 920, 540);  // names are written on it
  });
}

/// A clearing for the board of the trials.
Drawn clearing() {
  constexpr int width = 1216, height = 616;
  Stage s(width, height, 44);
  const unsigned greens[] = {0x6f9440, 0x7c9f46, 0x648a40, 0x5a8a4e};
  // A grid of 34 by 22 with every tree shifted inside its cell, so the wood is dense without rows
  // that show.
  for (int j = 0; j < 22; j++)
    for (int i = 0; i < 34; i++) {
      const float x = 1216 * (float(i) + .7f * chance(i, j, 1)) / 33,
                  y = 616 * (float(j) + .7f * chance(i, j, 2)) / 21;
      // The board is a tile of the land's shape; the city stands at its left.
      const float away = std::abs(x - 630) / 560 + std::abs(y - 315) / 300;
      // The sum of both parts makes a rhomb: 0 in its middle at (630, 315) and about 2.2 in the
      // upper left corner. No trees grow below 1.16 to 1.28, drawn anew for each so that the edge
      // is uneven, nor near the city or in the lower right corner.
      if (away < 1.16f + .12f * chance(i, j, 3) || std::hypot(x - 130, y - 520) < 190 || (x > 760 && y > 520))
        continue;
      const Vec p = s.at(x, y);
      chance(i, j, 4) < .5f ? s.tree(p.x, p.y, 1.7f + .6f * chance(i, j, 5), greens[(i + j) % 4])
                            : s.pine(p.x, p.y, 2.1f + .7f * chance(i, j, 6));
    }
  return s.paint([](float x, float y) {
    // The way starts at (130, 520) and climbs .45 for each point to the right, so at x 330 it lies
    // at y 430. It fades out between x 300 and 420.
    const float way = std::abs(y - 520 + .45f * (x - 130)) + 16 * (noise(x / 30, y / 18, 41) - .5f);
    return framed(mix(meadowAt(x, y), earthAt(x, y), .8f * step(26, 10, way) * step(420, 300, x)), x, y, 1216,
                  616);
  });
}

/// A heap of ore; without a kind it is not known yet.
Drawn ore(int kind) {
  const Paint rock{Stuff::earth, rgb(0x8d8479), rgb(0xa89d8e)};
  // Indexed by kind, from 0 to 4. Kind 0 takes the rock itself, so its lumps cannot be told from
  // the heap.
  const Paint veins[] = {rock,
                         {Stuff::earth, rgb(0xc9d0d6), rgb(0xe6ebee)},
                         {Stuff::earth, rgb(0x7fb6e0), rgb(0xc2e0f4)},
                         {Stuff::earth, rgb(0xf0b93a), rgb(0xffdf7a)},
                         plain(0xb27be8)};
  Town t(ages[1]);
  t.crag({0, 0, 0}, 1.0f, .8f, 3 + kind, rock), t.crag({.95f, -.35f, 0}, .75f, .6f, 8, rock),
      t.crag({-.5f, .8f, 0}, .6f, .55f, 11, rock);
  // Place on the ground (x, y), then height and width.
  constexpr std::array<float, 4> lumps[] = {
      {.3f, .75f, .52f, .4f},   {.85f, .4f, .62f, .42f}, {-.1f, 1.25f, .4f, .34f}, {1.35f, .15f, .42f, .36f},
      {.75f, 1.05f, .34f, .3f}, {.1f, .2f, 1.2f, .42f},  {1.5f, .75f, .24f, .22f}, {.35f, 1.6f, .22f, .2f}};
  // i is raised at once and runs from 1 to 8; the crags take it for their number, the crystals for
  // the turn of their two colours.
  for (int i = 0; const auto& [x, y, high, wide] : lumps) {
    i++;
    if (kind == 4) {  // crystals
      // A shaft that widens upwards, and on top of it a point that starts just where the shaft
      // ends. Together they are 1.7 times as high as the lump's figure.
      t.round({x, y, 0}, high * 1.1f, wide * .34f, wide * .5f, veins[kind]),
          t.round({x, y, high * 1.1f}, high * .6f, wide * .5f, .01f, plain(i % 2 ? 0xd3a8ff : 0xb27be8));
    } else {
      t.crag({x, y, 0}, high, wide, 20 + i, veins[kind]);
    }
  }
  constexpr float width = 150, height = 104, scale = 56 / tileWidth;
  // 42 points lie below the origin, so after stamping at the lower edge the heap's origin is 42
  // points above it and in the middle of the width.
  const Drawn drawn = t.draw(-width / 2 / scale, width / 2 / scale, 42 / scale, scale * land::pixels);
  Drawn whole{.width = int(width * land::pixels), .height = int(height * land::pixels)};
  // resize fills with zeros, so everything around the heap stays transparent.
  whole.pixels.resize(size_t(whole.width) * whole.height);
  stamp(whole, drawn, 0, whole.height - drawn.height);
  return whole;
}

// ---------------------------------------------------------------- beside the description of an event

/// A strip of land that comes out of the dark on its left, where one reads. Its right end lies below a sign.
Drawn strip(const std::function<void(Stage&)>& build, Vec (*ground)(float, float), Vec light = {1, 1, 1}) {
  constexpr int width = 560, height = 104;
  Stage s(width, height, 84);
  build(s);
  Drawn drawn = s.paint([=](float x, float y) { return ground(x, y); });
  // i counts pixels row by row, and its remainder by the width is the column.
  for (int i = 0; auto& pixel : drawn.pixels) {
    const float x = float(i++ % drawn.width) / float(drawn.width);
    for (auto [part, of] : {std::pair{0, light.x}, {1, light.y}, {2, light.z}})
      pixel[size_t(part)] = uint8_t(std::min(255.f, float(pixel[size_t(part)]) * of));
    // Replaces the opacity that paint set. Up to 16% of the width, about 90 of 560 points, nothing
    // is seen, and from 78%, about 437, all is; the scenes therefore put what matters beyond the
    // first of these.
    pixel[3] = uint8_t(255 * step(.16f, .78f, x));
  }
  return drawn;
}

// Both sums follow lines that go down one for every two across, so a square of the pavement
// becomes a rhomb 26 points wide and 13 high. Near an edge the stone is darkened to .8 for the
// joint.
Vec pavedAt(float x, float y) {
  const auto [tint, edge] = pavement((x + 2 * y) / 26, (2 * y - x) / 26);
  return mix(rgb(0xc2b8a4), rgb(0xa79c8a), tint) * (.8f + .2f * step(.02f, .1f, edge));
}

/// A wood at the upper edge, bushes at the lower one.
void addGreen(Stage& s, int look) {
  const unsigned greens[] = {0x6f9440, 0x7c9f46, 0x648a40, 0x5a8a4e};
  for (int i = 0; i < 22; i++) {
    const Vec p = s.at(580 * (float(i) + .6f * chance(i, look, 1)) / 21, 4 + 20 * chance(i, look, 2));
    i % 3 ? s.tree(p.x, p.y, .8f + .3f * chance(i, look, 3), greens[i % 4])
          : s.pine(p.x, p.y, 1.f + .3f * chance(i, look, 4));
  }
  for (int i = 0; i < 9; i++) {
    const Vec p = s.at(600 * (float(i) + .6f * chance(i, look, 5)) / 9, 92 + 14 * chance(i, look, 6));
    i % 3 ? s.bush(p.x, p.y, 1.2f, greens[i % 4]) : s.rock(p.x, p.y, .7f);
  }
}
void camps(Stage& s) {
  addGreen(s, 1);
  for (auto [x, y, colour] : {std::tuple{196.f, 62.f, 0x2f6fc0u},
                              {262.f, 84.f, 0x2f6fc0u},
                              {366.f, 66.f, 0xc0392bu},
                              {432.f, 88.f, 0xc0392bu}})
    tent(s, s.at(x, y), .62f, colour), standard(s, s.at(x + 32, y + 4), .95f, colour);
  // Halfway between the inner tents at 262 and 366, in about half the measures of the fires on the
  // battlefield.
  const Vec fire = s.at(314, 84);
  s.ball(fire, {.12f, .12f, .05f}, plain(0x3a3230)), s.round(fire, .24f, .08f, .01f, fireLight);
}
void village(Stage& s) {
  addGreen(s, 2);
  for (auto [x, y, along] :
       {std::tuple{190.f, 74.f, true}, {276.f, 60.f, false}, {352.f, 84.f, true}, {432.f, 64.f, false}}) {
    const Vec p = s.at(x, y);
    s.house({p.x - .3f, p.y - .24f, 0}, {p.x + .3f, p.y + .24f, .34f}, .32f, along);
  }
  for (float x : {232.f, 318.f, 396.f}) {
    const Vec p = s.at(x, 96);
    s.cart(p.x, p.y), s.barrel(p.x + .4f, p.y - .3f);
  }
}
void market(Stage& s) {
  constexpr unsigned cloths[] = {0xc8452f, 0x3f86c8, 0x5f9a3c, 0xe0a52f, 0x8a4fc0};
  // The even ones stand behind and the odd ones in front. As five colours are an odd number, i and
  // i + 5 fall into different rows, and each row shows every colour once.
  for (int i = 0; i < 10; i++) {
    const Vec p = s.at(140 + 42 * float(i), i % 2 ? 84.f : 42.f);
    s.stall({p.x - .27f, p.y - .2f, 0}, {p.x + .27f, p.y + .2f, .34f}, stripes(cloths[i % 5], 0xf2ead8));
    s.crate(p.x + .36f, p.y + .1f), s.barrel(p.x + .46f, p.y - .1f);
  }
}
void wilds(Stage& s) {
  const Paint rock{Stuff::earth, rgb(0x8d8479), rgb(0xa89d8e)},
      dark{Stuff::earth, rgb(0x6f675f), rgb(0x8a8074)};
  for (int i = 0; i < 17; i++) {
    const Vec p = s.at(600 * (float(i) + .5f * chance(i, 1)) / 16, 8 + 66 * chance(i, 2));
    chance(i, 3) < .6f
        ? s.crag(p, .4f + .5f * chance(i, 4), .36f + .2f * chance(i, 5), i, i % 2 ? rock : dark)
        : s.pine(p.x, p.y, 1.1f);
  }
  // A second row, rock and pine by turns, thickens the part from x 250 to 402.
  for (int i = 0; i < 9; i++) {
    const Vec p = s.at(250 + 19 * float(i), 62 + 30 * chance(i, 6));
    i % 2 ? s.pine(p.x, p.y, 1.f + .3f * chance(i, 7)) : s.crag(p, .42f, .3f + .1f * chance(i, 8), i, rock);
  }
}

void feast(Stage& s) {
  addGreen(s, 3);
  constexpr unsigned cloths[] = {0xc8452f, 0xe0a52f, 0x8a4fc0};
  for (int i = 0; i < 4; i++) tent(s, s.at(196 + 78 * float(i), i % 2 ? 60.f : 76.f), .62f, cloths[i % 3]);
  for (int i = 0; i < 13; i++) {
    const Vec p = s.at(130 + 32 * float(i), i % 2 ? 90.f : 44.f);
    // The lamp's middle is .04 above the end of its post, so the post runs into it without a gap.
    s.round(p, .5f, .018f, .014f, darkOak),
        s.ball(p + Vec{0, 0, .54f}, {.08f, .08f, .09f}, i % 2 ? fireLight : light);
  }
}
void palace(Stage& s) {
  const Vec p = s.at(300, 84);
  // The upper block begins at .62, where the lower one ends, and is set in by .2 on each side.
  s.keep({p.x - .5f, p.y - .5f, 0}, {p.x + .3f, p.y + .3f, .62f}),
      s.keep({p.x - .3f, p.y - .3f, .62f}, {p.x + .1f, p.y + .1f, .95f});
  s.windows({p.x - .5f, p.y - .5f, 0}, {p.x + .3f, p.y + .3f, 0}, .36f);
  // Relative to p and just outside the corners of the lower block. The corner with the least x and
  // y has no tower.
  for (auto [x, y] : {std::pair{-.55f, .35f}, {.35f, .35f}, {.35f, -.55f}})
    s.tower(p.x + x, p.y + y, 0, .15f, .68f, true);
  for (float x : {160.f, 206.f, 398.f, 444.f, 490.f})
    standard(s, s.at(x, x < 300 ? 70 + .1f * x : 88), .85f, 0x7a45b0);
  for (float x : {140.f, 230.f, 380.f, 430.f}) {
    const Vec bush = s.at(x, 24);
    s.tree(bush.x, bush.y, .8f);
  }
}

// Pairs of a file name and a function that returns its picture. Building the list paints nothing
// yet; that happens when the functions are called.
std::vector<Job> allJobs() {
  std::vector<Job> jobs{{"event_war@1.5x.png", [] { return strip(camps, meadowAt); }},
                        {"event_village@1.5x.png", [] { return strip(village, meadowAt); }},
                        {"event_market@1.5x.png", [] { return strip(market, pavedAt); }},
                        {"event_wilds@1.5x.png",
                         [] {
                           return strip(wilds, earthAt, {.86f, .84f, .9f});
                         }},
                        {"event_feast@1.5x.png",
                         [] {
                           return strip(feast, meadowAt, {1.f, .86f, .74f});
                         }},
                        {"event_palace@1.5x.png", [] { return strip(palace, pavedAt); }},
                        {"battlefield@1.5x.png", battlefield},
                        {"mine_ground@1.5x.png", mines},
                        {"trial_ground@1.5x.png", clearing},
                        {"mine_rock@1.5x.png", [] { return ore(0); }}};
  // kind is captured by value, since the function is called after the loop has ended.
  for (int kind = 1; kind <= 4; kind++)
    jobs.push_back({"mine_rock_" + std::to_string(kind) + "@1.5x.png", [kind] { return ore(kind); }});
  jobs.push_back(
      {"mine_camp@1.5x.png", [] {
         Town t(ages[1]);
         t.gable({-.9f, -.8f, 0}, {.9f, .8f, 1.5f}, false, stripes(0xb83a2c, 0xe9dcbc), plain(0xb83a2c));
         t.box({-.2f, .8f, 0}, {.2f, .82f, .9f}, plain(0x2c211b)), t.flag(0, 0, 1.45f, .8f);
         t.crate(1.1f, .5f, .36f), t.barrel(1.3f, 1.2f), t.crate(1.2f, 0, .3f);
         constexpr float scale = 34 / tileWidth;
         const Drawn drawn = t.draw(-48 / scale, 48 / scale, 24 / scale, scale * land::pixels);
         // In pixels, unlike the other pictures here: 144 for the 96 points drawn is 1.5 each, so
         // these numbers have to follow land::pixels.
         Drawn whole{.width = 144, .height = 126};
         whole.pixels.resize(size_t(whole.width) * whole.height);
         stamp(whole, drawn, 0, whole.height - drawn.height);
         return whole;
       }});
  return jobs;
}

}  // namespace

int main(int, char** arguments) { return saveAll(arguments[1], allJobs()); }
