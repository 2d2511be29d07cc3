/*
 * Plays the music and effects of a battle and keeps their ids, so that onExit can stop exactly
 * these.
 */
#include "minigame/scene/BattleSounds.h"

#include "common/Client.h"
#include "engine/core/Engine.h"

void BattleSounds::init() { music_ = client().sounds.playMusic(soundFiles::MUSIC_BACK_MAP, 0.6); }

void BattleSounds::onExit() {
  client().sounds.stop(music_);
  for (const auto& [file, all] : playing_)
    for (const int sound : all) engine().sounds.stop(sound);
}

void BattleSounds::playEffect(std::string_view file, int limit) {
  auto& same = playing_[std::string(file)];
  // Sounds in the error state no longer count. With a limit of 2 a third one still starts, a
  // fourth doesn't.
  std::erase_if(same, [](int sound) { return engine().sounds.state(sound) == Sounds::State::error; });
  if (client().sounds.EffectOn() && std::ssize(same) <= limit)
    same.push_back(engine().sounds.play(file, false));
}
