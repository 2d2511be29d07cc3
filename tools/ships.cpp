// Builds the warships: "ships FOLDER" writes how each type looks before a window
// ("zhanjian_tupian_zhanjian_1") and at its berth ("ship_berth_1"), and the sea that they sail.
#include <string>

#include "land.h"
#include "town.h"

namespace {

const Paint tar = plain(0x2b211d), brass = plain(0xf0bf4a);
/// Canvas lets the light through, so that it is bright on either side.
Paint canvas(unsigned hex, float bright = 1.34f) { return {Stuff::plain, rgb(hex) * bright}; }

// A Town whose parts are given in the ship's own directions. They pass through at(), so one
// description serves for every heading. The shape and the heading are fixed from the start, and
// hull, castles, guns and sails read the same curves and thus fit each other.
class Ship : public Town {
 public:
  struct Shape {
    float length, beam, low, bow, stern;  // half of it; the height of its deck in the middle and at both ends
    // widthAt takes the root of it: .5 leaves .71 of the beam at the stern, not half.
    float blunt;                          // how wide it still is at the stern
    // They share the height evenly at each place along the hull, so they widen towards the ends
    // where the deck rises. hull() divides by their number, so there must be at least one.
    std::vector<Paint> strakes;           // from the water up
  };
  // The heading is brought to length 1, or at() would stretch the ship. It should lie level, as
  // the direction across is made from its x and y alone.
  Ship(Vec ahead, const Shape& shape) : Town(ages[2]), shape_(shape), ahead_(unit(ahead)) {}

  /// Ahead, towards whoever looks, up.
  Vec at(float a, float b, float u) const {
    // Across is the heading turned by a quarter: for {1, 0, 0} it is {0, 1, 0}. Without an offset
    // of its own the result is a sum of three directions, so at() also serves for distances to add
    // to a point.
    return ahead_ * a + Vec{-ahead_.y, ahead_.x, 0} * b + Vec{0, 0, u};
  }
  /// Half the width at the water, at that part of the length from -1 (stern) to 1.
  float widthAt(float t) const {
    // The bow ends in a point, the stern stays blunt. Halfway to the bow .5 to the power of 2.4 is
    // .19, and the root of .81 leaves .9 of the beam. max keeps the root from a negative number
    // when t goes beyond the ends.
    const float narrow = t > 0 ? std::pow(t, 2.4f) : (1 - shape_.blunt) * std::pow(-t, 3.f);
    return shape_.beam * std::sqrt(std::max(0.f, 1 - narrow));
  }
  // The rises at bow and stern are added to the middle's height: .52 with .3 and .12 gives .82 at
  // the bow and .64 at the stern.
  float deckAt(float t) const {
    return shape_.low + (t > 0 ? shape_.bow : shape_.stern) * std::pow(std::abs(t), 2.2f);
  }

