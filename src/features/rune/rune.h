// Runes.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"

struct runeData;

/// 1 plans and what can be made, 2 the runes of the bag, 3 their materials.
void openRuneAltar(int64_t tab = 1);
void openRuneSearch();

/// What a rune is, whoever owns it.
void showRune(std::shared_ptr<const runeData> rune);
/// The same for one of the player's that stands in a formation; nothing can be changed without the functions.
struct FormationRune {
  bool open = false;  // the formation may be changed now
  Owned<void()> remove = {}, replace = {};
};
void showFormationRune(std::shared_ptr<const runeData> rune, FormationRune formation);

struct RuneChoice {
  bool takesLocked = true;
  bool hasLock = true;  // the player may lock and unlock them
};
/// The player picks one of them.
void chooseRune(std::vector<std::shared_ptr<const runeData>> runes,
                Owned<void(const std::shared_ptr<const runeData>& rune)> chosen, RuneChoice how = {});

/// Windows that only scripts open: "bag", "compose", "exchange" and "material".
void openRuneWindow(std::string_view name);
