// Makes the pictures of what people have built on the world map: "places FOLDER" writes cities of five
// cultures in four ages ("m2_3"), forts, strongholds, stations and the throne. Each stands with its lowest
// corner in the middle of the picture's lower edge.
#include <string>

#include "land.h"
#include "town.h"

namespace {

// ---------------------------------------------------------------- cultures

enum Culture { NORTH = 1, WEST, DESERT, EAST, SUN };

const Paint earth{Stuff::earth, rgb(0xc2a577), rgb(0xb1946a)},
    paving = stone(0xcfc4ad), lawn{Stuff::earth, rgb(0x8fae57), rgb(0x84a450)};

/// What a culture builds of in each age.
Age materials(int culture, int age) {
  // NORTH uses the first from age 3 on, WEST the second in ages 2 and 3.
  const Paint plaster[] = {{Stuff::timber, rgb(0xeeddb8), rgb(0x6a4428)},
                           {Stuff::timber, rgb(0xf4ead2), rgb(0x7a4a2a)}};
  switch (culture) {
    case NORTH:
      // Age is filled by position in all these cases: the number comes first, the roof fourth.
      return {age, age < 3 ? planks(age == 1 ? 0xa5774a : 0xb5875a) : plaster[0],
              age < 3 ? planks(0x8d6540) : stone(age < 4 ? 0xb0ada6 : 0xe9e6de),
              age == 1 ? Paint{Stuff::thatch, rgb(0xc9a25a)}
                       : Paint{Stuff::tiles, rgb(age == 2 ? 0x7d8a94 : 0x41749f)},
              plain(0x2f6fc0)};
    case WEST:
      return {age,
              age == 1   ? planks(0xb08455)
              : age == 4 ? stone(0xe6dcc8)
                         : plaster[1],
              age == 1 ? planks(0x8d6540) : stone(age < 4 ? 0xaeaaa2 : 0xefe8da),
              {age == 1 ? Stuff::thatch : Stuff::tiles, rgb(age == 1 ? 0xd2a85c : 0xb9472f)},
              plain(0xc8332a)};
    case DESERT:
      return {age,
              plain(age < 3 ? 0xcfae7a : 0xdcc496),
              stone(age < 3   ? 0xd2b480
                    : age < 4 ? 0xe0c690
                              : 0xf6e7c4),
              {Stuff::tiles, rgb(age < 3 ? 0xb98b50 : 0x2f93a3)},
              plain(0x2f9a6a)};
    case EAST:
      return {age,
              {Stuff::timber, rgb(0xf3e6cb), rgb(0x9c3425)},
              age == 1 ? planks(0x8d5a3c) : stone(age < 4 ? 0xb5aa9a : 0xeee6d6),
              {Stuff::tiles, rgb(age < 3 ? 0x5f7f76 : 0xd0922e)},
              plain(0xd23a2a)};
    default:
      // SUN lands here, as would any number outside the enum. Its roof stays thatch in all four
      // ages.
      return {age,
              stone(age < 3 ? 0xc4ad86 : 0xdcc9a2),
              stone(age < 3   ? 0xb59c74
                    : age < 4 ? 0xcdb68c
                              : 0xefdcb4),
              {Stuff::thatch, rgb(0xc7a557)},
              plain(0x8f3fb5)};
  }
}

/// A town on the map, built in the way of its culture.
class Settlement : public Town {
 public:
  // The culture picks the shapes, while age carries the paints and the number that sets heights.
  // They are passed separately, so a town can keep its shapes and wear other colours.
  Settlement(const Age& age, int culture) : Town(age), culture_(culture) {}

  // Builds one house centred on x and y, its longer side along x or along y. Size scales the whole
  // house, age only lifts the walls: size 1 in age 3 gives 1.3 by .95 plots and .42 + .15 = .57 of
  // height.
  void dwelling(float x, float y, bool alongX, float size = 1) {
    const float wide = (alongX ? 1.3f : .95f) * size, deep = (alongX ? .95f : 1.3f) * size,
                high = .42f * size + .05f * float(age.number);
    const Vec from{x - wide / 2, y - deep / 2, 0}, to{x + wide / 2, y + deep / 2, high};
    switch (culture_) {
      case NORTH:
        return house(from, to, .72f * size, alongX);
      case WEST:
        return house(from, to, .52f * size, alongX);
      case DESERT:
        box(from, to, age.wall), box({from.x - .03f, from.y - .03f, high},
                                     {to.x + .03f, to.y + .03f, high + .07f}, age.strong, age.wall);
        doorY(x, to.y, 0, .1f, .26f), windowX(to.x, y, high * .5f);
        // The position is handed over in ninths of a plot, cut to whole numbers: x = 2.4 asks with
        // 21.
        if (chance(int(x * 9), int(y * 9)) < .5f)
          ball({x, y, high + .04f}, Vec{.34f, .34f, .34f} * size, {Stuff::plain, age.roof.color});
        return;
      case EAST:
        // The roof below starts .03 under the top of these walls, so no gap shows at the eaves.
        box(from, to, age.wall), doorY(x, to.y, 0, .1f, .28f), windowX(to.x, y, high * .4f);
        hip({from.x - .2f, from.y - .2f, high - .03f}, {to.x + .2f, to.y + .2f, high + .42f * size},
            age.roof);
        return;
      default:
        // The plinth reaches .08 out on all sides and is .12 high, which is why the door is lifted
        // to .1.
        box(from - Vec{.08f, .08f, 0}, {to.x + .08f, to.y + .08f, .12f}, age.strong);
        box(from, to, age.wall), doorY(x, to.y, .1f, .1f, .26f);
        hip({from.x - .1f, from.y - .1f, high}, {to.x + .1f, to.y + .1f, high + .6f * size}, age.roof);
    }
  }

