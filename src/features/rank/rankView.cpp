/*
 * Shows up to four ranking lists behind tabs and marks the place of the player or of their
 * alliance in the open one. openRankings builds a RankPage and hands it to show, which selects the
 * first tab. Then ask empties the list and requests its data, and refresh turns the answer into
 * rows through the kind's rows function and works out the place for showOwnPlace. These steps read
 * their settings through tab(), so page_ has to be filled before they run.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "common/ScriptScreens.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/gotoTile.h"
#include "common/request.h"
#include "engine/core/report.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/kinds.h"
#include "rank/rank.h"

namespace {

/// Who leads, by every measure that the servers take.
class rankView final : public View {
 public:
  using View::View;
  void show(RankPage page);

 private:
  void init() override;
  // A negative selection counts as the first tab. There must be at least one, which openRankings
  // checks before it opens the window.
  const RankTab& tab() const { return page_.tabs[size_t(std::max(tabs_.selected(), 0))]; }
  void ask();
  void refresh(const Value& answer);
  void fill(Row& row, const RankRow& rank);
  void showOwnPlace(int64_t place, const Value& answer);
  /// Side by side, as wide as the columns of the list.
  void addColumns(Node& row, std::string_view look, const std::vector<std::string>& texts, double indent = 0);

  RankPage page_;
  TabBar tabs_{*this, {"tab_0", "tab_1", "tab_2", "tab_3"}, [this](int) { ask(); }};
  TableList<RankRow> ranks_{*this,
                            "ranks",
                            "rank",
                            [this](Row& row, const RankRow& rank) { fill(row, rank); },
                            {.tap =
                                 [this](Row&, const RankRow& rank) {
                                   if (tab().kind.tap) tab().kind.tap(rank.uid);
                                 },
                             .empty = "nobodyHasAPlace"_text}};
};

void rankView::init() {
  closeOn({"Button_cancel", "fixLayout"});
  onClick("Button_Activity_Reward", [this] { openContestPrizes(tab().prizes); });
  onClick("myRank", [this] { leadToRow(ranks_.table(), ranks_.selected()); });
}

void rankView::show(RankPage page) {
  page_ = std::move(page);
  setText("title", page_.title);
  // A single list needs no tab bar: one tab gives 0 here and hides the four buttons, while three
  // show tab_0 to tab_2.
  const size_t tabs = page_.tabs.size() > 1 ? page_.tabs.size() : 0;
  for (size_t i = 0; i < 4; ++i) {
    auto& button = widget<Button>("tab_" + std::to_string(i));
    button.setVisible(i < tabs);
    if (i < tabs) button.setTitle(page_.tabs[i].caption);
  }
  tabs_.select(0);
  ask();
}

// The old rows, own place and points go at once, so that they aren't taken for the new tab's while
// its answer is on the way.
void rankView::ask() {
  ranks_.setRecords({}, 0);
  for (const char* part : {"ranks", "myRank", "Text_points"}) widget(part).setVisible(false);
  const int64_t type = tab().type;
  const bool isOfFlags = type == RankType::NETBATTLE_PERSON || type == RankType::NETBATTLE_SERVER;
  // An answer is matched by typeId, so a late one for another tab isn't taken for this list. The
  // two NETBATTLE lists are asked of the cross server while the journey is at CROSS_ACT_FLAG.
  shows(tab().oreGroup ? build::ACTIVITY_DIGORE_RANK(tab().oreGroup, type) : build::WORLD_RANK_LIST(type),
        [this](const Value& c) { refresh(c); },
        {.fits = where("typeId", type),
         .server = isOfFlags && journey().isAt(CROSS_ACT_FLAG) ? SERVER_CROSS : SERVER_MAIN});
}

void rankView::refresh(const Value& answer) {
  const RankTab& list = tab();
  widget("Button_Activity_Reward").setVisible(list.prizes > 0);
  std::vector<std::string> titles;
  for (const RankColumn& column : list.kind.columns) titles.push_back(column.title);
  widget("titles").removeChildren();
  addColumns(widget("titles"), "column", titles);

  std::vector<RankRow> rows = list.kind.rows(answer);
  const int64_t own = list.kind.own == Whose::alliance ? allianceState().familyUid : user().uid;
  const auto found = std::ranges::find(rows, own, &RankRow::uid);
  // Counted before the list is cut, so someone at index 304 is told place 305 although 300 rows
  // are kept. An own uid of 0, as without an alliance, must not match a row; place 0 means none.
  const int64_t place = own && found != rows.end() ? found - rows.begin() + 1 : 0;
  if (rows.size() > MOST_RANKS) rows.resize(MOST_RANKS);
  ranks_.setRecords(std::move(rows), 0);
  widget("ranks").setVisible(true);
  showOwnPlace(place, answer);
}

void rankView::showOwnPlace(int64_t place, const Value& answer) {
  const RankTab& list = tab();
  // In the mine war the answer has to say inGroup, or both the points and the own place stay
  // hidden.
  const bool takesPart = !list.oreGroup || answer["inGroup"].toBool();
  widget("Text_points").setVisible(list.oreGroup && takesPart);
  if (list.oreGroup)
    setText("Text_points", formatText(list.points, me::formatThousands(answer["value"].toNumber())));
  widget("myRank").setVisible(list.kind.own != Whose::nobody && takesPart);
  const bool hasNoAlliance = list.kind.own == Whose::alliance && !allianceState().familyUid;
  setText("Text_ownRank", hasNoAlliance ? "youAreInNoAlliance"_text : ownPlaceText(place));
  // Place 0 becomes -1, which is no row. The button goes by what the list has selected, since a
  // place may lie beyond the rows kept.
  ranks_.select(place - 1);
  me::setBtnEnabled(widget("myRank"), ranks_.selected() >= 0);
}

// Widths are taken by index from the open tab's kind, so there may be no more texts than columns.
// If the first is 200 wide and the indent 44, its text starts at 144 and gets 100 + 200 - 144 - 14
// = 142; the second starts at 300 with or without an indent.
void rankView::addColumns(Node& row, std::string_view look, const std::vector<std::string>& texts,
                          double indent) {
  double x = 100;
  for (size_t i = 0; i < texts.size(); ++i) {
    auto text = cloneOf<Text>(look);
    text->setName("column_" + std::to_string(i));
    const double left = x + (i == 0 ? indent : 0), width = tab().kind.columns[i].width;
    text->setMaxWidth(x + width - left - 14);
    text->setText(texts[i]);
    text->setPins({.edges = Pins::left, .at = {.left = left}});
    row.add(std::move(text));
    x += width;
  }
}

void rankView::fill(Row& row, const RankRow& rank) {
  showPlace(row, row.index + 1, tab().kind.medals);
  row.widget("Image_own").setVisible(row.selected);
  row.widget("flag").setVisible(!rank.flag.empty());
  if (!rank.flag.empty()) row.widget<Image>("flag").setPicture(rank.flag);
  addColumns(row.node(), "cell", rank.columns, rank.flag.empty() ? 0 : 44);
  if (!rank.city) return;
  // The column is found by the name that addColumns has just given it, so this has to come after
  // that call. The tile is copied, as the handler may outlive the record.
  const std::string place = "column_" + std::to_string(rank.columns.size() - 1);
  row.onClick(place, [city = *rank.city] { jumpToWorldPos(city); }).setColor(Color::hex("8fd0ff"));
}

}  // namespace

void openRankings(int64_t type, int64_t mine) {
  const RankPage page = rankPage(type, mine);
  if (page.tabs.empty()) return reportProblem(fmt::format("there is no page of rankings {}", type));
  winMgr::openOnce<rankView>([&](rankView& window) { window.show(page); });
}

static const ScriptScreens rankingScreens{
    {"rankings", [](std::string_view type) { openRankings(Value(type).toInt()); }}};
