#pragma once

#include "engine/ui/Bar.h"

/// A picture that fills up clockwise around its middle, from the top.
class RadialTimer : public Bar {
 public:
  using Bar::Bar;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new RadialTimer(*this)); }
  RadialTimer(const RadialTimer&) = default;
  void drawPart(Canvas& canvas) override;
};
