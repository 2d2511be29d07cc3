// How a line battle is opened, and what comes of it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/lifetime.h"
#include "rules/lineBattle/config.h"

struct GameResult {
  LineGame::GAME_EXIT_CODE exit_code;
  double game_time;  // seconds, without pauses
};

struct GameParams {
  int64_t map_id = 0;
  std::string map_name;
  int64_t region = 1;  // what the land looks like
  int64_t skill_id = 0;
  std::vector<int64_t> country_camps;  // whose flag each camp has, from the player's on; 0: nobody's
  bool show_cur_building = true;
  /// The battle stays open until whoever hears of it calls exitGame(). Without it, the player goes from map
  /// to map.
  Owned<void(const GameResult&)> callback;

  int64_t getCampCountry(int64_t camp) const {
    return camp >= 1 && camp <= std::ssize(country_camps) ? country_camps[size_t(camp - 1)] : 0;
  }
};

/// Opens a battle, in place of one that is open.
void enterGame(GameParams params);
void exitGame();

/// What a camp is shown in.
struct CampColors {
  Color badge, bright, dark;
};
const CampColors& campColors(int64_t camp);
/// "?" for one that nobody knows.
std::string countryName(int64_t country);
