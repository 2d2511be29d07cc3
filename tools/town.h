// What the city is built of, in the materials of its four ages.
#pragma once

#include <SDL2/SDL_image.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <string>
#include <thread>

#include "solids.h"

inline Paint plain(unsigned hex) { return {Stuff::plain, rgb(hex)}; }
inline Paint stone(unsigned hex) { return {Stuff::stone, rgb(hex)}; }
inline Paint planks(unsigned hex) { return {Stuff::planks, rgb(hex)}; }
inline Paint leaves(unsigned hex) { return {Stuff::leaves, rgb(hex)}; }
inline Paint stripes(unsigned hex, unsigned other) { return {Stuff::stripes, rgb(hex), rgb(other)}; }
const Paint light{Stuff::glow, rgb(0xffd777)}, fireLight{Stuff::glow, rgb(0xff9a3c)},
    oak = planks(0x7a5230), darkOak = plain(0x4e3320), iron = plain(0x565b66), gold = plain(0xe2ae3e),
    hay = {Stuff::thatch, rgb(0xdfb95a)};

struct Age {
  // Runs from 1 to 4, one more than the age's index in ages; tower() compares it with 4 to put a
  // golden ball on the roof.
  int number;
  Paint wall, strong, roof, cloth;  // of houses, of towers and keeps; banners
};
const std::array<Age, 4> ages = {{
    {1, planks(0xa5774a), planks(0x8d6540), {Stuff::thatch, rgb(0xc9a25a)}, plain(0xc8452f)},
    {2,
     {Stuff::timber, rgb(0xf0dfba), rgb(0x6a4428)},
     stone(0xb3a48c),
     {Stuff::tiles, rgb(0xbf5a3a)},
     plain(0xd8a02c)},
    {3, stone(0xcfc4b0), stone(0xb4b4b8), {Stuff::tiles, rgb(0x46759f)}, plain(0x2f6fc0)},
    {4, stone(0xf3ead8), stone(0xe9e2d6), {Stuff::tiles, rgb(0x775391)}, plain(0x8b3fb0)},
}};

/// A scene with what the city's buildings have in common.
class Town : public Scene {
 public:
  // Only a reference is kept, so the Age must outlive the Town; an element of ages does, a
  // temporary would not.
  explicit Town(const Age& age) : age(age) {}
  const Age& age;

  void flag(float x, float y, float z, float high = .45f) {
    round({x, y, z}, high, .014f, .014f, darkOak);
    // The cloth is measured down from the pole's top: with high at .45 it spans z + .28 to z +
    // .44, and it flies towards +x.
    box({x, y - .005f, z + high - .17f}, {x + .2f, y + .012f, z + high - .01f}, age.cloth);
  }
  // z is the upper edge of the cloth, which hangs .32 below it; the golden rod lies above z and
  // reaches .02 further on both sides.
  void banner(float x, float y, float z) {  // hangs on a wall that looks to the lower left
    box({x - .07f, y, z - .32f}, {x + .07f, y + .015f, z}, age.cloth);
    box({x - .09f, y, z}, {x + .09f, y + .025f, z + .02f}, gold);
  }

  /// On walls that look to the lower left (`y`) or the lower right (`x`).
  void windowY(float x, float y, float z, float high = .16f) {
    // y is the face of the wall and z the sill. The pane stands .006 further out than the dark
    // frame, otherwise the frame would cover it.
    box({x - .062f, y, z - .02f}, {x + .062f, y + .012f, z + high + .02f}, darkOak);
    box({x - .042f, y, z}, {x + .042f, y + .018f, z + high}, light);
  }
  void windowX(float x, float y, float z, float high = .16f) {
    box({x, y - .062f, z - .02f}, {x + .012f, y + .062f, z + high + .02f}, darkOak);
    box({x, y - .042f, z}, {x + .018f, y + .042f, z + high}, light);
  }
  void doorY(float x, float y, float z, float wide = .1f, float high = .3f) {
    box({x - wide, y, z}, {x + wide, y + .015f, z + high + .03f}, plain(0x3c2a1e));
    box({x - wide + .025f, y, z}, {x + wide - .025f, y + .02f, z + high}, oak);
    // The step lies on the ground at height 0, whatever z is.
    box({x - wide - .02f, y, 0}, {x + wide + .02f, y + .09f, .03f}, stone(0xa9a399));
  }

