#include "engine/sound/Sounds.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <fmt/format.h>

#include <atomic>
#include <filesystem>
#include <future>
#include <mutex>
#include <vector>

#include "engine/core/report.h"

namespace fs = std::filesystem;

namespace {
// The format in which our own music is made, so that it loads without conversion.
constexpr int rate = 32000, channels = 2, framesPerBlock = 512;
constexpr double standInSeconds = 1;
constexpr uintmax_t loadsAtOnce = 200'000;  // bytes; more would hold up a frame

struct Loaded {
  Mix_Chunk* chunk = nullptr;
  std::string problem;
};

Loaded load(const fs::path& path) {
  Mix_Chunk* chunk = Mix_LoadWAV(path.c_str());
  if (!chunk) return {nullptr, fmt::format("{}: {}", path.string(), Mix_GetError())};
  if (chunk->alen >= channels * sizeof(int16_t)) return {chunk, {}};
  Mix_FreeChunk(chunk);
  return {nullptr, fmt::format("{}: the sound is empty", path.string())};
}
}  // namespace

struct Sounds::Sample {
  std::future<Loaded> loading;  // until it is taken over
  Mix_Chunk* chunk = nullptr;   // none: silence

  ~Sample() {
    if (loading.valid()) chunk = loading.get().chunk;
    Mix_FreeChunk(chunk);
  }
  /// Whether it is loaded by now. What is loaded without a thread of its own is loaded here.
  bool ready() {
    if (!loading.valid()) return true;
    if (loading.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) return false;
    Loaded loaded = loading.get();
    chunk = loaded.chunk;
    if (!chunk) reportProblem(loaded.problem);
    return true;
  }
  const int16_t* data() const { return reinterpret_cast<const int16_t*>(chunk->abuf); }
  size_t frames() const { return chunk ? chunk->alen / (channels * sizeof(int16_t)) : 0; }
  double seconds() const { return chunk ? double(frames()) / rate : standInSeconds; }
};

struct Sounds::Voice {
  std::shared_ptr<Sample> sample;
  const bool loop;
  double time = 0;  // by the game's clock
  bool started = false;

  // Set by the game, followed by the device's thread.
  std::atomic<float> volume;
  std::atomic<bool> paused = false, stopped = false;
  std::atomic<int64_t> jump = 0;  // a frame to go on from; -1: none

  // Of the device's thread alone.
  float gain = -1;  // follows the volume; -1: not yet heard
  size_t at = 0;

  Voice(std::shared_ptr<Sample> sample, bool loop, double volume)
      : sample(std::move(sample)), loop(loop), volume(float(volume)) {}

  /// Adds the next part to the sum; false when there is nothing more to come.
  bool addTo(std::vector<float>& sum) {
    const float target = paused || stopped ? 0 : volume.load();
    if (gain < 0) gain = target;
    if (paused && gain == 0) return !stopped;
    if (int64_t frame = jump.exchange(-1); frame >= 0) at = size_t(frame);
    // Slides over one block, so that nothing clicks.
    const float slide = (target - gain) / float(sum.size() / channels);
    const int16_t* data = sample->data();
    const size_t frames = sample->frames();
    for (size_t i = 0; i < sum.size(); i += channels, ++at) {
      if (at >= frames) {
        if (!loop) return false;
        at = 0;
      }
      gain += slide;
      for (int c = 0; c < channels; ++c) sum[i + c] += gain * data[at * channels + c];
    }
    gain = target;
    return !stopped;
  }
};

/// The sound device, and what is heard of it. A sound that has ended by the game's clock is still heard out.
struct Sounds::Mixer {
  std::mutex mutex;
  std::vector<std::shared_ptr<Voice>> voices;
  std::vector<float> sum;
  bool audible = false;

  explicit Mixer(bool wanted) {
    Mix_Init(MIX_INIT_MP3 | MIX_INIT_OGG);
    if (wanted) {
      close();
      audible = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) > 0 && open();
      if (audible) {
        Mix_HookMusic(mix, this);
        return;
      }
      SDL_QuitSubSystem(SDL_INIT_AUDIO);
      logLine("no sound device: playing silently");
    }
    // Files are loaded all the same, which needs a device of some kind. It stays for the next one who needs
    // it, since closing it takes longer than most tests.
    if (Mix_QuerySpec(nullptr, nullptr, nullptr)) return;
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
    if (!open()) reportProblem(fmt::format("sounds can't be loaded: {}", Mix_GetError()));
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
  }
  ~Mixer() {
    if (!audible) return;
    Mix_HookMusic(nullptr, nullptr);
    close();
  }
  static bool open() {
    return Mix_OpenAudioDevice(rate, AUDIO_S16SYS, channels, framesPerBlock, nullptr, 0) == 0;
  }

  static void close() {
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }

  static void mix(void* self, Uint8* out, int bytes) {
    auto& [mutex, voices, sum, audible] = *static_cast<Mixer*>(self);
    std::lock_guard lock(mutex);
    sum.assign(size_t(bytes) / sizeof(int16_t), 0);
    std::erase_if(voices, [&](auto& voice) { return !voice->addTo(sum); });
    std::transform(sum.begin(), sum.end(), reinterpret_cast<int16_t*>(out),
                   [](float sample) { return int16_t(std::clamp(sample, -32768.f, 32767.f)); });
  }
};

