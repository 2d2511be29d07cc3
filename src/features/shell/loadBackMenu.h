#pragma once

#include "shell/loadingLayer.h"

/// Signs out, and begins the game anew.
class loadBackMenu final : public loadingLayer {
 public:
  explicit loadBackMenu(Node& node) : loadingLayer(node) {}

 private:
  void init() override;
  void onEnter() override;
  void queueTasks() override;
  void loadComplete() override;
};
