// Who the heroes are.
#pragma once

#include <array>

#include "config/bonuses.h"

struct Hero {
  Text name;
  int arm;  // as bigType of soldiers: 1 infantry, 2 cavalry, 3 archers, 4 engines
  Text skill, bonus;
  int first;  // percent of the skill with one star
};

inline const std::array<Hero, 12> heroes{{{"Aldric", 2, "Battle Cry", "Attack of all soldiers", 5},
                                          {"Maren", 3, "Rain of Arrows", "Archer attack", 8},
                                          {"Tovar", 1, "Plunder", "Load", 10},
                                          {"Isolde", 1, "Royal Decree", "Output of the fields", 10},
                                          {"Kenji", 1, "Swift Blade", "March speed", 8},
                                          {"Itzel", 3, "Blessing of the Sun", "Building speed", 12},
                                          {"Bram", 1, "Stone Wall", "Defence of all soldiers", 5},
                                          {"Sanna", 3, "Healing Hands", "Healing speed", 15},
                                          {"Odo", 4, "Breach", "Siege attack", 8},
                                          {"Liv", 1, "Ring of Shields", "Infantry defence", 8},
                                          {"Radek", 2, "Desert Wind", "Cavalry attack", 8},
                                          {"Yuna", 3, "Moonlight", "Health of all soldiers", 5}}};

constexpr int heroRanks = 5;
/// A hero, counted from 1, at a rank of friendship; also the soldier that he fights as.
constexpr int heroId(int hero, int rank) { return 2000 + hero * 10 + rank; }
