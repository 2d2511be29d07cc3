/*
 * Collects lines and filled areas as parts and draws them in the order in which they were added.
 */
#include "engine/ui/Shape.h"

#include "engine/draw/Canvas.h"

void Shape::addLine(std::vector<Vec2> points, double width, Color color) {
  parts_.push_back({std::move(points), width, color});
}

void Shape::addPolygon(std::vector<Vec2> corners, Color color) { addLine(std::move(corners), 0, color); }

void Shape::addRect(const Rect& area, Color color) {
  addPolygon({{area.x, area.y}, {area.right(), area.y}, {area.right(), area.top()}, {area.x, area.top()}},
             color);
}

void Shape::draw(Canvas& canvas) {
  for (const Part& part : parts_) {
    // The width alone tells them apart: a line added with a width of 0 is filled as an area.
    if (part.width > 0)
      canvas.line(part.points, part.width, part.color);
    else
      canvas.polygon(part.points, part.color);
  }
}
