#pragma once

#include "common/View.h"
#include "engine/ui/Image.h"
#include "engine/ui/Shape.h"
#include "engine/ui/Text.h"
#include "minigame/scene/GameParams.h"
#include "rules/lineBattle/BuildingCtrl.h"

/// A building as it is at the moment, with its flag, its garrison and a star for each level.
class BuildingView final : public View {
 public:
  BuildingView(Node& node, const LineGame::BuildingCtrl& building, const GameParams& params)
      : View(node), building_(building), params_(params) {}

  const LineGame::BuildingCtrl& getCtrl() const { return building_; }
  /// True if it has grown since the last time.
  bool refresh();

 private:
  void init() override;
  void showCamp();
  void showRange();

  const LineGame::BuildingCtrl& building_;
  const GameParams& params_;
  Image &picture_ = widget<Image>("picture"), &flag_ = widget<Image>("img_flag"),
        &back_ = widget<Image>("img_bg");
  Node &badge_ = widget("badge"), &levels_ = widget("panel_lv");
  Text& count_ = widget<Text>("text_num");
  Shape* range_ = nullptr;
  struct Shown {
    int64_t camp = 0, level = 0, units = -1;
    bool operator==(const Shown&) const = default;
  } shown_;
};