  /// A house with its door to the lower left.
  void house(Vec from, Vec to, float roof, bool alongX, bool door = true, int floors = 1) {
    const float eaves = .075f, high = to.z - from.z;
    box(from - Vec{.02f, .02f, 0}, {to.x + .02f, to.y + .02f, from.z + .06f}, stone(0x9c9488));
    box(from, to, age.wall);
    // The roof reaches .075 beyond the walls at the eaves and .05 at the gable ends, so alongX
    // swaps the two. It starts .03 below the top of the walls, which leaves no gap between them.
    gable({from.x - (alongX ? .05f : eaves), from.y - (alongX ? eaves : .05f), to.z - .03f},
          {to.x + (alongX ? .05f : eaves), to.y + (alongX ? eaves : .05f), to.z + roof}, alongX, age.roof,
          age.wall);
    for (int floor = 0; floor < floors; floor++) {
      // Sills lie at .45 of each floor's height. Walls .9 high with two floors get them at about
      // .20 and .65 above from.z.
      const float z = from.z + high * (float(floor) + .45f) / float(floors);
      // One opening for every .3 or .34 of wall, rounded down but at least one. A front 1.0 wide
      // gets three, centred at 1/6, 1/2 and 5/6 of it.
      const int acrossX = std::max(1, int((to.x - from.x) / .3f)),
                acrossY = std::max(1, int((to.y - from.y) / .34f));
      for (int i = 0; i < acrossX; i++) {
        const float x = from.x + (to.x - from.x) * (float(i) + .5f) / float(acrossX);
        // The door takes the place of the middle window on the lowest floor; with an even count it
        // is the one just past the middle. A single opening has index 0 and so becomes the door.
        if (door && floor == 0 && i == acrossX / 2)
          doorY(x, to.y, from.z);
        else
          windowY(x, to.y, z);
      }
      for (int i = 0; i < acrossY; i++)
        windowX(to.x, from.y + (to.y - from.y) * (float(i) + .5f) / float(acrossY), z);
    }
  }
  // from and to are heights; the cap adds another .035 above to.
  void chimney(float x, float y, float from, float to) {
    box({x - .055f, y - .055f, from}, {x + .055f, y + .055f, to}, stone(0x8f857b));
    box({x - .07f, y - .07f, to}, {x + .07f, y + .07f, to + .035f}, plain(0x5d5650));
  }

