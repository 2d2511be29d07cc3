#pragma once

#include "practice/Land.h"

/// The row of a hero, counted from 1, at a rank.
constexpr int64_t heroId(int64_t hero, int64_t rank) { return 2000 + hero * 10 + rank; }
/// From 1 on. The better he knows the hero of a fort, the stronger that one is; from some rank on he has the
/// hero's card.
int64_t rankWith(const Lord& lord, int64_t hero);

/// Whether his alliance tries the hero of that fort.
bool hasTrial(const Lord& lord, Tile fort);
/// An army of that strength has come for it.
void fightTrial(Lord& lord, Tile fort, int64_t power);
/// Why he can't send an army against the hero of that fort now, as the client knows it; empty if he can.
std::string_view obstacleToTrial(const Lord& lord, Tile fort);
