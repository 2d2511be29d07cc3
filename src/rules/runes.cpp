/*
 * Answers what runes the player has, what they give and what may be done with them, from the rune
 * state and the tables. The lists of runes to give up are the bag filtered by runesInBag, while
 * the sums of a plan go through its slots with wornRune. Cells that pack pairs into text are read
 * by baseBonuses where values may be fractions and by needsOf where they are whole counts. Results
 * hold shared pointers to records, so one kept for long may be outdated; currentRune looks up the
 * present one.
 */
#include "rules/runes.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "model/economy.h"
#include "model/itemQueries.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/state/runes.h"
#include "model/text.h"

int64_t runeQuality(const runeData& rune) { return rune.getDef()["level"].toInt(); }
int64_t runeType(const runeData& rune) { return rune.getDef()["type"].toInt(); }
int64_t runeStars(const runeData& rune) { return rune.star; }
const Value& runeStrength(const runeData& rune) { return cfgStore().row(CfgType::RUNE_STRENGTH, rune.glv); }
int64_t runeLevel(const runeData& rune) { return runeStrength(rune)["level"].toInt(); }
bool isWearable(const runeData& rune) { return runeType(rune) != UNIVERSAL_RUNE; }

Rune runeOfKind(const Value& defId, int64_t stars) {
  return std::make_shared<runeData>(runeData{Value::table({{"defId", defId}, {"star", stars}})});
}

// A plan without an entry gives null. Slots count from 1 to RUNE_SLOTS.
Rune wornRune(int64_t plan, int64_t slot) {
  const auto worn = runeState().runeEquiped.find(plan);
  return worn == runeState().runeEquiped.end() ? nullptr : worn->second[slot];
}

static Rune ownedRecord(const runeData& rune) {
  // The plan and index in the record only say where to look. The id has to match too, because
  // another rune may be in that slot by now; then the bag is searched by id.
  const Rune worn = wornRune(rune.plan, rune.index);
  return worn && worn->id == rune.id ? worn : runeState().runeBackpack[rune.id];
}
// `rune` must not be null, as it is dereferenced before anything is looked up.
Rune currentRune(const Rune& rune) {
  Rune owned = ownedRecord(*rune);
  return owned ? owned : rune;
}
bool isOwned(const runeData& rune) { return ownedRecord(rune) != nullptr; }

Runes runesInBag(const std::function<bool(const runeData&)>& fits) {
  Runes runes;
  for (const auto& [id, rune] : runeState().runeBackpack)
    if (fits(*rune)) runes.push_back(rune);
  return runes;
}
Runes wearableRunes() { return runesInBag(isWearable); }

void sortRunes(Runes& runes, const RuneOrder& order) {
  std::ranges::stable_sort(runes, {}, [&](const Rune& rune) {
    const int64_t key = order.key(*rune);
    // The sort is ascending, so a negated key puts the highest first. The second key is negated in
    // both directions: of two runes of quality 5, the one with 2 stars precedes the one with 1,
    // whichever way quality runs.
    return std::pair(order.highestFirst ? -key : key, -order.then(*rune));
  });
}

// Places that already hold a rune are left alone, and nothing compares them with the candidates,
// so the caller must keep runes already placed out of `candidates`. An empty list gives
// nothingFits even if no place is free.
Filling fillPlaces(std::span<Rune> places, Runes candidates) {
  if (candidates.empty()) return Filling::nothingFits;
  std::ranges::stable_sort(candidates, {}, [](const Rune& rune) {
    // Unlocked runes come first, as false sorts before true, then those with more stars, then
    // those of lower level.
    return std::tuple(rune->lock.toBool(), -rune->star, runeLevel(*rune));
  });
  auto next = candidates.begin();
  for (Rune& place : places) {
    if (place) continue;
    if (next == candidates.end()) return Filling::tooFew;
    // Locked runes are at the end, so the first one met means that no unlocked one is left.
    // allLocked says that this call placed nothing. With two free places, one unlocked and one
    // locked candidate, the first place is filled and stays so, and the result is tooFew.
    if ((*next)->lock.toBool()) return next == candidates.begin() ? Filling::allLocked : Filling::tooFew;
    place = *next++;
  }
  return Filling::complete;
}

std::vector<std::pair<std::string, double>> baseBonuses(const Value& text) {
  std::vector<std::pair<std::string, double>> bonuses;
  const Value pairs = parsePairs(text.toText());
  for (const Value& pair : pairs.items()) bonuses.emplace_back(pair[0].toText(), pair[1].toNumber());
  return bonuses;
}

// ---------------------------------------------------------------- plans

