// What a line battle goes by. Distances are in points of the field, times in seconds.
#pragma once

#include <cstdint>

#include "engine/core/geometry.h"
#include "engine/map/Tile.h"

namespace LineGame {

/// A finger so near to a building means it; soldiers have arrived at half of that.
inline constexpr double building_drag_size = 60;
inline constexpr int64_t building_max_level = 4;
inline constexpr double unit_radius = 8;
/// So many soldiers leave along a line at a time.
inline constexpr int64_t send_soldier_batch = 10;
inline constexpr double send_soldier_time = 0.1;

/// The first lesson has a map of its own. On another one the player learns to use his skill, against the
/// building of that position.
inline constexpr int64_t guide_map_id = 10000, guide_skill_map_id = 3, guide_skill_pos_id = 305;

/// Pauses between the turns of the opponents. The better the player has done lately, the shorter they are.
inline constexpr struct {
  double first_time = 8, interval = 3, interval_fix_rate = -0.5, ai_random_time = 1;
  int64_t victory_max = 4, victory_min = -15;
} ai;

enum CAMP : int64_t { CAMP_PLAYER = 1, CAMP_ENEMY, CAMP_ENEMY_2, CAMP_NEUTRAL };
constexpr bool isComputer(int64_t camp) { return camp == CAMP_ENEMY || camp == CAMP_ENEMY_2; }

/// Only in PLAY does a battle go on.
enum class GAME_STATE { DEFAULT, PLAY, PAUSE, FAIL, VICTORY, SKILL };
enum class GAME_EXIT_CODE { VICTORY = 1, FAIL, CANCEL };
/// Two colours: a line that meets one from the other side.
enum class DRAG_LINE_STYLE {
  BLUE = 1,
  RED,
  YELLOW,
  BLUE_BLUE,
  BLUE_RED,
  BLUE_YELLOW,
  RED_YELLOW,
  GRAY,  // the finger is where no line can lead
};
enum SKILL_TYPE : int64_t { SKILL_INFANTRY = 2, SKILL_CAVALRY, SKILL_ARROWS };

/// Of the pictures of buildings, beside their own.
inline constexpr double map_scale = 0.2;

/// Buildings stand on the tiles of a square land, which is seen from its middle.
inline constexpr int64_t field_tiles = 27;
inline constexpr Size field_tile{124, 62};
constexpr Vec2 pointOf(Tile tile) {
  return {double(tile.x - tile.y) * field_tile.width / 2,
          double(field_tiles - 1 - tile.x - tile.y) * field_tile.height / 2};
}

}  // namespace LineGame
