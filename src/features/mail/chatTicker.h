#pragma once

#include <deque>

#include "common/View.h"

/// The strip of a HUD that shows the last two lines of all chat channels.
class chatTicker final : public View {
 public:
  using View::View;
  /// From now on each line begins with its channel.
  void showChannels();

 private:
  struct Channel {
    TextId name;
    Color color;
  };
  static const Channel ofAlliance, ofLoudspeaker, ofWorld, ofServers, ofCamp;
  struct Line {
    const Channel* channel;
    std::string head, text;
    int64_t date = 0;
  };
  static Line lineOf(const Channel& channel, const std::string& alliance, const std::string& name,
                     const std::string& text);

  void init() override;
  void onEnter() override { fillFromRecords(); }
  void push(Line line);
  void fillFromRecords();
  void refreshLines();
  void setLine(std::string_view container, const Line& line, bool newest);

  std::deque<Line> lines_;  // the newest last
  bool hasChannels_ = false;
};
