// Makes who is met on the world map: "figures FOLDER" writes the riders of marches ("rider_lord_1_3": towards
// the player, third step) and the monsters ("boss_bing_4"). They stand a fifth above the lower edge, in its
// middle.
#include <string>

#include "land.h"
#include "town.h"

namespace {

/// Put together from balls, so that it can look in any direction.
class Figure : public Town {
 public:
  // The direction is brought to length 1, so (1, 1) becomes about (.71, .71) and `at` measures the
  // same distances whichever way somebody looks. A direction of (0, 0) has no length and can't be
  // used.
  explicit Figure(float x = 1, float y = 1) : Town(ages[1]), ahead_(unit({x, y, 0})) {}

  /// Ahead, to its left, up.
  Vec at(float ahead, float left, float up) const {
    // Left is the direction after a quarter turn on the ground: looking along (1, 0), it is (0,
    // -1). `off` comes last and in the axes of the ground, so it moves a figure without turning
    // along with it.
    return ahead_ * ahead + Vec{ahead_.y, -ahead_.x, 0} * left + Vec{0, 0, up} + off;
  }
  // A row of balls, growing evenly from `thick` to `thin`; a `thin` of 0 keeps one thickness, and
  // it may also be the larger one, as in the giant's club. `thick` divides, so it must not be 0.
  void limb(Vec from, Vec to, float thick, const Paint& paint, float thin = 0) {
    // Balls lie less than half of `thick` apart, so that they melt into one shape. A length of .72
    // at .2 gives 2 + int(7.92) = 9 steps, hence 10 balls, as both ends get one. Only `thick`
    // counts here, not `thin`.
    const int balls = 2 + int(2.2f * std::sqrt(dot(to - from, to - from)) / thick);
    for (int i = 0; i <= balls; i++) {
      const float k = float(i) / float(balls), r = thin > 0 ? thick + (thin - thick) * k : thick;
      ball(mix(from, to, k), {r, r, r}, paint);
    }
  }
  // Moves whatever is placed through `at` from then on; points handed directly to `ball`, `box` or
  // `limb` don't feel it. It stays set until somebody changes it.
  Vec off{};

