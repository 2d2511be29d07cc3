// A server to play against on this machine. It speaks the real protocols: account server (Accounts.h), game
// server, cross server, patches and text check, all on one free port. Features (Feature.h) carry orders out;
// what needs no code is answered by what stands in the data (Answers.h).
//
// Nothing of this is saved. A journal has each order with its time instead; the server carries them all out
// again when it starts. So all that a feature does follows from the orders: it asks serverNow() for the time
// and serverChance() for luck.
//
// A new release has other rules. It begins with what the last one has left of each lord (Memory.h), and with
// a fresh journal; the old one stays beside it. So does a server whose journal has become long.
#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "folders.h"
#include "practice/Accounts.h"
#include "practice/Answers.h"
#include "practice/Journal.h"
#include "practice/Listener.h"
#include "practice/World.h"
#include "protocol/Message.h"

class PracticeServer {
 public:
  explicit PracticeServer(std::filesystem::path folder = PRACTICE_DIR, int port = 0);
  ~PracticeServer();

  /// The account server's address, from which a client learns all others: "http://127.0.0.1:40123".
  std::string url() const;
  int port() const { return listener_.port(); }
  /// Carries out what stands there, and writes there from now on. `release`: another one for other rules.
  void recall(const std::filesystem::path& journal, const std::string& release = "");
  /// The last that it does: finishes what goes on, and leaves what everybody has to the next release.
  void leave();
  /// Hears every message to a player, also the recalled ones.
  std::function<void(std::string_view)> told;
  void poll(std::chrono::milliseconds wait = {});

  /// Its clock moves by `pass` alone, however slow the machine is.
  bool standsStill = false;
  /// Whether everybody on this machine may give it the orders below, as scripts do:
  /// /practice/heard?with=PING.
  bool obeysScripts = true;
  /// What tests and scripts may ask of it; false if it is not so, or not yet.
  ///
  ///   heard PING                  such a command has arrived since this was last asked
  ///   command SHOP_BUY JSON       as if every player had sent it
  ///   as Tovar SHOP_BUY JSON      as if that lord had sent it, whom nobody plays
  ///   finish, finish Tovar        what players have begun is done, or what that lord has
  ///   mail JSON                   every player gets it
  ///   pass 600                    so many seconds go by for the server, with all that they bring
  ///   hold                        from now on what takes time is not done before `finish` or a speed-up,
  ///                               however slow the machine is
  ///   slow 500                    players get each answer so many milliseconds late
  ///   cut                         all links to players break
  ///   away, back                  nobody gets an answer meanwhile
  ///   answer /checkUpdate JSON    another answer of the account server
  ///   send ROLE_NOTICE JSON       a message to every player
  ///   crash                       it does so by itself, a moment later
  ///   play a rally gathers        what practice/day.h has for that step, or for "the account"
  bool order(std::string_view what, std::string_view with = "");
  /// What went wrong since this was last asked: commands that nobody has answered, "SHOP_BUY SHOP_INIT", and
  /// problems. Scripts fail on them.
  std::string unanswered();

 private:
  class Player;

  // ---- time and memory
  int64_t timeNow();
  /// If the machine has slept, players sign in anew: they would take the countdowns of those hours for new
  /// ones.
  void wakeUp();
  /// To that time, however long nobody has played.
  void advance(int64_t to);
  /// Does what is due until then, each at its time.
  void liveUntil(int64_t to);
  /// Time, luck and verdict of the next order.
  void startOrder(int64_t time);
  /// Carries out an order that comes now. Then it is remembered, or forgotten if it was nobody's.
  void take(const std::function<void()>& order);
  void remember(const std::string& who, std::string what = "");
  void forget();
  void beginAnew(const std::filesystem::path& journal) const;

  // ---- what players send
  Listener::Reply answer(const Listener::Request& request);
  /// What changes something, or may: it is written down.
  Listener::Reply act(const Listener::Request& request);
  Listener::Reply reply(const Listener::Request& request);
  void hear(Player& player, const Message& message);
  bool obey(Player& player, const Message& order);

  const std::filesystem::path folder_;
  Answers answers_;
  Accounts::Worlds worlds_;
  Accounts accounts_;
  std::vector<Player*> players_;
  Journal journal_;
  std::filesystem::path left_;  // what it leaves
  std::string release_;
  bool recalls_ = false;
  int64_t ahead_ = 0;     // of the machine's clock
  int64_t midnight_ = 0;  // the next
  int64_t awake_ = 0;     // the last day on which it is known to have run
  int64_t begun_ = 0;     // when the order came
  uint32_t orders_ = 0;
  int64_t lastLink_ = 0;

  // ---- what scripts have ordered
  std::set<std::string> heard_, unanswered_;
  bool away_ = false, holds_ = false;
  int64_t late_ = 0;  // milliseconds
  void forgetScripts();
  Lord* lordNamed(std::string_view name);

  Listener listener_;  // ends first: with it all players leave
};
