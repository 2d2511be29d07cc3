// A battle, reckoned once for all who take part: who wins, who falls, and what each of them reads of it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/map/Tile.h"
#include "practice/Lord.h"

int64_t sizeOf(const Army& army);
/// As messages have it, [[101, 20]].
Value pairsOf(const Army& army);
/// The same one by one, [{"id": 101, "num": 20}].
Value tablesOf(const Army& army, const char* id = "id");
/// As tables write it, "101:30,301:15".
Army guardsFrom(const Value& text);
/// Without any bonus, as the client foretells with it.
double strengthOf(const Army& army);
/// So many of them at most, who are the strongest.
Army strongestOf(const Army& army, int64_t most);
bool isTrap(int64_t soldier);
/// Who defend his city: the soldiers there, and its guards.
Army defendersOf(const Lord& lord);
/// For his wounded soldiers; in tents until he has a hospital.
int64_t bedsOf(const Lord& lord);

/// Soldiers of one lord, or of nobody.
struct Troop {
  Lord* lord = nullptr;
  std::string name = {};  // of nobody's
  Army army = {};         // who can still fight
  Tile home = {};
  Army* source = nullptr;  // has the survivors afterwards
  Army* graves = nullptr;  // and these the dead
  int64_t ship = 0;        // the type of the warship that goes along
  Bonuses bonuses = {};    // besides those of the lord and the ship
  Army wounded = {}, dead = {};
  double kills = 0;
  std::optional<Amounts> share = {};  // of the loot, won or lost; all of it unless told otherwise
};
/// With all bonuses.
double powerOf(const Troop& troop);

struct Battle {
  enum Prize : int64_t { FIND, LAND, MONSTER, CITY, STRONGHOLD, FORT = 6, THRONE, CITY_RALLY = 15 };

  Tile at;
  std::string name = {};  // of the place
  Prize over = LAND;
  int64_t level = 0;  // of the land
  /// The first of each side leads.
  std::vector<Troop> attackers = {}, defenders = {};
  /// How much harder it is to beat the defenders, for their walls and a long way.
  double harder = 1;
  bool isTrial = false;  // no lord loses soldiers
  /// The client has said who wins, by the soldiers alone: bonuses only save some of them.
  bool isForetold = false;
  bool isAbroad = false;  // on the map of another server

  // ---- what comes of it
  bool won = false;    // by the attackers
  bool taken = false;  // the place belongs to the attackers from now on
  int64_t damage = 0;  // to walls and monsters
  Amounts loot = {};

  /// The wounded lie in their hospitals at once.
  void fight();
  /// To all lords of both sides. `kind`: of mail.
  void report(int64_t kind = 3) const;
  /// What a report says once it is opened: a summary, then unit by unit.
  std::vector<Value> pages() const { return pages(loot); }
  std::vector<Value> pages(const Amounts& gains) const;
};
