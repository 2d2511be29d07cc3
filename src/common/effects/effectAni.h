#pragma once

#include "engine/anim/AnimNode.h"

/// An effect over the city or the screen. Those that are played once take themselves away when they are over;
/// the others stay until their owner removes them.
class effectAni final : public AnimNode {
 public:
  using AnimNode::AnimNode;

  /// A picture, mostly of a word, on the animation "ui_battle_victory_1". `onEvent` is called when it begins
  /// and again when it is over and gone.
  void playWordEffect(std::string_view picture, Owned<void()> onEvent = {});

  // ---- once
  void playDefeat() { playOnce("ui_battle_defeat"); }
  void playBuildStation() { playOnce("scene_buildStation"); }
  void playIdleOnce() { playOnce("idle"); }
  // ---- for as long as it is there
  void playBuildWork(bool once = false) {
    once ? playOnce("scene_build_work", 0.5) : playOn("scene_build_work", 0.5);
  }
  void playSleepAni() { playOn("scene_uild_sleep", 0.6); }
  void playSeason2() { playOn("scene_city_season_2", 0.5); }
  void playSeason2Alt() { playOn("scene_city_season_2_1"); }
  void playSeason3() { playOn("scene_city_season_3"); }
  void playIdle() { play("idle"); }
  void playIdleAtNormalSpeed() { playOn("idle"); }
  void playItemGet() { play("ui_item_get"); }
  void playFirstLooping() { play(0, true); }

  // ---- a fish of the pond
  /// Puts it into "fish_4" of the pond.
  static effectAni& placeFish(std::unique_ptr<effectAni> fish, Node& pond, int life, int slot);
  void tickLife(int seconds) { life_ = life_ > 0 ? life_ - seconds : 0; }
  int getLife() const { return life_; }
  int getSlot() const { return slot_; }

 private:
  void playOnce(std::string_view clip, double speed = 1);
  void playOn(std::string_view clip, double speed = 1);

  int life_ = 0, slot_ = 1;
};

/// Shows a word across the screen, `height` points above its middle: wordEffect("EFFECT_WORD_VICTORY"). Any
/// other text is the name of a picture.
effectAni& wordEffect(std::string_view word, double height = 50, Owned<void()> onEvent = {});
/// For news from elsewhere: a tip while a window is open, and smaller above what a hand points at.
void announceWord(std::string_view word, double height = 50);

/// Words, titles and the player's power stand at the same place: if another one is there, `later` is called
/// soon.
bool waitsForTurn(std::string_view name, Owned<void()> later);
/// Takes it away as soon as the player opens something.
void makeWay(Node& shown);
inline constexpr std::string_view powerBanner = "fightPowerBanner", chapterTitle = "taskCaphterAni",
                                  newAge = "Layer_Times_Ani", lordLevelUp = "Layer_RoleUpgrade";
