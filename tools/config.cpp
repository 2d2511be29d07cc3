// Makes the game's longer tables: `config FOLDER`. The short ones are written by hand in res/config. Rows
// refer to each other by id, so each kind has a function that says which id a row has.
#include <algorithm>
#include <array>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <iomanip>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "chinese.h"
#include "city/buildings/plot.h"
#include "streets.h"

namespace {

using Text = std::string;

// main sets it before any table is made, as the tables read it when they are destroyed.
std::filesystem::path folder;
// Cleared by any write that fails and never set again, so one failure among many files still
// decides what main returns.
bool good = true;

// A value that is already JSON text. The constructors are implicit so that a row can list numbers
// and texts side by side in braces.
struct Cell {
  Cell(std::integral auto number) : json(std::to_string(number)) {}
  // A stream writes 0.3 where std::to_string would write 0.300000. It keeps six significant
  // digits.
  Cell(double number) {
    std::ostringstream out;
    out << number;
    json = out.str();
  }
  // std::quoted adds the quotes and escapes quotes and backslashes, but no control characters: a
  // line break in a text would make the JSON invalid.
  Cell(const Text& text) {
    std::ostringstream out;
    out << std::quoted(text);
    json = out.str();
  }
  // Without this a literal would need two conversions, to Text and then to Cell, and the language
  // makes only one of them implicitly.
  Cell(const char* text) : Cell(Text(text)) {}
  Text json;
};

/// The rows of one kind, "config/KIND.json", and what players read of them in Chinese, "config/cn/KIND.json".
class Table {
 public:
  // Rows are only collected in memory. The files appear when the table goes out of scope, which
  // for the tables below is the end of the function that makes them.
  explicit Table(Text kind) : file_(kind + ".json") {}
  ~Table() {
    // The opening bracket comes with the first row, so a table needs at least one row to be valid
    // JSON.
    write(folder / file_, rows_ + "\n]\n");
    if (!chinese_.empty()) write(folder / "cn" / file_, chinese_ + "\n}\n");
  }
  /// The id comes first, if there is one.
  void row(std::initializer_list<std::pair<const char*, Cell>> cells) {
    // Separators are written before a row, never after it, because JSON allows no comma after the
    // last one.
    rows_ += rows_.empty() ? "[\n" : ",\n";
    // The first cell takes this and leaves ", " behind for the others, through std::exchange.
    const char* before = "  {";
    Text texts;
    for (const auto& [name, cell] : cells) {
      const Text field = Text("\"") + name + "\": ";
      rows_ += std::exchange(before, ", ") + field + cell.json;
      if (std::ranges::count(readByPlayers, std::string_view(name)))
        texts += (texts.empty() ? "" : ", ") + field + inChinese(cell.json);
    }
    rows_ += '}';
    // The Chinese file is an object with the ids as its keys, so rows without a leading id get no
    // entry there. The id must be a number: its JSON is put in quotes here, and a text would have
    // them twice.
    if (!texts.empty() && std::string_view(cells.begin()->first) == "id")
      chinese_ +=
          (chinese_.empty() ? "{\n  \"" : ",\n  \"") + cells.begin()->second.json + "\": {" + texts + "}";
  }

 private:
  // A field with one of these names is also written to the Chinese file, whichever table it is in.
  // A new field that players read must be added here.
  static constexpr std::string_view readByPlayers[] = {"name",  "desc",     "tips",         "nextlvdes",
                                                       "title", "leveltxt", "landClassdesc"};

  static void write(const std::filesystem::path& file, const Text& text) {
    std::ofstream out(file);
    out << text;
    // Flushing first brings out errors that would otherwise show only when the stream closes. A
    // file that could not be opened fails here too.
    good &= bool(out.flush());
  }

