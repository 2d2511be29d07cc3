// Paints the world's land: "landscape FOLDER" writes the patterns of its grounds, and what grows and lies on
// its tiles.
#include <string>

#include "land.h"
#include "town.h"

namespace {

// ---------------------------------------------------------------- grounds

/// Repeats after some tiles and shows one more each way, so that every tile is found whole somewhere.
constexpr int across = 4, down = 8, periodX = across * land::width, periodY = down * land::height;

/// Like noise(), for points of a pattern: cells of about that size.
float grain(float x, float y, float width, float height, int seed) {
  // Rounding to whole cells lets the last column meet the first without a seam: a width of 240
  // gives 992 / 240, rounded to 4 columns that are really 248 wide. At least one cell has to
  // remain, or the modulo below would divide by zero.
  const int columns = std::max(1, int(std::lround(periodX / width))),
            rows = std::max(1, int(std::lround(periodY / height)));
  x *= float(columns) / periodX, y *= float(rows) / periodY;
  const int i = int(std::floor(x)), j = int(std::floor(y));
  const float u = step(0, 1, x - float(i)), v = step(0, 1, y - float(j));
  // Corners wrap around, so the last cell of the period shares its far corners with the first.
  // Points must not be negative, because % would keep the sign.
  auto at = [&](int column, int row) { return chance(column % columns, row % rows, seed); };
  const float a = at(i, j), b = at(i + 1, j), c = at(i, j + 1), d = at(i + 1, j + 1);
  // Blends the four corners: at u = v = 0 the sum leaves a, at u = v = 1 it leaves d.
  return a + (b - a) * u + (c - a) * v + (a - b - c + d) * u * v;
}

/// Spots of about that size, from 0 to 1 in their middles.
float spots(float x, float y, float width, float share, float size, int seed) {
  // Cells are half as high as wide, which flattens the spots as the tiles are flattened: a width
  // of 9 makes 110 columns and 220 rows. Whole numbers keep the period seamless, and the modulo
  // needs at least one of each.
  const int columns = int(std::lround(periodX / width)), rows = int(std::lround(periodY / width * 2));
  x *= float(columns) / periodX, y *= float(rows) / periodY;
  const int i = int(std::floor(x)), j = int(std::floor(y)), column = i % columns, row = j % rows;
  // The larger the share, the more cells hold a spot. Callers lower it from place to place to thin
  // the spots out.
  if (chance(column, row, seed) > share) return 0;
  // The middle lies between .3 and .7 of the cell each way. A size up to .3, in parts of a cell,
  // therefore stays inside it, and no neighbouring cell has to be looked at.
  const float u = x - float(i) - .3f - .4f * chance(column, row, seed + 1),
              v = y - float(j) - .3f - .4f * chance(column, row, seed + 2);
  return step(size, size * .6f, std::hypot(u, v));
}

// Lays broad shades first, then a fine grain that changes the brightness, and the flowers last, so
// that the grain does not dim them.
Vec grass(float x, float y) {
  Vec colour =
      mix(rgb(0x84a850), rgb(0x9cba60), .6f * grain(x, y, 240, 120, 1) + .4f * grain(x, y, 80, 40, 2));
  colour = mix(colour, rgb(0xb4bf6c), .5f * step(.55f, .9f, grain(x, y, 150, 70, 3)));
  colour = mix(colour, rgb(0x6f9746), .4f * step(.6f, .9f, grain(x, y, 60, 30, 4)));
  colour = colour * (.9f + .1f * grain(x, y, 3.2f, 2, 5) + .1f * grain(x, y, 1.6f, 4, 6));
  // Both kinds of flowers use this mask and so grow in the same places. Their seeds, 8 and 11, are
  // three apart because spots() also takes the two seeds after the given one.
  const float patch = step(.55f, .75f, grain(x, y, 120, 60, 7));
  colour = mix(colour, rgb(0xf4efd8), .8f * spots(x, y, 9, .22f * patch, .26f, 8));
  return mix(colour, rgb(0xe9cf62), .8f * spots(x + 4, y + 3, 11, .2f * patch, .24f, 11));
}
// Darker and with less contrast than the grass, without flowers, since trees stand on it. The
// brightness factor runs from .86 to 1.1.
Vec woodFloor(float x, float y) {
  Vec colour = mix(rgb(0x5f8442), rgb(0x71944b), grain(x, y, 70, 35, 21));
  colour = mix(colour, rgb(0x7d7a48), .4f * step(.5f, .9f, grain(x, y, 30, 15, 22)));
  return colour * (.86f + .14f * grain(x, y, 3, 2, 23) + .1f * grain(x, y, 8, 5, 24));
}
Vec sand(float x, float y) {
  Vec colour =
      mix(rgb(0xe4cf9b), rgb(0xd3b981), .5f * grain(x, y, 200, 90, 31) + .5f * grain(x, y, 60, 30, 32));
  // 46 whole waves fit into the period, about 21.6 points apart, so the ripples close at its end.
  // The grain shifts them by up to 1.2 waves, which makes them bend.
  const float ripple = std::sin(6.2832f * (y * 46 / periodY + 1.2f * grain(x, y, 110, 60, 33)));
  colour = colour * (.97f + .035f * ripple * grain(x, y, 160, 80, 34) + .04f * grain(x, y, 2.4f, 2, 35));
  return mix(colour, rgb(0xb99c6a), .5f * spots(x, y, 22, .2f, .13f, 36));
}
Vec snow(float x, float y) {
  Vec colour =
      mix(rgb(0xf3f6f6), rgb(0xd6e1ea), .55f * grain(x, y, 170, 70, 41) + .45f * grain(x, y, 50, 20, 42));
  colour = colour * (.97f + .04f * grain(x, y, 3, 2, 43));
  // The weights add up to 1. The coarse grain places the bare patches and the fine one frays their
  // edges; below .66 the snow stays closed.
  const float bare = .6f * grain(x, y, 48, 26, 44) + .4f * grain(x, y, 15, 8, 45);
  return mix(colour, rgb(0xa9b79b), .4f * step(.66f, .86f, bare));
}
Vec scree(float x, float y) {
  Vec colour = mix(rgb(0x9b9a80), rgb(0xb0a98e), grain(x, y, 90, 45, 51));
  colour = mix(colour, rgb(0x8aa05a), .55f * step(.5f, .8f, grain(x, y, 70, 35, 52)));
  colour = colour * (.88f + .16f * grain(x, y, 4, 3, 53));
  // The same seed, width and share find the same stones twice. The second look, one point further
  // on and a little smaller, moves the light face up and to the left and leaves a dark rim at the
  // lower right.
  const float stone = spots(x, y, 15, .5f, .3f, 54), lit = spots(x + 1, y + 1, 15, .5f, .26f, 54);
  return mix(colour * (1 - .3f * stone), rgb(0xc9c4b4), .8f * lit);
}
Vec water(float x, float y) {
  // One value chooses both the base colour and the crests, so the pale crests lie where the water
  // is already lightest.
  const float wave = .55f * grain(x, y, 90, 22, 61) + .45f * grain(x, y, 34, 9, 62);
  Vec colour = mix(rgb(0x7fc3c6), rgb(0x8fcfd0), wave) * (.95f + .07f * grain(x, y, 200, 90, 63));
  return mix(colour, rgb(0xeaf8f6), .4f * step(.66f, .84f, wave));
}

/// Its alpha says where the ground comes first as it runs into another.
Drawn pattern(Vec (*colourAt)(float, float)) {
  // 1240 by 1116 points: the period of 992 each way and one more tile. Pixels are appended row by
  // row, so the loops must keep y outside and x inside.
  Drawn drawn{.width = periodX + land::width, .height = periodY + land::height};
  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++) {
      // The modulo makes the extra tile an exact copy of the first one; the half takes the middle
      // of the pixel.
      const float u = float(x % periodX) + .5f, v = float(y % periodY) + .5f;
      const Vec colour = colourAt(u, v);
      // Three sizes of grain with weights that add up to 1, the same for each ground. The result
      // goes into the alpha, from .25 to 1, so no point of a ground is wholly transparent.
      const float early =
          .55f * grain(u, v, 110, 55, 71) + .3f * grain(u, v, 45, 22, 72) + .15f * grain(u, v, 14, 7, 73);
      drawn.pixels.push_back(
          {byte(colour.x), byte(colour.y), byte(colour.z), byte(.25f + .75f * step(.2f, .8f, early))});
    }
  return drawn;
}