 private:
  Vec ahead_;
};

// Shared by several figures below; the clothes and furs, which differ from one to the next, come
// in as arguments.
const Paint skin = plain(0xe3b089), steel = plain(0xb7c0ca), leather = plain(0x7a5233),
            bone = plain(0xefe6d0);

/// Where somebody looks, by the number in his pictures' names, which begins with 1.
constexpr Vec ways[] = {{1, 1, 0}, {0, 1, 0}, {-1, 1, 0}, {-1, 0, 0}, {-1, -1, 0}};

// ---------------------------------------------------------------- riders

/// `phase`: of its step, in radians; `gait`: from 0, where it stands.
void steed(Figure& f, float phase, const Paint& horse, float gait = 1) {
  // The back goes up and down twice in one round of the legs. With a `gait` of 0 this, the swing
  // and the lift all vanish, and the horse stands square.
  const float bob = .03f * gait * std::cos(phase * 2);
  const Paint dark = plain(0x3a281d);
  // Trunk, neck and the tops of the legs bob; knees and hooves below use `f.at` directly, so that
  // the hooves don't leave the ground with the back.
  const auto at = [&](float a, float l, float u) { return f.at(a, l, u + bob); };
  // Legs 0 and 1 are the front ones, 2 and 3 the hind ones; odd numbers are on the left.
  for (int leg = 0; leg < 4; leg++) {
    const float front = leg < 2 ? .34f : -.36f, side = leg % 2 ? .11f : -.11f;
    // Hind legs run 2.6 radians apart from the front ones and left legs .6 from the right, so no
    // two move alike. The lift uses the cosine, about where the sine rises: a hoof is in the air
    // while it goes ahead and on the ground while it goes back. At phase 0 the right front leg has
    // swing 0 and lift .2, the right hind one swing .13 and lift 0.
    const float swing = .26f * gait * std::sin(phase + (leg < 2 ? 0 : 2.6f) + (leg % 2 ? .6f : 0)),
                lift = std::max(0.f, .2f * gait * std::cos(phase + (leg < 2 ? 0 : 2.6f)));
    // The knee takes part of the swing and half of the lift, which bends the leg instead of
    // turning it as one stiff stick.
    const Vec knee = f.at(front + swing * .6f, side, .34f + lift * .5f);
    f.limb(at(front, side, .62f), knee, .075f, horse, .055f),
        f.limb(knee, f.at(front + swing, side, .05f + lift), .05f, dark);
  }
  // The trunk, .2 thick: saddles and riders' legs elsewhere are measured to lie just outside it.
  f.limb(at(-.36f, 0, .68f), at(.36f, 0, .7f), .2f, horse);
  // The neck, rising ahead, then the head, which drops again towards the muzzle.
  f.limb(at(.4f, 0, .78f), at(.64f, 0, 1.12f), .12f, horse, .09f),
      f.limb(at(.64f, 0, 1.14f), at(.86f, 0, 1.0f), .08f, horse, .06f);
  // The mane along the back of the neck, and the tail, thinner at its end.
  f.limb(at(.3f, 0, .92f), at(.56f, 0, 1.26f), .06f, dark),
      f.limb(at(-.5f, 0, .76f), at(-.72f, 0, .42f), .07f, dark, .03f);
}

// Steps count from 1 to 4 and are a quarter of a round each (0, 1.57, 3.14, 4.71), so that step 1
// follows step 4 without a jump.
void rider(Figure& f, int step, const Paint& horse, const Paint& cloth, const Paint& hat) {
  steed(f, 1.5708f * float(step - 1), horse);
  // The same bob as in `steed`, whose phase is doubled there: +.03 at odd steps, -.03 at even
  // ones. If either changes alone, the rider slides up and down on his horse.
  const float bob = .03f * std::cos(3.1416f * float(step - 1));
  const Paint dark = plain(0x3a281d);
  const auto at = [&](float a, float l, float u) { return f.at(a, l, u + bob); };
  // The saddle cloth, over the middle of the trunk.
  f.limb(at(-.14f, 0, .82f), at(.16f, 0, .82f), .19f, cloth);
  // The feet are spread to .23, outside the .2 of the horse's trunk, or they would vanish in it.
  for (float side : {-.2f, .2f}) f.limb(at(.04f, side, .84f), at(.1f, side * 1.15f, .5f), .06f, leather);
  f.limb(at(-.02f, 0, .98f), at(0, 0, 1.26f), .14f, steel, .15f);
  f.limb(at(-.14f, 0, 1.3f), at(-.42f, 0, .84f), .12f, cloth, .15f);  // the cape
  // Head, then the hat as a low ring around its upper half, then a tuft in the colour of his house
  // on top.
  f.ball(at(.02f, 0, 1.5f), {.115f, .115f, .125f}, skin), f.round(at(.01f, 0, 1.53f), .12f, .125f, .09f, hat),
      f.ball(at(0, 0, 1.7f), {.035f, .035f, .07f}, cloth);
  // Just the left arm is made; it is the one that holds the banner.
  f.limb(at(0, .17f, 1.24f), at(.2f, .24f, 1.05f), .055f, steel);
  // From .8 to 2.15 in height, so the cloth below, which ends at 2.1, hangs just under the tip.
  f.round(at(.2f, .26f, .8f), 1.35f, .025f, .018f, dark);  // a banner
  const Vec pole = at(.2f, .26f, 1.8f);                    // which flies as all flags do
  // Set along the x axis of the ground and not along his way, so the flag points to the same side
  // of the picture in each of the five directions. Just its place, `pole`, turns and bobs with the
  // rider.
  f.box({pole.x, pole.y - .012f, pole.z}, {pole.x + .42f, pole.y + .012f, pole.z + .3f}, cloth);
}

// ---------------------------------------------------------------- workers and soldiers

enum class Trade { farmer, maid, mason, sword, horse, bow, hammer };
// What is held in the left hand. `addArms` lays both hands on a pickaxe, an axe or a shovel;
// `addTool` gives each one its shape.
enum class Tool { none, sword, spear, bow, hammer, pickaxe, axe, shovel, sack };

/// Angles in degrees: of arms and tools 0 is straight down, 90 ahead, 180 up.
struct Pose {
  float stride = 0;  // from -1 to 1, with the left foot ahead
  // Positive is forwards. It turns all that lies above and below the hip except the feet.
  float lean = 0;
  // `arm` is the left one, which holds the tool, and `other` the right one. With a tool for both
  // hands `other` isn't read.
  float arm = 0, other = 0;
  Tool tool = Tool::none;
  // Counted from straight down like the arms, not from the arm itself: moving `arm` carries the
  // tool along without turning it. `lean` turns both.
  float toolAngle = 90;
  // On his back, with the feet ahead. A horseman who lies has no horse any more.
  bool lies = false;
};

// Builds one person into a figure by adding shapes. Points go through three layers: `onTool`
// places things in the hand, `at` adds the lean of the back, and `place` puts the body on the
// ground, on a horse or lying down. Body measures are those of somebody standing at 0.
class Person {
 public:
  // Keeps a reference to the figure but copies of the rest; the pose may therefore be a temporary
  // one.
  Person(Figure& figure, Trade trade, const Paint& cloth, const Pose& pose)
      : f(figure), trade_(trade), cloth_(cloth), pose_(pose) {}
  void build() {
    // A stride of 0 gives a standing horse, as it is also the gait; 1 and -1 give a quarter of a
    // round forwards and back. The comma keeps the saddle under the same condition.
    if (rides()) steed(f, 1.5708f * pose_.stride, plain(0x8a5a38), std::abs(pose_.stride)), addSaddle();
    addBody(), addHead(), addArms(), addTool();
    if (trade_ == Trade::sword) addShield();
    // The quiver, slanting across the back.
    if (trade_ == Trade::bow) f.limb(at(-.2f, -.08f, .5f), at(-.22f, .1f, .92f), .06f, leather);
  }

 private:
  // Measured from the ground without a horse. `hip` is also the point that the back turns around.
  static constexpr float hip = .42f, shoulder = .76f, arm = .29f;
  // These two take degrees and hide the usual ones inside this class; for radians write `std::`.
  static float sin(float degrees) { return std::sin(degrees * 3.14159f / 180); }
  static float cos(float degrees) { return std::cos(degrees * 3.14159f / 180); }

  // Relies on the order of `Trade`: farmer, maid and mason come first. A new trade put before
  // `mason` would count as a worker, with his trousers and sleeves.
  bool works() const { return trade_ <= Trade::mason; }
  bool rides() const { return trade_ == Trade::horse && !pose_.lies; }
  // Lying down swaps the axes: height becomes distance backwards and ahead becomes up. The head at
  // 1.01 lands .39 behind the middle, the soles .62 ahead of it, and the chest faces the sky.
  Vec place(float a, float l, float u) const {
    constexpr float saddle = .42f;
    return pose_.lies ? f.at(.62f - u, l, .15f + a) : f.at(a, l, rides() ? u + saddle : u);
  }
  /// Of what leans with the back.
  Vec at(float a, float l, float u) const {
    // Turns around the hip: at 90 degrees the shoulder, .34 above it, would be .34 ahead at the
    // height of the hip. A full stride also lowers the body by .035, as spread legs reach less
    // high.
    const float s = sin(pose_.lean), c = cos(pose_.lean), high = u - hip;
    return place(a * c + high * s, l, hip + high * c - a * s - .035f * std::abs(pose_.stride));
  }
  /// So far along the tool from the left hand, which is the one that is seen, and then across.
  Vec onTool(float along, float across = 0) const {
    // The hand is one arm's length from the shoulder, then the tool goes on at its own angle;
    // `across` is a quarter turn from it, upwards when the tool points ahead. For a standing
    // swordsman with arm 50 and tool 160 the hand is at .22 ahead and .57 high, the tip of the
    // blade, .5 along, at .39 and 1.04.
    const float s = sin(pose_.toolAngle), c = cos(pose_.toolAngle);
    return at(arm * sin(pose_.arm) + along * s + across * c, .22f,
              shoulder - arm * cos(pose_.arm) - along * c + across * s);
  }