  void hull() {
    constexpr int stations = 26;
    const int rows = int(shape_.strakes.size());
    // A point of the outer wall: row 0 lies at the water, row `rows` at the rim, and b chooses the
    // side. At the water the hull has .74 of its width. The rim reaches 16% further at the bow and
    // 5% at the stern, which other parts have to follow to stay on the hull.
    const auto side = [&](float t, float row, float b) {
      const float up = row / float(rows);
      // It leans out, and the bow rakes forward.
      return at(t * shape_.length * (t > 0 ? 1 + .16f * up : 1 + .05f * up),
                b * widthAt(t) * (.74f + .26f * std::sqrt(up)), deckAt(t) * up);
    };
    // Each station adds a piece of both walls and one of the deck between them. The bow needs no
    // end wall, since the width there is 0.
    for (int i = 0; i < stations; i++) {
      const float t = -1 + 2 * float(i) / stations, u = t + 2.f / stations;
      for (float b : {-1.f, 1.f})
        for (int row = 0; row < rows; row++)
          panel({side(t, float(row), b), side(u, float(row), b), side(u, float(row + 1), b),
                 side(t, float(row + 1), b)},
                .022f, shape_.strakes[size_t(row)]);
      // The deck lies .12 under the rim, so that the walls stand up around it. It is a factor
      // because the rim's height is deckAt(t): for .52 it comes to .77.
      const float below = 1 - .12f / deckAt(t);
      const auto deck = [&](float t, float b) {
        const Vec p = side(t, float(rows), b);
        return Vec{p.x, p.y, p.z * below};
      };
      panel({deck(t, -1), deck(u, -1), deck(u, 1), deck(t, 1)}, .02f, plain(i % 2 ? 0xc79a62 : 0xbd9059));
    }
    for (int row = 0; row < rows; row++)  // the flat stern
      panel({side(-1, float(row), -1), side(-1, float(row), 1), side(-1, float(row + 1), 1),
             side(-1, float(row + 1), -1)},
            .022f, shape_.strakes[size_t(row)]);
  }
  // A row of balls, as a round part can only stand upright and this one may lean. thick is their
  // radius and must not be 0.
  void spar(Vec from, Vec to, float thick, const Paint& paint) {
    // Neighbours are less than .63 of a radius apart, so they melt into a bar. A length of 1 with
    // a radius of .05 gives 34 steps and 35 balls.
    const int balls = 2 + int(1.6f * std::sqrt(dot(to - from, to - from)) / thick);
    for (int i = 0; i <= balls; i++)
      ball(mix(from, to, float(i) / float(balls)), {thick, thick, thick}, paint);
  }
  // Starts at the water's height, inside the hull, so `high` is counted from the water and not
  // from the deck.
  void mast(float a, float high) {
    round(at(a, 0, 0), high, .055f, .035f, plain(0x8a5f3a));
    round(at(a, 0, high * .62f), .06f, .1f, .1f, tar);
  }
  void pennant(float a, float u, const Paint& cloth, float size = 1) {
    for (int i = 0; i < 5; i++) {
      // One end of a stripe across the cloth, k steps behind the mast. Half the cloth's height
      // shrinks from .15 to .02 over five steps, while it sinks a little and sways to the side.
      const auto edge = [&](int k, float side) {
        const float out = .17f * float(k) * size;
        return at(a - out, .06f * std::sin(1.5f * float(k)),
                  u + side * size * (.15f - .026f * float(k)) - .02f * float(k));
      };
      panel({edge(i, 1), edge(i + 1, 1), edge(i + 1, -1), edge(i, -1)}, .01f, cloth);
    }
  }
  /// Yards are braced, so that their sails are seen well: so far before the mast, along the yard, up.
  Vec onYard(float mast, float before, float along, float up) const {
    // Sine and cosine of 30 degrees: the whole yard is turned by that much around its mast, and
    // `before` is measured at a right angle to it.
    constexpr float turned = .5f, rest = .866f;
    return at(mast + before * rest - along * turned, before * turned + along * rest, up);
  }
  /// Between two yards, filled by the wind. `mark`: stripes or a sign on it.
  void squareSail(float a, float low, float high, float below, float above, const Paint& cloth,
                  const Paint& mark, int marks) {
    constexpr int columns = 12, rows = 10;
    // x goes from -1 to 1 along the yard, y from 0 at the foot to 1 at the head. The foot is
    // raised by up to .1 in the middle, so its edge forms an arch.
    const auto point = [&](int i, int j) {
      const float x = 2 * float(i) / columns - 1, y = float(j) / rows;
      // Flat at the side edges, fullest a little above half the height. The sine does not start at
      // 0, so head and foot also stand out somewhat in the middle.
      const float belly = (1 - x * x) * std::sin(3.1416f * std::clamp(.12f + .8f * (1 - y), 0.f, 1.f));
      return onYard(a, .1f + .42f * (high - low) * belly,
                    x * (below + (above - below) * y) * (1 - .06f * std::sin(3.1416f * y)),
                    low + (high - low) * y + (j == 0 ? .1f * (1 - x * x) : 0));
    };
    for (int i = 0; i < columns; i++)
      for (int j = 0; j < rows; j++) {
        // Rows 1, 5 and 9 of the ten: three stripes.
        const bool stripe = marks == 1 && j % 4 == 1;
        // A cross: columns 5 and 6 in rows 2 to 8, and rows 5 and 6 in columns 3 to 8.
        const bool sign = marks == 2 && ((std::abs(i - 5.5f) < 1 && j > 1 && j < 9) ||
                                         (std::abs(j - 5.5f) < 1 && i > 2 && i < 9));
        panel({point(i, j), point(i + 1, j), point(i + 1, j + 1), point(i, j + 1)}, .026f,
              stripe || sign ? mark : cloth);
      }
    // The upper yard is there for every sail, the lower one is left out under a striped sail. Each
    // reaches .08 past the cloth at both ends.
    for (auto [u, half] : {std::pair{high, above}, {low, below}})
      if (u == high || marks != 1)
        spar(onYard(a, .08f, -half - .08f, u), onYard(a, .08f, half + .08f, u), .032f, plain(0x6a4a30));
  }
  /// In the plane of the keel, with these three corners (ahead, up).
  void foreSail(Vec low, Vec tip, Vec back, const Paint& cloth, const Paint& mark) {
    constexpr int parts = 10;
    // All rows meet in the last corner, so the panels there shrink to triangles. The y of the
    // three corners is not read; the belly alone moves the cloth out of the plane.
    const auto point = [&](int i, int j) {  // i from the first edge to the last corner, j along it
      const float x = float(i) / parts, y = float(j) / parts;
      const Vec edge = mix(low, tip, y), p = mix(edge, back, x);
      const float belly = std::sin(3.1416f * x) * (1 - std::abs(2 * y - 1) * .5f);
      return at(p.x, .26f * belly + .04f, p.z);
    };
    for (int i = 0; i < parts; i++)
      for (int j = 0; j < parts; j++)
        panel({point(i, j), point(i + 1, j), point(i + 1, j + 1), point(i, j + 1)}, .024f,
              j == 4 ? mark : cloth);
  }
  // from and to are parts of the half length, like t in widthAt. count has to be 2 or more, since
  // the distance is divided by count - 1. The guns stand on the side towards whoever looks.
  void guns(float from, float to, int count, float up) {
    for (int i = 0; i < count; i++) {
      const float t = from + (to - from) * float(i) / float(count - 1);
      const float out = widthAt(t) * .97f, a = t * shape_.length;
      // A brass frame and a smaller dark port; the port is set further out, or the frame would
      // cover it.
      for (auto [size, more, paint] : {std::tuple{.085f, .005f, brass}, {.058f, .02f, tar}})
        panel({at(a - size, out + more, up - size), at(a + size, out + more, up - size),
               at(a + size, out + more, up + size), at(a - size, out + more, up + size)},
              .02f, paint);
      spar(at(a, out, up), at(a, out + .13f, up), .036f, iron);
    }
  }
  // The post begins .45 below u and is .5 high, so u is near its top and not its foot.
  void lantern(float a, float u) {
    round(at(a, 0, u - .45f), .5f, .03f, .02f, tar), ball(at(a, 0, u + .06f), {.075f, .075f, .1f}, light),
        round(at(a, 0, u + .13f), .09f, .08f, .01f, brass);
  }
  /// A house on deck, from wall to wall.
  void castle(float from, float to, float high, const Paint& wall, const Paint& trim) {
    // from and to are parts of the half length; five pieces let the walls follow the curve of the
    // hull.
    constexpr int parts = 5;
    for (int i = 0; i < parts; i++) {
      const float t = from + (to - from) * float(i) / parts, u = from + (to - from) * float(i + 1) / parts;
      // Standing on .9 of the deck's height and within .93 of the width, the walls stay inside the
      // rim. 1.12 and 1.05 follow the rake of the bow and stern, and the end walls below use the
      // same factors so that the corners close.
      const auto p = [&](float t, float b, float up) {
        return at(t * shape_.length * (t > 0 ? 1.12f : 1.05f), b * widthAt(t) * .93f, deckAt(t) * .9f + up);
      };
      for (float b : {-1.f, 1.f}) {
        panel({p(t, b, 0), p(u, b, 0), p(u, b, high), p(t, b, high)}, .02f, wall);
        panel({p(t, b, high), p(u, b, high), p(u, b, high + .07f), p(t, b, high + .07f)}, .034f, trim);
      }
      panel({p(t, -1, high), p(u, -1, high), p(u, 1, high), p(t, 1, high)}, .02f, plain(0xc79a62));
      // The second and fourth pieces get a window, on the near side. It is moved out by .022, a
      // little more than the wall's .02, so that it lies before the wall.
      if (i % 2) {
        const Vec w = p((t + u) / 2, 1, high * .5f), along = ahead_ * .07f, up{0, 0, .085f},
                  out = (at(0, 1, 0)) * .022f;
        panel({w - along - up + out, w + along - up + out, w + along + up + out, w - along + up + out}, .012f,
              light);
      }
    }
    for (float end : {from, to}) {
      const float a = end * shape_.length * (end > 0 ? 1.12f : 1.05f), b = widthAt(end) * .93f,
                  u = deckAt(end) * .9f;
      panel({at(a, -b, u), at(a, b, u), at(a, b, u + high), at(a, -b, u + high)}, .02f, wall);
    }
  }