  // Only to.z matters for the height, as the merlons stand on it; from.z is not read.
  void merlons(Vec from, Vec to, const Paint& paint) {  // on the edge of a flat roof
    constexpr float thick = .07f, high = .1f;
    auto row = [&](bool alongX, float across) {
      const float begin = alongX ? from.x : from.y, length = (alongX ? to.x : to.y) - begin;
      // teeth counts the gaps, so a row has one merlon more. A side of 1.0 gives five gaps and six
      // merlons about .18 apart.
      const int teeth = std::max(2, int(std::lround(length / .2f)));
      for (int i = 0; i <= teeth; i++) {
        // One merlon's width is taken off the length first, so that the last one ends flush with
        // the corner instead of hanging over it.
        const float at = begin + (length - thick * 1.3f) * float(i) / float(teeth);
        alongX ? box({at, across, to.z}, {at + thick * 1.3f, across + thick, to.z + high}, paint)
               : box({across, at, to.z}, {across + thick, at + thick * 1.3f, to.z + high}, paint);
      }
    };
    // The far rows are moved in by their thickness to stay on the roof. Rows that meet both put a
    // merlon on the shared corner, where the two overlap.
    row(true, from.y), row(true, to.y - thick), row(false, from.x), row(false, to.x - thick);
  }
  /// A block of masonry with battlements; the first age builds it of logs.
  void keep(Vec from, Vec to) {
    box(from - Vec{.03f, .03f, 0}, {to.x + .03f, to.y + .03f, from.z + .1f}, stone(0x8e877d));
    box(from, to, age.strong, plain(0xa79f90));
    box({from.x - .03f, from.y - .03f, to.z - .08f}, {to.x + .03f, to.y + .03f, to.z}, age.strong);
    // Widened by the same .03 as the ledge above, so the battlements follow the ledge's edge and
    // not the wall's.
    merlons(from - Vec{.03f, .03f, 0}, to + Vec{.03f, .03f, 0}, age.strong);
  }
  // Windows start half a gap from the corner and stop within a quarter gap of the far end: a wall
  // of 1.0 gets them at .21 and .63. The gap must be above zero, or the loops never end.
  void windows(Vec from, Vec to, float z, float gap = .42f) {
    for (float x = from.x + gap / 2; x < to.x - gap / 4; x += gap) windowY(x, to.y, z);
    for (float y = from.y + gap / 2; y < to.y - gap / 4; y += gap) windowX(to.x, y, z);
  }

  void tower(float x, float y, float z, float thick, float high, bool pointed, bool flagged = true) {
    round({x, y, z}, high, thick * 1.06f, thick, age.strong);
    round({x, y, z + high}, .05f, thick * 1.02f, thick * 1.2f, age.strong);
    round({x, y, z + high + .05f}, .1f, thick * 1.2f, thick * 1.2f, age.strong, plain(0xa79f90));
    // The flared ring of .05 and the drum of .1 lie between the shaft and this height; a change to
    // either must be made here too.
    const float top = z + high + .15f;
    // The point of the shaft halfway between +x and +y, .707 being the cosine of 45 degrees, so
    // the lit window lies between the two sides that the walls show.
    const Vec toEye = Vec{.707f, .707f, 0} * thick;
    box({x + toEye.x - .03f, y + toEye.y - .03f, z + high * .62f},
        {x + toEye.x + .025f, y + toEye.y + .025f, z + high * .62f + .15f}, light);
    if (pointed) {
      // The cone's foot is wider than the drum below, 1.38 against 1.2 times thick, which makes
      // the eaves.
      round({x, y, top}, thick * 2.5f, thick * 1.38f, .01f, age.roof);
      if (age.number == 4) ball({x, y, top + thick * 2.5f}, {.045f, .045f, .05f}, gold);
      // The pole starts a little below the cone's tip, so that it is rooted in the roof.
      if (flagged) flag(x, y, top + thick * 2.4f, .36f);
      return;
    }
    // Eight blocks, an eighth of a turn apart, on the drum of a flat tower. The offset of .39 is
    // about half a step, which keeps them off the axes and the diagonals.
    for (int i = 0; i < 8; i++) {
      const float angle = .785398f * float(i) + .39f, r = thick * 1.1f;
      const float cx = x + std::cos(angle) * r, cy = y + std::sin(angle) * r;
      box({cx - .045f, cy - .045f, top}, {cx + .045f, cy + .045f, top + .09f}, age.strong);
    }
    if (flagged) flag(x, y, top, .55f);
  }

