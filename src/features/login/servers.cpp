/*
 * Turns the account server's list into sorted records, picks the current server and groups the
 * list for the windows. Lookups go through loginState().servsers, so that list has to be filled
 * first; while it is empty there are no groups and the stored choice is left alone. Visits are
 * kept for each account as a JSON table in the settings.
 */
#include "login/servers.h"

#include <algorithm>

#include "common/Client.h"
#include "common/userSettings.h"
#include "model/formatText.h"
#include "model/state/login.h"
#include "model/time.h"

Servers readServers(const Value& entries) {
  Servers servers;
  for (const Value& entry : entries.items()) {
    auto server = std::make_shared<serverData>();
    server->sid = entry["sid"].toInt();
    server->url = "ws://" + entry["ip"].toText() + ":" + entry["port"].toText() + "/";
    server->name = entry["name"].toText();
    server->type = entry["type"].toInt();
    server->status = entry["status"].toInt(1);  // open
    server->text = entry["text"].toText();
    servers.push_back(std::move(server));
  }
  // serverGroups() cuts the list by position and relies on this ascending order.
  std::ranges::stable_sort(servers, {}, &serverData::sid);
  return servers;
}

// The pointer is borrowed from the list, so don't keep it once the list may be replaced.
const serverData* findServer(int64_t sid) {
  const auto found = std::ranges::find(loginState().servsers, sid, &serverData::sid);
  return found == loginState().servsers.end() ? nullptr : found->get();
}

void storeServer(const serverData& server) {
  client().settings.saveLastServer(server.url, server.name, std::to_string(server.sid));
}

void chooseDefaultServer() {
  const Servers& servers = loginState().servsers;
  if (servers.empty()) return;
  // The stored server comes first, then a recommended one, then the lowest id. Even a server that
  // was stored already is saved again, which renews its address and name from the list.
  const serverData* current = findServer(Value(client().settings.getUserSid()).toInt(-1));
  if (!current) {
    const auto recommended =
        std::ranges::find_if(servers, [](auto& server) { return server->isRecommended(); });
    current = recommended == servers.end() ? servers.front().get() : recommended->get();
  }
  storeServer(*current);
}

std::vector<ServerGroup> serverGroups() {
  constexpr size_t groupSize = 10;
  const Servers& servers = loginState().servsers;
  std::vector<ServerGroup> groups;
  for (size_t begin = 0; begin < servers.size(); begin += groupSize) {
    const size_t end = std::min(begin + groupSize, servers.size());
    // With 23 servers the last round has begin 20 and end 23: the label says 21 to 30, and the
    // reverse iterators yield the 23rd, 22nd and 21st.
    groups.push_back({formatText("serversFromTo"_text, begin + 1, begin + groupSize),
                      {servers.rend() - ptrdiff_t(end), servers.rend() - ptrdiff_t(begin)}});
  }
  std::ranges::reverse(groups);
  return groups;
}

Servers recentServers(const std::string& account) {
  const Value record = parseJson(client().settings.getLastServerList(account));
  std::vector<Value> visits = record.toVector();
  std::ranges::stable_sort(visits, std::greater(),
                           [](const Value& visit) { return visit["time"].toNumber(); });
  Servers servers;
  // Visits to servers that have left the list are skipped.
  for (const Value& visit : visits)
    if (const auto found = std::ranges::find(loginState().servsers, visit["sid"].toInt(-1), &serverData::sid);
        found != loginState().servsers.end())
      servers.push_back(*found);
  return servers;
}

void rememberServer(const std::string& account, int64_t sid) {
  Value record = parseJson(client().settings.getLastServerList(account));
  // A missing or unusable record is replaced by an empty table.
  if (record.kind() != Value::Kind::table) record = Value::table();
  // Keyed by server id, so another visit renews the time and adds no duplicate.
  record.set(std::to_string(sid), Value::table({{"sid", sid}, {"time", me::nowMs()}}));
  client().settings.setLastServerList(account, toJson(record));
}
