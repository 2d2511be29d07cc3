/*
 * Shows the last trial of one hero type: who was fought, when, how many were killed, and a table
 * of the players' places. Opening the window asks the server for that type's history, and
 * showTrial draws what heroState() holds of it. The player's own place is worked out before the
 * table is filled, because the rows compare themselves with it.
 */
#include <fmt/format.h>

#include "common/blocks/descTips.h"
#include "common/blocks/ranking.h"
#include "common/notices/noticeTexts.h"
#include "common/winMgr.h"
#include "engine/ui/TableView.h"
#include "hero/forts/pages.h"
#include "model/PlayerData.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// The last trial of a kind of hero, and who did most damage in it.
class fortRankView final : public View {
 public:
  using View::View;
  void setHeroes(int64_t herotype) {
    shows(build::WORLD_FORT_HERO_HOSTORY_GENERAL(herotype));
    shows([this] { showTrial(); });
  }

 private:
  void init() override;
  void showTrial();

  // 0 means that the player is not in the list.
  int64_t ownPlace_ = 0;
  TableList<fortHeroHistoryItem> players_{
      *this,
      "table_node",
      "rank_cell",
      [this](Row& row, const fortHeroHistoryItem& player) {
        showPlace(row, player.Ranking);
        row.setText("R_cell_name", player.name);
        row.setText("R_cell_level", std::to_string(player.level));
        row.setText("R_cell_Damage_num", me::formatThousands(player.HurtPercent));
        row.setText("R_cell_exoper_num", me::formatThousands(player.Integal));
        row.widget("img_mask").setVisible(row.index % 2 == 0);
        row.widget("rank_pitch_hint").setVisible(player.Ranking == ownPlace_);
      },
      {.empty = "nobodyHasAPlace"_text}};
};

void fortRankView::init() {
  closeOn({"Button_cancel", "fixLayout"});
  explain(*this, "tipBtn", "damageDecidesPlaces"_text);
}

void fortRankView::showTrial() {
  const fortHeroHistoryData& trial = *heroState().fortheroHistoryRankList;
  // An id of 0 stands for no trial, and the hint takes the place of the upper block.
  widget("Node_up").setVisible(trial.id != 0);
  widget("not_exper_rank").setVisible(trial.id == 0);
  if (!trial.id) return;
  setText("exper_name", trial.heroName);
  setText("Rank_time", timeAgoText(double(trial.time)));
  // Kills are set against the number in the hero's row, so 3 of 10 reads "3/10".
  setText("kill_num",
          fmt::format("{}/{}", trial.kn, cfgStore().row(CfgType::HERO, trial.id)["bossnum"].toInt()));
  // Must come before setRecords, as each row marks itself by comparing its Ranking with ownPlace_.
  // If the player is listed with Ranking 4, ownPlace_ becomes 4 and the row ranked 4 is marked.
  const auto own = std::ranges::find(trial.list, user().uid, &fortHeroHistoryItem::id);
  ownPlace_ = own == trial.list.end() ? 0 : own->Ranking;
  players_.setRecords(trial.list);
}

}  // namespace

void openFortRank(int64_t herotype) {
  winMgr::openOnce<fortRankView>([herotype](fortRankView& window) { window.setHeroes(herotype); });
}
