/*
 * Opens a connection in steps driven by the game's frames: a detached thread looks up the name,
 * then connecting, the handshake and the traffic run as handlers inside Link::poll(). A link
 * reports through onOpen and its line's onText and onEnd, which connect() ties to the game's
 * callbacks. An open link that is closed moves to leaving_ and is polled there, mute, until it has
 * ended or its time is up.
 */
#include "engine/net/WebSocket.h"

#include <curl/curl.h>

#include <atomic>
#include <boost/asio/connect.hpp>
#include <thread>

#include "engine/net/TextLink.h"

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;
using boost::beast::error_code;
using SteadyClock = std::chrono::steady_clock;

namespace {

constexpr auto kFrameShare = std::chrono::milliseconds(5);  // a flood of messages must not stop the game
constexpr auto kTimeToLeave = std::chrono::seconds(2);

// Shared by the thread and the link, so either may finish first. The flag is set last and read
// first: once it is true, the result and the error are complete.
struct Lookup {
  tcp::resolver::results_type found;
  error_code error;
  std::atomic<bool> done = false;
};

/// Asks the system in a thread of its own, since that may take many seconds and can't be called off.
std::shared_ptr<Lookup> lookUp(std::string host, std::string port) {
  auto lookup = std::make_shared<Lookup>();
  std::thread([=] {
    asio::io_context io;
    lookup->found = tcp::resolver(io).resolve(host, port, lookup->error);
    lookup->done = true;
  }).detach();
  return lookup;
}

std::string partOf(CURLU* address, CURLUPart part) {
  char* text = nullptr;
  curl_url_get(address, part, &text, 0);
  std::string copy = text ? text : "";
  curl_free(text);
  return copy;
}

}  // namespace

struct WebSocket::Link {
  // Reports nothing itself, since connect() sets onEnd only afterwards; a bad address leaves host
  // empty, which poll() turns into a failure.
  Link(const std::string& url, const WebSocketLimits& limits)
      : line(std::make_shared<TextLink>(tcp::socket(io), limits.message)),
        deadline(SteadyClock::now() + limits.connect) {
    line->stream.set_option(websocket::stream_base::timeout{limits.connect, limits.silence, true});
    CURLU* address = curl_url();
    if (!curl_url_set(address, CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) &&
        partOf(address, CURLUPART_SCHEME) == "ws") {
      const std::string port = partOf(address, CURLUPART_PORT), query = partOf(address, CURLUPART_QUERY);
      host = partOf(address, CURLUPART_HOST);
      target = partOf(address, CURLUPART_PATH) + (query.empty() ? "" : "?" + query);
      lookup = lookUp(host, port.empty() ? "80" : port);
      // The port joins host only after the lookup, which takes the two apart. Port 8080, path
      // /chat and query x=1 end up as "host:8080" and "/chat?x=1".
      if (!port.empty()) host += ":" + port;
    }
    curl_url_cleanup(address);
  }

  asio::io_context io{1};
  std::shared_ptr<TextLink> line;
  std::shared_ptr<Lookup> lookup;
  std::string host, target;          // no host: the address can't be used
  SteadyClock::time_point deadline;  // for opening, later for leaving
  bool open = false;
  Callback<void()> onOpen;

  void poll() {
    if (host.empty()) return fail("not an address like ws://host:port/path");
    if (lookup && lookup->done) dial(*std::exchange(lookup, nullptr));
    // A context that ran out of work counts as stopped, and would run nothing more without this.
    io.restart();
    const auto until = SteadyClock::now() + kFrameShare;
    while (io.poll_one() && SteadyClock::now() < until) {
    }
    if (!open && SteadyClock::now() > deadline) fail("no connection in time");
  }

  void dial(const Lookup& found) {
    if (found.error) return fail(found.error.message());
    asio::async_connect(line->stream.next_layer(), found.found,
                        [this](error_code error, const tcp::endpoint&) {
                          if (error) return fail(error.message());
                          line->stream.async_handshake(host, target, [this](error_code error) {
                            if (error) return fail(error.message());
                            open = true;
                            line->begin();
                            onOpen();
                          });
                        });
  }

  void fail(const std::string& reason) { std::exchange(line->onEnd, nullptr)(reason); }
};

// Clears the callbacks that hold this object, since poll() may still hold the link when a callback
// destroys it.
WebSocket::~WebSocket() { close(); }

void WebSocket::connect(const std::string& url) {
  close();
  link_ = std::make_shared<Link>(url, limits_);
  link_->onOpen = [this] { onConnected(); };
  link_->line->onText = [this](std::string_view text) { onMessage(text); };
  link_->line->onEnd = [this](const std::string& reason) {
    // Cleared before the report, so that the callback finds no connection and may call connect()
    // itself.
    const auto ended = std::exchange(link_, nullptr);
    (ended->open ? onClosed : onFailed)(reason);
  };
}

bool WebSocket::isConnected() const { return link_ && link_->open; }
bool WebSocket::isConnecting() const { return link_ && !link_->open; }

bool WebSocket::send(std::string text) {
  if (!isConnected()) return false;
  link_->line->send(std::move(text));
  return true;
}

void WebSocket::close() {
  const auto link = std::exchange(link_, nullptr);
  if (!link) return;
  link->onOpen = nullptr;
  link->line->onText = nullptr;
  link->line->onEnd = nullptr;
  if (!link->open) return;
  link->line->close();
  // Ends the waiting early: a deadline at the clock's zero has already passed, so poll() drops the
  // link. The bare pointer avoids a cycle, as the link owns the line that holds this function.
  link->line->onEnd = [link = link.get()](const std::string&) { link->deadline = {}; };
  link->deadline = SteadyClock::now() + kTimeToLeave;
  leaving_ = link;
}

void WebSocket::poll() {
  if (leaving_) leaving_->poll();
  if (leaving_ && SteadyClock::now() > leaving_->deadline) leaving_ = nullptr;
  if (const auto link = link_) link->poll();  // a callback may replace the link, or end this object
}
