// The account server: who may play, and as which lord on each server. The small services beside it answer
// here as well.
//
//   practice/data/account.json  by path: what is always the same
//   practice/data/players.json  accounts that exist from the beginning; their lords with fields of ROLE_INFO.
//                               Their passwords are their names, sealed as crypt(5) does it
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "practice/Answers.h"
#include "practice/World.h"

class Accounts {
 public:
  using Worlds = std::map<int64_t, World>;  // by server
  Accounts(const std::filesystem::path& folder, const Answers& answers, Worlds& worlds);

  /// Nothing for a path that nobody knows.
  Value reply(const std::string& path, const WebQuery& query);
  /// In place of what is always the same.
  Value ordered = Value::table();
  /// The password that a request has set, which nobody can read. The journal has it, and gives it back.
  std::string sealed;

  /// Who signs in with that; null for a stranger.
  Lord* lordOf(const Value& login);

 private:
  struct Account {
    std::string password;           // sealed
    std::map<int64_t, Lord> lords;  // by server
  };
  /// A new one where there is none. `info`: what an old player brings.
  Lord& lordOf(const std::string& account, int64_t sid, const Value& info = {});

  Value login(const std::string& name, const std::string& password, int64_t sid);
  Value signedIn(const std::string& name, int64_t sid);
  Value enrol(const std::string& name, const std::string& password);
  Value registered(const std::string& name, const std::string& password);
  Value enrolGuest(int64_t sid);
  Value bind(const std::string& name, int64_t sid);
  Value changePassword(const std::string& name, const std::string& password, const std::string& wanted);
  void setPassword(const std::string& name, const std::string& password);
  bool isRight(const std::string& name, const std::string& password) const;
  Value lordsOf(const std::string& name) const;
  Value checked(const std::string& path, std::string text) const;

  const Answers& answers_;
  Worlds& worlds_;
  const Value fixed_;
  std::map<std::string, Account, std::less<>> all_;
  std::map<std::string, Lord*, std::less<>> tokens_;
  int64_t lastUid_ = 100'000;
};
