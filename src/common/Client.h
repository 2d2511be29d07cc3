#pragma once

#include <memory>
#include <string>

#include "common/Events.h"
#include "common/notices/InforNotices.h"
#include "common/phone/Phone.h"
#include "common/phone/sdkBridge.h"
#include "common/sound/soundManager.h"
#include "engine/files/Secrets.h"
#include "engine/files/Settings.h"
#include "model/Host.h"

class Connection;
struct Connections;
class Shown;
class UserDataModel;
class userSettings;
enum NetEvent : int;

/// What one run of the client consists of, on top of the engine. A restart ends it and begins a new one.
class Client : public Host {
 public:
  /// What the player's machine or a test decides before the start.
  struct Options {
    Platform platform = Platform::windows;
    std::string language;           // until the player chooses one; empty: the machine's
    std::string accountServerUrl;   // the account server's address
    bool hotUpdateEnabled = false;  // look for new content before the login
    bool secretService = true;      // false: passwords stay in a file of the user's
  };
  explicit Client(Options options);
  ~Client() override;

  const Options options;
  Settings store;
  Secrets secrets;

 private:
  // Held by pointer, so that a change in them concerns only files that use them.
  const std::unique_ptr<userSettings> ownSettings_;
  const std::unique_ptr<Connections> connections_;
  const std::unique_ptr<UserDataModel> ownModel_;

 public:
  userSettings& settings = *ownSettings_;
  UserDataModel& model = *ownModel_;
  Phone phone;
  sdkBridge sdk;
  soundManager sounds;
  Events events;
  InforNotices notices;
  std::unique_ptr<Shown> shown;

  int64_t lastTouch = 0;  // when the player touched the screen, in server time
  /// An order was given, and nobody knows whether it was carried out: its answer was lost.
  void loseOrder();

  /// Held while the link to the game server is sought again.
  std::shared_ptr<void> reconnecting;

  /// Where resources that come later lie; empty: beside the patches.
  std::string netResHostOverride;

  // ---- what the player's state needs
  std::string text(TextId id, const std::vector<std::string>& arguments) override;
  std::string resolveTextByMode(const Value& text, int64_t mode) override;
  void showTip(const std::string& text, std::string_view colour) override;
  void showConfirm(const std::string& text, Owned<void(bool ok)> answer, bool cancel) override;
  std::shared_ptr<void> wait() override;

  /// Once a frame.
  void poll();
  void heard() override;
  /// Much comes together: windows are filled once all of it is there.
  bool hearsMore = false;
  /// Ends this run after the frame; with `again`, a new one begins from the logo.
  void leave(bool again);
  bool left() const { return left_; }
  bool again() const { return again_; }

 private:
  void answerForThePhone();
  void linkChanged(Connection& connection, NetEvent event);
  void tellOfLostOrder();

  bool left_ = false, again_ = false, hasLostOrder_ = false;
};

Client& client();