// ---------------------------------------------------------------- what stands on a tile

constexpr float n = land::plots;  // a tile's side

/// Somewhere in the cell (i, j) of `cells` each way.
Vec spread(int i, int j, int cells, int look, float loose = .8f) {
  // In plots: with 4 cells each way a cell measures 1.25.
  const float size = n / float(cells);
  // With the usual .8 the point lies between .1 and .9 of its cell, so things in neighbouring
  // cells keep a little apart. The two coordinates use different seeds, or all points would lie on
  // the diagonals of their cells.
  return {(float(i) + .5f + loose * (chance(i, j, look * 7 + 1) - .5f)) * size,
          (float(j) + .5f + loose * (chance(i, j, look * 7 + 2) - .5f)) * size, 0};
}

void boulder(Town& t, float x, float y, float size, unsigned color = 0xa3a099) {
  // The shape follows from the place, so the same call gives the same stone again: 1.1 and 1.6
  // make 7 + 20 = 27.
  const int look = int(x * 7) + int(y * 13);
  t.crag({x, y, 0}, .36f * size, .27f * size, look, {Stuff::earth, rgb(color), rgb(color)});
  t.crag({x + .24f * size, y + .12f * size, 0}, .2f * size, .18f * size, look + 1,
         {Stuff::earth, rgb(color), rgb(color)});
}

void snowyPine(Town& t, Vec p, float size, unsigned color = 0x4f7a55) {
  t.pine(p.x, p.y, size, color);
  // Three cones of snow, from .34, .58 and .82 of the tree's size upwards, each narrower than the
  // one below, so that green shows between them.
  for (int k = 0; k < 3; k++)
    t.round({p.x, p.y, (.34f + .24f * float(k)) * size}, .235f * size, (.15f - .035f * float(k)) * size, .01f,
            plain(0xf2f6f8));
}
void pines(Town& t, int look, bool snowy) {
  const unsigned greens[] = {0x477648, 0x3f6c45, 0x52804a, 0x5a8a4e};
  // One tree for each of 16 cells fills the tile evenly while spread() hides the grid.
  for (int i = 0; i < 4; i++)
    for (int j = 0; j < 4; j++) {
      const Vec p = spread(i, j, 4, look);
      const float size = 1.5f + .7f * chance(i, j, look + 90);
      // 3.99 rather than 4 keeps the index at 3 or below even for a chance of exactly 1. The
      // factor has to follow the number of greens.
      const unsigned green = greens[int(chance(i, j, look) * 3.99f)];
      snowy ? snowyPine(t, p, size, green) : t.pine(p.x, p.y, size, green);
    }
}
void trees(Town& t, int look) {
  const unsigned greens[] = {0x6f9440, 0x7c9f46, 0x648a40, 0x86a54c, 0x94a84a};
  for (int i = 0; i < 4; i++)
    for (int j = 0; j < 4; j++) {
      // Leaves some cells empty, so that a wood of these has gaps where the pines stand closed.
      if (chance(i, j, look + 60) < .12f) continue;
      const Vec p = spread(i, j, 4, look);
      t.tree(p.x, p.y, 1.35f + .6f * chance(i, j, look + 90), greens[int(chance(i, j, look) * 4.99f)]);
    }
}
void palms(Town& t, int look) {
  for (int i = 0; i < 2 + look % 2; i++) {
    // Takes the cells (0, 0), (1, 0) and (0, 1) in turn; the fourth is left for the bush and the
    // boulder below.
    const Vec p = spread(i % 2, i / 2, 2, look, .9f);
    const float high = 1.0f + .35f * chance(i, look);
    t.round(p, high, .07f, .045f, plain(0x8a6a42));
    for (int k = 0; k < 7; k++) {
      // Seven leaves, each a seventh of a full turn (6.2832 / 7) from the last. Adding the look
      // turns the whole crown, so that palms differ between pictures.
      const float angle = .8976f * float(k) + float(look), x = std::cos(angle), y = std::sin(angle);
      // Each leaf is two balls, stretched along the axis it points to: the inner one lies above
      // the top of the trunk, the outer one below it, so the leaf droops.
      t.ball(p + Vec{x * .2f, y * .2f, high + .04f},
             {.07f + .13f * std::abs(x), .07f + .13f * std::abs(y), .05f}, leaves(0x7fa046));
      t.ball(p + Vec{x * .4f, y * .4f, high - .08f},
             {.05f + .1f * std::abs(x), .05f + .1f * std::abs(y), .07f}, leaves(0x6f9440));
    }
  }
  const Vec p = spread(1, 1, 2, look + 5);
  t.bush(p.x, p.y, 1.3f, 0x9a9f50), boulder(t, p.x - .9f, p.y + .4f, .9f, 0xc0a87c);
}

