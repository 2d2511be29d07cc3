// A connection that carries text both ways. It may be opened again and again, and reports only in poll().
#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/lifetime.h"

struct WebSocketLimits {
  std::chrono::milliseconds connect = std::chrono::seconds(10);
  std::chrono::milliseconds silence =
      std::chrono::seconds(30);  // without any sign of life; it asks for one by itself
  size_t message = 16 << 20;     // bytes
};

class WebSocket {
 public:
  explicit WebSocket(WebSocketLimits limits = {}) : limits_(limits) {}
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;

  Callback<void()> onConnected;
  Callback<void(std::string_view text)> onMessage;
  /// An open connection has ended, but not by close().
  Callback<void(const std::string& reason)> onClosed;
  /// The connection that was asked for could not be opened.
  Callback<void(const std::string& reason)> onFailed;

  /// Opens "ws://host:port/path". A connection that stands is closed first.
  void connect(const std::string& url);
  bool isConnected() const;
  bool isConnecting() const;
  /// False when no connection is open. The text must be UTF-8.
  bool send(std::string text);
  /// What has been sent still goes out; nothing is reported any more.
  void close();

  void poll();

 private:
  struct Link;
  WebSocketLimits limits_;
  std::shared_ptr<Link> link_, leaving_;
};
