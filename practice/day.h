// What the servers say to a rich player on one day, for tests, benchmarks and demonstrations. It stands in
// practice/data/day: a message a line, {"CITY_UPDATE": {"farmer": 42}}.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "protocol/Message.h"

/// All that a sign-in brings: 50 buildings, an alliance of 100, 200 mails, 30 activities, 2,000 tiles.
std::vector<Message> richAccount();

/// A line {"step": "the town centre grows"} begins each step; with "cross" it is the cross server that
/// speaks.
struct DayStep {
  std::string name;
  bool cross = false;
  std::vector<Message> messages;
};
std::vector<DayStep> dayOfPlay();

/// Those of one step, or of "the account"; none if there is no such step.
std::vector<Message> messagesOf(std::string_view step);