const Paint rocky{Stuff::earth, rgb(0x98948a), rgb(0xb3ad9e)},
    capped{Stuff::earth, rgb(0xeef2f4), rgb(0xfafbfa)};

/// One of a range: wider than its tile, so that neighbours grow together.
void mountains(Town& t, int look, bool snowy) {
  // At a height of 4.4 the radius is 2.55, so the foot is already wider than the tile's 5 plots.
  // The middle also strays from .3 to .7 of the tile, which carries the slopes over its edges.
  const float high = 3.2f + 2.4f * chance(look, 1, 7), wide = .58f * high;
  const Vec middle{n * (.3f + .4f * chance(look, 2, 7)), n * (.3f + .4f * chance(look, 3, 7)), 0};
  t.crag(middle, high, wide, look * 9, rocky);
  // The same peak again in snow. Size and seed must equal those above, or the snow would not
  // follow the rock. It begins at .35 or .72 of the height: for a height of 4, at 1.4 on snowy
  // mountains and at 2.88 on others.
  t.crag(middle, high, wide, look * 9, capped, high * (snowy ? .35f : .72f), .02f);
  // Six lower peaks around the main one, about a sixth of a turn (1.05) apart. Their seeds add 1
  // to 6 to look * 9, so they repeat neither the main peak's shape nor one of the next look.
  for (int k = 1; k < 7; k++) {
    const float turn = 1.05f * (float(k) + .6f * chance(k, look, 8)), out = 1.7f + .7f * chance(k, look, 9);
    const Vec foot = middle + Vec{std::cos(turn) * out, std::sin(turn) * out, 0};
    const float size = high * (.25f + .28f * chance(k, look, 10));
    t.crag(foot, size, .62f * size, look * 9 + k, rocky);
    if (snowy) t.crag(foot, size, .62f * size, look * 9 + k, capped, size * .5f, .02f);
  }
}
/// Between mountains.
void rocks(Town& t, int look, bool snowy) {
  for (int k = 0; k < 4; k++) {
    const Vec p = spread(k % 2, k / 2, 2, look, .8f);
    const float size = .5f + .9f * chance(k, look, 11);
    t.crag(p, size, .6f * size, look * 7 + k, snowy ? capped : rocky);
    // Just the second and fourth rock get a pine, both of them in the right-hand column of cells.
    if (k % 2) t.pine(p.x + 1.0f, p.y - .2f, 1.4f + .5f * chance(k, look, 12));
  }
}

/// At the feet of mountains.
void hills(Town& t, int look) {
  const Paint mossy{Stuff::earth, rgb(0xa3a38c), rgb(0x93a468)};
  for (int k = 0; k < 3; k++) {
    // Visits the cells (0, 0), (1, 1) and (0, 1). The first hill is bare rock, the others are
    // mossy, and each has a smaller mossy shoulder.
    const Vec p = spread(k % 2, (k + 1) / 2, 2, look, .7f);
    const float size = .7f + .9f * chance(k, look, 4);
    t.crag(p, size, .75f * size, look * 5 + k, k ? mossy : rocky);
    t.crag(p + Vec{.5f * size, .4f * size, 0}, .5f * size, .45f * size, look * 5 + k + 3, mossy);
    chance(k, look, 5) < .5f ? t.tree(p.x + .9f * size, p.y - .6f, 1.4f, 0x749842)
                             : t.pine(p.x - .8f, p.y + .5f, 1.7f);
  }
  t.bush(n * .7f, n * .85f, 1.4f), boulder(t, n * .8f, n * .75f, 1.5f);
}

