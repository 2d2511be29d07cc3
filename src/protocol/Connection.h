// What carries messages to a server and back.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Listeners.h"
#include "engine/core/lifetime.h"
#include "protocol/Message.h"

class WebSocket;

enum NetEvent : int {
  NET_EVT_CONNECTED,
  NET_EVT_ERROR,         // could not be opened, or has ended outside play
  NET_EVT_RECONNECTING,  // lost during play; it is opening again and signs in by itself
  NET_EVT_INTERRUPTED,   // lost during play for good, until somebody calls reconnect()
};

class Connection : public Living {
 public:
  /// `patience`: how long the player's state may take to come after signing in.
  explicit Connection(std::chrono::milliseconds betweenTries = std::chrono::seconds(2),
                      std::chrono::milliseconds patience = std::chrono::seconds(20));
  ~Connection() override;

  /// Opens "ws://host:port/"; a connection that stands is closed first. A state event tells how it went.
  void connect(const std::string& address);
  bool isConnected() const;
  /// Whether a command would reach the server now.
  bool canSend() const { return onSend || isConnected(); }
  /// It is opening, or will try again by itself.
  bool isConnecting() const;
  /// Without an open connection the message is dropped. An answer never arrives before this returns.
  void send(const Message& message);
  /// Ends the connection and forgets who was signed in, so that it does not open again by itself.
  void close();
  /// Opens a connection again that was interrupted during play, and signs in: the player's "try again".
  void reconnect();
  void poll();

  /// Every message that arrives, in order. Returns the key that removes the listener.
  uint64_t addMsgListener(Owned<void(const Message&)> listener) { return messages_.add(std::move(listener)); }
  void removeMsgListener(uint64_t key) { messages_.remove(key); }
  uint64_t addStateListener(Owned<void(NetEvent)> listener) { return states_.add(std::move(listener)); }
  void removeStateListener(uint64_t key) { states_.remove(key); }

  /// Whether the server has been silent since an order was sent. If the link breaks now, nobody knows what
  /// has become of that.
  bool isOrderInDoubt() const { return isOrderInDoubt_; }

  /// May it sign in again by itself? Only once, until the player's state is back and sets this again.
  bool auto_reconnect = true;
  /// The network-interrupted state is shown; no scene is built meanwhile.
  bool bShowNetInterrupt = false;

  // ---- for tests and message scripts, which play the server without a socket
  Callback<void(const Message&)> onSend;  // if set, takes every message instead
  void receive(const Message& message);
  void report(NetEvent event) { states_.tell(event); }

 private:
  void lost();
  void interrupt();
  void open();

  std::chrono::milliseconds betweenTries_, patience_;
  std::unique_ptr<WebSocket> socket_;
  std::string address_;
  Value login_;  // what the last sign-in sent
  bool playing_ = false, isOrderInDoubt_ = false;
  int triesLeft_ = 0;
  std::optional<std::chrono::steady_clock::time_point> nextTry_;
  std::optional<std::chrono::steady_clock::time_point> stateDue_;  // without it a city only looks alive
  Listeners<const Message&> messages_;
  Listeners<NetEvent> states_;
};

/// The one to the player's own server, and the one to that of a cross-server event.
struct Connections {
  Connection game, cross;
};
