// The phone that the client believes to run on, and the only way to the phone's own side. Off the phone,
// calls to that side are recorded, and answered as `answers` says.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/lifetime.h"
#include "engine/files/Settings.h"
#include "protocol/Value.h"

/// A desktop counts as Windows.
enum class Platform { windows, android, iphone, ipad, mac };

class Phone {
 public:
  using Answer = Owned<void(const std::string&)>;
  struct Call {
    std::string method;
    std::string signature;         // of the Android side, "(Ljava/lang/String;I)V"
    std::vector<Value> arguments;  // without the callback
    Answer answer;
  };

  explicit Phone(const Settings& settings) : settings_(settings) {}

  // ---- what this phone is; set at the start, read by every branch that depends on it
  Platform targetPlatform = Platform::windows;
  std::map<std::string, std::string, std::less<>> manifest;  // Android: "regiontype", "PACKAGE_CHANNEL" ...
  int versionCode = 8;                                       // Android
  std::string windowsChannelPreset = "desktop";
  std::string iosChannel = "appstore";

  bool isAndroid() const { return targetPlatform == Platform::android; }
  bool isApple() const { return targetPlatform != Platform::windows && !isAndroid(); }

  /// A value of the manifest; empty when there is none, and on every phone but Android.
  std::string getMetaData(std::string_view key) const;
  int getVersionCode() const { return isAndroid() ? versionCode : 3; }
  std::string getSource() const { return channel("PACKAGE_CHANNEL"); }
  std::string getChannel() const { return channel("UMENG_CHANNEL"); }
  /// Channel, version code and version of the content, "desktop.3.1.0.0"; without the channel on Apple's
  /// phones, which know a single store.
  std::string getVersionText() const;
  void openStore(std::string_view url);

  // ---- the phone's own side
  /// Calls a method of the Android activity, or of the app controller on Apple's phones; returns what it
  /// returns.
  std::string call(Call call);
  /// Hands over answers that have come in; once a frame.
  void poll();
  int64_t sharePromotionId = 0;  // what the player shares outside of the game just now; 0: nothing

  std::deque<Call> calls;                      // the latest hundred, the newest last
  std::map<std::string, std::string> answers;  // by method: what it returns or calls back with

 private:
  std::string channel(std::string_view manifestKey) const;

  const Settings& settings_;
  std::vector<std::pair<Answer, std::string>> answered_;
};
