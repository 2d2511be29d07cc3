/*
 * Answers HTTP requests and WebSocket peers on one loopback port, with an io_context that runs
 * only inside poll(). Once open() has the port, accept() renews itself after every connection and
 * hands the socket to a Visit, which reads, answers, and reads again while the client keeps the
 * connection. The pending handler holds the Visit by shared_ptr, so the visit ends when nothing is
 * pending. An upgrade moves the socket on into a TextLink, whose onText owns the Peer. A slow
 * reply is reckoned in the one-thread pool `aside` and posted back to io.
 */
#include "practice/Listener.h"

#include <utility>

#include <boost/asio/post.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/beast/http.hpp>
#include <optional>

#include "engine/net/TextLink.h"
#include "engine/net/url.h"

namespace asio = boost::asio;
namespace http = boost::beast::http;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;
using boost::beast::error_code;

/// The longest order has some kilobytes. Whoever sends more than this at a time is hung up on.
constexpr size_t mostHeard = 64 << 10;
/// So is who leaves as much unread: an order of some bytes can have a long answer.
constexpr size_t mostUnread = 8 << 20;

// Members end in reverse order: the pool joins its thread while io, to which that thread posts,
// still exists.
struct Listener::Server {
  asio::io_context io{1};
  tcp::acceptor acceptor{io};
  asio::steady_timer pause{io};
  Answer answer;
  Welcome welcome;
  asio::thread_pool aside{1};  // ends first

  void open(int port);
  void accept();
};

void Listener::Server::open(int port) try {
  acceptor = tcp::acceptor(io, {asio::ip::address_v4::loopback(), uint16_t(port)});
} catch (const boost::system::system_error&) {
  // Port 0 has nothing left to fall back to, so its error goes on to the caller; this also ends
  // the recursion.
  if (!port) throw;
  open(0);
}

void Listener::Peer::send(std::string text) {
  // The link owns the peer through onText, so the peer holds the link weakly; otherwise the two
  // would keep each other alive.
  const auto link = link_.lock();
  if (!link) return;
  link->send(std::move(text));
  if (link->unsent() > mostUnread) link->cut();
}

void Listener::Peer::close() {
  if (auto link = link_.lock()) link->close();
}

/// One connection that asks, and may turn into a WebSocket.
struct Listener::Visit : std::enable_shared_from_this<Visit> {
  Visit(Server& server, tcp::socket socket) : server(server), socket(std::move(socket)) {}

  Server& server;
  tcp::socket socket;
  // Outlives the single request, since a read may already fetch the start of the next one.
  boost::beast::flat_buffer received;
  std::optional<http::request_parser<http::string_body>> parser;
  http::response<http::string_body> response;

  void read() {
    parser.emplace();
    parser->body_limit(mostHeard);
    http::async_read(socket, received, *parser, [self = shared_from_this()](error_code error, size_t) {
      if (!error) self->answer(self->parser->get());
    });
  }

  /// Any page that somebody looks at can make his browser ask here, even under a name of its own.
  static bool isFromBrowser(const http::request<http::string_body>& message) {
    const auto host = message[http::field::host];
    // The colon counts: "localhost:80" passes, but "localhost.example:80" doesn't, nor does a host
    // without a port.
    return message.count(http::field::origin) || message.count(http::field::referer) ||
           message.count("Sec-Fetch-Site") ||
           !(host.starts_with("127.0.0.1:") || host.starts_with("localhost:"));
  }

  void answer(const http::request<http::string_body>& message) {
    Request request{std::string(message.method_string()), {}, {}, message.body()};
    const std::string_view target(message.target().data(), message.target().size());
    // For "/a?x=1&y" mark is 2: the path is "/a", then come "x" with "1" and "y" with nothing
    // after it. The min() calls turn npos into the end of the text. Of a repeated key the last
    // value stays.
    const size_t mark = std::min(target.find('?'), target.size());
    request.path = urlDecode(target.substr(0, mark));
    for (std::string_view rest = target.substr(std::min(mark + 1, target.size())); !rest.empty();) {
      const std::string_view field = rest.substr(0, rest.find('&'));
      rest.remove_prefix(std::min(field.size() + 1, rest.size()));
      const size_t equals = std::min(field.find('='), field.size());
      request.query[urlDecode(field.substr(0, equals))] =
          urlDecode(field.substr(std::min(equals + 1, field.size())));
    }

    // Stands where there is no Answer, and for an upgrade where Welcome is missing or returns no
    // peer.
    Reply reply{404, "text/plain", "not found"};
    if (isFromBrowser(message)) {
      reply.status = 403;
    } else if (websocket::is_upgrade(message)) {
      if (auto peer = server.welcome ? server.welcome(request) : nullptr) {
        auto link = std::make_shared<TextLink>(std::move(socket), mostHeard);
        peer->link_ = link;
        link->onText = [peer = std::shared_ptr<Peer>(std::move(peer))](std::string_view text) {
          peer->onMessage(text);
        };
        // The socket no longer belongs to the visit, so respond() must not follow.
        return link->stream.async_accept(message, [link](error_code error) {
          if (!error) link->begin();
        });
      }
    } else if (server.answer) {
      reply = server.answer(request);
    }
    respond(std::move(reply));
  }

  void respond(Reply reply) {
    if (reply.later)  // the other thread keeps nothing of the visit, which ends on this one
      return asio::post(server.aside, [self = shared_from_this(), later = std::move(reply.later)]() mutable {
        // Fetched before self moves on; that move leaves the hold on the visit to the handler that
        // io runs.
        asio::io_context& io = self->server.io;
        asio::post(io, [self = std::move(self), answer = later()] { self->respond(answer()); });
      });
    if (reply.status == hangUp) return socket.close();
    response = {http::status(reply.status), parser->get().version(), std::move(reply.body)};
    response.set(http::field::content_type, reply.type);
    response.keep_alive(parser->get().keep_alive());
    response.prepare_payload();
    http::async_write(socket, response, [self = shared_from_this()](error_code error, size_t) {
      if (!error && self->response.keep_alive()) self->read();
    });
  }
};

void Listener::Server::accept() {
  acceptor.async_accept([this](error_code error, tcp::socket socket) {
    if (error) {  // too many are there: trying at once would keep it from all else
      pause.expires_after(std::chrono::milliseconds(100));
      return pause.async_wait([this](error_code) { accept(); });
    }
    socket.set_option(tcp::no_delay(true), error);
    std::make_shared<Visit>(*this, std::move(socket))->read();
    accept();
  });
}

Listener::Listener(Answer answer, Welcome welcome, int port) : server_(std::make_unique<Server>()) {
  server_->open(port);
  server_->answer = std::move(answer);
  server_->welcome = std::move(welcome);
  // Only begins to wait: no handler runs before the first poll().
  server_->accept();
}

Listener::~Listener() = default;

int Listener::port() const { return server_->acceptor.local_endpoint().port(); }

void Listener::poll(std::chrono::milliseconds wait) {
  // Waits for one handler at most; the poll() below then does whatever else is ready without
  // waiting.
  if (wait.count() > 0) server_->io.run_one_for(wait);
  server_->io.poll();
}
