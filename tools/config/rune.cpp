// Runes: what they give, what it takes to improve them, and what is left of them.
#include <algorithm>
#include <array>

#include "config/bonuses.h"

namespace {

/// Two runes of each type; what they give the lord, a share of it and a smaller one, by LORD_INFO key.
struct Kind {
  // The order counts: the second name has 10 added to its rune ids.
  std::array<Text, 2> names;
  // bonuses gives main the plain share and other twice as much.
  Text main, other;
};
// Types are numbered from 1, so type 1 stands at index 0. Materials for dismantled runes and the
// pools of chance bonuses follow from the type's number too.
const std::array<Kind, 5> kinds = {{{{"Sword", "Axe"}, "SoldierAtk", "AtkBigType1Plus"},
                                    {{"Shield", "Helmet"}, "SoldierDef", "DefBigType1Plus"},
                                    {{"Horse", "Banner"}, "Speed", "AtkBigType2Plus"},
                                    {{"Bow", "Eye"}, "AtkBigType3Plus", "AtkBigType4Plus"},
                                    {{"Heart", "Leaf"}, "HpBigType1Plus", "HpBigType2Plus"}}};
// Qualities also run from 1. The colours in makeMaterials are read by the same index and must stay
// as many.
const std::array<Text, 6> qualities = {"Plain", "Fine", "Rare", "Noble", "Royal", "Divine"};
constexpr int types = int(kinds.size()), best = int(qualities.size());
// It lies outside kinds, so code that looks up a type there has to turn this one away first, as
// bonuses does.
constexpr int universal = 99;  // a type that is never worn, only given up for others

// Goes through Cell so that a number inside a text is written just as it would be in a cell of its
// own.
Text decimal(double value) { return Cell(value).json; }

// ---- materials: each is made of four of the one before it

constexpr int perStep = 4;
const std::array<std::pair<Text, Text>, 3> materials = {
    {{"Crystal", "gem"}, {"Feather", "quill"}, {"Ember", "fire"}}};
// Family 2 in quality 3 is 2523. The next quality is always the next id, which the chain below
// relies on.
int materialId(int family, int quality) { return 2500 + family * 10 + quality; }

void makeMaterials() {
  const std::array<Text, 6> colours = {"white", "green", "blue", "purple", "orange", "red"};
  Table items("etc/runeMaterials"), chain("rune_map");
  // The stones can't be turned into one another, so both links are blank. Their orders 1 to 3 put
  // them before the materials, which begin at 11.
  for (const auto& [id, order] :
       {std::pair<int, int>{strengtheningStone, 1}, {refiningStone, 2}, {luckyStone, 3}})
    chain.row({{"id", id}, {"destID", ""}, {"needItem", ""}, {"order", order}});
  for (int family = 1; const auto& [name, icon] : materials) {
    for (int quality = 1; quality <= best; ++quality) {
      const int id = materialId(family, quality);
      // gainType includes 6 from quality 2 on, the same qualities that can be made from a lower
      // one.
      items.row({{"id", id},
                 {"name", qualities[size_t(quality - 1)] + " " + name},
                 {"icon", icon + "_" + colours[size_t(quality - 1)]},
                 {"quality", quality},
                 {"useType", 124},
                 {"describe", "Runes are made of it."},
                 {"gainType", quality > 1 ? "1,2,6" : "1,2"}});
      // 2523 leads to 2524 and takes four of 2522. The lowest has nothing to be made of and the
      // highest leads nowhere, so those cells are empty. The order sorts by quality first and then
      // by family.
      chain.row({{"id", id},
                 {"destID", quality < best ? Cell(id + 1) : Cell("")},
                 {"needItem", quality > 1 ? Cell(pair(id - 1, perStep)) : Cell("")},
                 {"order", 10 * quality + family}});
    }
    ++family;
  }
}

// ---- runes, and their thirty levels

/// The rows of a type and quality follow each other.
int strengthId(int type, int quality, int level) { return (type * 10 + quality) * 100 + level; }

Text bonuses(int type, int quality, int level) {
  if (type == universal) return "";
  const Kind& kind = kinds[size_t(type - 1)];
  // Quality 3 gives 0.015 at level 1 and 0.03 at level 11. Type 1 at level 1 thus reads
  // "SoldierAtk:0.015,AtkBigType1Plus:0.03,BingliAdd:60".
  const double share = quality * (0.005 + 0.0005 * (level - 1));
  return kind.main + ":" + decimal(share) + "," + kind.other + ":" + decimal(share * 2) +
         ",BingliAdd:" + std::to_string(quality * (10 + 10 * level));
}

void addLevels(Table& rows, int type, int quality) {
  // Universal runes can't be improved, so they get one row, without a next level or a bonus.
  const int highest = type == universal ? 1 : 30;
  // upNeed is the price of reaching the row's own level, hence blank at level 1 and filled at 30.
  // Integer division moves the stones in steps: quality 2 at level 4 costs 2 * (1 + 1) = 4 and
  // gives back 2 * (2 + 2) = 8 when dismantled. The remainder of the type keeps the material's
  // family between 1 and 3, for universal runes too.
  for (int level = 1; level <= highest; ++level)
    rows.row({{"id", strengthId(type, quality, level)},
              {"level", level},
              {"nextId", level < highest ? Cell(strengthId(type, quality, level + 1)) : Cell("")},
              {"property", bonuses(type, quality, level)},
              {"upNeed", level == 1 ? Text("")
                                    : pair(gold, grown(150 * quality, 1.17, level)) + "," +
                                          pair(wood, grown(250 * quality, 1.17, level)) + "," +
                                          pair(strengtheningStone, quality * (1 + level / 3))},
              {"decomGet", pair(strengtheningStone, quality * (2 + level / 2))},
              {"decomGet2", pair(materialId(1 + type % 3, quality), 2)}});
}

void makeRunes() {
  Table rows("rune_data"), levels("rune_strength");
  for (int type = 1; type <= types; ++type)
    for (int quality = 1; quality <= best; ++quality) {
      for (int variant = 0; const Text& name : kinds[size_t(type - 1)].names) {
        // The first look of the type in the quality below; adding 10 gives the second. Quality 1
        // never uses it.
        const int below = type * 100 + quality - 1;
        // The second look of type 2 in quality 3 is 213. It is made of 2 + 3 / 2 = 3 runes out of
        // 202 and 212, five of material 2523 and three of 2532. For quality 1 the maximum keeps
        // the last material at its lowest quality instead of one that doesn't exist.
        rows.row({{"id", type * 100 + variant * 10 + quality},
                  {"name", qualities[size_t(quality - 1)] + " " + name + " Rune"},
                  {"icon", type * 10 + variant + 1},
                  {"type", type},
                  {"level", quality},
                  {"basePro", bonuses(type, quality, 1)},
                  {"needRunNum", quality > 1 ? 2 + quality / 2 : 0},
                  {"needRunLevel",
                   quality > 1 ? std::to_string(below) + "," + std::to_string(below + 10) : Text("")},
                  {"needItem", pair(materialId(1 + variant, quality), 2 + quality) + "," +
                                   pair(materialId(3, std::max(1, quality - 1)), quality)}});
        ++variant;
      }
      // Outside the loop over the names, because both looks share their levels: strengthId knows
      // no look, and inside it the same ids would be written twice.
      addLevels(levels, type, quality);
    }
  for (int quality = 1; quality <= best; ++quality) {
    // Begins with a comma that is cut off below. For quality 2 it lists 102, 112, 202, 212 and so
    // on, ten ids.
    Text given;  // any runes of that quality
    for (int type = 1; type <= types; ++type)
      for (const int look : {0, 10}) given += "," + std::to_string(type * 100 + look + quality);
    // The two highest qualities still get rows and levels, but with no recipe.
    const bool canBeMade = quality <= 4;
    rows.row({{"id", universal * 100 + quality},
              {"name", qualities[size_t(quality - 1)] + " Spirit Rune"},
              {"icon", universal},
              {"type", universal},
              {"level", quality},
              {"basePro", ""},
              {"needRunNum", canBeMade ? 2 : 0},
              {"needRunLevel", canBeMade ? given.substr(1) : Text("")},
              {"needItem", canBeMade ? pair(materialId(3, quality), 3) : Text("")}});
    addLevels(levels, universal, quality);
  }
}

// ---- bonuses that runes have by chance

void makeProperties() {
  struct Bonus {
    Text key, name;
    // The same limit decides in the loop below whether a row is written as a share or as a plain
    // number.
    double least, most;  // below 1: a share
  };
  // Drawn from by position, so inserting or moving an entry changes which bonuses the types have.
  const std::array<Bonus, 16> bonuses = {{{"SoldierAtk", "Attack of all soldiers", 0.01, 0.06},
                                          {"SoldierDef", "Defence of all soldiers", 0.01, 0.06},
                                          {"AtkBigType1Plus", "Infantry: attack", 0.01, 0.08},
                                          {"AtkBigType2Plus", "Cavalry: attack", 0.01, 0.08},
                                          {"AtkBigType3Plus", "Archers: attack", 0.01, 0.08},
                                          {"AtkBigType4Plus", "Siege engines: attack", 0.01, 0.08},
                                          {"DefBigType1Plus", "Infantry: defence", 0.01, 0.08},
                                          {"DefBigType2Plus", "Cavalry: defence", 0.01, 0.08},
                                          {"DefBigType3Plus", "Archers: defence", 0.01, 0.08},
                                          {"HpBigType1Plus", "Infantry: health", 0.01, 0.08},
                                          {"HpBigType2Plus", "Cavalry: health", 0.01, 0.08},
                                          {"HpBigType3Plus", "Archers: health", 0.01, 0.08},
                                          {"Speed", "March speed", 0.01, 0.05},
                                          {"Carry", "Load", 0.02, 0.2},
                                          {"BingliAdd", "Soldiers in a march", 50, 1500},
                                          {"EnergyAdd", "Stamina", 1, 10}}};
  Table rows("rune_property");
  for (int type = 1; type <= types; ++type)
    for (int number = 1; number <= 12; ++number) {  // each type lacks a few
      // Twelve places in a row, wrapping at the end of sixteen, so a type has no bonus twice and
      // lacks four. Type 1 takes indices 4 to 15; type 2 takes 7 to 15 and then 0 to 2.
      const Bonus& bonus = bonuses[size_t(type * 3 + number) % bonuses.size()];
      rows.row({{"id", type * 100 + number},
                {"name", bonus.name},
                {"type", bonus.most < 1 ? 1 : 2},
                {"property", bonus.key + ":" + decimal(bonus.least) + "|" + decimal(bonus.most)},
                {"poolid", type},
                {"sortid", number}});
    }
}

// ---- awakening, refining, exchanging

void makeSkills() {
  struct Skill {
    Text name, effect;
    double step;
  };
  // The effect is shown in the description and also handed to bonus, so its words must be ones
  // that bonus knows.
  const std::array<Skill, 8> skills = {{{"Battle Cry", "Attack of all soldiers", 2},
                                        {"Iron Skin", "Defence of all soldiers", 2},
                                        {"Swift Hooves", "March speed", 3},
                                        {"Sharp Eyes", "Archer attack", 4},
                                        {"Long Breath", "Infantry health", 4},
                                        {"Wild Charge", "Cavalry attack", 4},
                                        {"Broad Back", "Load", 10},
                                        {"Deep Roots", "Cavalry health", 4}}};
  Table rows("rune_skill"), needs("rune_awaken_need"), stars("rune_star");
  for (int family = 1; const Skill& skill : skills) {
    // The quality asked for runs 2, 3, 4, 5, 6 and stays at 6 for the last level, as there is none
    // higher. Swift Hooves at level 4 gives 12 percent.
    for (int level = 1; level <= 6; ++level)  // one for each star
      rows.row({{"id", family * 10 + level},
                {"typeid", family},
                {"level", level},
                {"icon", family},
                {"rank", std::min(best, level + 1)},
                {"name", skill.name},
                {"desc", skill.effect + " " + percent(skill.step * level)},
                {"property", bonus(skill.effect, skill.step * level)}});
    ++family;
  }
  // The sixth time asks for level 30, the highest that addLevels writes; a lower limit there would
  // put it out of reach.
  for (int quality = 1; quality <= best; ++quality)
    for (int time = 1; time <= 6; ++time)
      needs.row({{"id", quality * 10 + time},
                 {"rank", quality},
                 {"time", time},
                 {"needlv", 5 * time},
                 {"needitem", pair(gold, grown(4000 * quality, 1.7, time)) + "," +
                                  pair(food, grown(6000 * quality, 1.7, time))}});
  // Starts at 0, so there are seven rows: from 3000 gold and one stone for refining up to 21,000
  // and seven.
  for (int count = 0; count <= 6; ++count)
    stars.row({{"id", count},
               {"cost", pair(gold, 3000 * (1 + count)) + "," + pair(stone, 2000 * (1 + count)) + "," +
                            pair(refiningStone, 1 + count)}});
}

// ---- what plans and the handbook give

void makeBonuses() {
  struct Way {
    Text condition, effect;
    // The condition for level 1 and how much each further level adds: the levels of the runes need
    // 8, then 26, up to 98.
    int first, step;
    double gain;
  };
  const std::array<Way, 3> ways = {{{"Quality of all four: ", "Attack of all soldiers", 1, 1, 1.5},
                                    {"Stars of the runes: ", "Defence of all soldiers", 2, 3, 1.5},
                                    {"Levels of the runes: ", "March speed", 8, 18, 1}}};
  Table features("rune_feature"), techs("rune_tech");
  for (int type = 1; const Way& way : ways) {
    for (int level = 1; level <= 6; ++level)
      features.row({{"id", type * 100 + level},
                    {"type", type},
                    {"level", level},
                    {"conditionDesc", way.condition + std::to_string(way.first + way.step * (level - 1))},
                    {"glassDesc", way.effect + " " + percent(way.gain * level)},
                    {"property", bonus(way.effect, way.gain * level)}});
    ++type;
  }
  struct Step {
    Text name;
    int icon;
    double gain;  // below 100: percent
  };
  // The position sets the stars: 6 for the first, then 12, 18 and 24.
  const std::array<Step, 4> steps = {{{"Attack of all soldiers", 1, 0.5},
                                      {"Soldiers in a march", 12, 250},
                                      {"Defence of all soldiers", 4, 0.5},
                                      {"March speed", 11, 1}}};
  for (int quality = 1; quality <= best; ++quality)
    for (int number = 1; const Step& step : steps) {
      // 250 is soldiers rather than percent. In quality 3 it becomes a plain 750 under the key
      // BingliAdd, while the smaller gains go through bonus by name.
      const bool isPercent = step.gain < 100;
      techs.row({{"id", quality * 10 + number},
                 {"rank", quality},
                 {"star", number * 6},
                 {"exttxt", isPercent ? Cell(percent(step.gain * quality)) : Cell(int(step.gain) * quality)},
                 {"name", step.name},
                 {"icon", step.icon},
                 {"property", isPercent ? bonus(step.name, step.gain * quality)
                                        : pair("BingliAdd", int(step.gain) * quality)}});
      ++number;
    }
}

void makePools() {
  Table pools("relic_search"), help("rune_introduce");
  // The id is moved on inside the row itself, so the pools are numbered 1 to 3 in this order.
  for (int id = 1; const char* name : {"Old Well", "Temple Spring", "Dragon's Hoard"})
    pools.row({{"id", id++}, {"name", name}});
  help.row({{"id", 1}, {"content", "Runes in the active plan strengthen your city and your armies."}});
  help.row({{"id", 2},
            {"content",
             "The runes that you give up are gone. The more stars they have, the more the new one is likely "
             "to have. "
             "Locked runes are never given up."}});
}

// Rune names stand without their quality, which has an entry of its own. The second help text is
// three sentences and appears as three entries, without the full stops.
const Chinese phrases{
    {"Plain", "普通"},
    {"Fine", "精良"},
    {"Rare", "稀有"},
    {"Noble", "高贵"},
    {"Royal", "皇家"},
    {"Divine", "神圣"},
    {"Sword Rune", "剑符文"},
    {"Axe Rune", "斧符文"},
    {"Shield Rune", "盾符文"},
    {"Helmet Rune", "盔符文"},
    {"Horse Rune", "马符文"},
    {"Banner Rune", "旗符文"},
    {"Bow Rune", "弓符文"},
    {"Eye Rune", "眼符文"},
    {"Heart Rune", "心符文"},
    {"Leaf Rune", "叶符文"},
    {"Spirit Rune", "灵符文"},
    {"Crystal", "水晶"},
    {"Feather", "羽毛"},
    {"Ember", "余烬"},
    {"Runes are made of it", "制作符文的材料"},
    {"Siege engines: attack", "攻城器械攻击"},
    {"Battle Cry", "战吼"},
    {"Iron Skin", "铁骨"},
    {"Swift Hooves", "飞蹄"},
    {"Sharp Eyes", "锐眼"},
    {"Long Breath", "长息"},
    {"Wild Charge", "狂奔"},
    {"Broad Back", "宽背"},
    {"Deep Roots", "深根"},
    {"Quality of all four", "四枚符文的品质"},
    {"Stars of the runes", "符文总星数"},
    {"Levels of the runes", "符文总等级"},
    {"Old Well", "古井"},
    {"Temple Spring", "神庙之泉"},
    {"Dragon's Hoard", "龙之宝藏"},
    {"Runes in the active plan strengthen your city and your armies", "生效方案中的符文会强化你的城市和军队"},
    {"The runes that you give up are gone", "放入的符文会消失"},
    {"The more stars they have, the more the new one is likely to have",
     "它们的星数越高，新符文就越可能获得高星"},
    {"Locked runes are never given up", "已锁定的符文不会被消耗"},
};
// Below the arrays that the makers read, since these are built in the order of the file.
const Tables tables{makeMaterials, makeRunes, makeProperties, makeSkills, makeBonuses, makePools};

}  // namespace
