// VIP levels, the holy land and heroes.
#include <array>
#include <vector>

#include "config/Table.h"

namespace {

void makeRewards() {
  Table holy("holeland"), vip("vip_info"), cards("hero_book_type"), heroes("hero"), books("hero_book");
  for (int level = 1; level <= 100; ++level)
    holy.row({{"id", level},
              {"level", level},
              {"type", 1},
              {"reward1", pair(food + level % 4, level * 500)},
              {"reward2", pair(gold, level * 200) + "," + pair(80, 1 + level / 10)}});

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
      if (level >= p.from)
        vip.row({{"id", ++id},
                 {"viplevel", level},
                 {"order", order},
                 {"name", p.name},
                 {"value", p.first + p.step * (level - p.from)}});
      ++order;
    }

  const std::array<Text, 12> names = {"Aldric", "Maren", "Tovar", "Isolde", "Kenji", "Itzel",
                                      "Bram",   "Sanna", "Odo",   "Liv",    "Radek", "Yuna"};
  constexpr int heroLevels = 5, cardLevels = 10;
  for (int hero = 1; hero <= int(names.size()); ++hero) {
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
    for (int level = 1; level <= cardLevels; ++level)
      cards.row({{"id", hero * 100 + level},
                 {"herobookid", hero},
                 {"herobooklv", level},
                 {"nextid", level < cardLevels ? hero * 100 + level + 1 : 0},
                 {"atkplus", 200 * level * hero},
                 {"defplus", 150 * level * hero},
                 {"dmgplus", 20 * level},
                 {"fight", 300 * level * hero}});
    books.row({{"id", hero}, {"herobookid", hero * 100 + 1}, {"needherotypeid", hero}});
  }
}

const Chinese phrases{
    {"Free building time, minutes", "免费建造时间（分钟）"},
    {"Building speed, percent", "建造速度（%）"},
    {"Gathering speed, percent", "采集速度（%）"},
    {"Research speed, percent", "研究速度（%）"},
    {"Marches at once", "行军队列"},
    {"Soldiers in a march, percent", "行军兵力（%）"},
    {"Rank", "阶位"},
    {"Aldric", "奥德里克"},
    {"Maren", "玛伦"},
    {"Tovar", "托瓦尔"},
    {"Isolde", "伊索尔德"},
    {"Kenji", "健司"},
    {"Itzel", "伊茨尔"},
    {"Bram", "布拉姆"},
    {"Sanna", "桑娜"},
    {"Odo", "奥多"},
    {"Liv", "莉芙"},
    {"Radek", "拉德克"},
    {"Yuna", "由奈"},
};
const Tables tables{makeRewards};

}  // namespace
