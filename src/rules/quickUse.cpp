#include "rules/quickUse.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

/// The strongest first; of equally strong ones those that serve nothing else.
void sort(UsedItems& items) {
  std::ranges::sort(items, {}, [](const UsedItem& item) {
    return std::tuple(-item.effect, item.isUniversal, item.defId, item.uid);
  });
}

int64_t left(const UsedItem& item) { return item.count - item.used; }

/// As many as fit into the amount, which goes down by them.
void takeWhileFits(UsedItem& item, double& missing) {
  const int64_t fit = int64_t(std::min(std::floor(missing / item.effect), double(left(item))));
  item.used += fit;
  missing -= double(fit) * item.effect;
}

void dropUnused(UsedItems& items) {
  std::erase_if(items, [](const UsedItem& item) { return item.used <= 0; });
}

/// Fills the amount exactly with items of the stock: of one kind if that is possible, else from the strongest
/// on. False, and nothing taken, if they can't.
bool fillExactly(UsedItems& stock, double amount) {
  for (UsedItem& item : stock)
    if (const double times = amount / item.effect;
        times == std::floor(times) && times <= double(left(item))) {
      item.used += int64_t(times);
      return true;
    }
  UsedItems with = stock;
  for (UsedItem& item : with) takeWhileFits(item, amount);
  if (amount > 0) return false;
  stock = std::move(with);
  return true;
}

}  // namespace

double effectOf(const UsedItems& chosen) {
  double sum = 0;
  for (const UsedItem& item : chosen) sum += double(item.used) * item.effect;
  return sum;
}

UsedItems chooseItems(UsedItems items, double missing, double margin) {
  std::erase_if(items, [](const UsedItem& item) { return item.effect <= 0 || item.count <= 0; });
  sort(items);
  double rest = missing;
  const auto covers = [&](UsedItem& item) {
    const bool fits = item.effect <= rest;
    if (fits) takeWhileFits(item, rest);
    if (fits && rest == 0) return true;
    const bool wastesLittle = left(item) > 0 && item.effect - rest < margin;
    item.used += wastesLittle;
    return wastesLittle;
  };
  if (std::ranges::none_of(items, covers)) {  // what is left of the need is less than any item gives
    const auto weakest =
        std::find_if(items.rbegin(), items.rend(), [](auto& item) { return left(item) > 0; });
    if (weakest != items.rend()) ++weakest->used;
  }
  double waste = effectOf(items) - missing;
  if (waste > margin)
    for (UsedItem& item : items) {
      const int64_t spare = std::min(item.used, int64_t(std::ceil(waste / item.effect)) - 1);
      item.used -= spare;
      waste -= double(spare) * item.effect;
    }
  dropUnused(items);
  return items;
}

UsedItems spareUniversalItems(UsedItems chosen, const UsedItems& owned) {
  UsedItems stock;  // all that can take the place of a universal one, with what is used of it already
  for (const UsedItem& item : owned)
    if (!item.isUniversal && item.effect > 0) stock.push_back(item);
  for (UsedItem& item : stock) {
    const auto known = std::ranges::find(chosen, item.uid, &UsedItem::uid);
    item.used = known == chosen.end() ? 0 : known->used;
  }
  sort(stock);
  UsedItems spared;
  for (UsedItem& item : chosen) {
    if (!item.isUniversal) continue;
    while (item.used > 0 && fillExactly(stock, item.effect)) --item.used;
    spared.push_back(item);
  }
  spared.insert(spared.end(), stock.begin(), stock.end());
  dropUnused(spared);
  sort(spared);
  return spared;
}
