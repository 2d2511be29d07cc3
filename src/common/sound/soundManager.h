// Music and effects as the player wants to hear them: two switches, one effect of a kind at a time, music
// that fades in, and silence while the app is in the background.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "common/sound/soundFiles.h"  // who plays sounds names them
#include "engine/core/Timers.h"
#include "engine/core/lifetime.h"
#include "engine/sound/Sounds.h"

class soundManager : Living {
 public:
  soundManager(Sounds& sounds, Timers& timers, bool musicOn, bool effectsOn);

  /// Loops a file and returns the handle for everything below. Silent, but running, while music is switched
  /// off.
  int playMusic(std::string_view file, double volume = 1);
  /// Plays a file once; -1, and nothing new to hear, while the same file still sounds.
  int playEffect(std::string_view file, double volume = 1, Owned<void()> onDone = {});

  /// Raises the volume step by step, up to 0.8 and from there to 1 at once.
  void fadeInMusic(int handle, double startVolume = 0, double step = 0.005, double interval = 0.1);
  void setVolume(int handle, double volume = 1);

  bool BgMusicOn() const { return musicOn_; }
  bool EffectOn() const { return effectsOn_; }
  void setMusicOn(bool on);
  void setEffectOn(bool on);

  void pause(int handle) { sounds_.pause(handle); }
  void resume(int handle) { sounds_.resume(handle); }
  void pauseAll() { sounds_.pauseAll(); }
  void resumeAll() { sounds_.resumeAll(); }
  void stop(int handle);
  void stopAll();

  /// Around something with a sound of its own, such as a video.
  void pauseMusicIfOn();
  void resumeMusicIfOn();

  /// The app goes out of sight and comes back.
  void enterBackground();
  void enterForeground();

 private:
  struct Playing {
    bool music;
    std::string file;
    Timer fade = {};
  };
  /// What still sounds; others may have stopped some of it on the engine's side.
  std::map<int, Playing>& playing();
  void switchVolume(bool music, bool on);
  void endFade(Playing& sound);

  Sounds& sounds_;
  Timers& timers_;
  bool musicOn_, effectsOn_;
  std::map<int, Playing> playing_;
  bool inBackground_ = false;
  std::vector<int> paused_;  // by the last trip to the background
};
