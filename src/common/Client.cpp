#include "common/Client.h"

#include "common/soundFiles.h"
#include "engine/core/Engine.h"

static Client* current = nullptr;

Client& client() { return *current; }

/// "zh_TW.UTF-8" is "tn": the machine's language as the game names it.
static std::string machineLanguage() {
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    std::string_view value = std::getenv(name) ? std::getenv(name) : "";
    if (value.starts_with("zh_TW") || value.starts_with("zh_HK")) return "tn";
    if (value.starts_with("zh")) return "cn";
    if (value.starts_with("id")) return "yn";
    if (!value.empty()) return "en";
  }
  return "en";
}

Client::Client(Options given)
    : options(std::move(given)),
      store(engine().files, "settings.json"),
      secrets(engine().files, options.secretService ? std::chrono::seconds(3) : std::chrono::seconds(0)),
      settings(store, secrets),
      phone(store),
      sdk(phone),
      sounds(engine().sounds, engine().timers, settings.isMusicOn(), settings.isEffectOn()) {
  current = this;
  phone.targetPlatform = options.platform;
  std::string language = options.language.empty() ? store.text("gameLanguage") : options.language;
  engine().texts.setLanguage(language.empty() ? machineLanguage() : language);
  engine().touches.onAnyClick = [this](Node&) { sounds.playEffect(soundFiles::MUSIC_EFFECT_BUTTON); };
}

Client::~Client() {
  engine().touches.onAnyClick = nullptr;
  sounds.stopAll();
  current = nullptr;
}

void Client::poll() {
  secrets.poll();
  phone.poll();
}

void Client::leave(bool again) {
  left_ = true;
  again_ = again;
}