  /// The seat of its lord, about four plots wide, around that point.
  void seat(float x, float y) {
    const int a = age.number;
    const float grown = .8f + .07f * float(a);
    // Scales only the distances from the centre, by .87 in age 1 up to 1.08 in age 4; z passes
    // through as it is. A call that needs a single coordinate hands in 0 for the other and takes
    // .x or .y.
    auto at = [&](float dx, float dy, float z) { return Vec{x + dx * grown, y + dy * grown, z}; };
    switch (culture_) {
      case NORTH: {
        const float high = .8f + .1f * float(a);
        if (a > 2) tower(at(-1.3f, -1.1f, 0).x, at(0, -1.1f, 0).y, 0, .5f, 2.1f + .25f * float(a), true);
        // Two houses cross at right angles. The second has walls .1 higher and reaches further to
        // the front, so its gable stands before the first.
        house(at(-1.9f, -.9f, 0), at(1.9f, .9f, high), 1.35f, true);
        house(at(-.7f, -1.5f, 0), at(.7f, 1.7f, high + .1f), 1.2f, false);
        if (a > 1) tower(at(1.7f, 0, 0).x, at(0, 1.3f, 0).y, 0, .38f, 1.2f + .2f * float(a), true);
        for (float side : {-1.1f, 1.1f}) flag(at(side, 0, 0).x, at(0, 2.1f, 0).y, 0, 1.1f);
        return;
      }
      case WEST: {
        const float high = .9f + .12f * float(a);
        const Vec from = at(-1.6f, -1.5f, 0), to = at(1.6f, 1.5f, high);
        keep(from, to), windows(from, to, high * .5f, .6f), doorY(x, to.y + .02f, 0, .2f, .5f);
        // The upper floor starts at high, exactly on top of the lower keep.
        const Vec inner = at(-.9f, -.9f, high), upper = at(.9f, .9f, high + .7f + .15f * float(a));
        a == 1 ? house(inner, {upper.x, upper.y, high + .3f}, .7f, true, false) : keep(inner, upper);
        // inner.z is high already, so adding upper.z - high starts the roof on top of the upper
        // keep. In age 2 high is 1.14 and upper.z 2.14, and the roof goes from 2.14 to 3.04.
        if (a > 1) hip(inner + Vec{.05f, .05f, upper.z - high}, upper + Vec{-.05f, -.05f, .9f}, age.roof);
        flag(x, y, upper.z + (a > 1 ? .8f : .3f), .6f);
        // In age 1 the test dx * dy > 0 leaves two towers, at the farthest and the nearest corner;
        // from age 2 on all four stand.
        for (float dx : {-1.6f, 1.6f})
          for (float dy : {-1.5f, 1.5f})
            if (a > 1 || dx * dy > 0)
              tower(at(dx, 0, 0).x, at(0, dy, 0).y, 0, .4f, high + .4f + .15f * float(a), a > 1);
        return;
      }
      case DESERT: {
        const float high = .8f + .08f * float(a), r = 1.15f * grown;
        const Vec from = at(-1.7f, -1.6f, 0), to = at(1.7f, 1.6f, high);
        keep(from, to), windows(from, to, high * .45f, .6f), doorY(x, to.y + .02f, 0, .24f, .5f);
        // Drum, dome and spike overlap so that no seam shows. In age 4 high is 1.12 and r is
        // 1.242: the dome is centred at 1.47 and ends near 2.77, while the spike begins at 2.66.
        round({x, y, high}, .35f, r, r, age.strong);
        ball({x, y, high + .35f}, {r, r, r * 1.05f}, {Stuff::plain, age.roof.color});
        round({x, y, high + .3f + r}, .5f, .09f, .01f, gold);
        for (float dx : {-1.7f, 1.7f})
          for (float dy : {-1.6f, 1.6f}) {
            // Before age 3 the corners with unlike signs stay empty, as with the towers of WEST in
            // age 1.
            if (a < 3 && dx * dy < 0) continue;
            const Vec p = at(dx, dy, 0);
            const float up = 1.7f + .3f * float(a);
            round(p, up, .24f, .2f, age.strong), round({p.x, p.y, up * .72f}, .08f, .3f, .3f, age.wall);
            ball({p.x, p.y, up + .08f}, {.25f, .25f, .3f}, {Stuff::plain, age.roof.color}),
                round({p.x, p.y, up + .3f}, .25f, .04f, .005f, gold);
          }
        return;
      }
      case EAST: {
        box(at(-2, -1.9f, 0), at(2, 1.9f, .22f), stone(0xb5aa9a));
        // Half the width of the current storey and the height of its floor; the loop shrinks the
        // one and raises the other.
        float in = 1.55f, z = .22f;
        // Ages 1 and 2 get two and three storeys, ages 3 and 4 both get four. The fourth is down
        // to in = .47; a fifth would have just .11 left.
        for (int floor = 0; floor < (a > 2 ? 4 : a > 1 ? 3 : 2); floor++) {
          const float high = floor ? .38f : .62f;
          const Vec from = at(-in, -in, z), to = at(in, in, z + high);
          box(from, to, age.wall);
          if (floor == 0) doorY(x, to.y, z, .18f, .45f);
          windows(from, to, z + high * .35f, .55f);
          z += high;
          // z is the top of the storey by now, but this box is measured from its floor, hence high
          // - .05. The roof rises .5 above the walls and the next storey starts .2 above them, so
          // it grows out of the roof.
          hip(from + Vec{-.32f, -.32f, high - .05f}, to + Vec{.32f, .32f, .5f}, age.roof);
          in -= .36f, z += .2f;
        }
        round({x, y, z + .1f}, .5f, .1f, .01f, gold);
        for (float side : {-1.9f, 1.9f}) flag(at(side, 0, 0).x, at(0, 2.1f, 0).y, 0, 1.0f);
        return;
      }
      default: {
        // A stepped pyramid of four steps in age 1 and seven in age 4, so its top lies between
        // 1.36 and 2.38.
        const int steps = 3 + a;
        const float each = .34f;
        for (int i = 0; i < steps; i++) {
          // With four steps this gives 2, 1.66, 1.33 and .99. It stays above .65, which leaves
          // room for the shrine of .55 on top.
          const float half = 2 - 1.35f * float(i) / float(steps);
          box(at(-half, -half, each * float(i)), at(half, half, each * float(i + 1)), age.strong, age.wall);
        }
        const float top = each * float(steps);
        // Each stair reaches .25 beyond the step of the same number and ends at .6 of its height.
        // Towards the centre the boxes run on inside the pyramid, where the steps hide them.
        for (int i = 0; i < steps; i++)  // stairs
          box(at(-.3f, 0, each * float(i)),
              at(.3f, 2.25f - 1.35f * float(i) / float(steps), each * (float(i) + .6f)), paving);
        box(at(-.55f, -.55f, top), at(.55f, .5f, top + .5f), age.wall),
            doorY(x, at(0, .5f, 0).y, top, .14f, .34f);
        hip(at(-.75f, -.75f, top + .48f), at(.75f, .7f, top + 1.05f), a > 2 ? gold : age.roof);
        for (float side : {-.75f, .75f}) ball(at(side, .75f, top + .12f), {.1f, .1f, .16f}, fireLight);
      }
    }
  }