bool hasBetterRune(const runeData& worn) {
  const Runes bag = wearableRunes();
  const auto best = std::ranges::max_element(
      bag, {}, [](const Rune& rune) { return std::pair(runeQuality(*rune), rune->star); });
  // Just the top rune of the bag is compared, and it needs a higher quality and no fewer stars.
  // Against a worn rune of quality 3 with 2 stars, a top one of quality 5 with 1 star gives false.
  return best != bag.end() && runeQuality(**best) > runeQuality(worn) && (*best)->star >= worn.star;
}

static std::vector<Rune> runesOf(int64_t plan) {
  Runes runes;
  // Empty slots are skipped, so a position in the result is not a slot number.
  for (int slot = 1; slot <= RUNE_SLOTS; ++slot)
    if (Rune rune = wornRune(plan, slot)) runes.push_back(rune);
  return runes;
}

std::vector<PlanBonus> planBonuses(int64_t plan) {
  struct Sum {
    double value = 0;
    std::string unit;
  };
  std::map<std::string, Sum> sums;
  const auto add = [&](const std::string& key, double value, std::string_view unit) {
    const auto [sum, isFirst] = sums.try_emplace(key);
    // The first value of a key sets the unit and later ones add just their number, so the values
    // of one key have to share a unit.
    if (isFirst) sum->second.unit = unit;
    sum->second.value += value;
  };
  for (const Rune& rune : runesOf(plan)) {
    // Shares become percent before they are added up, because a sum of shares could reach 1 and
    // then look like a plain number: 0.05 and 0.1 are added as 5 and 10 and read "+ 15%".
    for (const auto& [key, value] : baseBonuses(runeStrength(*rune)["property"]))
      value < 1 ? add(key, value * 100, "%") : add(key, value, "");
    for (const RuneAptAttr& attr : getRuneAptAttrs(runeLevel(*rune), rune->apt))
      add(attr.k, Value(attr.v).toNumber(), attr.unit);
  }
  // `sums` is ordered by the text of the key; this map puts the bonuses in the order of their row
  // ids.
  std::map<int64_t, PlanBonus> sorted;  // as LORD_INFO has them
  for (const auto& [key, sum] : sums) {
    const Value& row = cfgStore().row(CfgType::LORD_INFO, key);
    sorted[row["id"].toInt()] = {row["name"].toText(), "+ " + me::formatNumber(sum.value) + sum.unit};
  }
  std::vector<PlanBonus> bonuses;
  for (auto& [id, bonus] : sorted) bonuses.push_back(std::move(bonus));
  return bonuses;
}

int64_t planFight(int64_t plan) {
  int64_t fight = 0;
  for (const Rune& rune : runesOf(plan)) fight += rune->fight;
  return fight;
}

// ---------------------------------------------------------------- materials

NextMaterial nextMaterial(int64_t id) {
  const int64_t next = cfgStore().row(CfgType::RUNE_MAP, id)["destID"].toInt();
  if (!next) return {};
  // The price stands in the row of the material that is made, not in the row of `id`. Just its
  // first part with a count other than 0 is used.
  const auto parts = needsOf(cfgStore().row(CfgType::RUNE_MAP, next)["needItem"]);
  // A count below 1 is turned into "nothing", which keeps materialSteps from dividing by zero.
  return parts.empty() || parts[0].count < 1 ? NextMaterial()
                                             : NextMaterial{next, parts[0].id, parts[0].count};
}

int64_t ownedMaterial(int64_t id) { return getMaterialInfo(id).nums; }

std::vector<MaterialStep> materialSteps(int64_t id, int64_t count) {
  constexpr size_t most = 5;
  std::vector<MaterialStep> steps;
  // At most five steps, which also ends a chain that leads back to itself.
  for (NextMaterial next; steps.size() < most && (next = nextMaterial(id)) && count >= next.count;
       id = next.id) {
    steps.push_back({next.id, count / next.count});
    // The step holds only what is newly made, but what the player already has goes into the next
    // one. With 10 pieces at 3 for one, the step says 3; with 2 owned there are 5, and at 3 for
    // one again the next step says 1. Remainders are dropped.
    count = steps.back().count + ownedMaterial(next.id);
  }
  return steps;
}

std::vector<Need> needsOf(const Value& text) {
  std::vector<Need> needs;
  const Value pairs = parsePairs(text.toText());
  // Pairs with a count of 0 are left out, so a cell of zeros is the same as no need.
  for (const Value& pair : pairs.items())
    if (const int64_t count = pair[1].toInt()) needs.push_back({pair[0].toInt(), count});
  return needs;
}

