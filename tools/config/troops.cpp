// Soldiers.
#include <vector>

#include "config/heroes.h"

namespace {

// Fills the table of soldiers and that of the guards' technologies. Plain soldiers, elites and
// heroes all pass through one lambda, add, which scales the base values of an Arm by a strength
// and prices the row by rank alone. Elites and heroes have no base values of their own but borrow
// those of an arm, found by its number less 1. The three groups share one running position, so the
// order of the loops shows in the table.
struct Arm {
  int bigType;
  std::vector<Text> names;  // by rank
  std::vector<int> smallTypes;
  int attack, defence, health, speed, load, reach;
};
// The first four must stay in the order of bigType, since elites and heroes look them up at
// bigType - 1. The values are those of rank 1.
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

/// What the wonder of each culture trains; nobody else has them. Pictures are numbered on from those above.
struct Elite {
  // bigType picks the arm whose values are borrowed; picture is the number of the first elite's
  // picture, the others following on.
  int bigType, picture;
  std::vector<Text> names;
};
// The place in this list is the culture given to eliteId, so reordering changes ids. Pictures 1 to
// 6 belong to the six ranks of the arm, hence 7; a second culture with the same arm starts at 10,
// after the three of the first.
const std::vector<Elite> elites = {{1, 7, {"Axe Raider", "Shieldmaiden", "Berserker"}},
                                   {2, 7, {"Banner Knight", "Lion Knight", "Grail Knight"}},
                                   {2, 10, {"Camel Rider", "Desert Lancer", "Sun Guard"}},
                                   {3, 7, {"Repeater", "Fire Archer", "Jade Marksman"}},
                                   {1, 10, {"Jaguar Scout", "Eagle Warrior", "Serpent Guard"}}};

/// "1,2": more skills with the rank.
Text skillsOf(int bigType, int rank) {
  // Each arm owns two numbers: archers have none below rank 3, "5" at ranks 3 and 4, and "5,6"
  // from rank 5. The arm numbered 99 has none at any rank.
  if (bigType > 4 || rank < 3) return "";
  const Text first = std::to_string(bigType * 2 - 1);
  return rank < 5 ? first : first + "," + std::to_string(bigType * 2);
}

void makeSoldiers() {
  Table rows("cfg_soldier");
  // Lives outside the lambda so that it counts on through all three groups.
  int position = 0;
  const auto add = [&](const Arm& arm, const Text& name, int id, int rank, const Text& icon,
                       double strength) {
    // A better soldier costs up to twice as much for the same strength, and riders pay for their speed.
    const auto price = double(rounded(10 * std::pow(1.8, rank - 1)));
    const int kind = arm.bigType;
    // Food and wood for each unit of price: 3 and 1 for infantry, 4.5 and 1.5 for cavalry, 2 and
    // 2.5 for archers, 3 and 2.5 for the rest. A price of 18 makes a rider cost 81 food and 27
    // wood.
    const double grain = kind == 2 ? 4.5 : kind == 3 ? 2 : 3, timber = kind == 2 ? 1.5 : kind >= 3 ? 2.5 : 1;
    // smallTypes is cycled through: infantry has three, so rank 4 is 11 again. Attack, defence and
    // health grow with strength and lose their fraction, load grows with rank, speed and reach
    // stay those of the arm. Stone is asked from kind 4 up, gold from rank 4 up.
    rows.row({{"id", id},
              {"name", name},
              {"icon", icon},
              {"bigType", arm.bigType},
              {"smallType", arm.smallTypes[size_t(rank - 1) % arm.smallTypes.size()]},
              {"soldierType", arm.bigType == 4 ? 1 : 2},  // 1: takes forts
              {"lv", rank},
              {"position", ++position},
              {"food", int64_t(price * grain)},
              {"wood", int64_t(price * timber)},
              {"stone", kind >= 4 ? int64_t(price) : 0},
              {"gold", rank > 3 ? int64_t(price / 4) : 0},
              {"fuhuocost", 0.1 * rank},
              {"attack", int(arm.attack * strength)},
              {"defense", int(arm.defence * strength)},
              {"hp", int(arm.health * strength)},
              {"speed", arm.speed},
              {"carry", arm.load * rank},
              {"atkRange", arm.reach},
              {"skill", skillsOf(arm.bigType, rank)},
              {"fight", int(4 * strength)},
              {"traintime", 8 * rank},
              {"traintime2", 5 * rank}});
  };
  const auto picture = [](int kind, int number) {
    return "soldier_" + std::to_string(kind) + "_" + std::to_string(number);
  };
  for (const Arm& arm : arms)
    for (int rank = 1; const Text& name : arm.names) {
      // 99 becomes 5 in ids and pictures, giving 501 to 503, while the bigType column keeps 99.
      const int kind = arm.bigType == 99 ? 5 : arm.bigType;
      // Strength is 1 at rank 1 and half as much again with each rank: a Swordsman has 2.25, so
      // attack 10 becomes 22.
      add(arm, name, kind * 100 + rank, rank, picture(kind, rank), std::pow(1.5, rank - 1));
      ++rank;
    }
  for (int culture = 1; const Elite& elite : elites) {
    for (int rank = 1; const Text& name : elite.names) {
      // Elites count as ranks 2, 4 and 6. A plain soldier of rank 2r has strength 1.5 to the power
      // 2r - 1, so the factor 1.3 makes an elite 30% stronger at the same price. The second Camel
      // Rider culture elite, at rank 2, shows picture 10 + 2 - 1 = 11.
      add(arms[size_t(elite.bigType - 1)], name, eliteId(culture, rank), 2 * rank,
          picture(elite.bigType, elite.picture + rank - 1), 1.3 * std::pow(1.5, 2 * rank - 1));
      ++rank;
    }
    ++culture;
  }
  // A hero fights as a soldier of his own.
  for (int hero = 1; const Hero& h : heroes) {
    // A hero's first rank counts as soldier rank 3, so even that has a skill, and its strength is
    // 20 * 1.5 = 30. All his ranks share one picture. h.arm has to count from 1, as 0 would index
    // far outside arms.
    for (int rank = 1; rank <= heroRanks; ++rank)
      add(arms[size_t(h.arm - 1)], h.name, heroId(hero, rank), rank + 2,
          "shengjiang_tou_" + std::to_string(hero), 20 * std::pow(1.5, rank));
    ++hero;
  }
}

// ---- technologies of the guards

void makeGuardTechs() {
  // labels holds two captions split by "|", in the same order as the effects first and second.
  struct Tech {
    Text name, labels, first, second;
    int type;
  };
  const std::vector<Tech> techs = {
      {"Watch Drill", "Infantry: attack|Infantry: defence", "AtkBigType1Plus", "DefBigType1Plus", 1},
      {"Mounted Watch", "Cavalry: attack|Cavalry: defence", "AtkBigType2Plus", "DefBigType2Plus", 2},
      {"Wall Archers", "Archers: attack|Archers: defence", "AtkBigType3Plus", "DefBigType3Plus", 3},
      {"Wall Engines", "Engines: attack|Engines: defence", "AtkBigType4Plus", "DefBigType4Plus", 4},
      {"Night Watch", "Infantry: health|Cavalry: health", "HpBigType1Plus", "HpBigType2Plus", 1},
      {"Last Stand", "Archers: health|Engines: health", "HpBigType3Plus", "HpBigType4Plus", 3}};
  Table rows("armytech");
  constexpr int highest = 20;
  for (int number = 1; const Tech& tech : techs) {
    for (int level = 0; level <= highest; ++level) {
      // Borrows the way a Cell writes numbers, so the share inside the string looks like one in a
      // column of its own.
      const Text value = ":" + Cell(0.01 * level).json;
      // Level 5 of Watch Drill is row 105, with 0.05 for each of its two effects. The price is
      // reckoned with level + 1 because levels start at 0, and badges rise every second level: 1
      // at levels 0 and 1, 3 at level 5, 11 at level 20. The last level has next 0 but still
      // carries a price.
      rows.row({{"id", number * 100 + level},
                {"name", tech.name},
                {"level", level},
                {"type", tech.type},
                {"next", level < highest ? number * 100 + level + 1 : 0},
                {"glass", tech.first + value + ";" + tech.second + value},
                {"desc", tech.labels},
                {"unlock", 5 * number},
                {"need",
                 pair(gold, grown(500 * number, 1.35, level + 1)) + "," + pair(guardBadge, 1 + level / 2)}});
    }
    ++number;
  }
}

// The captions joined by "|" in makeGuardTechs are listed here as separate halves.
const Chinese phrases{
    {"Militia", "民兵"},
    {"Spearman", "长矛兵"},
    {"Swordsman", "剑士"},
    {"Halberdier", "戟兵"},
    {"Champion", "勇士"},
    {"Royal Guard", "皇家卫士"},
    {"Scout", "侦察骑兵"},
    {"Lancer", "枪骑兵"},
    {"Horseman", "骑兵"},
    {"Knight", "骑士"},
    {"Paladin", "圣骑士"},
    {"Royal Lancer", "皇家枪骑兵"},
    {"Hunter", "猎手"},
    {"Bowman", "弓手"},
    {"Longbowman", "长弓手"},
    {"Crossbowman", "弩手"},
    {"Marksman", "神射手"},
    {"Royal Archer", "皇家弓手"},
    {"Ram", "冲车"},
    {"Mangonel", "投石车"},
    {"Catapult", "弹射车"},
    {"Ballista", "弩炮"},
    {"Trebuchet", "重型投石机"},
    {"Bombard", "火炮"},
    {"Spikes", "尖刺"},
    {"Falling Logs", "滚木"},
    {"Boiling Oil", "沸油"},
    {"Axe Raider", "持斧掠袭者"},
    {"Shieldmaiden", "盾女"},
    {"Berserker", "狂战士"},
    {"Banner Knight", "掌旗骑士"},
    {"Lion Knight", "雄狮骑士"},
    {"Grail Knight", "圣杯骑士"},
    {"Camel Rider", "骆驼骑兵"},
    {"Desert Lancer", "沙漠枪骑兵"},
    {"Sun Guard", "烈日卫士"},
    {"Repeater", "连弩手"},
    {"Fire Archer", "火矢弓手"},
    {"Jade Marksman", "玉弓神射手"},
    {"Jaguar Scout", "美洲虎斥候"},
    {"Eagle Warrior", "雄鹰武士"},
    {"Serpent Guard", "羽蛇卫士"},
    {"Watch Drill", "守卫操练"},
    {"Mounted Watch", "骑马巡逻"},
    {"Wall Archers", "城墙弓手"},
    {"Wall Engines", "城防器械"},
    {"Night Watch", "守夜"},
    {"Last Stand", "背水一战"},
    {"Infantry: attack", "步兵攻击"},
    {"Infantry: defence", "步兵防御"},
    {"Infantry: health", "步兵生命"},
    {"Cavalry: attack", "骑兵攻击"},
    {"Cavalry: defence", "骑兵防御"},
    {"Cavalry: health", "骑兵生命"},
    {"Archers: attack", "弓兵攻击"},
    {"Archers: defence", "弓兵防御"},
    {"Archers: health", "弓兵生命"},
    {"Engines: attack", "器械攻击"},
    {"Engines: defence", "器械防御"},
    {"Engines: health", "器械生命"},
};
// Comes after arms and elites, which are therefore constructed before it.
const Tables tables{makeSoldiers, makeGuardTechs};

}  // namespace