  void addSaddle() {
    // Uses `f.at` and not `at`, since cloth that lies on the horse must not lean with the man. It
    // is .215 thick, a little more than the trunk of .2, so it shows around it.
    f.limb(f.at(-.26f, 0, .73f), f.at(.2f, 0, .73f), .215f, cloth_);
    f.limb(f.at(.44f, 0, .84f), f.at(.5f, 0, .93f), .135f, cloth_);
  }

  void addBody() {
    for (float side : {-1.f, 1.f}) {
      // Side 1 is the left. With a stride of 1 the left foot is .2 ahead and the right one .2
      // behind, raised by .09, as if its heel had left the ground. On a horse both hang .25 to the
      // side, clear of the trunk.
      const float ahead = rides() ? .08f : .2f * pose_.stride * side, up = std::max(0.f, -ahead) * .45f,
                  aside = side * (rides() ? .25f : .09f);
      // Through `place`, so that feet keep their spot when the back leans; the upper end of the
      // leg goes through `at`.
      const Vec foot = place(ahead, aside, .07f + up);
      f.limb(at(0, .085f * side, hip), foot, .085f, plain(works() ? 0x6d4c33 : 0x59606c), .07f);
      f.limb(foot, place(ahead + .07f, aside, .055f + up), .065f, dark);
    }
    f.ball(at(0, 0, .5f), {.18f, .18f, .15f}, cloth_), f.ball(at(0, 0, .65f), {.19f, .19f, .19f}, cloth_);
    // The belt is wider than the belly (.192 against .18), or it would be hidden inside.
    f.ball(at(0, 0, .5f), {.192f, .192f, .035f}, leather);
    // Soldiers' coats reach below the hip; workers show their trousers there.
    if (!works()) f.ball(at(0, 0, .4f), {.18f, .18f, .13f}, cloth_);
    if (trade_ == Trade::maid) {  // a skirt and an apron
      // Its upper end leans with her and its hem doesn't, so it still hangs down to her feet when
      // she bends.
      f.limb(at(0, 0, .46f), place(.02f * pose_.stride, 0, .25f), .17f, cloth_, .2f);
      f.limb(at(.09f, 0, .48f), place(.12f, 0, .24f), .12f, plain(0xf2ead8), .14f);
    }
  }

  void addHead() {
    f.ball(at(.02f, 0, 1.01f), {.165f, .165f, .175f}, skin);
    // Near the surface of the head at that height, so that about half of each eye stands out.
    // Moving them back by their own size would hide them.
    for (float side : {-.065f, .065f}) f.ball(at(.175f, side, .99f), {.024f, .024f, .034f}, dark);
    // Only the middle of the straw hat follows the lean. The shapes set on it are upright, so its
    // brim stays level even over a bent back.
    const Vec hat = at(-.03f, 0, 1.12f);
    switch (trade_) {
      case Trade::maid:
        // Hair and hats lie a little behind the middle of the head: this one ends at .125 ahead,
        // the face at .185. That keeps the face free.
        f.ball(at(-.05f, 0, 1.06f), {.175f, .18f, .17f}, plain(0xf2ead8)),
            f.ball(at(-.05f, 0, 1.02f), {.18f, .186f, .05f}, cloth_);
        // A braid down her back, a little to the left.
        f.limb(at(-.16f, .06f, .98f), at(-.2f, .08f, .68f), .055f, plain(0x8a4a22), .035f);
        break;
      case Trade::mason:
        // A beard, low and ahead, then hair, then a cap with its peak.
        f.ball(at(.035f, 0, .92f), {.155f, .15f, .1f}, plain(0x4a3222));
        f.ball(at(-.06f, 0, 1.f), {.16f, .165f, .16f}, plain(0x4a3222));
        f.ball(at(-.03f, 0, 1.13f), {.185f, .185f, .09f}, leather),
            f.ball(at(.13f, 0, 1.1f), {.1f, .12f, .03f}, leather);
        break;
      case Trade::farmer:
        f.ball(at(-.05f, 0, 1.f), {.16f, .16f, .16f}, plain(0x5a3a24));
        // A flat brim, and on it a band that is slightly wider than the crown below, so that red
        // shows all around.
        f.round(hat, .03f, .27f, .24f, hay), f.round(hat, .07f, .175f, .165f, plain(0xb23a2c));
        f.ball(hat + Vec{0, 0, .07f}, {.15f, .15f, .11f}, hay);
        break;
      case Trade::sword:
        addHelmet();
        f.limb(at(.08f, 0, 1.27f), at(-.2f, 0, 1.19f), .045f, cloth_, .06f);
        break;
      case Trade::horse:
        addHelmet();
        // Leaves out the plume, which would stick into the ground behind his head.
        if (pose_.lies) break;
        f.limb(at(0, 0, 1.25f), at(-.2f, 0, 1.32f), .06f, cloth_, .07f),
            f.limb(at(-.2f, 0, 1.32f), at(-.32f, 0, 1.14f), .07f, cloth_, .03f);
        break;
      case Trade::bow:
        // A hood around the back of the head, and its tip, which thins out backwards.
        f.ball(at(-.055f, 0, 1.04f), {.175f, .175f, .185f}, cloth_);
        f.limb(at(-.1f, 0, 1.12f), at(-.25f, 0, 1.1f), .1f, cloth_, .03f);
        break;
      case Trade::hammer:
        f.ball(at(-.035f, 0, 1.07f), {.17f, .17f, .14f}, leather);
        break;
    }
  }

