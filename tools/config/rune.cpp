// Runes.
#include <array>

#include "config/Table.h"

namespace {

void makeRunes() {
  Table rows("rune_data"), strengths("rune_strength");
  const std::array<Text, 5> kinds = {"Sword", "Shield", "Horse", "Bow", "Heart"};
  const std::array<Text, 5> keys = {"AtkBigType1Plus", "DefBigType1Plus", "AtkBigType2Plus",
                                    "AtkBigType3Plus", "HpBigType1Plus"};
  const std::array<Text, 6> qualities = {"Plain", "Fine", "Rare", "Noble", "Royal", "Divine"};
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
  for (int level = 1; level <= 30; ++level)
    strengths.row({{"id", level},
                   {"level", level},
                   {"property", "Carry:" + std::to_string(level * 5)},
                   {"needItem", pair(885, level * 2)}});
}

const Chinese phrases{
    {"Plain", "普通"},        {"Fine", "精良"},       {"Rare", "稀有"},         {"Noble", "高贵"},
    {"Royal", "皇家"},        {"Divine", "神圣"},     {"Sword Rune", "剑符文"}, {"Shield Rune", "盾符文"},
    {"Horse Rune", "马符文"}, {"Bow Rune", "弓符文"}, {"Heart Rune", "心符文"},
};
const Tables tables{makeRunes};

}  // namespace
