// The game servers that an account may play on: which one is current, and how they are grouped for the
// player.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "model/records/login.h"

using Servers = std::vector<std::shared_ptr<const serverData>>;

/// From the account server's list, by their number.
Servers readServers(const Value& entries);
const serverData* findServer(int64_t sid);

/// Keeps the server that was played last, or else takes a recommended one.
void chooseDefaultServer();
void storeServer(const serverData& server);

/// Ten servers, newest first. The last number of the label may lie beyond the newest server.
struct ServerGroup {
  std::string label;
  Servers servers;
};
/// The newest group first.
std::vector<ServerGroup> serverGroups();

/// Where the account has signed in lately, the latest first.
Servers recentServers(const std::string& account);
void rememberServer(const std::string& account, int64_t sid);
