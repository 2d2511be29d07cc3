/*
 * Lists the kinds of rune of one type and draws each as a cell. An altarLevel other than 0 marks a
 * kind as locked, and both its place in the order and its look follow from that.
 */
#include "rune/ComposeItem.h"

#include <tuple>

#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "rules/runeBonuses.h"
#include "rune/cells.h"

std::vector<ComposeItem> composeItemsOf(int64_t type) {
  const int64_t best = altarQuality();
  std::vector<ComposeItem> items;
  for (const Value& row : cfgStore()[CfgType::RUNE_DATA].items()) {
    if (row["type"].toInt() != type) continue;
    const int64_t quality = row["level"].toInt();
    // Universal runes count as open whatever their quality.
    items.push_back({row, type == UNIVERSAL_RUNE || quality <= best ? 0 : altarLevelFor(quality)});
  }
  std::ranges::stable_sort(items, {}, [](const ComposeItem& item) {
    const int64_t quality = item.row["level"].toInt();
    // False sorts before true, so open kinds lead, with the quality negated to put the best first,
    // while locked ones rise. With an altar quality of 3, kinds of 1 to 5 come out as 3, 2, 1, 4,
    // 5; the id settles ties.
    return std::tuple(item.altarLevel != 0, item.altarLevel ? quality : -quality, item.row["id"].toInt());
  });
  return items;
}

void fillComposeItem(Row& cell, const ComposeItem& item) {
  const bool isLocked = item.altarLevel != 0;
  showRuneKind(cell, "runeNode", item.row["id"], 0, isLocked);
  cell.widget("nameBox").setVisible(false);  // the name stands beside the card
  cell.setText("nameTxt", item.row["name"].toText());
  std::string bonuses;
  for (const auto& [key, value] : baseBonuses(item.row["basePro"]))
    bonuses += (bonuses.empty() ? "" : "\n") + cfgStore().row(CfgType::LORD_INFO, key)["name"].toText() +
               " " + bonusValue(value);
  cell.setText("baseAttrTxt", bonuses.empty() ? "noBonuses"_text : bonuses);
  for (const char* text : {"nameTxt", "baseAttrTxt"})
    cell.widget(text).setColor(isLocked ? COLOR_GREY : COLOR_BEIGE);
  cell.setText("noActiveTxt", isLocked ? formatText("altarLevel"_text, item.altarLevel) : "");
  cell.widget("hecengFlag").setVisible(!isLocked && canCompose(item.row));
}
