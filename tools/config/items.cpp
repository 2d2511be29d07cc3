// What the bag may hold besides the few items that are written by hand: speed-ups, resources, gifts,
// soldiers and runes.
#include <array>
#include <vector>

#include "config/Table.h"

namespace {

struct Look {
  Text icon;
  int quality;
  Text corner = "";  // a short text on the picture
};

// Gathers the rows of one table. The file is written when the object is destroyed, so everything
// must be added through the same object while it lives.
class Items {
 public:
  /// The bag has a page for resources, one for what speeds up and strengthens, for boxes, and for the rest.
  enum Page { resources = 1, boosts, boxes, others };

  /// `parts`: what it can be taken apart into.
  void add(int id, const Text& name, const Look& look, Page page, int useType, Cell effect, const Text& about,
           const Text& parts = "") {
    constexpr int forShips = 126;
    // Covers just the five use types that addSpeedUps() hands out. These items show their seconds
    // in seeEffect as well, and get isUse 0, as ship experience does.
    const bool isSpeedUp = useType >= 112 && useType <= 116;
    // A box gets showtype 1 if its use type is 132 or 139, the two choice boxes of addGifts(), and
    // -1 otherwise; items on other pages get 0. Giving `parts` is what makes an item breakable.
    rows_.row({{"id", id},
               {"name", name},
               {"icon", look.icon},
               {"quality", look.quality},
               {"packType", page},
               {"useType", useType},
               {"useEffect", effect},
               {"seeEffect", isSpeedUp ? effect : Cell(0)},
               {"showtxt", look.corner},
               {"isUse", isSpeedUp || useType == forShips ? 0 : 1},
               {"showtype", page != boxes                      ? 0
                            : useType == 132 || useType == 139 ? 1
                                                               : -1},
               {"maxPile", 9999},
               {"isBreak", parts.empty() ? 0 : 1},
               {"breakEffect", parts},
               {"describe", about}});
  }

