// What the runes of a plan give: together, and for being together.
#include <fmt/format.h>

#include <set>

#include "common/blocks/TableList.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rune/windows.h"

namespace {

class runePlanAttrView final : public View {
 public:
  using View::View;
  void setPlan(int64_t plan) {
    // Captures the number of the plan and not its data, so that a fill reads the power and bonuses
    // as they are then.
    shows([this, plan] { fill(plan); });
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void fill(int64_t plan) {
    setText("fightTotal", me::formatThousands(planFight(plan)));
    TableList(*this, "tblNode", "cell", planBonuses(plan),
              [](Row& row, const PlanBonus& bonus) {
                // Rows with an odd index get a background, which makes stripes; index 0 has none.
                row.self<Image>().setPicture(row.index % 2 ? "alliance_alpha_bg.png" : "");
                row.setText("txt1", bonus.name);
                row.setText("txt2", bonus.value);
              },
              {.empty = "noRunesHere"_text});
  }
};

/// Three kinds of features; each has levels, of which the plan has reached one.
class runePlanFeatureView final : public View {
 public:
  using View::View;
  void setPlan(int64_t plan, const std::string& name);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void showFeatures(const Value& ids);
};

void runePlanFeatureView::setPlan(int64_t plan, const std::string& name) {
  // The window is filled from two sources: the features reached come from the server's reply,
  // while the title needs nothing but the local state and doesn't wait for it.
  shows(build::RUNE_CASE_FEATURE(plan), [this](const Value& c) { showFeatures(c["ids"]); });
  shows([this, plan, name] {
    constexpr Color active{0, 255, 0}, other{237, 213, 137};
    // The plan on view need not be the active one, so the title says which it is, in words and by
    // colour.
    const bool isActive = plan == runeState().runeEquipIndex;
    setText("caseTxt", fmt::format("{} ({})", name, isActive ? "active"_text : "notActive"_text));
    widget("caseTxt").setColor(isActive ? active : other);
  });
  // seeRunePlan() decides whether the server is told, so opening the window does not by itself
  // send the command.
  if (seeRunePlan(plan)) sendCommand(build::RUNE_TEXIN_REDPOINT_REMOVE(plan));
}

// Fills one list for each type from 1 to 3, named ListView1 to ListView3. The config supplies all
// the levels; `ids` merely tells which of them have been reached.
void runePlanFeatureView::showFeatures(const Value& ids) {
  constexpr Color reachedColour{0, 204, 0}, above{165, 165, 165};
  std::set<int64_t> reached;
  for (const Value& id : ids.items()) reached.insert(id.toInt());
  for (int64_t type = 1; type <= 3; ++type) {
    std::vector<Value> levels;
    int64_t at = 0;
    for (const Value& row : cfgStore()[CfgType::RUNE_FEATURE].items()) {
      if (row["type"].toInt() != type) continue;
      levels.push_back(row);
      // The last match in config order sets the level, so this counts on one reached id for each
      // type. Without a match it stays 0, and levels from 1 up are shown as not reached.
      if (reached.contains(row["id"].toInt())) at = row["level"].toInt();
    }
    // The config rows need not come in order of level, but the list should climb from the lowest.
    std::ranges::stable_sort(levels, {}, [](const Value& row) { return row["level"].toInt(); });
    TableList(*this, fmt::format("ListView{}", type), "ListItem", std::move(levels),
              [=](Row& cell, const Value& row) {
                const int64_t level = row["level"].toInt();
                cell.setText("conTxt",
                             fmt::format("{}{} {}", "levelLabel"_text, level, row["conditionDesc"].toText()));
                cell.setText("descTxt", row["glassDesc"].toText());
                // With level 2 reached, level 1 gets the default colour, level 2 green and level 3
                // grey, so a single level stands out as the one in force.
                for (const char* text : {"conTxt", "descTxt"})
                  cell.widget(text).setColor(level < at ? Color() : level == at ? reachedColour : above);
              });
  }
}

}  // namespace

void openPlanBonuses(int64_t plan) {
  winMgr::openOnce<runePlanAttrView>([&](runePlanAttrView& window) { window.setPlan(plan); });
}
void openPlanFeatures(int64_t plan, const std::string& name) {
  winMgr::openOnce<runePlanFeatureView>([&](runePlanFeatureView& window) { window.setPlan(plan, name); });
}