std::vector<Need> remainsOf(const runeData& rune) {
  const Value& row = runeStrength(rune);
  std::vector<Need> remains = needsOf(row["decomGet"]);
  // Stars raise the second part by half its count each: 0 stars give it once, 2 stars twice. It is
  // multiplied before it is halved, so 5 pieces at 1 star give 5 * 3 / 2 = 7. An item named in
  // both cells appears twice, as nothing is merged.
  for (const Need& more : needsOf(row["decomGet2"]))
    remains.push_back({more.id, more.count * (rune.star + 2) / 2});
  if (rune.runeSkillId > 0 && rune.awakeTimes > 0) remains.push_back({LUCKY_STONE, rune.awakeTimes});
  return remains;
}

// ---------------------------------------------------------------- composing

Runes partsFor(const Value& kind) {
  if (kind["needRunNum"].toInt() < 1) return {};
  const std::string text = kind["needRunLevel"].toText();
  const auto allowed = me::splitStr(text, ',');
  // `needRunLevel` is compared with the ids of rune kinds, not with levels. Whole pieces are
  // compared, so 12 does not match 112.
  return runesInBag(
      [&](const runeData& rune) { return std::ranges::count(allowed, std::to_string(rune.defId)) > 0; });
}

bool canCompose(const Value& kind) {
  for (const Need& need : needsOf(kind["needItem"]))
    if (ownedMaterial(need.id) < need.count) return false;
  // For other kinds the materials decide alone. A universal one also needs enough runes in the
  // bag, and without a positive `needRunNum` it cannot be composed.
  if (kind["type"].toInt() != UNIVERSAL_RUNE) return true;
  const int64_t needed = kind["needRunNum"].toInt();
  return needed > 0 && int64_t(partsFor(kind).size()) >= needed;
}

int64_t altarQuality() {
  constexpr int64_t firstAltar = 41702;  // for a city that has none
  int64_t row = firstAltar;
  // If there were several altars, the last one visited would decide.
  for (const auto& [plot, building] : buildingState().building)
    if (building->getDef()["type"].text() == BUILDING_TYPE_ALTAR) row = building->defId;
  return getAltarExtLevel(row).toInt();
}

int64_t altarLevelFor(int64_t quality) {
  // Also the answer when no altar row has exactly that quality.
  int64_t level = 100;
  for (const Value& row : getAltarBuildingRows())
    if (getAltarExtLevel(row["id"].toInt()).toInt() == quality) level = std::min(level, row["level"].toInt());
  return level;
}

// ---------------------------------------------------------------- awakening and exchanging

Runes awakeningParts(const runeData& rune) {
  return runesInBag([&](const runeData& other) {
    // Either the same kind of rune, or a universal one of the same quality. For a rune with 2
    // stars, a part needs 2 or more, and the rune itself is never offered.
    const bool isAlike =
        other.defId == rune.defId || (!isWearable(other) && runeQuality(other) == runeQuality(rune));
    return other.id != rune.id && other.star >= rune.star && isAlike;
  });
}

Runes exchangePartners(const runeData& rune) {
  return runesInBag([&](const runeData& other) {
    return other.id != rune.id && other.star == rune.star && isWearable(other);
  });
}

Value nextSkillLevel(const Value& skill) {
  for (const Value& row : cfgStore()[CfgType::RUNE_SKILL].items())
    if (row["typeid"] == skill["typeid"] && row["level"].toInt() == skill["level"].toInt() + 1) return row;
  return {};
}

Value awakeningNeed(const runeData& rune) {
  // Each awakening takes up a star: with 2 stars and 1 awakening the row for time 2 is looked up,
  // with 2 and 2 there is none.
  if (rune.star <= rune.awakeTimes) return {};
  // A rune without a skill pays for the first time, whatever `awakeTimes` says.
  const int64_t time = rune.runeSkillId ? rune.awakeTimes + 1 : 1;
  for (const Value& row : cfgStore()[CfgType::RUNE_AWAKEN_NEED].items())
    if (row["rank"].toInt() == runeQuality(rune) && row["time"].toInt() == time) return row;
  return {};
}

bool isRuneFreeSearchReady() {
  const auto& search = runeState().runeNormalSearch;
  // No search record means not ready.
  return search && search->freeTime.left() == 0 && search->free != search->freeNum;
}

bool hasFreeRuneSlot() {
  const auto worn = runeState().runeEquiped.find(runeState().runeEquipIndex);
  // A plan without an entry counts as empty. Otherwise its entries are counted rather than its
  // slots checked, so this relies on an empty slot having no entry.
  return (worn == runeState().runeEquiped.end() || worn->second.size() < RUNE_SLOTS) &&
         std::ranges::any_of(runeState().runeBackpack, [](const auto& entry) {
           return entry.second->getDef()["type"].toInt() != UNIVERSAL_RUNE;
         });
}
