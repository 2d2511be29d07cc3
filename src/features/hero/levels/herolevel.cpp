/*
 * Shows the player's own progress in the trials beside two rankings, and leads on to the board.
 * One answer from the server fills progress_, and everything is drawn from it: refresh writes the
 * player's levels and places, and showRanks turns the list for the selected tab into rows.
 * Changing the tab therefore needs no new request.
 */
#include "common/Ways.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "hero/hero.h"
#include "hero/levels/windows.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/icons.h"
#include "tables/rankings.h"

namespace {

/// How far the player has come in the trials, and how far others have.
class herolevel final : public View {
 public:
  using View::View;

 private:
  struct Rank {
    int64_t place;
    Value item;  // [.., value, name, level, area]
  };
  void init() override;
  void refresh();
  void showOwnPlace(const char* text, const Value& rank);
  void showRanks(int tab);

  Value progress_;  // content of MSG_HEROLEVEL_INDEXDATA
  // Tab 0 reads the list under "rank", tab 1 the one under "worldRank".
  TabBar tabs_{*this, {"area1Btn", "area2Btn"}, [this](int tab) { showRanks(tab); }};
  TableList<Rank> ranks_{*this,
                         "listNode",
                         "table_cell",
                         [](Row& row, const Rank& rank) {
                           showPlace(row, rank.place);
                           // Stripes the table: the places 2, 4, 6 and so on get the panel.
                           row.widget("panel").setVisible(rank.place % 2 == 0);
                           const Value& area = rank.item[4];
                           // Entries without an area get an empty text in place of a server
                           // number.
                           row.setText("areaTxt", area ? formatText("serverNumber"_text, area) : "");
                           row.setText("nameTxt", rank.item[2].toText());
                           row.setText("lvTxt", getLvPrefix() + rank.item[3].toText());
                           row.setText("numsTxt", formatText("levelNumber"_text, rank.item[1]));
                         },
                         {.empty = "nobodyHasBegunYet"_text}};
};

void herolevel::init() {
  closeOn({"close", "fixLayout"});
  onClick("gotoBtn", openTrialBoard);
  onClick("rankBtn", [] { openRankings(RankType::HERO_LEVEL_RANK); });
  // Comes before the request, because refresh asks which tab is selected.
  tabs_.select(0);
  shows(build::MSG_HEROLEVEL_INDEXDATA(), [this](const Value& c) {
    progress_ = c;
    refresh();
  });
}

void herolevel::refresh() {
  setText("nowTxt", std::to_string(progress_["currentLv"].toInt()));
  setText("maxTxt", std::to_string(progress_["max"].toInt()));
  showOwnPlace("topTxt1", progress_["rank"]["rank"]);
  showOwnPlace("topTxt2", progress_["worldRank"]["rank"]);
  showRanks(tabs_.selected());
}

void herolevel::showOwnPlace(const char* text, const Value& rank) {
  // A missing place and a place of -1 both count as not ranked.
  const bool isRanked = rank.toInt(-1) != -1;
  setText(text, isRanked ? formatText("placeOfHero"_text, rank) : "notRanked"_text);
  widget(text).setColor(isRanked ? Color{236, 176, 65} : Color{242, 79, 74});
}

void herolevel::showRanks(int tab) {
  std::vector<Rank> ranks;
  // The place follows from the order of the list and not from a field: the size before the
  // insertion plus one, so the first entry gets 1.
  for (const Value& entry : progress_[tab == 0 ? "rank" : "worldRank"]["list"].items())
    ranks.push_back({std::ssize(ranks) + 1, entry["item"]});
  ranks_.setRecords(std::move(ranks), 0);
}

}  // namespace

void openHeroLevels() { winMgr::openOnce<herolevel>(); }

// Built during static initialisation; it ties the key "lilian" to this window.
static const Ways ways{{"lilian", openHeroLevels}};
