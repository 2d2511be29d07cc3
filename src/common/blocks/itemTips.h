// What an item is, when it is tapped.
#pragma once

#include <cstdint>
#include <optional>

/// Tells about an item: its description, what a chest holds, or the soldiers of a card.
void showItemTip(int64_t itemId, std::optional<int64_t> count = {});

/// The same with a button that chooses it for the backpack, which hears News::itemChosen.
void showUseItemChooser(int64_t itemId, std::optional<int64_t> count = {});
