// What the network tests share.
#pragma once

#include <utility>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <chrono>
#include <string>

/// Lets client and server work by turns until `done` holds; false when it takes too long.
template <class Done, class... Polled>
bool runUntil(Done done, Polled&... polled) {
  const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(3);  // the machine may be busy
  while (!done()) {
    if (std::chrono::steady_clock::now() > limit) return false;
    (polled.poll(), ...);
  }
  return true;
}

/// Lets them work for a while in which nothing should happen.
template <class... Polled>
void runOn(Polled&... polled) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(30);
  runUntil([&] { return std::chrono::steady_clock::now() > end; }, polled...);
}

/// Says the same to everybody, whatever they ask: once, and hangs up, or for ever. With nothing to say it
/// keeps silent.
class RudeServer {
 public:
  explicit RudeServer(std::string head, std::string endless = "")
      : head_(std::move(head)), endless_(std::move(endless)) {
    acceptor_.async_accept(socket_, [this](auto error) {
      if (!head_.empty())
        socket_.async_read_some(boost::asio::buffer(question_), [this](auto, size_t) { say(head_); });
    });
  }
  int port() const { return acceptor_.local_endpoint().port(); }
  void poll() { io_.poll_one(); }

 private:
  using Tcp = boost::asio::ip::tcp;

  void say(const std::string& text) {
    boost::asio::async_write(socket_, boost::asio::buffer(text), [this](auto error, size_t) {
      if (error || endless_.empty()) return socket_.close();
      say(endless_);
    });
  }

  std::string head_, endless_;
  char question_[1024];
  boost::asio::io_context io_;
  Tcp::acceptor acceptor_{io_, {boost::asio::ip::address_v4::loopback(), 0}};
  Tcp::socket socket_{io_};
};
