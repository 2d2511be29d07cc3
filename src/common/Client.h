#pragma once

#include "common/Events.h"

/// What one run of the client consists of, on top of the engine. A restart ends it and begins a new one.
class Client {
 public:
  Client();
  ~Client();

  Events events;
};

Client& client();
