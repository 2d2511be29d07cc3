// The lists of the rankings: what each one shows, and which stand side by side.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/map/Tile.h"
#include "engine/ui/TextId.h"
#include "protocol/Value.h"
#include "tables/activities.h"
#include "tables/rankings.h"

/// One in a list, in the order of their places.
struct RankRow {
  int64_t uid = 0;                   // a player or an alliance
  std::vector<std::string> columns;  // the name first
  std::string flag = {};             // the picture before the name
  std::optional<Tile> city = {};     // the last column leads there
};

struct RankColumn {
  TextId title;
  double width;
};

enum class Whose { player, alliance, nobody };

struct RankKind {
  std::vector<RankColumn> columns;
  /// From the player's state, or from the answer where that keeps nothing of it.
  std::vector<RankRow> (*rows)(const Value& answer);
  Whose own = Whose::player;  // whose place is shown
  void (*tap)(int64_t uid) = nullptr;
  int64_t medals = 3;  // how many places have one
};

/// A list behind a tab.
struct RankTab {
  int64_t type;  // a RankType
  TextId caption;
  RankKind kind;
  int64_t prizes = 0;    // a PrizeType
  int64_t oreGroup = 0;  // of the mine war: of these mines
  TextId points;         // and how the player's own points are told there
};

struct RankPage {
  TextId title = "rankings"_text;
  std::vector<RankTab> tabs;
};
/// `mine`: of the mine war, where its enemies are counted.
RankPage rankPage(int64_t type, int64_t mine = 0);

/// No list shows more.
inline constexpr size_t MOST_RANKS = 300;
