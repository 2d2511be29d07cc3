// Armies outside of their cities. All lords of a server share the roads: they see each other's marches,
// gather for rallies, stand by their allies, and meet. departures.cpp says who can set out, arrivals.cpp what
// they do where they arrive.
#pragma once

#include <array>
#include <map>
#include <string_view>

#include "practice/Land.h"

struct March {
  Lord* lord = nullptr;
  int64_t id = 0, status = 0;  // a TroopState
  Tile from, to;               // where it stays is where it sets out from next
  Tile home = from;            // the city or stronghold that it comes back to
  Army army = {};
  int64_t time = 0, until = 0;  // milliseconds of what it does, and when that ends
  int64_t team = 0;             // in a rally: the march of its leader
  int64_t digs = 0, ship = 0, pet = 0;
  bool isAbroad = false;  // on the map of another server (practice/features/StrangeLand.h)
  Army sent = army;
  Army dead = {};
  Amounts loot = {};
  int64_t changes = 0;  // so that an end that was put off does not count
  int64_t number = 0;   // among his lord's, from 1 on, until it is home

  int64_t left() const;
  bool stays() const;
  /// Where it stays or goes.
  Tile place() const { return stays() ? from : to; }
  /// Of the warship that goes along, a "ship_data" row; 0: none.
  int64_t shipId() const;
  /// As it fights.
  Troop troop() {
    return {.lord = lord, .army = army, .home = home, .source = &army, .graves = &dead, .ship = ship};
  }
  /// A rally that waits for others; it has not left yet.
  bool calls() const;
  /// It is on the way to one.
  bool joins() const;
};

class Marches {
 public:
  explicit Marches(World& world) : world_(world), land_(world.part<Land>()) {}

  std::map<int64_t, March> all;
  std::vector<March*> of(const Lord& lord);
  /// His soldiers in marches, strongholds and the mine war.
  Army outside(const Lord& lord) const;
  /// And those at home.
  Army allOf(const Lord& lord) const;
  static constexpr int64_t mostLords = 10;  // in a rally
  /// Soldiers of allies in a city or on their way there, of the lord's rallySize() at most.
  int64_t helpFor(const Lord& lord);
  /// Who has come for that rally, its leader first; who guards that city or land for its owner.
  std::vector<March*> team(int64_t leader);
  std::vector<March*> guards(Tile tile, bool isAbroad = false);

  /// WORLD_ARMY_DP: his soldiers leave for what it says. He is told if they can't.
  void send(Lord& lord, const Value& order);
  /// What awaits an army there that comes for `status`.
  Battle battleAt(Tile at, int64_t status);
  /// It stands there from now on.
  void moveCity(Lord& lord, Tile to);
  /// His alliance holds it from now on. Its members hear so, and those who lose it.
  void takeFort(Tile fort, Lord& winner);
  /// Two riders who only look around.
  void scout(Lord& lord, Tile tile);
  /// Home from where it is.
  void turnBack(March& march);
  /// At once, wherever it is.
  void comeHome(int64_t id);
  /// Twice as fast from where it is.
  void hurry(March& march);
  /// Nobody marches together any more.
  void dissolve(int64_t team);
  /// Who marches against him.
  void tellWarnings(const Lord& lord);
  /// A lord has left his alliance or a land, or is free: nobody stands by a stranger or on wild land, or
  /// marches with a stranger.
  void sendStrangersHome();
  /// Each lord has a sign of the rallies that gather, his alliance's and those against it, and hears when
  /// there are more or fewer where he is. `newcomer`: his game may have begun anew and know of none.
  void countRallies(const Lord* newcomer = nullptr);
  /// All armies are at home at once, with all that they have come to dig up or gather.
  void bringHome();
  void keep(Memory& memory) { memory("history", history)("helpers", helpers)("last", last_); }

  /// As he sees them: all that he may see, or one that has changed.
  void tellAll(const Lord& lord, MsgType type = MsgType::WORLD_ARMY_DP) const;
  void changed(const March& march, MsgType type = MsgType::WORLD_ARMY_DP_UPDATE) const;
  /// What has become of one that he has seen: it may have turned round since, or be out of his sight.
  void tellState(const Lord& lord, const Value& id) const;

  std::map<int64_t, Value> history;  // rallies that have fought, by alliance; of loners by -uid
  Value& historyOf(const Lord& lord) { return history[allianceOf(lord) ? allianceOf(lord) : -lord.uid]; }
  std::map<int64_t, Value> helpers;  // who has stood by whom, by lord

 private:
  static constexpr int64_t forEver = -1;  // until it is called back
  /// Others were faster, or its time is over.
  static constexpr std::string_view nothingLeft = "EVENT_NOT_REWARD";

  int64_t freeNumber(const Lord& lord);
  int64_t comingFor(int64_t status, Tile to) const;
  double seconds(const March& march, Tile to) const;
  double load(const March& march) const;
  bool tire(Lord& lord, const March& march) const;
  Lord* ownerOf(Tile tile) const;
  bool isWelcome(const Lord& lord, const Lord& host) const;
  bool mayStay(const Lord& lord, Tile tile) const;
  bool isHostile(const March& march) const;
  March planned(Lord& lord, const Value& order) const;
  std::string_view obstacle(const March& march, const Army& there);
  std::string_view obstacleThere(const March& march);
  std::string_view obstacleToFight(const March& march);
  std::string_view obstacleToRally(const March& march);
  int64_t untilSeen(const March& march) const;
  void warn(const March& march, bool comes);

  void setStatus(March& march, int64_t status, int64_t time);
  void wait(March& march, int64_t left);
  void stay(March& march, int64_t status, int64_t time);
  void setOutTogether(March& leader);

  void arrive(March& march);
  void welcome(const March& guard, const Lord& host);
  void gather(March& march);
  int64_t gathered(const March& march) const;
  void takeAlong(March& march);
  void dig(March& march);
  void keepFinds(const March& march);
  void look(const March& march);
  void fight(March& leader);
  bool isOpen(const Battle& battle, const March& leader) const;
  void attack(Battle& battle, const std::vector<March*>& armies);
  void tellAlliances(Lord& attacker, Lord& victim);
  void wound(Battle& battle);
  void note(const Battle& battle);
  /// What the winners bring home, and whose the place is from now on.
  void win(Battle& battle, const std::vector<March*>& armies);
  void plunder(Battle& battle, const std::vector<March*>& armies);
  Value told(const March& march, const Lord& viewer) const;
  bool isSeen(const March& march, const Lord& by) const;
  /// To all who see it.
  void tellOf(const March& march, MsgType type, const std::function<Value(const Lord&)>& what) const;

  World& world_;
  Land& land_;
  int64_t last_ = 0;
  std::map<const Lord*, std::array<int64_t, 2>, ByAge> signs_;  // of rallies against him, and of his own
};