  const Shape& shape() const { return shape_; }
  Vec ahead() const { return ahead_; }

 private:
  // A copy, as build() makes its shapes in an array that is gone when the ship is returned.
  Shape shape_;
  Vec ahead_;
};

const Paint white = canvas(0xf4ecd8), pale = canvas(0xe6d9bd);

// The lower spar carries the foot of the mainsail: its end is at -1.75 and 1.02 high, and the
// sail's last corner just above at 1.12. The sail before the mast ends in the same way near the
// tip of the spar at the bow.
void sloop(Ship& s) {
  const Paint blue = canvas(0x2f74c4, 1.2f);
  s.hull();
  s.castle(-.62f, -.2f, .24f, plain(0xa5713f), plain(0xe8dcc0));
  s.mast(.25f, 3.7f), s.pennant(.25f, 3.62f, blue, 1.1f);
  s.spar(s.at(2.0f, 0, .72f), s.at(2.9f, 0, 1.02f), .04f, plain(0x6a4a30));
  s.spar(s.at(.2f, 0, .92f), s.at(-1.75f, .04f, 1.02f), .038f, plain(0x6a4a30));
  s.foreSail({.16f, 0, 1.0f}, {.16f, 0, 3.45f}, {-1.75f, 0, 1.12f}, white, blue);
  s.foreSail({.42f, 0, 1.15f}, {.34f, 0, 3.3f}, {2.8f, 0, 1.1f}, pale, pale);
}
void galley(Ship& s) {
  const Paint red = canvas(0xc8372c, 1.15f);
  s.hull();
  // Nine oars from -.66 to .58 of the half length, on the near side. Each leaves the hull at .62
  // of the deck's height and ends .85 further out, just above the water and somewhat towards the
  // stern.
  for (int i = 0; i < 9; i++) {
    const float t = -.66f + .155f * float(i), a = t * s.shape().length, out = s.widthAt(t);
    s.spar(s.at(a, out * .9f, s.deckAt(t) * .62f), s.at(a - .3f, out + .85f, .02f), .026f, plain(0xc49a66));
    // Shields hang .12 ahead of each oar, high on the wall. The knob is moved outwards by at(),
    // used here for a distance.
    const Vec middle = s.at(a + .12f, out * .99f, s.deckAt(t) * .93f);
    s.ball(middle, {.15f, .06f, .15f}, plain(i % 2 ? 0xc8372c : 0xe4d7b8)),
        s.ball(middle + s.at(0, .055f, 0), {.045f, .03f, .045f}, brass);
  }
  s.mast(.1f, 3.3f), s.pennant(.1f, 3.28f, red, 1.1f);
  s.squareSail(.1f, 1.15f, 3.0f, 1.12f, 1.3f, white, red, 1);
  s.spar(s.at(2.75f, 0, .12f), s.at(3.35f, 0, .05f), .08f, brass);
  // Seventeen balls each, thinner towards the end. The last one of the neck lies near 3.13 ahead
  // and 1.91 up, where the head below is put on; changing the curve means moving the head and its
  // eye too.
  for (float k = 0; k < 1; k += .06f)  // a neck and a head at the bow, a tail at the stern
    s.ball(s.at(2.95f + .3f * std::sin(2.6f * k), 0, 1.0f + .95f * k), {.1f - .03f * k, .1f - .03f * k, .1f},
           plain(0x9c2f26)),
        s.ball(s.at(-2.6f - .3f * std::sin(2.4f * k), 0, .95f + .8f * k),
               {.08f - .04f * k, .08f - .04f * k, .08f}, plain(0x9c2f26));
  s.ball(s.at(3.16f, 0, 1.98f), {.16f, .1f, .1f}, plain(0xb23a2e)),
      s.ball(s.at(3.1f, .09f, 2.02f), {.03f, .03f, .03f}, light);
}
// Both large types. The ship of war gets a second castle, another row of guns, a taller rig and a
// third sail on each mast.
void galleon(Ship& s, bool ofWar) {
  const Paint colour = ofWar ? canvas(0x7a3fb0, 1.2f) : canvas(0x3f9a3a, 1.15f);
  const Paint wall = ofWar ? plain(0x4a4560) : plain(0x9a6a3c), trim = ofWar ? brass : plain(0x3f8a3a);
  s.hull();
  s.castle(-1, -.5f, .5f, wall, brass);
  // Stands on the same deck as the castle before it, not on its roof; being higher and shorter, it
  // shows as a step at the stern.
  if (ofWar) s.castle(-1, -.72f, .92f, wall, brass);
  s.castle(.56f, .86f, .3f, wall, trim);
  // .4 above the roof of the highest castle, which is .92 or .5. As the lantern's post begins .45
  // below its height, it stands .05 deep in that roof.
  s.lantern(-s.shape().length * 1.0f, s.deckAt(-1) * .9f + (ofWar ? 1.32f : .9f));
  s.guns(-.62f, .62f, ofWar ? 8 : 6, s.shape().low * (ofWar ? .4f : .55f));
  // One gun fewer and a shorter row than below, so these ports fall between the lower ones towards
  // the middle.
  if (ofWar) s.guns(-.56f, .56f, 7, s.shape().low * .76f);
  const float bow = s.shape().length * 1.12f;
  s.spar(s.at(bow, 0, s.deckAt(1) * .95f), s.at(bow + 1.15f, 0, s.deckAt(1) + .5f), .05f, plain(0x6a4a30));
  const float more = ofWar ? 1.12f : 1;
  for (auto [a, high, size] : {std::tuple{-1.65f, 3.3f, .74f}, {0.f, 4.3f, 1.f}, {1.6f, 3.7f, .86f}}) {
    const float base = s.shape().low + .55f, top = high * more;
    s.mast(a * more, top + .35f), s.pennant(a * more, top + .36f, colour, .9f);
    // Where the sails divide. The middle mast of the merchant, with a deck at .85, has base 1.4
    // and top 4.3, so the split is at 3.02 and the second sail goes up to the top. In war the
    // second ends at .76 of the way and leaves room for the third.
    const float split = base + (top - base) * (ofWar ? .44f : .56f),
                upper = base + (top - base) * (ofWar ? .76f : 1);
    // The sign belongs to the middle mast, the one whose place is exactly 0.
    s.squareSail(a * more, base, split - .05f, 1.22f * size, 1.1f * size, white, colour, a == 0 ? 2 : 0);
    s.squareSail(a * more, split + .06f, upper - .04f, 1.0f * size, .82f * size, pale, colour, 0);
    if (ofWar) s.squareSail(a * more, upper + .06f, top, .74f * size, .56f * size, white, colour, 0);
  }
  s.foreSail({bow - .3f, 0, s.deckAt(1) + .45f}, {1.75f * more, 0, 3.2f * more},
             {bow + 1.1f, 0, s.deckAt(1) + .55f}, pale, pale);
}

// type goes from 1 to 4 and picks both the shape and the rig, so the two lists must keep the same
// order.
Ship build(int type, Vec ahead) {
  const Paint oakLight = plain(0xb98250), oakDark = plain(0x8a5a34), green = plain(0x3f8a3a),
              violet = plain(0x7b4ba8), night = plain(0x45415a), nightLight = plain(0x565270),
              shine = plain(0xe8dcc0);
  const Ship::Shape shapes[] = {
      {2.1f, .78f, .52f, .3f, .12f, .5f, {oakDark, oakLight, plain(0x2f74c4), shine}},
      {2.75f, .7f, .55f, .45f, .35f, .2f, {oakDark, oakLight, oakDark, plain(0xc8372c)}},
      {2.7f, .95f, .85f, .35f, .55f, .62f, {oakDark, oakLight, oakDark, oakLight, green, brass}},
      {3.05f, 1.08f, 1.1f, .35f, .6f, .68f, {night, nightLight, violet, night, nightLight, brass}}};
  Ship ship(ahead, shapes[type - 1]);
  type == 1 ? sloop(ship) : type == 2 ? galley(ship) : galleon(ship, type == 4);
  return ship;
}

/// White water along the hull and behind it, beneath the ship and its shadow.
void foam(Drawn& drawn, const Ship& ship, float scale) {
  // Works on a picture that holds the ship and its shadow and nothing else, and `scale` is its
  // pixels per unit of the ground.
  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++) {
      auto& pixel = drawn.pixels[size_t(y) * drawn.width + x];
      // Nearly opaque pixels are the ship and stay as they are. Fainter ones are shadow, or empty,
      // and get foam beneath them.
      if (pixel[3] > 235) continue;
      const Vec p = onGround(drawn.left + (float(x) + .5f) / scale, drawn.top + (float(y) + .5f) / scale),
                h = ship.ahead();
      // a is the place along the keel in half lengths, with the bow at 1; b is the distance from
      // the keel's line to either side.
      const float a = dot(p, h) / ship.shape().length, b = std::abs(p.y * h.x - p.x * h.y);
      const float rough = noise(p.x * 5, p.y * 5, 3) * .6f + noise(p.x * 13, p.y * 13, 4) * .4f;
      float white = 0;
      // .74 is what hull() leaves of the width at the water, so the foam begins at the wall and is
      // gone about a third of a unit further out.
      if (a > -1.02f && a < 1.12f)
        white = step(.34f, .02f, b - ship.widthAt(std::clamp(a, -1.f, 1.f)) * .74f + .28f * rough);
      // Two arms that part behind the ship: half a beam from the middle at the stern, about .8 of
      // it at -1.7, where they have faded.
      if (a <= -.98f && a > -1.7f)  // the wake
        white = step(.5f, .1f, std::abs(b - (.5f - .45f * (a + 1)) * ship.shape().beam) + .4f * rough) *
                step(-1.7f, -1.05f, a);
      // It ends softly where the picture does.
      white *= .85f * step(0, 46, float(std::min({x, y, drawn.width - 1 - x, drawn.height - 1 - y})));
      // The shadow lies over the foam. A shadow of .4 and foam of .5 cover .7 together, and the
      // colour is then .57 shadow. Where neither is present the division below would be 0 by 0, so
      // those pixels are skipped.
      const float dark = float(pixel[3]) / 255, all = dark + white * (1 - dark);
      if (all <= 0) continue;
      const Vec colour = mix(rgb(0xf4fbfc), Vec{.1f, .22f, .36f}, dark / all);
      pixel = {byte(colour.x), byte(colour.y), byte(colour.z), byte(all)};
    }
}

