/*
 * Shows a plain text beside a point by handing a direction for its side to place().
 */
#include "common/notices/mTips.h"

#include "engine/core/report.h"

mTips::mTips(Node& node) : tipBubble(node) { logLine("mTips ctor"); }

void mTips::init() {
  logLine("mTips init");
  tipBubble::init();
}

void mTips::onEnter() { logLine("mTips onEnter"); }

void mTips::showText(const std::string& text, Vec2 point, Side side) {
  showPlain(text, 20, 550);
  // In the order of Side: top is 2 and gives {0, 1}.
  constexpr Vec2 ways[] = {{-1, 1}, {1, 1}, {0, 1}, {0, -1}};
  place({point, {}}, ways[int(side)], side == Side::left || side == Side::right);
}
