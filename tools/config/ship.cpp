// Warships: their levels, skills and technologies, what refits them, and their voyages.
#include <algorithm>
#include <array>
#include <tuple>

#include "config/Table.h"

namespace {

// Fills the tables of warships, one make function to a table, through rows built from nested loops
// over type, order or quality, and level. Item ids tie the tables together: makeItems defines what
// the other functions charge or hand out by way of timber(), manual() and the constants below. Row
// ids are sums of those loop counters, each with its own decimal places, and a next id of 0 or an
// empty one ends a chain. Counters start at 1, so lookups in the lists subtract 1. The make
// functions are run by nothing in here but are handed to the Tables object at the end.
constexpr int types = 4, levels = 20, levelsPerCap = 5;
// Indexed by type - 1. Raising types without adding a name still compiles and leaves the last name
// empty.
const std::array<Text, types> ships = {"Sloop", "Galley", "Galleon", "Man-of-War"};
// In order of quality, so quality q has the colour at q - 1. Parts use all six.
const std::array<Text, 6> colours = {"white", "green", "blue", "purple", "orange", "red"};

// timber() and manual() number on from 3110 and 3120 between these ids. An eleventh type would
// take the id of the first manual, and an eleventh manual that of the blueprint.
constexpr int shipParts = 3101, fineParts = 3102, blueprint = 3131, masterBlueprint = 3132;
/// What a type is built of, and broken through with.
constexpr int timber(int type) { return 3110 + type; }
/// What a skill is learned from.
constexpr int manual(int order) { return 3120 + order; }

void makeItems() {
  Table items("etc/ship");
  // Everything but useType is given for each item; the two kinds of fittings are the ones that set
  // it, the rest keep 0.
  const auto add = [&](int id, const Text& name, const Text& icon, int quality, const Text& about,
                       int useType = 0) {
    // The three ids ruled out are the ones that no voyage in makeVoyages gives. Timber, manuals
    // and the master blueprint do come from voyages, so a change of rewards there has to be
    // matched here.
    const bool isFoundAtSea = id != shipParts && id != fineParts && id != blueprint;
    items.row({{"id", id},
               {"name", name},
               {"icon", icon},
               {"quality", quality},
               {"packType", 4},
               {"useType", useType},
               {"isUse", 0},
               {"describe", about},
               {"gainType", isFoundAtSea ? "4,15" : "15"}});
  };
  add(shipParts, "Ship Fittings", "gear", 3, "Refits warships.", 136);
  add(fineParts, "Fine Ship Fittings", "wheel", 5, "Refits the best warships.", 137);
  // Quality is type + 1, and colours[type] is the colour of just that quality: type 4 gives item
  // 3114, quality 5, "lumber_orange". This leaves room for five types before colours runs out.
  for (int type = 1; type <= types; ++type)
    add(timber(type), ships[size_t(type - 1)] + " Timber", "lumber_" + colours[size_t(type)], type + 1,
        "Such a ship is built of it.");
  // The order counts: the manual at place n gets the id manual(n), and makeSkills charges that id
  // for its skill at place n. Powder Keg, 3121, thus teaches Broadside. Reorder both lists
  // together or neither.
  const std::array<std::pair<Text, Text>, 6> manuals = {{{"Powder Keg", "cannon_red"},
                                                         {"Sea Chart", "map_blue"},
                                                         {"Boarding Hook", "anchor_purple"},
                                                         {"Iron Plate", "shield_green"},
                                                         {"Spyglass", "telescope_orange"},
                                                         {"Surgeon's Case", "medicine_white"}}};
  for (int order = 1; const auto& [name, icon] : manuals) {
    add(manual(order), name, icon, 3, "Crews learn a skill from it.");
    ++order;
  }
  add(blueprint, "Ship Blueprint", "scroll_blue", 3, "Improves the technology of a warship.");
  add(masterBlueprint, "Master Blueprint", "scroll_red", 5, "Improves the technology of a warship.");
}

/// The first level is built, and the one behind each cap is broken through to: both take timber.
void makeShips() {
  Table rows("ship_data");
  for (int type = 1; type <= types; ++type)
    for (int level = 1; level <= levels; ++level) {
      // True for levels 1, 6, 11 and 16, the first of each group of five.
      const bool isPaid = level % levelsPerCap == 1;
      // Growth follows the level itself, not the number of payments, so the second payment is
      // reckoned with level 6. Levels in between cost 0.
      const auto cost = [&](double first) { return isPaid ? grown(first * type, 1.12, level) : 0; };
      // Type 2 at level 7 is row 207 and leads to 208; level 20 leads to 0. The timber asked for
      // at the paid levels is 24, 44, 64 and 84. Level 6 needs both its exp and its timber, as exp
      // is 0 at level 1 alone.
      rows.row({{"id", type * 100 + level},
                {"type", type},
                {"lv", level},
                {"name", ships[size_t(type - 1)]},
                {"icon", type},
                {"exp", level == 1 ? 0 : grown(100 * type, 1.3, level)},
                {"nextid", level < levels ? type * 100 + level + 1 : 0},
                {"needItem", isPaid ? pair(timber(type), 20 + 4 * level) : Text("")},
                {"food", cost(12'000)},
                {"wood", cost(20'000)},
                {"stone", cost(6'000)},
                {"gold", cost(4'000)},
                {"fight", 200 * type * level},
                {"atk", 40 * type + 12 * type * level},
                {"def", 20 * type + 8 * type * level},
                {"hp", 600 * type + 200 * type * level},
                {"endure", 50 * type + 10 * level},
                {"endurecost", 300 * type * level},
                {"atkRange", 3 + type}});
    }
}

void makeTechs() {
  struct Tech {
    Text name, about, gain;  // the gain is that of an army that sails along
    // What one level adds on a ship of type 1; higher types multiply it.
    int step;
  };
  const std::array<Tech, 4> techs = {{{"Hull", "Load of the army on board", "Carry", 2},
                                      {"Sails", "Speed of the army on board", "Speed", 1},
                                      {"Guns", "Attack of the army on board", "Atk", 1},
                                      {"Crew", "Soldiers on board", "BingliAdd", 50}}};
  constexpr int highest = 10;
  Table rows("ship_tech");
  for (int type = 1; type <= types; ++type)
    for (int order = 1; const Tech& tech : techs) {
      // Crew adds a plain number of soldiers, the others a percentage. This decides both the sign
      // in the texts and the scale of ext.
      const bool isShare = tech.gain != "BingliAdd";
      const auto gain = [&](int level) { return grouped(tech.step * type * level) + (isShare ? "%" : ""); };
      // Starts at 0, unlike ships and skills: the row of a technology not yet improved, with a
      // gain of 0 and needItem 0.
      for (int level = 0; level <= highest; ++level) {
        const int amount = tech.step * type * level;
        // Type 2, order 3, level 4 is row 20304. Hull on type 3 at level 4 has amount 2 * 3 * 4 =
        // 24, shown as 24% and stored as 0.24, while Crew there stores 600. Both branches of ext
        // are wrapped in Cell since a bare ?: would turn the whole number into a double. At the
        // highest level successtxt is held at that level, so it equals beforetxt.
        rows.row({{"id", type * 10000 + order * 100 + level},
                  {"type", type},
                  {"order", order},
                  {"level", level},
                  {"nextid", level < highest ? type * 10000 + order * 100 + level + 1 : 0},
                  {"needItem", level ? grown(100, 1.5, level) : 0},
                  {"itemType", pair(blueprint, 50) + "," + pair(masterBlueprint, 300)},
                  {"name", tech.name},
                  {"icon", order},
                  {"desc", tech.about},
                  {"beforetxt", gain(level)},
                  {"successtxt", gain(std::min(level + 1, highest))},
                  {"exttype", tech.gain},
                  {"ext", isShare ? Cell(0.01 * amount) : Cell(amount)},
                  {"fight", 50 * level}});
      }
      ++order;
    }
}

void makeSkills() {
  // In the order of the manuals in makeItems, as the place in this list picks the manual.
  const std::array<std::pair<Text, Text>, 6> skills = {{{"Broadside", "Damage of all guns"},
                                                        {"Full Sail", "Speed in battle"},
                                                        {"Boarding", "Damage to crews"},
                                                        {"Iron Hull", "Hull"},
                                                        {"Sharp Eyes", "Hits from afar"},
                                                        {"Ship's Surgeon", "Hull mended each round"}}};
  constexpr int highest = 10;
  Table rows("ship_skill");
  for (int type = 1; type <= types; ++type)
    for (int order = 1; const auto& [name, gain] : skills) {
      // A level adds 3 + order % 3 percent, which is 4, 5, 3, 4, 5, 3 along the list: Full Sail at
      // level 10 gives 50. The first level needs no manuals, level 2 needs 5 and level 10 needs
      // 45, the same manuals for every type of ship. needLv depends on the order alone, from 1 for
      // the first skill to 11 for the sixth. Type 2, order 3, level 10 is row 2310, so orders must
      // stay below 10.
      for (int level = 1; level <= highest; ++level)
        rows.row({{"id", type * 1000 + order * 100 + level},
                  {"type", type},
                  {"order", order},
                  {"lv", level},
                  {"name", name},
                  {"desc", gain + " " + percent((3 + order % 3) * level)},
                  {"gain", (3 + order % 3) * level},
                  {"icon", manual(order)},
                  {"needLv", 1 + 2 * (order - 1)},
                  {"nextlvid", level < highest ? type * 1000 + order * 100 + level + 1 : 0},
                  {"needItem", level > 1 ? pair(manual(order), 5 * (level - 1)) : Text("")},
                  {"fight", 80 * level}});
      ++order;
    }
}

/// Parts of four kinds and six qualities, each with five levels.
void makeParts() {
  struct Kind {
    Text name, icon, gain;
  };
  const std::array<Kind, 4> kinds = {{{"Guns", "cannon_", "Attack in duels"},
                                      {"Hull", "shield_", "Defence in duels"},
                                      {"Rudder", "helm_wheel_", "Speed in duels"},
                                      {"Magazine", "chest_", "Ammunition in duels"}}};
  // Runs in step with colours: the quality that picks a word here picks the icon's colour there.
  const std::array<Text, 6> qualities = {"Plain", "Fine", "Rare", "Noble", "Royal", "Divine"};
  constexpr int highest = 5;
  Table rows("ship_refix_skill");
  for (int type = 1; const Kind& kind : kinds) {
    for (int quality = 1; const Text& word : qualities) {
      for (int level = 1; level <= highest; ++level) {
        // Quality and level have one digit each in the id, so neither may reach 10. Type 2,
        // quality 4, level 3 is 243 with amount 12.
        const int id = type * 100 + quality * 10 + level, amount = quality * level;
        // For amount 12 that is a gain of 24, a price of 4800 gold, 36 fittings and 6 fine ones,
        // and 24 and 3 back when decomposed. Fine fittings start at quality 4, where amount is at
        // least 4, so the whole-number divisions by 2 and 4 never yield 0. The highest level has
        // no price and no next id but can still be decomposed.
        rows.row(
            {{"id", id},
             {"name", word + " " + kind.name},
             {"icon", kind.icon + colours[size_t(quality - 1)]},
             {"type", type},
             {"quality", quality},
             {"level", level},
             {"desc", kind.gain + " " + percent(2 * amount)},
             {"gain", 2 * amount},
             {"nextId", level < highest ? Cell(id + 1) : Cell("")},
             {"needItem", level == highest ? Text("")
                                           : pair(gold, 400 * amount) + "," + pair(shipParts, 3 * amount) +
                                                 (quality > 3 ? "," + pair(fineParts, amount / 2) : "")},
             {"decompose",
              pair(shipParts, 2 * amount) + (quality > 3 ? "," + pair(fineParts, amount / 4) : "")}});
      }
      ++quality;
    }
    ++type;
  }
}

void makeOrders() {
  Table rows("ship_refit_skill_order");
  // Ids follow the order of the list, from 1: an entry put in the middle renumbers those after it.
  int id = 0;
  // The first entry spells out its tuple type because the list takes its element type from it; the
  // others are converted to it. Minutes become seconds in the row, 30 giving 1800.
  for (const auto& [name, minutes, cost] :
       {std::tuple<Text, int, Text>{"Forge ship fittings", 30, pair(gold, 3000)},
        {"Forge fine ship fittings", 120, pair(gold, 12'000)},
        {"Draw blueprints", 240, pair(wood, 30'000)},
        {"Saw Man-of-War timber", 480, pair(food, 60'000)}})
    rows.row({{"id", ++id}, {"name", name}, {"needTime", minutes * 60}, {"needItem", cost}});
}

void makeVoyages() {
  // The outer place is the quality, the inner one the number, which also decides goods, length and
  // odds.
  const std::array<std::array<Text, 3>, 6> voyages = {
      {{"Fish for the city", "Letters to the islands", "Salt for the market"},
       {"An escort for merchants", "Timber from the north", "Depths of the bay"},
       {"Spices from the south", "Smugglers in the fog", "Oil for the lighthouse"},
       {"A wreck full of grain", "Pirates at the reef", "The ambassador's journey"},
       {"The grain fleet", "The fort in the sea", "Beyond all charts"},
       {"The lair of the kraken", "The sunken temple", "Around the world"}}};
  Table rows("ship_expedition");
  for (int quality = 1; const auto& names : voyages) {
    for (int number = 1; const Text& name : names) {
      // Types rotate so that the voyages of one quality differ: quality 1 has types 3, 4 and 1.
      // place counts through all voyages from 1 to 18.
      const int type = 1 + (quality + number) % types, place = (quality - 1) * 3 + number;
      // Food, wood or stone by number; a fourth name in a row would need a fourth good here.
      const int goods = std::array{food, wood, stone}[size_t(number - 1)];
      // An even number halves the time: at quality 6 voyages 1 and 3 take 21600 and voyage 2 takes
      // 10800. Qualities 5 and 6 have 1 and 2 master blueprints as the extra reward. Below that it
      // is a manual: places 1 to 12 pass through place % 6 + 1, so each of the six turns up twice,
      // place 1 giving manual 2 and place 6 manual 1.
      rows.row({{"id", quality * 10 + number},
                {"name", name},
                {"quality", quality},
                {"icon", place},
                {"type", type},
                {"time", 1800 * quality * (1 + number % 2)},
                {"ammo", 8 * quality},
                {"fight", 600 * quality * quality},
                {"probability", 1500 + 100 * number},
                {"extprobability", 1500},
                {"reward", pair(goods, 6000 * quality) + "," + pair(timber(type), 2 * quality)},
                {"extreward",
                 quality > 4 ? pair(masterBlueprint, quality - 4) : pair(manual(place % 6 + 1), quality)}});
      ++number;
    }
    ++quality;
  }
}

// Keys are the English texts from above without their closing full stop, and joined names such as
// "Sloop Timber" appear as their parts. Change a text and its key together. One entry can serve
// several tables, as "Hull" does for a technology and a part.
const Chinese phrases{
    {"Sloop", "单桅船"},
    {"Galley", "桨帆船"},
    {"Galleon", "大帆船"},
    {"Man-of-War", "战列舰"},
    {"Ship Fittings", "战舰配件"},
    {"Fine Ship Fittings", "精良战舰配件"},
    {"Refits warships", "用来改装战舰"},
    {"Refits the best warships", "用来改装顶级战舰"},
    {"Timber", "木料"},
    {"Such a ship is built of it", "用来建造这种战舰"},
    {"Powder Keg", "火药桶"},
    {"Sea Chart", "海图"},
    {"Boarding Hook", "登船钩"},
    {"Iron Plate", "铁甲板"},
    {"Spyglass", "望远镜"},
    {"Surgeon's Case", "医官药箱"},
    {"Crews learn a skill from it", "船员可从中学习技能"},
    {"Ship Blueprint", "战舰图纸"},
    {"Master Blueprint", "大师图纸"},
    {"Improves the technology of a warship", "用来提升战舰科技"},
    {"Hull", "船体"},
    {"Sails", "船帆"},
    {"Guns", "火炮"},
    {"Crew", "船员"},
    {"Load of the army on board", "随舰部队负重"},
    {"Speed of the army on board", "随舰部队速度"},
    {"Attack of the army on board", "随舰部队攻击"},
    {"Soldiers on board", "随舰兵力"},
    {"Broadside", "舷炮齐射"},
    {"Full Sail", "满帆"},
    {"Boarding", "接舷战"},
    {"Iron Hull", "铁甲"},
    {"Sharp Eyes", "锐眼"},
    {"Ship's Surgeon", "随舰医官"},
    {"Damage of all guns", "全部火炮伤害"},
    {"Speed in battle", "战斗航速"},
    {"Damage to crews", "对船员伤害"},
    {"Hits from afar", "远程命中"},
    {"Hull mended each round", "每回合修复船体"},
    {"Rudder", "船舵"},
    {"Magazine", "弹药舱"},
    {"Attack in duels", "对决攻击"},
    {"Defence in duels", "对决防御"},
    {"Speed in duels", "对决速度"},
    {"Ammunition in duels", "对决弹药"},
    {"Forge ship fittings", "锻造战舰配件"},
    {"Forge fine ship fittings", "锻造精良战舰配件"},
    {"Draw blueprints", "绘制图纸"},
    {"Saw Man-of-War timber", "锯制战列舰木料"},
    {"Fish for the city", "为城市捕鱼"},
    {"Salt for the market", "运往市场的盐"},
    {"Letters to the islands", "送往群岛的信"},
    {"Timber from the north", "北方的木材"},
    {"An escort for merchants", "护送商队"},
    {"Depths of the bay", "海湾深处"},
    {"Spices from the south", "南方的香料"},
    {"Smugglers in the fog", "雾中的走私者"},
    {"Oil for the lighthouse", "灯塔的灯油"},
    {"A wreck full of grain", "满载粮食的沉船"},
    {"Pirates at the reef", "礁石边的海盗"},
    {"The ambassador's journey", "使节的旅程"},
    {"The grain fleet", "运粮船队"},
    {"The fort in the sea", "海上堡垒"},
    {"Beyond all charts", "海图之外"},
    {"The lair of the kraken", "海怪的巢穴"},
    {"The sunken temple", "沉没的神庙"},
    {"Around the world", "环游世界"},
};
// Defined last, so ships and colours are constructed before it. A new make function has to be
// listed here, as nothing else refers to them.
const Tables tables{makeItems, makeShips, makeTechs, makeSkills, makeParts, makeOrders, makeVoyages};

}  // namespace
