// Plays sound files, as many at a time as wanted. Where a sound stands and when it ends goes by the game's
// clock, so that a machine without a sound device, which plays silently, tells the same events at the same
// times.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/core/lifetime.h"
#include "engine/files/Files.h"

class Sounds {
 public:
  enum class State { error = -1, initializing = 0, playing = 1, paused = 2 };

  /// `audible` = false keeps silent on every machine: for tests.
  explicit Sounds(const Files& files, bool audible = true);
  ~Sounds();

  /// Plays a file found below "sounds/" under that name or with another ending ("2000.wav" for "2000.mp3").
  /// The result names this sound from now on; `onEnd` is called once it has played to its end, not when it is
  /// stopped. A file that is missing or broken is reported and plays as a second of silence.
  int play(std::string_view file, bool loop, double volume = 1, Owned<void()> onEnd = {});
  void stop(int sound);
  void stopAll();
  void pause(int sound);
  void resume(int sound);
  void pauseAll();
  void resumeAll();

  /// 0 to 1.
  void setVolume(int sound, double volume);
  double volume(int sound) const;
  /// `error` for a sound that has ended or never was.
  State state(int sound) const;
  /// Seconds from the beginning of the file.
  double time(int sound) const;
  void setTime(int sound, double seconds);

  /// Loads a file ahead of its first use; the callback learns whether it can be played.
  void preload(std::string_view file, Owned<void(bool)> loaded = {});
  /// Frees what is kept of a file; sounds that play go on.
  void drop(std::string_view file);

  /// Once a frame, with the game's time in seconds: starts what has been loaded and tells what has ended.
  void poll(double now);

 private:
  struct Sample;
  struct Voice;
  struct Mixer;
  struct Sound {
    std::shared_ptr<Voice> voice;
    Callback<void()> onEnd;
  };

  std::shared_ptr<Sample> sample(std::string_view file);
  /// Nothing for a sound that has ended.
  Voice* voice(int sound) const;
  void startIfLoaded(const std::shared_ptr<Voice>& voice);

  const Files& files_;
  std::unique_ptr<Mixer> mixer_;
  std::map<std::string, std::shared_ptr<Sample>, std::less<>> samples_;
  std::deque<std::pair<std::shared_ptr<Sample>, Callback<void(bool)>>> preloads_;
  std::map<int, Sound> sounds_;
  int lastId_ = 0;
  std::optional<double> now_;
};
