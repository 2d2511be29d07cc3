// The flag battle: its groups, its ranks and its rewards, and healing during it.
#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "kingdom/cross/cross.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/gameConstants.h"

namespace {

/// A row of a list in sections, or the title of one.
struct Entry {
  // Stays empty for a title, so fill has to look at the title before it reads the content.
  Value content;
  std::string title = "";  // empty: a row
  int64_t place = 0;       // in its section, from 1
};

// Flattens sections into one list for the table, each title followed by its rows. Sections of 3
// and 2 rows give 7 entries, and the places run 1, 2, 3 and then again 1, 2. The title function
// must not return empty text, because an empty title is what marks a row.
std::vector<Entry> sections(const Value& list, std::string (*title)(const Value& id)) {
  std::vector<Entry> entries;
  for (const Value& section : list.items()) {
    entries.push_back({{}, title(section["title"])});
    int64_t place = 0;
    for (const Value& row : section["list"].items()) entries.push_back({row, "", ++place});
  }
  return entries;
}

std::string groupTitle(const Value& title) { return formatTidPercentS(title.toText()); }

// ---------------------------------------------------------------- groups and ranks

class CrossFlagGroup final : public View {
 public:
  using View::View;
  void setPhase(int64_t phase);

 private:
  void init() override;
  void choose(int tab);
  void showAll(const Value& c);
  void showOwn(const Value& c);
  void fill(Row& row, const Entry& entry);

  enum Tab { everybody, ownGroup };
  bool isGrouping_ = false;
  // Counts from 1. It is 0 on the tab of everybody, and also when the player is not in his group's
  // list.
  int64_t ownPlace_ = 0;
  TabBar tabs_{*this, {"Button_cur", "Button_pre"}, [this](int tab) { choose(tab); }};
  TableList<Entry> rows_{*this,
                         "Panel_Table",
                         "cell1",
                         [this](Row& row, const Entry& entry) { fill(row, entry); },
                         {.empty = "notRanked"_text, .kind = [](const Entry& entry) {
                            // The same test as at the top of fill: the two must agree, since a
                            // title cell and a row cell have different widgets.
                            return std::string(entry.title.empty() ? "cell1" : "head1");
                          }}};
};

void CrossFlagGroup::init() {
  closeOn({"Button_cancel", "fixLayout"});
  onClick("rank_onself_Btn", [this] {
    if (ownPlace_ > 0) leadToRow(rows_.table(), int(ownPlace_));  // the title comes first
  });
}

/// The groups are told while they are made and while they fight, the ranks before and afterwards.
void CrossFlagGroup::setPhase(int64_t phase) {
  isGrouping_ = phase == FlagPhase::grouping || phase == FlagPhase::ready || phase == FlagPhase::fights;
  // Comes after isGrouping_ is set, because choose picks its request by it. As init asks for
  // nothing, the window stays without rows until this call.
  choose(everybody);
}

void CrossFlagGroup::choose(int tab) {
  tabs_.select(tab);
  // The player may change tabs before the answer comes. The lambda remembers the tab it was asked
  // for and drops the answer if another one is selected by then, since the two answers are built
  // differently.
  const auto take = [this, tab](const Value& c) {
    if (tabs_.selected() == tab) tab == everybody ? showAll(c) : showOwn(c);
  };
  if (tab == everybody)
    shows(isGrouping_ ? build::CROSS_FLAG_GROUP_LIST() : build::CROSS_FLAG_RANK(), take);
  else
    shows(isGrouping_ ? build::CROSS_FLAG_MY_GROUP() : build::CROSS_FLAG_MY_RANK(), take);
}

void CrossFlagGroup::showAll(const Value& c) {
  widget("rank_onself_Btn").setVisible(false);
  // Without this, the place found on the other tab would outlive its list.
  ownPlace_ = 0;
  rows_.setRecords(sections(c["list"], groupTitle), 0);
}

void CrossFlagGroup::showOwn(const Value& c) {
  const Value& players = c["list"];
  ownPlace_ = 0;
  // Runs from the back without stopping, so the foremost match is what remains. An own entry at
  // index 2 gives place 3. The decrement inside the condition ends the loop at index 0 although
  // size_t cannot go below it.
  for (size_t i = players.size(); i-- > 0;)
    if (players[i]["uid"].toInt() == user().uid) ownPlace_ = int64_t(i) + 1;
  widget("rank_onself_Btn").setVisible(true);
  setText("txtMyRank", std::to_string(ownPlace_));
  // The own group's answer is itself one section with a title and a list. Wrapped in a list of
  // one, it takes the same path as the whole list, and the places in it equal index + 1, as in
  // ownPlace_.
  rows_.setRecords(sections(Value::list({c}), groupTitle), 0);
}

/// Of a whole list: a camp, its players and its score. Of the own group: a player, his camp and his score.
void CrossFlagGroup::fill(Row& row, const Entry& entry) {
  const bool isOwnGroup = tabs_.selected() == ownGroup;
  if (!entry.title.empty()) {
    row.setText("groupName", entry.title);
    return row.setText("column", formatText(isOwnGroup ? "camp"_text : "numberOfPlayers"_text));
  }
  const Value& item = entry.content["item"];
  showPlace(row, entry.place);
  // Places start at 1, so an ownPlace_ of 0 marks no row.
  row.widget("own").setVisible(isOwnGroup && entry.place == ownPlace_);
  // The two columns trade meaning between the tabs. Whichever holds the camp goes through
  // textOrTid, while a player's name and a number of players are shown as they come.
  row.setText("R_cell_name", isOwnGroup ? item[0].toText() : textOrTid(item[0]));
  row.setText("R_cell_nums", isOwnGroup ? textOrTid(item[1]) : item[1].toText());
  row.setText("R_cell_scroe", item[2].toText());
}

// ---------------------------------------------------------------- rewards

class CrossFlagRewardView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_close", "fixLayout"});
    choose(0);
  }
  void choose(int tab) {
    tabs_.select(tab);
    // Tabs count from 0 and the request from 1, so the third tab asks for 3.
    shows(build::CROSS_FLAG_REWARD(tab + 1),
          [this](const Value& c) { rewards_.setRecords(sections(c["list"], textOrTid), 0); });
  }
  void fill(Row& row, const Entry& entry);

  // Index of the tab whose bands are set by points instead of places; fill reads them differently
  // there.
  static constexpr int byScore = 2;
  TabBar tabs_{*this, {"btn_tianjie", "btn_renjie", "btn_dijie"}, [this](int tab) { choose(tab); }};
  TableList<Entry> rewards_{*this,
                            "layout_table",
                            "item_cell",
                            [this](Row& row, const Entry& entry) { fill(row, entry); },
                            {.empty = "thereAreNoRewards"_text, .kind = [](const Entry& entry) {
                               return std::string(entry.title.empty() ? "item_cell" : "head1");
                             }}};
};

