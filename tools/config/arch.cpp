// Archaeology: what is dug up, what is made of it, and what diggers learn.
#include "relics.h"

#include <array>
#include <vector>

#include "config/Table.h"
#include "config/heroes.h"

namespace {

// Fills the tables of archaeology: one maker writes the things that can be held, one writes what
// it costs to make and raise them, and one writes the manuals with their levels. The makers share
// no state but the constant lists of gear and grades, and their rows refer to each other only by
// id. Ids, qualities and the order of lists must therefore agree between them, since a thing gets
// its name in one table and its recipe in another. Words of effects pass through bonus() to become
// properties.
enum Menu { heroCards = 1, regalia, tools, companions, chronicles };
// Counted from 0, so whatever is raised has seven values but only six prices.
constexpr int raisedTo = 6;                       // the highest level of what can be raised
// The order of these numbers matters: makeItems lets use types up to heroKind pile up to 5 and
// those above it up to 999.
constexpr int heroKind = 10, materialKind = 102;  // use types; tools and regalia have theirs from 1 to 9

// The first six heroes have 421 to 426 and the seventh goes on at 441. The sixteenth would get
// 450, and a seventeenth would run into the chronicles at 451.
constexpr int cardId(int hero) { return hero <= 6 ? 420 + hero : 434 + hero; }
constexpr int chronicleId(int number) { return 450 + number; }

struct Kind {
  // The icon is the part and the colour of the grade, so a fine spade is "shovel_green".
  Text name, part, effect;  // the part that it is drawn with
  int step;                 // percent a level
};
/// By use type, from 1.
const std::array<Kind, 9> gear{{{"Spade", "shovel", "Digging speed", 3},
                                {"Brush", "quill", "More finds", 2},
                                {"Lantern", "lantern", "Rare finds", 1},
                                {"Rope", "knot", "Load", 4},
                                {"Crown", "crown", "Research speed", 1},
                                {"Ring", "ring", "Training speed", 1},
                                {"Breastplate", "armour", "Defence of all soldiers", 1},
                                {"Helmet", "helmet", "Attack of all soldiers", 1},
                                {"Boots", "boot", "March speed", 2}}};
// The quality is a value and not a position: it skips 4, goes into gearId, and is added to the
// level when the effect is reckoned.
struct Grade {
  Text name, colour;
  int quality;
};
const std::array<Grade, 4> grades{
    {{"Fine", "green", 2}, {"Rare", "blue", 3}, {"Royal", "amber", 5}, {"Divine", "red", 6}}};

/// What it does at each level, from 0: in words, and as the lord's properties.
struct Levels {
  // Both run in parallel, parted by "|", so that the same position in each speaks of the same
  // level.
  Text about, property;
  // Quality counts like levels already gained. A fine spade, step 3 and quality 2, begins with 3 *
  // (0 + 2) = 6 percent and ends at level 6 with 3 * (6 + 2) = 24, so its property runs from
  // "ArchSpeed:0.06" to "ArchSpeed:0.24".
  Levels(const Text& effect, int step, int quality) {
    for (int level = 0; level <= raisedTo; ++level) {
      // Nothing stands before level 0, or the text would begin with an empty entry and shift all
      // levels by one.
      const Text mark = level ? "|" : "";
      about += mark + effect + " " + percent(step * (level + quality));
      // An effect that bonus() does not know adds an empty entry here, yet the bars still keep the
      // levels in their places.
      property += mark + bonus(effect, step * (level + quality));
    }
  }
};

// Finds, gear, cards and chronicles all go into one table, so their ids must not meet.
void makeItems() {
  Table rows("etc/arch");
  const auto add = [&](int id, const Text& name, const Text& icon, int quality, int useType,
                       const Text& about, int findKind = 0, const Text& property = "") {
    rows.row({{"id", id},
              {"name", name},
              {"icon", icon},
              {"quality", quality},
              {"useType", useType},
              {"bookskillType", findKind},
              {"maxPile", useType <= heroKind ? 5 : 999},
              {"describe", about},
              {"property", property}});
  };
  // Passes 0 as the kind of find, because only the finds themselves belong to one.
  const auto addRaised = [&](int id, const Text& name, const Text& icon, int quality, int useType,
                             const Levels& levels) {
    add(id, name, icon, quality, useType, levels.about, 0, levels.property);
  };

  struct Find {
    Text name, part, about;
  };
  // Sorted by kind and, within a kind, by rarity. The loop below reckons the position from both,
  // so a row put elsewhere gives its name to another id.
  const std::array<Find, findKinds * rarities> finds{
      {{"Clay Shard", "amphora", "Part of an old vessel."},
       {"Stone Idol", "idol_steel", "Somebody has prayed to it."},
       {"Painted Mask", "painted_mask", "Worn at a feast that nobody remembers."},
       {"Bronze Coin", "coin", "Shows a forgotten king."},
       {"Temple Bell", "bell", "It still rings."},
       {"Golden Laurel", "laurel", "Of one who has never been beaten."},
       {"Letter on Bark", "letter", "A merchant asks for his money."},
       {"Old Chart", "map", "The coast has changed since."},
       {"Temple Scroll", "scroll", "Written in three languages."}}};
  // By rarity, from 1. They fit recipe(), where (quality + 1) / 2 turns 1, 3 and 5 back into
  // rarities 1, 2 and 3.
  constexpr int qualities[] = {1, 3, 5};
  for (int kind = 1; kind <= findKinds; ++kind)
    for (int rarity = 1; rarity <= rarities; ++rarity) {
      // With three rarities, kind 2 of rarity 1 is at (2 - 1) * 3 + 1 - 1 = 3, the Bronze Coin.
      const Find& find = finds[size_t((kind - 1) * rarities + rarity - 1)];
      add(findId(kind, rarity), find.name, find.part, qualities[rarity - 1], materialKind, find.about, kind);
    }

  // The use type is the position in gear plus one, so moving a row there changes ids, use types
  // and recipes.
  for (int kind = 1; const Kind& k : gear) {
    for (const Grade& grade : grades)
      addRaised(gearId(kind, grade.quality), grade.name + " " + k.name, k.part + "_" + grade.colour,
                grade.quality, kind, {k.effect, k.step, grade.quality});
    ++kind;
  }
  for (int hero = 1; const Hero& h : heroes) {
    // Qualities go round from 1 to 6, so heroes 1 and 7 both have 1. makeBooks reckons the same
    // again for the recipes, and the two must stay alike.
    const int quality = 1 + (hero - 1) % 6;
    addRaised(cardId(hero), "Card of " + h.name, "hero_" + std::to_string(hero), quality, heroKind,
              {h.bonus, 1, quality});
    ++hero;
  }

  struct Chronicle {
    Text name, colour;
    int quality;
  };
  // The position gives the id, from 451. The qualities are repeated in makeBooks, and raising()
  // counts on there being eight.
  const std::array<Chronicle, 8> books{{{"Book of Vessels", "blue", 2},
                                        {"Book of Kings", "purple", 3},
                                        {"Book of Harbours", "green", 2},
                                        {"Book of Storms", "steel", 4},
                                        {"Book of Tombs", "grey", 4},
                                        {"Book of Beasts", "wood", 3},
                                        {"Book of Stars", "gold", 5},
                                        {"Book of Gods", "red", 6}}};
  for (int number = 1; const Chronicle& book : books)
    add(chronicleId(number++), book.name, "book_" + book.colour, book.quality, materialKind,
        "Diggers write down here what they have found out.");
}

// ---------------------------------------------------------------- what is made of finds

/// Better things take rarer finds; `kind` is the one that it takes most of.
Text recipe(int quality, int kind) {
  // Qualities 1 and 2 take rarity 1, 3 and 4 take 2, 5 and 6 take 3. No limit is set here as in
  // raising(), so callers keep to 6 at most. The second kind is the next one, and after the last
  // comes the first.
  const int rarity = (quality + 1) / 2, other = kind % findKinds + 1;
  // Even qualities share their rarity with the odd one below and cost twice as much of it: 4 and 2
  // finds instead of 2 and 1.
  const int most = quality % 2 ? 2 : 4;
  Text parts = pair(findId(kind, rarity), most) + "," + pair(findId(other, rarity), most / 2);
  // Rarity 1 has nothing below it. Quality 4 of kind 1 takes 4 of kind 1 and 2 of kind 2, both of
  // rarity 2, and 6 of kind 1 of rarity 1.
  if (rarity > 1) parts += "," + pair(findId(kind, rarity - 1), most + 2);
  return parts;
}

/// What each level costs: "1|431:2,451:1;2|431:4,451:1".
Text raising(int quality, int kind) {
  Text levels;
  // Level 1 takes 2 finds and level 6 takes 7, while chronicles go 1, 1, 2, 2, 3, 3. Which
  // chronicle depends on both arguments: kind 1 of quality 2 gives (1 + 2) % 8 + 1 = 4, which is
  // 454.
  for (int level = 1; level <= raisedTo; ++level)
    levels += (level > 1 ? ";" : "") + std::to_string(level) + "|" +
              pair(findId(kind, std::min((quality + 1) / 2, rarities)), 1 + level) + "," +
              pair(chronicleId((kind + quality) % 8 + 1), (level + 1) / 2);
  return levels;
}

void makeBooks() {
  Table menus("bookmenu"), rows("book");
  // The names must stand in the order of Menu, since the ids are only counted up from heroCards.
  for (int id = heroCards; const char* name : {"Heroes", "Regalia", "Tools", "Companions", "Chronicles"}) {
    menus.row({{"id", id}, {"name", name}, {"icon", id}});
    ++id;
  }
  const auto add = [&](int id, Menu menu, int order, int quality, int kind) {
    // This rests on the order of Menu: cards, regalia and tools come before companions. The others
    // get 0 for "num" and an empty "upNeed".
    const bool once = menu < companions;  // there is one of it, which is raised
    rows.row({{"id", id},
              {"bookId", menu},
              {"order", order},
              {"open", 1},
              {"num", once ? 1 : 0},
              {"buttonname", menu % 5},
              {"recipe", recipe(quality, kind)},
              {"upNeed", once ? raising(quality, kind) : ""}});
  };
  // The tutorial begins with the first of the second half.
  for (int hero = 1; hero <= int(heroes.size()); ++hero) {
    // The order weaves the two halves together: hero 7 has 1 * 2 - 1 = 1, hero 1 has 2, hero 8 has
    // 3 and hero 2 has 4. A thirteenth hero would share place 1 with the seventh.
    const int quality = 1 + (hero - 1) % 6;
    add(cardId(hero), heroCards, quality * 2 - (hero > 6), quality, 1 + hero % findKinds);
  }
  // Use types above toolKinds go to the regalia. The order puts the grades of one kind side by
  // side: the crown, kind 5, has 52, 53, 55 and 56.
  for (int kind = 1; kind <= int(gear.size()); ++kind)
    for (const Grade& grade : grades)
      add(gearId(kind, grade.quality), kind > toolKinds ? regalia : tools, kind * 10 + grade.quality,
          grade.quality, 1 + kind % findKinds);
  for (int pet = 1; pet <= 4; ++pet) add(700 + pet, companions, pet, pet + 1, 1 + pet % findKinds);
  // The same qualities in the same order as the books in makeItems.
  constexpr int qualities[] = {2, 3, 2, 4, 4, 3, 5, 6};
  for (int number = 1; const int quality : qualities) {
    // The place follows the true quality, so the last book has 6 * 10 + 8 = 68. The recipe counts
    // it as 4 at most, which keeps finds of rarity 3 out of the price of chronicles.
    add(chronicleId(number), chronicles, quality * 10 + number, std::min(quality, 4), 1 + number % findKinds);
    ++number;
  }
}

// ---------------------------------------------------------------- the manual

void makeTechs() {
  // The books are plain numbers here, so they must follow when ids change: 451 is the Book of
  // Vessels, 421 and 441 are the cards of heroes 1 and 7, and 701 is the first companion.
  struct Tech {
    Text manual, name, effect;
    int tab, icon, step;
    Text feeds;               // on finds of these kinds
    std::vector<int> opened;  // by these books
  };
  const std::vector<Tech> techs = {
      {"Builders' Manual", "Old Masonry", "Building speed", 1, 14, 2, "1", {451, 421, 441}},
      {"Farmers' Manual", "Lore of the Fields", "Food output", 1, 7, 3, "1,3", {453, 422, 2352}},
      {"Scholars' Manual", "Scholars' Rolls", "Research speed", 1, 22, 2, "3", {455, 456, 2363, 424}},
      {"Captains' Manual", "Songs of War", "Attack of all soldiers", 2, 1, 1, "2", {452, 2382, 423}},
      {"Guards' Manual", "Walls of Shields", "Defence of all soldiers", 2, 4, 1, "1,2", {454, 2372, 425}},
      {"Riders' Manual", "Royal Roads", "March speed", 2, 11, 2, "2,3", {456, 701, 2392, 426}},
      {"Diggers' Manual", "Art of Digging", "Digging speed", 3, 6, 3, "1", {2312, 2322, 451}},
      {"Scouts' Manual", "Reading of Signs", "Rare finds", 3, 23, 2, "3", {2332, 2342, 453}},
      {"Bearers' Manual", "Strong Backs", "Load", 3, 18, 4, "2", {702, 2343, 455, 457}}};
  constexpr int highest = 10;
  Table menus("book_tech_menu"), levels("book_tech");
  for (int id = 1; const Tech& tech : techs) {
    Text opened;
    // One of each book, as in "451:1,421:1,441:1".
    for (const int book : tech.opened) opened += (opened.empty() ? "" : ",") + pair(book, 1);
    menus.row(
        {{"id", id}, {"typeid", tech.tab}, {"name", tech.manual}, {"unlockneednum", 2}, {"books", opened}});
    // Ids leave room for levels below 100: manual 1 has 100 to 110. The experience is what the
    // next level takes, 5 at level 0, then 10, 20, 35 and 230 at level 9. The highest level has no
    // next one, hence its 0 and its empty text.
    for (int level = 0; level <= highest; ++level)
      levels.row({{"id", id * 100 + level},
                  {"name", tech.name},
                  {"level", level},
                  {"icon", tech.icon},
                  {"desc", tech.effect},
                  {"beforetxt", percent(tech.step * level)},
                  {"property", bonus(tech.effect, tech.step * level)},
                  {"successtxt", level < highest ? percent(tech.step * (level + 1)) : ""},
                  {"exp", level < highest ? 5 + 5 * level * (level + 1) / 2 : 0},
                  {"useType", tech.feeds}});
    ++id;
  }
}

// Names that are joined above stand here in their parts: "Fine Spade" as "Fine" and "Spade",
// "Builders' Manual" as "Builders'" and "Manual". Sentences stand whole, spelt as in the tables,
// so a change there needs one here.
const Chinese phrases{
    {"Spade", "铲子"},
    {"Brush", "刷子"},
    {"Lantern", "提灯"},
    {"Rope", "绳索"},
    {"Crown", "王冠"},
    {"Ring", "戒指"},
    {"Breastplate", "胸甲"},
    {"Helmet", "头盔"},
    {"Boots", "靴子"},
    {"Digging speed", "挖掘速度"},
    {"More finds", "发现数量"},
    {"Rare finds", "稀有发现"},
    {"Fine", "精良"},
    {"Rare", "稀有"},
    {"Royal", "皇家"},
    {"Divine", "神圣"},
    {"Card of", "英雄卡·"},
    {"Clay Shard", "陶片"},
    {"Part of an old vessel.", "古老陶器的一块。"},
    {"Stone Idol", "石像"},
    {"Somebody has prayed to it.", "曾有人向它祈祷。"},
    {"Painted Mask", "彩绘面具"},
    {"Worn at a feast that nobody remembers.", "曾在无人记得的庆典上佩戴。"},
    {"Bronze Coin", "铜币"},
    {"Shows a forgotten king.", "上面是一位被遗忘的国王。"},
    {"Temple Bell", "神庙之钟"},
    {"It still rings.", "它依然能敲响。"},
    {"Golden Laurel", "金桂冠"},
    {"Of one who has never been beaten.", "属于一位从未战败的人。"},
    {"Letter on Bark", "树皮书信"},
    {"A merchant asks for his money.", "一位商人在讨债。"},
    {"Old Chart", "旧海图"},
    {"The coast has changed since.", "海岸早已变了模样。"},
    {"Temple Scroll", "神庙卷轴"},
    {"Written in three languages.", "用三种文字写成。"},
    {"Book of Vessels", "器皿之书"},
    {"Book of Kings", "诸王之书"},
    {"Book of Harbours", "港湾之书"},
    {"Book of Storms", "风暴之书"},
    {"Book of Tombs", "陵墓之书"},
    {"Book of Beasts", "百兽之书"},
    {"Book of Stars", "群星之书"},
    {"Book of Gods", "诸神之书"},
    {"Diggers write down here what they have found out.", "挖掘者在这里记下他们的发现。"},
    {"Heroes", "英雄"},
    {"Regalia", "王者之器"},
    {"Tools", "工具"},
    {"Companions", "随从"},
    {"Chronicles", "典籍"},
    {"Old Masonry", "古代石工"},
    {"Lore of the Fields", "田野之学"},
    {"Scholars' Rolls", "学者卷册"},
    {"Songs of War", "战歌"},
    {"Walls of Shields", "盾墙"},
    {"Royal Roads", "皇家大道"},
    {"Art of Digging", "挖掘之术"},
    {"Reading of Signs", "识迹"},
    {"Strong Backs", "铁肩"},
    {"Manual", "手册"},
    {"Builders'", "建造者"},
    {"Farmers'", "农夫"},
    {"Scholars'", "学者"},
    {"Captains'", "将领"},
    {"Guards'", "卫兵"},
    {"Riders'", "骑手"},
    {"Diggers'", "挖掘者"},
    {"Scouts'", "斥候"},
    {"Bearers'", "挑夫"},
};
// Stays below gear, grades and phrases: objects of one file are constructed in the order of their
// definition, so the lists that the makers read are ready by now.
const Tables tables{makeItems, makeBooks, makeTechs};

}  // namespace
