// What players read as "Building speed" is BuildTime to the lord's properties. LORD_INFO has those that the
// client shows; names in small letters are for the server alone.
#pragma once

#include <algorithm>
#include <iterator>

#include "config/Table.h"

/// "BuildTime:0.04" for 4 percent of "Building speed"; nothing where no property of the lord says it.
inline Text bonus(const Text& effect, double percent) {
  struct Effect {
    // There may be several keys, parted by commas without spaces, and each of them gets the full
    // value.
    std::string_view name, keys;
  };
  // Several names may lead to the same key, as "Food" and "Food output" do.
  static constexpr Effect effects[] = {
      {"Building speed", "BuildTime"},
      {"Research speed", "TechTime"},
      {"Training speed", "TrainTime"},
      {"Healing speed", "TreatTime"},
      {"March speed", "Speed"},
      {"Rally speed", "JiHuoSpeed"},
      {"Reinforcement speed", "YuanZhuSpeed"},
      {"Load", "Carry"},
      {"Soldiers in a march", "BingliAddPct"},
      {"Food", "FoodAdd"},
      {"Food output", "FoodAdd"},
      {"Wood", "WoodAdd"},
      {"Wood output", "WoodAdd"},
      {"Stone", "StoneAdd"},
      {"Stone output", "StoneAdd"},
      {"Gold", "GoldAdd"},
      {"Output of all members", "FoodAdd,WoodAdd,StoneAdd"},
      {"Output of the fields", "FoodAdd,WoodAdd,StoneAdd"},
      {"Digging speed", "ArchSpeed"},
      {"More finds", "finds"},
      {"Rare finds", "rareFinds"},
      {"Soldiers in a rally", "rallySize"},
      {"Attack in rallies", "rallyAttack"},
      {"Attack of reinforced cities", "cityAttack"},
      {"Defence of reinforced cities", "cityDefence"},
      {"Defence of forts", "fortDefence"},
      {"Defence", "SoldierDef"},
      {"Help from allies", "help"},
      {"Infantry attack", "AtkBigType1Plus"},
      {"Cavalry attack", "AtkBigType2Plus"},
      {"Archer attack", "AtkBigType3Plus"},
      {"Siege attack", "AtkBigType4Plus"},
      {"Infantry defence", "DefBigType1Plus"},
      {"Cavalry defence", "DefBigType2Plus"},
      {"Archer defence", "DefBigType3Plus"},
      {"Siege defence", "DefBigType4Plus"},
      {"Infantry health", "HpBigType1Plus"},
      {"Cavalry health", "HpBigType2Plus"},
      {"Archer health", "HpBigType3Plus"},
      {"Attack of all soldiers", "SoldierAtk"},
      {"Defence of all soldiers", "SoldierDef"},
      {"Health of all soldiers", "HpBigType1Plus,HpBigType2Plus,HpBigType3Plus,HpBigType4Plus"}};
  // The whole name must match, capitals included, so "Attack" alone finds nothing.
  const auto known = std::ranges::find(effects, std::string_view(effect), &Effect::name);
  // Callers that join several results, such as Levels in arch.cpp, must bear an empty one.
  if (known == std::end(effects)) return "";
  Text all;
  // The added comma closes the last key like those before it, and at each comma the value is
  // written behind the key. For 4 percent, "FoodAdd,WoodAdd" becomes "FoodAdd:0.04,WoodAdd:0.04,".
  // The percent is a double, so dividing by 100 keeps the fraction even when callers pass whole
  // numbers.
  for (const char letter : Text(known->keys) + ",")
    letter == ',' ? all += ":" + Cell(percent / 100).json + "," : all += letter;
  // Takes off the comma after the last value; there is always one, because the loop saw at least
  // the added comma.
  all.pop_back();
  return all;
}
