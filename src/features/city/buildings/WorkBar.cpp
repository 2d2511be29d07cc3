/*
 * Shows a job's text and its progress, held between 0 and 100.
 */
#include "city/buildings/WorkBar.h"

#include <fmt/format.h>

void WorkBar::show(const std::string& info, double percent) {
  percent = std::clamp(percent, 0.0, 100.0);
  info_.setText(info);
  // Fractions are cut off: 99.9 reads 99%.
  share_.setText(fmt::format("{}%", int(percent)));
  bar_.setPercent(percent);
  node().setVisible(true);
}