// size is points per tileWidth. The ship's origin lies in the middle of the width and 27% of the
// height above the lower edge, for 366 points about 99.
Drawn portrait(int type, Vec ahead, int width, int height, float size) {
  const Ship ship = build(type, ahead);
  const float scale = size / tileWidth, half = float(width) / 2 / scale, fine = scale * land::pixels;
  Drawn drawn = ship.draw(-half, half, float(height) * .27f / scale, fine);
  // Before stamping, since foam() needs the left and top of the ship's own picture to find the
  // water under a pixel.
  foam(drawn, ship, fine);
  Drawn whole{.width = int(float(width) * land::pixels), .height = int(float(height) * land::pixels)};
  whole.pixels.resize(size_t(whole.width) * whole.height);
  stamp(whole, drawn, 0, whole.height - drawn.height);
  return whole;
}

/// From above, as the land is seen: long swells with foam on their crests, deep water at the edges.
Drawn sea() {
  // Counted in pixels, without land::pixels.
  Drawn drawn{.width = 1280, .height = 800};
  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++) {
      // slant tilts the swells, since a row of equal height now falls by one for every five
      // across. bend shifts the noise by up to 34 pixels, so that they do not run straight.
      const float u = float(x) + .5f, v = float(y) + .5f, slant = v + .2f * u,
                  bend = 34 * noise(u / 190, v / 90, 5);
      const float swell = noise((u + bend) / 230, (slant + bend) / 42, 1),
                  chop = noise(u / 60, slant / 15, 2), wave = .66f * swell + .34f * chop;
      Vec colour = mix(rgb(0x2a7bb0), rgb(0x43a0c4), step(.2f, .8f, wave));
      // Brightest within 80 pixels of (360, 170) and gone at 950, where distances down count one
      // and a half times.
      const float lit = step(950, 80, std::hypot(u - 360, (v - 170) * 1.5f));
      colour = mix(colour, rgb(0x7fcfdb), .42f * lit * step(.3f, .8f, wave));
      // Crests: thin lines that come and go.
      const float line = std::abs(noise((u + bend) / 74, (slant + 2 * bend) / 19, 7) - .5f),
                  here = step(.45f, .8f, noise(u / 120, slant / 50, 8));
      // The noise crosses .5 along winding lines, and points within .05 of it are painted. The
      // second noise breaks these lines into pieces.
      colour = mix(colour, rgb(0xeaf8f8), .6f * here * step(.05f, .012f, line));
      colour = colour * (1 - .36f * step(.62f, 1.2f, std::hypot((u - 640) / 720, (v - 380) / 470)));
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), 255});
    }
  return drawn;
}

