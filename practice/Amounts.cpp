/*
 * Turns prices and rewards from table columns, table text and message lists into Amounts, and
 * scales, adds up or sends them.
 */
#include "practice/Amounts.h"

#include <algorithm>

#include "practice/tables.h"
#include "tables/goods.h"

// Resources that cost nothing get no entry, so a free row gives an empty list.
Amounts costOf(const Value& row, int64_t count) {
  Amounts cost;
  for (const Resource& resource : resources)
    if (const int64_t amount = row[resource.name].toInt() * count) cost.emplace_back(resource.id, amount);
  return cost;
}

Amounts times(Amounts goods, int64_t count) {
  for (auto& [id, amount] : goods) amount *= count;
  return goods;
}

void addTo(Amounts& all, const Amounts& more) {
  for (const auto& [id, amount] : more) {
    // {{104, 2}} with {{104, 3}, {9001, 5}} added becomes {{104, 5}, {9001, 5}}.
    const auto known = std::ranges::find(all, id, &Amounts::value_type::first);
    known == all.end() ? void(all.emplace_back(id, amount)) : void(known->second += amount);
  }
}

Amounts amountsFrom(const Value& list) {
  Amounts amounts;
  for (const Value& pair : list.items()) amounts.emplace_back(pair[0].toInt(), pair[1].toInt());
  return amounts;
}

Value listOf(const Amounts& goods) {
  Value list = Value::list();
  for (const auto& [id, count] : goods) list.push(Value::list({id, count}));
  return list;
}

Amounts contentsOf(const Value& text, int64_t times) {
  Amounts contents;
  const auto numbers = numbersOf(text);
  // Starts at the second number, so no numbers give nothing and an odd last one is dropped. With
  // `times` 3, "9001:500,104:2" gives {9001, 1500} and {104, 6}.
  for (size_t i = 1; i < numbers.size(); i += 2) contents.emplace_back(numbers[i - 1], numbers[i] * times);
  return contents;
}
