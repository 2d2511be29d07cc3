#pragma once

#include "common/Client.h"
#include "common/Hand.h"
#include "common/me.h"
#include "common/winMgr.h"
#include "tests/EngineStage.h"
#include "tests/TestServer.h"
#include "tests/change.h"

/// A whole client without window, socket or waiting, used as a player would.
class Stage : public EngineStage, public TestServer {
 public:
  /// The variables HEIGHT and LANGUAGE let all pictures be taken on another screen and in Chinese.
  explicit Stage(Client::Options options = {}, double height = std::atof(setting("HEIGHT", "720")))
      : EngineStage({}, {1280, height}), client(withoutServices(std::move(options))) {
    serve();
  }

  /// Opens a window as the game does, and lets its opening animation end.
  template <class T>
  T& open(Callback<void(T&)> fill = {}) {
    T& view = winMgr::openOnce<T>(fill);
    wait(0.5);
    return view;
  }
  /// The same for a layout of another name.
  template <class T>
  T& open(std::string_view layout, std::string_view popIn = "") {
    T& view = me::showPopup(makeView<T>(layout), popIn);
    wait(0.5);
    return view;
  }

  void tap(std::string_view path) { good(hand_.tap(path)); }
  void drag(std::string_view path, Vec2 by) { good(hand_.drag(path, by)); }
  void slide(std::string_view path, double percent) { good(hand_.slide(path, percent)); }
  void type(std::string_view path, std::string_view text) { good(hand_.type(path, text)); }
  std::string text(std::string_view path) { return hand_.text(path); }
  using EngineStage::tap;
  /// Whether the widget is there and can be seen.
  bool shows(std::string_view path) { return hand_.shows(path); }
  Node* find(std::string_view path) { return hand_.find(path); }

 private:
  static void good(const std::string& problem) { EXPECT_EQ(problem, ""); }
  static Client::Options withoutServices(Client::Options options) {
    options.secretService = false;
    if (options.language.empty()) options.language = setting("LANGUAGE", "en");
    return options;
  }
  static const char* setting(const char* variable, const char* otherwise) {
    const char* value = std::getenv(variable);
    return value ? value : otherwise;
  }

  Hand hand_;

 public:
  Client client;
};
