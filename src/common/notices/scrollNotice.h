#pragma once

#include <deque>
#include <string>

#include "common/View.h"

/// An announcement that rolls across the screen, above everything, also across a change of scene.
struct RollingNotice {
  std::string txt;     // plain or markup
  int64_t plv = 0;     // what has more of it comes first
  int64_t num = 1;     // how often it is shown
  std::string icon{};  // in front of the text
};
void pushNotice(RollingNotice notice);

/// The strip on which they roll, one after the other.
class scrollNotice final : public View {
 public:
  using View::View;

  void push(RollingNotice notice);

 private:
  void init() override;
  void next();

  Node& road_ = widget("road");
  std::deque<RollingNotice> waiting_;
  bool rolling_ = false;
};
