// Makes the land: the world map of 1201 x 1201 tiles and the two small ones of the cross server, what lies on
// each of their tiles, and the rows of lands and forts. The same land every time.
//   map FOLDER
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

#include "land.h"
#include "map/overview.h"
#include "relics.h"
#include "tables/placeNames.h"

namespace {

// ---------------------------------------------------------------- chance that depends on the place alone

uint32_t chance(int x, int y, uint32_t salt) {
  uint32_t h = uint32_t(x) * 0x9E3779B1u ^ uint32_t(y) * 0x85EBCA77u ^ salt * 0xC2B2AE3Du;
  h = (h ^ h >> 15) * 0x2C1B3C6Du;
  h = (h ^ h >> 12) * 0x297A2D39u;
  return h ^ h >> 15;
}
float fraction(int x, int y, uint32_t salt) { return float(chance(x, y, salt) >> 8) / float(1 << 24); }

/// Hills and valleys about `width` tiles apart, finer ones on them; from -1 to 1, mostly around 0.
float waves(float x, float y, float width, int octaves, uint32_t salt) {
  float sum = 0, level = 1, all = 0, finer = 1 / width;
  for (int i = 0; i < octaves; i++, level /= 2, finer = 2, salt++) {
    // Turned each time, so that nothing runs along the grid.
    const float before = x;
    x = finer * (0.8f * x + 0.6f * y), y = finer * (0.8f * y - 0.6f * before);
    const int left = int(std::floor(x)), top = int(std::floor(y));
    float u = x - float(left), v = y - float(top);
    u *= u * (3 - 2 * u), v *= v * (3 - 2 * v);
    const float upper = std::lerp(fraction(left, top, salt), fraction(left + 1, top, salt), u);
    const float lower = std::lerp(fraction(left, top + 1, salt), fraction(left + 1, top + 1, salt), u);
    sum += level * (2 * std::lerp(upper, lower, v) - 1);
    all += level;
  }
  return sum / all;
}

// ---------------------------------------------------------------- what a tile is

enum Kind : uint8_t { GRASS = 1, WOOD, SAND, SNOW, SCREE, WATER, DEEP };

/// Numbers of the floor's tiles. The first are grounds without anything on them. Roads have fixed ones, five
/// for each piece, which are those on dry ground here; others stand in for them while they are lit.
enum Number : uint8_t {
  ROAD_X_NORTH = 41,  // along x, and a way to its north
  ROAD_X_SOUTH = 46,
  ROAD_Y_WEST = 51,
  ROAD_Y_EAST = 56,
  ROAD_X = 61,
  ROAD_Y = 66,
  CROSSING = 71,
  SPOTS = 76,  // seven kinds with five looks each
  SCENERY = 111,
  LIT = 241,
};

/// What grows and lies about, in several looks.
struct Scenery {
  const char* picture;
  int looks;
  Kind ground;
};
constexpr Scenery scenery[] = {
    {"tile_pines", 5, WOOD},  {"tile_snowpines", 4, SNOW}, {"tile_trees", 6, WOOD},
    {"tile_hills", 5, GRASS}, {"tile_mountain", 6, SCREE}, {"tile_snowmountain", 3, SNOW},
    {"tile_rocks", 4, SCREE}, {"tile_snowrocks", 3, SNOW}, {"tile_meadow", 8, GRASS},
    {"tile_desert", 6, SAND}, {"tile_snowfield", 5, SNOW}};
enum {
  PINES,
  SNOW_PINES,
  TREES,
  HILLS,
  MOUNTAIN,
  SNOW_MOUNTAIN,
  ROCKS,
  SNOW_ROCKS,
  MEADOW,
  OASIS,
  SNOWFIELD
};

struct Word {
  std::string_view english, chinese;
};

struct Land {
  Word name;
  std::string_view yield, spot;  // the spot is the land's richer kind, with a picture of its own
  int64_t id;                    // of its row for level 0
  int perLevel;
  Kind ground;
};
constexpr Land lands[] = {
    {{"Farmland", "农田"}, "1", "food", 10, 60, GRASS},
    {{"Woodland", "林地"}, "2", "wood", 20, 55, WOOD},
    {{"Hills", "丘陵"}, "3", "stone", 30, 50, SCREE},
    {{"Dunes", "沙丘"}, "4", "gold", 40, 20, SAND},
    {{"Jewel mine", "宝石矿"}, "4", "gem", 50, 60, SCREE},
    {{"Ruins", "遗迹"}, "3", "ruin", 60, 80, GRASS},
    {{"Robbers' camp", "强盗营地"}, "4", "camp", 70, 45, GRASS},
};
enum { FARMLAND, WOODLAND, HILLSIDE, DESERT, GEMS, RUINS, CAMP };
constexpr int levels = 10, richer = 80;
constexpr int64_t SEA_ROW = 1, MOUNTAIN_ROW = 2, ROAD_ROW = 3;

struct Map {
  int size;  // tiles along each side
  int step;  // between two forts; the first is `first` tiles from the edge
  int first;
  int throne;      // its tile, along both axes
  uint32_t salt;   // each map has a land of its own
  int points = 0;  // what a fort earns in an hour, in place of bonuses

