#pragma once

#include <vector>

#include "engine/core/Node.h"

/// Lines and plain areas that code draws: roads, borders, marks. Points are this node's own; what is added
/// later covers what was there.
class Shape : public Node {
 public:
  void addLine(std::vector<Vec2> points, double width, Color color);
  /// Convex.
  void addPolygon(std::vector<Vec2> corners, Color color);
  void addRect(const Rect& area, Color color);
  void clear() { parts_.clear(); }

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Shape(*this)); }
  void draw(Canvas& canvas) override;

 private:
  struct Part {
    std::vector<Vec2> points;
    double width;  // of the line; 0: an area
    Color color;
  };
  std::vector<Part> parts_;
};
