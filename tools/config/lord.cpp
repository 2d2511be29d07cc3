// VIP levels and the holy land.
#include <vector>

#include "config/bonuses.h"

namespace {

// Writes a row for every privilege that a level has, old ones included, and one row for the level
// itself with its experience and packs.
void makeVip() {
  struct Privilege {
    Text name, unit;
    int first, step, from, icon;
  };
  const std::vector<Privilege> privileges = {{"Free building time", " min", 2, 1, 1, 5},
                                             {"Building speed", "%", 2, 2, 2, 5},
                                             {"Load", "%", 5, 3, 3, 18},
                                             {"Research speed", "%", 2, 2, 4, 17},
                                             {"Marches at once", "", 1, 0, 6, 11},
                                             {"Soldiers in a march", "%", 2, 1, 8, 1},
                                             {"Healing speed", "%", 5, 2, 10, 16},
                                             {"Training speed", "%", 4, 1, 12, 2},
                                             {"March speed", "%", 3, 1, 15, 11},
                                             {"Attack of all soldiers", "%", 2, 1, 18, 1},
                                             {"Defence of all soldiers", "%", 2, 1, 22, 12}};
  Table rows("vip_info"), levels("vip_df");
  constexpr int highest = 30;
  // The id runs on through all levels and grows only when a row is written, so there are no gaps.
  for (int level = 1, id = 0; level <= highest; ++level) {
    for (int order = 1; const Privilege& p : privileges) {
      // Below `from` this gives a number without meaning, which the check further down keeps out.
      // Load starts at level 3 with 5, so level 5 has 5 + 3 * 2 = 11 percent.
      const int value = p.first + p.step * (level - p.from);
      // The unit chooses the property, and " min" must match with its blank. Minutes are stored as
      // seconds: level 10 has 11 free minutes, so 660.
      const Text property = p.unit == " min" ? pair("FreeTime", 60 * value)
                            : p.unit.empty() ? pair("TroopsAdd", value)
                                             : bonus(p.name, value);
      if (level >= p.from)
        rows.row({{"id", ++id},
                  {"viplevel", level},
                  {"order", order},
                  {"name", p.name},
                  {"beforetxt", "+" + std::to_string(value) + p.unit},
                  {"property", property},
                  {"icon", p.icon},
                  {"isnew", level == p.from ? 1 : 0}});
      // Counts privileges that are still locked too, so each keeps its place at every level.
      ++order;
    }
    // The currency, the price of the pack, the pack, what it is worth, the free gift.
    const int64_t price = grown(60, 1.16, level);
    levels.row({{"id", level},
                {"exp", level == 1 ? 0 : grown(100, 1.45, level)},
                {"pkgdata", pair(paidGems, price) + "|" + std::to_string(vipPack(level)) + "|" +
                                std::to_string(price * 5) + "&" + std::to_string(vipDaily(level)) + "|0"}});
  }
}

void makeRewards() {
  Table holy("holeland");
  for (int level = 1; level <= 100; ++level) {
    // Every tenth level counts three times. Level 19 gives 9500 of a resource, 3800 gold and 2 of
    // item 80; level 20 counts as 60 and gives 30,000, 12,000 and 7. The resource changes with the
    // level, through four ids in a row from food.
    const int more = level % 10 ? level : 3 * level;  // as the rules say
    holy.row({{"id", level},
              {"level", level},
              {"type", 1},
              {"reward1", pair(food + level % 4, more * 500)},
              {"reward2", pair(gold, more * 200) + "," + pair(80, 1 + more / 10)}});
  }
}

const Chinese phrases{
    {"Free building time", "免费建造时间"},
    {"min", "分钟"},
    {"Marches at once", "行军队列"},
};
const Tables tables{makeVip, makeRewards};

}  // namespace
