/*
 * Maps names to windows; an unknown name, or an exchange without a wearable rune, opens nothing.
 */
#include "rune/rune.h"

#include "rune/windows.h"

void openRuneWindow(std::string_view name) {
  constexpr int64_t firstCrystal = 2511;
  if (name == "bag") openRuneBag();
  if (name == "compose") openComposeEntry();
  if (name == "material") openMaterialInfo(firstCrystal);
  if (const Runes runes = wearableRunes(); name == "exchange" && !runes.empty())
    openRuneExchange(runes.front());
}
