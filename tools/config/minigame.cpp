// The line battle: its maps, what fights there, and the campaign.
#include <algorithm>
#include <array>
#include <vector>

#include "config/Table.h"
#include "regions.h"
#include "rules/lineBattle/config.h"

namespace {

using namespace LineGame;
using std::to_string;

// Writes the data of the line battle: its battlefields with their land, the buildings, soldiers,
// towers and skills that fight there, and the campaign that orders the battles and rewards them.
// The layouts stand once, by stage, in fields; makeMaps copies them for each region, strengthens
// the other camps and writes landscapes through landOf. makeCampaign numbers its gates by the
// formula that makeMaps uses for map ids, so the two must change together. The makers are handed
// to Tables at the end and share only constants, so none needs another to have run before it.
constexpr int stages = regions::stages;

// The separator goes in front of a part once there is text before it, so {"1", "2", "3"} with "|"
// gives "1|2|3" and an empty list gives an empty text.
Text joined(const std::vector<Text>& parts, const char* between) {
  Text all;
  for (const Text& part : parts) all += (all.empty() ? "" : between) + part;
  return all;
}

// ---------------------------------------------------------------- maps

enum Kind { MAIN = 1, BARRACKS, TOWER, STABLE, RANGE };
struct Site {
  int x, y;  // points from the middle of the screen
  Kind kind;
  // The garrison is the one for the first region. makeMaps adds to it in later regions unless the
  // site is the player's.
  int camp, garrison;
};
// A site is known by its place in the list: roads name it by that index and makeMaps builds its id
// from it. A site put in the middle therefore shifts the roads and ids of those behind it.
struct Field {
  std::vector<Site> sites;
  // Two indices into sites. A road is written once and holds in both directions, because makeMaps
  // looks for a site at either end.
  std::vector<std::array<int, 2>> roads;
};
// Inside this namespace the plain name free means the neutral camp and hides the C library's
// function.
constexpr int own = CAMP_PLAYER, foe = CAMP_ENEMY, foe2 = CAMP_ENEMY_2, free = CAMP_NEUTRAL;

/// The first is the lesson's. On the third the player learns about his skill, against its fifth building.
const std::array<Field, stages> fields{{
    {{{-330, 95, MAIN, own, 7},
      {-190, -60, BARRACKS, own, 8},
      {30, 125, BARRACKS, free, 3},
      {260, -30, BARRACKS, foe, 8}},
     {{0, 2}, {0, 1}, {0, 3}, {1, 3}, {2, 3}}},
    {{{-420, 0, MAIN, own, 10},
      {-170, 120, BARRACKS, free, 5},
      {-170, -130, BARRACKS, free, 5},
      {100, 0, BARRACKS, free, 8},
      {370, 0, MAIN, foe, 10}},
     {{0, 1}, {0, 2}, {1, 3}, {2, 3}, {3, 4}}},
    {{{-430, 0, MAIN, own, 12},
      {-190, 130, BARRACKS, free, 5},
      {-190, -150, BARRACKS, free, 5},
      {400, 0, MAIN, foe, 12},
      {90, 0, BARRACKS, free, 24}},
     {{0, 1}, {0, 2}, {0, 4}, {1, 4}, {2, 4}, {4, 3}}},
    {{{0, -10, MAIN, own, 20},
      {-230, 110, BARRACKS, own, 10},
      {230, 110, BARRACKS, own, 10},
      {-230, -140, BARRACKS, free, 8},
      {230, -140, RANGE, free, 8},
      {-460, 0, MAIN, foe, 10},
      {460, 0, BARRACKS, foe, 10}},
     {{0, 1}, {0, 2}, {0, 3}, {0, 4}, {1, 5}, {3, 5}, {2, 6}, {4, 6}, {1, 3}, {2, 4}}},
    {{{0, -150, MAIN, own, 20},
      {-240, -120, BARRACKS, own, 10},
      {240, -120, BARRACKS, own, 10},
      {0, 50, STABLE, free, 10},
      {-460, 20, MAIN, foe, 12},
      {460, 20, MAIN, foe2, 12},
      {-230, 140, BARRACKS, free, 10},
      {230, 140, BARRACKS, free, 10}},
     {{0, 1}, {0, 2}, {0, 3}, {1, 4}, {2, 5}, {3, 6}, {3, 7}, {4, 6}, {5, 7}, {1, 3}, {2, 3}}},
    {{{-440, 60, MAIN, own, 10},
      {-230, -120, BARRACKS, free, 5},
      {-130, 130, STABLE, free, 8},
      {50, -60, BARRACKS, free, 6},
      {250, 120, BARRACKS, free, 8},
      {430, -70, MAIN, foe, 12}},
     {{0, 1}, {0, 2}, {1, 3}, {2, 3}, {2, 4}, {3, 4}, {3, 5}, {4, 5}}},
    {{{-450, 0, MAIN, own, 16},
      {-260, 140, BARRACKS, own, 8},
      {-260, -140, STABLE, free, 6},
      {-40, 0, BARRACKS, free, 12},
      {180, 140, BARRACKS, free, 10},
      {180, -140, MAIN, foe2, 12},
      {420, 30, MAIN, foe, 12}},
     {{0, 1}, {0, 2}, {1, 3}, {2, 3}, {0, 3}, {3, 4}, {3, 5}, {1, 4}, {2, 5}, {4, 6}, {5, 6}}},
    {{{-460, 120, MAIN, own, 12},
      {-460, -120, BARRACKS, own, 8},
      {-240, 0, RANGE, free, 10},
      {-20, 130, BARRACKS, free, 8},
      {-20, -140, BARRACKS, free, 8},
      {200, 0, TOWER, foe, 14},
      {440, 130, MAIN, foe, 14},
      {440, -90, STABLE, foe, 12}},
     {{0, 1},
      {0, 2},
      {1, 2},
      {0, 3},
      {1, 4},
      {2, 3},
      {2, 4},
      {2, 5},
      {3, 5},
      {4, 5},
      {3, 6},
      {5, 6},
      {5, 7},
      {6, 7},
      {4, 7}}},
    {{{-420, 110, MAIN, own, 10},
      {-420, -120, BARRACKS, own, 8},
      {-150, 0, STABLE, free, 10},
      {110, 130, BARRACKS, free, 6},
      {110, -140, RANGE, free, 6},
      {400, 110, MAIN, foe, 12},
      {400, -110, BARRACKS, foe, 10}},
     {{0, 1}, {0, 2}, {1, 2}, {2, 3}, {2, 4}, {3, 4}, {3, 5}, {4, 6}, {5, 6}}},
    {{{-470, 0, MAIN, own, 16},
      {-310, 140, BARRACKS, own, 8},
      {-310, -140, RANGE, own, 8},
      {-120, 0, STABLE, free, 12},
      {60, 140, TOWER, free, 12},
      {60, -140, BARRACKS, free, 12},
      {250, 0, BARRACKS, free, 14},
      {450, 130, MAIN, foe, 14},
      {450, -90, STABLE, foe, 8}},
     {{0, 1},
      {0, 2},
      {0, 3},
      {1, 3},
      {2, 3},
      {1, 4},
      {2, 5},
      {3, 4},
      {3, 5},
      {4, 6},
      {5, 6},
      {4, 7},
      {6, 7},
      {6, 8},
      {7, 8},
      {5, 8}}},
    {{{-460, 130, MAIN, own, 30},
      {-460, -110, STABLE, own, 10},
      {-250, 10, TOWER, own, 10},
      {-60, 140, BARRACKS, own, 16},
      {-60, -140, BARRACKS, free, 8},
      {140, 10, MAIN, foe2, 10},
      {320, 140, RANGE, free, 10},
      {320, -130, BARRACKS, free, 12},
      {480, 10, MAIN, foe, 14}},
     {{0, 1},
      {0, 2},
      {1, 2},
      {0, 3},
      {1, 4},
      {2, 3},
      {2, 4},
      {3, 5},
      {4, 5},
      {3, 6},
      {4, 7},
      {5, 6},
      {5, 7},
      {6, 8},
      {7, 8}}},
    {{{-440, -120, MAIN, own, 16},
      {-440, 120, TOWER, own, 10},
      {-210, 0, BARRACKS, own, 8},
      {0, 140, RANGE, free, 8},
      {0, -140, STABLE, free, 8},
      {210, 0, BARRACKS, free, 12},
      {440, 120, MAIN, foe, 14},
      {440, -100, TOWER, foe, 10}},
     {{0, 1},
      {0, 2},
      {1, 2},
      {2, 3},
      {2, 4},
      {0, 4},
      {1, 3},
      {3, 5},
      {4, 5},
      {3, 6},
      {5, 6},
      {5, 7},
      {6, 7}}},
    {{{-450, 120, MAIN, own, 14},
      {-450, -110, STABLE, own, 10},
      {-200, 20, BARRACKS, own, 6},
      {20, 140, BARRACKS, free, 8},
      {20, -130, TOWER, free, 10},
      {240, 20, BARRACKS, free, 10},
      {450, 130, RANGE, foe, 8},
      {450, -90, MAIN, foe, 12}},
     {{0, 1}, {0, 2}, {1, 2}, {2, 3}, {2, 4}, {1, 4}, {3, 5}, {4, 5}, {3, 6}, {5, 6}, {5, 7}, {6, 7}}},
    {{{-470, 0, MAIN, own, 24},
      {-300, 140, BARRACKS, own, 12},
      {-300, -140, BARRACKS, own, 12},
      {-110, 0, TOWER, free, 14},
      {90, 140, STABLE, free, 8},
      {90, -140, RANGE, free, 14},
      {280, 0, BARRACKS, free, 16},
      {470, 130, MAIN, foe, 10},
      {470, -90, BARRACKS, free, 10}},
     {{0, 1},
      {0, 2},
      {0, 3},
      {1, 3},
      {2, 3},
      {1, 4},
      {2, 5},
      {3, 4},
      {3, 5},
      {4, 6},
      {5, 6},
      {4, 7},
      {6, 7},
      {6, 8},
      {7, 8},
      {5, 8}}},
    {{{-440, 0, MAIN, own, 14},
      {-230, 130, BARRACKS, own, 8},
      {-230, -140, BARRACKS, free, 6},
      {0, 0, TOWER, free, 10},
      {230, 130, BARRACKS, free, 8},
      {230, -140, BARRACKS, free, 8},
      {430, 0, MAIN, foe, 14}},
     {{0, 1}, {0, 2}, {0, 3}, {1, 3}, {2, 3}, {1, 4}, {2, 5}, {3, 4}, {3, 5}, {4, 6}, {5, 6}}},
}};

/// The tile whose middle is nearest.
Tile tileAt(double x, double y) {
  Tile nearest;
  // Tries the whole grid. The comparison is strict, so of two tiles equally near the first one
  // stays, and a point outside the grid gets the closest tile at its edge.
  for (Tile tile; tile.x < field_tiles; tile.x++)
    for (tile.y = 0; tile.y < field_tiles; tile.y++)
      if ((pointOf(tile) - Vec2{x, y}).length() < (pointOf(nearest) - Vec2{x, y}).length()) nearest = tile;
  return nearest;
}

// ---------------------------------------------------------------- the land below

struct Scenery {
  int ground;                 // 1 grass, 2 wood, 3 sand, 4 snow
  const char *dense, *loose;  // what grows far from the roads, and here and there
  // How many pictures there are of each sort. Their names end in _1 up to this number, and landOf
  // leaves room for ten dense ones before the loose ones begin.
  int denseLooks, looseLooks;
};
// In the order of the regions, and also the looks that makeMaps numbers from 1 in its file names.
constexpr std::array<Scenery, regions::count> sceneries{{{1, "tile_trees", "tile_meadow", 6, 8},
                                                         {1, "tile_hills", "tile_meadow", 5, 8},
                                                         {1, "tile_trees", "tile_meadow", 6, 8},
                                                         {4, "tile_snowpines", "tile_snowfield", 4, 5},
                                                         {1, "tile_pines", "tile_meadow", 5, 8},
                                                         {3, "tile_desert", "tile_desert", 6, 6}}};

// Distance from p to the nearest point of the road from a to b. The ends must differ, since the
// squared length of the road is a divisor.
double toSegment(Vec2 p, Vec2 a, Vec2 b) {
  const Vec2 way = b - a, off = p - a;
  // How far along the road the nearest point lies, from 0 at a to 1 at b. Without the clamp the
  // road would go on forever: for a (0,0), b (10,0) and p (13,4) the raw value is 1.3, which
  // becomes 1, and the distance is 5, measured from b.
  const double along =
      std::clamp((off.x * way.x + off.y * way.y) / (way.x * way.x + way.y * way.y), 0.0, 1.0);
  return (off - way * along).length();
}

/// A map of the common format.
Text landOf(const Field& field, int region, int salt) {
  const Scenery& look = sceneries[size_t(region)];
  // Grass is laid under kinds 1 and 2, and wood comes on top of kind 2 only. As firstgid is 1, a
  // number in the layer is the tile's id plus one; 0 would mean an empty place.
  Text map = "<map version=\"1.0\" orientation=\"isometric\" width=\"" + to_string(field_tiles) +
             "\" height=\"" + to_string(field_tiles) +
             "\" tilewidth=\"248\" tileheight=\"124\">\n"
             " <cover picture=\"ground_grass.png\" kinds=\"1 2\"/>\n"
             " <cover picture=\"ground_wood.png\" kinds=\"2\" reach=\"0.12\"/>\n"
             " <cover picture=\"ground_sand.png\" kinds=\"3\"/>\n"
             " <cover picture=\"ground_snow.png\" kinds=\"4\"/>\n"
             " <tileset firstgid=\"1\" name=\"land\">\n  <tileoffset x=\"-36\" y=\"16\"/>\n";
  // Appends to map directly, so it may be called only while the tileset is still open. Without a
  // picture the tile is bare ground.
  const auto tile = [&](int id, int ground, const Text& picture = "") {
    map += "  <tile id=\"" + to_string(id) + "\" ground=\"" + to_string(ground) + "\">" +
           (picture.empty() ? "" : "<image source=\"" + picture + ".png\"/>") + "</tile>\n";
  };
  // First ids of the two sorts of growth. More than ten dense looks would run into the loose ones.
  constexpr int dense = 10, loose = 20;
  tile(0, look.ground);
  // Dense growth on grass stands on wood ground; sand and snow stay as they are. The first look
  // thus gets ids 10 to 15, for tile_trees_1 to tile_trees_6, with ground 2.
  for (int i = 0; i < look.denseLooks; i++)
    tile(dense + i, look.ground == 1 ? 2 : look.ground, look.dense + ("_" + to_string(i + 1)));
  for (int i = 0; i < look.looseLooks; i++)
    tile(loose + i, look.ground, look.loose + ("_" + to_string(i + 1)));
  map += " </tileset>\n <layer name=\"land\"><data encoding=\"csv\">\n";

  // Rows outside and columns inside, because the layer lists its tiles row by row.
  for (int y = 0; y < field_tiles; y++)
    for (int x = 0; x < field_tiles; x++) {
      const Vec2 here = pointOf({x, y});
      // Larger than any distance on the field, so the first road replaces it, and a field without
      // roads would count as far from them.
      double away = 1e9;
      for (const auto& [a, b] : field.roads) {
        const Site &from = field.sites[size_t(a)], &to = field.sites[size_t(b)];
        away =
            std::min(away, toSegment(here, {double(from.x), double(from.y)}, {double(to.x), double(to.y)}));
      }
      // The salt comes from the stage and the look has no part in it, so the looks of one stage
      // ask for the same values and differ in pictures, not in where things grow. Neighbouring
      // tiles read noise a third of a step apart, while chance is asked for each tile by itself.
      const float luck = chance(x, y, salt), wild = noise(float(x) / 3, float(y) / 3, salt + 1);
      int number = 1;
      // Within 75 points of a road nothing dense grows, up to 170 it needs more than .45 and
      // beyond that only .25. With six looks a luck of .5 gives 1 + 10 + 3 = 14, the tile with id
      // 13. Where that fails, the upper part of luck may still set loose growth: with eight looks
      // .8 gives 1 + 20 + 3 = 24. The factor 2.49 is just under 1 / .4, so even a luck of 1 stays
      // below the number of looks.
      if (away > 75 && wild > (away > 170 ? .25f : .45f))
        number = 1 + dense + int(luck * float(look.denseLooks));
      else if (away > 60 && luck > .6f)
        number = 1 + loose + int((luck - .6f) * 2.49f * float(look.looseLooks));
      // A comma follows each number but the very last; the rows aren't broken into lines, so a
      // reader must count by the width.
      map += to_string(number) + (x == field_tiles - 1 && y == field_tiles - 1 ? "\n" : ",");
    }
  return map + " </data></layer>\n</map>\n";
}

void makeMaps() {
  Table maps("linegame/map"), positions("linegame/pos");
  for (int region = 0; region < regions::count; region++)
    for (int stage = 0; stage < stages; stage++) {
      // Every other region is seen from the other side.
      const bool isLesson = region == 0 && stage == 0, isTurned = region % 2 == 1;
      // The lesson takes guide_map_id in place of 1. Others count on through the regions: region
      // 1, stage 2 gives 1 * 15 + 2 + 1 = 18.
      const int id = isLesson ? int(guide_map_id) : region * stages + stage + 1;
      // A copy, because the loop below turns and strengthens the sites in place and the next
      // region needs the layout untouched.
      Field field = fields[size_t(stage)];
      // The third site of map 18 is 1803, and the lesson's sites are simply 1, 2, 3 and so on. The
      // others begin at 201, so the two can't meet. A map has room for 99 sites.
      const auto idOf = [&](int site) { return (isLesson ? 0 : id * 100) + site + 1; };
      std::vector<Text> all;
      // Sites are taken by reference so that landOf, called after this loop, sees the turned ones.
      // The index i is moved on by the loop's last statement.
      for (int i = 0; Site & site : field.sites) {
        if (isTurned) site.y = -site.y;
        // Integer division makes the growth uneven: in region 3 neutral sites gain 1 and enemy
        // ones 9 / 2 = 4, in region 5 they gain 2 and 7. The player's sites keep their numbers.
        if (site.camp != own) site.garrison += site.camp == free ? region / 2 : 3 * region / 2;
        std::vector<Text> roads;
        // Collects the other end of each road that touches this site, in the order of the list.
        // The lesson's second site, with roads to the first and the fourth, gets "1|4".
        for (const auto& [a, b] : field.roads)
          if (a == i || b == i) roads.push_back(to_string(idOf(a == i ? b : a)));
        // Found after the turn, so positions and landscape agree. Sites must lie far enough apart
        // in fields to get tiles of their own, as nothing here separates them.
        const Tile tile = tileAt(site.x, site.y);
        positions.row({{"id", idOf(i)},
                       {"pos", to_string(tile.x) + "," + to_string(tile.y)},
                       {"road", joined(roads, "|")},
                       {"type", int(site.kind)},
                       {"belong", site.camp},
                       {"def", site.garrison}});
        // Must stay the last use of i in the loop, since it moves on to the next site; the row
        // above still needs this one's number.
        all.push_back(to_string(idOf(i++)));
      }
      // Each can lie in any region.
      const Text land = "land_" + to_string(stage + 1) + (isTurned ? "t" : "");
      // Regions 0 and 1 already give the plain and the turned shape, and later regions name the
      // same files again. Garrisons may differ between them because landOf reads only places and
      // roads. Stage 2, turned, with the fourth look becomes land_3t_4.tmx.
      for (int look = 0; look < regions::count && region < 2; look++)
        makeFile("linegame/" + land + "_" + to_string(look + 1) + ".tmx", landOf(field, look, stage));
      // mapname goes without the number of the look, so a reader has to add it to find a file. The
      // enemy's culture moves on by one with each stage and region, and the remainder keeps it
      // between 1 and cultures.
      maps.row({{"id", id},
                {"mapname", land},
                {"pointlist", joined(all, "|")},
                {"enemylv", -1},
                {"enemyciv", 1 + (region + stage) % cultures}});
    }
}

// ---------------------------------------------------------------- what fights

void makeForces() {
  Table upgrades("linegame/upgrade"), buildings("linegame/buildingtype"), soldiers("linegame/soldier"),
      towers("linegame/tower"), skills("linegame/skill"), shownSkills("mini_game_line_skill");
  // Four levels, reached at garrisons of 0, 10, 30 and 60; the speed lists of the buildings below
  // have four values too.
  for (int level = 1; const int garrison : {0, 10, 30, 60}) {
    upgrades.row({{"level", level}, {"hp", garrison}, {"num", level}});
    level++;
  }

  struct Building {
    Kind kind;
    const char *picture, *speed;
    // A type from the soldiers further down. No building names type 2.
    int soldier;
    const char* anchor;
    double scale;
  };
  // Only the first element spells out its type: the compiler needs that one to deduce what the
  // list holds, and plain braces do for the rest.
  for (const Building& b : {Building{MAIN, "m", "1.4:1.2:1:0.8", 1, "0.45|0.45", 2.3},
                            {BARRACKS, "building_barrack_", "1.8:1.6:1.4:1.2", 1, "0.44|0.42", 2.3},
                            {TOWER, "building_tower_", "1:1:1:1", 1, "0.35|0.2", 2.6},
                            {STABLE, "building_horse_", "2.4:2.1:1.8:1.5", 3, "0.44|0.42", 2.3},
                            {RANGE, "building_range_", "2.8:2.4:2:1.7", 4, "0.44|0.42", 2.3}}) {
    // Indexed by culture from 1, so slot 0 stays empty. The row below reads slots 1 to 5, and a
    // further culture would need a column of its own.
    std::array<Text, cultures + 1> pictures;
    // Only the main building looks different by culture: culture 2 gets "m2_1:m2_2" and so on,
    // while a tower is "building_tower_1:building_tower_2" for everyone.
    for (int culture = 1; culture <= cultures; culture++)
      for (int level = 1; level <= building_max_level; level++)
        pictures[size_t(culture)] += (level > 1 ? ":" : "") + Text(b.picture) +
                                     (b.kind == MAIN ? to_string(culture) + "_" : "") + to_string(level);
    buildings.row({{"type", int(b.kind)},
                   {"speed", b.speed},
                   {"num", "1:1:1:1"},
                   {"update", b.kind == TOWER ? 0 : 1},
                   {"maxsoldiernum", 3},
                   {"soldiertype", b.soldier},
                   {"soldieroffset", 24},
                   {"model1", pictures[1]},
                   {"model2", pictures[2]},
                   {"model3", pictures[3]},
                   {"model4", pictures[4]},
                   {"model5", pictures[5]},
                   {"anchor", b.anchor},
                   {"scale", b.scale}});
  }

  // Foot soldiers, the infantry and the cavalry that skills send too, and archers, who are good against
  // walls.
  struct Soldier {
    int type, hp, atk, def;
    double speed;
    int look;
  };
  // Four bands for each type, from centerlevel 1, 8, 16 and 24. Only speed grows, by 4% of the
  // base a band: type 3 in the third band has id 303 and speed 104 * 1.08 = 112.32.
  for (const Soldier& s :
       {Soldier{1, 2, 1, 1, 62, 101}, {2, 4, 1, 1, 70, 103}, {3, 3, 1, 1, 104, 201}, {4, 1, 2, 1, 58, 301}})
    for (int band = 0; band < 4; band++)
      soldiers.row({{"id", s.type * 100 + band + 1},
                    {"type", s.type},
                    {"centerlevel", band == 0 ? 1 : band * 8},
                    {"hp", s.hp},
                    {"atk", s.atk},
                    {"def", s.def},
                    {"speed", s.speed * (1 + .04 * band)},
                    {"model1", s.look}});
  // The same thresholds as for the soldiers. The four rows are otherwise alike, so a change of
  // strength by level has to be put in here.
  for (int band = 0; band < 4; band++)
    towers.row({{"centerlevel", band == 0 ? 1 : band * 8},
                {"speed", 1.6},
                {"num", 2},
                {"damagesoilder", 2},
                {"atk", 1},
                {"bulletspeed", 420},
                {"trajectoryoffsety", 62},
                {"area1", 150},
                {"area2", 165},
                {"area3", 180},
                {"area4", 200}});

  struct Skill {
    int type;
    const char *name, *about, *icon;
    double chargeTime;
  };
  for (const Skill& s :
       {Skill{SKILL_INFANTRY, "Shield Wall", "Sturdy infantry marches from the main building to the target.",
              "line_skill_2", 2.2},
        {SKILL_CAVALRY, "Cavalry Charge", "Riders hurry from the main building to the target.",
         "line_skill_3", 2.4},
        {SKILL_ARROWS, "Rain of Arrows", "Arrows thin out a garrison anywhere, but take no building.",
         "line_skill_4", 2.2}})
    for (int rank = 1; rank <= 3; rank++) {
      // Both tables use this id, which is how a skill's values and its texts find each other.
      const int id = (s.type - 1) * 100 + rank;  // 101, 201, 301
      skills.row({{"id", id},
                  {"skilltype", s.type},
                  {"powermax", 8 + 2 * rank},
                  {"chargetime", s.chargeTime},
                  {"chargetimefixrate", 0.3},
                  {"num", s.type == SKILL_ARROWS ? 4 : 2},
                  {"icon", s.icon}});
      // Ranks 2 and 3 come at centerlevel 30 and 45. The parentheses around the number's text are
      // needed: name is a plain pointer, and adding " " to it directly wouldn't compile.
      shownSkills.row({{"id", id},
                       {"skilltype", s.type},
                       {"centerlevel", rank == 1 ? 1 : rank * 15},
                       {"icon", s.icon},
                       {"skillname", s.name + (" " + to_string(rank))},
                       {"skilldesc", s.about}});
    }
}

// ---------------------------------------------------------------- the campaign

constexpr std::array<const char*, regions::count> regionWords{"Coral", "Golden", "Oak",
                                                              "Frost", "Cherry", "Dune"};
constexpr std::array<const char*, stages> stageWords{"Coast", "Harbour", "Marsh",  "Ford",  "Fields",
                                                     "Woods", "Vale",    "Bridge", "Hills", "Lake",
                                                     "Pass",  "Ridge",   "Gate",   "Tower", "Crown"};

void makeCampaign() {
  Table all("mini_game_map"), boxes("mini_game_map_award"), gates("mini_game_gate_award");
  for (int region = 0; region < regions::count; region++) {
    const regions::Region land(region + 1);
    const auto neighbours = land.neighbours();
    // Each culture begins at a stage of its own; the others belong to their neighbours or to nobody.
    constexpr std::array<int, cultures> homes{0, 2, 6, 12, 14};
    for (int stage = 0; stage < stages; stage++) {
      // Only the first of two neighbours is compared, so a link goes both ways only if the region
      // lists it both ways round.
      std::vector<Text> beside, owners;
      for (const auto& [a, b] : neighbours)
        if (a == stage) beside.push_back(to_string((region + 1) * 100 + b + 1));
      for (int culture = 1; culture <= cultures; culture++) {
        // A remainder from 0 to 6: 0 is nobody, the next ones are cultures, and what exceeds
        // cultures is turned into nobody below. The loop after it overrides this where a culture
        // has its home.
        int owner = (stage + region) % 7;
        for (int home = 0; home < cultures; home++)
          if (homes[size_t(home)] == stage) owner = home + 1;
        // Seen from each culture in turn, a stage that would be its own without being its home
        // goes to nobody, so it starts with its home alone. Region 0, stage 3 has owner 3 and
        // gives "1,3;2,3;3,0;4,3;5,3".
        const bool isHome = homes[size_t(culture - 1)] == stage;
        owners.push_back(to_string(culture) + "," +
                         to_string(isHome                                 ? culture
                                   : owner == culture || owner > cultures ? 0
                                                                          : owner));
      }
      // The height is turned over here, because the table counts it from the opposite edge to
      // place.
      const auto [x, y] = land.place(stage);
      all.row({{"id", (region + 1) * 100 + stage + 1},
               {"mapId", region + 1},
               {"res", stage + 1},
               {"at", to_string(std::lround(x)) + "," + to_string(std::lround(regions::height - y))},
               {"areaAdjacent", joined(beside, ",")},
               {"areaAscription", joined(owners, ";")},
               {"nameTid", regionWords[size_t(region)] + (" " + Text(stageWords[size_t(stage)]))}});
    }

    // Multiplies the gifts, so later regions give more: the third one's first box holds 60,000
    // food and 60 gems.
    const int rank = region + 1;
    boxes.row({{"id", rank},
               {"box5", "5;" + pair(food, 20'000 * rank) + "," + pair(gems, 20 * rank)},
               {"box10", "10;" + pair(wood, 40'000 * rank) + "," + pair(gems, 40 * rank) + "," +
                             pair(guardBadge, 2 * rank)},
               {"box15", "15;" + pair(gold, 30'000 * rank) + "," + pair(gems, 80 * rank) + "," +
                             pair(luckyStone, 2 * rank) + "," + pair(horn, rank)}});
    for (int stage = 0; stage < stages; stage++) {
      // The same number as the map id in makeMaps. Only gate 1 differs, and its missionId points
      // to the lesson instead.
      const int gate = region * stages + stage + 1;
      // Gates 1 to 5 ask for level 1, gate 6 for 1 + 6 / 3 = 3, and highestBuilding is the
      // ceiling. Skills are off for the first two gates. The reward runs through four item ids
      // from food upwards, so these must follow each other: gate 5 gives food + 1 and 5 + 1 = 6
      // gems.
      gates.row(
          {{"id", gate},
           {"centerLv", gate <= 5 ? 1 : std::min(highestBuilding, 1 + gate / 3)},
           {"skill", gate < 3 ? 0 : 1},
           {"missionId", gate == 1 ? int(guide_map_id) : gate},
           {"reward", pair(food + gate % 4, grown(2'000, 1.05, gate)) + "," + pair(gems, 5 + gate / 5)}});
    }
  }
}

// Places are named by a region word and a stage word, so the words stand here singly rather than
// as joined names.
const Chinese phrases{
    {"Coral", "珊瑚"},
    {"Golden", "黄金"},
    {"Oak", "橡木"},
    {"Frost", "冰霜"},
    {"Cherry", "樱花"},
    {"Dune", "沙漠"},
    {"Coast", "海岸"},
    {"Marsh", "沼泽"},
    {"Ford", "渡口"},
    {"Fields", "田野"},
    {"Woods", "森林"},
    {"Vale", "谷地"},
    {"Bridge", "桥"},
    {"Hills", "丘陵"},
    {"Lake", "湖"},
    {"Pass", "关"},
    {"Ridge", "岭"},
    {"Gate", "门"},
    {"Tower", "塔"},
    {"Crown", "王冠"},
    {"Shield Wall", "盾墙"},
    {"Cavalry Charge", "骑兵冲锋"},
    {"Rain of Arrows", "箭雨"},
    {"Sturdy infantry marches from the main building to the target.", "坚韧的步兵从主城向目标进军。"},
    {"Riders hurry from the main building to the target.", "骑兵从主城飞速奔向目标。"},
    {"Arrows thin out a garrison anywhere, but take no building.", "箭雨可削弱任意建筑的守军，但无法占领。"}};
const Tables tables{makeMaps, makeForces, makeCampaign};

}  // namespace
