#pragma once

#include "model/Journey.h"

/// The player is at a cross-server event, without having travelled.
inline void beAway(int64_t event = CROSS_ACT_NETBATTLE) {
  journey().granted(Value::table({{"actId", event}, {"url", "127.0.0.1"}, {"port", 1}}));
  journey().told(Value::table({{"status", SERVER_CROSS}}));
}
inline void beAtHome() { journey().forget(); }
