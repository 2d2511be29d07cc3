// What the places in a contest between servers earn.
#include <algorithm>

#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "kingdom/cross/cross.h"
#include "kingdom/kingdom.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// The position is the number of the tab, and buttons_ is always a front part of this table. The
// totals stand last so that the flag battle can drop them without shifting the other tabs.
constexpr std::pair<std::string_view, CrossReward> kinds[] = {{"Button_country", ofCountries},
                                                              {"Button_stage", ofRanks},
                                                              {"Button_person", ofPlayers},
                                                              {"Button_total", ofTotals}};

class kingdom_cross_rewards final : public View {
 public:
  using View::View;
  /// `event`: a CrossActivity.
  void choose(int64_t kind, const Value& event = {}) {
    // The answer has to carry the type that was asked for. Only the opener names an event; a press
    // on a tab asks with the kind alone.
    shows(build::CROSS_SEVER_REWARD(kind, event), [this](const Value& c) { setRewardData(c); },
          {.fits = where("type", kind)});
  }

 private:
  void init() override;
  void setRewardData(const Value& c);
  void fill(Row& row, const Value& band);

  // Taken from the answer and not from the tab, so fill reads the bands as the kind they were sent
  // for.
  int64_t kind_ = 0;
  std::vector<std::string_view> buttons_;
  // Optional because init has to find out first which buttons there are.
  std::optional<TabBar> tabs_;
  TableList<Value> bands_{*this,
                          "Panel_table",
                          "Panel_cell",
                          [this](Row& row, const Value& band) { fill(row, band); },
                          {.empty = "thereAreNoRewards"_text}};
};

void kingdom_cross_rewards::init() {
  closeOn({"close", "fixLayout"});
  // Nobody counts totals there.
  const bool isFlagBattle = journey().isAt(CROSS_ACT_FLAG);
  if (isFlagBattle) widget("Button_total").remove();
  // Three tabs in the flag battle, four elsewhere. The removed button must not get into the list,
  // since the tab bar is built from it.
  for (const auto& [button, kind] : std::span(kinds).first(isFlagBattle ? 3 : 4)) buttons_.push_back(button);
  tabs_.emplace(*this, buttons_, [this](int tab) { choose(kinds[tab].second); });
}

void kingdom_cross_rewards::setRewardData(const Value& c) {
  kind_ = c["type"].toInt();
  // The opener asks for a kind without touching the tabs, so the matching one is selected here:
  // ofCountries gives tab 0, ofRanks tab 1. A kind without a button leaves the selection as it is.
  for (int tab = 0; tab < int(buttons_.size()); tab++)
    if (kinds[tab].second == kind_) tabs_->select(tab);
  std::vector<std::pair<double, Value>> ranked;  // by their keys, where they have some
  const Value& award = c["award"];
  // The keys are text and would sort "10" before "2", so they are compared as numbers.
  for (const auto& [rank, band] : award.fields()) ranked.emplace_back(Value(rank).toNumber(), band);
  // Stable, so bands whose keys give the same number stay in the order they came in.
  std::ranges::stable_sort(ranked, {}, [](const auto& one) { return one.first; });
  std::vector<Value> bands;
  for (auto& [rank, band] : ranked) bands.push_back(std::move(band));
  bands_.setRecords(std::move(bands), 0);
}

/// Players are rewarded by their points, and everybody else by places.
void kingdom_cross_rewards::fill(Row& row, const Value& band) {
  const int64_t first = band["bg"].toInt(), last = band["ed"].toInt();
  // A medal stands for exactly one place from 1 to 4: a band from 3 to 3 gets one, a band from 4
  // to 10 is written out as "4-10". Totals are always written out.
  const bool hasMedal = first == last && first >= 1 && first <= 4 && kind_ != ofTotals;
  showPlace(row, hasMedal ? first : 0, 4);
  // For players the bounds are points, and only the lower one is shown.
  const std::string from = me::formatThousands(first), places = first == last || kind_ == ofPlayers
                                                                    ? from
                                                                    : from + "-" + me::formatThousands(last);
  TextId label = kind_ == ofPlayers  ? "fromPoints"_text
                 : kind_ == ofTotals ? "placeInAll"_text
                                     : "place"_text;
  row.setText("Text_Rank_txt", hasMedal ? "" : label);
  if (!hasMedal)
    row.setText("Text_rank", kind_ == ofTotals ? formatText("placeNumber"_text, places) : places);
  RewardRow(row, "Panel_items", {.scale = 0.7}).show(band["rw"]);
}

}  // namespace

void openCrossRewards(CrossReward kind, int64_t event) {
  winMgr::openOnce<kingdom_cross_rewards>([=](kingdom_cross_rewards& window) { window.choose(kind, event); });
}
void openBattleRewards() { openCrossRewards(ofCountries, CROSS_ACT_NETBATTLE); }
