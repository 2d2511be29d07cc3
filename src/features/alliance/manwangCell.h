#pragma once

#include <set>

#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"

/// The barbarian invasion: its bosses, whom the officers summon, and what their fall earns.
class manwangCell final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void markSeen();
  void showStages();
  void showRewards();
  void fillStage(Row& row, const Value& stage);
  static void fillReward(Row& row, const Value& reward);
  /// Of the activity as the server tells it.
  const Value& content() const;

  std::set<int64_t> asked_;  // stages that the player would like to see summoned
  TableList<Value> stages_{*this, "Image_table_con", "Panel_demo",
                           [this](Row& row, const Value& stage) { fillStage(row, stage); }};
  TableList<Value> rewards_{*this, "Image_table", "Panel_item", fillReward, {.empty = "nothingHereYet"_text}};
  TabBar tabs_{*this,
               {"Button_content", "Button_reward"},
               [this](int) {
                 markSeen();
                 refresh();
               },
               {.pages = {"contentPanel", "rewardPanel"}}};
};