  void tree(float x, float y, float size, unsigned color = 0x6f9c3c, float z = 0) {
    round({x, y, z}, .3f * size, .05f * size, .04f * size, plain(0x6a4a30));
    ball({x, y, z + .5f * size}, Vec{.26f, .26f, .27f} * size, leaves(color));
    ball({x - .12f * size, y + .12f * size, z + .4f * size}, Vec{.19f, .19f, .18f} * size, leaves(color));
    ball({x + .13f * size, y - .05f * size, z + .42f * size}, Vec{.2f, .2f, .19f} * size, leaves(color));
  }
  void pine(float x, float y, float size, unsigned color = 0x3f7a45) {
    round({x, y, 0}, .2f * size, .045f * size, .04f * size, plain(0x5e4029));
    // Three cones with feet at .16, .40 and .64 times size, each .4 high and narrower than the one
    // below. They overlap by .16, so no trunk shows between them, and the tip is at 1.04 times
    // size.
    for (int i = 0; i < 3; i++)
      round({x, y, (.16f + .24f * float(i)) * size}, .4f * size, (.27f - .065f * float(i)) * size, .01f,
            leaves(color));
  }
  void bush(float x, float y, float size, unsigned color = 0x6d9a3e) {
    ball({x, y, .08f * size}, Vec{.15f, .15f, .13f} * size, leaves(color));
  }
  void rock(float x, float y, float size, unsigned color = 0xa3a099) {
    // The place in fiftieths of a unit is what goes to chance(), so moving a rock can also change
    // its shape.
    const float turn = chance(int(x * 50), int(y * 50)) * .6f;
    round({x, y, 0}, .24f * size, .23f * size, (.1f + turn * .12f) * size, plain(color));
    round({x + .17f * size, y + .1f * size, 0}, .13f * size, .14f * size, .07f * size, plain(color));
  }

  // x and y are a corner here, while for a barrel they are its middle.
  void crate(float x, float y, float size = .13f, float z = 0) {
    box({x, y, z}, {x + size, y + size, z + size}, planks(0xb5864f));
  }
  void barrel(float x, float y, float z = 0) {
    // Two halves of .08 meet at their widest, which gives the barrel its belly.
    round({x, y, z}, .08f, .05f, .062f, planks(0x96683c));
    round({x, y, z + .08f}, .08f, .062f, .05f, planks(0x96683c), plain(0x6d4a2b));
  }
  void logs(float x, float y, float length, int rows = 3) {  // along x
    for (int row = 0; row < rows; row++)
      for (int i = 0; i < rows - row; i++) {
        // Each row has one log fewer, is shifted by half a log and rises by .085, less than the .1
        // between logs, so it settles into the hollows below. Three rows take 3 + 2 + 1 logs.
        const float cy = y + (float(i) + .5f * float(row)) * .1f, cz = .05f + .085f * float(row);
        ball({x + length / 2, cy, cz}, {length * .62f, .052f, .052f}, plain(0x8d6238));
        box({x, cy - .03f, cz - .03f}, {x + length + .01f, cy + .03f, cz + .03f}, planks(0x9d7042),
            plain(0x8d6238));
      }
  }
  void fence(Vec from, Vec to) {  // along x or y
    // The longer extent decides the direction, and the other coordinate of to is then ignored.
    // from must be the lower end, as the length is not made positive.
    const bool alongX = to.x - from.x > to.y - from.y;
    const float length = alongX ? to.x - from.x : to.y - from.y;
    // Counts the gaps, so that a post stands at both ends: a length of 1.0 gives four gaps and
    // five posts, .25 apart.
    const int posts = std::max(1, int(std::lround(length / .24f)));
    for (int i = 0; i <= posts; i++) {
      const float at = length * float(i) / float(posts), x = from.x + (alongX ? at : 0),
                  y = from.y + (alongX ? 0 : at);
      box({x - .018f, y - .018f, 0}, {x + .018f, y + .018f, .17f}, plain(0x8b6540));
    }
    for (float z : {.06f, .12f})
      alongX ? box({from.x, from.y - .008f, z}, {to.x, from.y + .008f, z + .022f}, plain(0xa1794e))
             : box({from.x - .008f, from.y, z}, {from.x + .008f, to.y, z + .022f}, plain(0xa1794e));
  }
  // to.z is the height of the posts, and the awning rises .2 above it; from.z is not read.
  void stall(Vec from, Vec to, const Paint& cloth) {  // an awning on four posts over a counter
    for (float x : {from.x + .03f, to.x - .03f})
      for (float y : {from.y + .03f, to.y - .03f})
        box({x - .018f, y - .018f, 0}, {x + .018f, y + .018f, to.z}, darkOak);
    box({from.x + .05f, to.y - .18f, 0}, {to.x - .05f, to.y - .05f, .15f}, oak);
    for (int i = 0; i < 5; i++)
      ball({from.x + .1f + (to.x - from.x - .2f) * float(i) / 4, to.y - .11f, .17f}, {.04f, .04f, .035f},
           plain(i % 3 == 0   ? 0xd2452f
                 : i % 3 == 1 ? 0xe6a52f
                              : 0x7fae3c));
    gable({from.x, from.y, to.z}, {to.x, to.y, to.z + .2f}, true, cloth, cloth);
  }
  void cart(float x, float y) {
    for (float cy : {y, y + .24f}) {
      for (float cx : {x + .08f}) ball({cx, cy, .08f}, {.085f, .014f, .085f}, plain(0x5a3d26));
    }
    box({x - .08f, y + .02f, .09f}, {x + .26f, y + .22f, .19f}, oak, hay);
    box({x + .26f, y + .1f, .11f}, {x + .46f, y + .13f, .13f}, darkOak);
  }
  void horse(float x, float y, unsigned color) {  // looks to the lower right
    // The legs reach .14 up, into the belly that begins at .11, so they join the body without a
    // gap.
    for (float cx : {x - .1f, x + .1f})
      for (float cy : {y - .035f, y + .035f})
        box({cx - .014f, cy - .014f, 0}, {cx + .014f, cy + .014f, .14f}, plain(color));
    ball({x, y, .18f}, {.15f, .065f, .07f}, plain(color));
    ball({x + .14f, y, .26f}, {.05f, .035f, .1f}, plain(color));
    ball({x + .19f, y, .33f}, {.08f, .032f, .04f}, plain(color));
    ball({x - .16f, y, .17f}, {.03f, .02f, .08f}, plain(0x3c2a1e));
  }
};