Sounds::Sounds(const Files& files, bool audible) : files_(files), mixer_(std::make_unique<Mixer>(audible)) {}
Sounds::~Sounds() = default;

std::shared_ptr<Sounds::Sample> Sounds::sample(std::string_view file) {
  auto found = samples_.find(file);
  if (found != samples_.end()) return found->second;

  auto sample = std::make_shared<Sample>();
  const fs::path name = fs::path("sounds") / file;
  std::optional<fs::path> path = files_.find(name.string());
  for (const char* ending : {".wav", ".ogg", ".mp3"})
    if (!path) path = files_.find(fs::path(name).replace_extension(ending).string());
  if (path) {
    std::error_code ignored;
    const bool atOnce = !mixer_->audible || fs::file_size(*path, ignored) <= loadsAtOnce;
    sample->loading = std::async(atOnce ? std::launch::deferred : std::launch::async, load, *path);
  } else {
    reportProblem(fmt::format("{}: there is no such sound", name.string()));
  }
  return samples_.emplace(file, sample).first->second;
}

int Sounds::play(std::string_view file, bool loop, double volume, Owned<void()> onEnd) {
  auto voice = std::make_shared<Voice>(sample(file), loop, std::clamp(volume, 0.0, 1.0));
  startIfLoaded(voice);
  sounds_[++lastId_] = {voice, std::move(onEnd)};
  return lastId_;
}

void Sounds::startIfLoaded(const std::shared_ptr<Voice>& voice) {
  if (voice->started || !voice->sample->ready()) return;
  voice->started = true;
  if (!voice->sample->chunk || !mixer_->audible) return;
  std::lock_guard lock(mixer_->mutex);
  mixer_->voices.push_back(voice);
}

Sounds::Voice* Sounds::voice(int sound) const {
  auto found = sounds_.find(sound);
  return found == sounds_.end() ? nullptr : found->second.voice.get();
}

void Sounds::stop(int sound) {
  if (Voice* v = voice(sound)) v->stopped = true;
  sounds_.erase(sound);
}
void Sounds::stopAll() {
  for (auto& [id, sound] : sounds_) sound.voice->stopped = true;
  sounds_.clear();
}

void Sounds::pause(int sound) {
  if (Voice* v = voice(sound)) v->paused = true;
}
void Sounds::resume(int sound) {
  if (Voice* v = voice(sound)) v->paused = false;
}
void Sounds::pauseAll() {
  for (auto& [id, sound] : sounds_) sound.voice->paused = true;
}
void Sounds::resumeAll() {
  for (auto& [id, sound] : sounds_) sound.voice->paused = false;
}

void Sounds::setVolume(int sound, double volume) {
  if (Voice* v = voice(sound)) v->volume = float(std::clamp(volume, 0.0, 1.0));
}
double Sounds::volume(int sound) const {
  const Voice* v = voice(sound);
  return v ? v->volume.load() : 0;
}

void Sounds::setTime(int sound, double seconds) {
  Voice* v = voice(sound);
  if (!v) return;
  v->time = std::max(0.0, seconds);
  v->jump = int64_t(v->time * rate);
}
double Sounds::time(int sound) const {
  const Voice* v = voice(sound);
  return v ? v->time : 0;
}

Sounds::State Sounds::state(int sound) const {
  const Voice* v = voice(sound);
  if (!v) return State::error;
  return v->paused ? State::paused : v->started ? State::playing : State::initializing;
}

void Sounds::preload(std::string_view file, Owned<void(bool)> loaded) {
  preloads_.emplace_back(sample(file), std::move(loaded));
}
void Sounds::drop(std::string_view file) {
  if (auto found = samples_.find(file); found != samples_.end()) samples_.erase(found);
}

void Sounds::poll(double now) {
  const double passed = std::max(0.0, now - now_.value_or(now));
  now_ = now;

  std::vector<Callback<void()>> ended;
  for (auto it = sounds_.begin(); it != sounds_.end();) {
    Voice& v = *it->second.voice;
    if (v.started && !v.paused) v.time += passed;
    startIfLoaded(it->second.voice);
    if (v.started && v.time >= v.sample->seconds()) {
      if (!v.loop) {
        ended.push_back(std::move(it->second.onEnd));
        it = sounds_.erase(it);
        continue;
      }
      v.time = std::fmod(v.time, v.sample->seconds());
    }
    ++it;
  }
  // One a frame, since a short sound is loaded when it is asked for.
  if (!preloads_.empty() && preloads_.front().first->ready()) {
    auto [sample, loaded] = std::move(preloads_.front());
    preloads_.pop_front();
    loaded(sample->chunk != nullptr);
  }
  for (auto& onEnd : ended) onEnd();
}
