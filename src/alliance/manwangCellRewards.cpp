/*
 * Lists the prizes of an invasion for a chosen difficulty on two tabs. The ranking tab asks the
 * server and is filled when CROSS_SEVER_REWARD arrives; the kill tab reads its prizes from the
 * configuration at once. Both put their rows into prizes_, and a change of tab or difficulty goes
 * through refresh.
 */
#include <fmt/format.h>

#include "alliance/windows.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "engine/ui/Button.h"
#include "model/CfgStore.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What each boss of the invasion earns: for places in the ranking, or for his fall.
class manwangCellRewards final : public View {
 public:
  using View::View;

 private:
  static constexpr int64_t ofInvasion = 25;
  // In the order of the buttons given to tabs_, whose selected index is compared with these.
  enum Tab { ranking, kill };
  struct Prize {
    std::string title;
    Value items;
  };
  void init() override;
  void choose(int64_t difficulty);
  void refresh();
  void showRanking(const Value& c);

  int64_t difficulty_ = 1;
  TableList<Prize> prizes_{*this, "Panel_table", "Panel_cell", [](Row& row, const Prize& prize) {
                             row.setText("Text_rank", prize.title);
                             RewardRow(row, "Panel_items", {.scale = 0.62}).show(prize.items);
                           }};
  TabBar tabs_{*this, {"Button_stage", "Button_total"}, [this](int) { refresh(); }};
};

void manwangCellRewards::init() {
  closeOn({"close"});
  onEvent(closeAlliance, [this](const Value&) { close(); });
  Node& menu = widget("panel_nandu");
  onClick("btn_select_nandu", [&menu] { menu.setVisible(true); });
  onClick("panel_nandu", [&menu] { menu.setVisible(false); });
  for (const Value& stage : cfgStore()[CfgType::BARBARIAN_INVASION].items()) {
    const int64_t id = stage["id"].toInt();
    // The layout may have no button for a stage of the configuration; such a stage is passed over.
    if (auto* button = optional<Button>(fmt::format("node_{}", id))) {
      button->setTitle(stage["name"].toText());
      onClick(button->name(), [this, id] { choose(id); });
    }
  }
  onMessage(MsgType::CROSS_SEVER_REWARD, [this](const Value& c) {
    // An answer that arrives after the player has moved to the kill tab is dropped, or it would
    // replace the prizes shown there.
    if (c["type"].toInt() == ofInvasion && tabs_.selected() == ranking) showRanking(c);
  });
  // The tab must be chosen first, since choose ends in refresh, which asks for the selected tab.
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
    // Emptied at once, so that the prizes of the former difficulty do not stand there until the
    // answer comes.
    prizes_.setRecords({});
    return sendCommand(build::CROSS_SEVER_REWARD(ofInvasion, difficulty_));
  }
  const Value& stage = cfgStore().row(CfgType::BARBARIAN_INVASION, difficulty_);
  prizes_.setRecords({{formatText("tid37011"), parsePairs(stage["killReward"].toText())}});
}

void manwangCellRewards::showRanking(const Value& c) {
  std::vector<Prize> prizes;
  for (const Value& range : c["award"].items()) {
    // A range from 1 to 1 is titled with one number, a range from 4 to 10 with both.
    const bool onePlace = range["bg"] == range["ed"];
    prizes.push_back(
        {onePlace ? formatText("tid91385", range["bg"]) : formatText("tid91386", range["bg"], range["ed"]),
         range["rw"]});
  }
  prizes_.setRecords(std::move(prizes));
}

}  // namespace

void openInvasionRewards() { winMgr::openOnce<manwangCellRewards>(); }
