/*
 * Keeps one WebSocket to a server and restores it when it is lost during play. Incoming text is
 * parsed and goes through receive() to the listeners; every loss goes through lost(), which
 * reports it, plans another try or gives up. Nothing waits by itself: planned tries and the
 * deadline for the player's state are only carried out by poll(), which must be called regularly.
 */
#include "protocol/Connection.h"

#include <utility>

#include "engine/core/report.h"
#include "engine/net/WebSocket.h"
#include "protocol/Names.h"
#include "protocol/build.h"

// The first try follows at once, the other two each wait betweenTries_ after a failure. When the
// third fails, the connection counts as interrupted.
static constexpr int triesAfterLoss = 3;

Connection::Connection(std::chrono::milliseconds betweenTries, std::chrono::milliseconds patience)
    : betweenTries_(betweenTries), patience_(patience), socket_(std::make_unique<WebSocket>()) {
  socket_->onConnected = [this] {
    // Signs in again before the listeners hear of the connection, so that their messages come
    // after it.
    if (playing_) send(build::AUTH_SIGN_RELOGIN(login_));
    report(NET_EVT_CONNECTED);
  };
  socket_->onMessage = [this](std::string_view text) {
    std::string error;
    const auto message = readMessage(text, &error);
    if (!message) return logLine(address_ + " sent what is no message: " + error);
#ifndef NDEBUG
    namesOf(message->t).expectThoseOf(message->c);
#endif
    receive(*message);
  };
  socket_->onClosed = socket_->onFailed = [this](const std::string& reason) {
    logLine(address_ + ": " + reason);
    lost();
  };
}

Connection::~Connection() = default;

bool Connection::isConnected() const { return socket_->isConnected(); }
bool Connection::isConnecting() const { return nextTry_ || socket_->isConnecting(); }

void Connection::connect(const std::string& address) {
  close();
  address_ = address;
  auto_reconnect = true;
  bShowNetInterrupt = false;
  open();
}

// Clears both timers, so that a try still planned or an old deadline can't disturb the new
// connection.
void Connection::open() {
  nextTry_.reset();
  stateDue_.reset();
  socket_->connect(address_);
}

void Connection::send(const Message& message) {
  if (message.t == MsgType::AUTH_SIGN_LOGIN) login_ = message.c;
  // Checked before sending, so an order that is dropped for want of a connection is not in doubt.
  if (canSend() && isOrder(message.t)) isOrderInDoubt_ = true;
  if (onSend)
    onSend(message);
  else if (!socket_->send(toJson(message)))
    logLine("not connected, so this is not sent: " + msgName(message.t));
  else if (message.t == MsgType::AUTH_SIGN_RELOGIN || message.t == MsgType::ROLE_INFO)
    stateDue_ = std::chrono::steady_clock::now() + patience_;
}

void Connection::close() {
  socket_->close();
  login_ = {};
  playing_ = false;
  nextTry_.reset();
  stateDue_.reset();
}

void Connection::receive(const Message& message) {
  // From here on a loss leads to reconnecting instead of NET_EVT_ERROR.
  if (message.t == MsgType::AUTH_ENTRY_GAME || message.t == MsgType::AUTH_SIGN_LOGIN) playing_ = true;
  if (message.t == MsgType::ROLE_INFO) stateDue_.reset();
  // Must come before the listeners are told: an order that one of them sends in reply has to stay
  // in doubt.
  isOrderInDoubt_ = false;
#ifdef NDEBUG
  messages_.tell(message);
#else
  messages_.tell({message.t, withNames(message.c, namesOf(message.t)), message.v});
#endif
}

void Connection::lost() {
  stateDue_.reset();
  if (!playing_) return report(NET_EVT_ERROR);
  if (bShowNetInterrupt) return;  // the server has refused to take the player back
  // Uses the permission up, so further losses before it is set again only spend the remaining
  // tries.
  if (std::exchange(auto_reconnect, false)) {
    triesLeft_ = triesAfterLoss;
    nextTry_ = std::chrono::steady_clock::now();
    report(NET_EVT_RECONNECTING);
  } else if (triesLeft_ > 0) {
    nextTry_ = std::chrono::steady_clock::now() + betweenTries_;
  } else {
    interrupt();
  }
}

void Connection::interrupt() {
  bShowNetInterrupt = true;
  report(NET_EVT_INTERRUPTED);
}

void Connection::reconnect() {
  if (!playing_) return;
  bShowNetInterrupt = false;
  // With auto_reconnect used up, a single failure now leads straight back to the interruption.
  triesLeft_ = 0;
  open();
}

void Connection::poll() {
  socket_->poll();
  const auto now = std::chrono::steady_clock::now();
  if (stateDue_ && now > *stateDue_) {
    logLine(address_ + " does not send the player's state");
    stateDue_.reset();
    socket_->close();
    if (!bShowNetInterrupt) interrupt();
  }
  if (!nextTry_ || now < *nextTry_) return;
  --triesLeft_;
  open();
}
