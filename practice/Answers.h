// What the server says without any code: practice/data/game has for each command the messages that answer it,
// each with its content.
//
//   {"CITY_P_SOLDIER": {
//     "note": {"index": "$c.index"},
//     "CITY_P_SOLDIER": {"buildIndex": "$c.index", "num": "$c.num", "time": 5000},
//     "ROLE_NOTICE": [{"id": 1}, {"id": 2}]}}
//
// A list sends the message several times; {} says that a command needs no answer. "note" sends nothing: the
// features find these fields in lord.noted. "pay": [[9008, 20]] takes goods, or refuses and ends
// the answer; "give" hands them out. "$c.FIELD" is what the command says, "$now+5000" the server's time in
// milliseconds; "$uid", "$sid", "$country", "$token" and "$account" are the player's, "$host/PATH" and
// "$port" this server's.
#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

#include "practice/Lord.h"

class Answers {
 public:
  explicit Answers(const std::filesystem::path& folder);
  int port = 0;  // of this server

  bool know(std::string_view command) const { return all_.has(command); }
  using Tell = std::function<void(std::string_view message, const Value& content)>;
  /// `lord`: null for somebody who has not signed in.
  void give(std::string_view command, const Value& c, Lord* lord, const Tell& tell) const;
  /// Data with what its "$" stand for.
  Value filled(const Value& data, const Lord* lord = nullptr, const Value& c = {}) const;

 private:
  Value all_ = Value::table();
};
