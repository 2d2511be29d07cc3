#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string_view>
#include <vector>

#include "protocol/Message.h"

/// A player's city on the practice server. What he orders costs what the game's tables say and is done within
/// seconds.
class Town {
 public:
  using Tell = std::function<void(MsgType type, const Value& content)>;

  /// A grown city as in practice/day.h, or one that has just been founded.
  explicit Town(bool grown);

  /// What a sign-in brings, before ROLE_INFO.
  void signIn(const Tell& tell);
  /// What comes with ROLE_INFO: what the player owns now.
  Value purse() const;
  /// Carries an order out; false if it concerns something else.
  bool hear(const Message& order, const Tell& tell);
  /// What has been finished since.
  void poll(const Tell& tell);

 private:
  struct Job {
    MsgType end;    // said once it is done
    Value content;  // with that
    int64_t plot, defId;
    int64_t until;  // milliseconds of the machine's clock
    int64_t units;  // of soldiers, each with a job of its own
    int64_t seconds;
  };
  /// Takes the row's price; refuses with an alert if it is too high.
  bool pay(const Value& row, int64_t count, const Tell& tell);
  /// `begin`: what the order is called.
  void construct(MsgType begin, int64_t plot, int64_t defId, const Value& order, const Tell& tell);
  void finish(const Job& job, const Tell& tell);
  int64_t idleWorkers() const;
  void tellWorkers(const Tell& tell) const;
  void moveWorkers(const Value& wanted, const Tell& tell);
  void tellPurse(const Tell& tell) const;
  Value running(MsgType end) const;

  std::vector<Message> account_;  // what never changes
  Value stores_ =
      Value::table({{"maxFood", 20'000}, {"maxWood", 20'000}, {"maxStone", 10'000}, {"maxGold", 5'000}});
  std::map<int64_t, int64_t> buildings_;  // BUILDING rows by plot
  std::map<int64_t, int64_t> workers_;    // by plot
  std::map<int64_t, int64_t> soldiers_;
  std::vector<int64_t> techs_;
  std::vector<Job> jobs_;
  std::map<std::string_view, int64_t> owned_;  // food, wood, stone, gold, farmer
};
