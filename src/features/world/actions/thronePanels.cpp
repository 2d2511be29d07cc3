/*
 * Two popup views of the world map: the state of the throne, and a table of players by
 * cross-server score. Each names its request and a redraw in init(), and the redraw reads only
 * shared state, kingdomState() or user(), so it can run again whenever that state changes. The
 * throne view shows either the king or the contest and sets its own height to fit. The factories
 * at the end are the only way in from outside.
 */
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/cross.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/alliance.h"
#include "tables/rankings.h"
#include "world/actions/tilePanels.h"

namespace {

constexpr Color ours{0x4f, 0xdb, 0xcc}, others{0xc5, 0xa2, 0x7a};

class throneInfo final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void showKing(const throneData& throne);
  void showContest(const throneData& throne);
  void showRow(size_t row, int64_t place, const std::string& who, int64_t score, int64_t most, bool isOurs);

  // Taken while the view is built, before init() can resize anything. showKing() and showContest()
  // both change the node's height, so the layout's own size could not be read back later.
  const Size full_ = node().size();
};

void throneInfo::init() {
  shows(build::WORLD_THRONE_MORALE(), {}, {.later = true});
  shows([this] { refresh(); });
}

// Without a throne record the contest panel is the visible one, but its texts stay as they were;
// both show methods need a record to read.
void throneInfo::refresh() {
  const auto& throne = kingdomState().throne_create;
  const bool hasKing = throne && throne->Thronr_type == THRONE_HAS_KING;
  widget("Panel_king").setVisible(hasKing);
  widget("Panel_occupy").setVisible(!hasKing);
  if (!throne) return;
  hasKing ? showKing(*throne) : showContest(*throne);
}

void throneInfo::showKing(const throneData& throne) {
  setText("throne_king_name",
          throne.kingName.empty() ? "noKing"_text : withAlliance(throne.fsn, throne.kingName));
  setText("throne_king_declaration", throne.xy);
  widget("throne_king_declaration_no").setVisible(throne.xy.empty());
  // Without a declaration the panel shrinks to 250; with one it returns to the full height, which
  // a former call may have reduced.
  node().setSize({full_.width, throne.xy.empty() ? 250 : full_.height});
  countDown(widget<Text>("Throne_dount_down"), throne.tm);
}

void throneInfo::showContest(const throneData& throne) {
  const bool isHeld = throne.Thronr_type == THRONE_HELD;
  widget<Image>("throne_Occupy_Text_Icon")
      .setPicture(isHeld ? "wangzuo_zhanling.png" : "wangzuo_zhengduo.png");
  setText("throne_state", formatText(isHeld ? "throneIsHeldBy"_text : "throneIsFoughtFor"_text));
  setText("throne_Occupy_name",
          throne.FamilyName.empty() ? "nobodyYet"_text : withAlliance(throne.fsn, throne.FamilyName));
  constexpr size_t rows = 4;
  size_t row = 0;
  if (const auto& morale = kingdomState().throne_morleRank) {
    // Whoever is not among the first has the last row.
    const bool isListed = std::ranges::any_of(morale->list, [](const auto&item) { return item.myf == 0; }),
               isBelow = !isListed && morale->myScore > 0;
    for (const throneMoraleItem& item : morale->list) {
      // The bool counts as 0 or 1. With six alliances listed and the player's own not among them,
      // the loop stops at 4 - 1 = 3 and leaves the fourth row free; otherwise all four rows can be
      // filled from the list.
      if (row == rows - isBelow) break;
      const bool isOurs = item.myf == 0;
      showRow(row, int64_t(row) + 1,
              isOurs ? formatText("yourAllianceIs"_text, item.PeopleHeart)
                     : fmt::format("{}  {}", withAlliance(item.fsn, item.FamilyName), item.PeopleHeart),
              item.PeopleHeart, morale->PeopleHeartM, isOurs);
      row++;
    }
    // It follows directly on the last listed row, so with two listed it stands third, but it shows
    // the real place from myRank. An own score of 0 gives no row.
    if (isBelow)
      showRow(row++, morale->myRank, formatText("yourAllianceIs"_text, morale->myScore), morale->myScore,
              morale->PeopleHeartM, true);
  }
  // As high as what there is to tell.
  widget("hearts").setVisible(row > 0);
  // Two rows give 106 + 108 = 214, four give 322, and none gives 76.
  node().setSize({full_.width, row > 0 ? 106 + 54.0 * double(row) : 76});
  // Rows past the last are hidden each time, as an earlier refresh may have filled more of them.
  for (size_t i = 0; i < rows; i++) widget(fmt::format("rank_{}", i + 1)).setVisible(i < row);
}

// The row counts from 0 and the widgets from 1. The place is passed separately because the
// player's own alliance may stand in row 4 with a place far below fourth.
void throneInfo::showRow(size_t row, int64_t place, const std::string& who, int64_t score, int64_t most,
                         bool isOurs) {
  const size_t number = row + 1;
  widgetBelow<Text>(widget(fmt::format("Image_rank_icon_{}", number)), "rank").setText(std::to_string(place));
  auto& text = widget<Text>(fmt::format("Text_attck_{}", number));
  text.setText(who);
  text.setColor(isOurs ? ours : others);
  widget<Bar>(fmt::format("LoadingBar_attck_{}", number)).setFraction(double(score), double(most));
}

class crossScores final : public View {
 public:
  using View::View;

 private:
  void init() override {
    shows(build::CROSS_SEVER_SCORE_RANK(int64_t(RankType::NETBATTLE_PERSON)), {}, {.later = true});
    shows([this] { players_.setRecords(user().CrossScoreRank); });
  }

  using Player = std::shared_ptr<const rankItemData>;
  TableList<Player> players_{*this,
                             "Panel_3",
                             "Panel_cell",
                             [](Row& row, const Player& player) {
                               // The place comes from the position in the table, so the records
                               // must already be sorted when they arrive.
                               row.setText("cell_rank", std::to_string(row.index + 1));
                               row.setText("cell_name",
                                           formatText("withServer"_text, player->rname, player->Severid));
                               row.setText("cell_score", me::formatThousands(player->score));
                               // The player's own row is told by name; other rows leave here and
                               // get no colour.
                               if (player->rname != user().name) return;
                               for (const char* text : {"cell_rank", "cell_name", "cell_score"})
                                 row.widget(text).setColor({0xfa, 0xff, 0x6a});
                             },
                             {.empty = "nobodyHasAPlace"_text}};
};

}  // namespace

std::unique_ptr<Node> makeThroneInfo() { return makeView<throneInfo>().release(); }
std::unique_ptr<Node> makeCrossScores() { return makeView<crossScores>().release(); }
