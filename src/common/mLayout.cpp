/*
 * Closes when "fixLayout" is clicked and logs the stages of its life, so the log shows their
 * order.
 */
#include "common/mLayout.h"

#include "engine/core/report.h"

mLayout::mLayout(Node& node) : View(node) { logLine("mLayout ctor"); }

void mLayout::init() {
  logLine("mLayout init");
  onClick("fixLayout", [this] { close(); });
}

void mLayout::onEnter() { logLine("mLayout onEnter"); }
void mLayout::onShown() { logLine("mLayout onEnterTransitionDidFinish"); }
void mLayout::onExit() { logLine("mLayout onExit"); }
