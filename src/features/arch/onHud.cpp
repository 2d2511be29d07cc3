/*
 * Binds the archaeology button to the HUD and marks its hint when a recipe from the books in hand
 * can be made.
 */
#include "arch/arch.h"
#include "hud/Hud.h"
#include "model/itemQueries.h"
#include "model/state/items.h"

static bool canMakeBook() {
  const auto isMakeable = [](const auto& recipe) {
    const auto [book, count] = recipe;
    // Both ends are shut out: with a `maxPile` of 99, counts from 1 to 98 pass.
    return count > 0 && count < cfgStore().row(CfgType::ETC, book)["maxPile"].toInt();
  };
  return std::ranges::any_of(itemState().bookHand, [&](int64_t menu) {
    return std::ranges::any_of(bookRecipeNums(menu), isMakeable);
  });
}

static constexpr HudButton buttons[] = {{"Button_Arch", openArchaeology}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.mark("arch_hint", canMakeBook);
});