/// Small things on open land.
void meadow(Town& t, int look) {
  // The column of q is the one that p does not use, so the two groups cannot fall into the same
  // cell.
  const Vec p = spread(look % 2, look / 2 % 2, 2, look, .7f),
            q = spread((look + 1) % 2, look / 3 % 2, 2, look + 3);
  // allJobs() asks for looks 1 to 8, which reach each case once: 8 comes back to case 0, and 7
  // falls to the default.
  switch (look % 8) {
    case 0:
      t.tree(p.x, p.y, 1.7f, 0x7c9f46), t.tree(p.x + .7f, p.y + .3f, 1.3f, 0x6f9440), t.bush(q.x, q.y, 1.3f);
      break;
    case 1:
      t.bush(p.x, p.y, 1.5f, 0x759a44), t.bush(p.x + .3f, p.y + .2f, 1.1f, 0x829f48);
      break;
    case 2:
      boulder(t, p.x, p.y, 1.7f, 0xa8a49a), boulder(t, p.x + .5f, p.y + .3f, .9f),
          t.bush(p.x - .3f, p.y + .4f, 1.1f);
      break;
    case 3:
      t.tree(p.x, p.y, 1.9f, 0x86a54c), boulder(t, q.x, q.y, 1.1f);
      break;
    case 4:
      // A grove of four trees within .8 of p. Its layout does not depend on the look, just its
      // place does.
      for (int i = 0; i < 4; i++)
        t.tree(p.x + .8f * chance(i, 1), p.y + .8f * chance(i, 2), 1.3f + .4f * chance(i, 3), 0x749842);
      break;
    case 5:
      t.pine(p.x, p.y, 2.0f), t.pine(p.x + .6f, p.y + .1f, 1.6f), t.bush(q.x, q.y, 1.2f);
      break;
    case 6:
      t.bush(p.x, p.y, 1.2f), t.bush(q.x, q.y, 1.4f, 0x829f48), boulder(t, q.x + .6f, q.y, .8f);
      break;
    default:
      t.tree(p.x, p.y, 1.5f, 0x94a84a), t.tree(q.x, q.y, 1.6f, 0x7c9f46);
  }
}
void desert(Town& t, int look) {
  // Looks 1, 3 and 5 become palms, and the even ones stones with dry bushes.
  if (look % 2) return palms(t, look);
  const Vec p = spread(look / 2 % 2, 1, 2, look, .6f);
  t.crag(p, .9f, .5f, look, {Stuff::earth, rgb(0xc7ad7d), rgb(0xb89c6c)});
  t.crag(p + Vec{.7f, .3f, 0}, .5f, .4f, look + 1, {Stuff::earth, rgb(0xc7ad7d), rgb(0xb89c6c)});
  // Mirrored through the middle of the tile, so the bushes end up opposite the stones, wherever
  // those lie.
  t.bush(n - p.x, n - p.y, 1.1f, 0xa3a058), t.bush(n - p.x + .4f, n - p.y + .1f, .8f, 0x949650);
}
void snowfield(Town& t, int look) {
  // Looks 1 to 5 get 2, 3, 1, 2 and 3 pines. The third shares its cell with the first, so k goes
  // into the look below to keep them from standing on the same point.
  for (int k = 0; k < 1 + look % 3; k++) {
    const Vec p = spread(k % 2, look / 2 % 2, 2, look + k, .7f);
    snowyPine(t, p, 1.5f + .6f * chance(k, look));
  }
  const Vec p = spread(look % 2, 1, 2, look + 5);
  if (look % 2) t.crag(p, .8f, .5f, look, rocky), t.crag(p, .8f, .5f, look, capped, .35f, .02f);
}

// ---------------------------------------------------------------- spots worth taking, in five sizes

