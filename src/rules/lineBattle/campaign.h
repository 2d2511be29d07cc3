// How far the player has come in the campaign, as the server tells it and the tables explain it.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "protocol/Value.h"

/// On one of the six maps. The player's culture says in which order they are played.
struct StageProgress {
  /// `record`: the content of MINI_GAME_STAGE_INIT.
  explicit StageProgress(const Value& record);

  int64_t mapId;
  std::vector<int64_t> points;  // the stages that are won
  int64_t max;                  // how many the player may win on all maps together

  int64_t won() const { return std::ssize(points); }
  bool isWon(int64_t stage) const;
  int64_t position() const;  // in the order; from 1
  /// How many of this map he may win.
  int64_t open() const;
  bool isStopped() const { return won() >= open(); }
  /// The row that says what the next battle is and brings; that of the last one after it.
  const Value& gate() const;
};

constexpr int64_t stagesPerMap = 15;

/// A culture's own land, another one's, or nobody's (0).
int64_t stageOwner(const Value& stage, int64_t country);
std::vector<int64_t> neighbours(const Value& stage);
/// The rows of a map's stages.
std::vector<Value> stagesOf(int64_t mapId);

/// A box is reached with so many stages.
struct StageBox {
  int64_t number, threshold;
  Value rewards;  // pairs of item and count
};
std::array<StageBox, 3> boxesOf(int64_t position);
/// The bar passes a box as its threshold is reached. 0 to 1.
double barFraction(int64_t won, const std::array<StageBox, 3>& boxes);

/// The best of each kind that is open so far.
std::vector<Value> openSkills(int64_t max);
