/*
 * Offers the ways to fill an army as a menu built from one table. `init` makes a hidden item for
 * each entry; `choose` marks the current one, keeps the callback and shows the menu. A tap on an
 * item hides it again and hands the mode to that callback.
 */
#include "common/army/fillModes.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "rules/ArmyChoice.h"

namespace {

// The order here is the order in the menu. The first entry also lends its name to a mode that
// isn't listed, so put a sensible default there.
constexpr std::pair<int64_t, TextId> modes[] = {
    {FILL_COSTLY, "strongestFirst"_text},   {FILL_FAST, "fastestFirst"_text},
    {FILL_CARRY, "bestCarriersFirst"_text}, {FILL_EVEN, "someOfEach"_text},
    {FILL_INFANTRY, "infantryFirst"_text},  {FILL_CAVALRY, "cavalryFirst"_text},
    {FILL_ARCHERS, "archersFirst"_text},    {FILL_NONE, "chooseNobody"_text}};

std::string itemName(int64_t mode) { return "item_" + std::to_string(mode); }

}  // namespace

std::string fillModeName(int64_t mode) {
  const auto known = std::ranges::find(modes, mode, [](const auto& entry) { return entry.first; });
  return known == std::end(modes) ? modes[0].second : known->second;
}

std::string fillModePicture(int64_t mode) { return "expend_state_" + std::to_string(mode) + ".png"; }

void fillModeMenu::init() {
  node().setVisible(false);
  // A tap on the menu's own node closes it without calling `picked_`.
  node().onClick(own([this] { node().setVisible(false); }));
  for (const auto& [mode, name] : modes) {
    Node& item = widget("items").add(cloneOf("item"));
    item.setName(itemName(mode));
    widgetBelow<Image>(item, "icon").setPicture(fillModePicture(mode));
    widgetBelow<Text>(item, "name").setText(fillModeName(mode));
    // `onClick` looks the item up by name, so the item must have been added and renamed by now.
    onClick(item.name(), [this, mode] {
      node().setVisible(false);
      picked_(mode);
    });
  }
}

void fillModeMenu::choose(int64_t current, Callback<void(int64_t)> picked) {
  picked_ = std::move(picked);
  for (const auto& [mode, name] : modes)
    widgetBelow(widget(itemName(mode)), "select").setVisible(mode == current);
  node().setVisible(true);
}
