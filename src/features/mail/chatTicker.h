#pragma once

#include <deque>

#include "common/View.h"

/// The strip of a HUD that shows the last two lines of all chat channels.
class chatTicker final : public View {
 public:
  using View::View;

 private:
  struct Line {
    std::string head, text;
    int64_t date = 0;
  };
  static Line lineOf(const std::string& alliance, const std::string& name, const std::string& text);

  void init() override;
  void onEnter() override { fillFromRecords(); }
  void push(Line line);
  void fillFromRecords();
  void refreshLines();
  void setLine(std::string_view container, const Line& line, bool newest);

  std::deque<Line> lines_;  // the newest last
};
