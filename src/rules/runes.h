// What is true of runes, without widgets.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/ui/TextId.h"
#include "model/records/runes.h"
#include "tables/goods.h"
#include "tables/runes.h"

using Rune = std::shared_ptr<const runeData>;
using Runes = std::vector<Rune>;

/// The type of runes that are never worn, only given up for others.
inline constexpr int64_t UNIVERSAL_RUNE = 99;
inline constexpr int RUNE_SLOTS = 4, RUNE_PLANS = 8;

int64_t runeQuality(const runeData& rune);  // 1 to 6
int64_t runeType(const runeData& rune);
int64_t runeStars(const runeData& rune);
const Value& runeStrength(const runeData& rune);  // RUNE_STRENGTH row
int64_t runeLevel(const runeData& rune);
bool isWearable(const runeData& rune);

/// A rune that nobody owns, as lists of kinds show it.
Rune runeOfKind(const Value& defId, int64_t stars = 0);
/// The record as it is now, from the bag or from where the rune is worn. One that is in neither stays.
Rune currentRune(const Rune& rune);
bool isOwned(const runeData& rune);
Runes runesInBag(const std::function<bool(const runeData&)>& fits);
Runes wearableRunes();
Rune wornRune(int64_t plan, int64_t slot);

/// The ways to sort a list, by the buttons of its menu.
struct RuneOrder {
  std::string_view button;
  TextId label;
  int64_t (*key)(const runeData&);
  bool highestFirst;
  int64_t (*then)(const runeData&);  // of equal ones the highest first
};
inline constexpr std::array<RuneOrder, 6> runeOrders = {{
    {"btn_quality_iorder", "bestQualityFirst"_text, runeQuality, true, runeStars},
    {"btn_quality_rorder", "lowestQualityFirst"_text, runeQuality, false, runeStars},
    {"btn_level_iorder", "highestLevelFirst"_text, runeLevel, true, runeQuality},
    {"btn_level_rorder", "lowestLevelFirst"_text, runeLevel, false, runeQuality},
    {"btn_star_iorder", "mostStarsFirst"_text, runeStars, true, runeQuality},
    {"btn_star_rorder", "fewestStarsFirst"_text, runeStars, false, runeQuality},
}};
void sortRunes(Runes& runes, const RuneOrder& order);

/// Fills the empty places with what is given up most easily: not locked, with many stars, hardly
/// strengthened.
enum class Filling { complete, nothingFits, allLocked, tooFew };
Filling fillPlaces(std::span<Rune> places, Runes candidates);

// ---- what they give

/// "Atk:0.05,Carry:120" taken apart. A value below 1 is a share.
std::vector<std::pair<std::string, double>> baseBonuses(const Value& text);

// ---- what waits for the player
bool isRuneFreeSearchReady();
/// A slot of the active plan is empty, and there is a rune for it.
bool hasFreeRuneSlot();

// ---- plans

/// The best rune of the bag is better than this one.
bool hasBetterRune(const runeData& worn);

struct PlanBonus {
  std::string name, value;
};
/// All that the runes of a plan give together.
std::vector<PlanBonus> planBonuses(int64_t plan);
int64_t planFight(int64_t plan);

// ---- materials

/// What a material is made into, and of how many. Nothing at the top of its chain.
struct NextMaterial {
  int64_t id = 0, part = 0, count = 0;
  explicit operator bool() const { return id != 0; }
};
NextMaterial nextMaterial(int64_t id);
int64_t ownedMaterial(int64_t id);
/// How many of each higher material there will be once all below it is put together.
struct MaterialStep {
  int64_t id, count;
};
std::vector<MaterialStep> materialSteps(int64_t id, int64_t count);
/// "9001:5,2100:3", with whatever stands in a table.
struct Need {
  int64_t id, count;
};
std::vector<Need> needsOf(const Value& text);
/// What breaking a rune gives.
std::vector<Need> remainsOf(const runeData& rune);

// ---- composing

/// Runes of the bag that may be given up for one of that kind (RUNE_DATA).
Runes partsFor(const Value& kind);
/// The player has what that takes.
bool canCompose(const Value& kind);
/// The best quality of runes that the player's altar makes, and the lowest level of an altar that makes one.
int64_t altarQuality();
int64_t altarLevelFor(int64_t quality);

// ---- awakening and exchanging

/// Runes that may be given up to awaken this one.
Runes awakeningParts(const runeData& rune);
Runes exchangePartners(const runeData& rune);
/// The same skill, a level higher; nothing at the top.
Value nextSkillLevel(const Value& skill);
/// What the next awakening takes; nothing when there is none.
Value awakeningNeed(const runeData& rune);