/// A fleet, beside the description of an event as in scenes.cpp.
Drawn fleet() {
  const Drawn water = sea();
  Drawn strip{.width = 840, .height = 156};
  // Cuts rows 90 to 245 and the first 840 columns out of the sea, so the strip has to stay smaller
  // than that picture.
  for (int y = 0; y < strip.height; y++)
    for (int x = 0; x < strip.width; x++)
      strip.pixels.push_back(water.pixels[size_t(y + 90) * water.width + x]);
  // left and top are pixels of the strip; the negative tops put the upper part of each portrait
  // above its edge.
  for (auto [type, left, top] : {std::tuple{1, 190, -50}, {2, 330, -32}, {3, 470, -58}}) {
    const Drawn ship = portrait(type, {1, -.3f, 0}, 170, 150, 28);
    stamp(strip, ship, left, top);
  }
  // The same fade as in strip() there, from 16 to 78% of the width, laid over sea and ships alike.
  for (int i = 0; auto& pixel : strip.pixels)
    pixel[3] = uint8_t(255 * step(.16f, .78f, float(i++ % strip.width) / float(strip.width)));
  return strip;
}

/// A square picture of so many points; `at` gets places from -1 to 1, up and to the right, and says how much
/// is there.
template <typename F>
Drawn effect(int size, F at) {
  const int pixels = int(float(size) * land::pixels);
  Drawn drawn{.width = pixels, .height = pixels};
  for (int y = 0; y < pixels; y++)
    for (int x = 0; x < pixels; x++) {
      // The middle of each pixel: four columns would fall at -.75, -.25, .25 and .75. y is turned
      // over, as rows count downwards.
      const auto [colour, cover] =
          at((2 * float(x) + 1) / float(pixels) - 1, 1 - (2 * float(y) + 1) / float(pixels));
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), byte(cover)});
    }
  return drawn;
}

