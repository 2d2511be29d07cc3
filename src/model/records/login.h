#pragma once

#include <cstdint>
#include <string>

/// A server that the player may choose.
struct serverData {
  int64_t sid = 0;
  std::string url;  // "ws://host:port/"
  std::string name;
  int64_t type = 0, status = 0;  // 1: new, 2: recommended, 3: both; up to 0: closed
  std::string text;

  bool isNew() const { return type == 1 || type == 3; }
  bool isRecommended() const { return type == 2 || type == 3; }
};