/// Stones of a pavement: how bright this one is, and how near its edge.
inline std::pair<float, float> pavement(float x, float y) {
  // Each unit cell holds the middle of one stone. floor() is needed for negative coordinates: -.5
  // belongs to cell -1, where a plain cast would give 0.
  const int i = int(std::floor(x)), j = int(std::floor(y));
  float first = 9, second = 9, tint = 0;
  for (int dx = -1; dx <= 1; dx++)
    for (int dy = -1; dy <= 1; dy++) {
      // The nearest middle may lie in a neighbouring cell, hence the search through nine. The last
      // argument tells the draws for x, y and tint apart. The same cell must give the same answer
      // at each call, or a stone would change from point to point.
      const float cx = float(i + dx) + .2f + .6f * chance(i + dx, j + dy, 1),
                  cy = float(j + dy) + .2f + .6f * chance(i + dx, j + dy, 2);
      const float d = std::hypot(cx - x, cy - y);
      if (d < first)
        second = first, first = d, tint = chance(i + dx, j + dy, 3);
      else
        second = std::min(second, d);
    }
  // The difference is zero where two stones are equally near, on the joint, and grows towards a
  // stone's middle.
  return {tint, second - first};
}

/// Lays one picture on another, its upper left corner at that pixel.
inline void stamp(Drawn& below, const Drawn& above, int left, int top) {
  // The bounds clip the upper picture to the lower one: with left at -5 the columns start at 5,
  // which lands on column 0. If the two don't meet, the loops do nothing.
  for (int y = std::max(0, -top); y < std::min(above.height, below.height - top); y++)
    for (int x = std::max(0, -left); x < std::min(above.width, below.width - left); x++) {
      const auto& from = above.pixels[size_t(y) * above.width + x];
      auto& to = below.pixels[size_t(top + y) * below.width + left + x];
      // What the upper pixel leaves uncovered is filled by the lower one. An alpha of 128 over 255
      // gives 128 + 127 = 255; the sum can't exceed 255, so it fits a byte.
      const int covered = from[3], rest = to[3] * (255 - covered) / 255, all = covered + rest;
      // Both pixels are fully transparent; going on would divide by zero.
      if (all == 0) continue;
      // Colours are weighted by their share of the alpha, and half the divisor is added to round.
      // At 128 over 255, 200 on 100 becomes 150.
      for (size_t c = 0; c < 3; c++) to[c] = uint8_t((from[c] * covered + to[c] * rest + all / 2) / all);
      to[3] = uint8_t(all);
    }
}

