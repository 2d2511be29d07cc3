/*
 * Turns the stages of a stronghold activity into rows with a title and rewards, adds two rows of
 * plain rules and runs a countdown beside them. Each refresh builds the rows anew from the
 * activity's data. One class serves two activity ids, which differ only in how the stage titles
 * are worded.
 */
#include "activity/ActivityPanel.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "model/formatText.h"
#include "model/text.h"
#include "tables/goods.h"

namespace {

struct Line {
  std::string title, text;
  Value items;
};

/// What alliances win for strongholds, and the rules.
class allianceStrongholdSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  std::string titleOf(const Value& stage) const;
  static void fill(Row& row, const Line& line) {
    row.setText("Text_title", line.title);
    row.setText("Text_content", line.text);
    RewardRow(row, "items", {.scale = 0.6}).show(line.items);
  }

  TableList<Line> lines_{*this, "ListView_content", "Panel_stronghold", fill};
};

void allianceStrongholdSubcell::refresh() {
  const auto& race = data<strongholdActivityData>();
  auto& time = widget<Text>("text_fort_time");
  // Set both ways, as an earlier countdown may have hidden the text. `time` has to be a reference
  // to the widget, because onEnd uses it after this method has returned.
  time.setVisible(race.countdown.left() > 0);
  countDown(
      time, race.countdown,
      {.text =
           [](double seconds) { return formatPercent("fortsOpenIn"_text, me::formatActTimeLeft(seconds)); },
       .onEnd = own([&time] { time.setVisible(false); })});
  std::vector<Line> lines;
  for (const Value& stage : race.list.items()) {
    // A bare 500 becomes the pair {GEMS, 500}, while a reward that has parts is passed on as it
    // is.
    Value items = Value::list();
    for (const Value& reward : stage["rewarder"].items())  // a bare number means gems
      items.push(reward.size() > 0 ? reward : Value::list({GEMS, reward}));
    lines.push_back({.title = titleOf(stage), .items = items});
  }
  // The rules have text and no items; the stages above have items and no text.
  lines.push_back({"whoTakesPart"_text, "everyAllianceWithFort"_text});
  lines.push_back({"whenItIsPaid"_text, "prizesComeByMail"_text});
  lines_.setRecords(std::move(lines));
}

std::string allianceStrongholdSubcell::titleOf(const Value& stage) const {
  const bool isSecond = activityId == ACTIVITY_ID_ALLIANCE_STRONGHOLD_2;
  const int64_t goal = stage["processNum"].toInt();
  const std::string first = stage["firstFamily"].toText();
  // A goal of 0 means the first capture and not a count. The family is named only in the second
  // activity and once it is known.
  if (goal == 0)
    return isSecond && !first.empty() ? formatText("firstFort"_text, first) : "firstAllianceToTakeFort"_text;
  // The count stops at the goal: 7 taken with a goal of 5 reads as 5 of 5.
  return isSecond ? formatText("fortsTakenInRing"_text, goal, stage["huan"],
                               std::min(stage["occNum"].toInt(), goal), goal)
                  : formatText("fortsTaken"_text, goal);
}

const Activities<allianceStrongholdSubcell> allianceStronghold{ACTIVITY_ID_ALLIANCE_STRONGHOLD,
                                                               ACTIVITY_ID_ALLIANCE_STRONGHOLD_2};

}  // namespace
