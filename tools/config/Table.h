// The game's longer tables are made here, a file for each feature; the short ones are written by hand in
// res/config. Each file names what it makes (`Tables`) and says in Chinese what players read of it
// (`Chinese`).
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <iomanip>
#include <sstream>
#include <string>
#include <string_view>
#include <utility>

#include "tables/goods.h"

using Text = std::string;

struct Cell {
  Cell(std::integral auto number) : json(std::to_string(number)) {}
  Cell(double number) {
    std::ostringstream out;
    out << number;
    json = out.str();
  }
  Cell(const Text& text) {
    std::ostringstream out;
    out << std::quoted(text);
    json = out.str();
  }
  Cell(const char* text) : Cell(Text(text)) {}
  Text json;
};

/// The rows of one kind, "config/KIND.json", and what players read of them in Chinese, "config/cn/KIND.json".
/// Of a kind that several features share, each has a file: "KIND/FEATURE".
class Table {
 public:
  explicit Table(Text kind) : file_(kind + ".json") {}
  ~Table();
  /// The id comes first, if there is one.
  void row(std::initializer_list<std::pair<const char*, Cell>> cells);

 private:
  Text file_, rows_, chinese_;
};

/// What servers tell by the number of a text, since each player reads his own language.
void makeText(int64_t number, const Text& english);
/// Any other file below the same folder.
void makeFile(const Text& file, const Text& content);

struct Tables {
  explicit Tables(std::initializer_list<void (*)()> makers);
};

/// Phrases of which texts are put together.
struct Chinese {
  Chinese(std::initializer_list<std::pair<std::string_view, std::string_view>> phrases);
};

// ---- cells

/// Two digits that a player can compare: 1234 is 1200.
inline int64_t rounded(double value) {
  const double unit = std::pow(10, std::max(0.0, std::floor(std::log10(std::max(value, 1.0))) - 1));
  return std::llround(value / unit) * int64_t(unit);
}
inline int64_t grown(double first, double factor, int level) {
  return rounded(first * std::pow(factor, level - 1));
}

/// 5000 is "5,000".
inline Text grouped(int64_t number) {
  Text text = std::to_string(number);
  for (int at = int(text.size()) - 3; at > 0; at -= 3) text.insert(size_t(at), ",");
  return text;
}
inline Text pair(int64_t a, int64_t b) { return std::to_string(a) + ":" + std::to_string(b); }
inline Text pair(const Text& name, int64_t value) { return name + ":" + std::to_string(value); }

inline Text percent(double value) {
  std::ostringstream out;
  out << '+' << value << '%';
  return out.str();
}

// ---- which id a row has, for those that refer to it

enum Purse { food = FOOD, wood = WOOD, stone = STONE, gold = GOLD, gems = GEMS, paidGems = PAID_GEMS };
constexpr int cultures = 5;

constexpr int highestBuilding = 30;  // its level
int buildingId(int culture, const Text& type, int level);

/// What the wonder of a culture trains, ranks 1 to 3.
constexpr int eliteId(int culture, int rank) { return 600 + culture * 10 + rank; }

enum Item {
  horn = ITEM_HORN,
  guardBadge = ITEM_GUARD_BADGE,
  refiningStone = REFINING_STONE,
  luckyStone = LUCKY_STONE,
  strengtheningStone = 2100
};
/// The two gifts of a VIP level.
constexpr int vipPack(int level) { return 5000 + level; }
constexpr int vipDaily(int level) { return 5100 + level; }
