/*
 * Looks up the dragged node once at init, so mNode() must not be used earlier; moveToNode calls
 * its callback before it returns.
 */
#include "city/mapLayer.h"

void mapLayer::init() { mNode_ = &widget("mNode"); }
double mapLayer::focusNode(Node&, Callback<void()>) { return 0; }
double mapLayer::moveToPoint(Vec2) { return 0; }
void mapLayer::moveToNode(Node&, Callback<void()> then) {
  if (then) then();
}
void mapLayer::centerOnNode(Node&) {}
void mapLayer::enableTouch() {}
void mapLayer::disableTouch() {}