  bool onLine(int n) const { return n >= first && n <= size - 1 - first && (n - first) % step == 0; }
  bool isFort(int x, int y) const { return onLine(x) && onLine(y) && !(x == throne && y == throne); }
  /// Roads run between the forts.
  bool isRoadX(int x, int y) const { return onLine(y) && x >= first && x <= size - 1 - first; }
  /// The open land around a fort.
  bool isByFort(int x, int y) const {
    const auto isNear = [&](int n) { return (n - first + step + 2) % step <= 4; };
    return isNear(x) && isNear(y);
  }
  /// To the nearest road.
  int toRoad(int x, int y) const {
    const auto away = [&](int n) {
      const int past = ((n - first) % step + step) % step;
      return std::min(past, step - past);
    };
    const int reach = size - 1 - first;
    const bool inside = x >= first - 3 && y >= first - 3 && x <= reach + 3 && y <= reach + 3;
    return inside ? std::min(away(x), away(y)) : step;
  }
  /// In the midst of the realm lies a valley with easy land, so that newcomers can settle near grown cities.
  int levelInValley(int x, int y) const {
    constexpr int easy = 12;
    const int away = int(std::hypot(x - 584, y - 514));
    return size > 500 ? 1 + std::max(away - easy, 0) / 2 : levels;
  }
  /// From 0 at the throne to 1 at the edge.
  float remoteness(int x, int y) const {
    return float(std::max(std::abs(x - throne), std::abs(y - throne))) / float(size / 2);
  }
};

struct Tile {
  uint8_t number;
  int64_t row;
};

/// Land without roads.
Tile landOf(const Map& map, int x, int y) {
  const float fx = float(x), fy = float(y);
  const int toRoad = map.toRoad(x, y);
  const float scale = map.size > 500 ? 1 : 0.4f;  // small maps have smaller hills
  const auto shape = [&](float width, int octaves, uint32_t salt) {
    return waves(fx, fy, width * scale, octaves, map.salt + salt);
  };
  const auto wet = [](float depth) { return Tile{depth > 1 ? DEEP : WATER, SEA_ROW}; };

  // The sea around it all, lakes and rivers, which leave the roads dry.
  const float toEdge = float(std::min({x, y, map.size - 1 - x, map.size - 1 - y}));
  const float coast = (22 + 26 * shape(60, 4, 10)) * (map.size > 500 ? 1 : 0.12f);
  if (toEdge < coast) return wet((coast - toEdge) / 3);
  const float course = std::abs(shape(190, 4, 20));
  const float lake = shape(95, 4, 30);
  const float pond = shape(15, 2, 35);
  if (toRoad > 3 && pond > 0.66f) return wet(0);
  if (toRoad > 1 && (lake > 0.47f || course < 0.011f)) return wet(toRoad > 3 ? (lake - 0.47f) * 25 : 0);

  // Mountains in long ranges with hills at their feet; the roads are their passes.
  const float range = 1 - std::abs(shape(150, 4, 40)) * 3 - (toRoad < 4 ? 0.12f : 0);
  const int level =
      std::min(std::clamp(int((1 - map.remoteness(x, y)) * levels + 1 + 1.6f * shape(25, 2, 50)), 1, levels),
               map.levelInValley(x, y));
  const float luck = fraction(x, y, map.salt + 60), look = fraction(x, y, map.salt + 61);
  const auto on = [&](int ground, int land) { return Tile{uint8_t(ground), lands[land].id + level}; };
  const auto with = [&](int thing, int land) {
    int number = SCENERY + int(look * float(scenery[thing].looks));
    for (int i = 0; i < thing; i++) number += scenery[i].looks;
    return on(number, land);
  };
  const auto spot = [&](int land) {
    return Tile{uint8_t(SPOTS + 5 * land + (level - 1) / 2),
                lands[land].id + level + (land < GEMS ? richer : 0)};
  };
  // From the cold top of the map to the hot bottom.
  const float warmth = (fx + fy) / float(2 * map.size) + 0.16f * shape(110, 3, 70);
  const bool cold = warmth < 0.17f, wild = !map.isByFort(x, y);
  if (range > 0.9f && toRoad > 1 && wild) {
    const int between = luck > 0.42f || toRoad < 3;  // mountains are wider than a tile
    return {with((cold ? SNOW_MOUNTAIN : MOUNTAIN) + 2 * between, HILLSIDE).number, MOUNTAIN_ROW};
  }
  if (wild && (range > 0.78f || (shape(13, 2, 45) > 0.62f && toRoad > 1))) {
    if (luck < 0.07f) return spot(luck < 0.01f ? GEMS : HILLSIDE);
    return cold ? with(SNOWFIELD, HILLSIDE) : with(HILLS, HILLSIDE);
  }
  if (luck < 0.0015f) return spot(RUINS);
  if (luck < 0.005f) return spot(CAMP);

  const float rain = 0.6f * shape(70, 4, 80) + 0.6f * shape(9, 2, 85);  // woods with clearings
  if (rain > 0.17f && warmth < 0.85f && wild) {
    if (luck < 0.04f) return spot(WOODLAND);
    return with(cold ? SNOW_PINES : warmth + 0.2f * luck < 0.5f ? PINES : TREES, WOODLAND);
  }
  if (cold) return luck < 0.2f ? with(SNOWFIELD, HILLSIDE) : on(SNOW, HILLSIDE);
  if (warmth > 0.76f && rain < 0.05f) {
    if (luck < 0.04f) return spot(DESERT);
    return luck < 0.25f ? with(OASIS, DESERT) : on(SAND, DESERT);
  }
  if (luck < 0.035f) return spot(FARMLAND);
  return luck < 0.3f ? with(MEADOW, FARMLAND) : on(GRASS, FARMLAND);
}

Kind groundOf(uint8_t number) {
  if (number <= DEEP) return Kind(number);
  if (number < SPOTS) return Kind(GRASS + (number - ROAD_X_NORTH) % 5);
  if (number < SCENERY) return lands[(number - SPOTS) / 5].ground;
  int first = SCENERY;
  for (const Scenery& thing : scenery)
    if (number < (first += thing.looks)) return thing.ground;
  return GRASS;
}

Tile tileOf(const Map& map, int x, int y) {
  const bool alongX = map.isRoadX(x, y), alongY = map.isRoadX(y, x);
  if (alongX || alongY) {
    const int ground = std::min<int>(groundOf(landOf(map, x, y).number), SCREE);
    return {uint8_t((alongX && alongY ? CROSSING : alongX ? ROAD_X : ROAD_Y) + ground - GRASS), ROAD_ROW};
  }
  if (map.remoteness(x, y) * float(map.size / 2) <= 3)
    return {GRASS, lands[FARMLAND].id + levels};  // the throne's
  return landOf(map, x, y);
}

// ---------------------------------------------------------------- files

bool write(const std::filesystem::path& path, std::string_view text) {
  std::ofstream out(path, std::ios::binary);
  out << text;
  if (!out.flush()) std::fprintf(stderr, "%s can't be written\n", path.c_str());
  return bool(out);
}

/// What the floor's numbers look like.
std::string pictures() {
  std::string covers, flat, standing;
  const auto cover = [&](const char* picture, const char* kinds, const char* reach, const char* color) {
    covers += std::string(" <cover picture=\"ground_") + picture + ".png\" kinds=\"" + kinds + "\" reach=\"" +
              reach + "\" color=\"" + color + "\"/>\n";
  };
  cover("grass", "1 2 3 4 5 6 7", "0", "ffffff");
  cover("wood", "2", "0.12", "ffffff");
  cover("scree", "5", "0.1", "ffffff");
  cover("sand", "3", "0", "ffffff");
  cover("snow", "4", "0", "ffffff");
  cover("sand", "6 7", "0.24", "f4ecda");   // the beach
  cover("snow", "6 7", "0.07", "ffffff");   // foam
  cover("water", "6 7", "0.03", "ffffff");  // deeper and deeper
  cover("water", "6 7", "-0.12", "a8cfdc");
  cover("water", "7", "0.1", "7fb4cc");

  const auto add = [](std::string& set, int number, const std::string& name) {
    set += "  <tile id=\"" + std::to_string(number - 1) + "\" ground=\"" +
           std::to_string(groundOf(uint8_t(number))) + "\">" +
           (name.empty() ? "" : "<image source=\"" + name + ".png\"/>") + "</tile>\n";
  };
  for (int ground = GRASS; ground <= DEEP; ground++) add(flat, ground, "");
  constexpr const char* roads[] = {"x_north", "x_south", "y_west", "y_east", "x", "y", "cross"};
  constexpr int lit[] = {241, 242, 243, 244, 246, 250, 255};
  for (int piece = 0; piece < int(std::size(roads)); piece++) {
    for (int i = 0; i < 5; i++)
      add(flat, ROAD_X_NORTH + 5 * piece + i, std::string("tile_road_") + roads[piece]);
    add(flat, lit[piece], std::string("tile_road_lit_") + roads[piece]);
  }
  for (int i = 0; i < int(std::size(lands)) * 5; i++)
    add(standing, SPOTS + i, "resource_" + std::string(lands[i / 5].spot) + "_" + std::to_string(i % 5 + 1));
  int number = SCENERY;
  for (const Scenery& thing : scenery)
    for (int look = 1; look <= thing.looks; look++)
      add(standing, number++, std::string(thing.picture) + "_" + std::to_string(look));
  return covers + " <tileset firstgid=\"1\" name=\"flat\">\n" + flat +
         " </tileset>\n <tileset firstgid=\"1\" name=\"standing\">\n  <tileoffset x=\"" +
         std::to_string(-land::beside) + "\" y=\"" + std::to_string(land::below) + "\"/>\n" + standing +
         " </tileset>\n";
}

void append(std::string& text, int64_t number) {
  char digits[20];
  text.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}

/// The floor as a tiled map, with further layers that are filled while the game runs, and the land of each
/// tile.
bool writeMap(const Map& map, const std::filesystem::path& floorFile, const std::filesystem::path& landFile,
              std::initializer_list<const char*> emptyLayers) {
  const std::string side = std::to_string(map.size);
  std::string floor = "<map version=\"1.0\" orientation=\"isometric\" width=\"" + side + "\" height=\"" +
                      side + "\" tilewidth=\"248\" tileheight=\"124\">\n" + pictures() +
                      " <layer name=\"floor\"><data encoding=\"csv\">\n";
  std::string land;
  for (int y = 0; y < map.size; y++) {
    for (int x = 0; x < map.size; x++) {
      const Tile tile = tileOf(map, x, y);
      append(floor, tile.number);
      append(land, tile.row);
      floor += ',';
      land += ',';
    }
    floor.back() = land.back() = '\n';
  }
  floor += "</data></layer>\n";
  for (const char* layer : emptyLayers)
    floor += std::string(" <layer name=\"") + layer + "\"><data encoding=\"csv\"></data></layer>\n";
  return write(floorFile, floor + "</map>\n") && write(landFile, land);
}

bool writeOverview(const Map& map, const std::filesystem::path& file) {
  return paintOverview(
      map.size,
      [&map](int x, int y) {
        const Tile tile = tileOf(map, x, y);
        if (tile.row == ROAD_ROW) return Overview::road;
        if (tile.row == MOUNTAIN_ROW) return Overview::mountain;
        constexpr Overview kinds[] = {Overview::grass, Overview::wood,  Overview::sand, Overview::snow,
                                      Overview::scree, Overview::water, Overview::deep};
        return kinds[groundOf(tile.number) - GRASS];
      },
      file);
}

/// Rows of a kind, and in the other language the columns that differ there, by id.
class Table {
 public:
  void row(int64_t id, const std::string& cells, Word name, const std::string& chineseCells = {}) {
    const std::string key = std::to_string(id);
    rows_ +=
        (rows_.empty() ? "[\n" : ",\n") + ("{\"id\": " + key) + nameCell(", ", name.english) + cells + "}";
    chinese_ += (chinese_.empty() ? "{\n" : ",\n") + ("\"" + key) + nameCell("\": {", name.chinese) +
                chineseCells + "}";
    const std::string text = "tid" + std::to_string(firstPlaceName + id) + " = ";
    names_ += text + std::string(name.english) + "\n";
    chineseNames_ += text + std::string(name.chinese) + "\n";
  }
  bool write(const std::filesystem::path& config, const char* file) const {
    return ::write(config / file, rows_ + "\n]\n") && ::write(config / "cn" / file, chinese_ + "\n}\n");
  }
  /// The names as texts, for what servers tell of a place.
  bool writeNames(const std::filesystem::path& texts, const char* file) const {
    return ::write(texts / "en" / file, names_) && ::write(texts / "cn" / file, chineseNames_);
  }

