/*
 * Shows what each stage of the invasion earns, on one tab for places in the ranking and on the
 * other for the boss's fall. The chosen difficulty and the selected tab together decide the
 * content, and a change of either leads to refresh. Ranking prizes are requested from the server,
 * while those for the fall come straight from the configuration.
 */
#include <fmt/format.h>

#include "alliance/windows.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What each boss of the invasion earns: for places in the ranking, or for his fall.
class manwangCellRewards final : public View {
 public:
  using View::View;

 private:
  static constexpr int64_t ofInvasion = 25;
  enum Tab { ranking, kill };
  void init() override;
  void choose(int64_t difficulty);
  void refresh();

  // The id of a BARBARIAN_INVASION row, not a position in the menu; the title and the kill reward
  // are looked up with it.
  int64_t difficulty_ = 1;
  PrizeList prizes_{*this, "Panel_table", "Panel_cell"};
  TabBar tabs_{*this, {"Button_stage", "Button_total"}, [this](int) { refresh(); }};
};

void manwangCellRewards::init() {
  closeOn({"close"});
  onEvent(News::closeAlliance, [this] { close(); });
  Node& menu = widget("panel_nandu");
  onClick("btn_select_nandu", [&menu] { menu.setVisible(true); });
  // The open menu is itself a button, so a tap on its panel closes it without a choice.
  onClick("panel_nandu", [&menu] { menu.setVisible(false); });
  for (const Value& stage : cfgStore()[CfgType::BARBARIAN_INVASION].items()) {
    const int64_t id = stage["id"].toInt();
    // A stage for which the layout has no button is skipped.
    if (auto* button = optional<Button>(fmt::format("node_{}", id))) {
      button->setTitle(stage["name"].toText());
      onClick(button->name(), [this, id] { choose(id); });
    }
  }
  tabs_.select(ranking);
  choose(difficulty_);
}

void manwangCellRewards::choose(int64_t difficulty) {
  difficulty_ = difficulty;
  widget("panel_nandu").setVisible(false);
  widget<Button>("btn_select_nandu")
      .setTitle(cfgStore().row(CfgType::BARBARIAN_INVASION, difficulty)["name"].toText());
  refresh();
}

void manwangCellRewards::refresh() {
  if (tabs_.selected() == ranking) {
    // Emptied at once, so that the prizes of the previous choice don't stand there while the
    // answer is on its way.
    prizes_.setRecords({});
    // The player may have changed tabs before the answer comes; without this test it would replace
    // the prizes for the boss's fall.
    const auto take = [this](const Value& c) {
      if (tabs_.selected() == ranking) prizes_.setRecords(rankPrizes(c["award"]));
    };
    return shows(build::CROSS_SEVER_REWARD(ofInvasion, difficulty_), take,
                 {.fits = where("type", ofInvasion)});
  }
  const Value& stage = cfgStore().row(CfgType::BARBARIAN_INVASION, difficulty_);
  prizes_.setRecords({{"forFallOfBoss"_text, parsePairs(stage["killReward"].toText())}});
}

}  // namespace

void openInvasionRewards() { winMgr::openOnce<manwangCellRewards>(); }
