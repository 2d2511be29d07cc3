// What the lord earns: the technologies of his honour, and the levels of his artifacts.
#include <array>
#include <vector>

#include "config/bonuses.h"

namespace {

// Writes a row for each level of each technology. An id is the rank, the place in the rank and the
// level in two digits: the third technology of rank 2 has techid 23 and runs from 2301 to 2308.
// The places come from the order of the lists, so putting a technology in the middle moves the ids
// of those after it in that rank.
void makeHonourTechs() {
  struct Tech {
    Text name;
    int icon, step;  // percent a level
  };
  // A rank a line; higher ones take better medals.
  const std::vector<std::vector<Tech>> ranks = {{{"Infantry attack", 1, 1},
                                                 {"Archer attack", 2, 1},
                                                 {"Cavalry attack", 3, 1},
                                                 {"Wood output", 8, 2},
                                                 {"Food output", 7, 2}},
                                                {{"Infantry defence", 4, 1},
                                                 {"Archer defence", 13, 1},
                                                 {"Cavalry defence", 12, 1},
                                                 {"Building speed", 5, 1},
                                                 {"Load", 18, 2}},
                                                {{"Healing speed", 16, 2},
                                                 {"Training speed", 20, 2},
                                                 {"Research speed", 17, 1},
                                                 {"March speed", 11, 1},
                                                 {"Stone output", 9, 2}},
                                                {{"Attack of all soldiers", 22, 1},
                                                 {"Defence of all soldiers", 14, 1},
                                                 {"Soldiers in a march", 23, 1},
                                                 {"Rally speed", 21, 2}}};
  Table rows("hornor_tech");
  constexpr int levels = 8;
  for (int rank = 1; const auto& techs : ranks) {
    for (int sort = 1; const Tech& tech : techs) {
      const int techid = rank * 10 + sort;
      for (int level = 1; level <= levels; ++level) {
        // The price grows with both level and rank, and is counted in gold medals: level 5 of rank
        // 3 costs 30 gold, 60 silver or 120 bronze, as silver counts half and bronze a quarter.
        const int price = 2 * level * rank;
        const Text any = pair(BRONZE_HONOUR, 4 * price) + "," + pair(SILVER_HONOUR, 2 * price) + "," +
                         pair(GOLD_HONOUR, price);
        // What comes back is three quarters of the bronze price of all levels so far. In rank 1
        // the first two levels cost 8 and 16, together 24, and level 2 gives back 3 * 4 * 3 / 2 =
        // 18. The price is even, so the halving loses nothing. The last level has nextid 0.
        rows.row({{"id", techid * 100 + level},
                  {"techid", techid},
                  {"name", tech.name},
                  {"icon", tech.icon},
                  {"level", level},
                  {"sort", sort},
                  {"nextid", level < levels ? techid * 100 + level + 1 : 0},
                  {"successtxt", std::to_string(tech.step * level) + "%"},
                  {"property", bonus(tech.name, tech.step * level)},
                  {"needItemTxt", any},
                  {"baseNeedItemTxt", pair(BRONZE_HONOUR, 4 * price)},
                  {"backItem", pair(BRONZE_HONOUR, 3 * price * (level + 1) / 2)}});
      }
      ++sort;
    }
    ++rank;
  }
}

// Fills two tables that refer to each other: each level row names the row of its stage by breakId,
// id * 10 + stage, and the second loop makes those rows with the same formula. Change both
// together.
void makeArtifacts() {
  // Two properties each, in fractions a level.
  const std::vector<std::array<Text, 2>> artifacts = {
      {"AtkBigType1Plus", "SoldierAtk"}, {"AtkBigType2Plus", "Speed"}, {"DefBigType1Plus", "SoldierDef"},
      {"AtkBigType3Plus", "Carry"},      {"TechTime", "BingliAddPct"}, {"TreatTime", "WoodAdd"},
      {"TrainTime", "JiHuoSpeed"}};
  constexpr int stages = 3, levelsOfStage = 10, highest = stages * levelsOfStage;
  Table levels("god_weapon_strengthen"), breaks("god_weapon_break");
  for (int id = 1; const auto& [first, second] : artifacts) {
    for (int level = 1; level <= highest; ++level) {
      // Levels count from 1, so one is taken off before dividing: level 10 is still in stage 1,
      // and level 11 opens stage 2.
      const int stage = (level - 1) / levelsOfStage + 1;
      std::ostringstream gains;
      gains << first << ':' << 0.005 * level;
      // The second property starts from nothing when stage 2 opens. Level 25 gives 0.125 of the
      // first and 0.004 * 15 = 0.06 of the second.
      if (stage > 1) gains << ',' << second << ':' << 0.004 * (level - levelsOfStage);
      // The price stands in the row of the level that is left, not the one that is reached: level
      // 1 asks for 6 Star Iron and 2000 gold to get to level 2. So the highest level has no price
      // and no next row.
      levels.row({{"id", id * 1000 + level},
                  {"level", level},
                  {"breakId", id * 10 + stage},
                  {"nextId", level < highest ? id * 1000 + level + 1 : 0},
                  {"strengthItems",
                   level < highest ? pair(STAR_IRON, 4 + 2 * level) + "," + pair(gold, 2000 * level) : ""},
                  {"property", gains.str()}});
    }
    // The first stage is free and has condition 1. Stage 2 has condition 12 and costs 20 Heartwood
    // and 100,000 stone.
    for (int stage = 1; stage <= stages; ++stage)
      breaks.row({{"id", id * 10 + stage},
                  {"maxLevel", stage * levelsOfStage},
                  {"condition", stage == 1 ? 1 : 6 * stage},
                  {"breakItems",
                   stage == 1 ? "" : pair(HEARTWOOD, 10 * stage) + "," + pair(stone, 50'000 * stage)}});
    ++id;
  }
  Table items("etc/artifacts");
  struct Material {
    int id;
    Text name, icon, about;
  };
  // The first entry names its type so that the compiler can tell what the braced list holds; the
  // others follow it.
  for (const Material& item :
       {Material{STAR_IRON, "Star Iron", "star_steel", "Strengthens artifacts."},
        {HEARTWOOD, "Heartwood", "heart_wood", "Leads an artifact into its next stage."}})
    items.row({{"id", item.id},
               {"name", item.name},
               {"icon", item.icon},
               {"quality", item.id == STAR_IRON ? 3 : 5},
               {"packType", 4},
               {"useType", 0},
               {"isUse", 0},
               {"gainType", "13,16,5"},
               {"describe", item.about}});
}

// Keys leave out the full stop, because inChinese() translates that by itself. Phrases of all
// files land in one map, so names missing here can be given elsewhere.
const Chinese phrases{
    {"Archer attack", "弓兵攻击"},
    {"Archer defence", "弓兵防御"},
    {"Cavalry defence", "骑兵防御"},
    {"Wood output", "木材产量"},
    {"Stone output", "石料产量"},
    {"Star Iron", "星铁"},
    {"Heartwood", "心木"},
    {"Strengthens artifacts", "用于强化神器"},
    {"Leads an artifact into its next stage", "用于神器突破"},
};
const Tables tables{makeHonourTechs, makeArtifacts};

}  // namespace
