// Technologies of the city and of the alliance.
#include <vector>

#include "config/Table.h"

namespace {

// Lists the technologies and writes a row for each of their levels, with costs, times, effects and
// what must come before. The city's ones go into one table, repeated for each culture because ids
// and required buildings contain the culture; the alliance's go into another, once. The column is
// more than a place in the tree: it also lengthens research and raises the building level in the
// city, and sets what a donation row yields in the alliance.
struct Tech {
  int techid, column, line, levels;
  Text type, name, effect;
  double step;  // percent a level
  Text needs;   // "techid:level"
  int icon;
};
// What needs names must be a techid of this list, with a level that it can reach; several are
// parted by commas. The first number after the id is the column, so moving a technology to the
// right also makes it slower and later.
const std::vector<Tech> techs = {
    {501, 1, 2, 10, "college", "Masonry", "Building speed", 2, "", 3},
    {502, 2, 1, 10, "college", "Ploughs", "Food", 3, "501:1", 7},
    {503, 2, 3, 10, "college", "Saws", "Wood", 3, "501:1", 8},
    {504, 3, 1, 10, "college", "Irrigation", "Food", 4, "502:5", 7},
    {505, 3, 2, 10, "college", "Quarrying", "Stone", 3, "502:3,503:3", 9},
    {506, 4, 2, 10, "college", "Coinage", "Gold", 3, "505:3", 10},
    {507, 5, 1, 10, "college", "Roads", "March speed", 1, "506:3", 11},
    {508, 5, 3, 5, "college", "Libraries", "Research speed", 3, "506:5", 17},
    {601, 1, 2, 10, "blacksmith", "Forging", "Infantry attack", 2, "", 1},
    {602, 2, 1, 10, "blacksmith", "Stirrups", "Cavalry attack", 2, "601:2", 3},
    {603, 2, 3, 10, "blacksmith", "Fletching", "Archer attack", 2, "601:2", 2},
    {604, 3, 2, 10, "blacksmith", "Chain Mail", "Infantry defence", 2, "602:3,603:3", 12},
    {605, 4, 1, 10, "blacksmith", "Barding", "Cavalry defence", 2, "604:3", 13},
    {606, 4, 3, 10, "blacksmith", "Siegecraft", "Siege attack", 3, "604:3", 15},
    {607, 5, 2, 5, "blacksmith", "Steel", "Health of all soldiers", 2, "605:5,606:5", 12},
};
// Culture 2, techid 501, level 3 gives 250103. Levels have two digits. Techids above 999 spill
// into the culture's digits, as those of the cultures' own two do, but these stay clear of the
// tree's ids and of each other.
constexpr int techId(int culture, int techid, int level) { return culture * 100000 + techid * 100 + level; }
// No culture in it: techid 52, level 3 gives 5203.
constexpr int allianceTechId(int techid, int level) { return techid * 100 + level; }

void makeTechs() {
  Table rows("tech_update"), family("tech_family");
  // The techid comes separately because the cultures' own technologies carry 0 in the struct and
  // get a number that depends on the culture.
  auto add = [&](int culture, const Tech& tech, int techid) {
    for (int level = 1; level <= tech.levels; ++level) {
      // The base is 90 seconds for each column, so column 5 takes five times as long as column 1
      // at the same level.
      const int64_t seconds = grown(90.0 * tech.column, 1.9, level);
      // Column 1 asks for levels 3 to 12 over its ten levels, column 5 for 11 to 20, unless
      // highestBuilding is lower.
      const int at =
          std::min(highestBuilding, tech.column * 2 + level);  // level of the building that it needs
      // nextid is 0 at the last level, which ends the chain. The two texts show the effect before
      // and after: at a step of 2, level 3 goes from 4 to 6 percent. Resources depend on the level
      // alone, and time2 is two fifths of time1, rounded down.
      rows.row({{"id", techId(culture, techid, level)},
                {"techid", techid},
                {"countryId", culture},
                {"type", tech.type},
                {"level", level},
                {"nextid", level < tech.levels ? techId(culture, techid, level + 1) : 0},
                {"posi", tech.column},
                {"sort", tech.line},
                {"name", tech.name},
                {"icon", tech.icon},
                {"desc", tech.effect},
                {"beforetxt", percent(tech.step * (level - 1))},
                {"successtxt", percent(tech.step * level)},
                {"needtekId", tech.needs},
                {"buildLevel", std::to_string(buildingId(culture, tech.type, at))},
                {"food", grown(300, 1.7, level)},
                {"wood", grown(300, 1.7, level)},
                {"stone", grown(60, 1.7, level)},
                {"gold", grown(90, 1.7, level)},
                {"item", ""},
                {"time1", seconds},
                {"time2", seconds * 2 / 5}});
    }
  };
  for (int culture = 1; culture <= cultures; ++culture) {
    for (const Tech& tech : techs) add(culture, tech, tech.techid);
    // Each culture has two of its own, which stand in no tree.
    add(culture, {0, 1, 1, 5, "center", "Heritage", "Output of the city", 2, "", 16}, 21000 + culture);
    // Numbered from 22001, beside the 21001 and up of the other, so they can't be taken for those
    // of the trees.
    add(culture, {0, 1, 2, 5, "center", "Banner", "Attack of all soldiers", 2, "", 4}, 22000 + culture);
  }

  // The type stays empty because the alliance's rows have no building to look up.
  const std::vector<Tech> shared = {{51, 1, 2, 10, "", "Common Stores", "Output of all members", 1, "", 7},
                                    {52, 2, 1, 10, "", "Brotherhood", "Help from allies", 2, "51:2", 19},
                                    {53, 2, 3, 10, "", "War Council", "Soldiers in a rally", 2, "51:2", 1},
                                    {54, 3, 2, 10, "", "Fort Walls", "Defence of forts", 3, "52:3,53:3", 14},
                                    {55, 4, 2, 5, "", "Great Banner", "Attack in rallies", 2, "54:5", 4}};
  // The price in points grows with the level, but what comes back follows the column only: column
  // 3 gives 150 and 60 at any level.
  for (const Tech& tech : shared)
    for (int level = 1; level <= tech.levels; ++level)
      family.row({{"id", allianceTechId(tech.techid, level)},
                  {"techid", tech.techid},
                  {"level", level},
                  {"nextid", level < tech.levels ? allianceTechId(tech.techid, level + 1) : 0},
                  {"posi", tech.column},
                  {"sort", tech.line},
                  {"name", tech.name},
                  {"icon", tech.icon},
                  {"desc", tech.effect},
                  {"beforetxt", percent(tech.step * (level - 1))},
                  {"successtxt", percent(tech.step * level)},
                  {"needtekId", tech.needs},
                  {"point", grown(2000, 1.6, level)},
                  {"getpoint", 50 * tech.column},
                  {"getgongxian", 20 * tech.column},
                  {"time", grown(1800, 1.5, level)}});
}

// Effects are shared by several technologies, such as Food by two of them, and need one entry
// each.
const Chinese phrases{
    {"Masonry", "石工术"},
    {"Ploughs", "犁具"},
    {"Saws", "锯具"},
    {"Irrigation", "灌溉"},
    {"Quarrying", "采石术"},
    {"Coinage", "铸币"},
    {"Roads", "道路"},
    {"Libraries", "图书馆"},
    {"Forging", "锻造"},
    {"Stirrups", "马镫"},
    {"Fletching", "制箭"},
    {"Chain Mail", "锁子甲"},
    {"Barding", "马铠"},
    {"Siegecraft", "攻城术"},
    {"Steel", "钢铁"},
    {"Heritage", "传承"},
    {"Banner", "战旗"},
    {"Common Stores", "公共仓库"},
    {"Brotherhood", "手足情谊"},
    {"War Council", "战争议会"},
    {"Fort Walls", "要塞城墙"},
    {"Great Banner", "大战旗"},
    {"Building speed", "建造速度"},
    {"Research speed", "研究速度"},
    {"March speed", "行军速度"},
    {"Food", "粮食"},
    {"Wood", "木材"},
    {"Stone", "石料"},
    {"Gold", "金币"},
    {"Defence", "防御"},
    {"Infantry attack", "步兵攻击"},
    {"Cavalry attack", "骑兵攻击"},
    {"Archer attack", "弓兵攻击"},
    {"Siege attack", "攻城器械攻击"},
    {"Infantry defence", "步兵防御"},
    {"Cavalry defence", "骑兵防御"},
    {"Health of all soldiers", "全体士兵生命"},
    {"Attack of all soldiers", "全体士兵攻击"},
    {"Output of the city", "城市产量"},
    {"Output of all members", "全体成员产量"},
    {"Help from allies", "盟友帮助"},
    {"Soldiers in a rally", "集结兵力"},
    {"Defence of forts", "要塞防御"},
    {"Attack in rallies", "集结攻击"},
};
// Stands below techs on purpose: objects of one file are built from top to bottom, so techs is
// filled whenever makeTechs is called from here on.
const Tables tables{makeTechs};

}  // namespace
