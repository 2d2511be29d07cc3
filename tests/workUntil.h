#pragma once

#include "tests/Stage.h"

/// Lets a client and the server that it talks to work until `done` holds; false, and a failure, if it never
/// does.
template <class Server, class Done>
bool workUntil(Stage& stage, Server& server, Done done) {
  const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(30);  // the machine may be busy
  while (!done()) {
    if (std::chrono::steady_clock::now() > limit) {
      ADD_FAILURE() << "waited in vain";
      return false;
    }
    server.poll(std::chrono::milliseconds(1));
    stage.client.poll();
    stage.wait(1.0 / Clock::stepsPerSecond);
  }
  return true;
}