  /// Open, so that his face is seen from the side and from above.
  void addHelmet() {
    // Hides the shared paint of the same name, which `wagon` uses, by a colour of its own.
    const Paint iron = plain(0x7d8997);
    f.ball(at(-.06f, 0, 1.1f), {.18f, .185f, .15f}, iron),
        f.ball(at(-.09f, 0, 1.f), {.125f, .175f, .12f}, iron);
    // Wider than both halves of the helmet, so that the band shows around its edge.
    f.ball(at(-.045f, 0, 1.1f), {.195f, .195f, .03f}, gold);
  }

  void addArms() {
    // These three are held with both hands; then the right arm follows the angle of the left one.
    const bool both = pose_.tool == Tool::pickaxe || pose_.tool == Tool::axe || pose_.tool == Tool::shovel;
    const float other = both ? pose_.arm : pose_.other;
    // Where the right hand would be on its own; held nearer to the middle when it has to reach
    // across to a shaft.
    const Vec right = at(arm * sin(other), both ? -.1f : -.22f, shoulder - arm * cos(other));
    const Paint sleeve = works() ? plain(0xeadfc6) : cloth_;
    // For two hands, the right one goes .4 of the way from a point .14 up the shaft to its own
    // reach. Sideways that is .22 - .4 * .32 = .09, so it lies near the shaft while its arm
    // doesn't cross the whole chest.
    for (auto [side, hand] :
         {std::pair{1.f, onTool(0)}, {-1.f, both ? mix(onTool(.14f), right, .4f) : right}})
      f.limb(at(0, .17f * side, shoulder), hand, .07f, sleeve, .055f),
          f.ball(hand, {.058f, .058f, .058f}, skin);
  }

  // Lengths are counted from the left hand; negative ones lie behind it, like the butt of a spear.
  // Each tool therefore follows arm, lean and horse without more work.
  void addTool() {
    const Paint wood = plain(0x8a5d36), blade = plain(0xe4eaf0);
    switch (pose_.tool) {
      case Tool::none:
        break;
      case Tool::sword:
        // The grip, the guard across it and the blade, which ends in a thin tip.
        f.limb(onTool(-.06f), onTool(.06f), .03f, gold),
            f.limb(onTool(.07f, -.09f), onTool(.07f, .09f), .028f, gold),
            f.limb(onTool(.08f), onTool(.5f), .04f, blade, .022f);
        break;
      case Tool::spear:
        f.limb(onTool(-.54f), onTool(.28f), .026f, wood),
            f.limb(onTool(.28f), onTool(.43f), .055f, blade, .012f);
        break;
      case Tool::bow:
        // Two halves, mirrored. The tips lie behind the hand, so with the tool pointing ahead the
        // bow curves back towards the archer.
        for (float side : {-1.f, 1.f})
          f.limb(onTool(0), onTool(-.05f, .2f * side), .03f, wood),
              f.limb(onTool(-.05f, .2f * side), onTool(-.17f, .36f * side), .028f, wood, .016f);
        break;
      case Tool::hammer:
        f.limb(onTool(-.05f), onTool(.26f), .028f, wood),
            f.limb(onTool(.28f, -.09f), onTool(.28f, .09f), .065f, steel);
        break;
      case Tool::pickaxe:
        f.limb(onTool(-.08f), onTool(.4f), .028f, wood);
        // Two points that bend back from the end of the shaft.
        for (float side : {-1.f, 1.f}) f.limb(onTool(.4f), onTool(.32f, .25f * side), .045f, steel, .018f);
        break;
      case Tool::axe:
        // The edge is on the negative side of `across`, which is the lower one when the axe points
        // ahead, as at the end of a blow.
        f.limb(onTool(-.08f), onTool(.42f), .028f, wood),
            f.limb(onTool(.36f), onTool(.36f, -.1f), .045f, steel, .05f),
            f.limb(onTool(.27f, -.13f), onTool(.45f, -.13f), .04f, blade);
        break;
      case Tool::shovel:
        f.limb(onTool(-.3f), onTool(.28f), .026f, wood),
            f.limb(onTool(.3f), onTool(.42f), .075f, steel, .05f);
        break;
      case Tool::sack:
        // Hangs on the back through `at` and not on the hand; just its neck runs up to the hand,
        // wherever that is.
        f.ball(at(-.2f, .1f, .82f), {.2f, .2f, .21f}, plain(0xc9a878)),
            f.limb(at(-.12f, .14f, .98f), onTool(0), .05f, plain(0xa9875a));
        break;
    }
  }

  void addShield() {
    // Ten corners, 36 degrees apart, in a plane that looks ahead, on the right arm. Each smaller
    // disc is pushed .02 farther out, or it would lie inside the larger one and not be seen.
    const auto disc = [&](float size, float out, const Paint& paint) {
      std::vector<Vec> corners;
      for (float angle = 0; angle < 360; angle += 36)
        corners.push_back(at(.24f + out, size * cos(angle) - .24f, .58f + size * sin(angle)));
      f.panel(corners, .02f, paint);
    };
    disc(.22f, 0, cloth_), disc(.15f, .02f, steel), disc(.1f, .04f, cloth_), disc(.04f, .06f, gold);
  }

