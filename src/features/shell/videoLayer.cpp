/*
 * Stands in for a video with a black picture as large as the view and, if a callback was given,
 * calls it after four seconds.
 */
#include "shell/videoLayer.h"

#include "common/Client.h"
#include "engine/core/report.h"
#include "engine/ui/Image.h"

void videoLayer::init() {
  if (client().options.platform == Platform::windows || client().options.platform == Platform::mac) return;
  logLine("videoLayer plays " + file_);
  auto& screen = node().make<Image>();
  screen.setPins({.widthPart = 1, .heightPart = 1});
  screen.setFill({0, 0, 0});
  if (done_) after(4, done_);
}
