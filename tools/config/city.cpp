// Buildings, and the ways through the city.
#include <algorithm>
#include <vector>

#include "config/Table.h"
#include "config/bonuses.h"
#include "rules/plot.h"
#include "streets.h"

namespace {

/// A new one comes last, as players' cities know the type by its place. It takes a plot in mapLayer.xml with
/// its way in tools/streets.h, and a picture in tools/buildings.cpp.
struct Building {
  // The type is a key that other functions compare as text, and buildings may share one, as the
  // four wonders do.
  Text type, name, desc;
  int plot;  // its only one; below 1000 any plot of that kind will do
  int page;  // of the build shop: resources, military, town, wonders; 0: stands from the beginning
  int from;  // level of the town centre that allows it
  Text buttons;
  // Costs and power are worked out from it too, so a new value changes more than the time.
  double seconds;  // of the first level
  // More than a label: makeBuildings, propertyOf and gained test for some of these texts, such as
  // "Research speed" or an ending in "an hour". Rewording one of those changes the numbers or
  // signs in its rows.
  Text gives;      // what its levels are compared by
  // Joined in makeBuildings as first + step * (level - 1) * (1 + level / 20), so the steps widen
  // as the level rises.
  double first, step;
  Text picture = "";      // the type's unless given
  Text strengthens = "";  // by half a percent a level
};

// The place in this list, counted from 1, is the number in the ids: the centre is 1, the house 2,
// the first wonder 19. The three later wonders, 22 to 24, must stay behind it, because typeOf
// stops at the first match and "wonder" would otherwise mean one of them.
const std::vector<Building> buildings = {
    {"center", "Town Centre", "The heart of the city. No other building can outgrow it.", 4001, 0, 1,
     "info,upgrade,tax,guard,cloth", 60, "Land", 7, 2},
    {"house", "House", "Families live here, and send their workers to the fields and the building sites.", 10,
     1, 1, "info,upgrade", 20, "Workers", 6, 0.7},
    {"food", "Farm", "Grows what soldiers and workers eat.", 20, 1, 1, "info,upgrade,inbuilding", 20,
     "Food an hour", 500, 180},
    {"lumber", "Lumber Camp", "Fells and saws wood for every building.", 200, 1, 1, "info,upgrade,inbuilding",
     20, "Wood an hour", 600, 270},
    {"stone", "Quarry", "Breaks stone for walls and towers.", 2, 1, 4, "info,upgrade,inbuilding", 40,
     "Stone an hour", 300, 120},
    {"door", "City Gate", "Guards the way in. Traps are made here.", 5001, 0, 1, "info,upgrade,build2", 50,
     "Defence", 500, 450},
    {"tower", "Watchtower", "Sees enemies while they are still on the road.", 1001, 0, 1,
     "info,upgrade,log,war", 40, "Sight", 10, 2},
    {"barrack", "Barracks", "Trains foot soldiers.", 3001, 2, 1, "info,upgrade,train", 30, "Soldiers at once",
     40, 25},
    {"horse", "Stables", "Trains riders.", 3002, 2, 3, "info,upgrade,train", 45, "Soldiers at once", 32, 22},
    {"range", "Archery Range", "Trains archers.", 3003, 2, 2, "info,upgrade,train", 40, "Soldiers at once",
     36, 24},
    {"siege", "Siege Workshop", "Builds engines that break walls.", 4003, 2, 6, "info,upgrade,train2", 60,
     "Engines at once", 8, 12},
    {"blacksmith", "Smithy", "Finds better weapons and armour.", 3004, 3, 5, "info,upgrade,study", 60,
     "Research speed", 1, 1},
    {"college", "Academy", "Finds better ways to build, farm and trade.", 4004, 3, 2, "info,upgrade,study",
     45, "Research speed", 1, 1},
    {"abbey", "Hospital", "Wounded soldiers recover here.", 3005, 2, 2, "info,upgrade,treat,fuhuo", 40,
     "Beds", 100, 150},
    {"market", "Market", "Caravans bring goods here. Each level makes the alliance shop 1% cheaper.", 3009, 3,
     4, "info,upgrade,horse,shop", 50, "Load of a caravan", 1000, 900},
    {"hall", "Hall of Heroes", "Heroes of the land are known here by name.", 1088, 3, 7,
     "info,upgrade,hero,challenge,expedition,hornor", 60, "Soldiers of heroes", 500, 50},
    {"monk", "Guard Hall", "Guards who live here patrol the city.", 3008, 2, 8, "info,upgrade,soldiersguard",
     60, "Gold of a patrol", 500, 50},
    {"castle", "Castle", "Armies gather here. A larger one sends more soldiers at once.", 4002, 2, 5,
     "info,upgrade,study,soldiersinfo", 80, "Soldiers in a march", 150, 90},
    {"wonder", "Wonder", "Trains the soldiers of its culture. Each level trains all soldiers 0.5% faster.",
     8001, 4, 10, "info,upgrade,train,change", 600, "Soldiers at once", 100, 120, "wonder", "Training speed"},
    {"altar", "Rune Altar", "Runes are worn, strengthened and searched for.", 3007, 4, 6,
     "info,upgrade,altar,trait", 300, "Level of runes", 1, 1},
    {"boat", "Harbour", "Warships lie here between their journeys.", 3006, 4, 10,
     "info,upgrade,boat,sail,boatpvp", 300, "Level of ships", 1, 1},

    // What the first wonder can become.
    {"wonder", "Colossus", "A giant of bronze. Each level gives all soldiers 0.5% more defence.", 8001, 0, 10,
     "info,upgrade,train,change", 600, "Soldiers at once", 100, 120, "colossus", "Defence of all soldiers"},
    {"wonder", "Great Lighthouse", "Its fire shows the way. Each level makes marches 0.5% faster.", 8001, 0,
     10, "info,upgrade,train,change", 600, "Soldiers at once", 100, 120, "lighthouse", "March speed"},
    {"wonder", "Hanging Gardens", "A green hill that people have built. Each level gives 0.5% more food.",
     8001, 0, 10, "info,upgrade,train,change", 600, "Soldiers at once", 100, 120, "gardens", "Food output"},
};

/// Twice as much with each level up to the tenth, which takes a week of evenings, and then a little more.
int64_t raised(double first, int level, double later = 1.15) {
  // From 60, level 10 gives 60 * 2^9 = 30720 and level 12 gives 30720 * 1.15^2, about 40627, both
  // before rounding. Levels start at 1, where both powers are 1 and only first is left.
  constexpr int steep = 10;
  return rounded(first * std::pow(2, std::min(level, steep) - 1) *
                 std::pow(later, std::max(level - steep, 0)));
}

// A type that isn't in the list raises no error but gets the number after the last, 25, which
// belongs to no building.
int typeOf(const Text& type) {
  return int(std::ranges::find(buildings, type, &Building::type) - buildings.begin()) + 1;
}
// Culture 2, number 8, level 5 gives 20805. Number and level have two digits each, so either of
// them reaching 100 would run into the ids of a neighbour.
int rowId(int culture, int number, int level) { return culture * 10000 + number * 100 + level; }

/// Others only need them while they are built.
bool hasWorkers(const Text& type) {
  // These must be spelt as in Building::type. A type left out gets 0 in both infarmer and
  // inmaxfarmer.
  constexpr std::string_view types[] = {"food",  "lumber", "stone", "barrack",    "range",  "horse",
                                        "siege", "wonder", "door",  "blacksmith", "castle", "college"};
  return std::ranges::count(types, type) > 0;
}

/// How many of each type a town centre allows; there are no more plots.
Text limits(int level) {
  auto most = [](const char* type, int number) { return Text(type) + ":" + std::to_string(number); };
  // Whole divisions make the steps: level 10 gives "house:14,city:2,food:7,lumber:3,stone:4".
  // Houses and farms reach their caps at level 14, lumber camps at 12 and quarries at 15. The city
  // number has no cap and is 0 below level 5.
  return most("house", std::min(18, 4 + level)) + "," + most("city", level / 5) + "," +
         most("food", std::min(9, 2 + level / 2)) + "," + most("lumber", std::min(4, 1 + level / 4)) + "," +
         most("stone", std::min(6, 1 + level / 3));
}

/// Soldiers that a building trains, each with the level that it still has to reach: "101:0,102:0,103:11".
Text trains(const Text& type, int culture, int level) {
  // The order gives the arm number in the soldiers' ids: stables are 2, so their first soldier is
  // 201. Moving an entry would hand a building the soldiers of another.
  const std::vector<Text> barracks = {"barrack", "horse", "range", "siege", "door", "wonder"};
  const int arm = int(std::ranges::find(barracks, type) - barracks.begin()) + 1;
  const bool isWonder = type == "wonder";
  // An arm of 7 means that the type was not found. It gets no ranks, and the list stays empty.
  const int ranks = arm > 6 ? 0 : isWonder || type == "door" ? 3 : 6;
  Text list;
  for (int rank = 1; rank <= ranks; ++rank) {
    // Ranks open at levels 1, 11 and 21 in a wonder, and at 1, 6, 11 and so on elsewhere.
    const int from = isWonder ? 10 * rank - 9 : 5 * rank - 4;
    // Zero stands for a rank that is open already. Stables at level 7 give
    // "201:0,202:0,203:11,204:16,205:21,206:26". A wonder takes its ids from eliteId, which is
    // given the culture instead of the arm.
    list += (rank > 1 ? "," : "") +
            pair(isWonder ? eliteId(culture, rank) : arm * 100 + rank, from > level ? from : 0);
  }
  return list;
}

/// What more there is to say of some types; behind the last colon stands what they research.
Text extOf(const Text& type, int level) {
  if (type == "center") return limits(level);
  // Level 20 gives "plan:3,rune:5". The rune number stays at 6 from level 25.
  if (type == "altar")  // the best quality of runes that can be made there
    return "plan:" + std::to_string(1 + level / 10) + ",rune:" + std::to_string(std::min(6, 1 + level / 5));
  if (type == "college") return "tech:1";
  if (type == "blacksmith") return "tech:2";
  if (type == "castle") return "tech:4";
  if (type == "market")  // percent of its prices that the alliance asks
    return "load:" + std::to_string(900 * level + 100) + ",trade:1,price:" + std::to_string(100 - level);
  if (type == "tower") return "sight:" + std::to_string(4 + level) + ",log:1,tech:3";
  return "";
}

/// What it gives the lord. "Research speed" is in percent.
Text propertyOf(const Building& b, int64_t value, int level) {
  constexpr int toFinishForFree = 60;
  if (b.type == "center") return pair("LandNumAdd", value) + "," + pair("FreeTime", toFinishForFree);
  if (b.type == "castle") return pair("BingliAdd", value);
  // Reckoned from the level and not from value, which counts soldiers for a wonder: level 10 gives
  // 5 percent.
  if (!b.strengthens.empty()) return bonus(b.strengthens, 0.5 * level);
  // The remaining types have no property, but their value still goes out in out1 and out2.
  return b.gives == "Research speed" ? bonus(b.gives, double(value)) : "";
}

/// Some add to what the lord has from elsewhere.
Text gained(const Text& what, int64_t value) {
  // Compared with the whole of Building::gives. "Research speed" is not among them, as it needs a
  // percent sign as well as the plus and has its own line.
  constexpr std::string_view adding[] = {"Land", "Workers", "Soldiers in a march"};
  if (what == "Research speed") return "+" + grouped(value) + "%";
  return (std::ranges::count(adding, what) ? "+" : "") + grouped(value);
}

/// What moves on the picture in each age: an animation ("building_1") and its place, as if the plot were 240
/// wide. The places are those of tools/buildings.cpp.
Text animationOf(const Text& type) {
  auto at = [](int animation, int plotSize, double x, double y, double z) {
    // The plot is seen cornerwise: x leads to the right and down, y to the left and down, z
    // straight up. The corner where x and y both equal plotSize lies at the bottom, with up at 0.
    // Dividing by plotSize brings plots of all sizes to the same 240: for the smithy right is (3 +
    // 2.05 - 0.8) / 2 = 2.125, which becomes 170.
    const double right = (plotSize + x - y) / 2,
                 up = plotSize * plot::height - (x + y) * plot::height / 2 + z * plot::rise;
    return std::to_string(animation) + ":" + std::to_string(std::lround(right * 240 / plotSize)) + "|" +
           std::to_string(std::lround(up * 240 / (plotSize * plot::width)));
  };
  // Semicolons part the ages, so an age in which nothing moves needs this mark to keep the later
  // ones in their places. Houses use it for the first age.
  const Text none = "-";
  if (type == "house")
    return none + ";" + at(1, 1, .3, .32, .97) + ";" + at(1, 1, .3, .32, 1.05) + ";" +
           at(1, 1, .3, .32, 1.05);
  if (type == "blacksmith") return at(1, 3, 2.05, .8, 1.8);
  if (type == "altar") return at(2, 3, 1.5, 1.5, .9);
  return "";
}

// Tips are written once for a type, titles once for a type in each culture, shop rows once for a
// building on sale in each culture, and building rows for every level of all of them.
void makeBuildings() {
  Table rows("building"), shop("building_shop"), titles("cfg_building_info_title"), tips("building_tips");
  // The row ids of the later wonders rest on tip, so it counts them too. The shop rows are
  // numbered by goods across buildings and cultures, so a building put in the middle would shift
  // the ids behind it.
  int tip = 0, goods = 0;
  for (const Building& b : buildings) {
    // The one place where tip goes up, once for each building. For the Colossus typeOf gives 19
    // while tip is 22, so it writes no tips or titles of its own.
    const bool isFirstOfType = typeOf(b.type) == ++tip;
    if (isFirstOfType) tips.row({{"id", tip}, {"type", b.type}, {"tips", b.desc}});
    for (int culture = 1; culture <= cultures; ++culture) {
      if (isFirstOfType)
        titles.row({{"id", culture * 100 + tip},
                    {"countryId", culture},
                    {"type", b.type},
                    {"title", "Level,Power," + b.gives}});
      // Page 0 keeps out the centre, the gate, the tower and the wonders that the first one can
      // become. As none of those later wonders has a page, buildingId finds the building's own row
      // here.
      if (b.page)
        shop.row({{"id", ++goods},
                  {"countryId", culture},
                  {"shopType", b.page},
                  {"buildingId", buildingId(culture, b.type, 1)},
                  {"sort", tip}});

      // Four pictures in one text, "building_house_1;building_house_2" and so on. The later
      // wonders share a type, so their picture field has to tell them apart.
      Text icon;
      for (int era = 1; era <= 4; ++era)
        icon += (era > 1 ? ";building_" : "building_") + (b.picture.empty() ? b.type : b.picture) + "_" +
                std::to_string(era);
      for (int level = 1; level <= highestBuilding; ++level) {
        // A farm at level 10 gives 500 + 180 * 9 * 1.5 = 2930. The harbour takes the level itself,
        // since the widening steps would bring it to 15 there.
        const int64_t value = b.gives == "Level of ships"
                                  ? level
                                  : std::llround(b.first + b.step * (level - 1) * (1 + level / 20.0));
        // Both start from b.seconds, but power doesn't go through raised, so changing the curve
        // there leaves power as it is.
        const int64_t seconds = raised(b.seconds, level), power = grown(b.seconds, 1.2, level);
        // Fields bring a fifth more than their rows say (outputOf in src/tables/formulas.h).
        const int64_t told = b.gives.ends_with("an hour") ? value * 6 / 5 : value;
        const bool isCenter = b.type == "center", isFirst = level == 1;
        const int builders = 1 + level / 4;  // at least
        // One worker up to level 7 and two from level 8. The row allows four times as many in
        // inmaxfarmer.
        const int workers = hasWorkers(b.type) ? 1 + level / 8 : 0;
        // The centre asks for a gate one level below its own, and the gate for a centre of its own
        // level, so they climb in turn: gate 5, centre 6, gate 6. If the centre asked for a gate
        // of the same level, each would wait for the other. Other buildings need a centre of their
        // own level or of b.from, whichever is higher: a siege workshop needs centre 6 up to its
        // level 6, then centre 7. An empty text means that nothing is needed.
        Text needs;
        if (isCenter && !isFirst)
          needs = std::to_string(buildingId(culture, "door", level - 1));
        else if (!isCenter && (!isFirst || b.from > 1))
          needs = std::to_string(buildingId(culture, "center", std::max(level, b.from)));
        // The id is made from tip because buildingId would give the later wonders the rows of the
        // first. A plot such as 4001 is split into iconWeight 4 and posi 1. Stone is asked for
        // from level 4 and gold from level 8: a farm at level 8 costs 20 * 4.5 * 128 = 11520 food
        // and as much wood, 5120 stone and 3200 gold, before rounding. Above level 10 gold rises
        // by 3% a level where the others rise by 15%.
        rows.row(
            {{"id", rowId(culture, tip, level)},
             {"countryId", culture},
             {"type", b.type},
             {"level", level},
             {"name", b.name},
             {"desc", b.desc},
             {"nextlvdes", b.gives + ": " + gained(b.gives, told)},
             {"era", (level - 1) / 8},
             {"icon", icon},
             {"levelshow", "64,34"},
             {"ani", animationOf(b.type)},
             {"button", b.buttons},
             {"show", trains(b.type, culture, level)},
             {"nextlvid", level < highestBuilding ? Cell(rowId(culture, tip, level + 1)) : Cell("")},
             {"iconWeight", b.plot < 1000 ? b.plot : b.plot / 1000},
             {"posi", b.plot < 1000 ? 0 : b.plot % 1000},
             {"sort", tip},
             {"openLevel", buildingId(culture, "center", b.from)},
             {"buildLevel", needs},
             // In the proportion in which a city earns them, so that none lies idle. Gold comes from taxes
             // and gifts, which grow more slowly than fields.
             {"food", raised(b.seconds * (level < 4 ? 4 : 4.5), level)},
             {"wood", raised(b.seconds * 4.5, level)},
             {"stone", level < 4 ? 0 : raised(b.seconds * 2, level)},
             {"gold", level < 8 ? 0 : raised(b.seconds * 1.25, level, 1.03)},
             {"farmer", builders},
             {"maxfarmer", builders * 4},
             {"time", seconds},
             {"time2", seconds * 2 / 5},
             {"infarmer", workers},
             {"inmaxfarmer", workers * 4},
             {"out1", value / 3},
             {"out2", value},
             {"ext", extOf(b.type, level)},
             {"property", propertyOf(b, value, level)},
             {"fight", power},
             {"info", std::to_string(level) + "," + std::to_string(power) + "," + std::to_string(told)}});
      }
    }
  }
}

// ---- ways through the city

void makeWays() {
  Table rows("city_path");
  // A waypoint without plots writes no rows but can still be a step on the way to others.
  for (const Waypoint& last : waypoints) {
    Text path = std::to_string(last.number);
    // A before of 0 ends the way, so the chain from each waypoint has to lead to 0 without going
    // in a circle.
    for (int number = last.before; number;) {
      // Put in front because the walk goes backwards: if 7 has 3 before it and 3 has 0, the path
      // is "3,7".
      path = std::to_string(number) + "," + path;
      // Each before other than 0 must be the number of a waypoint in the list, as the one found is
      // read at once.
      number = std::ranges::find(waypoints, number, &Waypoint::number)->before;
    }
    // The path is the same in all cultures. Plot 1088 gets the name "bPace1_88", with no zeros
    // filled in.
    for (int culture = 1; culture <= cultures; ++culture)
      for (int plot : last.plots)
        rows.row({{"countryId", culture},
                  {"name", "bPace" + std::to_string(plot / 1000) + "_" + std::to_string(plot % 1000)},
                  {"path", path}});
  }
}

// The left sides repeat the English of the list above letter for letter, so a text changed there
// has to be changed here too.
const Chinese phrases{
    {"Town Centre", "城镇中心"},
    {"The heart of the city. No other building can outgrow it.", "城市的心脏，其他建筑的等级都不能超过它。"},
    {"House", "民居"},
    {"Families live here, and send their workers to the fields and the building sites.",
     "居民住在这里，派工人去田地和工地。"},
    {"Farm", "农场"},
    {"Grows what soldiers and workers eat.", "种植士兵和工人的口粮。"},
    {"Lumber Camp", "伐木场"},
    {"Fells and saws wood for every building.", "为每座建筑砍伐和锯切木材。"},
    {"Quarry", "采石场"},
    {"Breaks stone for walls and towers.", "为城墙和塔楼开采石料。"},
    {"City Gate", "城门"},
    {"Guards the way in. Traps are made here.", "守卫入口，陷阱也在这里制造。"},
    {"Watchtower", "瞭望塔"},
    {"Sees enemies while they are still on the road.", "敌人还在路上时就能发现他们。"},
    {"Barracks", "兵营"},
    {"Trains foot soldiers.", "训练步兵。"},
    {"Stables", "马厩"},
    {"Trains riders.", "训练骑兵。"},
    {"Archery Range", "靶场"},
    {"Trains archers.", "训练弓兵。"},
    {"Siege Workshop", "攻城工坊"},
    {"Builds engines that break walls.", "建造能击破城墙的器械。"},
    {"Smithy", "铁匠铺"},
    {"Finds better weapons and armour.", "研究更好的武器和盔甲。"},
    {"Academy", "学院"},
    {"Finds better ways to build, farm and trade.", "研究更好的建造、耕种和贸易之法。"},
    {"Hospital", "医院"},
    {"Wounded soldiers recover here.", "伤兵在这里康复。"},
    {"Market", "市场"},
    {"Colossus", "巨像"},
    {"A giant of bronze. Each level gives all soldiers 0.5% more defence.",
     "青铜巨人，每级使全军防御提高0.5%。"},
    {"Great Lighthouse", "大灯塔"},
    {"Its fire shows the way. Each level makes marches 0.5% faster.",
     "它的火光指引道路，每级使行军速度提高0.5%。"},
    {"Hanging Gardens", "空中花园"},
    {"A green hill that people have built. Each level gives 0.5% more food.",
     "人们亲手筑起的绿色山丘，每级使粮食产量提高0.5%。"},
    {"Caravans bring goods here. Each level makes the alliance shop 1% cheaper.",
     "商队会带来货物。每级使联盟商店便宜1%。"},
    {"Guard Hall", "卫兵厅"},
    {"Guards who live here patrol the city.", "住在这里的卫兵巡逻全城。"},
    {"Hall of Heroes", "英雄殿"},
    {"Heroes of the land are known here by name.", "各地英雄的名字都记在这里。"},
    {"Castle", "城堡"},
    {"Armies gather here. A larger one sends more soldiers at once.",
     "军队在此集合，城堡越大，一次派出的士兵越多。"},
    {"Wonder", "奇迹"},
    {"Trains the soldiers of its culture. Each level trains all soldiers 0.5% faster.",
     "训练本文明的士兵，每级使全部训练加快0.5%。"},
    {"Rune Altar", "符文祭坛"},
    {"Runes are worn, strengthened and searched for.", "在此佩戴、强化和探寻符文。"},
    {"Harbour", "港口"},
    {"Warships lie here between their journeys.", "战舰在航行之间停泊于此。"},
    {"Level", "等级"},
    {"Power", "战力"},
    {"Land", "领地"},
    {"Workers", "工人"},
    {"Food an hour", "每小时粮食"},
    {"Wood an hour", "每小时木材"},
    {"Stone an hour", "每小时石料"},
    {"Sight", "视野"},
    {"Soldiers at once", "每批士兵"},
    {"Engines at once", "每批器械"},
    {"Beds", "床位"},
    {"Soldiers in a march", "行军兵力"},
    {"Load of a caravan", "商队载重"},
    {"Gold of a patrol", "巡逻所得金币"},
    {"Soldiers of heroes", "每日英雄士兵"},
    {"Level of runes", "符文等级"},
    {"Level of ships", "战舰等级"},
};
const Tables tables{makeBuildings, makeWays};

}  // namespace

// For "wonder" this is the row of the first one, 21901 at level 1 in culture 2; the later wonders
// can't be reached through it. It reads the list of buildings, so it must not be called while
// globals of other files are still being set up.
int buildingId(int culture, const Text& type, int level) { return rowId(culture, typeOf(type), level); }