 private:
  static std::string nameCell(const char* before, std::string_view name) {
    return std::string(before) + "\"name\": \"" + std::string(name) + "\"";
  }
  std::string rows_, chinese_, names_, chineseNames_;
};

template <class... Values>
std::string filled(const char* format, Values... values) {
  char text[600];
  std::snprintf(text, sizeof text, format, values...);
  return text;
}

/// What is found in a land, and the tool that it takes: better ones for what lies deeper, which are made of
/// finds from above.
std::string digs(int land, int level) {
  const int kind = (land - 1) % findKinds + 1, deepest = level >= 7 ? 3 : level >= 4 ? 2 : 1;
  std::string finds;
  for (int rarity = 1; rarity <= deepest; rarity++)
    finds += (finds.empty() ? "" : ",") + std::to_string(findId(kind, rarity)) + ":1";
  return filled(R"(, "toolId": %d, "kaoguItems": "%s")",
                gearId((land - 1) % toolKinds + 1, std::max(deepest, 2)), finds.data());
}

/// MAP_EVENT_DATA: what a tile is called and gives, by kind and level.
Table landRows() {
  Table table;
  for (const auto& [id, name] : {std::pair{SEA_ROW, Word{"Water", "水域"}},
                                 {MOUNTAIN_ROW, {"Mountain", "高山"}},
                                 {ROAD_ROW, {"Road", "道路"}}})
    table.row(id, R"(, "landlv": 0, "isTaken": 0)", name);
  for (const Land& land : lands)
    for (int rich = 0; rich <= (&land < lands + GEMS ? 1 : 0); rich++) {
      const std::string english = (rich ? "Rich " : "") + std::string(land.name.english),
                        chinese = (rich ? "富饶" : "") + std::string(land.name.chinese);
      for (int level = 1; level <= levels; level++) {
        // Infantry and archers keep it.
        const int rank = (level + 1) / 2, guards = 30 * level * (1 + rich);
        const int kind = int(&land - lands) + 1;
        table.row(
            land.id + richer * rich + level,
            filled(
                R"(, "type": %d, "landlv": %d, "isTaken": 1, "extdesc": "%s:+%d:/h", "npc": "%d:%d,%d:%d")",
                kind, level, land.yield.data(), land.perLevel * level * (1 + rich), 100 + rank, guards,
                300 + rank, guards / 2) +
                digs(kind, level),
            {english, chinese});
      }
    }
  return table;
}

/// The forts between which the roads run, in five rings around the throne.
Table fortRows(const Map& map) {
  constexpr Word beginnings[] = {
      {"Ash", "灰"},  {"Black", "黑"}, {"Bright", "明"}, {"Cold", "寒"},  {"Crow", "鸦"},  {"Deer", "鹿"},
      {"Dun", "褐"},  {"East", "东"},  {"Elm", "榆"},    {"Fair", "秀"},  {"Grey", "苍"},  {"Hawk", "鹰"},
      {"High", "高"}, {"Iron", "铁"},  {"Kings", "王"},  {"Long", "长"},  {"Moss", "苔"},  {"North", "北"},
      {"Oak", "橡"},  {"Raven", "玄"}, {"Stone", "石"},  {"Thorn", "棘"}, {"White", "白"}, {"Wolf", "狼"}};
  constexpr Word endings[] = {
      {"bridge", "桥"}, {"brook", "溪"}, {"burn", "涧"},  {"bury", "堡"},  {"cliff", "崖"}, {"crest", "峰"},
      {"dale", "谷"},   {"fall", "瀑"},  {"field", "原"}, {"ford", "津"},  {"gate", "关"},  {"guard", "哨"},
      {"ham", "庄"},    {"hill", "岗"},  {"hold", "寨"},  {"mere", "湖"},  {"moor", "野"},  {"port", "港"},
      {"ridge", "岭"},  {"rock", "岩"},  {"shore", "滩"}, {"stead", "屯"}, {"vale", "川"},  {"watch", "台"}};
  struct Grant {
    const char* ext;
    Word name;
    double perRing;
    int icon;
  };
  constexpr Grant grants[] = {
      {"SoldierAtk", {"Attack", "攻击"}, 0.02, 11},      {"SoldierDef", {"Defence", "防御"}, 0.02, 8},
      {"Speed", {"March speed", "行军速度"}, 0.03, 12},  {"FoodAdd", {"Food output", "粮食产量"}, 0.04, 1},
      {"WoodAdd", {"Wood output", "木材产量"}, 0.04, 2}, {"StoneAdd", {"Stone output", "石料产量"}, 0.04, 3}};
  Table table;
  for (int x = map.first, i = 0; x < map.size; x += map.step, i++)
    for (int y = map.first, j = 0; y < map.size; y += map.step, j++) {
      if (!map.isFort(x, y)) continue;
      const int ring = std::clamp(int(map.remoteness(x, y) * 5) + 1, 1, 5), strength = 6 - ring;
      const Grant& grant = grants[chance(x, y, 1) % std::size(grants)];
      const double grown = grant.perRing * strength;
      const auto desc = [&](std::string_view name) {
        return map.points ? filled(R"(, "desc": "11:%s:+%d")", name.data(), map.points)
                          : filled(R"(, "desc": "%d:%s:+%g%%")", grant.icon, name.data(), grown * 100);
      };
      constexpr Word pointsAnHour = {"Points an hour", "每小时积分"};
      const Word& gain = map.points ? pointsAnHour : grant.name;
      const std::string ext = map.points ? "" : filled("%s:%g", grant.ext, grown);
      const Word beginning = beginnings[i % 24], ending = endings[(j + 7 * i) % 24];
      const std::string english = std::string(beginning.english) + ending.english.data(),
                        chinese = std::string(beginning.chinese) + ending.chinese.data();
      table.row(
          x * 10000 + y,
          filled(
              R"(, "icon": %d, "huan": %d, "capNpcLv": %d, "herotype": %d, "ext": "%s", "level": %d, )"
              R"("capNpc": "%d:%d,%d:%d", "needOccValue": %d, "occValue": %d, "maxOccValue": 100, "radiusX": %d)",
              strength, ring, strength * 5, int(chance(x, y, 2) % 12) + 1, ext.data(), strength,
              100 + strength, 500 * strength, 300 + strength, 300 * strength, 10 * strength, 2 * strength,
              map.step / 2) +
              desc(gain.english),
          {english, chinese}, desc(gain.chinese));
    }
  return table;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: map FOLDER\n");
    return 2;
  }
  const std::filesystem::path folder = arguments[1], maps = folder / "maps", config = folder / "config",
                              art = folder / "art", texts = folder / "text";
  std::error_code ignored;
  std::filesystem::create_directories(maps, ignored);
  std::filesystem::create_directories(art, ignored);
  std::filesystem::create_directories(config / "cn", ignored);
  for (const char* language : {"en", "cn"}) std::filesystem::create_directories(texts / language, ignored);

