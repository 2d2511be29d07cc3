#pragma once

#include <string>

#include "common/Events.h"
#include "common/phone/Phone.h"
#include "common/phone/sdkBridge.h"
#include "common/soundManager.h"
#include "common/userSettings.h"
#include "engine/files/Secrets.h"
#include "engine/files/Settings.h"

/// What one run of the client consists of, on top of the engine. A restart ends it and begins a new one.
class Client {
 public:
  /// What the player's machine or a test decides before the start.
  struct Options {
    Platform platform = Platform::windows;
    std::string language;           // empty: what the player chose, else the machine's
    std::string accountServerUrl;   // the account server's address
    bool hotUpdateEnabled = false;  // look for new content before the login
    bool secretService = true;      // false: passwords stay in a file of the user's
  };
  explicit Client(Options options);
  ~Client();

  const Options options;
  Settings store;
  Secrets secrets;
  userSettings settings;
  Phone phone;
  sdkBridge sdk;
  soundManager sounds;
  Events events;

  /// Once a frame.
  void poll();
  /// Ends this run after the frame; with `again`, a new one begins from the logo.
  void leave(bool again);
  bool left() const { return left_; }
  bool again() const { return again_; }

 private:
  bool left_ = false, again_ = false;
};

Client& client();