  /// A square wall with a gate to the lower left.
  void ring(float from, float to, bool gateRight = false) {
    // gate is half the opening and equals the .75 that gateY and gateX use for half of their
    // gatehouse; changed alone, it leaves a gap or an overlap. high goes from .55 in age 1 to .94
    // in age 4.
    const float high = .42f + .13f * float(age.number), thick = .3f, middle = (from + to) / 2, gate = .75f;
    keep({from, from, 0}, {to, from + thick, high}), keep({from, from, 0}, {from + thick, to, high});
    for (float x : {from, to}) tower(x, from, 0, .42f, high + .45f, age.number > 2, age.number > 1);
    // The gate at y = to is built in both cases; gateRight adds a second one in the wall at x =
    // to.
    if (gateRight) {
      keep({to - thick, from, 0}, {to, middle - gate, high}),
          keep({to - thick, middle + gate, 0}, {to, to, high});
      gateX(to, middle, high);
    } else {
      keep({to - thick, from, 0}, {to, to, high});
    }
    keep({from, to - thick, 0}, {middle - gate, to, high}),
        keep({middle + gate, to - thick, 0}, {to, to, high});
    gateY(middle, to, high);
    for (float x : {from, to}) tower(x, to, 0, .42f, high + .45f, age.number > 2, age.number > 1);
    // Towers in the middle of the three walls without a gate. With gateRight the first would stand
    // in the gate at (to, middle), so the whole set is left out.
    if (age.number == 4 && !gateRight)
      for (auto [x, y] : {std::pair{to, middle}, {middle, from}, {from, middle}})
        tower(x, y, 0, .36f, high + .5f, true), ball({x, y, high + 1.6f}, {.06f, .06f, .08f}, gold);
  }

