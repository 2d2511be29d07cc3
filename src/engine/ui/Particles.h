#pragma once

#include "engine/core/Node.h"
#include "engine/draw/Pictures.h"

/// A picture thrown out again and again from anywhere in this node's box: sparks, smoke, rain. Where each one
/// is follows from the time alone, so that nothing is stepped or kept for them.
class Particles : public Node {
 public:
  struct Look {
    std::string picture;
    double perSecond = 20;
    double life = 1;                      // seconds
    double speed = 100, speedSpread = 0;  // points per second; up to so much more or less
    double direction = 0, spread = 180;   // degrees clockwise from up, and to both sides of it
    Vec2 pull;                            // gravity and wind: what each second adds to the speed
    double sizeAtStart = 1, sizeAtEnd = 1;
    double turn = 0;  // degrees per second
    bool fades = true;
    bool glows = false;  // light on top of what lies below
  };
  Particles();
  explicit Particles(Look look);

  void setLook(Look look);
  /// No new ones; those that fly end their flight.
  void stop();

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Particles(*this)); }
  Particles(const Particles&) = default;
  void draw(Canvas& canvas) override;

 private:
  Look look_;
  PicturePtr picture_;
  double from_, until_;
};
