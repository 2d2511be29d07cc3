/*
 * Plays the game's sounds through the manager and checks what comes out in the Sounds object
 * beneath it. The fixture moves time by hand: wait steps the timers and polls the sounds, so fades
 * and the ends of sounds come without real waiting. The tests act on the manager and read volume
 * and state from Sounds by the number that a play call returned.
 */
#include "common/sound/soundManager.h"

#include <gtest/gtest.h>

#include "engine/core/report.h"
#include "folders.h"
#include "tests/TempFolder.h"

namespace {
struct SoundManagerTest : testing::Test {
  SoundManagerTest() {
    files.addSearchPath(GENERATED_RESOURCE_DIR);
    // A problem reported while a test runs fails that test. The destructor puts an empty handler
    // in its place.
    onProblem([](const std::string& problem) { ADD_FAILURE() << problem; });
    sounds.poll(0);
  }
  ~SoundManagerTest() override { onProblem({}); }

  void wait(double seconds) {
    // Whole frames of 1/60 s: wait(0.15) makes 9 of them. The clock in now runs on from one call
    // to the next.
    for (int steps = int(std::lround(seconds * 60)); steps > 0; --steps) {
      timers.step(1 / 60.0);
      sounds.poll(now += 1 / 60.0);
    }
  }

  TempFolder temp;
  Files files{temp.path};
  Sounds sounds{files, false};
  Timers timers;
  double now = 0;
  // Declared after sounds and timers, which it is built on, so it is also destroyed before them.
  soundManager manager{sounds, timers, true, true};
};
}  // namespace

TEST_F(SoundManagerTest, everySoundOfTheCatalogueCanBePlayed) {
  int count = 0, good = 0;
// Expanded once for each catalogue entry: #name looks the file up by its text, soundFiles::name by
// the constant, and each successful load adds 1 to good.
#define SOUND(name, file)                    \
  ++count;                                   \
  EXPECT_EQ(soundFiles::named(#name), file); \
  sounds.preload(soundFiles::name, ownerless([&](bool ok) { good += ok; }));
  SOUND_FILES(SOUND)
#undef SOUND
  for (int i = 0; i < count; ++i) sounds.poll(0);
  EXPECT_EQ(count, 55);
  EXPECT_EQ(good, count);
  EXPECT_EQ(soundFiles::named("MUSIC_EFFECT_NONE"), "");
}

TEST_F(SoundManagerTest, anEffectSoundsOnceAtATime) {
  int done = 0;
  int tap = manager.playEffect(soundFiles::MUSIC_EFFECT_BUTTON, 1, ownerless([&] { ++done; }));
  EXPECT_GT(tap, 0);
  // The first tap is still sounding, so the second is refused with -1, while another effect may
  // start beside it.
  EXPECT_EQ(manager.playEffect(soundFiles::MUSIC_EFFECT_BUTTON), -1);
  EXPECT_GT(manager.playEffect(soundFiles::MUSIC_EFFECT_CITY_DOOR), 0);
  wait(2);
  EXPECT_EQ(done, 1);
  tap = manager.playEffect(soundFiles::MUSIC_EFFECT_BUTTON);
  EXPECT_GT(tap, 0);
  sounds.stopAll();  // by somebody who knows nothing of the manager
  // The manager was not told of the stop, so a record of its own that says "still playing" must
  // not block this call.
  EXPECT_GT(manager.playEffect(soundFiles::MUSIC_EFFECT_BUTTON), 0);
}

TEST_F(SoundManagerTest, switchesSilenceWhatPlaysAndWhatComes) {
  int music = manager.playMusic(soundFiles::MUSIC_BACK_CITY);
  int effect = manager.playEffect(soundFiles::MUSIC_EFFECT_FIGHT_WIN);
  manager.setMusicOn(false);
  EXPECT_EQ(sounds.volume(music), 0);
  EXPECT_EQ(sounds.volume(effect), 1);
  // A volume set while music is off must not make it heard.
  manager.setVolume(music, 0.5);
  EXPECT_EQ(sounds.volume(music), 0);
  manager.setEffectOn(false);
  EXPECT_EQ(sounds.volume(effect), 0);
  int later = manager.playMusic(soundFiles::MUSIC_BACK_MAP);
  EXPECT_EQ(sounds.volume(later), 0);
  EXPECT_EQ(sounds.state(later), Sounds::State::playing);
  manager.setMusicOn(true);
  EXPECT_EQ(sounds.volume(later), 1);
  EXPECT_EQ(sounds.volume(effect), 0);
}

TEST_F(SoundManagerTest, musicFadesInOver160Steps) {
  int music = manager.playMusic(soundFiles::MUSIC_BACK_CITY, 0);
  manager.fadeInMusic(music);
  wait(8);
  // A step of 0.005 each 0.1 s: 8 s make 80 steps, or 0.4. The 160th step, at 16 s, would reach
  // 0.8 and goes to the full 1 instead.
  EXPECT_NEAR(sounds.volume(music), 0.4, 0.006);
  manager.setMusicOn(true);  // leaves the fade alone
  EXPECT_NEAR(sounds.volume(music), 0.4, 0.006);
  wait(7.9);
  EXPECT_LT(sounds.volume(music), 0.8);
  wait(0.2);
  EXPECT_EQ(sounds.volume(music), 1);
  manager.fadeInMusic(music, 0.5, 2, -1);  // nonsense falls back to the usual step and pace
  wait(0.15);
  // One step of 0.005 after 0.1 s, counted from the given start of 0.5.
  EXPECT_NEAR(sounds.volume(music), 0.505, 1e-6);
  manager.fadeInMusic(12345);
}

TEST_F(SoundManagerTest, theBackgroundPausesOnceAndTheForegroundResumesJustThat) {
  int city = manager.playMusic(soundFiles::MUSIC_BACK_CITY);
  int map = manager.playMusic(soundFiles::MUSIC_BACK_MAP);
  int effect = manager.playEffect(soundFiles::MUSIC_EFFECT_FIGHT_WIN);
  // Paused by hand before the background comes, so the return to the foreground must leave it
  // paused.
  manager.pause(city);
  manager.enterBackground();
  manager.enterBackground();
  EXPECT_EQ(sounds.state(map), Sounds::State::paused);
  EXPECT_EQ(sounds.state(effect), Sounds::State::paused);
  manager.enterForeground();
  manager.enterForeground();
  EXPECT_EQ(sounds.state(city), Sounds::State::paused);
  EXPECT_EQ(sounds.state(map), Sounds::State::playing);
  EXPECT_EQ(sounds.state(effect), Sounds::State::playing);
}

TEST_F(SoundManagerTest, whatBeginsInTheBackgroundIsNotHeard) {
  manager.enterBackground();
  int music = manager.playMusic(soundFiles::MUSIC_BACK_CITY);
  int effect = manager.playEffect(soundFiles::MUSIC_EFFECT_FIGHT_WIN);
  EXPECT_EQ(sounds.state(music), Sounds::State::paused);
  // Music begun in the background waits, paused, for the foreground; an effect is silenced
  // instead.
  EXPECT_EQ(sounds.volume(effect), 0);
  manager.enterForeground();
  EXPECT_EQ(sounds.state(music), Sounds::State::playing);
}
