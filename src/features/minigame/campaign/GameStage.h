#pragma once

#include <optional>

#include "common/View.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "minigame/scene/GameParams.h"
#include "protocol/Message.h"
#include "rules/lineBattle/campaign.h"

/// The campaign: a map of stages, the player's progress and the skill that he takes along.
class GameStage final : public View {
 public:
  using View::View;
  void setStage(const Value& record);
  /// What a battle has changed, and what it has brought.
  void onStageUpdate(const Value& update);

 private:
  void init() override;
  void showMap();
  void refreshStages();
  void refreshProgress();
  void chooseSkill(int64_t step);
  void tapStage(const Value& stage);
  void onBattleEnd(int64_t stage, const GameResult& result);
  void tellVictory(const Message& report);
  void giveUp();
  void findVictory(const Value& record);
  void leaveBattle();
  void showBoxReward(const Value& update);
  void goOn(const Value& update);
  void switchMap(const Value& record);
  /// The next battle is fought without one.
  bool isSkillOff() const { return !progress_.gate()["skill"].toBool(); }

  enum STATUS { locked, open, won };
  struct Stage {
    Value row;
    Image* area;
    STATUS status = locked;
  };

  StageProgress progress_{Value()};
  bool isRewardAwaited_ = false;       // the battle that was won is still on the screen
  std::optional<Message> unanswered_;  // the report of that victory
  std::vector<Stage> stages_;
  std::vector<Value> skills_;
  size_t skill_ = 0;
  Node &panel_ = widget("panel_stage"), &cover_ = widget("cover"), &skillMask_ = widget("panel_mask");
  Text& tip_ = widget<Text>("txt_tips2");
};
