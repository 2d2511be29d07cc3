// The kinds of marches, a row each: what one takes and how it may end, how the window, the map, the queue and
// the pop-ups show it, and how the player calls it back.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/map/Tile.h"
#include "engine/ui/TextId.h"

struct mapCellData;
struct worldTroopData;

struct MarchKind {
  enum Order {
    recall,       // turns round, after a question
    recallTeam,   // the same for a whole rally, which costs an item or gems; its leader's
    leaveThrone,  // the same for a garrison, after a question; its leader's
    speedUp,      // an item or gems
    viewTeam,
    none,
  };
  enum Place { target, origin, rally, defence };  // what the queue says of where it is
  enum Way { walks, stays, gathers, waits };      // `gathers` shows the way to come, the last two no army

  int64_t status;  // a TroopState
  int icon;
  Order order = recall;
  Place place = target;
  Way way = walks;
  bool team = false;  // its armies are those of a rally
  TextId send;        // what the button says that sends it

  // ---- before it sets out
  enum Form { fights, digs, transfers };  // what the player chooses it for
  enum Company { alone, callsRally, joinsRally, helps };
  enum Stamina { ofTarget, ofBoss, ofDigs, ofLevel };  // `ofBoss`: at least that of a common one
  enum Odds { hidden, unknown, known };                // how strong those are who await it

  Form form = fights;
  Company company = alone;
  Stamina stamina = ofTarget;
  Odds (*odds)(const mapCellData* target) = nullptr;  // none: unknown
  bool peaceful = false;                              // nobody warns of a battle
  bool conquers = false;  // land, whose defenders are the stronger the further away it is
  bool offMap = false;    // there is no way to go
  TextId full;            // where it goes there is no more room

  std::string picture() const;  // "troop_state_33.png"
};

/// A march of a kind that nobody knows can be called back.
const MarchKind& marchKind(int64_t status);

/// Whether those at an event of the map fight; at others there is only something to collect.
bool isFight(const mapCellData& event);
/// Whether the player's alliance holds the throne.
bool isThroneOurs();

/// Where an army stands that goes nowhere: its record tells of those that help an ally the other way round.
Tile placeOf(const worldTroopData& march);

/// Whether the player may give the order that belongs to the kind.
bool mayOrder(const worldTroopData& march);
