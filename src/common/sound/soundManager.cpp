/*
 * Keeps a map from the engine's sound handles to what was started under them, and applies the
 * music and effect switches as volumes, so sounds that are switched off run on in silence. Most
 * methods reach the map through playing(), which first drops sounds that have ended. Fades run on
 * timers that look up their sound anew at each tick, and a trip to the background remembers which
 * sounds it paused.
 */
#include "common/sound/soundManager.h"

#include <fmt/format.h>

#include "engine/core/report.h"

soundManager::soundManager(Sounds& sounds, Timers& timers, bool musicOn, bool effectsOn)
    : sounds_(sounds), timers_(timers), musicOn_(musicOn), effectsOn_(effectsOn) {}

std::map<int, soundManager::Playing>& soundManager::playing() {
  // An entry whose state is error is gone. Its fade timer must stop with it, since the entry holds
  // the only handle to that timer.
  std::erase_if(playing_, [&](auto& sound) {
    if (sounds_.state(sound.first) != Sounds::State::error) return false;
    timers_.stop(sound.second.fade);
    return true;
  });
  return playing_;
}

int soundManager::playMusic(std::string_view file, double volume) {
  const int handle = sounds_.play(file, true, musicOn_ ? volume : 0);
  playing()[handle] = {true, std::string(file)};
  // Music started out of sight is paused at once and put on the list, so that enterForeground
  // starts it with the rest.
  if (inBackground_) {
    pause(handle);
    paused_.push_back(handle);
  }
  return handle;
}

int soundManager::playEffect(std::string_view file, double volume, Owned<void()> onDone) {
  // Compares files, not names, and only among effects. When it refuses, onDone is dropped without
  // being called.
  for (auto& [handle, sound] : playing())
    if (!sound.music && sound.file == file) return -1;
  const int handle = sounds_.play(file, false, effectsOn_ && !inBackground_ ? volume : 0, std::move(onDone));
  playing_[handle] = {false, std::string(file)};
  return handle;
}

void soundManager::setVolume(int handle, double volume) {
  auto found = playing_.find(handle);
  // Lets a fade run while music is switched off: each tick asks for its volume and gets 0. A
  // handle that isn't in the map keeps the volume asked for.
  if (found != playing_.end() && !(found->second.music ? musicOn_ : effectsOn_)) volume = 0;
  sounds_.setVolume(handle, volume);
}

void soundManager::fadeInMusic(int handle, double startVolume, double step, double interval) {
  auto found = playing().find(handle);
  if (found == playing_.end()) return;
  // With the defaults, a fade from 0 takes about 160 ticks of 0.1 seconds, some 16 seconds, to
  // reach 0.8, and the next tick sets 1.
  if (step <= 0 || step >= 1) step = 0.005;
  if (interval < 0) interval = 0.1;
  double volume = std::clamp(startVolume, 0.0, 1.0);
  setVolume(handle, volume);
  // A second fade of the same music replaces the first, or two timers would pull at its volume.
  endFade(found->second);
  found->second.fade = timers_.every(interval, -1, own([this, handle, step, volume](double, bool) mutable {
                                       // The sound may have ended since the last tick; playing()
                                       // then drops it and stops this timer.
                                       auto fading = playing().find(handle);
                                       if (fading == playing_.end()) return;
                                       volume += step;
                                       if (volume <= 0.8) return setVolume(handle, volume);
                                       endFade(fading->second);
                                       setVolume(handle, 1);
                                       logLine(fmt::format("{} 背景音乐渐变定时器---自然停止", handle));
                                     }));
}

// Leaves an empty timer behind, by which switchVolume can tell that no fade is running.
void soundManager::endFade(Playing& sound) { timers_.stop(std::exchange(sound.fade, {})); }

void soundManager::switchVolume(bool music, bool on) {
  for (auto& [handle, sound] : playing())
    if (sound.music == music && !sound.fade) sounds_.setVolume(handle, on ? 1 : 0);
}
void soundManager::setMusicOn(bool on) {
  musicOn_ = on;
  switchVolume(true, on);
}
void soundManager::setEffectOn(bool on) {
  effectsOn_ = on;
  switchVolume(false, on);
}

void soundManager::stop(int handle) {
  sounds_.stop(handle);
  // Drops the entry now, and its fade timer with it, if the engine already reports the sound as
  // gone.
  playing();
}
void soundManager::stopAll() {
  sounds_.stopAll();
  playing();
}

void soundManager::pauseMusicIfOn() {
  // Effects are paused along with the music, but only while music is switched on.
  if (musicOn_) pauseAll();
}
void soundManager::resumeMusicIfOn() {
  if (musicOn_) resumeAll();
}

void soundManager::enterBackground() {
  if (std::exchange(inBackground_, true)) return;
  for (auto& [handle, sound] : playing())
    if (sounds_.state(handle) != Sounds::State::paused) paused_.push_back(handle);
  for (int handle : paused_) pause(handle);
  logLine("进入后台，暂停所有声音");
}

void soundManager::enterForeground() {
  if (!std::exchange(inBackground_, false)) return;
  for (int handle : std::exchange(paused_, {})) resume(handle);
  logLine("进入前台，恢复所有声音");
}
