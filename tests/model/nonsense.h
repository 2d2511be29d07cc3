// What no server should send, but some day one will.
#pragma once

#include <random>
#include <string>

#include "protocol/Message.h"

class Nonsense {
 public:
  explicit Nonsense(uint32_t seed) : random(seed) {}

  /// Nothing, a wrong kind, a huge number, a text that is half a list; lists and tables of these.
  Value value(int depth = 0);
  /// Any of the table, but for the one that would connect to wherever it says.
  MsgType type();
  /// One that the code of src/model reads somewhere.
  const std::string& key();

  std::mt19937 random;
};