void wheat(Town& t, int size) {
  // Each size keeps what the smaller ones have and adds to it. The second field starts at 1.9
  // instead of .5, which leaves room behind it for the house.
  for (int i = 0; i < 2; i++) {
    const float x = .5f + 2.1f * float(i), y = i ? 1.9f : .5f;
    t.box({x, y, 0}, {x + 1.9f, 4.5f, .04f}, {Stuff::earth, rgb(0x9a7446), rgb(0xa98350)});
    // Six rows, from .12 to 1.62 past the field's edge. The last one ends at 1.81, inside the
    // field's width of 1.9.
    for (float row = x + .12f; row < x + 1.8f; row += .3f)
      t.box({row, y + .1f, 0}, {row + .19f, 4.4f, .24f}, leaves(i ? 0xe0bb52 : 0xd3a942),
            {Stuff::thatch, rgb(i ? 0xe6c45c : 0xd9b24a)});
  }
  if (size > 1) t.house({2.8f, .5f, 0}, {4.3f, 1.5f, .5f}, .6f, true);
  if (size > 2) t.round({2.4f, 1.0f, 0}, .5f, .28f, .04f, hay), t.cart(4.5f, 2.2f);
  if (size > 3) {  // a mill
    t.round({.9f, .9f, 0}, 1.3f, .42f, .3f, t.age.wall),
        t.round({.9f, .9f, 1.3f}, .45f, .38f, .01f, t.age.roof);
    // Two crossed bars as sails. They meet at x = .9 and a height of 1.17, and lie at y = 1.32,
    // which is just where the mill's foot ends (.9 + .42).
    t.box({.3f, 1.32f, 1.1f}, {1.5f, 1.36f, 1.24f}, plain(0xf1e6cd)),
        t.box({.83f, 1.32f, .57f}, {.97f, 1.36f, 1.77f}, plain(0xf1e6cd));
  }
  if (size > 4) t.house({3.4f, 1.6f, 0}, {4.5f, 2.3f, .45f}, .5f, true);
  t.fence({.4f, 4.65f, 0}, {4.6f, 4.65f, 0}), t.fence({4.65f, 2.4f, 0}, {4.65f, 4.65f, 0});
}
void lumberCamp(Town& t, int size) {
  // The pines line the two far sides, so that they stand behind the logs and huts and do not hide
  // them.
  for (int i = 0; i < 8; i++)
    t.pine(.4f + .6f * float(i), .5f + .5f * chance(i, 3), 1.6f + .6f * chance(i, 4));
  for (int i = 0; i < 3; i++) t.pine(.4f + .3f * chance(i, 5), 1.5f + 1.1f * float(i), 1.7f);
  // Whole division: 2 logs for size 1, 3 for sizes 2 and 3, 4 for sizes 4 and 5.
  t.logs(1.4f, 2.2f, 1.5f, 2 + size / 2);
  if (size > 1) t.logs(1.3f, 3.6f, 1.3f, 3);
  if (size > 2) t.house({3.2f, 1.4f, 0}, {4.4f, 2.4f, .5f}, .6f, false);
  if (size > 3) t.logs(3.2f, 3.5f, 1.1f, 4);
  if (size > 4) t.cart(3.1f, 2.8f);
  // Stumps. The first pair has to name its type, as the list cannot take it from bare braces.
  for (auto [x, y] : {std::pair{3.f, 4.4f}, {1.f, 4.5f}, {4.5f, 3.f}})
    t.round({x, y, 0}, .16f, .14f, .12f, plain(0x8d6238), plain(0xd2a76c));
}
// Serves both stone and gold, which differ in the two paints. A larger size raises the middle rock
// and adds lumps and things around it.
void rocksWith(Town& t, int size, Paint vein, Paint rock) {
  t.crag({2.5f, 1.5f, 0}, 1.5f + .15f * float(size), 1.3f, 11, rock),
      t.crag({1.2f, 2.0f, 0}, 1.0f, .9f, 12, rock), t.crag({3.8f, 2.0f, 0}, 1.1f, .9f, 13, rock);
  // The entrance to the mine: the dark box reaches .02 further forward than its oak frame, so that
  // it shows inside the frame.
  t.box({2.2f, 2.7f, 0}, {2.8f, 2.95f, .62f}, darkOak),
      t.box({2.28f, 2.95f, 0}, {2.72f, 2.97f, .54f}, plain(0x1f1814));
  // From 5 to 13 lumps. Place and size hang on i alone, so a larger mine keeps the lumps of a
  // smaller one where they were.
  for (int i = 0; i < 3 + 2 * size; i++) {
    const Vec p{.8f + 3.4f * chance(i, 1, 21), 3.2f + 1.2f * chance(i, 2, 21), 0};
    t.crag(p, .28f + .2f * chance(i, 3, 21), .2f, 20 + i, vein);
  }
  if (size > 1) t.cart(3.5f, 3.2f);
  if (size > 2) t.house({.6f, 3.0f, 0}, {1.6f, 3.8f, .42f}, .45f, true);
  if (size > 3) t.crate(2.6f, 4.3f, .2f), t.crate(2.85f, 4.35f, .16f), t.barrel(3.1f, 4.4f);
}
void gems(Town& t, int size) {
  const Paint glows[] = {
      {Stuff::plain, rgb(0x55c8f0)}, {Stuff::plain, rgb(0xb07af0)}, {Stuff::plain, rgb(0x5fe0b0)}};
  for (int i = 0; i < 5; i++) boulder(t, 1.1f + .7f * float(i), 1.6f + 1.4f * chance(i, 6), 1.8f, 0x8d8a92);
  for (int i = 0; i < 5 + 2 * size; i++) {
    const Vec p{1 + 3 * chance(i, 1, 31), 1.2f + 2.6f * chance(i, 2, 31), 0};
    // The chance for a crystal stays the same at each size, so crystals grow with it: the tallest
    // reach 1.42 at size 1 and 1.9 at size 5, before the split below.
    const float high = .6f + (.7f + .12f * float(size)) * chance(i, 3, 31);
    // A shaft that widens upwards and a point on it. The point starts with the shaft's upper
    // radius, .17, so that no step shows between them.
    t.round(p, high * .7f, .1f, .17f, glows[i % 3]),
        t.round(p + Vec{0, 0, high * .7f}, high * .45f, .17f, .01f, glows[i % 3]);
  }
}
void ruins(Town& t, int size) {
  const Paint old = stone(0xb9b3a2);
  t.box({.8f, .8f, 0}, {4.2f, 4.2f, .1f}, stone(0xa8a394), stone(0xb6b09e));
  for (int i = 0; i < 5; i++)
    for (int j = 0; j < 2; j++) {
      // Heights run from .3 to 1.5. Just the columns above 1.1 still carry a slab; the shorter
      // ones look broken off. Added to the height, .1 is the floor they stand on.
      const float high = .3f + 1.2f * chance(i, j, 41), x = 1.2f + .65f * float(i), y = j ? 3.8f : 1.2f;
      t.round({x, y, .1f}, high, .16f, .14f, old);
      if (high > 1.1f) t.box({x - .2f, y - .2f, high + .1f}, {x + .2f, y + .2f, high + .22f}, old);
    }
  t.box({1.4f, 1.9f, .1f}, {1.6f, 3.2f, .9f}, old), t.box({1.6f, 1.9f, .1f}, {2.6f, 2.1f, .55f}, old);
  if (size > 1) t.ball({2.9f, 2.8f, .5f}, {.32f, .32f, .45f}, stone(0xcabf9c));
  if (size > 2) t.box({3.4f, 1.9f, .1f}, {3.6f, 3.1f, 1.3f}, old);
  if (size > 3) t.box({2.5f, 2.4f, .1f}, {3.3f, 3.2f, .3f}, gold);
  t.bush(4.3f, 3.2f, 1.4f), t.bush(.7f, 2.4f, 1.2f), t.tree(4.4f, .9f, 1.5f);
}
// x and y are the middle of the tent. It covers 1.1 by .9 times its size and is .8 times as high.
void tent(Town& t, float x, float y, float size, const Paint& cloth) {
  t.gable({x - .55f * size, y - .45f * size, 0}, {x + .55f * size, y + .45f * size, .8f * size}, false, cloth,
          plain(0x7d4a34));
}
void robbers(Town& t, int size) {
  t.ball({2.5f, 2.8f, .06f}, {.26f, .26f, .1f}, plain(0x3a3230)),
      t.ball({2.5f, 2.8f, .22f}, {.15f, .15f, .26f}, fireLight);
  const Paint cloths[] = {stripes(0xb03a2c, 0xd9c49a), plain(0xb99a6a), plain(0x9a4234)};
  // One place for each size up to 5; a larger size would read past the end. The places surround
  // the fire at (2.5, 2.8).
  constexpr std::pair<float, float> places[] = {
      {1.4f, 1.5f}, {3.3f, 1.4f}, {1.2f, 3.3f}, {3.8f, 3.0f}, {2.5f, 1.2f}};
  for (int i = 0; i < size; i++) tent(t, places[i].first, places[i].second, 1.15f, cloths[i % 3]);
  const Paint stakes = planks(0x7a5230);
  for (int i = 0; i < 24; i++) {
    // Stakes from .5 to 4.41. The two far sides stand at each size, the two near ones from size 3
    // on.
    const float at = .5f + .17f * float(i);
    t.round({at, .5f, 0}, .6f, .07f, .02f, stakes), t.round({.5f, at, 0}, .6f, .07f, .02f, stakes);
    if (size > 2) t.round({4.5f, at, 0}, .6f, .07f, .02f, stakes);
    // Leaves a gate of about 1.1 plots in the middle of this side.
    if (size > 2 && std::abs(at - 2.5f) > .55f) t.round({at, 4.5f, 0}, .6f, .07f, .02f, stakes);
  }
  if (size > 3) {
    for (float x : {3.6f, 4.2f}) t.box({x, 4.0f, 0}, {x + .06f, 4.06f, 1.5f}, darkOak);
    t.box({3.5f, 3.7f, 1.3f}, {4.35f, 4.3f, 1.6f}, stakes),
        t.hip({3.4f, 3.6f, 1.75f}, {4.45f, 4.4f, 2.2f}, hay);
  }
  t.flag(2.5f, 2.0f, 0, 1.5f), t.crate(3.2f, 3.7f, .2f), t.barrel(2.0f, 3.9f);
}