 private:
  // The gatehouse stands .1 out from the wall and .35 above it. The dark opening and then the
  // banners are set in front of its face, at y + .1 and y + .14, or the gatehouse would swallow
  // them.
  void gateY(float x, float y, float high) {
    keep({x - .75f, y - .45f, 0}, {x + .75f, y + .1f, high + .35f});
    box({x - .36f, y + .1f, 0}, {x + .36f, y + .14f, high * .95f}, plain(0x2c211b));
    banner(x - .56f, y + .14f, high + .2f), banner(x + .56f, y + .14f, high + .2f);
  }
  // The same gatehouse turned by a quarter, without banners.
  void gateX(float x, float y, float high) {
    keep({x - .45f, y - .75f, 0}, {x + .1f, y + .75f, high + .35f});
    box({x + .1f, y - .36f, 0}, {x + .14f, y + .36f, high * .95f}, plain(0x2c211b));
  }

  int culture_;
};

// ---------------------------------------------------------------- places

void greens(Settlement& t, int culture, float x, float y, float size) {
  if (culture == NORTH) return t.pine(x, y, 1.6f * size);
  t.tree(x, y, 1.25f * size, culture == SUN ? 0x5f9a3c : culture == DESERT ? 0x8fa34a : 0x759a44);
}

/// Two tiles wide and deep: ten plots.
void city(Settlement& t, int culture) {
  const int age = t.age.number;
  // The wall runs from 1.5 to 8.5 in age 1 and from .9 to 9.1 later. Both are centred on 5, where
  // the road and the gate lie.
  const float from = age == 1 ? 1.5f : .9f, to = 10 - from;
  t.box({from, from, 0}, {to, to, .04f}, age < 3 ? earth : paving);
  // At .06 the road lies above the ground of .04, which would cover it otherwise. It runs half a
  // plot out of the gate.
  t.box({4.6f, 6.5f, 0}, {5.4f, to + .5f, .06f}, paving);
  t.seat(5, 4.5f);
  // From the seat outwards, so that small towns are huddled around it.
  constexpr std::array<float, 3> homes[] = {
      {2.4f, 6.9f, 1}, {7.4f, 6.9f, 1}, {2.5f, 2.9f, 0}, {7.9f, 4.6f, 0}, {3.7f, 7.9f, 1},
      {6.4f, 7.9f, 1}, {2.2f, 4.9f, 0}, {5.2f, 1.9f, 1}, {7.8f, 2.6f, 0}, {3.4f, 1.8f, 1},
      {7.9f, 6.2f, 0}, {2.1f, 8.1f, 1}, {7.9f, 8.1f, 1}, {6.8f, 1.8f, 1}};
  // Gives 5, 8, 11 and 14 homes, so age 4 uses up the table. The third number of an entry is 1 for
  // a house along x.
  const int count = 5 + 3 * (age - 1);
  for (int i = 0; i < count; i++) t.dwelling(homes[i][0], homes[i][1], homes[i][2] > 0);
  // Plots without a house get a tree or pine. The 14 is the length of homes and has to follow it.
  for (int i = count; i < 14; i++) greens(t, culture, homes[i][0], homes[i][1], .9f);
  t.ring(from, to);
  // Six spots outside the wall. The age takes part in the question, so a town need not keep the
  // same trees from one age to the next.
  for (auto [x, y] :
       {std::pair{.5f, 3.5f}, {.45f, 7.2f}, {9.55f, 4.f}, {9.6f, 7.8f}, {3.f, 9.6f}, {7.4f, 9.55f}})
    if (chance(int(x * 10), int(y * 10), age) < .75f) greens(t, culture, x, y, .75f);
}

// Sets a bowl of fire on top of a keep. middle serves as x and y alike, so it fits only places on
// the diagonal. The flames start at the bowl's rim, z + .16, and the last one is moved .08 towards
// the viewer to show in front of the others.
void beacon(Settlement& t, float middle, float z) {
  t.round({middle, middle, z}, .16f, .3f, .42f, iron, plain(0x3a2a22));
  for (auto [x, y, high] :
       {std::array{0.f, 0.f, .75f}, {-.16f, .1f, .45f}, {.14f, -.12f, .5f}, {.1f, .16f, .4f}})
    t.round({middle + x, middle + y, z + .16f}, high, .17f, .01f, fireLight);
  t.round({middle + .08f, middle + .08f, z + .17f}, .42f, .12f, .01f, light);
}

/// Three tiles wide and deep, where roads cross; from a lonely tower to a fortress.
void fort(Settlement& t, int strength) {
  constexpr float middle = 7.5f;
  // The walls run from 3.95 to 11.05 at strength 1 and from 2.95 to 12.05 at strength 5, within
  // the 15 plots of three tiles.
  const float half = 3.3f + .25f * float(strength), from = middle - half, to = middle + half,
              high = 1.1f + .16f * float(strength);
  t.box({from - .5f, from - .5f, 0}, {to + .5f, to + .5f, .03f}, earth);
  t.box({from, from, 0}, {to, to, .06f}, paving);
  // Three corners get a house; the nearest stays open and leaves the view of the core free.
  for (auto [x, y] :
       {std::pair{from + 1.3f, from + 1.2f}, {to - 1.3f, from + 1.4f}, {from + 1.4f, to - 1.3f}})
    t.dwelling(x, y, x < middle, 1.25f);
  const float core = 1.3f + .12f * float(strength);
  // high shapes the core and the outer towers only; the ring takes its height from the age.
  const Vec a{middle - core, middle - core, 0}, b{middle + core, middle + core, high + .8f};
  t.keep(a, b), t.windows(a, b, high * .6f, .7f), t.windows(a, b, high * 1.2f, .7f),
      t.doorY(middle, b.y + .02f, 0, .25f, .6f);
  t.banner(middle - .7f, b.y + .04f, high + .6f), t.banner(middle + .7f, b.y + .04f, high + .6f);
  // From strength 3 on a smaller keep stands on the core and carries the beacon, so the fire burns
  // on the highest keep. Strength 3 gives b.z = 1.58 + .8 = 2.38 and d.z = 2.38 + .45 + .48 =
  // 3.31.
  if (strength > 2) {
    const Vec c{middle - core * .6f, middle - core * .6f, b.z},
        d{middle + core * .6f, middle + core * .6f, b.z + .45f + .16f * float(strength)};
    t.keep(c, d), t.windows(c, d, b.z + .3f, .6f);
    beacon(t, middle, d.z);
  } else {
    beacon(t, middle, b.z);
  }
  if (strength > 3)
    for (float x : {a.x, b.x})
      for (float y : {a.y, b.y}) t.tower(x, y, 0, .45f, b.z + .3f, true);
  t.ring(from, to, true);
  // These share their centres with the corner towers of ring and swallow them, being wider, .62
  // against .42, and taller: 1.97 against 1.26 at strength 2.
  if (strength > 1)
    for (float x : {from, to})
      for (float y : {from, to}) t.tower(x, y, 0, .62f, high + .35f + .1f * float(strength), strength > 2);
}

/// One tile: a watchtower behind a palisade.
void stronghold(Settlement& t, bool building) {
  t.box({.7f, .7f, 0}, {4.3f, 4.3f, .04f}, earth);
  // Low walls inside a scaffold, then an early return, so the towers, flag and ring below belong
  // to the finished building only.
  if (building) {
    t.keep({1.6f, 1.6f, 0}, {3.4f, 3.4f, .7f});
    // Posts stand along the two near sides; x = 3.6 puts one of each row at the corner they share.
    for (float x : {1.4f, 2.5f, 3.6f}) {
      t.box({x - .04f, 3.6f, 0}, {x + .04f, 3.68f, 1.9f}, darkOak);
      t.box({3.6f, x - .04f, 0}, {3.68f, x + .04f, 1.9f}, darkOak);
    }
    for (float z : {.8f, 1.5f})
      t.box({1.4f, 3.5f, z}, {3.7f, 3.7f, z + .05f}, oak),
          t.box({3.5f, 1.4f, z}, {3.7f, 3.7f, z + .05f}, oak);
    t.logs(.9f, 3.9f, 1.1f, 3), t.cart(3.0f, 4.1f);
    return;
  }
  t.tower(1.5f, 1.5f, 0, .42f, 1.3f, true);
  // 1.15 is the top of the keep. The windows and the foot of the flag repeat it and have to change
  // with it.
  t.keep({1.5f, 1.6f, 0}, {3.5f, 3.4f, 1.15f}), t.windows({1.5f, 1.6f, 0}, {3.5f, 3.4f, 1.15f}, .6f, .7f);
  t.doorY(2.5f, 3.42f, 0, .2f, .5f);
  t.tower(3.5f, 3.4f, 0, .5f, 1.75f, true), t.flag(2.3f, 2.4f, 1.15f, 1.2f);
  t.ring(.9f, 4.2f);
}

/// One tile: what a lord puts up to guard his land.
void defence(Settlement& t, int strength) {
  const Paint stakes = planks(0x8a5f38);
  // Eighteen stakes .18 apart reach from 1 to 4.06, just past the corner where the two rows meet.
  // Strength 2 adds a lower row .4 further out. At strength 3 the loop draws nothing and the walls
  // below take over.
  for (int i = 0; i < 18; i++) {
    const float at = 1 + .18f * float(i);
    if (strength < 3)
      for (Vec p : {Vec{at, 4, 0}, Vec{4, at, 0}}) t.round(p, .8f, .08f, .015f, stakes);
    if (strength == 2)
      for (Vec p : {Vec{at, 4.4f, 0}, Vec{4.4f, at, 0}}) t.round(p, .35f, .05f, .01f, stakes);
  }
  if (strength == 3)
    t.keep({1, 3.8f, 0}, {4.2f, 4.2f, .9f}), t.keep({3.8f, 1, 0}, {4.2f, 4.2f, .9f}),
        t.tower(4, 4, 0, .45f, 1.4f, true);
  t.flag(1.3f, 3.4f, 0, 1.3f);
}

/// One tile: an inn beside the road.
void station(Settlement& t, int culture) {
  t.box({.9f, .9f, 0}, {4.1f, 4.1f, .04f}, earth);
  // The two footprints overlap, from 2.88 to 3.2 in x and from 2.29 to 2.71 in y, so the smaller
  // house joins the larger as a wing.
  t.dwelling(2.1f, 1.9f, true, 1.7f), t.dwelling(3.4f, 3.0f, false, 1.1f);
  t.horse(1.5f, 3.5f, 0x7b4b2b), t.horse(2.2f, 3.7f, 0xd9cbb6), t.cart(2.6f, 4.0f);
  t.fence({.9f, 4.2f, 0}, {4.2f, 4.2f, 0}), t.fence({.9f, .9f, 0}, {.9f, 4.2f, 0});
  t.flag(1.1f, 2.9f, 0, 1.7f);
  greens(t, culture, 3.9f, 1.3f, .9f);
}

/// Seven tiles wide and deep: the palace of whoever rules them all.
void throne(Settlement& t) {
  constexpr float side = 35, middle = side / 2;
  t.box({2, 2, 0}, {33, 33, .05f}, lawn);
  // Two roads, because the ring further down has gates on both near sides, in the middle at 17.5.
  t.box({middle - 1.6f, 20, 0}, {middle + 1.6f, 33.5f, .1f}, paving),
      t.box({20, middle - 1.6f, 0}, {33.5f, middle + 1.6f, .1f}, paving);
  // Two terraces, the second starting at the top of the first; the halls stand on its .6.
  t.box({7, 7, 0}, {28, 28, .25f}, stone(0xd9cfba), paving);
  t.box({9, 9, .25f}, {26, 26, .6f}, stone(0xd9cfba), paving);
  // A round tower with ledge, battlements, pointed roof and gold knob. Their widths all follow
  // from thick, the radius at the top of the shaft; battlements and roof start on the ledge at
  // high + .25.
  auto big = [&](float x, float y, float thick, float high) {
    t.round({x, y, 0}, high, thick * 1.08f, thick, t.age.strong);
    t.round({x, y, high}, .25f, thick * 1.25f, thick * 1.25f, t.age.wall);
    // Ten times .628 is one full turn, so another count needs another angle.
    for (int i = 0; i < 10; i++) {
      const float angle = .628f * float(i);
      t.box({x + std::cos(angle) * thick * 1.15f - .12f, y + std::sin(angle) * thick * 1.15f - .12f,
             high + .25f},
            {x + std::cos(angle) * thick * 1.15f + .12f, y + std::sin(angle) * thick * 1.15f + .12f,
             high + .5f},
            t.age.strong);
    }
    t.round({x, y, high + .25f}, thick * 2.6f, thick * 1.1f, .02f, t.age.roof),
        t.ball({x, y, high + .2f + thick * 2.6f}, {.16f, .16f, .2f}, gold);
    // .7 is about the cosine of 45 degrees, which puts the lit windows on the side facing the
    // viewer. A height of 5 gives three, at 1.75, 3.05 and 4.35, under the limit of 4.4.
    for (float z = high * .35f; z < high - .6f; z += 1.3f)
      t.box({x + thick * .7f - .09f, y + thick * .7f - .09f, z},
            {x + thick * .72f + .1f, y + thick * .72f + .1f, z + .5f}, light);
  };
  // Each row of windows is set twice, .12 apart, which makes them taller. The lower hall gets rows
  // at 1.2 and 2.3, the upper one a single row at 3.8.
  const auto hall = [&](Vec from, Vec to) {
    t.keep(from, to);
    for (float z = from.z + .6f; z < to.z - .7f; z += 1.1f)
      t.windows(from, to, z, 1.0f), t.windows(from, to, z + .12f, 1.0f);
  };
  for (float x : {11.f, 24.f}) big(x, 11, 1.1f, 5);
  hall({11, 11, .6f}, {24, 24, 3.2f});
  hall({13.5f, 13.5f, 3.2f}, {21.5f, 21.5f, 5.4f});
  // The drum stands on the upper hall at 5.4 and the dome is centred on the drum's top, so only
  // its upper half shows. It ends at 9.1 and buries the foot of the lantern, which starts at 9.0.
  t.round({middle, middle, 5.4f}, 1.0f, 2.9f, 2.9f, t.age.wall);
  for (int i = 0; i < 18; i++)
    t.round({middle + 3.1f * std::cos(.349f * float(i)), middle + 3.1f * std::sin(.349f * float(i)), 5.4f},
            1.0f, .13f, .11f, plain(0xf6efe0));
  t.ball({middle, middle, 6.4f}, {2.9f, 2.9f, 2.7f}, gold);
  t.round({middle, middle, 9.0f}, .7f, .4f, .35f, t.age.wall),
      t.round({middle, middle, 9.7f}, 1.1f, .45f, .01f, gold);
  // The corner towards the player stays low, as it would stand before the dome.
  for (auto [x, y] : {std::pair{13.5f, 13.5f}, {13.5f, 21.5f}, {21.5f, 13.5f}}) big(x, y, .7f, 6.3f);
  // The front moves back from 28.8 to 24.95 while the top climbs from .6, level with the terrace,
  // to 1.72. The door starts at 1.7 and has to move with the last step.
  for (int i = 0; i < 8; i++)  // the great stairs
    t.box({middle - 1.8f, 24, .2f}, {middle + 1.8f, 28.8f - .55f * float(i), .6f + .16f * float(i)}, paving);
  t.doorY(middle, 24.05f, 1.7f, .7f, 1.3f);
  // The nearest tower gets no roof and ends at 3.55, little above the lower hall's 3.2. It is
  // built by hand because big would add the roof.
  big(11, 24, 1.1f, 5), t.round({24, 24, 0}, 3.3f, 1.5f, 1.35f, t.age.strong),
      t.round({24, 24, 3.3f}, .25f, 1.6f, 1.6f, t.age.wall), t.round({24, 24, 3.5f}, .07f, 1.4f, 1.4f, oak);
  for (int i = 0; i < 12; i++) {
    const Vec at{24 + 1.45f * std::cos(.524f * float(i)), 24 + 1.45f * std::sin(.524f * float(i)), 3.55f};
    t.box(at - Vec{.14f, .14f, 0}, at + Vec{.14f, .14f, .3f}, t.age.strong);
  }
  // The hangings start just outside the hall's front at y = 24, or the wall would hide them.
  for (float x : {middle - 3.f, middle + 3.f})
    t.box({x - .45f, 24.02f, 1.2f}, {x + .45f, 24.08f, 2.9f}, t.age.cloth),
        t.box({x - .55f, 24.02f, 2.9f}, {x + .55f, 24.12f, 3.02f}, gold);
  // Gardens, the houses of the court, and the wall.
  for (int i = 0; i < 7; i++)
    for (int j = 0; j < 2; j++) {
      // at takes the values 4.6 to 30.4, whose ends are also the two rows. At the corners two
      // houses therefore share a centre, one along x and one along y, and form a cross.
      const float at = 4.6f + 4.3f * float(i), row = j ? 30.4f : 4.6f;
      // Drops only the place at 17.5 and keeps the roads free; its neighbours are 4.3 away.
      if (std::abs(at - middle) < 2.6f) continue;
      t.dwelling(at, row, true, 1.7f), t.dwelling(row, at, false, 1.7f);
    }
  for (int i = 0; i < 40; i++) {
    const float x = 3.4f + 28 * chance(i, 1, 9), y = 3.4f + 28 * chance(i, 2, 9);
    // Keeps trees off the terraces, which reach 10.5 from the middle, and off the roads, which
    // reach 1.6 from their axes. A spot that fails is not replaced, so fewer than 40 trees may
    // stand.
    if (std::max(std::abs(x - middle), std::abs(y - middle)) < 11.4f || std::abs(x - middle) < 2.3f ||
        std::abs(y - middle) < 2.3f)
      continue;
    t.tree(x, y, 1.4f + .5f * chance(i, 3), 0x6f9a40);
  }
  t.ring(2, 33, true);
  // They swallow the corner towers of ring, .9 against .42 in radius and 2.6 against 1.39 in
  // height.
  for (float x : {2.f, 33.f})
    for (float y : {2.f, 33.f}) big(x, y, .9f, 2.6f);
}

// ---------------------------------------------------------------- pictures

std::vector<Job> allJobs() {
  std::vector<Job> jobs;
  /// `tiles` wide and deep.
  const auto add = [&](const std::string& name, int tiles, int culture, const Age& age,
                       const std::function<void(Settlement&)>& build) {
    // What is very large needs no more pixels than the screen.
    const bool large = tiles > 3;
    // The job runs after allJobs has returned, so it copies what it needs; references to build or
    // age would dangle. The suffix and the scale given to draw both depend on large and have to
    // agree.
    jobs.push_back({name + (large ? ".png" : "@1.5x.png"), [=] {
                      Settlement town(age, culture);
                      build(town);
                      // Half the picture's width, turned from pixels into the town's units; draw
                      // takes it to both sides of 0.
                      const float reach = float(tiles * land::width / 2 + land::beside) / land::scale;
                      return town.draw(-reach, reach, float(tiles * land::height) / land::scale,
                                       land::scale * (large ? 1 : land::pixels));
                    }});
  };
  const Age royal{4, stone(0xf4ead4), stone(0xe8dcc4), {Stuff::tiles, rgb(0x6b4a9a)}, plain(0x9a2f3c)};
  add("wz", 7, WEST, royal, throne);
  // Counts through the enum, whose values must stay without gaps and end up in the file names.
  // Stations use the materials of age 2 in all cultures.
  for (int culture = NORTH; culture <= SUN; culture++) {
    for (int age = 1; age <= 4; age++)
      add("m" + std::to_string(culture) + "_" + std::to_string(age), 2, culture, materials(culture, age),
          [culture](Settlement& t) { city(t, culture); });
    add("post_" + std::to_string(culture), 1, culture, materials(culture, 2),
        [culture](Settlement& t) { station(t, culture); });
  }
  // These paints take the place of those from materials, while the culture still picks the shapes.
  // Number 4 gives the towns all 14 homes.
  const std::pair<int, Age> skins[] = {
      {WEST, {4, stone(0xe6eff5), stone(0xd5e2ec), {Stuff::tiles, rgb(0x66b4d2)}, plain(0xf2f6fa)}},
      {SUN, {4, stone(0xf2ddb0), stone(0xe6c88c), {Stuff::tiles, rgb(0xc8402a)}, plain(0xe0a52e)}},
      {EAST, {4, stone(0xe9ead2), stone(0xc9d2b0), {Stuff::tiles, rgb(0x3f9a74)}, plain(0xe0b84a)}},
      {WEST, {4, stone(0x8d8896), stone(0x77727f), {Stuff::tiles, rgb(0x3d3a52)}, plain(0xd2452f)}}};
  // The order in skins makes the names 1 to 4. culture is copied into the closure because skins is
  // gone when the job runs.
  for (int i = 0; const auto& [culture, age] : skins)
    add("town_skin_" + std::to_string(++i), 2, culture, age,
        [culture = culture](Settlement& t) { city(t, culture); });
  add("wangzuo_diji_huangdi", 2, WEST, royal, [](Settlement& t) { city(t, WEST); });

  // Both lists are read at strength - 1, so a sixth strength needs an entry in each.
  const unsigned banners[] = {0x9aa0a6, 0x5f9a3c, 0x3579c4, 0x8a48bd, 0xdc8420},
                 roofs[] = {0x8a7a66, 0x5f8060, 0x466f99, 0x6b5290, 0xa8502e};
  for (int strength = 1; strength <= 5; strength++) {
    // Strengths 1 to 5 become ages 2, 3, 3, 4 and 4, from which ring and dwelling take their
    // heights.
    const Age age{strength < 2   ? 2
                  : strength < 4 ? 3
                                 : 4,
                  stone(0xcfc4b0),
                  stone(strength < 4 ? 0xaaa79f : 0xbfb9ac),
                  {Stuff::tiles, rgb(roofs[strength - 1])},
                  plain(banners[strength - 1])};
    add("waicheng_yaosai_shijie_" + std::to_string(strength), 3, WEST, age,
        [strength](Settlement& t) { fort(t, strength); });
  }
  for (int strength = 1; strength <= 3; strength++)
    add("defence_" + std::to_string(strength), 1, WEST, materials(WEST, 2),
        [strength](Settlement& t) { defence(t, strength); });
  add("fortImg", 1, WEST, materials(WEST, 2), [](Settlement& t) { stronghold(t, false); });
  add("waicheng_tubiao_yaosai_jianzhao", 1, WEST, materials(WEST, 2),
      [](Settlement& t) { stronghold(t, true); });
  return jobs;
}

}  // namespace

// The folder has to be given as the first argument; the result of saveAll becomes the exit status.
int main(int, char** arguments) { return saveAll(arguments[1], allJobs()); }
