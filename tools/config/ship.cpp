// Warships.
#include <array>

#include "config/Table.h"

namespace {

void makeShips() {
  Table ships("ship_data"), techs("ship_tech"), skills("ship_skill");
  const std::array<Text, 3> names = {"Sloop", "Galley", "Galleon"};
  const std::array<Text, 4> parts = {"Hull", "Sails", "Guns", "Crew"};
  const std::array<Text, 4> gains = {"Carry", "Speed", "Atk", "BingliAdd"};  // of an army that sails along
  const std::array<Text, 3> orders = {"Broadside", "Full Sail", "Boarding"};
  constexpr int levels = 20, techLevels = 10, skillLevels = 5;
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

const Chinese phrases{
    {"Sloop", "单桅船"},   {"Galley", "桨帆船"},   {"Galleon", "大帆船"}, {"Hull", "船体"},
    {"Sails", "船帆"},     {"Guns", "火炮"},       {"Crew", "船员"},      {"Broadside", "舷炮齐射"},
    {"Full Sail", "满帆"}, {"Boarding", "接舷战"}, {"damage", "伤害"},
};
const Tables tables{makeShips};

}  // namespace
