// A server to play against on this machine. It speaks the real protocols: account server, game server, cross
// server, patches and text check, all on one free port. Features (Feature.h) play along; what needs no code
// is answered by what stands in the data.
//
//   practice/data/account.json  by path: what the account server answers
//   practice/data/players.json  accounts that exist from the beginning; their lords with fields of ROLE_INFO.
//                               Their passwords are their names, sealed as crypt(5) does it
//   practice/data/game/*.json   by command: the messages that answer it, each with its content
//   practice/files              what is downloaded, below /files/; the folder "update" is also "update.zip"
//
//   {"CITY_P_SOLDIER": {
//     "change ROLE_INFO": {"food": 900},
//     "CITY_P_SOLDIER": {"buildIndex": "$c.index", "num": "$c.num", "time": 5000},
//     "ROLE_NOTICE": [{"id": 1}, {"id": 2}]}}
//
// A list sends the message several times; {} says that a command needs no answer. "change" sends nothing: the
// message has these fields for this player from then on. "pay": [[9008, 20]] takes goods, or refuses and ends
// the answer; "give" hands them out. "$c.FIELD" is what the command says, "$now+5000" the server's time in
// milliseconds; "$uid", "$sid", "$token" and "$account" are the player's, "$host/PATH" and "$port" this
// server's.
//
// Nothing of this is saved. A journal has each order with its time instead, a line each; the server carries
// them all out again when it starts. So all that a feature does follows from the orders: it asks serverNow()
// for the time and serverChance() for luck.
#pragma once

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "folders.h"
#include "practice/Listener.h"
#include "practice/Lord.h"
#include "practice/World.h"
#include "protocol/Message.h"

class PracticeServer {
 public:
  explicit PracticeServer(std::filesystem::path folder = PRACTICE_DIR, int port = 0);
  ~PracticeServer();

  /// The account server's address, from which a client learns all others: "http://127.0.0.1:40123".
  std::string url() const;
  int port() const { return listener_.port(); }
  /// Carries out what stands there, and writes there from now on.
  void recall(const std::filesystem::path& journal);
  /// Where the line begins that it carries out meanwhile; -1: none.
  std::atomic<int64_t> recalled = -1;
  /// Hears every message to a player, also the recalled ones.
  std::function<void(std::string_view)> told;
  void poll(std::chrono::milliseconds wait = {});

  /// What tests and scripts may ask of it; false if it is not so, or not yet.
  ///
  ///   heard PING                  such a command has arrived since this was last asked
  ///   command CITY_P_SOLDIER JSON  as if every player had sent it
  ///   as Tovar CITY_P_SOLDIER JSON   as if that lord had sent it, whom nobody plays
  ///   finish, finish Tovar        what players have begun is done, or what that lord has
  ///   mail JSON                   every player gets it
  ///   pass 600                    so many seconds go by for the server, with all that they bring
  ///   hold                        from now on nothing is done before `finish`, however slow the machine is
  ///   slow 500                    players get each answer so many milliseconds late
  ///   cut                         all links to players break
  ///   away, back                  nobody gets an answer meanwhile
  ///   answer /checkUpdate JSON    another answer of the account server
  ///   send ROLE_NOTICE JSON       a message to every player
  ///   play a rally gathers        what practice/day.h has for that step, or for "the account"
  bool order(std::string_view what, std::string_view with = "");
  /// Commands that nobody has answered since this was last asked: "SHOP_BUY SHOP_INIT". Scripts fail on them.
  std::string unanswered();

 private:
  struct Account {
    std::string password;           // sealed: nobody can read it
    std::map<int64_t, Lord> lords;  // by server
  };
  class Player;

  /// That account's on that server; a new one where there is none. `info`: what an old player brings.
  Lord& lordOf(const std::string& account, int64_t sid, const Value& info = {});

  // ---- time and memory
  /// Does what is due until then, each at its time.
  void advance(int64_t to);
  void beginOrder(int64_t now);
  /// `who`: the path of a web request, or a link by its number. It says nothing when it ends.
  void note(std::string_view who, std::string_view what);
  void note(const Listener::Request& request);
  void write(const std::string& line);
  void openJournal();

  // ---- account server
  Listener::Reply answer(const Listener::Request& request);
  Value accountReply(const std::string& path, const std::function<std::string(const char*)>& query);
  Value signedIn(const std::string& name, int64_t sid);
  Value registered(const std::string& name, const std::string& password);
  void setPassword(Account& account, const std::string& password);
  bool isRight(const Account& account, const std::string& password) const;
  std::string freshName(std::string_view kind);
  Listener::Reply file(const std::string& path) const;

  // ---- game server
  void hear(Player& player, const Message& message);
  bool carryOut(Player& player, const Message& order);
  void reply(Player& player, std::string_view command, const Value& c);
  Lord* lordOf(const Value& login);
  /// What the data say, with what has changed since.
  Value content(std::string_view message, const Value& data, const Lord* lord, const Value& c) const;
  Value filled(const Value& data, const Lord* lord, const Value& c) const;

  std::filesystem::path folder_;
  Value account_, game_;
  Value ordered_ = Value::table();   // answers of the account server that an order has set
  std::map<int64_t, World> worlds_;  // by server
  std::map<std::string, Account, std::less<>> accounts_;
  std::map<std::string, Lord*, std::less<>> tokens_;
  std::vector<Player*> players_;
  std::set<std::string> heard_, unanswered_;
  int64_t lastUid_ = 100'000;
  int64_t midnight_ = 0;  // the next
  bool away_ = false;
  bool holds_ = false;
  int64_t late_ = 0;  // milliseconds
  std::ofstream journal_;
  std::filesystem::path journalPath_;
  std::uintmax_t written_ = 0;  // bytes of whole lines
  std::string unwritten_;       // what the disk has no room for
  bool recalls_ = false;
  int64_t begun_ = 0;     // when the order came
  std::string password_;  // that it has set, sealed
  uint32_t orders_ = 0;
  int64_t lastLink_ = 0;
  Listener listener_;
};
