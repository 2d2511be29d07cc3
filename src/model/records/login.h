#pragma once

#include <memory>
#include <string>
#include <vector>

#include "protocol/Value.h"

/// A server that the player may choose.
struct serverData {
  int64_t sid = 0;
  std::string url;  // "ws://host:port/"
  std::string name;
  int64_t type = 0, status = 0;
  std::string text;
};

/// What the login screens leave for the others.
struct LoginState {
  std::vector<std::shared_ptr<serverData>> servsers;
  Value curToken;     // the last reply of the account server; its `cn` signs in again
  std::string sdkid;  // account name
  bool loadingObfuscateImg = true;
};
