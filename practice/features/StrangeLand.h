// The small lands where servers meet. Lords of one side stand there side by side and see each other; the
// others have their cities elsewhere, and the server leads them.
#pragma once

#include "practice/Marches.h"
#include "practice/features/contests/Scores.h"

class StrangeLand {
 public:
  explicit StrangeLand(World& world);
  void keep(Memory& memory);

  static constexpr Tile throne{50, 50};
  /// What a lord comes for, as the client numbers its events.
  enum Event : int64_t { battleOfServers = 1, flags = 3 };
  struct Visit {
    int64_t event;
    Tile city;
    size_t captor = 0;  // a side that holds the city; 0: it is free
  };
  std::map<const Lord*, Visit, ByAge> visitors;
  /// Shows a grown lord the way there, and how long the battle of servers lasts.
  void invite(const Lord& lord) const;
  void enter(const Lord& lord, int64_t event);
  bool isAt(const Lord& lord, int64_t event) const;
  void leave(const Lord& lord);
  /// Whether they have come for the same, on one side.
  bool areFriends(const Lord& a, const Lord& b) const;
  /// A friend's city that covers the tile.
  const Visit* friendAt(const Lord& lord, Tile tile) const;
  /// Who holds his city, or that it is free.
  void tellCaptor(const Lord& lord) const;
  void tellVisitors(int64_t event, MsgType type, const Value& content = Value::table()) const;

  // ---- the map
  /// Whether an order for armies comes from there.
  bool hears(const Lord& lord, const Value& order) const;
  bool isSeen(const Lord& lord, Tile tile) const;
  Value view(const Lord& lord) const;
  /// What awaits his army there; nobody where there is nothing to fight for.
  Battle battle(const Lord& lord, Tile at) const;
  /// Why he can't attack that, or stay there, as the client knows it; empty if he can.
  std::string_view obstacle(const Lord& lord, Tile at, bool stays = false) const;
  void giveUp(const Lord& lord, Tile at);
  /// The first of them leads.
  void fight(const std::vector<March*>& armies);

  /// A fort or a flag there, as a lord sees it. `holder`: empty if it is nobody's.
  static Value told(Tile fort, const std::string& holder, bool isOurs);

  // ---- the battle of servers: whoever holds the throne wins a point each minute, with a fort in ten
  struct Side {
    int64_t id;
    std::string name;
    int64_t points = 0;
    void keep(Memory& memory) { memory("id", id)("name", name)("points", points); }
  };
  /// Its lords are rewarded for their places, for those of their server, and for so many points.
  static int64_t pointsFor(const PrizeBand& band) { return 10'000 / band.first; }
  std::vector<Side> sides;  // the own server first
  std::vector<Side> standing() const;
  bool isOurs(Tile place) const { return places_.at(place).side == 0; }
  /// Whether armies of his may stay there.
  bool isOurs(const Lord& lord, Tile at) const { return obstacle(lord, at, true).empty(); }
  /// Of today's battle; yesterday's is remembered.
  int64_t begins = 0, ends = 0;
  std::vector<Side> before;
  static constexpr int64_t ranking = RankType::NETBATTLE_PERSON;  // of its lords

  std::map<const Lord*, Value, ByAge> marks;  // one of each lord

 private:
  Tile freeSite() const;
  Value card(const Lord& lord) const;
  /// The city of somebody there, as its friends see it.
  void changedCity(const Lord& lord) const;
  void capture(const Lord& lord, size_t side);
  void open();
  void close();
  void take(Tile place, size_t side);
  void reign();

  World& world_;
  struct Place {
    size_t side = 0;
    int64_t since = 0;
    void keep(Memory& memory) { memory("side", side)("since", since); }
  };
  static int64_t earned(Tile at, const Place& place);
  std::map<Tile, Place, ByPlace> places_;  // the throne and the forts
  int64_t turn_ = 0;
};

/// He is there, and sees nothing of the map of his own server.
bool isAbroad(const Lord& lord);
/// The event on whose map he is; 0: he is at home.
int64_t eventOf(const Lord& lord);
/// His army has fought there: for a while the wounded are healed on the spot, for free.
void offerTreatment(Lord& lord);
/// Which events across servers there are, and until when.
void tellCrossEvents(Lord& lord);
