/*
 * Draws a stream of flying pictures without storing a single particle. Each one is known by its
 * number: that gives its time of birth, and as the seed of Dice its start, direction and speed.
 * draw works out afresh, from the clock, which numbers are alive and where they are. Only the look
 * and the times of start and stop are kept between frames.
 */
#include "engine/ui/Particles.h"

#include <limits>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

namespace {

constexpr double radians = std::numbers::pi / 180;

/// Chance that stays the same for a particle as long as it flies.
class Dice {
 public:
  explicit Dice(int64_t particle) : state_(uint64_t(particle) * 0x9E3779B97F4A7C15) {}
  /// From 0 to 1.
  double roll() {
    // The state depends on the particle's number and the count of rolls so far, so the order of
    // rolls in draw must be the same in each frame.
    state_ += 0x9E3779B97F4A7C15;
    uint64_t mixed = (state_ ^ state_ >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    // The upper 53 bits fill a double exactly; the result stays below 1.
    return double((mixed ^ mixed >> 31) >> 11) * 0x1p-53;
  }
  double around(double middle, double spread) { return middle + (2 * roll() - 1) * spread; }

 private:
  uint64_t state_;
};

}  // namespace

Particles::Particles() : Particles(Look()) {}

// An infinite end means that it runs until stop is called.
Particles::Particles(Look look) : from_(engine().now()), until_(std::numeric_limits<double>::infinity()) {
  setLook(std::move(look));
}

void Particles::setLook(Look look) {
  look_ = std::move(look);
  picture_ = engine().pictures.get(look_.picture);
}

// No new particles are born from now on, but those in the air finish their flight.
void Particles::stop() { until_ = engine().now(); }

void Particles::draw(Canvas& canvas) {
  if (!picture_ || look_.life <= 0) return;
  const Canvas::State all = canvas.state;
  const double now = engine().now() - from_;
  // At 20 per second and a life of 1, second 3 covers the numbers 40 to 60; number 40 has just
  // reached its full age and is skipped below. Stopped at 2.5, the last is 50.
  const auto last = int64_t(std::min(now, until_ - from_) * look_.perSecond);
  for (auto i = std::max<int64_t>(0, int64_t(std::ceil((now - look_.life) * look_.perSecond))); i <= last;
       i++) {
    const double age = now - double(i) / look_.perSecond, part = age / look_.life;
    if (part >= 1) continue;
    Dice dice(i);
    const Vec2 start{dice.roll() * size().width, dice.roll() * size().height};
    // Degrees from straight up, clockwise: 0 gives (0, 1) and 90 gives (1, 0).
    const double way = dice.around(look_.direction, look_.spread) * radians;
    const Vec2 speed = Vec2{std::sin(way), std::cos(way)} * dice.around(look_.speed, look_.speedSpread);
    // Position comes from the age alone, as start, steady speed and constant pull, so the frame
    // rate does not change the path.
    const Vec2 at = start + speed * age + look_.pull * (age * age / 2);
    const double scale = std::lerp(look_.sizeAtStart, look_.sizeAtEnd, part);
    const double angle = -look_.turn * age * radians, cos = std::cos(angle) * scale,
                 sin = std::sin(angle) * scale;
    // Built on the saved state, or each particle would add its transform to that of the one
    // before.
    canvas.state.transform = all.transform * Affine{cos, sin, -sin, cos, at.x, at.y};
    if (look_.fades) canvas.state.color = all.color.withAlpha(1 - part);
    if (look_.glows) canvas.state.effect = Effect::add;
    const Size size = picture_->size;
    canvas.picture(*picture_, {-size.width / 2, -size.height / 2, size.width, size.height});
  }
}

void Particles::load(const Attributes& attributes) {
  Node::load(attributes);
  // Pairs hold a middle and a spread: a direction of "0 180" sends particles all around, and a
  // speed of "100 20" ranges from 80 to 120.
  const Vec2 speed = attributes.point("speed", {100, 0}), direction = attributes.point("direction", {0, 180});
  const Vec2 grows = attributes.point("grows", {1, 1});
  setLook({.picture = std::string(attributes.text("picture")),
           .perSecond = attributes.number("rate", 20),
           .life = attributes.number("life", 1),
           .speed = speed.x,
           .speedSpread = speed.y,
           .direction = direction.x,
           .spread = direction.y,
           .pull = attributes.point("pull"),
           .sizeAtStart = grows.x,
           .sizeAtEnd = grows.y,
           .turn = attributes.number("turn"),
           .fades = attributes.flag("fades", true),
           .glows = attributes.flag("glows")});
}
