// The account server: who may play, and as which lord on each server. The small services beside it answer
// here as well.
//
//   practice/data/account.json  by path: what is always the same
//   practice/data/players.json  accounts that exist from the beginning; their lords with fields of Role.h.
//                               Their passwords are their names, sealed as crypt(5) does it
//                               New ones follow the last, as lords are remembered by their numbers
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "practice/Answers.h"
#include "practice/World.h"

class Accounts {
 public:
  using Worlds = std::map<int64_t, World>;  // by server
  Accounts(const std::filesystem::path& folder, const Answers& answers, Worlds& worlds);

  /// What anybody may read, and nothing for other paths.
  Value page(const std::string& path, const WebQuery& query) const;
  /// The answer to what changes something. Nothing for a path that nobody knows.
  Value reply(const std::string& path, const WebQuery& query);
  /// In place of what is always the same.
  Value ordered = Value::table();
  /// What a request has sealed, or drawn so that nobody can guess it. The journal has this instead of the
  /// secrets that came with the request, and gives it back.
  Value kept = Value::table();
  static bool isSecret(std::string_view field);

  /// The passwords that a player has written.
  struct Sealed {
    std::string said = {};    // as the known one is, so that the two can be compared
    std::string wanted = {};  // the new one
  };
  /// Seals those of a request. It takes a while, and any thread may do it. Nothing for requests without one.
  std::function<Sealed()> sealing(const std::string& path, const WebQuery& query) const;
  /// What that has returned, for the reply that follows.
  Sealed sealed = {};

  /// What everybody has once all that goes on is finished, and that again.
  Value handOver();
  void restore(const Value& left);

  /// Who signs in with that; null for a stranger.
  Lord* lordOf(const Value& login);

 private:
  struct Account {
    std::string password;           // sealed
    std::map<int64_t, Lord> lords;  // by server
  };
  /// A new one where there is none. `info`: what an old player brings.
  Lord& lordOf(const std::string& account, int64_t sid, const Value& info = {});

  int64_t serverOf(int64_t sid) const;
  std::string keep(std::string_view what, const std::function<std::string()>& make);
  Value login(const std::string& name, int64_t sid);
  Value signedIn(const std::string& name, int64_t sid);
  Value enrol(const std::string& name, const std::string& password);
  Value registered(const std::string& name, const std::string& password);
  Value enrolGuest(int64_t sid);
  std::string outsider(const WebQuery& query);
  std::string freshName(std::string_view kind) const;
  Value bind(const std::string& name, int64_t sid);
  Value changePassword(const std::string& name, const std::string& password, const std::string& wanted);
  void setPassword(const std::string& name, const std::string& password);
  bool isRight(const std::string& name) const;
  Value lordsOf(const std::string& name) const;
  Value checked(const std::string& path, std::string text) const;

  const Answers& answers_;
  Worlds& worlds_;
  const Value fixed_;
  std::map<std::string, Account, std::less<>> all_;
  std::map<std::string, Lord*, std::less<>> tokens_;
  int64_t lastUid_ = 100'000;
};
