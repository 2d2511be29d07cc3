/*
 * Multiplies the scales from the cell up to, but without, the first node whose pins shrink it, and
 * divides 0.9 by that: 0.6 gives 1.5. The result stays between 1 and `most`, which must therefore
 * be at least 1.
 */
#include "common/blocks/letterScale.h"

#include <algorithm>

#include "engine/core/Node.h"

double letterScale(const Node& cell, double most) {
  double scale = 1;
  for (const Node* node = &cell; node && !(node->pins() && node->pins()->shrinks); node = node->parent())
    scale *= node->scaleX();
  return std::clamp(0.9 / scale, 1.0, most);
}
