#pragma once

#include <memory>
#include <string>
#include <vector>

#include "protocol/Value.h"

struct serverData;

/// What the login screens leave for the others.
struct LoginState {
  std::vector<std::shared_ptr<const serverData>> servsers;
  Value curToken;     // the last reply of the account server; its `cn` signs in again
  std::string sdkid;  // account name
  bool loadingObfuscateImg = true;
  int64_t signIns = 0;  // after a broken link
};
const LoginState& loginState();

void forgetServers();
/// `decoys`: pictures that only keep others from copying the game are loaded as well.
void keepServers(std::vector<std::shared_ptr<const serverData>> servers, bool decoys);
void keepAccount(const std::string& name);
/// The account server has let the player in.
void keepLogin(const Value& reply);