// ---------------------------------------------------------------- roads

/// Which edges of the tile a piece of road leads to.
struct Road {
  // The end of the file's name: first the axis that runs through, then the edge a side arm leads
  // to. x_north goes from west to east and has an arm to the north.
  const char* name;
  bool west, north, east, south;
};
constexpr Road roads[] = {{"x_north", true, true, true, false}, {"x_south", true, false, true, true},
                          {"y_west", true, true, false, true},  {"y_east", false, true, true, true},
                          {"x", true, false, true, false},      {"y", false, true, false, true},
                          {"cross", true, true, true, true}};

/// Trodden earth; while it is lit, pale stones between lanterns.
Drawn roadTile(const Road& road, bool lit) {
  constexpr int above = 24;  // room for what stands at its far end
  // Half the road's width in parts of a tile, so the road takes .21 of the side. Nearly all
  // distances below are in the same measure.
  constexpr float half = .105f;
  Drawn drawn{.width = int(land::width * land::pixels), .height = int((land::height + above) * land::pixels)};
  Town lanterns(ages[1]);
  // Takes parts of a tile and turns them into plots, as the Town measures in those. So .5, .5 is
  // the middle of the tile in both.
  const auto lantern = [&](float u, float v) {
    const Vec foot{u * n, v * n, 0};
    lanterns.round(foot, .62f, .05f, .035f, plain(0x3f3a38));
    lanterns.ball(foot + Vec{0, 0, .7f}, {.1f, .1f, .12f}, light);
    lanterns.round(foot + Vec{0, 0, .8f}, .09f, .11f, .02f, plain(0x3f3a38));
  };
  std::vector<Vec> lights;
  if (lit) {
    // Puts the lanterns just beside the paving, .15 from the middle line.
    constexpr float side = half + .045f;
    // Two lanterns on opposite sides of the road. A crossing also passes this condition, and the
    // last one then replaces the pair by two at opposite corners.
    if (road.west && road.east) lights = {{.25f, .5f - side, 0}, {.75f, .5f + side, 0}};
    if (road.north && road.south && !(road.west && road.east))
      lights = {{.5f - side, .25f, 0}, {.5f + side, .75f, 0}};
    if (road.north && road.south && road.west && road.east)
      lights = {{.5f - side, .5f - side, 0}, {.5f + side, .5f + side, 0}};
    for (Vec p : lights) lantern(p.x, p.y);
  }
  for (int py = 0; py < drawn.height; py++)
    for (int px = 0; px < drawn.width; px++) {
      // From pixels back to points, with x counted from the tile's middle and y from its far
      // corner, below the spare rows.
      const float x = (float(px) + .5f) / land::pixels - land::width / 2.f,
                  y = (float(py) + .5f) / land::pixels - above;
      // Turns the diamond into a square: the far corner gives (0, 0), the right one at (124, 62)
      // gives (1, 0) and the near one at (0, 124) gives (1, 1).
      const float u = x / land::width + y / land::height, v = y / land::height - x / land::width;
      constexpr float over = .004f;  // so that no seam shows between two tiles
      if (std::min(u, v) < -over || std::max(u, v) > 1 + over) {
        // Each pixel has to add one entry, even an empty one, or the rest of the picture would
        // shift.
        drawn.pixels.push_back({});
        continue;
      }
      // Distance from the middle line, with a slight wobble. The sines make one and three whole
      // waves along a tile, so the road leaves it where it enters the next.
      const auto strip = [](float along, float across) {
        return std::abs(across - .5f) + .012f * std::sin(6.2832f * along) +
               .008f * std::sin(18.85f * along + across * 9);
      };
      // Far from any road. The arms below lower it, and the smallest distance wins, so that they
      // merge where they meet.
      float away = 1;
      // Each half of the tile counts just if the road leads to its edge: a piece without a western
      // arm has no strip for u below .5.
      if (road.west || road.east)
        if ((u > .5f || road.west) && (u < .5f || road.east)) away = std::min(away, strip(u, v));
      if (road.north || road.south)
        if ((v > .5f || road.north) && (v < .5f || road.south)) away = std::min(away, strip(v, u));
      const float rough = noise(u * 16, v * 16, 81) - .5f, fine = noise(u * 70, v * 70, 82);
      Vec colour;
      float alpha;
      if (lit) {
        const auto [tint, gap] = pavement(u * 26, v * 26);
        colour = mix(rgb(0xcbbf9f), rgb(0xe2d8bb), tint) * (.8f + .2f * step(.03f, .2f, gap));
        colour = mix(colour, rgb(0x8f8468), step(half - .018f, half - .008f, away));
        alpha = step(half + .006f, half - .002f, away);
        float glow = 0;
        // Adds up both lanterns; the light of each ends .3 of a tile away.
        for (Vec p : lights) glow += step(.3f, 0, std::hypot(u - p.x, v - p.y));
        colour = mix(colour, rgb(0xffd98a), std::min(.55f, .5f * glow));
        // Beside the paving the pixel turns into warm light over whatever ground lies below, at
        // most .42 opaque. The colour must be mixed before alpha is raised, as it needs the road's
        // own share.
        if (alpha < 1) {
          colour = mix(rgb(0xffd070), colour, alpha);
          alpha = std::max(alpha, std::min(.42f, .4f * glow));
        }
      } else {
        // Since away counts to both sides of the middle line, one distance of .045 gives two ruts.
        const float ruts = step(.022f, .008f, std::abs(away - .045f));
        colour = mix(rgb(0x927c59), rgb(0xa89169), fine) * (1 - .12f * ruts) * (1 + .1f * rough);
        colour = mix(colour, rgb(0x7f7a4d), .5f * step(half * .6f, half, away));
        // The soft edge runs from .08 to .125, and the noise frays it.
        alpha = step(half + .02f, half - .025f, away + .05f * rough);
      }
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), byte(alpha)});
    }
  // The lanterns come last, so that they stand over the road. Both pictures end at the tile's near
  // corner, hence they are aligned at the bottom.
  if (lit) {
    const float reach = land::width / 2 / land::scale;
    Drawn standing = lanterns.draw(-reach, reach, land::height / land::scale, land::scale * land::pixels);
    stamp(drawn, standing, 0, drawn.height - standing.height);
  }
  return drawn;
}

