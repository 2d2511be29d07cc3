#pragma once

#include "login/login.h"
#include "model/state/login.h"
#include "practice/PracticeServer.h"
#include "protocol/Connection.h"
#include "tests/workUntil.h"

/// The login screen, with the practice server beside it.
struct LoginTest : testing::Test {
  PracticeServer server;
  Stage stage;

  explicit LoginTest(Client::Options options = {}) : stage(with(std::move(options), server.url())) {
    gameConn().onSend = crossConn().onSend = {};  // a real server listens
  }

  template <class Done>
  void until(Done done) {
    workUntil(stage, server, std::move(done));
  }
  void untilShown(std::string_view path) {
    until([&] { return stage.shows(path); });
  }
  /// What the player is told after a tap.
  std::string tipAfter(std::string_view tapped) {
    for (auto& child : stage.engine.overlay().children())
      if (child->name() == "tip") child->remove();
    stage.wait(1.1);  // buttons that ask the server answer once a second
    stage.tap(tapped);
    untilShown("tip");
    return stage.text("tip");
  }
  void open() {
    openLogin();
    until([] { return !loginState().servsers.empty(); });
  }
  void account(std::string_view name, std::string_view password) {
    if (!stage.shows("loginBox")) stage.tap("Button_KXAcc");
    stage.wait(0.5);
    stage.type("loginBox/Node_1", name);
    stage.type("loginBox/Node_2", password);
  }

 private:
  static Client::Options with(Client::Options options, std::string url) {
    options.accountServerUrl = std::move(url);
    return options;
  }
};
