/*
 * Derives channel and version texts from the platform and its settings, and keeps the record of
 * calls to the phone's own side. `call` looks the reply up by method, and `poll` later hands
 * queued replies to their callbacks.
 */
#include "common/phone/Phone.h"

#include <fmt/format.h>

#include "engine/core/report.h"

std::string Phone::getMetaData(std::string_view key) const {
  auto found = manifest.find(key);
  return isAndroid() && found != manifest.end() ? found->second : "";
}

std::string Phone::channel(std::string_view manifestKey) const {
  switch (targetPlatform) {
    case Platform::android:
      return getMetaData(manifestKey);
    case Platform::windows:
      return windowsChannelPreset;
    case Platform::iphone:
    case Platform::ipad:
      return iosChannel;
    case Platform::mac:
      break;
  }
  return {};
}

std::string Phone::getVersionText() const {
  const std::string version = fmt::format("{}.{}", getVersionCode(), settings_.text("localversion", "1.0.0"));
  return isApple() ? version : getSource() + "." + version;
}

void Phone::openStore(std::string_view url) {
  if (isAndroid())
    call({"OoOoo", "(Ljava/lang/String;)V", {url}, {}});
  else if (isApple())
    call({"openAppstore", "", {Value::table({{"url", url}})}, {}});
  else
    logLine(url);
}

std::string Phone::call(Call call) {
  auto found = answers.find(call.method);
  const std::string result = found == answers.end() ? "" : found->second;
  // Without an entry in `answers` the callback is dropped and never runs. With one it waits for
  // `poll`, so it doesn't run inside the call itself.
  if (call.answer && found != answers.end()) answered_.emplace_back(call.answer, result);
  calls.push_back(std::move(call));
  if (calls.size() > 100) calls.pop_front();
  return result;
}

void Phone::poll() {
  // The list is emptied first, so a call made by an answer queues its own answer for the next
  // poll.
  for (auto& [answer, text] : std::exchange(answered_, {})) answer(text);
}
