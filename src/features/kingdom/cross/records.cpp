// The fights of the contests between servers, and the players who scored most.
#include <fmt/format.h>

#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "kingdom/cross/cross.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/cross.h"
#include "model/records/ranks.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// Shows fights on two tabs that differ only in their request. Both read their rows from
// user().CrossSeverRank and not from the answer handed to the callback.
class kingdom_Cross_rank final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    choose(0);
  }
  void choose(int tab) {
    tabs_.select(tab);
    shows(tab == 0 ? build::CROSS_SEVER_FIGHT_RECORD() : build::CROSS_RANK(), [this, tab](const Value&) {
      // An answer that comes after the player has changed tabs is not drawn under the wrong one.
      if (tabs_.selected() == tab) fights_.setRecords(user().CrossSeverRank, 0);
    });
  }

  using Fight = std::shared_ptr<const crossFightData>;
  static void fill(Row& row, const Fight& fight);
  TabBar tabs_{*this, {"Button_cur", "Button_pre"}, [this](int tab) { choose(tab); }};
  TableList<Fight> fights_{*this, "Panel_Table", "In_bg", fill, {.empty = "nobodyHasFoughtYet"_text}};
};

/// "1:Kingsbridge:4200,7:Oakham:3100:Falk": up to four servers with their scores, and whom they serve.
void kingdom_Cross_rank::fill(Row& row, const Fight& fight) {
  row.setText("cell_title_now", fight->name);
  const std::string data = fight->data.toText();
  const auto servers = me::splitStr(data, ',');
  // Goes through all four slots and not just the servers given, so that the unused ones are
  // hidden. A fifth server would be left out.
  for (size_t i = 0; i < 4; i++) {
    Node& slot = row.widget(fmt::format("Image_Cell{}", i + 1));
    slot.setVisible(i < servers.size());
    if (i >= servers.size()) continue;
    auto fields = me::splitStr(servers[i], ':');
    // Has to be taken before the resize, after which there are always four fields.
    const bool serves = fields.size() > 3;
    // Fills a short record up with empty fields, so the reads below stay within bounds.
    fields.resize(4);
    // The slots use the same widget names, so each is looked up below its own slot and not in the
    // whole row.
    const auto show = [&](const char* name, const std::string& text) {
      row.widgetBelow<Text>(slot, name).setText(text);
    };
    show("id", std::string(fields[0]));
    // In the example above, "7:Oakham:3100:Falk" names Oakham and Falk, whom it serves, while
    // "1:Kingsbridge:4200" has three fields and shows Kingsbridge alone.
    show("server", serves ? formatText("whoServes"_text, fields[1], fields[3]) : std::string(fields[1]));
    show("score", std::string(fields[2]));
  }
}

// Asks for the ranking and shows it in separate steps: the request has no callback of its own, and
// the rows come from user().CrossScoreRank.
class kingdom_Cross_Score_rank final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    // The same request serves other rankings too, so the answer is matched by its typeId.
    shows(build::WORLD_RANK_LIST(RankType::CROSS_SCORE_RANK), {},
          {.fits = where("typeId", RankType::CROSS_SCORE_RANK)});
    shows([this] { players_.setRecords(user().CrossScoreRank); });
  }

  using Player = std::shared_ptr<const rankItemData>;
  TableList<Player> players_{*this,
                             "Panel_Table",
                             "rank_cell",
                             [](Row& row, const Player& player) {
                               // The place is simply the position in the list, counted from 1.
                               // Nothing is sorted here, so the order has to be right in
                               // user().CrossScoreRank.
                               showPlace(row, row.index + 1);
                               row.setText("R_cell_name", player->rname);
                               row.setText(
                                   "R_cell_Sever_name",
                                   formatText("serverAndName"_text, player->Severid, player->SeverName));
                               row.setText("R_cell_level", "levelLabel"_text + std::to_string(player->level));
                               row.setText("R_cell_Score", me::formatThousands(player->score));
                             },
                             {.empty = "nobodyHasAPlace"_text}};
};

}  // namespace

void openFightRecords() { winMgr::openOnce<kingdom_Cross_rank>(); }
void openCrossScores() { winMgr::openOnce<kingdom_Cross_Score_rank>(); }