  Figure& f;
  Trade trade_;
  Paint cloth_;
  Pose pose_;
  // For eyes and boots.
  const Paint dark = plain(0x33261f);
};

using Poses = std::vector<std::pair<std::string, Pose>>;  // by their names

/// Stands, left foot ahead, right foot ahead.
void addSteps(Poses& poses, const std::string& name, Tool tool, float arm, float toolAngle) {
  // Empty hands swing freely, a weapon just a little, and the hand that holds a sack not at all,
  // since it must stay at the shoulder.
  const float swing = tool == Tool::none ? 32 : tool == Tool::sack ? 0 : 10;
  // Numbers begin with 1: "move_1" stands, "move_2" has the left foot ahead and "move_3" the right
  // one. With empty hands, at a stride of 1, the left arm is 32 degrees back and the right one 32
  // ahead, against the feet.
  int number = 0;
  for (float stride : {0.f, 1.f, -1.f})
    poses.push_back({name + "_" + std::to_string(++number),
                     {.stride = stride,
                      .lean = stride == 0 ? 0.f : 4.f,
                      .arm = arm - swing * stride,
                      .other = 32 * stride,
                      .tool = tool,
                      .toolAngle = toolAngle}});
}

// `add` takes a name, a reach, the size of a plot, a direction and what builds the figure, as
// `allJobs` defines it.
void addPeople(const auto& add) {
  // One picture for each direction and pose. The builder runs later than this function, so it
  // copies trade, cloth and pose; references to the loops' variables would be dead by then. A
  // horse needs a wider picture, 56 instead of 36.
  const auto addLook = [&](const std::string& look, Trade trade, const Paint& cloth, const Poses& poses) {
    for (int way = 1; way <= 5; way++)
      for (const auto& named : poses)
        add("figure_" + look + "_" + std::to_string(way) + "_" + named.first, trade == Trade::horse ? 56 : 36,
            72, ways[way - 1], [=](Figure& f) { Person(f, trade, cloth, named.second).build(); });
  };
  // Six poses of walking and carrying and fifteen of work, 21 in all; five directions make 105
  // pictures for each worker.
  Poses work;
  addSteps(work, "move", Tool::none, 0, 0), addSteps(work, "cgold", Tool::sack, 150, 0);
  const struct {
    std::string name;
    Tool tool;
    // Tool and stride are left out here and set in the loop below, so writing them into the table
    // would have no effect.
    Pose ready, half, done;
  } trades[] = {{"build",
                 Tool::hammer,
                 {.arm = 140, .toolAngle = 190},
                 {.lean = 6, .arm = 100, .toolAngle = 130},
                 {.lean = 14, .arm = 65, .toolAngle = 85}},
                {"mining",
                 Tool::pickaxe,
                 {.lean = -8, .arm = 150, .toolAngle = 215},
                 {.lean = 8, .arm = 100, .toolAngle = 135},
                 {.lean = 22, .arm = 50, .toolAngle = 65}},
                {"wood",
                 Tool::axe,
                 {.lean = -6, .arm = 130, .toolAngle = 200},
                 {.lean = 6, .arm = 95, .toolAngle = 130},
                 {.lean = 18, .arm = 65, .toolAngle = 85}},
                {"plant",
                 Tool::shovel,
                 {.lean = 22, .arm = 35, .toolAngle = 15},
                 {.lean = 12, .arm = 50, .toolAngle = 40},
                 {.lean = 0, .arm = 70, .toolAngle = 85}},
                {"collect",
                 Tool::none,
                 {.lean = 8, .arm = 60, .other = 60},
                 {.lean = 40, .arm = 30, .other = 40},
                 {.lean = 52, .arm = -5, .other = 10}}};
  for (const auto& trade : trades) {
    int number = 0;
    // Goes over copies, so that tool and stride can be filled in; the table itself stays as it is.
    for (Pose pose : {trade.ready, trade.half, trade.done}) {
      pose.tool = trade.tool, pose.stride = .6f;
      work.push_back({trade.name + "_" + std::to_string(++number), pose});
    }
  }
  addLook("worker_1", Trade::farmer, plain(0x3f78b8), work),
      addLook("worker_2", Trade::maid, plain(0xc2543c), work),
      addLook("worker_3", Trade::mason, plain(0x6f8f3e), work);

  // Colour of the cloth by rank, which counts from 1, hence the `rank - 1` below.
  constexpr unsigned ranks[] = {0x9aa5b1, 0x4fa04a, 0x3a78c9, 0x8a4fc0, 0xe8872b, 0xcc3a30};
  const struct {
    std::string name;
    Trade trade;
    Tool tool;
    float arm, toolAngle;
  } arms[] = {{"sword", Trade::sword, Tool::sword, 50, 160},
              {"horse", Trade::horse, Tool::spear, 50, 178},
              {"bow", Trade::bow, Tool::bow, 60, 90},
              {"hammer", Trade::hammer, Tool::hammer, 45, 165}};
  for (const auto& [name, trade, tool, arm, toolAngle] : arms) {
    Poses poses;
    addSteps(poses, "move", tool, arm, toolAngle);
    // The first half of a blow, with the weapon behind the head, and then the second, with it
    // pointing ahead. This pair serves sword and hammer as it is; bow and spear change it next.
    Pose ready{.stride = .6f, .lean = -6, .arm = 145, .other = 100, .tool = tool, .toolAngle = 200};
    Pose strike{.stride = .9f, .lean = 8, .arm = 70, .other = 30, .tool = tool, .toolAngle = 85};
    // A bow is held still at the height of the shoulder, and just the right hand moves, from 100
    // down to 60.
    if (tool == Tool::bow)
      ready.arm = strike.arm = 90, ready.toolAngle = strike.toolAngle = 92, strike.other = 60;
    // A spear is thrust, not swung: it points ahead in both pictures while the arm goes from -10
    // to 55.
    if (tool == Tool::spear) ready.arm = -10, ready.toolAngle = 92, strike.arm = 55;
    poses.push_back({"att_1", ready}), poses.push_back({"att_2", strike});
    for (int rank = 1; rank <= 6; rank++) {
      const std::string look = name + "_" + std::to_string(rank);
      const Paint cloth = plain(ranks[rank - 1]);
      addLook(look, trade, cloth, poses);
      // One picture in a single direction, so its name has no number of a way. It is 36 wide for
      // horsemen too, as there is no horse under one who lies.
      add("figure_" + look + "_dead", 36, 72, ways[2], [=, trade = trade](Figure& f) {
        Person(f, trade, cloth, {.stride = .5f, .arm = 30, .other = 40, .lies = true}).build();
      });
    }
  }
}

// ---------------------------------------------------------------- monsters

void wolf(Figure& f, float x, float y, const Paint& fur) {
  // Each wolf sets its own place and leaves it set, which lets a pack be built from calls in a
  // row.
  f.off = {x, y, 0};
  for (int leg = 0; leg < 4; leg++)
    f.limb(f.at(leg < 2 ? .24f : -.26f, leg % 2 ? .09f : -.09f, .34f),
           f.at(leg < 2 ? .3f : -.3f, leg % 2 ? .1f : -.1f, .03f), .05f, fur);
  f.limb(f.at(-.26f, 0, .42f), f.at(.26f, 0, .46f), .14f, fur, .17f),
      f.limb(f.at(.34f, 0, .56f), f.at(.48f, 0, .62f), .12f, fur, .11f);
  f.limb(f.at(.52f, 0, .6f), f.at(.68f, 0, .54f), .065f, plain(0xd9d4cc), .045f);
  // Ears as narrow cones, and below them the eyes, a little closer together.
  for (float side : {-.07f, .07f})
    f.round(f.at(.42f, side, .7f), .13f, .045f, .005f, fur),
        f.ball(f.at(.56f, side * .8f, .66f), {.02f, .02f, .02f}, fireLight);
  f.limb(f.at(-.38f, 0, .46f), f.at(-.66f, 0, .3f), .07f, fur, .03f);
}

/// A giant on two legs.
void giant(Figure& f, float k, const Paint& body, const Paint& cloth, bool crowned, bool horned) {
  // Scales places only. Thicknesses have to be multiplied by `k` one by one, or a giant of another
  // size would get limbs of the old thickness.
  const auto at = [&](float a, float l, float u) { return f.at(a * k, l * k, u * k); };
  for (float side : {-.2f, .2f})
    f.limb(at(0, side, .5f), at(.06f, side * 1.15f, .08f), .13f * k, body),
        f.ball(at(.12f, side * 1.15f, .06f), Vec{.14f, .14f, .07f} * k, leather);
  // The skirt, narrower at the top, which hides where the legs meet the body.
  f.round(at(0, 0, .4f), .3f * k, .34f * k, .3f * k, cloth);
  f.ball(at(0, 0, .95f), Vec{.36f, .36f, .36f} * k, body),
      f.limb(at(0, -.34f, 1.16f), at(.02f, .34f, 1.16f), .16f * k, body);
  f.ball(at(.12f, 0, 1.42f), Vec{.19f, .19f, .2f} * k, body),
      f.ball(at(.28f, 0, 1.34f), Vec{.07f, .07f, .05f} * k, body);
  // Eyes, and tusks that stand up from the jaw.
  for (float side : {-.075f, .075f})
    f.ball(at(.28f, side, 1.47f), Vec{.03f, .03f, .03f} * k, light),
        f.round(at(.29f, side, 1.3f), .09f * k, .022f * k, .005f * k, bone);
  f.limb(at(.02f, -.42f, 1.12f), at(.2f, -.52f, .72f), .11f * k, body),
      f.limb(at(.02f, .42f, 1.12f), at(.3f, .5f, .86f), .11f * k, body);
  // The club begins in the left hand and gets thicker towards its end, from .06 to .17.
  f.limb(at(.3f, .5f, .8f), at(.42f, .6f, 1.5f), .06f * k, oak, .17f * k);
  // Studs along the club, in turn a little behind and ahead.
  for (int i = 0; i < 4; i++)
    f.ball(at(.5f + .04f * float(i % 2), .54f + .05f * float(i), 1.34f + .08f * float(i)),
           Vec{.04f, .04f, .04f} * k, steel);
  if (crowned) f.round(at(.12f, 0, 1.56f), .13f * k, .15f * k, .2f * k, gold);
  if (horned)
    for (float side : {-1.f, 1.f})
      f.limb(at(.1f, .17f * side, 1.54f), at(.14f, .36f * side, 1.8f), .06f * k, bone, .015f * k);
}

void golem(Figure& f) {
  const Paint rock = stone(0x8f8d94), rune{Stuff::glow, rgb(0x74e0ff)};
  // `size` is half of the width and `p` the middle of the lower side. Just that point turns with
  // the golem; boxes stay parallel to the axes of the ground.
  const auto block = [&](float a, float l, float u, float size, float high) {
    const Vec p = f.at(a, l, u);
    f.box(p - Vec{size, size, 0}, p + Vec{size, size, high}, rock);
  };
  // The legs, and with the same loop the arms, 2.5 times as far out and from .5 to 1.25 in height.
  for (float side : {-.26f, .26f}) block(0, side, 0, .15f, .5f), block(.05f, side * 2.5f, .5f, .14f, .75f);
  block(0, 0, .5f, .4f, .8f), block(.06f, 0, 1.32f, .2f, .32f);
  const Vec chest = f.at(0, 0, .85f);
  // The trunk reaches .4 from its middle, so these glowing plates lie just on its surface, on the
  // sides towards +y and +x, the two that the picture shows. A wider trunk needs plates farther
  // out.
  f.box(chest + Vec{-.2f, .4f, -.16f}, chest + Vec{.2f, .412f, .2f}, rune),
      f.box(chest + Vec{.4f, -.2f, -.16f}, chest + Vec{.412f, .2f, .2f}, rune);
  // The same for the head, which is .2 wide to either side.
  const Vec face = f.at(.06f, 0, 1.5f);
  f.box(face + Vec{-.13f, .2f, 0}, face + Vec{.13f, .21f, .05f}, rune),
      f.box(face + Vec{.2f, -.13f, 0}, face + Vec{.21f, .13f, .05f}, rune);
}

void dragon(Figure& f, float k, const Paint& scales, const Paint& belly) {
  // As in `giant`: this scales places, and each thickness needs its own `k`.
  const auto at = [&](float a, float l, float u) { return f.at(a * k, l * k, u * k); };
  for (float side : {-1.f, 1.f}) {  // wings: an arm, fingers from its wrist, skin between them
    const Vec shoulder = at(-.05f, .2f * side, .95f), wrist = at(-.2f, .92f * side, 1.82f);
    // From the outermost finger inwards. The last one is no fingertip but the place where the skin
    // meets the body.
    const Vec tips[] = {at(-.3f, 2.15f * side, 1.62f), at(-.42f, 1.95f * side, .98f),
                        at(-.5f, 1.45f * side, .62f), at(-.55f, .85f * side, .52f),
                        at(-.5f, .2f * side, .62f)};
    f.limb(shoulder, wrist, .085f * k, scales, .06f * k);
    f.limb(wrist, wrist + Vec{0, 0, .2f * k}, .045f * k, bone, .01f * k);
    // The first four get a finger. The loop leaves at the fifth before it would look for a sixth
    // tip.
    for (int i = 0; i < 5; i++) {
      if (i < 4) f.limb(wrist, tips[i], .045f * k, scales, .018f * k);
      if (i == 4) break;
      // Between two tips the skin is drawn in by a fifth of the way to the wrist, which gives the
      // hollow edge of a bat's wing. Two triangles meet there.
      const Vec hollow = mix((tips[i] + tips[i + 1]) * .5f, wrist, .2f);
      f.panel({wrist, tips[i], hollow}, .012f * k, belly),
          f.panel({wrist, hollow, tips[i + 1]}, .012f * k, belly);
    }
    // Closes the hole between the last point at the body and the arm of the wing.
    f.panel({wrist, tips[4], shoulder}, .012f * k, belly);
    for (float front : {.3f, -.35f})
      f.limb(at(front, .22f * side, .5f), at(front + .12f, .34f * side, .06f), .1f * k, scales, .07f * k);
  }
  // The trunk, and the paler belly under its front part.
  f.limb(at(-.45f, 0, .6f), at(.35f, 0, .7f), .24f * k, scales, .28f * k),
      f.limb(at(.4f, 0, .6f), at(.1f, 0, .46f), .2f * k, belly);
  f.limb(at(.45f, 0, .85f), at(.75f, 0, 1.35f), .17f * k, scales, .12f * k),
      f.limb(at(.75f, 0, 1.4f), at(1.12f, 0, 1.28f), .15f * k, scales, .09f * k);
  for (float side : {-.09f, .09f})
    f.limb(at(.7f, side, 1.5f), at(.46f, side * 2, 1.72f), .045f * k, bone, .012f * k),
        f.ball(at(.9f, side * 1.25f, 1.46f), Vec{.035f, .035f, .035f} * k, light);
  // The tail in two pieces, the second one bending to the left and down to a thin end.
  f.limb(at(-.5f, 0, .58f), at(-1.1f, .3f, .3f), .18f * k, scales, .1f * k),
      f.limb(at(-1.1f, .3f, .3f), at(-1.35f, .85f, .16f), .1f * k, scales, .03f * k);
  // Spikes from the shoulders to the tail, each .17 farther back and .02 lower.
  for (int i = 0; i < 6; i++)
    f.round(at(.35f - .17f * float(i), 0, .9f - .02f * float(i)), .2f * k, .05f * k, .005f * k, belly);
  f.round(at(1.25f, 0, 1.2f), .01f, .01f, .01f, fireLight);
}

void bandits(Figure& f) {
  // Place on the ground and colour of the coat for each of the three.
  for (auto [x, y, coat] :
       {std::tuple{-.5f, .2f, 0x8a3b30u}, {.25f, -.35f, 0x4f6b3fu}, {.35f, .4f, 0x5a4a78u}}) {
    // The places are given in the axes of the ground, so the group keeps its order in whatever
    // direction they look.
    f.off = {x, y, 0};
    const Paint cloth = plain(coat);
    for (float side : {-.09f, .09f}) f.limb(f.at(0, side, .34f), f.at(.03f, side, .05f), .065f, leather);
    f.round(f.at(0, 0, .26f), .5f, .2f, .13f, cloth), f.ball(f.at(.02f, 0, .9f), {.13f, .13f, .14f}, skin),
        f.round(f.at(-.01f, 0, .92f), .22f, .16f, .02f, cloth);
    f.limb(f.at(0, .16f, .7f), f.at(.2f, .22f, .52f), .05f, cloth),
        f.limb(f.at(.2f, .22f, .5f), f.at(.42f, .26f, .86f), .025f, steel);
  }
  // Back to the middle, so that shapes added afterwards aren't moved with the last bandit.
  f.off = {};
}

// ---------------------------------------------------------------- wagons

void wagon(Figure& f, bool armed) {  // along x
  // Puts the horse in front of the wagon. What follows uses plain coordinates, which this doesn't
  // move; that works just for a figure that looks along x, and both jobs below give it that
  // direction.
  f.off = {.95f, 0, 0};
  // Half a round apart, so the two wagons' horses don't show the same step.
  steed(f, armed ? 3.14f : 0, plain(armed ? 0x4b342a : 0x8a5a38));
  // Four wheels, flat across y, each with a hub that stands out on the side towards +y, which is
  // seen.
  for (float x : {-1.1f, -.2f})
    for (float y : {-.4f, .42f})
      f.ball({x, y, .24f}, {.24f, .04f, .24f}, plain(0x5a3d26)),
          f.ball({x, y + .03f, .24f}, {.07f, .04f, .07f}, iron);
  f.box({-1.4f, -.35f, .26f}, {.1f, .37f, .5f}, oak), f.box({.1f, .1f, .32f}, {.8f, .14f, .37f}, darkOak);
  if (armed) {
    f.box({-1.32f, -.3f, .5f}, {0, .32f, .98f}, planks(0x8d5a3c));
    f.round({-.66f, 0, .98f}, .75f, .03f, .02f, darkOak),
        f.box({-.66f, -.01f, 1.36f}, {-.2f, .02f, 1.7f}, plain(0x2f2a30));
    // Five shields along the visible side, from -1.2 to -.12, just outside the wall at .32.
    for (float x = -1.2f; x < 0; x += .27f) f.ball({x, .35f, .74f}, {.12f, .03f, .15f}, steel);
  } else {
    f.gable({-1.38f, -.37f, .5f}, {.06f, .39f, 1.25f}, true, plain(0xe2d5ba), plain(0xcfc0a0));
  }
}

// ---------------------------------------------------------------- pictures

std::vector<Job> allJobs() {
  // Lists what is to be drawn; the drawing waits inside each job until that is called.
  std::vector<Job> jobs;
  /// `reach` to either side, in points; its own plot is `size` points wide.
  const auto add = [&](const std::string& name, float reach, float size, Vec ahead,
                       const std::function<void(Figure&)>& build) {
    // Copies all it needs, as `add` and the loops are gone when the job runs.
    jobs.push_back({name + "@1.5x.png", [=] {
                      Figure figure(ahead.x, ahead.y);
                      build(figure);
                      // From points to the measure in which `draw` counts; dividing by it below
                      // cancels it again, so that `reach` stays in points whatever the size.
                      const float scale = size / tileWidth;
                      // Half of `reach` is kept below the feet. For a reach of 100 that is 50
                      // points of a height of 250, a fifth, and the width is 200.
                      Drawn drawn =
                          figure.draw(-reach / scale, reach / scale, reach / 2 / scale, scale * land::pixels);
                      // As high as a fifth below its feet asks.
                      Drawn whole{.width = drawn.width, .height = int(2.5f * reach * land::pixels)};
                      // The cast comes first so that the product is counted in the wider type.
                      whole.pixels.resize(size_t(whole.width) * whole.height);
                      // Lines up the lower edges, on which the place of the feet depends; spare
                      // height goes above.
                      stamp(whole, drawn, 0, whole.height - drawn.height);
                      return whole;
                    }});
  };
  const struct {
    std::string name;
    Paint horse, cloth, hat;
  } riders[] = {{"lord", plain(0x8a5a38), plain(0xc8372c), gold},
                {"snow", plain(0xe8edf2), plain(0x3d86cf), steel},
                {"ember", plain(0x4a2f28), plain(0xee7a22), gold},
                {"jade", plain(0xb99a6c), plain(0x2f9a62), gold},
                {"night", plain(0x34323e), plain(0x7a45b0), steel}};
  // Five looks, five directions and four steps make 100 pictures.
  for (const auto& look : riders)
    for (int way = 1; way <= 5; way++)
      for (int step = 1; step <= 4; step++)
        add("rider_" + look.name + "_" + std::to_string(way) + "_" + std::to_string(step), 62, 72,
            ways[way - 1], [=](Figure& f) { rider(f, step, look.horse, look.cloth, look.hat); });

  addPeople(add);

  // Both look down the picture and somewhat to its left; `front` is nearly straight at the player,
  // so that a dragon's wings spread to both sides.
  const Vec down{.6f, 1, 0}, front{.85f, 1, 0};
  add("boss_bing_1", 96, 106, down, [](Figure& f) {
    wolf(f, -.5f, -.1f, plain(0x77736f)), wolf(f, .25f, -.45f, plain(0x5f5c5a)),
        wolf(f, .3f, .45f, plain(0x8c867e));
  });
  add("boss_bing_2", 90, 100, down, bandits);
  add("boss_bing_3", 92, 92, down, [](Figure& f) { giant(f, 1, plain(0x8fae5a), leather, false, false); });
  add("boss_bing_4", 100, 104, down,
      [](Figure& f) { giant(f, 1, plain(0x7f9fb0), plain(0x7a3f8f), true, false); });
  add("boss_bing_6", 92, 92, down, golem);
  add("boss_bing_82", 80, 80, down,
      [](Figure& f) { giant(f, 1, plain(0xc98a5f), plain(0x9c3425), false, true); });
  add("boss_bing_83", 130, 74, front, [](Figure& f) { dragon(f, 1, plain(0x4f9a5a), plain(0xd9c46a)); });
  // The same dragon as the one before, larger because a plot is 100 points wide instead of 74;
  // reach grows along, or the wings would be cut off.
  add("boss_bing_84", 180, 100, front, [](Figure& f) { dragon(f, 1, plain(0xb8382c), plain(0xe8a24a)); });
  add("boss_bing_86", 110, 112, down,
      [](Figure& f) { giant(f, 1, plain(0xd29a6a), plain(0xb0302a), true, true); });
  // What follows a lord's army.
  add("pet_wolf", 50, 96, down, [](Figure& f) { wolf(f, 0, 0, plain(0xe6e9ee)); });
  // Built exactly like the large one; half the plot size makes it half as big.
  add("pet_golem", 50, 46, down, golem);
  add("pet_dragon", 62, 44, front, [](Figure& f) { dragon(f, .8f, plain(0x3f8fc4), plain(0xe8e2c0)); });
  add("pet_giant", 50, 48, down,
      [](Figure& f) { giant(f, 1, plain(0xa8c06a), plain(0x3d6fae), false, true); });
  // A wagon must look along x, as most of it is made of boxes that don't turn.
  add("wagon", 90, 64, {1, 0, 0}, [](Figure& f) { wagon(f, false); });
  add("boss_wagon", 96, 70, {1, 0, 0}, [](Figure& f) { wagon(f, true); });
  return jobs;
}

}  // namespace

// The result of saving becomes that of the program.
int main(int, char** arguments) { return saveAll(arguments[1], allJobs()); }