// ---------------------------------------------------------------- sky and sea

/// Puffs that are lit from the upper left.
struct Cloud {
  // allJobs() fills these by position, so their order matters.
  int width, height, puffs;
  float size, reachX,
      reachY;  // of the puffs, in heights; how far they lie from the middle, in parts of the picture
  float opacity = 1;
  bool fills = false;  // all but a ragged rim, so that it can cover a screen and part over it
};

Drawn drawCloud(const Cloud& cloud) {
  struct Puff {
    float x, y, r;
  };
  std::vector<Puff> puffs;
  for (int i = 0; i < cloud.puffs; i++) {
    // 2.4 is close to the golden angle, and the root below spaces the puffs evenly over the area,
    // so they form neither rows nor a dense middle.
    const float angle = 2.4f * float(i), c = std::cos(angle), s = std::sin(angle);
    float out = std::sqrt((float(i) + .5f) / float(cloud.puffs));
    // Puffs shrink from the middle to the rim, from about 1.15 to .4 of the size, and vary by a
    // fifth. A filling cloud needs them large up to its corners.
    const float r =
        cloud.size * (cloud.fills ? .9f : 1.15f - .75f * out) * (.8f + .4f * chance(i, cloud.width));
    // Pushes the circle out to a square: a puff at 45 degrees and a distance of 1 moves to 1.41
    // and so reaches the corner.
    if (cloud.fills) out /= std::max(std::abs(c), std::abs(s));
    puffs.push_back({float(cloud.width) * (.5f + cloud.reachX * out * c),
                     float(cloud.height) * (.5f + cloud.reachY * out * s), r * float(cloud.height)});
  }
  Drawn drawn{.width = cloud.width, .height = cloud.height};
  // Towards the light: y grows downwards, so both negative parts point to the upper left, and the
  // third towards the viewer.
  const Vec sun = unit({-.5f, -.75f, .55f});
  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++) {
      // Moves the point that is looked up by up to 9.5 pixels, so that the puffs lose their round
      // outlines.
      const auto ragged = [&](int seed) {
        return 14 * (noise(float(x) * .03f, float(y) * .03f, seed) - .5f) +
               5 * (noise(float(x) * .11f, float(y) * .11f, seed + 1) - .5f);
      };
      const float u = float(x) + ragged(91), v = float(y) + ragged(93);
      // The tiny weight avoids dividing zero by zero where no puff lies.
      float clear = 1, lit = 0, weight = 1e-6f;
      for (const Puff& puff : puffs) {
        const float dx = (u - puff.x) / puff.r, dy = (v - puff.y) / (puff.r * .8f), d = dx * dx + dy * dy;
        // Outside this puff; the root below would also have nothing to work on.
        if (d >= 1) continue;
        // The height of a sphere over this point, which also completes its normal. The high power
        // lets the nearest puff decide the light, so that billows stay apart where many overlap.
        const float high = std::sqrt(1 - d), here = std::pow(high, cloud.fills ? 12.f : 3.f);
        // What still shines through: the middle of one puff leaves .25, that of two .0625.
        clear *= 1 - .75f * high;
        lit += here * std::clamp(.5f + .5f * dot(unit({dx, dy, high}), sun), 0.f, 1.f), weight += here;
      }
      const Vec colour = mix(rgb(0xb4c6dc), rgb(0xffffff), step(.3f, .95f, lit / weight));
      // A cloud with full opacity is solid once half is covered, which one puff manages in its
      // middle. A thinner one needs .85 and so fades more softly.
      float alpha = cloud.opacity * step(.02f, cloud.opacity < 1 ? .85f : .5f, 1 - clear);
      if (cloud.fills) {
        const float across = float(x) / float(cloud.width), down = float(y) / float(cloud.height);
        // Fades out over the outer .07 of the picture; the noise shifts that edge inwards by up to
        // as much again.
        const float fromRim = std::min({across, 1 - across, down, 1 - down});
        alpha *= step(0, .07f, fromRim - .07f * noise(float(x) * .025f, float(y) * .025f, 95));
      }
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), byte(alpha)});
    }
  return drawn;
}

