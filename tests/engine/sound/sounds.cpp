/*
 * Checks the playing of sounds against small WAV files that the fixture writes. Most tests pass
 * false to Sounds and drive the clock themselves: the number given to poll() is the time in
 * seconds, and ends are told from there. The last test opens SDL's file device instead and reads
 * the mixed samples back. Problems and ends are gathered in two lists, so a test can count them.
 */
#include "engine/sound/Sounds.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <thread>

#include "engine/core/report.h"
#include "tests/TempFolder.h"

namespace fs = std::filesystem;

namespace {
/// One channel of whole seconds at a constant level.
void writeWav(const fs::path& path, int seconds, int16_t level) {
  // Samples have 2 bytes, so 2 seconds take 32000 * 2 * 2 = 128000 bytes.
  const uint32_t rate = 32000, bytes = rate * 2 * uint32_t(seconds);
  std::ofstream out(path, std::ios::binary);
  // Writes the bytes of a value as they lie in memory, so the type of the argument sets the width
  // of the field; hence the casts below.
  auto put = [&](auto value) { out.write(reinterpret_cast<const char*>(&value), sizeof value); };
  out << "RIFF";
  // The RIFF size leaves out its own first 8 bytes: 44 of header - 8 = 36.
  put(bytes + 36);
  out << "WAVEfmt ";
  put(uint32_t(16));
  // Uncompressed samples, one channel.
  for (int field : {1, 1}) put(uint16_t(field));
  put(rate);
  put(rate * 2);
  for (int field : {2, 16}) put(uint16_t(field));
  out << "data";
  put(bytes);
  for (uint32_t i = 0; i < bytes / 2; ++i) put(level);
}

struct SoundsTest : testing::Test {
  SoundsTest() {
    // The handler is global and holds this, so the destructor has to take it back.
    onProblem([this](const std::string& problem) { problems.push_back(problem); });
    fs::create_directories(folder / "sounds");
    writeWav(folder / "sounds/two.wav", 2, 8000);
    std::ofstream(folder / "sounds/broken.wav") << "hello, I am no sound";
    files.addSearchPath(folder);
  }
  ~SoundsTest() override { onProblem({}); }
  Owned<void()> tell(const std::string& what) {
    return ownerless([this, what] { told.push_back(what); });
  }

  // The order matters: folder refers into temp, and files is built from folder.
  TempFolder temp;
  const fs::path& folder = temp.path;
  Files files{folder};
  std::vector<std::string> problems, told;
};
}  // namespace

TEST_F(SoundsTest, theEndIsToldOnTimeAndOnce) {
  Sounds sounds(files, false);
  sounds.poll(1000);
  int two = sounds.play("two.mp3", false, 0.5, tell("two"));  // stands there as a .wav
  EXPECT_EQ(sounds.state(two), Sounds::State::playing);
  EXPECT_EQ(sounds.volume(two), 0.5);
  sounds.poll(1001.5);
  EXPECT_DOUBLE_EQ(sounds.time(two), 1.5);
  EXPECT_TRUE(told.empty());
  // Started at 1000 and 2 seconds long, so it ends at 1002. From then on its number is unknown,
  // which state() answers with error.
  sounds.poll(1002);
  EXPECT_EQ(told, std::vector<std::string>{"two"});
  EXPECT_EQ(sounds.state(two), Sounds::State::error);
  sounds.poll(1010);
  EXPECT_EQ(told.size(), 1u);
  EXPECT_TRUE(problems.empty());
}

TEST_F(SoundsTest, aPausedSoundKeepsItsPlaceAndALoopGoesOn) {
  Sounds sounds(files, false);
  sounds.poll(0);
  int paused = sounds.play("two.mp3", false, 1, tell("paused"));
  int loop = sounds.play("two.mp3", true, 1, tell("loop"));
  int stopped = sounds.play("two.mp3", false, 1, tell("stopped"));
  int moved = sounds.play("two.mp3", false, 1, tell("moved"));
  sounds.poll(0.5);
  sounds.pause(paused);
  sounds.stop(stopped);
  // 0.25 s are left from 0.5 on, so it has ended by 1. The stopped one is not told at all.
  sounds.setTime(moved, 1.75);
  sounds.poll(1);
  EXPECT_EQ(told, std::vector<std::string>{"moved"});
  sounds.poll(5.25);
  EXPECT_EQ(sounds.state(paused), Sounds::State::paused);
  EXPECT_DOUBLE_EQ(sounds.time(paused), 0.5);
  // 5.25 s into a loop of 2 s is 1.25 s into its third round.
  EXPECT_DOUBLE_EQ(sounds.time(loop), 1.25);
  sounds.resume(paused);
  // 1.5 s were left when it was paused, so after 5.25 it ends at 6.75.
  sounds.poll(6.75);
  EXPECT_EQ(told, (std::vector<std::string>{"moved", "paused"}));
  sounds.stopAll();
  EXPECT_EQ(sounds.state(loop), Sounds::State::error);
}