  constexpr Map world{.size = 1201, .step = 50, .first = 50, .throne = 600, .salt = 1000};
  constexpr Map battle{.size = 101, .step = 25, .first = 25, .throne = 50, .salt = 2000, .points = 6};
  constexpr Map flags{.size = 101, .step = 25, .first = 25, .throne = 50, .salt = 3000, .points = 360};
  const auto crossLayers = {"floor1", "gaodi", "wujian", "hill", "tree", "block"};
  const bool good =
      writeMap(world, maps / "map.tmx", maps / "mapdata.txt", {"block"}) &&
      writeMap(battle, maps / "netMap.tmx", maps / "netbattlemapdata.txt", crossLayers) &&
      writeMap(flags, maps / "flag.tmx", maps / "flagmapdata.txt", crossLayers) &&
      writeOverview(world, art / "overview_world@1.5x.png") &&
      writeOverview(battle, art / "overview_battle@1.5x.png") &&
      writeOverview(flags, art / "overview_flags@1.5x.png") &&
      landRows().write(config, "map_event_data.json") && landRows().writeNames(texts, "lands.txt") &&
      fortRows(world).write(config, "fortdata.json") && fortRows(world).writeNames(texts, "forts.txt") &&
      fortRows(battle).write(config, "netbattle_fortdata.json") &&
      fortRows(flags).write(config, "netbattle_flag_fortdata.json") &&
      fortRows(flags).writeNames(texts, "flags.txt") &&
      fortRows(battle).write(config, "netbattle_alliance_war_fortdata.json") &&
      fortRows(battle).write(config, "netbattle_pve_fortdata.json");
  return good ? 0 : 1;
}