/// What lies beyond the land; one beside the other without a seam.
Drawn sea() {
  // Just the period, without the extra tile of pattern(), because this picture is itself laid side
  // by side.
  Drawn drawn{.width = periodX, .height = periodY};
  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++) {
      const Vec colour = water(float(x) + .5f, float(y) + .5f) * rgb(0x7aafc7);
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), 255});
    }
  return drawn;
}

// ---------------------------------------------------------------- pictures

std::vector<Job> allJobs() {
  // Collects names with functions that paint later, so whatever those functions need must outlive
  // this one or be copied into them.
  std::vector<Job> jobs;
  constexpr std::pair<const char*, Vec (*)(float, float)> grounds[] = {{"grass", grass}, {"wood", woodFloor},
                                                                       {"sand", sand},   {"snow", snow},
                                                                       {"scree", scree}, {"water", water}};
  for (auto [name, colourAt] : grounds)
    jobs.push_back({"ground_" + std::string(name) + ".png", [colourAt] { return pattern(colourAt); }});

  jobs.push_back({"map_bg.jpg", sea});
  // Three thin clouds, 580, 640 and 700 wide, with 19, 22 and 25 puffs.
  for (int look = 1; look <= 3; look++)
    jobs.push_back({"waicheng_yun_jiazai_" + std::to_string(look) + ".png", [look] {
                      return drawCloud({520 + 60 * look, 250, 16 + 3 * look, .27f, .36f, .2f, .85f});
                    }});
  jobs.push_back({"cloud.png", [] { return drawCloud({700, 450, 40, .3f, .42f, .36f}); }});
  jobs.push_back({"clouds.png", [] { return drawCloud({736, 544, 90, .21f, .53f, .53f, 1, true}); }});
  // Holding a reference to the road is fine here, as the table lives as long as the program; lit
  // is a loop variable and gets copied.
  for (const Road& road : roads)
    for (bool lit : {false, true})
      jobs.push_back({std::string(lit ? "tile_road_lit_" : "tile_road_") + road.name + "@1.5x.png",
                      [&road, lit] { return roadTile(road, lit); }});

  const auto add = [&](const std::string& name, int looks, const std::function<void(Town&, int)>& build) {
    const bool isSpot = name.starts_with("resource_");
    // Numbers start at 1, in the file names as in what build gets. For the spots the number is the
    // size, for the other tiles the look.
    for (int look = 1; look <= looks; look++)
      jobs.push_back({name + "_" + std::to_string(look) + "@1.5x.png", [build, look, isSpot] {
                        Town town(ages[1]);
                        build(town, look);
                        // Half the picture's width in the Town's measure. With the 36 points on
                        // each side it is 320 points wide, or 480 pixels.
                        const float reach = (land::width / 2 + land::beside) / land::scale;
                        Drawn drawn = town.draw(-reach, reach, (land::height + land::below) / land::scale,
                                                land::scale * land::pixels);
                        // Land tiles get the haze; the spots worth taking go without it.
                        if (!isSpot) layHaze(drawn);
                        return drawn;
                      }});
  };
  add("tile_pines", 5, [](Town& t, int look) { pines(t, look, false); });
  add("tile_snowpines", 4, [](Town& t, int look) { pines(t, look, true); });
  add("tile_trees", 6, trees);
  add("tile_hills", 5, hills);
  add("tile_mountain", 6, [](Town& t, int look) { mountains(t, look, false); });
  add("tile_snowmountain", 3, [](Town& t, int look) { mountains(t, look, true); });
  // Eight looks to match the eight cases of meadow(); a ninth would repeat the arrangement of the
  // first.
  add("tile_meadow", 8, meadow);
  // Local paints, so the functions for stone and gold below copy them.
  const Paint grey{Stuff::earth, rgb(0xa6a298), rgb(0xb8b4a8)},
      brown{Stuff::earth, rgb(0xb08a5e), rgb(0xc29c6c)};
  add("resource_food", 5, wheat);
  add("resource_wood", 5, lumberCamp);
  add("resource_stone", 5, [=](Town& t, int size) { rocksWith(t, size, stone(0xd6d1c5), grey); });
  add("resource_gold", 5, [=](Town& t, int size) { rocksWith(t, size, plain(0xf0bc3c), brown); });
  add("resource_gem", 5, gems);
  add("resource_ruin", 5, ruins);
  add("resource_camp", 5, robbers);
  add("tile_rocks", 4, [](Town& t, int look) { rocks(t, look, false); });
  add("tile_snowrocks", 3, [](Town& t, int look) { rocks(t, look, true); });
  add("tile_desert", 6, desert);
  add("tile_snowfield", 5, snowfield);
  return jobs;
}

}  // namespace

// Needs the folder as the first argument. What saveAll() returns becomes the exit code.
int main(int, char** arguments) { return saveAll(arguments[1], allJobs()); }
