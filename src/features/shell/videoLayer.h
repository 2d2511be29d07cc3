#pragma once

#include <string>

#include "common/View.h"

/// A full-screen video, played once or, without anybody waiting for its end, again and again. Only phones can
/// play one; here a dark screen lasts as long as a short one.
class videoLayer final : public View {
 public:
  videoLayer(Node& node, std::string file, Callback<void()> done = {})
      : View(node), file_(std::move(file)), done_(std::move(done)) {}

 private:
  void init() override;

  std::string file_;
  Callback<void()> done_;
};
