// Makes the pictures of the city's buildings: "buildings FOLDER" writes "building_house_1.png" and so on, a
// kind in four ages each.
#include <string>

#include "town.h"

namespace {

using Build = void (*)(Town&, int age);
// One row of the table below. The name ends up in the picture's file name, and the plot sets how
// wide it is drawn. Builders measure in plots, so a kind of plot 2 keeps roughly between 0 and 2
// in x and y, with z going up.
struct Kind {
  const char* name;
  int plot;  // its width, as the ground has it
  Build build;
};

// ---------------------------------------------------------------- one plot

void house(Town& t, int age) {
  const float high = age > 2 ? .52f : .44f;
  t.house({.1f, .12f, 0}, {.9f, .8f, high}, .42f, true);
  // The chimney starts .1 above the walls, inside the roof, so no gap shows at its foot.
  if (age > 1) t.chimney(.3f, .32f, high + .1f, high + .5f);
  if (age > 2) {  // a window in the roof
    t.gable({.42f, .5f, high + .1f}, {.66f, .84f, high + .36f}, false, t.age.roof, t.age.wall);
    t.windowY(.54f, .84f, high + .12f, .09f);
  }
  // The wing covers x .62 to .98 and y .3 to .9, just where the barrel stands in younger ages,
  // which is why age 4 goes without one.
  if (age == 4) t.house({.62f, .3f, 0}, {.98f, .9f, .5f}, .4f, false, false);
  t.bush(.1f, .95f, .9f);
  if (age < 4) t.barrel(.93f, .9f);
}

void watchtower(Town& t, int age) {
  // Used from age 2 on, where it gives 1.5, 1.7 and 1.9; the wooden tower of age 1 has fixed
  // heights and returns early.
  const float high = 1.1f + .2f * float(age);
  if (age == 1) {
    for (float x : {.25f, .75f})
      for (float y : {.25f, .75f}) t.box({x - .03f, y - .03f, 0}, {x + .03f, y + .03f, 1.2f}, darkOak);
    // Rails run along the sides toward larger x and larger y, the ones that face the viewer; doors
    // and windows are set on those sides too. The comma keeps both boxes in the loop, so splitting
    // them needs braces.
    for (float z : {.35f, .75f})
      t.box({.24f, .73f, z}, {.76f, .77f, z + .04f}, oak),
          t.box({.73f, .24f, z}, {.77f, .76f, z + .04f}, oak);
    t.box({.18f, .18f, 1.1f}, {.82f, .82f, 1.36f}, t.age.wall);
    t.hip({.1f, .1f, 1.5f}, {.9f, .9f, 1.95f}, t.age.roof);
    // These posts bridge the open gap between the cabin, which ends at 1.36, and the roof, which
    // begins at 1.5.
    for (float x : {.22f, .78f})
      for (float y : {.22f, .78f}) t.box({x - .02f, y - .02f, 1.3f}, {x + .02f, y + .02f, 1.52f}, darkOak);
    t.flag(.5f, .5f, 1.9f);
    return;
  }
  t.round({.5f, .5f, 0}, .18f, .44f, .36f, stone(0x8e877d));
  t.tower(.5f, .5f, .1f, .3f, high, true);
  t.doorY(.5f, .84f, .05f, .08f, .24f);
  t.round({.5f, .5f, high + .25f}, .06f, .36f, .36f, fireLight);
}

void heroes(Town& t, int age) {  // a small temple
  const Paint marble = age == 1 ? oak : stone(age == 4 ? 0xf6efe0 : 0xd8d0c0);
  // Each step is .05 higher and .05 further in on every side. The third ends at a height of .15,
  // where walls, door and columns begin.
  for (int i = 0; i < 3; i++)
    t.box({.02f + .05f * float(i), .02f + .05f * float(i), .05f * float(i)},
          {.98f - .05f * float(i), .98f - .05f * float(i), .05f * float(i + 1)}, stone(0xbab3a6));
  t.box({.24f, .24f, .15f}, {.76f, .7f, .7f}, t.age.wall);
  t.doorY(.5f, .7f, .15f, .1f, .36f);
  // Columns stand on the two visible sides. They start at .15 and are .55 tall, so they end at .7,
  // where the beam lies.
  for (float x : {.2f, .4f, .6f, .8f}) t.round({x, .82f, .15f}, .55f, .04f, .034f, marble);
  for (float y : {.22f, .42f, .62f}) t.round({.82f, y, .15f}, .55f, .04f, .034f, marble);
  t.box({.12f, .12f, .7f}, {.88f, .9f, .78f}, marble);
  t.gable({.1f, .1f, .78f}, {.9f, .92f, 1.12f}, false, t.age.roof, marble);
  t.ball({.5f, .93f, .9f}, {.07f, .02f, .07f}, gold);
  t.ball({.5f, .9f, 1.15f}, {.045f, .045f, .06f}, gold);
}

// ---------------------------------------------------------------- two plots wide: what feeds and builds the
// city

void farm(Town& t, int age) {
  const unsigned crops[] = {0xd9b34a, 0x8fb045, 0xe3c25c};
  for (int field = 0; field < 2; field++) {
    // The first field leaves room for the buildings behind it and starts at y 1.0; the second has
    // its strip to itself and starts at .1.
    const float x = .08f + .98f * float(field), top = field ? .1f : 1.0f;
    t.box({x, top, 0}, {x + .86f, 1.92f, .03f}, {Stuff::earth, rgb(0x8a6238), rgb(0x9c7444)});
    // The colour index is (field + age) % 3, so the two fields always differ: age 1 takes colours
    // 1 and 2, age 3 takes 0 and 1.
    for (float cx = x + .08f; cx < x + .84f; cx += .15f)
      t.box({cx, top + .05f, 0}, {cx + .085f, 1.87f, .13f}, leaves(crops[(field + age) % 3]),
            {Stuff::thatch, rgb(crops[(field + age) % 3])});
  }
  if (age < 3) {
    t.house({.12f, .12f, 0}, {.9f, .76f, .4f}, .4f, true);
    t.round({.86f, .92f, 0}, .24f, .12f, .02f, hay);
  } else {  // a windmill
    t.round({.5f, .5f, 0}, .95f, .34f, .24f, t.age.wall);
    t.round({.5f, .5f, .95f}, .34f, .3f, .01f, t.age.roof);
    t.doorY(.5f, .83f, 0, .07f, .26f);
    t.windowY(.5f, .77f, .55f, .12f);
    const Vec hub{.5f, .82f, .98f};
    t.ball(hub, {.05f, .05f, .05f}, darkOak);
    for (int i = 0; i < 4; i++) {
      // Even i gives a sail along x, odd i one along z, and side turns the last two around: right,
      // up, left, down.
      const float c = i % 2 ? 0 : 1.f, s = i % 2 ? 1.f : 0, side = i < 2 ? 1.f : -1.f;
      const Vec end = hub + Vec{c * side * .56f, .02f, s * side * .56f}, wide{s * .07f, .01f, c * .07f};
      // Sails 2 and 3 end left of or below the hub, so the corners are sorted to keep the smaller
      // one first. The width is added across the sail, since wide swaps c and s.
      t.box({std::min(hub.x, end.x) - wide.x, hub.y, std::min(hub.z, end.z) - wide.z},
            {std::max(hub.x, end.x) + wide.x, hub.y + .02f, std::max(hub.z, end.z) + wide.z},
            plain(0xf1e6cd));
    }
  }
  t.fence({.04f, 1.97f, 0}, {1.96f, 1.97f, 0});
}

void lumber(Town& t, int age) {
  t.box({.25f, .2f, 0}, {1.3f, .3f, .5f}, t.age.wall);
  for (float x : {.25f, .78f, 1.3f}) t.box({x - .03f, .9f, 0}, {x + .03f, .96f, .5f}, darkOak);
  // The roof starts at .48 and the posts and back wall end at .5, so they meet without a gap. Only
  // the ridge rises with age, from .98 to 1.16.
  t.gable({.12f, .1f, .48f}, {1.42f, 1.06f, .92f + .06f * float(age)}, true, t.age.roof, t.age.wall);
  t.logs(.35f, .45f, .8f, 2);
  t.logs(.25f, 1.25f, .9f, age > 2 ? 4 : 3);
  t.logs(1.35f, 1.35f, .5f, 2);
  t.pine(1.65f, .3f, 1.25f), t.pine(1.82f, .75f, .95f), t.pine(.12f, 1.05f, .8f);
  t.round({1.62f, 1.05f, 0}, .13f, .1f, .09f, plain(0x8d6238), plain(0xd2a76c));
  if (age > 2) {  // the saw
    t.box({1.0f, 1.1f, 0}, {1.5f, 1.2f, .2f}, oak);
    // A ball pressed to .012 in y makes a round blade. Its centre is .06 above the table top at
    // .2, so part of it stays hidden in the wood.
    t.ball({1.25f, 1.22f, .26f}, {.15f, .012f, .15f}, iron);
  }
}

void quarry(Town& t, int age) {
  // The first element is spelled out as std::array, which gives the braced ones after it their
  // type. Rocks left of .5 get the darker grey.
  for (auto [x, y, size] : {std::array{.35f, .4f, 1.9f},
                            {.85f, .28f, 2.3f},
                            {1.35f, .3f, 1.7f},
                            {.3f, .95f, 1.3f},
                            {1.7f, .5f, 1.1f}})
    t.rock(x, y, size, x < .5f ? 0x9c9890 : 0xaaa69d);
  for (int i = 0; i < 3 + age; i++) {
    // Blocks fill a row of three, then a second row, then a new layer. At age 4 there are seven,
    // and i = 6 gives x .95, y 1.45 and z .13, on top of the first.
    const float x = .95f + .25f * float(i % 3), y = 1.45f + .2f * float(i / 3 % 2), z = .13f * float(i / 6);
    t.box({x, y, z}, {x + .2f, y + .16f, z + .13f}, stone(0xcbc6ba), plain(0xd6d1c5));
  }
  t.box({.52f, 1.18f, 0}, {.58f, 1.24f, .95f}, darkOak);  // the crane
  t.box({.5f, 1.18f, .9f}, {1.35f, 1.24f, .96f}, oak);
  // The rope runs from .45 up to the beam at .9, and the block it holds reaches .46, so the ends
  // overlap and the load seems to hang.
  t.box({1.28f, 1.2f, .45f}, {1.3f, 1.22f, .9f}, darkOak);
  t.box({1.2f, 1.13f, .32f}, {1.38f, 1.29f, .46f}, stone(0xcbc6ba));
  if (age > 1) t.house({1.35f, .75f, 0}, {1.9f, 1.25f, .36f}, .3f, true);
  t.cart(.3f, 1.55f);
}

void wonder(Town& t, int age) {
  // Half the width of the lowest terrace, picked by age - 1, so age has to be 1 to 4.
  const float wide[] = {.5f, .6f, .68f, .76f};
  const Paint body = age == 1 ? stone(0xb9a98b) : t.age.strong;
  const int steps = 2 + age;
  const float w = wide[age - 1];
  for (int i = 0; i < steps; i++) {
    // Dividing by steps + 1 keeps the top terrace from shrinking to nothing. At age 1, w is .5
    // with 3 steps, so in goes .5, .625, .75 and the top is still .5 wide.
    const float in = (1 - w) + w * float(i) / float(steps + 1), z = .26f * float(i);
    t.box({in, in, z}, {2 - in, 2 - in, z + .26f}, body);
    // A band that stands out by .02 and covers the upper .04 of the terrace, cloth and gold by
    // turns.
    t.box({in - .02f, in - .02f, z + .22f}, {2 - in + .02f, 2 - in + .02f, z + .26f},
          i % 2 ? gold : t.age.cloth);
  }
  const float top = .26f * float(steps);
  // The y here is 2 - in of the same terrace, written out, so each stair slab leans on the front
  // of its own terrace. Change the formula for in and this one must follow.
  for (int i = 0; i < steps; i++)
    t.box({.86f, 1 + w * (1 - float(i) / float(steps + 1)) - .02f, .26f * float(i)},
          {1.14f, 1 + w * (1 - float(i) / float(steps + 1)) + .12f, .26f * float(i) + .14f}, stone(0xded6c6));
  if (age < 3) {
    t.box({.82f, .82f, top}, {1.18f, 1.18f, top + .3f}, t.age.wall);
    t.hip({.74f, .74f, top + .3f}, {1.26f, 1.26f, top + .65f}, t.age.roof);
  } else {
    t.round({1, 1, top}, .3f, .24f, .24f, t.age.strong);
    t.ball({1, 1, top + .3f}, {.26f, .26f, .3f}, age == 4 ? gold : t.age.cloth);
    t.round({1, 1, top + .58f}, .3f, .03f, .005f, gold);
  }
  // The light sits just above whatever crowns the top: the roof ends at .65, the spire of the
  // later ages at .88.
  t.ball({1, 1, top + (age < 3 ? .68f : .9f)}, {.05f, .05f, .06f}, light);
}

void colossus(Town& t, int age) {  // a guardian who holds up a light
  const Paint bronze = age < 3 ? stone(0xb9a98b) : age == 3 ? plain(0x5fa08c) : gold;
  t.box({.3f, .3f, 0}, {1.7f, 1.7f, .16f}, stone(0xaaa294));
  t.box({.45f, .45f, .16f}, {1.55f, 1.55f, .42f}, t.age.strong);
  // The scale of the figure, .89 at age 1 and 1.16 at age 4; the base keeps its size. The helper
  // below starts from the middle of the base at a height of .42, its top, and goes right by adding
  // to x what it takes from y.
  const float k = .8f + .09f * float(age);
  // To the right and up, as he is seen.
  const auto at = [k](float right, float up) { return Vec{1 + right * k, 1 - right * k, .42f + up * k}; };
  // Nine balls, both ends included, overlap into an arm. Thickness is multiplied by k here, while
  // from and to come in already scaled.
  const auto limb = [&](Vec from, Vec to, float thick) {
    for (int i = 0; i <= 8; i++)
      t.ball(mix(from, to, float(i) / 8), Vec{thick, thick, thick * 1.2f} * k, bronze);
  };
  for (float side : {-.12f, .12f}) t.round(at(side, 0), .75f * k, .12f * k, .1f * k, bronze);
  t.round(at(0, .6f), .34f * k, .3f * k, .2f * k, t.age.cloth);
  t.ball(at(0, 1.15f), Vec{.24f, .24f, .34f} * k, bronze);
  t.ball(at(0, 1.58f), Vec{.13f, .13f, .17f} * k, bronze);
  t.round(at(0, 1.68f), .1f * k, .12f * k, .15f * k, gold);
  limb(at(.15f, 1.32f), at(.36f, 1.85f), .075f);
  t.round(at(.37f, 1.9f), .16f * k, .05f * k, .11f * k, gold);
  t.round(at(.37f, 2.06f), .36f * k, .1f * k, .01f, fireLight);
  limb(at(-.16f, 1.3f), at(-.26f, .95f), .075f);
  // The shift in x and y brings the shield toward the viewer, in front of the arm. The boss is
  // moved a little further so that the shield doesn't cover it.
  t.ball(at(-.27f, .85f) + Vec{.1f, .1f, 0}, Vec{.2f, .08f, .32f} * k, t.age.cloth);
  t.ball(at(-.27f, .85f) + Vec{.14f, .16f, 0}, Vec{.07f, .05f, .09f} * k, gold);
}

void lighthouse(Town& t, int age) {
  for (auto [x, y, size] :
       {std::array{.3f, .5f, 1.5f}, {.5f, 1.5f, 1.3f}, {1.6f, .4f, 1.4f}, {1.6f, 1.6f, 1.2f}})
    t.rock(x, y, size, 0x9c9890);
  t.box({.4f, .4f, 0}, {1.6f, 1.6f, .3f}, t.age.strong, stone(0xc9c0b0));
  // Both are carried from floor to floor and still used after the loop, where they give the height
  // and width of the lantern.
  float z = .3f, half = .42f;
  // Integer division makes two floors at ages 1 and 2 and three at ages 3 and 4.
  for (int floor = 0; floor < 1 + (age + 1) / 2; floor++) {
    const float high = .6f + .1f * float(age);
    // The ground floor is square, those above are round and taper to .86 of their foot. The next
    // starts at .76, which leaves a ledge between them.
    floor ? t.round({1, 1, z}, high, half, half * .86f, t.age.wall)
          : t.keep({1 - half, 1 - half, z}, {1 + half, 1 + half, z + high});
    t.windowY(1, 1 + half, z + high * .5f), t.windowX(1 + half, 1, z + high * .5f);
    z += high, half *= .76f;
  }
  // 1.42 and .3 are the front and foot of the ground floor, from the first values of half and z.
  // They are written out because both have changed by now.
  t.doorY(1, 1.42f, .3f, .1f, .3f);
  t.round({1, 1, z}, .06f, half * 1.3f, half * 1.3f, stone(0xded6c6));
  // Six posts, 1.047 radians or a sixth of a turn apart. They end at z + .36 and the roof begins
  // at z + .34, so it rests on them.
  for (int i = 0; i < 6; i++)
    t.round({1 + half * std::cos(1.047f * float(i)), 1 + half * std::sin(1.047f * float(i)), z + .06f}, .3f,
            .03f, .03f, darkOak);
  t.ball({1, 1, z + .2f}, {half * .6f, half * .6f, .15f}, fireLight);
  t.round({1, 1, z + .34f}, .32f, half * 1.35f, .01f, age == 4 ? gold : t.age.roof);
}

void gardens(Town& t, int age) {  // terraces with trees and running water
  const int steps = 2 + age;
  const float each = .26f;
  for (int i = 0; i < steps; i++) {
    const float in = .12f + .74f * float(i) / float(steps), z = each * float(i);
    t.box({in, in, z}, {2 - in, 2 - in, z + each}, t.age.strong,
          {Stuff::earth, rgb(0x86a654), rgb(0x76984a)});
    // The middle of the open ledge between this terrace and the next one. At age 1 in is .12 and
    // next about .37, so the plants stand at about 1.76.
    const float next = .12f + .74f * float(i + 1) / float(steps), edge = 2 - (in + next) / 2;
    for (float at = in + .08f; at < 2 - in; at += .2f) {
      const unsigned greens[] = {0x6f9a3c, 0x86a84a, 0xc9708f, 0x5f8f3f};
      // The factor 3.99 keeps the index at 3 at most, even for a chance of 1. The plant on the
      // other side takes the mirrored index, so the two sides don't look alike.
      const int which = int(chance(int(at * 20), i) * 3.99f);
      t.ball({at, edge, z + each + .04f}, {.09f, .07f, .09f}, leaves(greens[which])),
          t.ball({edge, at, z + each + .04f}, {.07f, .09f, .09f}, leaves(greens[3 - which]));
    }
    // The strip stands .015 before the front of its terrace and .01 above its ground. Stacked, the
    // strips look like one stream falling from step to step.
    t.box({.9f, 1, z}, {1.1f, 2 - in + .015f, z + each + .01f}, plain(0x7cc3da));
  }
  const float top = each * float(steps);
  // Four columns of .34 carry the dome, whose centre lies at top + .34.
  for (float x : {.84f, 1.16f})
    for (float y : {.84f, 1.16f}) t.round({x, y, top}, .34f, .035f, .03f, plain(0xf0e8d8));
  t.ball({1, 1, top + .34f}, {.26f, .26f, .2f}, age > 2 ? gold : t.age.roof);
  t.tree(.3f, .35f, .8f), t.tree(1.7f, .4f, .7f);
}

// ---------------------------------------------------------------- three plots wide: workshops and barracks

void dummy(Town& t, float x, float y) {
  // A post with straw for body and head and a bar for arms, centred on x, y. Barracks and castle
  // both place it in their yards.
  t.box({x - .015f, y - .015f, 0}, {x + .015f, y + .015f, .3f}, darkOak);
  t.ball({x, y, .24f}, {.05f, .05f, .09f}, hay);
  t.box({x - .11f, y - .012f, .25f}, {x + .11f, y + .012f, .275f}, darkOak);
  t.ball({x, y, .36f}, {.035f, .035f, .04f}, hay);
}

void barracks(Town& t, int age) {
  const float high = .5f + .08f * float(age);
  // Two wings meet in the far corner and leave the yard open toward the viewer; the later tower
  // stands over that corner.
  t.house({.3f, .3f, 0}, {2.7f, 1.0f, high}, .5f, true);
  t.house({.3f, .95f, 0}, {1.0f, 2.5f, high}, .5f, false);
  if (age > 1) t.tower(.45f, .45f, 0, .3f, 1.0f + .15f * float(age), age > 2);
  t.banner(1.35f, 1.02f, high - .02f), t.banner(2.1f, 1.02f, high - .02f);
  for (float x : {1.45f, 1.85f, 2.25f}) dummy(t, x, 1.75f);
  t.box({1.35f, 2.45f, 0}, {2.3f, 2.5f, .26f}, oak);  // weapons stand in a rack
  // Runs from 1.4 to 2.24 in eight pieces, within the rack that goes from 1.35 to 2.3.
  for (float x = 1.4f; x < 2.3f; x += .12f) t.box({x, 2.5f, 0}, {x + .02f, 2.52f, .42f}, iron);
  t.fence({1.1f, 2.75f, 0}, {2.75f, 2.75f, 0}), t.fence({2.75f, 1.15f, 0}, {2.75f, 2.75f, 0});
}

void stables(Town& t, int age) {
  const float high = .5f + .05f * float(age);
  t.box({.3f, .3f, 0}, {2.6f, .42f, high}, t.age.wall);
  t.box({.3f, .3f, 0}, {.42f, 1.15f, high}, t.age.wall);
  t.box({2.48f, .3f, 0}, {2.6f, 1.15f, high}, t.age.wall);
  // Partitions at .85, 1.39 and 1.93 make four stalls between the side walls. The front stays
  // open, so each gets a post up to the roof.
  for (float x = .85f; x < 2.4f; x += .54f) {
    t.box({x, .4f, 0}, {x + .06f, 1.12f, .3f}, oak);
    t.box({x, 1.08f, 0}, {x + .06f, 1.15f, high}, darkOak);
  }
  t.gable({.2f, .2f, high}, {2.7f, 1.25f, high + .5f}, true, t.age.roof, t.age.wall);
  // The dormer starts at the height of the walls and pierces the big roof, which is drawn from the
  // same height.
  if (age > 2) t.house({1.2f, .5f, high}, {1.7f, 1.0f, high + .55f}, .32f, false, false);
  t.horse(.65f, 1.05f, 0x7b4b2b), t.horse(1.75f, 1.08f, 0xd9cbb6);
  t.horse(1.2f, 1.9f, 0x9a5f34), t.horse(2.1f, 2.25f, 0x4b342a);
  if (age > 1) t.horse(1.4f, 2.4f, 0xe8e0d2);
  t.round({.6f, 1.7f, 0}, .26f, .17f, .03f, hay), t.round({.5f, 2.1f, 0}, .16f, .13f, .1f, hay);
  t.box({2.2f, 1.45f, 0}, {2.6f, 1.6f, .1f}, oak, plain(0x5c9fc4));
  t.fence({.25f, 2.7f, 0}, {2.7f, 2.7f, 0}), t.fence({2.7f, 1.3f, 0}, {2.7f, 2.7f, 0}),
      t.fence({.25f, 1.3f, 0}, {.25f, 2.7f, 0});
}

void target(Town& t, float x, float y) {
  t.box({x - .015f, y, 0}, {x + .015f, y + .03f, .5f}, darkOak);
  const unsigned rings[] = {0xf4ead2, 0xc8402e, 0xf4ead2, 0xc8402e};
  for (int i = 0; i < 4; i++) {
    // Each ring is .048 smaller and .012 nearer to the viewer than the last, otherwise the big one
    // would hide the rest. The radii are .19, .142, .094 and .046.
    const float r = .19f - .048f * float(i);
    t.ball({x, y + .04f + .012f * float(i), .36f}, {r, .025f, r}, plain(rings[i]));
  }
}

void archery(Town& t, int age) {
  const float high = .46f + .06f * float(age);
  t.house({.3f, 1.5f, 0}, {1.1f, 2.6f, high}, .48f, false);
  if (age > 1) t.tower(.6f, 1.15f, 0, .26f, .9f + .2f * float(age), true);
  for (float x : {1.1f, 1.6f, 2.1f, 2.55f}) target(t, x, .5f);
  t.box({.8f, .3f, 0}, {2.75f, .36f, .55f}, t.age.wall);
  // Pieces of .3 every .42 leave gaps of .12 between them.
  for (float x = 1.35f; x < 2.7f; x += .42f) t.fence({x, 2.3f, 0}, {x + .3f, 2.3f, 0});
  for (float y : {.9f, 1.5f, 2.1f}) t.bush(2.78f, y, 1.2f);
  t.crate(1.3f, 2.55f), t.crate(1.48f, 2.58f, .1f), t.barrel(1.75f, 2.6f);
  t.flag(2.65f, 2.55f, 0, .8f);
}

void smithy(Town& t, int age) {
  const float high = .5f + .06f * float(age);
  t.house({.5f, .5f, 0}, {1.7f, 2.2f, high}, .6f, false);
  t.box({1.75f, .5f, 0}, {2.35f, 1.1f, .95f}, stone(0x857c74));  // the furnace
  t.hip({1.75f, .5f, .95f}, {2.35f, 1.1f, 1.2f}, stone(0x857c74));
  // The chimney starts at 1.05, inside the furnace roof that spans .95 to 1.2, so it seems to grow
  // out of it.
  t.chimney(2.05f, .8f, 1.05f, 1.55f + .1f * float(age));
  t.box({1.9f, 1.1f, .1f}, {2.2f, 1.13f, .36f}, fireLight);
  // The canopy over the anvil has posts at its front only; they end at .55, where the canopy
  // begins.
  for (float x : {1.85f, 2.55f}) t.box({x - .025f, 1.85f, 0}, {x + .025f, 1.9f, .55f}, darkOak);
  t.box({1.7f, 1.25f, .55f}, {2.65f, 2.0f, .6f}, t.age.roof);
  t.box({2.05f, 1.55f, 0}, {2.2f, 1.7f, .12f}, darkOak),
      t.box({1.98f, 1.54f, .12f}, {2.3f, 1.71f, .2f}, iron);  // the anvil
  t.barrel(2.6f, 1.5f), t.crate(1.9f, 2.3f), t.crate(2.08f, 2.32f, .1f);
  for (int i = 0; i < 4; i++)
    t.box({.6f + .14f * float(i), 2.32f, 0}, {.62f + .14f * float(i), 2.36f, .45f}, iron);
  t.box({.55f, 2.3f, .18f}, {1.2f, 2.33f, .22f}, oak);
}

void hospital(Town& t, int age) {
  const float high = .62f + .08f * float(age);
  t.house({.9f, .5f, 0}, {1.8f, 2.4f, high}, .68f, false);
  // The cross wing is lower, .85 of the nave's walls, so the long roof stays the higher one where
  // they meet.
  t.house({.35f, 1.1f, 0}, {2.4f, 1.7f, high * .85f}, .5f, true, false);
  const float tower = 1.2f + .18f * float(age);
  t.box({1.05f, .3f, 0}, {1.65f, .9f, tower}, t.age.wall);
  t.hip({.98f, .23f, tower}, {1.72f, .97f, tower + .85f}, t.age.roof);
  t.windowY(1.35f, .9f, tower - .3f, .18f), t.windowX(1.65f, .6f, tower - .3f, .18f);
  // The upright starts .05 below the tip of the spire, so the cross doesn't float above it. Both
  // this and the red one on the front are made of two crossing boxes.
  t.box({1.33f, .58f, tower + .8f}, {1.37f, .62f, tower + 1.12f}, gold),
      t.box({1.26f, .58f, tower + .96f}, {1.44f, .62f, tower + 1.0f}, gold);
  t.box({1.26f, 2.42f, high + .16f}, {1.44f, 2.46f, high + .22f}, plain(0xd03b30)),
      t.box({1.32f, 2.42f, high + .1f}, {1.38f, 2.46f, high + .28f}, plain(0xd03b30));
  for (float y : {2.0f, 2.3f, 2.6f}) t.bush(2.2f, y, 1, 0x7fae4c), t.bush(2.45f, y, 1, 0xb86f9a);
  t.tree(.45f, 2.2f, 1.1f), t.tree(2.6f, .7f, 1.2f);
}

void market(Town& t, int age) {
  const Paint cloths[] = {stripes(0xd2452f, 0xf5ead0), stripes(0x3f7fc0, 0xf5ead0),
                          stripes(0xe0a030, 0xf5ead0), stripes(0x5f9a3c, 0xf5ead0)};
  if (age > 1) {
    const float high = .45f + .08f * float(age);
    t.house({.35f, .35f, 0}, {2.0f, 1.0f, high}, .5f, true, false, age > 3 ? 2 : 1);
    if (age > 2) t.tower(2.2f, .55f, 0, .22f, 1.2f, true);
  } else {
    // Without a hall the third cloth hangs here; from age 2 it moves to the extra stall in front,
    // so each age shows all four cloths once.
    t.stall({.4f, .35f, 0}, {1.3f, .95f, .42f}, cloths[2]);
  }
  t.stall({.35f, 1.3f, 0}, {1.1f, 1.85f, .4f}, cloths[0]);
  t.stall({1.4f, 1.3f, 0}, {2.15f, 1.85f, .4f}, cloths[1]);
  t.stall({.75f, 2.1f, 0}, {1.5f, 2.65f, .4f}, cloths[3]);
  if (age > 1) t.stall({1.8f, 2.1f, 0}, {2.55f, 2.65f, .4f}, cloths[2]);
  t.cart(2.35f, 1.4f), t.crate(2.45f, 1.0f), t.crate(2.6f, 1.05f, .1f), t.barrel(.4f, 2.3f),
      t.barrel(.5f, 2.45f);
  t.round({1.6f, 1.05f, 0}, .1f, .16f, .16f, stone(0xb9b2a5), plain(0x5c9fc4));
}

void guardHall(Town& t, int age) {  // one roof above the other
  t.box({.5f, .5f, 0}, {2.5f, 2.5f, .14f}, stone(0xaaa294));
  t.box({1.3f, 2.5f, 0}, {1.7f, 2.66f, .08f}, stone(0xc2bbae));
  // Inset and height of the current floor. Both are carried through the loop, which changes them
  // at its end.
  float in = .75f, z = .14f;
  for (int floor = 0; floor < (age > 2 ? 3 : 2); floor++) {
    const float high = floor ? .36f : .56f;
    t.box({in, in, z}, {3 - in, 3 - in, z + high}, t.age.wall);
    for (float x = in + .12f; x < 3 - in; x += .32f) {
      // On the ground floor x goes .87, 1.19, 1.51 and on. Only 1.51 is within .17 of the middle
      // and becomes the door, which is then set at exactly 1.5. The limit is just over half the
      // spacing of .32.
      const bool door = floor == 0 && std::abs(x - 1.5f) < .17f;
      door ? t.doorY(1.5f, 3 - in, z, .15f, .4f) : t.windowY(x, 3 - in, z + high * .35f);
      // The floor is square, so the same x serves as the place along the other wall.
      t.windowX(3 - in, x, z + high * .35f);
    }
    // Raised before the roof is laid, so the roof starts at the top of this floor, .05 lower to
    // close the seam. The next floor then begins .16 up inside it, .26 further in.
    z += high;
    t.hip({in - .24f, in - .24f, z - .05f}, {3 - in + .24f, 3 - in + .24f, z + .42f}, t.age.roof);
    in += .26f, z += .16f;
  }
  // After the loop z already holds the .16 meant for another floor, so the tip of the last roof is
  // at z + .26.
  t.ball({1.5f, 1.5f, z + .28f + (age > 2 ? 0 : .1f)}, {.06f, .06f, .1f}, gold);
  for (float x : {.7f, 2.3f}) t.flag(x, 2.72f, 0, .75f);
}

void runes(Town& t, int age) {
  const Paint slab = age < 3 ? stone(0x9b968e) : stone(0xc9c4bb);
  for (int i = 0; i < 3; i++)
    t.round({1.5f, 1.5f, .1f * float(i)}, .1f, 1.25f - .25f * float(i), 1.22f - .25f * float(i), slab);
  // A glowing disc of .66 with a slab of .6 laid on it .01 higher, so that only a thin bright ring
  // shows.
  t.round({1.5f, 1.5f, .3f}, .02f, .66f, .66f, plain(0x6fd0e8));
  t.round({1.5f, 1.5f, .31f}, .02f, .6f, .6f, slab);
  const Paint crystal{Stuff::glow, age == 1   ? rgb(0x6fdc9a)
                                   : age == 2 ? rgb(0x7fe0f2)
                                   : age == 3 ? rgb(0x86b6ff)
                                              : rgb(0xd79bff)};
  // The crystal widens over the first .7 of this height and narrows to a point over another .5. At
  // age 1 that is .4 to about .85, then up to about 1.17. It starts above the slab and so seems to
  // float.
  const float high = .5f + .14f * float(age);
  t.round({1.5f, 1.5f, .4f}, high * .7f, .07f, .2f, crystal),
      t.round({1.5f, 1.5f, .4f + high * .7f}, high * .5f, .2f, .01f, crystal);
  // Five stones at age 1 up to eight at age 4. The quarter step added to the angle turns the whole
  // circle, so no stone stands exactly on an axis through the middle.
  const int stones = 4 + age;
  for (int i = 0; i < stones; i++) {
    const float angle = 6.2832f * (float(i) + .25f) / float(stones), x = 1.5f + std::cos(angle) * 1.05f,
                y = 1.5f + std::sin(angle) * 1.05f;
    t.box({x - .09f, y - .07f, 0}, {x + .09f, y + .07f, .6f + .1f * float(age)}, slab);
    // The signs go on the two sides that face the viewer, .01 proud of the stone so that they
    // aren't swallowed by it.
    t.box({x - .02f, y + .07f, .3f}, {x + .02f, y + .08f, .5f}, crystal),
        t.box({x + .09f, y - .02f, .3f}, {x + .1f, y + .02f, .5f}, crystal);
  }
}

void harbour(Town& t, int age) {
  t.box({.3f, .3f, 0}, {1.15f, 2.6f, .1f}, planks(0xa77c4e));
  t.house({.4f, .5f, .1f}, {1.05f, 1.3f, .6f}, .42f, false);
  t.crate(.5f, 1.6f, .16f, .1f), t.crate(.72f, 1.64f, .13f, .1f), t.barrel(.5f, 2.0f, .1f),
      t.barrel(.66f, 2.05f, .1f);
  const Paint hull = planks(age < 3 ? 0x8a5a34 : 0x6f4529);
  // From .87 to 1.08. At age 4 the hull reaches 1.35 both ways from 1.5, which still fits the plot
  // of 3.
  const float x = 1.95f, size = .8f + .07f * float(age);  // the ship lies along y
  t.ball({x, 1.5f, .16f}, {.36f * size, 1.25f * size, .3f}, hull);
  t.box({x - .26f * size, 1.5f - .8f * size, .3f}, {x + .26f * size, 1.5f + .75f * size, .42f}, hull,
        planks(0xc59a63));
  t.box({x - .25f * size, 1.5f - 1.0f * size, .34f}, {x + .25f * size, 1.5f - .62f * size, .66f}, hull,
        planks(0xc59a63));
  for (int i = 0; i < (age > 2 ? 2 : 1); i++) {
    // One mast stands in the middle; two stand at 1.95 and 1.2.
    const float y = 1.5f + (age > 2 ? .45f - .75f * float(i) : 0);
    t.round({x, y, .4f}, 1.5f, .035f, .02f, darkOak);
    for (int k = 0; k < 2; k++) {
      // Of the two sails the upper is narrower, .32 against .42 to each side, and wears the colour
      // of the age.
      const float half = .42f - .1f * float(k), z = .72f + .5f * float(k);
      t.box({x - half, y + .04f, z}, {x + half, y + .07f, z + .42f}, k ? t.age.cloth : plain(0xf6edd8));
      t.box({x - half - .03f, y + .03f, z + .42f}, {x + half + .03f, y + .08f, z + .46f}, darkOak);
    }
    t.flag(x, y, 1.8f, .26f);
  }
}

// ---------------------------------------------------------------- the large ones

void townCentre(Town& t, int age) {
  // Drawn for the four ages and also for the skins, which always pass age 4 and differ by their
  // paints alone.
  t.box({.35f, .35f, 0}, {3.65f, 3.65f, .08f}, stone(0xb5ac9d), stone(0xc9c0b0));
  t.box({1.6f, 3.65f, 0}, {2.4f, 3.85f, .05f}, stone(0xc2bbae));
  if (age == 1) {
    t.house({.8f, 1.1f, .08f}, {3.2f, 2.8f, .78f}, 1.05f, true);
    // The second hall crosses the first at a right angle and stands a little higher, so the two
    // roofs don't merge into one.
    t.house({1.55f, 1.0f, .08f}, {2.45f, 3.2f, .85f}, .8f, false);
    for (float x : {.65f, 3.35f})
      t.round({x, 3.3f, 0}, .9f, .09f, .07f, oak), t.ball({x, 3.3f, .98f}, {.13f, .13f, .14f}, t.age.cloth);
    t.flag(2, 1.9f, 1.75f, .8f);
  } else if (age == 2) {
    t.house({.75f, .9f, .08f}, {3.25f, 2.5f, .95f}, .8f, true, false, 2);
    t.house({.85f, 1.6f, .08f}, {1.6f, 3.2f, .85f}, .6f, false),
        t.house({2.4f, 1.6f, .08f}, {3.15f, 3.2f, .85f}, .6f, false);
    t.box({1.65f, 1.7f, 0}, {2.35f, 2.65f, 1.9f}, t.age.wall);
    t.doorY(2, 2.65f, .08f, .16f, .42f), t.banner(2, 2.66f, 1.0f);
    // Two flat discs, the pale one smaller and .02 nearer, so the gold is left as a rim.
    t.ball({2, 2.66f, 1.55f}, {.2f, .03f, .2f}, gold),
        t.ball({2, 2.68f, 1.55f}, {.16f, .03f, .16f}, plain(0xf7efdc));
    t.hip({1.55f, 1.6f, 1.9f}, {2.45f, 2.75f, 2.9f}, t.age.roof);
    t.flag(2, 2.15f, 2.75f, .7f);
  } else {
    // All that makes age 4 higher than age 3 hangs on this: the lower keep ends at 1.1 or 1.4, the
    // upper at 1.85 or 2.33, the corner towers take 1.35 or 1.77.
    const float tall = age == 3 ? 0 : .3f;
    const Vec from{1.0f, 1.0f, .08f}, to{3.0f, 3.0f, 1.1f + tall};
    t.keep(from, to), t.windows(from, to, .65f + tall * .5f);
    t.doorY(2, 3.02f, .08f, .2f, .5f), t.banner(1.5f, 3.03f, 1.0f + tall), t.banner(2.5f, 3.03f, 1.0f + tall);
    // The upper keep starts at the height where the lower one ends; change one and the other has
    // to follow.
    const Vec upper{1.4f, 1.4f, 1.1f + tall}, above{2.6f, 2.6f, 1.85f + 1.6f * tall};
    t.keep(upper, above), t.windows(upper, above, 1.45f + 1.3f * tall);
    t.hip({1.45f, 1.45f, above.z}, {2.55f, 2.55f, above.z + .85f + tall}, t.age.roof);
    t.flag(2, 2, above.z + .8f + tall, .6f);
    for (float x : {.85f, 3.15f})
      for (float y : {.85f, 3.15f}) t.tower(x, y, 0, age == 3 ? .27f : .3f, 1.35f + 1.4f * tall, true);
    // Turrets stand on three corners of the upper keep. The fourth, at 1.4, 1.4, is the one
    // furthest from the viewer, behind the keep.
    if (age == 4)
      for (auto [x, y] : {std::pair{1.4f, 2.6f}, {2.6f, 2.6f}, {2.6f, 1.4f}})
        t.tower(x, y, upper.z, .13f, .85f, true, false);
  }
  for (float x : {.55f, 3.45f}) t.bush(x, 2.2f, 1.5f), t.bush(x, 1.7f, 1.3f);
}

void castle(Town& t, int age) {
  const float wall = .5f + .09f * float(age);
  auto curtain = [&](Vec from, Vec to) { t.keep(from, to); };
  curtain({.45f, .45f, 0}, {3.55f, .75f, wall}), curtain({.45f, .45f, 0}, {.75f, 3.55f, wall});
  const Vec from{1.15f, 1.0f, 0}, to{2.7f, 2.45f, 1.25f + .2f * float(age)};
  // Two rows of windows: one hangs .5 below the top and rises with age, the other stays at .55.
  t.keep(from, to), t.windows(from, to, to.z - .5f), t.windows(from, to, .55f, .6f);
  if (age > 2) t.hip({1.25f, 1.1f, to.z}, {2.6f, 2.35f, to.z + .75f}, t.age.roof);
  if (age > 1) t.tower(1.25f, 1.1f, 0, .27f, to.z + .35f, age > 2);
  t.flag(2.4f, 1.8f, to.z + (age > 2 ? .35f : 0), .9f);
  // The dummies stand in the strip between the keep, which ends at 2.7, and the wall at 3.25.
  for (int i = 0; i < 3; i++) dummy(t, 3.0f, 1.4f + .45f * float(i));
  curtain({3.25f, .45f, 0}, {3.55f, 3.55f, wall});
  // The front wall leaves an opening from 1.5 to 2.5. The gatehouse is .05 wider on each side and
  // so covers both ends.
  curtain({.45f, 3.25f, 0}, {1.5f, 3.55f, wall}), curtain({2.5f, 3.25f, 0}, {3.55f, 3.55f, wall});
  t.keep({1.45f, 3.1f, 0}, {2.55f, 3.65f, wall + .3f});
  t.box({1.72f, 3.65f, 0}, {2.28f, 3.68f, wall * .85f}, plain(0x2c211b)), t.banner(1.58f, 3.69f, wall + .2f),
      t.banner(2.42f, 3.69f, wall + .2f);
  // The corner towers are always .35 higher than the wall, whatever the age.
  for (float x : {.55f, 3.45f})
    for (float y : {.55f, 3.45f}) t.tower(x, y, 0, .27f, wall + .35f, age == 4);
}

void academy(Town& t, int age) {
  t.box({.4f, .4f, 0}, {3.6f, 3.6f, .1f}, stone(0xb5ac9d), stone(0xccc4b4));
  const float high = .6f + .08f * float(age);
  t.house({.7f, .6f, .1f}, {3.3f, 1.4f, high}, .45f, true, false);
  t.house({.6f, 1.0f, .1f}, {1.3f, 3.2f, high}, .45f, false);
  const float middle = 2.25f, r = .68f + .05f * float(age);
  t.round({middle, middle, .1f}, high + .15f, r, r, t.age.strong);
  // Fourteen columns, .4488 being a full turn divided by 14; changing the count means changing the
  // angle too. They end at high + .2, just where the ring above them begins.
  for (int i = 0; i < 14; i++) {
    const float angle = .4488f * float(i);
    t.round({middle + std::cos(angle) * (r + .1f), middle + std::sin(angle) * (r + .1f), .1f}, high + .1f,
            .045f, .04f, plain(0xf0e8d8));
  }
  t.round({middle, middle, high + .2f}, .1f, r + .16f, r + .16f, plain(0xe6dccb));
  if (age == 1) {
    t.round({middle, middle, high + .3f}, .8f, r + .1f, .02f, t.age.roof);
  } else {
    // Takes the colour of the roof but plain stuff, so the dome has no pattern of tiles.
    t.ball({middle, middle, high + .3f}, {r, r, r * .95f}, {Stuff::plain, t.age.roof.color});
    // Starts slightly inside the dome, which ends at high + .3 + .95 * r, so no gap shows at its
    // foot. The gold tip follows .16 higher, on top of this piece.
    t.round({middle, middle, high + .27f + r * .93f}, .16f, .13f, .12f, plain(0xe6dccb));
    t.round({middle, middle, high + .43f + r * .93f}, .24f, .15f, .01f, gold);
  }
  if (age > 2) t.tower(.95f, .95f, 0, .26f, 1.5f + .1f * float(age), true);
  t.doorY(middle, middle + r - .01f, .1f, .12f, .4f);
  t.tree(3.2f, 3.3f, 1), t.bush(1.6f, 3.35f, 1.3f), t.bush(2.7f, 3.4f, 1.2f);
}

void siegeWorkshop(Town& t, int age) {
  const float high = .85f + .06f * float(age);
  // Two walls only, at the far sides; the front rests on posts so that one can look in at the
  // smaller catapult.
  t.box({.5f, .5f, 0}, {2.9f, .65f, high}, t.age.wall), t.box({.5f, .5f, 0}, {.65f, 1.9f, high}, t.age.wall);
  for (float x : {.55f, 1.33f, 2.1f, 2.85f}) t.box({x - .05f, 1.85f, 0}, {x + .05f, 1.95f, high}, darkOak);
  t.gable({.38f, .4f, high}, {3.02f, 2.05f, high + .75f}, true, t.age.roof, t.age.wall);
  if (age > 2) t.chimney(2.5f, .9f, high + .3f, high + 1.1f);
  auto catapult = [&](float x, float y, float size) {
    // Turns measures of the machine into places in the town: sizes are scaled about the corner x,
    // y, and heights count from the ground. Whatever is passed as a size, not a place, has to be
    // multiplied by size as well.
    auto at = [&](float dx, float dy, float dz) { return Vec{x + dx * size, y + dy * size, dz * size}; };
    for (float dx : {0.f, .8f})
      for (float dy : {0.f, .5f}) t.ball(at(dx, dy, .13f), Vec{.14f, .03f, .14f} * size, plain(0x6a4528));
    t.box(at(-.12f, .06f, .12f), at(.95f, .14f, .22f), oak),
        t.box(at(-.12f, .36f, .12f), at(.95f, .44f, .22f), oak);
    for (float dy : {.06f, .36f}) t.box(at(.35f, dy, .2f), at(.45f, dy + .08f, .8f), darkOak);
    t.box(at(.35f, .06f, .74f), at(.45f, .44f, .82f), oak);
    // Nine balls make the slanted arm, from .82, .28 to -.06, 1.04 in x and z. The stone then lies
    // at its upper end.
    for (int i = 0; i < 9; i++)
      t.ball(at(.82f - .11f * float(i), .25f, .28f + .095f * float(i)), Vec{.075f, .045f, .06f} * size, oak);
    t.ball(at(-.1f, .25f, 1.13f), Vec{.14f, .14f, .13f} * size, plain(0x8d8a84));
  };
  // The first stands outside in front, the second, at .8, is small enough for the shed.
  catapult(2.2f, 2.45f, 1.05f), catapult(.9f, 1.1f, .8f);
  if (age > 1) catapult(.8f, 2.7f, .85f);
  t.logs(3.1f, .8f, .5f, 3), t.rock(3.4f, 2.0f, .7f), t.rock(3.5f, 2.2f, .5f);
  for (int i = 0; i < 3; i++)
    t.ball({1.9f + .16f * float(i), 3.4f, .08f}, {.08f, .08f, .08f}, plain(0x8d8a84));
}

void gate(Town& t, int age) {  // the street runs through it along y, the wall along x
  const float wall = .62f + .06f * float(age), high = wall + .45f;
  // The walls run from -.1 to 5.1, past both edges of the plot. So the picture is far wider than
  // its gatehouse, which matters when it is cut for lists.
  t.keep({-.1f, 2.2f, 0}, {1.5f, 2.8f, wall}), t.keep({3.5f, 2.2f, 0}, {5.1f, 2.8f, wall});
  t.keep({1.7f, 1.95f, 0}, {3.3f, 3.05f, high});
  // Frame, dark opening and grille lie in layers, each reaching a little further forward than the
  // last: 3.08, 3.09 and 3.11. Otherwise one would hide the next.
  t.box({2.08f, 3.05f, 0}, {2.92f, 3.08f, high * .62f}, stone(0x8e877d));
  t.box({2.15f, 3.05f, 0}, {2.85f, 3.09f, high * .57f}, plain(0x2a1f19));
  // The bars start at .22 of the height, so the grille hangs half raised with a way through below.
  for (float x = 2.22f; x < 2.85f; x += .13f)
    t.box({x, 3.08f, high * .22f}, {x + .03f, 3.11f, high * .57f}, iron);
  for (float z : {.27f, .42f}) t.box({2.15f, 3.08f, high * z}, {2.85f, 3.105f, high * z + .03f}, iron);
  if (age > 2) t.hip({1.8f, 2.05f, high}, {3.2f, 2.95f, high + .6f}, t.age.roof);
  t.banner(1.9f, 3.1f, high - .12f), t.banner(3.1f, 3.1f, high - .12f);
  for (float x : {1.5f, 3.5f}) t.tower(x, 2.7f, 0, .36f, high + .3f + .08f * float(age), age > 1);
}

// ---------------------------------------------------------------- what is still built

/// The three steps of any building: cleared ground, scaffolds, walls without a roof.
void site(Town& t, int plot, int step) {
  // Everything is given in shares of the plot, so one function serves all five sizes. Only the
  // wall grows more slowly: .38 for a plot of 1, .7 for one of 5.
  const float n = float(plot), from = .16f * n, to = .84f * n, wall = .3f + .08f * n;
  t.box({.06f * n, .06f * n, 0}, {.94f * n, .94f * n, .02f}, {Stuff::earth, rgb(0xb08a5c), rgb(0x9a7449)});
  // Small plots get shorter logs; from a plot of 4 on the limit of 1 holds.
  const float size = std::min(1.f, .55f + .12f * n);
  if (step == 1) {
    for (float x : {.08f * n, .92f * n})
      for (float y : {.08f * n, .92f * n})
        t.box({x - .02f, y - .02f, 0}, {x + .02f, y + .02f, .2f}, plain(0xe8d9b8));
    t.logs(.2f * n, .3f * n, .5f * size, 3);
    // Stones lie three to a layer. A plot of 5 has seven: two full layers and one on top.
    for (int i = 0; i < 2 + plot; i++)
      t.box({.55f * n + .2f * float(i % 3), .5f * n, .12f * float(i / 3)},
            {.55f * n + .2f * float(i % 3) + .17f, .5f * n + .15f, .12f * float(i / 3) + .12f},
            stone(0xcbc6ba));
    if (plot > 1) t.cart(.3f * n, .72f * n);
    return;
  }
  t.box({from, from, 0}, {to, to, .08f}, stone(0x9c9488), {Stuff::earth, rgb(0xa98458), rgb(0x967048)});
  // At step 2 the walls stand at .45 of their height, but the scaffold already has the full one.
  const float high = step == 2 ? wall * .45f : wall, thick = .07f;
  for (auto [x0, y0, x1, y1] : {std::array{from, from, to, from + thick},
                                {from, from, from + thick, to},
                                {to - thick, from, to, to},
                                {from, to - thick, to, to}})
    t.box({x0, y0, 0}, {x1, y1, high}, stone(0xcfc4b0), plain(0xb9ae9b));
  // Rounds to a whole number of gaps so that the last post lands on the corner, and the .6 keeps
  // each gap below .5. A plot of 1 has .68 / .5 + .6 = 1.96, so two gaps of .34.
  const float top = wall + .25f, gap = (to - from) / std::round((to - from) / .5f + .6f);
  // The .01 makes up for rounding when gap is added again and again; without it the last post
  // could be lost.
  for (float at = from; at < to + .01f; at += gap) {
    t.box({at - .02f, to + .1f, 0}, {at + .02f, to + .14f, top}, darkOak);
    t.box({to + .1f, at - .02f, 0}, {to + .14f, at + .02f, top}, darkOak);
    // Beams across the walls tell step 3 from step 2, besides the height of the walls.
    if (step == 3) t.box({at - .025f, from, wall}, {at + .025f, to, wall + .05f}, oak);
  }
  for (float z : {wall * .5f, wall}) {
    t.box({from, to + .04f, z}, {to + .14f, to + .15f, z + .03f}, oak);
    t.box({to + .04f, from, z}, {to + .15f, to + .14f, z + .03f}, oak);
  }
}

// Each row yields two pictures per age, so a new name here renames both sets. The names aren't
// those of the functions: "monk" is built by guardHall, "range" by archery. The plot must match
// the measures used in the builder.
constexpr Kind kinds[] = {{"house", 1, house},     {"tower", 1, watchtower},    {"hall", 1, heroes},
                          {"food", 2, farm},       {"lumber", 2, lumber},       {"stone", 2, quarry},
                          {"wonder", 2, wonder},   {"colossus", 2, colossus},   {"lighthouse", 2, lighthouse},
                          {"gardens", 2, gardens}, {"barrack", 3, barracks},    {"horse", 3, stables},
                          {"range", 3, archery},   {"blacksmith", 3, smithy},   {"abbey", 3, hospital},
                          {"market", 3, market},   {"monk", 3, guardHall},      {"altar", 3, runes},
                          {"boat", 3, harbour},    {"center", 4, townCentre},   {"castle", 4, castle},
                          {"college", 4, academy}, {"siege", 4, siegeWorkshop}, {"door", 5, gate}};

/// What lords can dress their town centre in.
const std::array<Age, 4> skins = {{
    {4, stone(0xf4e3c4), stone(0xe9d3ae), {Stuff::tiles, rgb(0xb8322a)}, plain(0xe0a52e)},
    {4, stone(0xdfeaf2), stone(0xcfdde8), {Stuff::tiles, rgb(0x5fb3cf)}, plain(0xf2f6fa)},
    {4, stone(0xe9ead2), stone(0xd9dcc0), {Stuff::tiles, rgb(0x3f8f6a)}, plain(0xe0b84a)},
    {4, stone(0x8d8896), stone(0x7d7888), {Stuff::tiles, rgb(0x3d3a52)}, plain(0xd2452f)},
}};

// ---------------------------------------------------------------- pictures

/// What can be seen of it, for lists; of a gate the part between its walls.
Drawn cut(const Drawn& whole) {
  // Pixels are kept row by row, and the fourth value is how opaque they are. Fainter ones, up to
  // 128, don't count toward the edges.
  const auto isSeen = [&](int x, int y) { return whole.pixels[size_t(y * whole.width + x)][3] > 128; };
  int left = whole.width, right = 0, top = whole.height, bottom = 0;
  const auto measure = [&](int from, int to) {
    // Starts again from an empty box, since a second call could otherwise not shrink what the
    // first has found. right and bottom end up one past the last pixel seen.
    left = whole.width, right = 0, top = whole.height, bottom = 0;
    for (int y = 0; y < whole.height; y++)
      for (int x = from; x < to; x++)
        if (isSeen(x, y)) {
          left = std::min(left, x), right = std::max(right, x + 1);
          top = std::min(top, y), bottom = std::max(bottom, y + 1);
        }
  };
  measure(0, whole.width);
  // A part wider than five to four is narrowed around its middle. With a height of 80 and a width
  // of 180, most is 100, so 50 stay on each side. It is then measured again, because what made it
  // high may have been cut off.
  if (const int most = (bottom - top) * 5 / 4; right - left > most) {
    const int middle = (left + right) / 2;
    measure(middle - most / 2, middle + most / 2);
  }
  Drawn part{.width = right - left, .height = bottom - top};
  // Copies the kept stretch of each row in order, so the new pixels are again row by row, now with
  // the smaller width.
  for (int y = top; y < bottom; y++) {
    const auto row = whole.pixels.begin() + y * whole.width;
    part.pixels.insert(part.pixels.end(), row + left, row + right);
  }
  return part;
}

// Lists the pictures as jobs; nothing is drawn until a job is run. What a job holds by reference
// therefore has to outlive this function.
std::vector<Job> allJobs() {
  std::vector<Job> jobs;
  const auto add = [&](std::string name, int plot, const Age& age, const std::function<void(Town&)>& build) {
    // Copies the builder and the plot but keeps a reference to the age, so callers must pass one
    // that lasts, like the elements of ages and skins; a temporary would be gone by then.
    jobs.push_back({std::move(name) + ".png", [=, &age] {
                      Town town(age);
                      build(town);
                      const float width = float(plot) * tileWidth, side = width * float(.5 + plot::beside);
                      return town.draw(-side, side, float(plot) * tileHeight + width * float(plot::below),
                                       plot::pixels);
                    }});
  };
  for (const Kind& kind : kinds)
    for (const Age& age : ages) {
      const std::string name = "building_" + std::string(kind.name) + "_" + std::to_string(age.number);
      // Holding kind by reference is fine because it refers to the constant table and not to a
      // variable of the loop.
      add(name, kind.plot, age, [&kind](Town& town) { kind.build(town, town.age.number); });
      jobs.push_back({"sicon_" + name + ".png", [&kind, &age] {
                        const float wide = kind.plot < 5 ? 128 : 240;  // a gate is cut most
                        Town town(age);
                        kind.build(town, age.number);
                        const float width = float(kind.plot) * tileWidth;
                        // Dividing by width takes the plot out of the scale, so a house and a
                        // castle are drawn equally large before they are cut. The range of one
                        // width to each side leaves room for what stands out.
                        return cut(town.draw(-width, width, width, wide / width));
                      }});
    }
  // Fifteen building sites, in the paints of the first age. plot and step are captured by value,
  // as the loop variables are gone when the job runs.
  for (int plot = 1; plot <= 5; plot++)
    for (int step = 1; step <= 3; step++)
      add("bBase" + std::to_string(plot) + "_" + std::to_string(step), plot, ages[0],
          [plot, step](Town& town) { site(town, plot, step); });
  // Numbered from 1 in the file names. Each is the town centre of age 4 on its plot of 4, so a
  // change to that branch changes these too.
  for (size_t i = 0; i < skins.size(); i++)
    add("building_skin_" + std::to_string(i + 1), 4, skins[i], [](Town& town) { townCentre(town, 4); });
  return jobs;
}

}  // namespace

// Needs the folder as its first argument, and what saveAll returns becomes the exit code.
int main(int, char** arguments) { return saveAll(arguments[1], allJobs()); }
