/*
 * Reads a price in the order of `resources`, which gemsAtOnce() relies on.
 */
#include "tables/goods.h"

Stock stockOf(const Value& c) {
  Stock stock;
  for (size_t i = 0; i < stock.size(); i++) stock[i] = c[resources[i].name].toNumber();
  return stock;
}
