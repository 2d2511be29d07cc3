/*
 * Draws what the rune windows share: cells, cards, slots, skill badges and costs. Widgets are
 * found by name in the caller's layout. RuneSlots and RunePlace look up their cards and bind their
 * taps once, in the constructor, and can then be shown again with other runes; an empty rune means
 * a free place. showRuneCosts also returns the text of what is lacking, so that a caller can tell
 * the player.
 */
#include "rune/cells.h"

#include <fmt/format.h>

#include "common/blocks/CostRow.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "tables/goods.h"

void fillRuneCell(Row& row, const Rune& rune) {
  // The free places of RuneBrowser's grid come here too, with a layout of their own, so "Panel" is
  // not looked up for them.
  if (!rune) return;
  auto& card = viewOn<runeIconCell>(row.widget("Panel"));
  card.setData(rune);
  if (row.selected) card.selectCell();
}

void showRuneKind(View& window, std::string_view card, const Value& defId, int64_t stars, bool grey) {
  // The card takes a rune, so runeOfKind supplies one for a kind that the player need not own.
  viewOn<runeIconCell>(window.widget(card)).setData(runeOfKind(defId, stars));
  window.widget(card).setGrey(grey);
}

// ---------------------------------------------------------------- places for runes

RuneSlots::RuneSlots(View& page, Callback<void(int)> tapped) : page_(page) {
  // The layout and the callback count slots from 1, cards_ from 0: "equip_1" is cards_[0].
  for (int slot = 1; slot <= RUNE_SLOTS; ++slot) {
    cards_[size_t(slot - 1)] = &viewOn<runeIconCell>(page.widget(fmt::format("equip_{}", slot)));
    page.onClick(fmt::format("clickArea{}", slot), [slot, tapped] { tapped(slot); });
    me::highlightNode(page.widgetBelow(page.widget(fmt::format("equip_empty_{}", slot)), "jia"));
  }
}

void RuneSlots::show(int64_t plan) {
  for (int slot = 1; slot <= RUNE_SLOTS; ++slot) {
    const Rune rune = wornRune(plan, slot);
    runeIconCell& card = *cards_[size_t(slot - 1)];
    // Card and empty place exclude each other. A hidden card keeps its old data, which is replaced
    // before it shows again.
    card.node().setVisible(rune != nullptr);
    page_.widget(fmt::format("equip_empty_{}", slot)).setVisible(!rune);
    if (rune) card.setData(rune);
  }
}

RunePlace::RunePlace(View& place, Widgets names, Callback<void()> pick, Callback<void()> clear)
    : place_(place), names_(names), card_(viewOn<runeIconCell>(place.widget(names.card))) {
  place.onClick(names.tap, [pick] { pick(); });
  place.onClick("Image_cancel", [clear] { clear(); });
}

void RunePlace::show(const Rune& rune, bool invites) {
  card_.node().setVisible(rune != nullptr);
  place_.widget(names_.empty).setVisible(!rune);
  place_.widget("Image_cancel").setVisible(rune != nullptr);
  if (rune) card_.setData(rune);
  Node& plus = place_.widgetBelow(place_.widget(names_.empty), "jia");
  // The plus is highlighted in a free place that invites. Otherwise a highlight from an earlier
  // call has to be taken off, by ending its actions and resetting the colour.
  if (!rune && invites) return me::highlightNode(plus);
  plus.stopActions();
  plus.setColor({});
}

void showRuneSkill(View& window, std::string_view badge, const Value& skill) {
  Node& shown = window.widget(badge);
  const auto part = [&](std::string_view name) -> Image& { return window.widgetBelow<Image>(shown, name); };
  for (const char* name : {"skillIco", "skillLv"}) part(name).setVisible(bool(skill));
  part("lock").setVisible(!skill);
  shown.setGrey(!skill);
  // Without a skill there are no fields to build the picture names from; the badge stays grey
  // under its lock.
  if (!skill) return;
  part("frame").setPicture(fmt::format("runeAwakenbox{}.png", skill["rank"].toText()));
  part("skillIco").setPicture(fmt::format("juexing_{}.png", skill["icon"].toText()));
  part("skillLv").setPicture(fmt::format("runeAwaken{}.png", skill["level"].toText()));
}

// ---------------------------------------------------------------- costs

namespace {

/// What the player lacks, in the order of the resources.
constexpr TextId lackingTexts[] = {"notEnoughFood"_text, "notEnoughWood"_text, "notEnoughStone"_text,
                                   "notEnoughGold"_text};

/// Two rows for any resources, and one for a material.
constexpr CostRow::Widgets rows[] = {{.icon = "text_gold_icon",
                                      .owned = "text_gold_num_1",
                                      .need = "text_gold_num_2",
                                      .mark = "gold_icon_enough",
                                      .more = "btn_get_more_gold"},
                                     {.icon = "text_wood_icon",
                                      .owned = "text_wood_num_1",
                                      .need = "text_wood_num_2",
                                      .mark = "wood_icon_enough",
                                      .more = "btn_get_more_wood"}};
constexpr CostRow::Widgets materialRow = {.icon = "text_stone_icon",
                                          .owned = "text_stone_num_1",
                                          .need = "text_stone_num_2",
                                          .mark = "stone_icon_enough",
                                          .more = "btn_get_more_stone"};

}  // namespace

// Resources take the two rows in the order of the cost, and a material has its own. An empty
// result means that no row filled here fell short.
std::string showRuneCosts(View& window, const Value& cost) {
  std::string lacking, lackingMaterial;
  size_t used = 0;
  bool takesMaterial = false;
  for (const Need& need : needsOf(cost)) {
    const Resource* resource = findResource(need.id);
    if (!resource) {
      takesMaterial = true;
      const MaterialInfo material = getMaterialInfo(need.id);
      // show fills the row and also answers whether there is enough, so it is called even where
      // just the look matters.
      if (!CostRow(window, materialRow).show(need.id, material.nums, need.count, [id = need.id] {
            openWaysToGet(id);
          }))
        lackingMaterial = tooLittleOf(need.id);
    } else if (used < std::size(rows)) {
      // Captured by value, as the button may be tapped long after this loop has ended.
      const auto more = [kind = resource->name, count = need.count] {
        openResources(kind, Value::table({{std::string(kind), count}}));
      };
      // show stands before lacking.empty() because the second row has to be filled even if the
      // first already fell short; the first lack is the one told. The pointer difference is the
      // index in resources, so the third entry gives 2 and picks "notEnoughStone".
      if (!CostRow(window, rows[used++]).show(need.id, getItemCount(need.id), need.count, more) &&
          lacking.empty())
        lacking = lackingTexts[resource - resources.data()];
    }
  }
  window.widget("material").setVisible(takesMaterial);
  // A lacking resource is told before a lacking material, whichever came first in the cost.
  return lacking.empty() ? lackingMaterial : lacking;
}
