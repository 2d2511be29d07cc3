// An open WebSocket connection, either end of it. Brings in Boost.Beast: for .cpp files only.
#pragma once

#include <utility>

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/lifetime.h"

class TextLink : public std::enable_shared_from_this<TextLink> {
 public:
  using Socket = boost::asio::ip::tcp::socket;

  TextLink(Socket socket, size_t largestMessage);

  boost::beast::websocket::stream<Socket> stream;  // for the handshake
  Callback<void(std::string_view text)> onText;
  Callback<void(const std::string& reason)> onEnd;

  /// After the handshake: what has been sent goes out, and texts arrive.
  void begin();
  void send(std::string text);
  /// Bytes that the other end has not taken yet.
  size_t unsent() const { return unsent_; }
  /// Ends the connection once everything has been sent.
  void close();
  /// Ends it at once.
  void cut();

 private:
  void read();
  void write();
  void end(const std::string& reason);

  boost::beast::flat_buffer received_;
  std::deque<std::string> sending_;
  size_t unsent_ = 0;
  bool open_ = false, closing_ = false;
};
