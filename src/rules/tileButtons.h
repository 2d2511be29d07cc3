// What the options of a tile offer. How the buttons look and what they do is the menu's business.
#pragma once

#include <string_view>
#include <vector>

#include "engine/map/Tile.h"
#include "model/records/map.h"

enum class TileOption {
  // ---- beside the tile
  home,
  attack,
  attackFort,
  rally,
  spy,
  plunder,
  explore,
  dig,
  station,
  reinforce,
  ownHelp,  // what the player has sent there
  exile,
  ownLand,  // a stronghold, or the city's move
  summon,
  attackBoss,
  attackElite,
  useFestivalItem,
  invasion,
  holdInfo,
  mobilize,
  recall,
  general,
  trial,
  clearTrial,
  treat,
  fastTreat,
  occupyThrone,
  rallyThrone,
  strategy,
  throneRecords,
  kingdom,
  leaveCross,
  // ---- below it
  share,
  mark,
  unmark,
  kingMark,
  giveUp,
  keep,
  giveUpFort,
  keepFort,
};

// What the first buttons say: it depends on what an army can win there.
inline constexpr TextId conquerCaption = "conquer"_text, attackCaption = "attack"_text,
                        borderCityCaption = "seize"_text, archCaption = "dig"_text,
                        exploreCaption = "explore"_text;

struct TileButton {
  TileOption option;
  TextId caption;  // the option's own unless given
  bool enabled = true;
  bool operator==(const TileButton&) const = default;
};

/// All that the choice depends on.
struct TileFacts {
  // ---- the tile
  int64_t point = POINT_LAND;
  int64_t owner = OCC_STATE_NONE;     // an OccState
  bool usable = true;                 // neither water nor rock nor a road
  bool lordPoint = false;             // a city without a player
  bool near = false, border = false;  // next to land of the player's side; the same for any part of a city
  bool givenUp = false, warFree = false;
  int64_t boss = -1;  // its type
  bool event = false;
  bool ownHelp = false;  // the player's reinforcement stands there
  enum Trial { noTrial, trialRuns, trialRests } trial = noTrial;
  enum Hold { noHold, heldEmpty, heldWithSoldiers } hold = noHold;  // the player's stronghold, once it stands
  int64_t throne = 0;                                               // what goes on there; 0: nothing yet
  bool ownMark = false, allianceMark = false;

  // ---- the player
  bool captive = false, cross = false;
  bool landless = false;   // at an event where nobody holds land
  bool leads = false;      // his alliance, or second to the leader
  bool maySettle = false;  // his town centre lets armies station abroad
  bool mayDig = false;
  bool maySummon = false;
  bool wounded = false, healing = false;
};

/// In the order in which they stand.
std::vector<TileButton> tileButtons(const TileFacts& facts);

TileFacts tileFacts(Tile tile);
/// The tile that a city, a fort or a throne counts by, if the given one is a part of it.
Tile originOf(Tile tile);