// A band from 1 to 1 reads as a single place and one from 4 to 10 as a range. On the tab for
// scores only the lower bound is shown, as the points from which the reward is earned.
void CrossFlagRewardView::fill(Row& row, const Entry& entry) {
  if (!entry.title.empty()) return row.setText("groupName", entry.title);
  const Value &first = entry.content["bg"], &last = entry.content["ed"];
  row.setText("text_rank", tabs_.selected() == byScore
                               ? formatText("fromSomePoints"_text, me::formatThousands(first.toNumber()))
                           : first.toInt() == last.toInt() ? formatText("placeNumber"_text, first)
                                                           : formatText("placesFromTo"_text, first, last));
  RewardRow(row, "panel_goods", {.scale = 0.7}).show(entry.content["rw"]);
}

// ---------------------------------------------------------------- healing

class CrossBattleFlagQuickTreat final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_close", "fixLayout"});
    onClick("Button_free_treat", [this] {
      // Expects the offer to exist: refresh closes the window when there is none. The cid is read
      // at the click, so it belongs to the offer held at that moment.
      request(build::CROSS_TREAT_QUICK_START(soldierState().crossQuickTreat->cid, 1), {},
              {.answer = MsgType::CROSS_TREAT_QUICK, .button = widget("Button_free_treat")});
    });
    shows([this] { refresh(); });
  }
  void refresh();
  static int64_t healedAtOnce();
};

void CrossBattleFlagQuickTreat::refresh() {
  const auto& offer = soldierState().crossQuickTreat;
  // The offer may be gone by the time of a refresh. Everything below dereferences it, so the
  // window closes first.
  if (!offer) return close();
  countDown(widget<Text>("timerTxt"), offer->countdown);
  setText("treatTimes", std::to_string(offer->times));
  const int64_t healed = healedAtOnce();
  setText("text", healed > 0 ? formatPercent("treatmentHeals"_text, 1, me::formatThousands(healed))
                             : "noWoundedSoldiers"_text);
  // Follows the same number as the text above: with nobody to heal the text says so and the button
  // is disabled.
  me::setBtnEnabled(widget("Button_free_treat"), healed > 0);
}

/// "10:60:10": the last number is the share of a full march in percent.
int64_t CrossBattleFlagQuickTreat::healedAtOnce() {
  const std::string data = cfgStore().constant(QUICK_TREATMENT).toText();
  const auto numbers = me::splitStr(data, ':');
  // With fewer than three numbers the share is 0, so nobody can be healed and refresh disables the
  // button.
  const double share = numbers.size() > 2 ? Value(numbers[2]).toNumber() : 0;
  // The smaller of the share and the wounded counts. With a share of 10 and a full march of 25000
  // the limit is 2500: of 1800 wounded all 1800 are healed, of 4000 only 2500. Fractions of a
  // soldier are cut off.
  return std::min(int64_t(share / 100 * double(user().maxTroopsNum)),
                  soldierState().wounded_soldier["capture"].toInt());
}

}  // namespace

void openFlagGroups(int64_t phase) {
  winMgr::openOnce<CrossFlagGroup>([phase](CrossFlagGroup& window) { window.setPhase(phase); });
}
void openFlagRewards() { winMgr::openOnce<CrossFlagRewardView>(); }
void openQuickTreatment() { winMgr::openOnce<CrossBattleFlagQuickTreat>(); }
