#pragma once

#include <memory>

#include "minigame/scene/ControlCtrl.h"
#include "minigame/scene/SkillButton.h"

/// The screen of one battle.
class GameLayer final : public View {
 public:
  using View::View;
  /// Throws a std::runtime_error where the tables lack what the map needs.
  void open(GameParams params);

  // ---- for its menu
  const GameParams& params() const { return params_; }
  LineGame::GAME_STATE getState() const { return game_->getState(); }
  void resume() { game_->setState(LineGame::GAME_STATE::PLAY); }
  /// To whoever has opened the battle.
  void finish(LineGame::GAME_EXIT_CODE code);

 private:
  void showBanner();
  void start();
  bool isCovered() const;
  void step(double seconds);
  void refresh();
  void showShares();
  void showGuide();
  void showResult(bool won);
  void openMenu();

  GameParams params_;
  std::unique_ptr<LineGame::GameMgr> game_;
  BattleSounds& sounds_ = viewOn<BattleSounds>(node());
  FieldView* field_ = nullptr;
  SkillButton* skill_ = nullptr;
  Node &setting_ = widget("btn_setting"), &finger_ = widget("finger"), &panel_ = widget("panel");
  std::vector<int64_t> shares_;
  TextId shownText_;
  std::optional<LineGame::GuideMgr::Path> shownPath_;
  bool over_ = false;
};
