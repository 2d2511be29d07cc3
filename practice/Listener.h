// A small web server for this machine only: it answers requests and talks with WebSocket peers, all on one
// port. Browsers get no answer. Everything happens inside poll(), but for what takes long (Reply::later).
#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

class TextLink;

class Listener {
 public:
  struct Request {
    std::string method, path;
    std::map<std::string, std::string> query;  // decoded
    std::string body;
  };
  static constexpr int hangUp = 0;  // a status: the connection ends without an answer
  struct Reply {
    int status = 200;
    std::string type = "application/json";
    std::string body;
    /// In place of all these: reckons what takes long, on another thread and one after the other, while all
    /// else goes on. The function that it returns answers then, inside poll() again.
    std::function<std::function<Reply()>()> later = {};
  };

  /// The server's side of one WebSocket connection; it lives exactly as long as the connection.
  class Peer {
   public:
    Peer() = default;
    Peer(const Peer&) = delete;
    virtual ~Peer() = default;

    virtual void onMessage(std::string_view text) = 0;
    /// Not yet in the constructor: the client speaks first.
    void send(std::string text);
    /// What has been sent still goes out.
    void close();

   private:
    friend class Listener;
    std::weak_ptr<TextLink> link_;
  };

  using Answer = std::function<Reply(const Request&)>;
  /// Makes the peer for a new connection; none refuses it.
  using Welcome = std::function<std::unique_ptr<Peer>(const Request&)>;

  /// On that port, or on a free one if it is taken.
  explicit Listener(Answer answer, Welcome welcome = {}, int port = 0);
  ~Listener();

  int port() const;
  /// Does what there is to do; waits for it if asked to.
  void poll(std::chrono::milliseconds wait = {});

 private:
  struct Server;
  struct Visit;
  std::unique_ptr<Server> server_;
};