TEST_F(SoundsTest, theEndMayStartTheNext) {
  Sounds sounds(files, false);
  sounds.poll(0);
  int next = 0;
  // The end is told inside poll(), so play() is called while the sounds are being gone through.
  sounds.play("two.mp3", false, 1, ownerless([&] { next = sounds.play("two.mp3", false); }));
  sounds.poll(2);
  EXPECT_EQ(sounds.state(next), Sounds::State::playing);
}

TEST_F(SoundsTest, aMissingOrBrokenFileIsNamedAndStillEnds) {
  Sounds sounds(files, false);
  sounds.poll(0);
  for (const char* file : {"broken.mp3", "missing.mp3", "../two.wav"}) {
    sounds.play(file, false, 1, tell(file));
    // Played a second time, the bad file is not reported again.
    sounds.play(file, false);
    ASSERT_EQ(problems.size(), 1u) << file;
    EXPECT_NE(problems[0].find(fs::path(file).stem()), std::string::npos) << problems[0];
    problems.clear();
  }
  EXPECT_TRUE(told.empty());
  sounds.poll(100);
  // Whoever waits for the end of a sound is told even if it could not play, but from poll() and
  // not from within play().
  EXPECT_EQ(told.size(), 3u);
}

TEST_F(SoundsTest, preloadingTellsWhetherTheFileIsGood) {
  Sounds sounds(files, false);
  sounds.preload("two.mp3", ownerless([&](bool good) { told.push_back(good ? "good" : "bad"); }));
  sounds.preload("missing.mp3", ownerless([&](bool good) { told.push_back(good ? "good" : "bad"); }));
  EXPECT_TRUE(told.empty());
  sounds.poll(0);
  sounds.poll(0);
  EXPECT_EQ(told, (std::vector<std::string>{"good", "bad"}));
  fs::remove(folder / "sounds/two.wav");
  problems.clear();
  sounds.play("two.mp3", false);
  // The file is gone, so this plays from memory. After drop() it has to be read again, and that
  // fails.
  EXPECT_TRUE(problems.empty());
  sounds.drop("two.mp3");
  sounds.play("two.mp3", false);
  EXPECT_EQ(problems.size(), 1u);
}

// SDL's "disk" device writes what would be heard to a file.
TEST_F(SoundsTest, whatIsHeardIsTheSumAtTheirVolumes) {
  const fs::path heard = folder / "heard.raw";
  auto latestLevel = [&] {
    // Skips 16'000 bytes past the present end, so that what was mixed before the last change is
    // not read. The levels are constant, so one sample is enough. file_size throws if there is no
    // file, so the device must be open by then.
    const uintmax_t before = fs::file_size(heard);
    while (fs::file_size(heard) < before + 20'000) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    std::ifstream in(heard, std::ios::binary);
    int16_t level = 0;
    in.seekg(std::streamoff(before + 16'000)).read(reinterpret_cast<char*>(&level), sizeof level);
    return level;
  };
  // Set before Sounds is made, as SDL reads them when it opens the device.
  setenv("SDL_AUDIODRIVER", "disk", 1);
  setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
  setenv("SDL_DISKAUDIODELAY", "1", 1);
  {
    Sounds sounds(files);
    sounds.play("two.mp3", true, 0.5);
    // Stopped at once, it must add nothing to the sum.
    sounds.stop(sounds.play("two.mp3", false));
    int loud = sounds.play("two.mp3", true);
    // 8000 * 0.5 + 8000 = 12000. Paused, the loud one leaves 4000; at a quarter it adds 2000,
    // which gives 6000.
    EXPECT_EQ(latestLevel(), 12000);
    sounds.pause(loud);
    EXPECT_EQ(latestLevel(), 4000);
    sounds.resume(loud);
    sounds.setVolume(loud, 0.25);
    EXPECT_EQ(latestLevel(), 6000);
  }
  for (const char* name : {"SDL_AUDIODRIVER", "SDL_DISKAUDIOFILE", "SDL_DISKAUDIODELAY"}) unsetenv(name);
}
