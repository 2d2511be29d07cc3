/*
 * Finds wounded soldiers and running treatments by pool, and works out how many can be healed and
 * at what price. Healing costs a soldier's training price divided by a configured divisor, which
 * both the preselection and the price take from divisorOf, so that they agree.
 */
#include "rules/treatment.h"

#include <algorithm>
#include <cmath>

#include "model/PlayerData.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "tables/gameConstants.h"

const ById<woundedSoldierData>& woundedOf(int pool) {
  const SoldierState& u = soldierState();
  // Any pool other than the two named falls through to the third set, here and in treatmentOf.
  return pool == TREAT_POOL_SERVER      ? u.desableSoldiers
         : pool == TREAT_POOL_NETSERVER ? u.desableSoldiers_c
                                        : u.desableSoldiers_f;
}

std::shared_ptr<const treatJobData> treatmentOf(int pool, int64_t plot) {
  const SoldierState& u = soldierState();
  return (pool == TREAT_POOL_SERVER      ? u.revertingSoldiers
          : pool == TREAT_POOL_NETSERVER ? u.revertingSoldiers_c
                                         : u.revertingSoldiers_f)[plot];
}

std::optional<int> poolToTreat() {
  const SoldierState& u = soldierState();
  // Running treatments come before waiting wounded. Both halves list the pools in the same order,
  // so the index modulo 3 is the pool: if only `desableSoldiers_c` is filled, index 4 gives 1. The
  // pool constants must keep that order.
  const bool filled[] = {!u.revertingSoldiers.empty(),   !u.revertingSoldiers_c.empty(),
                         !u.revertingSoldiers_f.empty(), !u.desableSoldiers.empty(),
                         !u.desableSoldiers_c.empty(),   !u.desableSoldiers_f.empty()};
  const bool* first = std::ranges::find(filled, true);
  return first == std::end(filled) ? std::nullopt : std::optional(int(first - filled) % 3);
}

/// Healing takes that part of a soldier's price.
static double divisorOf(int pool) {
  const std::string parts = cfgStore().constant(PARTS_FOR_HEALING).toText();
  const auto divisors = me::splitStr(parts, ',');
  // The second divisor is for TREAT_POOL_NETSERVER, the first for the others. A missing or
  // non-positive one becomes 1, the full price.
  const size_t at = pool == TREAT_POOL_NETSERVER;
  const double divisor = at < divisors.size() ? Value(divisors[at]).toNumber() : 0;
  return divisor > 0 ? divisor : 1;
}

void preselectByResources(ArmyChoice& wounded, int pool) {
  const double divisor = divisorOf(pool);
  Stock budget = ownedStock();
  // The stock is multiplied instead of dividing each price: with divisor 4, 100 food count as 400
  // and heal 40 soldiers priced at 10.
  for (double& amount : budget) amount *= divisor;
  // The rows stay sorted from the highest `defId` down, but the loop runs from the end, so the
  // lowest kinds are served first.
  std::ranges::sort(wounded.rows, std::greater(), &ArmyChoice::Row::defId);
  for (size_t i = wounded.rows.size(); i-- > 0;) {
    ArmyChoice::Row& row = wounded.rows[i];
    const Stock one = stockOf(row.getDef());
    double count = double(row.num);
    for (size_t k = 0; k < one.size(); k++)
      if (one[k] > 0) count = std::min(count, std::floor(budget[k] / one[k]));
    row.chosen = std::max<int64_t>(int64_t(count), 0);
    // Each row spends from the same budget, so later ones get what is left.
    for (size_t k = 0; k < one.size(); k++) budget[k] -= one[k] * double(row.chosen);
  }
}

PriceRequest treatPrice(const ArmyChoice& wounded, int pool) {
  const Value& properties = user().propertyValue;
  PriceRequest training;
  for (const ArmyChoice::Row& row : wounded.rows) {
    const Stock one = stockOf(row.getDef());
    // Sums the undivided training price; the divisor is applied once, in priceToHeal.
    for (size_t i = 0; i < one.size(); i++) training.stock[i] += double(row.chosen) * one[i];
  }
  // The discount holds for the pool of the home server alone.
  const double cheaper = pool == TREAT_POOL_SERVER ? properties["ZiLiaoDiscount"].toNumber() : 0;
  return priceToHeal(training, double(wounded.total()), divisorOf(pool), cheaper,
                     properties["TreatTime"].toNumber());
}
