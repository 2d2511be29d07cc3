#pragma once

#include <cstdint>
#include <string>

/// A server that the player may choose.
struct serverData {
  int64_t sid = 0;
  std::string url;  // "ws://host:port/"
  std::string name;
  int64_t type = 0, status = 0;
  std::string text;
};
