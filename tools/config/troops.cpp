// Soldiers.
#include <vector>

#include "config/Table.h"

namespace {

struct Arm {
  int bigType;
  std::vector<Text> names;  // by rank
  std::vector<int> smallTypes;
  int attack, defence, health, speed, load, reach;
};
const std::vector<Arm> arms = {
    {1,
     {"Militia", "Spearman", "Swordsman", "Halberdier", "Champion", "Royal Guard"},
     {11, 12, 13},
     10,
     12,
     100,
     8,
     10,
     1},
    {2,
     {"Scout", "Lancer", "Horseman", "Knight", "Paladin", "Royal Lancer"},
     {21, 22, 23},
     13,
     9,
     90,
     14,
     14,
     1},
    {3,
     {"Hunter", "Bowman", "Longbowman", "Crossbowman", "Marksman", "Royal Archer"},
     {31, 32, 33, 34},
     14,
     7,
     70,
     8,
     8,
     6},
    {4,
     {"Ram", "Mangonel", "Catapult", "Ballista", "Trebuchet", "Bombard"},
     {41, 42, 43},
     20,
     5,
     60,
     4,
     40,
     9},
    {99, {"Spikes", "Falling Logs", "Boiling Oil"}, {9901, 9902, 9903}, 18, 1, 20, 0, 0, 1},
};

void makeSoldiers() {
  Table rows("cfg_soldier");
  int position = 0;
  for (const Arm& arm : arms)
    for (int rank = 1; rank <= int(arm.names.size()); ++rank) {
      const double strength = std::pow(1.5, rank - 1);
      const int picture = arm.bigType == 99 ? 5 : arm.bigType, price = rank * rank * 10;
      rows.row({{"id", picture * 100 + rank},
                {"name", arm.names[size_t(rank - 1)]},
                {"icon", "soldier_" + std::to_string(picture) + "_" + std::to_string(rank)},
                {"bigType", arm.bigType},
                {"smallType", arm.smallTypes[size_t(rank - 1) % arm.smallTypes.size()]},
                {"lv", rank},
                {"position", ++position},
                {"food", price * 3},
                {"wood", arm.bigType >= 3 ? price * 3 : price},
                {"stone", arm.bigType >= 4 ? price : 0},
                {"gold", rank > 3 ? price / 2 : 0},
                {"fuhuocost", 0.1 * rank},
                {"attack", int(arm.attack * strength)},
                {"defense", int(arm.defence * strength)},
                {"hp", int(arm.health * strength)},
                {"speed", arm.speed},
                {"carry", arm.load * rank},
                {"atkRange", arm.reach},
                {"skill", ""},
                {"fight", int(4 * strength)},
                {"traintime", 12 * rank},
                {"traintime2", 5 * rank}});
    }
}

const Chinese phrases{
    {"Militia", "民兵"},     {"Spearman", "长矛兵"},      {"Swordsman", "剑士"},
    {"Halberdier", "戟兵"},  {"Champion", "勇士"},        {"Royal Guard", "皇家卫士"},
    {"Scout", "侦察骑兵"},   {"Lancer", "枪骑兵"},        {"Horseman", "骑兵"},
    {"Knight", "骑士"},      {"Paladin", "圣骑士"},       {"Royal Lancer", "皇家枪骑兵"},
    {"Hunter", "猎手"},      {"Bowman", "弓手"},          {"Longbowman", "长弓手"},
    {"Crossbowman", "弩手"}, {"Marksman", "神射手"},      {"Royal Archer", "皇家弓手"},
    {"Ram", "冲车"},         {"Mangonel", "投石车"},      {"Catapult", "弹射车"},
    {"Ballista", "弩炮"},    {"Trebuchet", "重型投石机"}, {"Bombard", "火炮"},
    {"Spikes", "尖刺"},      {"Falling Logs", "滚木"},    {"Boiling Oil", "沸油"},
};
const Tables tables{makeSoldiers};

}  // namespace
