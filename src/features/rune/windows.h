// The windows about runes, for each other.
#pragma once

#include "rules/runes.h"
#include "rune/rune.h"

class View;

/// At a rune that it makes, or a better one does (RUNE_DATA).
void openRuneAltarAt(const Value& kind);

// ---- the altar's pages
class AltarPage;
AltarPage& addPlansPage(Node& place, int64_t kind);
AltarPage& addRunesPage(Node& place);
AltarPage& addMaterialsPage(Node& place);

// ---- plans
void openPlanBonuses(int64_t plan);
void openPlanFeatures(int64_t plan, const std::string& name);

// ---- wearing; `done` once the player has agreed
/// He compares the rune with the one in the slot.
void wearRune(int64_t plan, int64_t slot, const Rune& rune, Owned<void()> done = {});
void chooseRuneFor(int64_t plan, int64_t slot, Owned<void()> done = {});
void openRuneDetail(const Rune& rune);

// ---- improving
void openRuneStrengthening(const Rune& rune);
void openRuneRefining(const Rune& rune);
/// Says what is missing if the rune has too few stars.
void openRuneAwakening(const Rune& rune);
/// `toStones`: the player leaves for the ways to get lucky stones.
void openRuneSkill(const Rune& rune, Owned<void()> toStones = {});
void openRuneExchange(const Rune& rune);

// ---- breaking
/// Refuses locked runes.
void openRuneBreaking(const Rune& rune);
void openRuneBreakingOfMany();
/// While the window is open, what breaking gives is told: all of it in one tip, however many runes it was.
void tellRemains(View& window);
/// What was left over of runes that were given up, [[item, count]], in one tip.
void tellReturned(TextId title, const Value& items);

// ---- materials
void makeMaterials(int64_t id, int64_t count);
void openMaterialAmount(int64_t most, Owned<void(int64_t count)> chosen);
void openMaterialSteps(int64_t id, int64_t count);
void openMaterialInfo(int64_t id);
void openRuneBag(int64_t material = 0);

// ---- making
/// `row`: RUNE_DATA.
void openRuneComposing(const Value& row);
void openComposeEntry();

// ---- the handbook
void openRuneHandbook();

// ---- drawing
void openPoolContent(const Value& pool);
/// What a draw of the pool has brought, [{itemType, ...}].
void showDrawn(const Value& pool, const Value& list);