/// Water that a shell throws up from the middle of a ring of foam.
std::pair<Vec, float> splash(float x, float y) {
  // The shell strikes at y -.62, and everything is measured from there. atan2 gets x first, so the
  // angle grows to both sides from the upright.
  const float up = y + .62f, far = std::hypot(x, up), aside = std::atan2(x, up);  // 0 is straight up
  // The added 40, 30 and 60 keep the noise's coordinates above 0 over the whole picture.
  const float streaks = noise(aside * 9 + 40, far * 2.2f, 1),
              drops = noise(x * 9 + y * 6 + 30, y * 9 - x * 6 + 30, 2);
  // How far the water reaches in this direction: most straight up, less towards the sides, with a
  // noise of the angle that makes single jets.
  const float high = (1.5f - .62f * std::abs(aside)) * (.62f + .6f * noise(aside * 5 + 60, 1, 3));
  // A product, so each condition can end the water alone: the reach of its jet, the gaps between
  // streaks, the widest angle and the surface below.
  float water = step(1, .55f, far / high + .5f * (drops - .5f)) *
                step(.25f, .6f, streaks + .5f * (1 - far / high)) * step(1.25f, .9f, std::abs(aside)) *
                step(-.06f, .05f, up);
  // Height is divided by .36, which turns a circle into a flat ring around the foot, with its
  // crest at .5.
  const float ring = std::hypot(x, up / .36f);
  const float foam = step(.42f, .1f, std::abs(ring - .5f) + .4f * (noise(x * 7 + 9, up * 16 + 9, 4) - .3f));
  return {mix(rgb(0xa8dbea), rgb(0xffffff), std::max(.9f * foam, .35f + .65f * far / high)),
          std::max(water, .85f * foam)};
}

