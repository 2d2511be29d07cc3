// Which fields a table can have. Code asks for them by text, and one that is missing reads as nothing; so a
// misspelt name would go unnoticed. In test builds the tables of messages and of the game's own rows know
// their names, and report whoever asks for another. There is none of it in the game as players get it.
#pragma once

#ifndef NDEBUG

#include <map>
#include <string>
#include <string_view>

#include "protocol/Message.h"

class Names {
 public:
  /// `whose` is for the reports: "RUNE_INFO".
  explicit Names(std::string whose) : whose_(std::move(whose)) {}

  /// As in answers.def: "list[id, price], endTime". Returns what follows the bracket that closes them.
  std::string_view add(std::string_view names);
  /// Those that a value has, or the entries of a list.
  void addThoseOf(const Value& value);

  /// Reports a name that isn't there.
  void expect(std::string_view name) const;
  void expectThoseOf(const Value& value) const;
  /// The names in the tables that a field holds; null without such a field.
  const Names* inside(std::string_view field) const;

 private:
  Names& field(std::string_view name);

  std::string whose_;
  std::map<std::string, Names, std::less<>> fields_;
};

/// What a server can say with a message, from answers.def.
const Names& namesOf(MsgType type);

/// The value, or a copy if others hold it as well, with tables that know their names.
Value withNames(Value value, const Names& names);

#endif