/// Over what grows and lies about, so that buildings and people stand out.
inline void layHaze(Drawn& drawn) {
  constexpr int haze[] = {158, 172, 120};
  // Mixes in 18 percent of the haze, so a red of 0 becomes 28 and one of 255 becomes 237. Alpha
  // stays as it is, which keeps the outlines.
  for (auto& pixel : drawn.pixels)
    for (size_t c = 0; c < 3; c++) pixel[c] = uint8_t((pixel[c] * 82 + haze[c] * 18) / 100);
}

/// As a PNG file, or a JPEG file if it is named so.
inline bool save(const Drawn& drawn, const std::filesystem::path& file) {
  // The surface borrows the pixels without copying them, so drawn must stay alive until it is
  // freed. RGBA32 means red, green, blue, alpha in byte order on any machine, four bytes a pixel.
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
      const_cast<void*>(static_cast<const void*>(drawn.pixels.data())), drawn.width, drawn.height, 32,
      drawn.width * 4, SDL_PIXELFORMAT_RGBA32);
  // Only the exact ending .jpg gives a JPEG; others, .jpeg among them, give a PNG. Both calls
  // answer 0 on success, and a surface that could not be made counts as a failure.
  const bool saved = surface && (file.extension() == ".jpg" ? IMG_SaveJPG(surface, file.c_str(), 88)
                                                            : IMG_SavePNG(surface, file.c_str())) == 0;
  // SDL accepts null here, so a failed surface needs no branch of its own.
  SDL_FreeSurface(surface);
  return saved;
}

/// A picture that is made on its own.
struct Job {
  // Relative to the folder given to saveAll(); its ending picks the format.
  std::string file;
  // Called on a worker thread while other jobs run, so it must not change anything they share. It
  // must not throw either: an exception that leaves a thread ends the program.
  std::function<Drawn()> draw;
};

/// Makes them all at once, and answers what main() does.
inline int saveAll(const std::filesystem::path& folder, const std::vector<Job>& jobs) {
  // An existing folder is fine; one that can't be made throws before a thread is started.
  std::filesystem::create_directories(folder);
  std::atomic<size_t> next = 0;
  std::atomic<bool> good = true;
  const auto work = [&] {
    // The atomic increment hands each index to one worker only. With three jobs and eight workers,
    // five get an index past the end and stop at once. A failed picture is noted, but the others
    // are still made.
    for (size_t i; (i = next++) < jobs.size();)
      if (!save(jobs[i].draw(), folder / jobs[i].file)) good = false;
  };
  // hardware_concurrency() may answer 0 when the count is unknown; without the minimum of one, no
  // picture would be made.
  std::vector<std::thread> workers(std::max(1u, std::thread::hardware_concurrency()));
  for (std::thread& worker : workers) worker = std::thread(work);
  // All must be joined before good is read, and before the locals that work refers to go away.
  for (std::thread& worker : workers) worker.join();
  if (!good) std::fprintf(stderr, "can't write the pictures to %s\n", folder.c_str());
  return good ? 0 : 1;
}
