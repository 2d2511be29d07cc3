/*
 * Turns the costs in a configuration row into records and fills a table with them. neededResources
 * compares each cost with what the player owns at that moment, so the records are a snapshot: once
 * the stock changes they have to be built and shown again. The table draws a record as met or
 * lacking and offers its button only while it is lacking.
 */
#include "common/blocks/requirements.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/text.h"

std::vector<Requirement> neededResources(const Value& row, Callback<void(std::string_view)> getMore) {
  struct Resource {
    std::string_view kind, icon;
    // A member pointer, so that one loop can read all four stocks.
    int64_t ResourceState::*owned;
  };
  static constexpr Resource resources[] = {{"food", ICON_FOOD, &PlayerData::food},
                                           {"wood", ICON_WOOD, &PlayerData::wood},
                                           {"stone", ICON_STONE, &PlayerData::stone},
                                           {"gold", ICON_GOLD, &PlayerData::gold}};
  std::vector<Requirement> needs;
  // A cost of zero or less gives no record: food 1200, wood 0 and gold 50 give two, food first.
  for (const auto& [kind, icon, owned] : resources)
    if (const int64_t cost = row[kind].toInt(); cost > 0)
      needs.push_back({.icon = std::string(icon),
                       .text = me::formatThousands(double(cost)),
                       .isMet = user().*owned >= cost,
                       .button = "tid08269",
                       .go = [kind, getMore] { getMore(kind); }});
  return needs;
}

RequirementList::RequirementList(View& window, std::string_view table)
    : rows_(window, table, "requirement", [](Row& row, const Requirement& need) {
        row.widget("infoBg").setVisible(row.index % 2 == 0);
        row.widget<Image>("icon").setPicture(need.icon);
        row.setText("desc", need.text);
        constexpr Color lacking{255, 104, 92};
        row.widget("desc").setColor(need.isMet ? COLOR_BEIGE : lacking);
        row.widget<Image>("complete")
            .setPicture(need.isMet ? "shengji_tubiao_manzhu.png" : "shengji_tubiao_buzu.png");
        auto& button = row.widget<Button>("optBtn");
        button.setVisible(!need.isMet);
        button.setTitle(engine().texts.get(std::string(need.button)));
        // The button keeps a copy of `go`, so a click does not depend on how long `need` lives.
        button.onClick([go = need.go] { go(); });
      }) {}

bool RequirementList::show(std::vector<Requirement> requirements) {
  // Has to be worked out before the records are moved away. An empty list counts as met.
  const bool all = std::ranges::all_of(requirements, &Requirement::isMet);
  rows_.setRecords(std::move(requirements));
  return all;
}
