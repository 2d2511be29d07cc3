// The small land where servers meet. The others have their cities elsewhere; there the server leads them.
#pragma once

#include "practice/Battle.h"
#include "practice/World.h"

class StrangeLand {
 public:
  explicit StrangeLand(World& world);

  static constexpr Tile camp{50, 40}, throne{50, 50};
  /// What a lord comes for, as the client numbers its events.
  enum Event : int64_t { battleOfServers = 1, flags = 3 };
  std::map<const Lord*, int64_t, ByAge> visitors;  // each with his event
  /// Whether an order for armies comes from there.
  bool hears(const Lord& lord, const Value& order) const;
  bool isSeen(const Lord& lord, Tile tile) const;
  Value view(const Lord& lord) const;

  /// Sides that fight for the throne: servers, or camps. Whoever holds it wins a point each minute.
  struct Side {
    int64_t id;
    std::string name;
    int64_t points = 0;
  };
  struct Fight {
    std::vector<Side> sides;
    size_t holder = 0;
    int64_t since = serverNow(), turn = 0;
    std::vector<Side> standing() const;  // at the moment
  };
  Fight& fight(int64_t event) { return event == flags ? camps_ : servers_; }
  /// Of today's contests; yesterday's fight of servers is remembered.
  int64_t begins = 0, ends = 0;
  std::vector<Side> before;
  size_t sideOf(const Lord& lord, int64_t event) const;
  /// Whether his side holds the throne.
  bool isOurs(const Lord& lord) const;
  void take(int64_t event, size_t side);
  Battle battle(const Lord& lord) const;

  std::map<const Lord*, Value, ByAge> marks;  // one of each lord
  void tellVisitors(MsgType type, const Value& content) const;

 private:
  void open();
  void close();

  World& world_;
  Fight servers_, camps_;
};
