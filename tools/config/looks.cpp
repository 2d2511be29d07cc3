// What the city and the lord's armies may wear, and the items that bring it.
#include <array>
#include <vector>

#include "config/Table.h"
#include "tables/goods.h"

namespace {

// The values go into every id that Skin works out, so a new type belongs at the end.
enum Type { city = 1, totem, companion, rider };
// Row 100 is what level() would give for a city of number 0, just below the first true one, 110.
constexpr int levels = 5, stardust = 2801, plainLook = 100;

// All ids follow from type and number. Dragon Totem, type 2 and number 3, is look 13, has its
// levels in rows 230 to 234, and is brought by items 2823 and 2873. Numbers up to 9 keep the rows
// of the types apart.
struct Skin {
  Text name;
  Type type;
  int number;                    // in its type, from 1
  Text gain, property;           // what it gives
  Text picture;                  // of the items that bring it
  Text figure = "", plate = "";  // who rides or follows, and what hangs over the army
  int skill = 0;                 // HERO_SKILL row of a totem

  /// CITY_SKIN row: 1 is a city, 11 a totem, and so on.
  int id() const { return (type - 1) * 10 + number; }
  /// SKIN_STRENGTHEN row of a level.
  int level(int level) const { return type * 100 + number * 10 + level - 1; }
  int forever() const { return 2810 + id(); }
  // Starts 50 above the lasting items. With four types the look ids end at 34, so the two series
  // don't meet.
  int forAWeek() const { return 2860 + id(); }
};

// Built at the first call and shared by both makers, so that the looks and the items that bring
// them can't drift apart. Fields left out at the end of a line take their defaults, which is why a
// figure or skill needs the empty texts before it.
const std::vector<Skin>& skins() {
  static const std::vector<Skin> all = {
      {"Snow Palace", city, 1, "Building speed", "BuildTime", "castle_blue"},
      {"Sun Temple", city, 2, "Research speed", "TechTime", "castle_amber"},
      {"Jade Court", city, 3, "Food output", "FoodAdd", "castle_green"},
      {"Raven Keep", city, 4, "Defence of all soldiers", "SoldierDef", "castle_purple"},
      {"Wolf Totem", totem, 1, "Infantry attack", "AtkBigType1Plus", "idol_blue", "", "", 1},
      {"Horse Totem", totem, 2, "Cavalry attack", "AtkBigType2Plus", "idol_green", "", "", 3},
      {"Dragon Totem", totem, 3, "Infantry defence", "DefBigType1Plus", "idol_red", "", "", 2},
      {"Sun Totem", totem, 4, "Healing speed", "TreatTime", "idol_amber", "", "", 4},
      {"Snow Wolf", companion, 1, "March speed", "Speed", "beast_steel", "pet_wolf", "nameplate_blue"},
      {"Stone Friend", companion, 2, "Load", "Carry", "beast_slate", "pet_golem", "nameplate_green"},
      {"Young Dragon", companion, 3, "Attack of all soldiers", "SoldierAtk", "dragon_blue", "pet_dragon",
       "nameplate_red"},
      {"Gentle Giant", companion, 4, "Rally speed", "JiHuoSpeed", "beast_green", "pet_giant",
       "nameplate_amber"},
      {"Frost Rider", rider, 1, "March speed", "Speed", "horse_blue", "rider_snow"},
      {"Ember Rider", rider, 2, "Cavalry attack", "AtkBigType2Plus", "horse_red", "rider_ember"},
      {"Jade Rider", rider, 3, "Load", "Carry", "horse_green", "rider_jade"},
      {"Night Rider", rider, 4, "Reinforcement speed", "YuanZhuSpeed", "horse_purple", "rider_night"}};
  return all;
}

// Each skin gets one row in city_skin, naming its two items, and five in strengths, chained by
// nextlv until the last has 0.
void makeLooks() {
  Table looks("city_skin"), strengths("skin_strengthen");
  // Look 0 is the city's plain one: no item brings it, and it has just the single level that
  // follows.
  looks.row({{"id", 0}, {"type", city}, {"item", ""}});
  strengths.row({{"id", plainLook},
                 {"typeid", 0},
                 {"lv", 1},
                 {"name", "Your own style"},
                 {"icon", 0},
                 {"desc", "Grows with the ages"}});
  for (const Skin& skin : skins()) {
    looks.row({{"id", skin.id()},
               {"type", skin.type},
               {"item", std::to_string(skin.forever()) + "," + std::to_string(skin.forAWeek())}});
    for (int level = 1; level <= levels; ++level) {
      // The text for players and the `property` below say the same thing twice and must change
      // together. At level 5 that is 10 percent of the skin's own gain and, since the march bonus
      // starts at level 3, 3 percent more soldiers: 0.1 and 0.03 as fractions.
      Text gains = skin.gain + " " + percent(2 * level);
      if (level >= 3) gains += ";Soldiers in a march " + percent(level - 2);
      // Here the price stands in the row of the level that is reached: level 2 costs 20 Stardust
      // and 40,000 gold, and level 1 nothing, as it comes with the look. The figure goes to `lord`
      // for a rider and to `follow` for a companion; the other types leave both empty.
      strengths.row(
          {{"id", skin.level(level)},
           {"typeid", skin.id()},
           {"lv", level},
           {"name", skin.name},
           {"icon", skin.type == city ? skin.number : skin.id()},
           {"desc", gains},
           {"stype", skin.property},
           {"property", skin.property + ":" + Cell(0.02 * level).json +
                            (level >= 3 ? ",BingliAddPct:" + Cell(0.01 * (level - 2)).json : "")},
           {"nextlv", level < levels ? skin.level(level + 1) : 0},
           {"needItem", level == 1 ? "" : pair(stardust, 10 * level) + "," + pair(gold, 20'000 * level)},
           {"skill", skin.skill ? std::to_string(skin.skill) : ""},
           {"lord", skin.type == rider ? skin.figure : ""},
           {"follow", skin.type == companion ? skin.figure : ""},
           {"nameplate", skin.plate}});
    }
  }
}

void makeItems() {
  constexpr int week = 7 * 86400;
  Table items("etc/looks");
  // An empty effect marks a mere material: it can be neither used nor taken apart. Any look breaks
  // into five Stardust for each step of quality, so 20 for a week's look and 25 for a lasting one.
  const auto add = [&](int id, const Text& name, const Text& icon, int quality, const Text& effect,
                       const Text& about) {
    items.row({{"id", id},
               {"name", name},
               {"icon", icon},
               {"quality", quality},
               {"packType", 4},
               {"useType", effect.empty() ? 0 : int(USE_CITY_LOOK)},
               {"useEffect", effect},
               {"isUse", effect.empty() ? 0 : 1},
               {"isBreak", effect.empty() ? 0 : 1},
               {"breakEffect", effect.empty() ? "" : pair(stardust, 5 * quality)},
               {"gainType", id == stardust ? "9,5" : "9"},
               {"describe", about}});
  };
  add(stardust, "Stardust", "star", 4, "", "Raises the stars of a look.");
  for (const Skin& skin : skins()) {
    // The effect is the look's id and its time in seconds, 604,800 for a week; -1 stands for no
    // end. The ids come from the same methods that fill `item` in makeLooks().
    add(skin.forAWeek(), skin.name + " 7 d", skin.picture, 4, pair(skin.id(), week), "A look for a week.");
    add(skin.forever(), skin.name, skin.picture, 5, pair(skin.id(), -1), "A look that is yours for good.");
  }
}

// Some of these gains, such as "Load" and "Cavalry attack", also name things in other files, which
// rely on the entries here.
const Chinese phrases{
    {"Snow Palace", "冰雪宫殿"},
    {"Sun Temple", "太阳神殿"},
    {"Jade Court", "翡翠宫廷"},
    {"Raven Keep", "渡鸦要塞"},
    {"Wolf Totem", "狼图腾"},
    {"Horse Totem", "马图腾"},
    {"Dragon Totem", "龙图腾"},
    {"Sun Totem", "太阳图腾"},
    {"Snow Wolf", "雪狼"},
    {"Stone Friend", "石头伙伴"},
    {"Young Dragon", "幼龙"},
    {"Gentle Giant", "温和巨人"},
    {"Frost Rider", "寒霜骑士"},
    {"Ember Rider", "余烬骑士"},
    {"Jade Rider", "翡翠骑士"},
    {"Night Rider", "暗夜骑士"},
    {"Your own style", "原本风格"},
    {"Grows with the ages", "随时代变化"},
    {"Food output", "粮食产量"},
    {"Infantry attack", "步兵攻击"},
    {"Cavalry attack", "骑兵攻击"},
    {"Infantry defence", "步兵防御"},
    {"Load", "负重"},
    {"Rally speed", "集结速度"},
    {"Reinforcement speed", "增援速度"},
    {"Stardust", "星尘"},
    {"Raises the stars of a look", "用于提升外观星级"},
    {"A look for a week", "使用后获得7天外观"},
    {"A look that is yours for good", "使用后永久获得外观"},
};
const Tables tables{makeLooks, makeItems};

}  // namespace
