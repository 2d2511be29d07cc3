// Relic books and finds: what the player has of them, and what they cost.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "model/records/items.h"
#include "tables/goods.h"

using Book = std::shared_ptr<const itemData>;

/// In the bag and worn.
int64_t countBooks(int64_t defId);
/// The one in the bag comes first; null if there is none.
Book ownedBook(int64_t defId);
Book wornBook(int64_t useType);
/// 0 for none.
int64_t qualityOf(const Book& book);

/// What it does at a level, from 0; nothing beyond the last.
std::optional<std::string> bookText(int64_t defId, int64_t level);
/// The price of that level by its BOOK row, as pairs of item and count.
Value raisingPrice(const Value& row, int64_t level);
bool canPay(const Value& price);

/// Whether the lord carries such a tool, or a better one of its kind.
bool isToolQualityMet(int64_t tool);
