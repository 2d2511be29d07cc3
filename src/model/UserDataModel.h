#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Listeners.h"
#include "engine/core/lifetime.h"
#include "model/CfgStore.h"
#include "model/Host.h"
#include "model/Journey.h"
#include "protocol/Message.h"

class Connection;
class Step;
struct Connections;
struct State;
struct WorldMapData;

/// Of the player's state. Others talk and march all the time, which concerns few windows.
enum Part : unsigned { PART_PLAYER = 1, PART_CHAT = 2, PART_MAP = 4 };

/// What the servers' clocks say, in milliseconds; the offsets are counted from the game's clock.
struct ServerTime {
  int64_t systime = 0, sysoffset = 0;
  int64_t Cross_systime = 0, Cross_sysoffset = 0;
};

/// Everything that the client knows of one sign-in. A server's message first changes it by the rule of its
/// type, then every listener hears of the message. One exists at a time; a new sign-in starts with a new one.
State& state();
WorldMapData& mapRecords();

class UserDataModel : public Living {
  // Only the rules write these. Held by pointer, so that a new field concerns only files that use its family.
  friend State& state();
  friend WorldMapData& mapRecords();
  const std::unique_ptr<State> ownState_;
  const std::unique_ptr<WorldMapData> ownMap_;

 public:
  UserDataModel(Host& host, Connections& connections);
  ~UserDataModel();
  UserDataModel(const UserDataModel&) = delete;

  Host& host;
  Connections& connections;
  Journey journey;
  ServerTime serverTime;
  CfgStore cfgStore;

  void dispatchMsg(Message message, ServerKind from);

  /// What messages have changed, and what has been read, since somebody last looked here.
  unsigned partsChanged = 0, partsRead = 0;

  /// Hears every message from the next one on, after the state has changed. Returns the key that removes it.
  uint64_t addMsgListener(Owned<void(const Message&)> listener) {
    return listeners_.add(std::move(listener));
  }
  void removeMsgListener(uint64_t key) { listeners_.remove(key); }

  /// Messages that wait until the pop-up before them has closed. Each such pop-up plays the next one.
  std::deque<Message> msgControlQueue;
  void playNextMsg();

  /// Ends this sign-in: nobody hears anything any more, the connections close, and a second later the host
  /// restarts.
  void logoutAndRestart();

 private:
  struct Effect {
    std::vector<Step> steps;
    Part part;
  };
  std::unordered_map<MsgType, Effect> rules_;
  Listeners<const Message&> listeners_;
  uint64_t msgkey_ = 0, crosskey_ = 0;  // on the connections
};

UserDataModel& userDataModel();

// ---- the connections, for who signs in or looks after them; others use sendCommand()
Connection& gameConn();
Connection& crossConn();
Connection& connectionTo(ServerKind server);