 private:
  Table rows_{"etc/stock"};
};

/// 5000 is "5K" on a picture.
Text shortly(int64_t number) {
  // Whole division drops the rest, so this suits round amounts from a thousand up: 500,000 is
  // "500K" and 5,000,000 is "5M", but 1,500,000 would be "1M". The letters K and M are ones that
  // isChinese() lets through.
  return number >= 1'000'000 ? std::to_string(number / 1'000'000) + "M" : std::to_string(number / 1000) + "K";
}

// Ids are 1000, ten for each kind and the place of the span: Research Speed-up 30 min is kind 1,
// span 2, so 1012. Both kinds and spans are counted by their place in the lists, so new ones
// belong at the end.
void addSpeedUps(Items& items) {
  struct Kind {
    int useType;
    Text icon, name, about;
  };
  const std::vector<Kind> kinds = {
      {112, "hourglass_amber", "Speed-up", "Shortens any job by "},
      {113, "hourglass_blue", "Research Speed-up", "Shortens research by "},
      {114, "hourglass_red", "Training Speed-up", "Shortens training by "},
      {115, "hourglass_green", "Healing Speed-up", "Shortens healing by "},
      {116, "hourglass_purple", "Trap Speed-up", "Shortens the making of traps by "}};
  const std::vector<std::pair<int, Text>> spans = {
      {600, "10 min"}, {1800, "30 min"}, {10800, "3 h"}, {43200, "12 h"}, {259200, "3 d"}};
  for (int kind = 0; const Kind& k : kinds) {
    for (int span = 1; const auto& [seconds, text] : spans) {
      // The span serves three times: in the name, on the picture and at the end of the
      // description, which is why `about` ends in a blank. Quality follows the length, from 2 for
      // ten minutes to 6 for three days.
      items.add(1000 + kind * 10 + span, k.name + " " + text, {k.icon, 1 + span, text}, Items::boosts,
                k.useType, seconds, k.about + text + ".");
      ++span;
    }
    ++kind;
  }
}

// Makes two items of each amount that look alike and differ in use type: one for the stores from
// 1101, one for the vaults from 1151. The second series starts 50 higher, so there is room for
// five kinds of ten ids before the two would meet.
void addResources(Items& items) {
  struct Kind {
    Purse id;
    int useType, safeType;
    Text name;
  };
  const std::vector<Kind> kinds = {{food, 109, 143, "Food"},
                                   {wood, 110, 144, "Wood"},
                                   {stone, 111, 145, "Stone"},
                                   {gold, 108, 142, "Gold"}};
  for (int kind = 0; const Kind& k : kinds) {
    for (int size = 1; const int amount : {5000, 50'000, 500'000, 5'000'000}) {
      // The picture is named by the number of the resource itself.
      const Look look{std::to_string(k.id), 1 + size, shortly(amount)};
      items.add(1100 + kind * 10 + size, grouped(amount) + " " + k.name, look, Items::resources, k.useType,
                amount, "Goes to your stores at once.");
      items.add(1150 + kind * 10 + size, "Sealed " + k.name + ": " + grouped(amount), look, Items::resources,
                k.safeType, amount, "Goes to your vaults, where no raider finds it.");
      ++size;
    }
    ++kind;
  }
}

// Three families of boxes in five sizes, then the two boxes of each VIP level. Themed chests have
// ids from 1301, ten apart by theme; the choice boxes start at 1381 and 1391, so the themes must
// stay below the eighth.
void addGifts(Items& items) {
  struct Theme {
    Text name, icon;
    int main, extra;
  };
  const std::vector<Theme> themes = {
      {"Farmer's Chest", "chest_green", food, 101}, {"Logger's Chest", "chest_amber", wood, 101},
      {"Mason's Chest", "chest_steel", stone, 102}, {"Merchant's Chest", "chest_gold", gold, 102},
      {"Scholar's Chest", "chest_blue", gold, 112}, {"Captain's Chest", "chest_red", food, 122}};
  const std::array<Text, 5> sizes = {"Small", "Sturdy", "Heavy", "Gilded", "Royal"};
  for (int theme = 0; const Theme& t : themes) {
    for (int size = 1; const Text& name : sizes) {
      // The extra item grows evenly with the size, the gems with its square: 5, 20, 45, 80 and
      // 125.
      const Text content = pair(t.main, grown(4000, 3, size)) + "," + pair(t.extra, 2 * size) + "," +
                           pair(gems, 5 * size * size);
      items.add(1300 + theme * 10 + size, name + " " + t.name, {t.icon, 1 + size}, Items::boxes, 100, content,
                "Gives everything in it.");
      ++size;
    }
    ++theme;
  }
  for (int size = 1; const Text& name : sizes) {
    items.add(1380 + size, name + " Choice of Resources", {"gift_blue", 1 + size}, Items::boxes, 132,
              pair(food, grown(10'000, 3, size)) + "," + pair(wood, grown(10'000, 3, size)) + "," +
                  pair(stone, grown(5000, 3, size)) + "," + pair(gold, grown(4000, 3, size)),
              "You choose one of these.");
    // One group for each culture, parted by "|", with its first two elite soldiers parted by a
    // comma. These are items from addSoldiers(), not soldiers: size 3 gives three of each, and
    // each of those brings ten men. So addSoldiers() must have a line of elites for every culture
    // counted here.
    Text soldiers;  // of the player's own culture
    for (int culture = 1; culture <= cultures; ++culture)
      soldiers += (culture > 1 ? "|" : "") + pair(1500 + eliteId(culture, 1), size) + "," +
                  pair(1500 + eliteId(culture, 2), size);
    items.add(1390 + size, name + " Call to Arms", {"gift_red", 1 + size}, Items::boxes, 139, soldiers,
              "Warriors of your own culture.");
    ++size;
  }
  // Must reach as high as the levels in makeVip(), which puts the same vipPack() and vipDaily()
  // ids into its rows.
  for (int level = 1; level <= 30; ++level) {
    const Text vip = "VIP " + std::to_string(level);
    // Whole division sets the quality: 4 up to level 14, 5 from 15 to 29, and 6 at level 30. The
    // daily gift takes the same steps from 2.
    items.add(vipPack(level), vip + " Pack", {"gift_purple", 4 + level / 15, vip}, Items::boxes, 100,
              pair(gems, 50 * level) + "," + pair(104, 2 + level) + "," + pair(refiningStone, 5 * level),
              "Gives everything in it.");
    items.add(vipDaily(level), vip + " Daily Gift", {"gift_green", 2 + level / 15, vip}, Items::boxes, 100,
              pair(food, 2000 * level) + "," + pair(wood, 2000 * level) + "," + pair(102, 1 + level / 5),
              "Gives everything in it.");
  }
}

/// Ten soldiers of each kind that can be trained.
void addSoldiers(Items& items) {
  // The item id is the soldier's id plus 1500, and the effect names the soldier himself: item 1703
  // gives ten of soldier 203. The Call to Arms boxes count on this offset.
  const auto add = [&](int soldier, const Text& name, int quality) {
    items.add(1500 + soldier, name + " ×10", {"card_pass_red", quality, "10"}, Items::others, 138,
              pair(soldier, 10), "They join your army at once.");
  };
  const std::vector<std::vector<Text>> arms = {
      {"Militia", "Spearman", "Swordsman", "Halberdier", "Champion", "Royal Guard"},
      {"Scout", "Lancer", "Horseman", "Knight", "Paladin", "Royal Lancer"},
      {"Hunter", "Bowman", "Longbowman", "Crossbowman", "Marksman", "Royal Archer"},
      {"Ram", "Mangonel", "Catapult", "Ballista", "Trebuchet", "Bombard"}};
  for (int arm = 1; const auto& names : arms) {
    for (int rank = 1; const Text& name : names) {
      // The place in the lists makes the soldier's id, so their order is fixed: Halberdier, fourth
      // of the first arm, is 104. The rank is also the quality.
      add(arm * 100 + rank, name, rank);
      ++rank;
    }
    ++arm;
  }
  const std::vector<std::array<Text, 3>> elites = {{"Axe Raider", "Shieldmaiden", "Berserker"},
                                                   {"Banner Knight", "Lion Knight", "Grail Knight"},
                                                   {"Camel Rider", "Desert Lancer", "Sun Guard"},
                                                   {"Repeater", "Fire Archer", "Jade Marksman"},
                                                   {"Jaguar Scout", "Eagle Warrior", "Serpent Guard"}};
  for (int culture = 1; const auto& names : elites) {
    // Ranks count from 1 but the array from 0, hence the step back. Elites have quality 4 to 6,
    // the range of the upper three ranks of common soldiers.
    for (int rank = 1; rank <= 3; ++rank) add(eliteId(culture, rank), names[size_t(rank - 1)], 3 + rank);
    ++culture;
  }
}

// The only items here that can be taken apart. A Rare Horse Rune is kind 3 and quality 3: item
// 2233, whose effect is one rune 303, and which breaks into 12 refining stones and 3 strengthening
// stones.
void addRunes(Items& items) {
  const std::array<Text, 6> qualities = {"Plain", "Fine", "Rare", "Noble", "Royal", "Divine"};
  const std::array<Text, 5> runes = {"Sword", "Shield", "Horse", "Bow", "Heart"};
  for (int kind = 1; const Text& rune : runes) {
    for (int quality = 1; const Text& name : qualities) {
      items.add(2200 + kind * 10 + quality, name + " " + rune + " Rune", {"rune_purple", quality},
                Items::others, 133, pair(kind * 100 + quality, 1), "A rune for your altar.",
                pair(refiningStone, 4 * quality) + "," + pair(strengtheningStone, quality));
      ++quality;
    }
    ++kind;
  }
}

// Four small series, each with its own ten ids from 1200 on, so none may grow past nine sizes
// without running close to the next.
void addHelp(Items& items) {
  const std::array<int, 5> amounts = {10, 50, 200, 1000, 5000};
  for (int size = 1; const int amount : amounts) {
    items.add(1200 + size, std::to_string(amount) + " VIP Points", {"ribbon_purple", 1 + size}, Items::others,
              106, amount, "Brings the next VIP level nearer.");
    // Ship experience multiplies the amount by the size, so it climbs faster than the VIP points
    // beside it: 10, 100, 600, 4000 and 25,000.
    items.add(1210 + size, std::to_string(amount * size) + " Ship Experience", {"helm_wheel", 1 + size},
              Items::others, 126, amount * size, "Your crews learn from it, at the Harbour.");
    ++size;
  }
  // The first pair is spelled out to give the list its type. That makes the text a plain C string,
  // so the name below has to begin with a Text for the two to be joined.
  for (int size = 1; const auto& [days, text] : {std::pair{1, "1 d"}, {3, "3 d"}, {7, "7 d"}, {30, "30 d"}}) {
    items.add(1220 + size, Text("VIP ") + text, {"card_pass_purple", 2 + size, text}, Items::others, 107,
              days * 86400, "All VIP privileges for that time.");
    ++size;
  }
  for (int size = 1; const int amount : {10, 25, 100}) {
    items.add(1230 + size, std::to_string(amount) + " Stamina", {"potion_green", 1 + size}, Items::others,
              120, amount, "Armies march on it.");
    ++size;
  }
}

// One Items object goes through all the makers, so their rows end up in one file, written as this
// function returns. A new maker needs the same signature to stand in the list; its place there
// only settles the order of the rows.
void makeItems() {
  Items items;
  for (auto add : {addSpeedUps, addResources, addGifts, addSoldiers, addRunes, addHelp}) add(items);
}

// No key ends in a blank, though some texts above do: the blanks around a phrase vanish as it is
// replaced, so "3 d" becomes "3天". Short keys such as "d" and "h" match whole words only.
const Chinese phrases{
    {"Speed-up", "加速"},
    {"Research Speed-up", "研究加速"},
    {"Training Speed-up", "训练加速"},
    {"Healing Speed-up", "治疗加速"},
    {"Trap Speed-up", "陷阱加速"},
    {"Shortens any job by", "缩短任何工作："},
    {"Shortens research by", "缩短研究时间："},
    {"Shortens training by", "缩短训练时间："},
    {"Shortens healing by", "缩短治疗时间："},
    {"Shortens the making of traps by", "缩短陷阱制造时间："},
    {"h", "小时"},
    {"d", "天"},
    {"Sealed Food", "受保护的粮食"},
    {"Sealed Wood", "受保护的木材"},
    {"Sealed Stone", "受保护的石料"},
    {"Sealed Gold", "受保护的金币"},
    {"Goes to your stores at once", "立即存入仓库"},
    {"Goes to your vaults, where no raider finds it", "存入地库，掠夺者找不到"},
    {"Farmer's Chest", "农夫宝箱"},
    {"Logger's Chest", "樵夫宝箱"},
    {"Mason's Chest", "石匠宝箱"},
    {"Merchant's Chest", "商人宝箱"},
    {"Scholar's Chest", "学者宝箱"},
    {"Captain's Chest", "队长宝箱"},
    {"Small", "小号"},
    {"Sturdy", "坚固"},
    {"Heavy", "沉重"},
    {"Gilded", "镀金"},
    {"Choice of Resources", "资源自选箱"},
    {"Call to Arms", "征召令"},
    {"Gives everything in it", "打开后获得全部物品"},
    {"You choose one of these", "从中任选一种"},
    {"Warriors of your own culture", "本文明的战士"},
    {"Pack", "礼包"},
    {"Daily Gift", "每日礼物"},
    {"They join your army at once", "立即加入你的军队"},
    {"A rune for your altar", "可放入祭坛的符文"},
    {"Points", "点数"},
    {"Brings the next VIP level nearer", "更快升到下一VIP等级"},
    {"Ship Experience", "战舰经验"},
    {"Your crews learn from it, at the Harbour", "在港口让船员从中学习"},
    {"All VIP privileges for that time", "在此期间享有全部VIP特权"},
    {"Stamina", "体力"},
    {"Armies march on it", "行军所需"},
};
// Nothing reads this object; making it is what hands makeItems to main().
const Tables tables{makeItems};

}  // namespace
