#pragma once

#include <map>
#include <memory>
#include <set>

#include "model/ById.h"
#include "protocol/Value.h"

struct runeData;
struct runeSearchData;
struct shipData;
struct ShipSailData;
struct warshipTechData;

/// Runes, warships and expeditions.
struct RuneState {
  RuneState();

  ById<runeData> runeBackpack;  // those that aren't worn

  // Plans count from 1.
  std::map<int64_t, ById<runeData>> runeEquiped;  // by plan, then by slot
  std::set<int64_t> runeEquipedRedpoint;          // plans with something new
  int64_t runeEquipIndex = 0;                     // the active plan

  std::shared_ptr<const runeSearchData> runeNormalSearch;
  int64_t rune_handbook_new = 0;
  struct {
    Value free, gem;
  } Rune_Create_info;  // the search for a rune's guard
  int64_t Rune_Create_info_level = 1;

  ById<shipData> warshipData;  // by type
  int64_t curSelectShipType = 1;
  int64_t restoreResType = 0;                             // the item that refills ammunition
  std::map<int64_t, ById<warshipTechData>> Warship_Tech;  // by type of ship, then by `order`
  std::shared_ptr<const ShipSailData> shipSailData;       // always there
};
const RuneState& runeState();

void chooseShip(int64_t type);
void seeRune(int64_t id);
/// Whether there was something new.
bool seeRunePlan(int64_t plan);
/// By `order`.
const ById<warshipTechData>& shipTechs(int64_t type);