  Text file_, rows_, chinese_;
};

/// Two digits that a player can compare: 1234 is 1200.
int64_t rounded(double value) {
  // The unit is the power of ten one place below the first digit: 87654 has unit 1000 and becomes
  // 88000. Below 100 the unit stays 1, so small values are only rounded to whole numbers. The
  // inner max keeps the logarithm away from zero.
  const double unit = std::pow(10, std::max(0.0, std::floor(std::log10(std::max(value, 1.0))) - 1));
  return std::llround(value / unit) * int64_t(unit);
}
// Level 1 gives first itself, and each level multiplies it before rounding: grown(20, 1.38, 3) is
// 38.088, so 38.
int64_t grown(double first, double factor, int level) { return rounded(first * std::pow(factor, level - 1)); }

// Goods and their number as one text: pair(80, 10) is "80:10".
Text pair(int64_t a, int64_t b) { return std::to_string(a) + ":" + std::to_string(b); }

// The numbers must stay consecutive: makeRewards adds 0 to 3 to food to go through all four.
enum Resource { food = 9001, wood = 9002, stone = 9003, gold = 9004 };
constexpr int cultures = 5;

// ---------------------------------------------------------------- buildings

struct Building {
  Text type, name, desc;
  int plot;  // its only one; below 1000 any plot of that kind will do
  int page;  // of the build shop: resources, military, town, wonders; 0: stands from the beginning
  int from;  // level of the town centre that allows it
  Text buttons;
  double seconds;  // of the first level
  Text gives;      // what its levels are compared by
  // The value at level 1, and what each further level adds before the growth that makeBuildings
  // puts on top.
  double first, step;
  Text picture = "";  // the type's unless given
};

constexpr int highest = 30;

// The order matters: an entry's position, from 1, is part of its ids, so "barrack", the eighth,
// has 10801 for culture 1, level 1. Inserting or moving an entry changes the ids of those after
// it. The further wonders stand at the end, so that typeOf finds the plain one first.
const std::vector<Building> buildings = {
    {"center", "Town Centre", "The heart of the city. No other building can outgrow it.", 4001, 0, 1,
     "info,upgrade,tax,guard,cloth", 60, "Land", 7, 2},
    {"house", "House", "Families live here, and send their workers to the fields and the building sites.", 10,
     1, 1, "info,upgrade", 20, "Workers", 6, 3},
    {"food", "Farm", "Grows what soldiers and workers eat.", 20, 1, 1, "info,upgrade,inbuilding", 20,
     "Food an hour", 200, 180},
    {"lumber", "Lumber Camp", "Fells and saws wood for every building.", 200, 1, 1, "info,upgrade,inbuilding",
     20, "Wood an hour", 180, 170},
    {"stone", "Quarry", "Breaks stone for walls and towers.", 2, 1, 4, "info,upgrade,inbuilding", 40,
     "Stone an hour", 90, 80},
    {"door", "City Gate", "Guards the way in. Traps are made here.", 5001, 0, 1, "info,upgrade,build2", 50,
     "Defence", 500, 450},
    {"tower", "Watchtower", "Sees enemies while they are still on the road.", 1001, 0, 1,
     "info,upgrade,log,war", 40, "Sight", 5, 1},
    {"barrack", "Barracks", "Trains foot soldiers.", 3001, 2, 1, "info,upgrade,train", 30, "Soldiers at once",
     20, 25},
    {"horse", "Stables", "Trains riders.", 3002, 2, 3, "info,upgrade,train", 45, "Soldiers at once", 16, 22},
    {"range", "Archery Range", "Trains archers.", 3003, 2, 2, "info,upgrade,train", 40, "Soldiers at once",
     18, 24},
    {"siege", "Siege Workshop", "Builds engines that break walls.", 4003, 2, 6, "info,upgrade,train2", 60,
     "Engines at once", 8, 12},
    {"blacksmith", "Smithy", "Finds better weapons and armour.", 3004, 3, 5, "info,upgrade,study", 60,
     "Research speed", 1, 1},
    {"college", "Academy", "Finds better ways to build, farm and trade.", 4004, 3, 2, "info,upgrade,study",
     45, "Research speed", 1, 1},
    {"abbey", "Hospital", "Wounded soldiers recover here.", 3005, 2, 2, "info,upgrade,treat,fuhuo", 40,
     "Beds", 100, 150},
    {"market", "Market", "Caravans bring goods, and allies trade.", 3009, 3, 4, "info,upgrade,horse,shop", 50,
     "Load of a caravan", 1000, 900},
    {"hall", "Hall of Heroes", "Heroes of the land are known here by name.", 1088, 3, 7,
     "info,upgrade,hero,challenge,expedition", 60, "Heroes", 1, 1},
    {"monk", "Guard Hall", "Guards who live here patrol the city.", 3008, 2, 8, "info,upgrade,soldiersguard",
     60, "Guards", 10, 10},
    {"castle", "Castle", "Armies gather here. A larger one sends more soldiers at once.", 4002, 2, 5,
     "info,upgrade,soldiersinfo", 80, "Soldiers in a march", 500, 450},
    {"wonder", "Wonder", "Makes the city famous, and trains the soldiers of its culture.", 8001, 4, 10,
     "info,upgrade,train,change", 600, "Fame", 100, 120},
    {"altar", "Rune Altar", "Runes are worn, strengthened and searched for.", 3007, 4, 12,
     "info,upgrade,altar,trait", 300, "Level of runes", 1, 1},
    {"boat", "Harbour", "Warships lie here between their journeys.", 3006, 4, 14, "info,upgrade,boat,sail",
     300, "Ships at sea", 1, 0.2},

    // What the first wonder can become.
    {"wonder", "Colossus", "A giant of bronze who watches over the land.", 8001, 0, 10,
     "info,upgrade,train,change", 600, "Fame", 100, 120, "colossus"},
    {"wonder", "Great Lighthouse", "Its fire is seen from the other shore.", 8001, 0, 10,
     "info,upgrade,train,change", 600, "Fame", 100, 120, "lighthouse"},
    {"wonder", "Hanging Gardens", "A green hill that people have built.", 8001, 0, 10,
     "info,upgrade,train,change", 600, "Fame", 100, 120, "gardens"},
};

// Counts from 1 and finds the first entry of the type, so each wonder gives 19. An unknown type
// isn't reported: it gives one more than the number of entries.
int typeOf(const Text& type) {
  return int(std::ranges::find(buildings, type, &Building::type) - buildings.begin()) + 1;
}
// Culture 2, number 8, level 3 is 20803. The parts stay apart only while number and level are
// below 100.
int buildingId(int culture, int number, int level) { return culture * 10000 + number * 100 + level; }
int buildingId(int culture, const Text& type, int level) { return buildingId(culture, typeOf(type), level); }

/// Others only need them while they are built.
bool hasWorkers(const Text& type) {
  constexpr std::string_view types[] = {"food",  "lumber", "stone", "barrack",    "range",  "horse",
                                        "siege", "wonder", "door",  "blacksmith", "castle", "college"};
  return std::ranges::count(types, type) > 0;
}

/// How many of each type a town centre allows; there are no more plots.
Text limits(int level) {
  // Level 10 gives "house:14,city:1,food:7,lumber:3,stone:4". Divisions are whole, so "city" stays
  // 0 up to level 7.
  auto most = [](const char* type, int number) { return Text(type) + ":" + std::to_string(number); };
  return most("house", std::min(18, 4 + level)) + "," + most("city", level / 8) + "," +
         most("food", std::min(9, 2 + level / 2)) + "," + most("lumber", std::min(4, 1 + level / 4)) + "," +
         most("stone", std::min(6, 1 + level / 3));
}

/// Soldiers that a building trains, each with the level that it still has to reach: "101:0,102:0,103:11".
Text trains(const Text& type, int level) {
  // The position here is the hundreds digit of the soldiers' ids, so the order must agree with
  // makeSoldiers: 1 to 4 are the arms of the same bigType, and 5 are the traps of the gate.
  const std::vector<Text> barracks = {"barrack", "horse", "range", "siege", "door"};
  const auto arm = std::ranges::find(barracks, type) - barracks.begin() + 1;
  Text list;
  // A type that isn't in the list comes out as 6 and gets no ranks, hence an empty text. The gate
  // has three because there are only three traps.
  const int ranks = arm > 5 ? 0 : type == "door" ? 3 : 6;
  for (int rank = 1; rank <= ranks; ++rank) {
    // Ranks open at levels 1, 6, 11, 16, 21 and 26. At level 10 a barracks therefore gives
    // "101:0,102:0,103:11,104:16,105:21,106:26", where 0 means that nothing is lacking.
    const int from = 5 * rank - 4;
    list += (rank > 1 ? "," : "") + std::to_string(arm * 100 + rank) + ":" +
            std::to_string(from > level ? from : 0);
  }
  return list;
}

/// What moves on the picture in each age: an animation ("building_1") and its place, as if the plot were 240
/// wide. The places are those of tools/buildings.cpp.
Text animationOf(const Text& type) {
  // Projects a point of the plot, x and y along its sides and z upwards, onto the picture and
  // scales it to 240. For the smithy right is (3 + 2.05 - .8) / 2 = 2.125, and 2.125 * 240 / 3 =
  // 170, so its text begins with "1:170|".
  auto at = [](int animation, int plotSize, double x, double y, double z) {
    const double right = (plotSize + x - y) / 2,
                 up = plotSize * plot::height - (x + y) * plot::height / 2 + z * plot::rise;
    return std::to_string(animation) + ":" + std::to_string(std::lround(right * 240 / plotSize)) + "|" +
           std::to_string(std::lround(up * 240 / (plotSize * plot::width)));
  };
  const Text none = "-";
  // The ages are separated by semicolons. The first has no animation, and the dash keeps its place
  // so that the others don't move up.
  if (type == "house")
    return none + ";" + at(1, 1, .3, .32, .97) + ";" + at(1, 1, .3, .32, 1.05) + ";" +
           at(1, 1, .3, .32, 1.05);
  if (type == "blacksmith") return at(1, 3, 2.05, .8, 1.8);
  if (type == "altar") return at(2, 3, 1.5, 1.5, .9);
  return "";
}

void makeBuildings() {
  // All four tables are filled in one pass, because they share the numbering by tip.
  Table rows("building"), shop("building_shop"), titles("cfg_building_info_title"), tips("building_tips");
  int tip = 0, goods = 0;
  for (const Building& b : buildings) {
    // tip is the position of this entry and typeOf that of the first entry of its type, so they
    // agree only for the first. It must grow for each entry, also for the further wonders, as it
    // is their number in the ids.
    const bool isFirstOfType = typeOf(b.type) == ++tip;
    if (isFirstOfType) tips.row({{"id", tip}, {"type", b.type}, {"tips", b.desc}});
    for (int culture = 1; culture <= cultures; ++culture) {
      if (isFirstOfType)
        titles.row({{"id", culture * 100 + tip},
                    {"countryId", culture},
                    {"type", b.type},
                    {"title", "Level,Power," + b.gives}});
      // Page 0 leaves out what stands from the beginning and what the wonder can become. The shop
      // sells level 1 only, and goods counts on through all cultures so that its ids don't repeat.
      if (b.page)
        shop.row({{"id", ++goods},
                  {"countryId", culture},
                  {"shopType", b.page},
                  {"buildingId", buildingId(culture, b.type, 1)},
                  {"sort", tip}});

      // One picture for each era, as in
      // "building_house_1;building_house_2;building_house_3;building_house_4".
      Text icon;
      for (int era = 1; era <= 4; ++era)
        icon += (era > 1 ? ";building_" : "building_") + (b.picture.empty() ? b.type : b.picture) + "_" +
                std::to_string(era);
      for (int level = 1; level <= highest; ++level) {
        // Growth speeds up with the level. A house at level 3 gives 6 + 3 * 2 * 1.15 = 12.9, so 13
        // workers. At level 1 the second part is zero and the value is first.
        const int64_t value = std::llround(b.first + b.step * (level - 1) * (1 + level / 20.0));
        const int64_t seconds = grown(b.seconds, 1.38, level);
        const bool isCenter = b.type == "center", isFirst = level == 1;
        const int builders = 1 + level / 4;  // at least
        const int workers = hasWorkers(b.type) ? 1 + level / 8 : 0;
        // The centre at level n needs the gate at n - 1, and the gate at n needs the centre at n,
        // so the two rise in turn and never wait for each other. Other buildings need a centre of
        // their own level, but at least of from: stables ask for 3 at level 1 and for 5 at level
        // 5. Level 1 needs nothing if from is 1.
        Text needs;
        if (isCenter && !isFirst)
          needs = std::to_string(buildingId(culture, "door", level - 1));
        else if (!isCenter && (!isFirst || b.from > 1))
          needs = std::to_string(buildingId(culture, "center", std::max(level, b.from)));
        // Only the centre and the altar fill this. An altar at level 12 gets "plan:2,rune:12".
        Text ext;
        if (isCenter) ext = limits(level);
        if (b.type == "altar")
          ext = "plan:" + std::to_string(1 + level / 10) + ",rune:" + std::to_string(level);
        // The id is made with tip, not with the type, so that each form of the wonder has rows of
        // its own, as does nextlvid, which is empty at the highest level. The era counts from 0:
        // levels 1 to 8 are 0, and 25 to 30 are 3. A plot such as 4001 is split into 4 and 1,
        // while 20 stays whole with position 0. Stone is asked for from level 4 and gold from
        // level 10.
        rows.row({{"id", buildingId(culture, tip, level)},
                  {"countryId", culture},
                  {"type", b.type},
                  {"level", level},
                  {"name", b.name},
                  {"desc", b.desc},
                  {"nextlvdes", b.gives + ": " + std::to_string(value)},
                  {"era", (level - 1) / 8},
                  {"icon", icon},
                  {"levelshow", "64,34"},
                  {"ani", animationOf(b.type)},
                  {"button", b.buttons},
                  {"show", trains(b.type, level)},
                  {"nextlvid", level < highest ? Cell(buildingId(culture, tip, level + 1)) : Cell("")},
                  {"iconWeight", b.plot < 1000 ? b.plot : b.plot / 1000},
                  {"posi", b.plot < 1000 ? 0 : b.plot % 1000},
                  {"sort", tip},
                  {"openLevel", buildingId(culture, "center", b.from)},
                  {"buildLevel", needs},
                  {"food", grown(b.seconds * 4, 1.34, level)},
                  {"wood", grown(b.seconds * 5, 1.34, level)},
                  {"stone", level < 4 ? 0 : grown(b.seconds, 1.34, level)},
                  {"gold", level < 10 ? 0 : grown(b.seconds / 3, 1.34, level)},
                  {"farmer", builders},
                  {"maxfarmer", builders * 4},
                  {"time", seconds},
                  {"time2", seconds * 2 / 5},
                  {"infarmer", workers},
                  {"inmaxfarmer", workers * 4},
                  {"out1", value / 3},
                  {"out2", value},
                  {"ext", ext},
                  {"info", std::to_string(level) + "," + std::to_string(grown(b.seconds, 1.2, level)) + "," +
                               std::to_string(value)}});
      }
    }
  }
}

// ---------------------------------------------------------------- ways through the city

void makeWays() {
  // Writes the way to each plot as the list of all waypoints passed, first to last.
  Table rows("city_path");
  for (const Waypoint& last : waypoints) {
    Text path = std::to_string(last.number);
    // Walks back from the last waypoint and puts each number in front, until before is 0. If 9
    // comes after 4 and 4 after 1, the path is "1,4,9". Each before must be in the list and the
    // chain must not form a ring: the result of the search is used unchecked, and a ring would
    // never end.
    for (int number = last.before; number;) {
      path = std::to_string(number) + "," + path;
      number = std::ranges::find(waypoints, number, &Waypoint::number)->before;
    }
    // The way is the same in all cultures, so it is worked out once and repeated. Plot 3001 is
    // named "bPace3_1". A waypoint without plots gives no rows, but others may still lead through
    // it.
    for (int culture = 1; culture <= cultures; ++culture)
      for (int plot : last.plots)
        rows.row({{"countryId", culture},
                  {"name", "bPace" + std::to_string(plot / 1000) + "_" + std::to_string(plot % 1000)},
                  {"path", path}});
  }
}

// ---------------------------------------------------------------- soldiers

struct Arm {
  // 99 marks the traps, which have a number of their own in pictures and ids.
  int bigType;
  std::vector<Text> names;  // by rank
  // Used in turn by rank, starting again when there are fewer of them than names.
  std::vector<int> smallTypes;
  // Values of the first rank. Attack, defence and health grow with a power of 1.5, load with the
  // rank itself, and speed and reach stay as they are.
  int attack, defence, health, speed, load, reach;
};
// The number of names decides how many ranks are made. It must cover what trains lists, six for an
// arm and three for the traps, or buildings would offer soldiers that have no row.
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
      // Rank 3 has 2.25 times the values of rank 1. They are cut to whole numbers, so an attack of
      // 10 becomes 22.
      const double strength = std::pow(1.5, rank - 1);
      // Traps count as 5 here, which gives them the ids 501 to 503 that trains lists for the gate.
      // The price grows with the square of the rank: 90 at rank 3.
      const int picture = arm.bigType == 99 ? 5 : arm.bigType, price = rank * rank * 10;
      // Comparisons with bigType put the traps, 99, among the dearest: they cost wood and stone
      // like siege engines. Rank 4 of an arm with three small types gets the first again. position
      // counts on through all arms.
      rows.row({{"id", picture * 100 + rank},
                {"name", arm.names[size_t(rank - 1)]},
                {"icon", "soldier_" + std::to_string(picture) + "_" + std::to_string(rank)},
                {"bigType", arm.bigType},
                {"smallType", arm.smallTypes[size_t(rank - 1) % arm.smallTypes.size()]},
                {"soldierType", arm.bigType == 4 ? 1 : 2},  // 1: takes forts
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

// ---------------------------------------------------------------- research

struct Tech {
  // column and line are the place in the tree. The column also sets how long research takes and
  // which level of the building it needs.
  int techid, column, line, levels;
  Text type, name, effect;
  double step;  // percent a level
  // Several are separated by commas, as in "502:3,503:3". Empty for the root of a tree.
  Text needs;   // "techid:level"
  int icon;
};
// type must be one of the buildings, because makeTechs turns it into a building id. The ids in
// needs are those of this list, without culture or level.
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
// Culture 2, tech 501, level 3 is 250103. The five-digit techs of a culture run into the culture's
// digit, but their last digit is the culture too, so the sums still differ: 22001 of culture 1
// starts at 2300101, and 21002 of culture 2 at 2300201.
constexpr int techId(int culture, int techid, int level) { return culture * 100000 + techid * 100 + level; }
// Tech 51 at level 2 is 5102. There is no culture in it, as all alliances share the same techs.
constexpr int allianceTechId(int techid, int level) { return techid * 100 + level; }

Text percent(double value) {
  // A stream leaves out needless zeros: 3 becomes "+3%", not "+3.000000%".
  std::ostringstream out;
  out << '+' << value << '%';
  return out.str();
}

void makeTechs() {
  Table rows("tech_update"), family("tech_family");
  // techid is given apart from the tech, because a culture's own techs have an id that depends on
  // the culture; their records hold 0 instead.
  auto add = [&](int culture, const Tech& tech, int techid) {
    for (int level = 1; level <= tech.levels; ++level) {
      // Column 2 at level 3 takes 180 * 3.61 = 649.8 seconds, rounded to 650.
      const int64_t seconds = grown(90.0 * tech.column, 1.9, level);
      // Column 3 at level 4 needs level 10. The limit keeps longer techs from asking for a
      // building level that has no row.
      const int at = std::min(highest, tech.column * 2 + level);  // level of the building that it needs
      // nextid is 0 at the last level. The texts show the total gain before and after this level,
      // so a step of 2 gives "+4%" and "+6%" at level 3.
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
  // The trees are the same in every culture, but the rows are repeated because the ids of the tech
  // and of the building it needs both contain the culture.
  for (int culture = 1; culture <= cultures; ++culture) {
    for (const Tech& tech : techs) add(culture, tech, tech.techid);
    // Each culture has two of its own, which stand in no tree.
    add(culture, {0, 1, 1, 5, "center", "Heritage", "Output of the city", 2, "", 16}, 21000 + culture);
    add(culture, {0, 1, 2, 5, "center", "Banner", "Attack of all soldiers", 2, "", 4}, 22000 + culture);
  }

  // The type is empty because no building researches these. Their needs refer to each other only.
  const std::vector<Tech> shared = {{51, 1, 2, 10, "", "Common Stores", "Output of all members", 1, "", 7},
                                    {52, 2, 1, 10, "", "Brotherhood", "Help from allies", 2, "51:2", 19},
                                    {53, 2, 3, 10, "", "War Council", "Soldiers in a rally", 2, "51:2", 1},
                                    {54, 3, 2, 10, "", "Fort Walls", "Defence of forts", 3, "52:3,53:3", 14},
                                    {55, 4, 2, 5, "", "Great Banner", "Attack in rallies", 2, "54:5", 4}};
  // Doesn't go through add: these rows have no culture or building and cost points instead of
  // resources. What a member gets for helping depends on the column alone, not on the level.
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

// ---------------------------------------------------------------- runes and ships

void makeRunes() {
  Table rows("rune_data"), strengths("rune_strength");
  const std::array<Text, 5> kinds = {"Sword", "Shield", "Horse", "Bow", "Heart"};
  // In the order of kinds: the two lists are read with the same index, so they must change
  // together.
  const std::array<Text, 5> keys = {"AtkBigType1Plus", "DefBigType1Plus", "AtkBigType2Plus",
                                    "AtkBigType3Plus", "HpBigType1Plus"};
  const std::array<Text, 6> qualities = {"Plain", "Fine", "Rare", "Noble", "Royal", "Divine"};
  // Kind 3 with quality 2 is 302, "Fine Horse Rune", with "AtkBigType2Plus:0.02". It needs three
  // of 301, the same kind one quality lower, and "80:10". The lowest quality has none below it, so
  // its needs are 0 or empty. Cell formats the share here because std::to_string would write six
  // decimals.
  for (int kind = 1; kind <= int(kinds.size()); ++kind)
    for (int quality = 1; quality <= int(qualities.size()); ++quality)
      rows.row({{"id", kind * 100 + quality},
                {"name", qualities[size_t(quality - 1)] + " " + kinds[size_t(kind - 1)] + " Rune"},
                {"icon", kind},
                {"type", kind},
                {"level", quality},
                {"basePro", keys[size_t(kind - 1)] + ":" + Cell(0.01 * quality).json},
                {"needRunNum", quality > 1 ? 3 : 0},
                {"needRunLevel", quality > 1 ? Cell(std::to_string(kind * 100 + quality - 1)) : Cell("")},
                {"needItem", quality > 1 ? Cell(pair(80, quality * 5)) : Cell("")}});
  // Strength is the same for all kinds and grows evenly: level 7 gives "Carry:35" for "885:14".
  for (int level = 1; level <= 30; ++level)
    strengths.row({{"id", level},
                   {"level", level},
                   {"property", "Carry:" + std::to_string(level * 5)},
                   {"needItem", pair(885, level * 2)}});
}

void makeShips() {
  Table ships("ship_data"), techs("ship_tech"), skills("ship_skill");
  const std::array<Text, 3> names = {"Sloop", "Galley", "Galleon"};
  const std::array<Text, 4> parts = {"Hull", "Sails", "Guns", "Crew"};
  // In the order of parts, which is read with the same index.
  const std::array<Text, 4> gains = {"Carry", "Speed", "Atk", "BingliAdd"};  // of an army that sails along
  const std::array<Text, 3> orders = {"Broadside", "Full Sail", "Boarding"};
  constexpr int levels = 20, techLevels = 10, skillLevels = 5;
  // A ship's id is type * 100 + level, so type 2 at level 3 is 203. It needs 200 * 1.96 = 392
  // experience, rounded to 390. Level 1 needs none, as a ship begins there.
  for (int type = 1; type <= int(names.size()); ++type) {
    for (int level = 1; level <= levels; ++level)
      ships.row({{"id", type * 100 + level},
                 {"type", type},
                 {"lv", level},
                 {"name", names[size_t(type - 1)]},
                 {"icon", type},
                 {"exp", level == 1 ? 0 : grown(100 * type, 1.4, level)},
                 {"nextid", level < levels ? type * 100 + level + 1 : 0},
                 {"needItem", pair(3101, level * type)},
                 {"fight", 200 * type * level},
                 {"atk", 30 * type * level},
                 {"def", 20 * type * level},
                 {"hp", 500 * type * level},
                 {"endure", 50 * type + 10 * level},
                 {"atkRange", 3 + type}});
    // Levels begin at 0 here, so each part also has a row for the state before any research. The
    // cost therefore uses level + 1: 100 at level 0 and 150 at level 1. The crew, part 4, adds a
    // number of soldiers, 300 for type 2 at level 3, where the other parts add a share, 0.06.
    for (int part = 1; part <= int(parts.size()); ++part)
      for (int level = 0; level <= techLevels; ++level)
        techs.row({{"id", type * 10000 + part * 100 + level},
                   {"type", type},
                   {"order", part},
                   {"level", level},
                   {"nextid", level < techLevels ? type * 10000 + part * 100 + level + 1 : 0},
                   {"needItem", grown(100, 1.5, level + 1)},
                   {"itemType", "3101"},
                   {"name", parts[size_t(part - 1)]},
                   {"icon", part},
                   {"desc", names[size_t(type - 1)] + ": " + parts[size_t(part - 1)]},
                   {"beforetxt", percent(level - 1)},
                   {"successtxt", percent(level)},
                   {"exttype", gains[size_t(part - 1)]},
                   {"ext", part == 4 ? Cell(50 * type * level) : Cell(0.01 * type * level)},
                   {"fight", 50 * level}});
    // Type 2, order 3, level 4 is 2034. There is one digit for the level, so skillLevels must stay
    // below 10.
    for (int order = 1; order <= int(orders.size()); ++order)
      for (int level = 1; level <= skillLevels; ++level)
        skills.row({{"id", type * 1000 + order * 10 + level},
                    {"type", type},
                    {"order", order},
                    {"lv", level},
                    {"name", orders[size_t(order - 1)]},
                    {"desc", orders[size_t(order - 1)] + ": " + percent(5 * level) + " damage"},
                    {"icon", 3101},
                    {"needLv", level * 3},
                    {"nextlvid", level < skillLevels ? type * 1000 + order * 10 + level + 1 : 0},
                    {"needItem", pair(3101, level * 10)},
                    {"fight", 80 * level}});
  }
}

// ---------------------------------------------------------------- the lord

void makeRewards() {
  Table holy("holeland"), vip("vip_info"), cards("hero_book_type"), heroes("hero"), books("hero_book");
  // level % 4 goes through wood, stone, gold and food in turn. Level 10 gives "9003:5000" and then
  // "9004:2000,80:2".
  for (int level = 1; level <= 100; ++level)
    holy.row({{"id", level},
              {"level", level},
              {"type", 1},
              {"reward1", pair(food + level % 4, level * 500)},
              {"reward2", pair(gold, level * 200) + "," + pair(80, 1 + level / 10)}});

  // first is the value at level from, the first at which the privilege is given, and each level
  // after that adds step.
  struct Privilege {
    Text name;
    int first, step, from;
  };
  const std::vector<Privilege> privileges = {{"Free building time, minutes", 2, 1, 1},
                                             {"Building speed, percent", 2, 2, 2},
                                             {"Gathering speed, percent", 5, 3, 3},
                                             {"Research speed, percent", 2, 2, 4},
                                             {"Marches at once", 1, 0, 6},
                                             {"Soldiers in a march, percent", 2, 1, 8}};
  int id = 0;
  for (int level = 1; level <= 15; ++level)
    for (int order = 1; const Privilege& p : privileges) {
      // A privilege that isn't given yet has no row, and id counts only the rows written. Building
      // speed starts with 2 at level 2 and is 2 + 2 * 3 = 8 at level 5.
      if (level >= p.from)
        vip.row({{"id", ++id},
                 {"viplevel", level},
                 {"order", order},
                 {"name", p.name},
                 {"value", p.first + p.step * (level - p.from)}});
      // Also counts privileges that were left out, so that each keeps the same order at all
      // levels.
      ++order;
    }

  const std::array<Text, 12> names = {"Aldric", "Maren", "Tovar", "Isolde", "Kenji", "Itzel",
                                      "Bram",   "Sanna", "Odo",   "Liv",    "Radek", "Yuna"};
  constexpr int heroLevels = 5, cardLevels = 10;
  // The position of a name, from 1, is the hero's number in all three tables, so a new name
  // belongs at the end.
  for (int hero = 1; hero <= int(names.size()); ++hero) {
    // The last digit counts levels from 0: hero 12 has 120 to 124. With more than ten levels the
    // ids would run into those of the next hero.
    for (int level = 1; level <= heroLevels; ++level)
      heroes.row({{"id", hero * 10 + level - 1},
                  {"name", names[size_t(hero - 1)]},
                  {"level", level},
                  {"herotype", hero},
                  {"icon", hero},
                  {"leveltxt", "Rank " + std::to_string(level)},
                  {"landClassdesc", "1:Guards:" + std::to_string(level * 1000)},
                  {"bookstar", 2 + hero % 4},
                  {"qijistar", 2 * level}});
    // Cards have two digits for the level: hero 12 has 1201 to 1210. The bonuses for attack and
    // defence also grow with the hero's number, so later names are stronger.
    for (int level = 1; level <= cardLevels; ++level)
      cards.row({{"id", hero * 100 + level},
                 {"herobookid", hero},
                 {"herobooklv", level},
                 {"nextid", level < cardLevels ? hero * 100 + level + 1 : 0},
                 {"atkplus", 200 * level * hero},
                 {"defplus", 150 * level * hero},
                 {"dmgplus", 20 * level},
                 {"fight", 300 * level * hero}});
    // The book points to the hero's first card: hero 3 to 301.
    books.row({{"id", hero}, {"herobookid", hero * 100 + 1}, {"needherotypeid", hero}});
  }
}

}  // namespace

// Returns 2 for a wrong call, 1 if any file could not be written and 0 otherwise.
int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: config FOLDER\n");
    return 2;
  }
  folder = arguments[1];
  // A failure here needs no message of its own: the files can't be opened then, which clears good.
  // Creating "cn" also creates the folder around it.
  std::error_code ignored;
  std::filesystem::create_directories(folder / "cn", ignored);
  // Each function writes its files as it returns, when its tables are destroyed, so good is final
  // only after this loop.
  for (auto make : {makeBuildings, makeWays, makeSoldiers, makeTechs, makeRunes, makeShips, makeRewards})
    make();
  if (!good) std::fprintf(stderr, "%s can't be written\n", folder.c_str());
  return good ? 0 : 1;
}