/// Fire in its own smoke.
std::pair<Vec, float> blast(float x, float y) {
  // The second noise is taken along turned axes, so that the two grids do not line up and show.
  const float rough =
      .6f * noise(x * 3 + 20, y * 3 + 20, 5) + .4f * noise(x * 6 + y * 5 + 20, y * 6 - x * 5 + 20, 6);
  const float out = std::hypot(x, y) + .75f * (rough - .5f);
  // From the middle outwards: pale, yellow, orange, smoke. Each mix covers the one before it from
  // its own distance on, so their order matters.
  Vec colour = mix(rgb(0xfff6cf), rgb(0xffc23c), step(.1f, .32f, out));
  colour = mix(colour, rgb(0xf0701c), step(.3f, .5f, out));
  colour = mix(colour, rgb(0x6a3a2c), step(.48f, .66f, out));
  return {colour, step(.84f, .6f, out)};
}

std::vector<Job> allJobs() {
  std::vector<Job> jobs{{"ship_sea.png", sea},
                        {"event_sea@1.5x.png", fleet},
                        {"ship_splash@1.5x.png", [] { return effect(150, splash); }},
                        {"ship_blast@1.5x.png", [] { return effect(150, blast); }}};
  for (int type = 1; type <= 4; type++) {
    // Longer ships get fewer points per tile: 84 for a half length of 2.1 but 55 for 3.05, so all
    // four fill their pictures about equally.
    constexpr float sizes[] = {84, 72, 63, 55};
    const std::string number = std::to_string(type);
    // [=] copies type, which the function still needs after the loop has moved on.
    jobs.push_back(
        {"zhanjian_tupian_zhanjian_" + number + "@1.5x.png", [=] {
           return portrait(type, {1, type == 1 ? -.42f : -.25f, 0}, 400, 366, sizes[type - 1] * 1.3f);
         }});
    jobs.push_back({"ship_berth_" + number + "@1.5x.png", [=] {
                      return portrait(type, {1, 0, 0}, 406, 406, sizes[type - 1] * 1.2f);
                    }});
  }
  return jobs;
}

}  // namespace

int main(int, char** arguments) { return saveAll(arguments[1], allJobs()); }
