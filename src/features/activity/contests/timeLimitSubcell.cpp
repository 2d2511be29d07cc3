// Contests in stages, and tasks that end.
#include "activity/ActivityPanel.h"
#include "activity/blocks/ChestBar.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/text.h"
#include "rank/rank.h"

namespace {

/// A contest that is still to come, and what can be won there.
class timeLimitSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_check", [] { openRankings(RankType::PROMITION_HISTORY); });
  }
  void refresh() override {
    const auto& contest = data<timeLimitNoticeData>();
    RewardRow(*this, "Panel_items", {.centred = true}).show(contest.list);
    showTimeLeft(contest.countDown, "beginsIn"_text);
  }
};

/// A stage of one that is under way: chests for points. The rankings open in a window of their own.
class timeLimitDetailSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  std::string description(const Value&) const override {
    return resolveTidText(stageRow(data<timeLimitDetailData>().smallId)["desc"].toText());
  }
  bool hasNextStage() const { return activityId == ACTIVITY_ID_TIME_LIMIT_TASK; }
  const Value& stageRow(int64_t id) const {
    return cfgStore().row(hasNextStage() ? CfgType::LIMIT_TASK_ACTIVITY : CfgType::LIMIT_ACTIVITY, id);
  }
};

void timeLimitDetailSubcell::init() {
  isRead_ = !hasNextStage();
  for (auto [button, ranking] : {std::pair{"Button_process", RankType::PROMITION_SINGLE},
                                 {"Button_total", RankType::PROMITION_TOTAL},
                                 {"Button_total_history", RankType::PROMITION_HISTORY}})
    onClick(button, [ranking] { openRankings(ranking); });
}

static std::string placeText(const Value& place) {
  return place.toInt() > 0 ? formatText("yourPlaceIs"_text, place) : "notRanked"_text;
}

void timeLimitDetailSubcell::refresh() {
  const auto& contest = data<timeLimitDetailData>();
  const Value& stage = stageRow(contest.smallId);
  showTimeLeft(contest.countDown);
  setText("Text_title_process",
          hasNextStage() ? "nowLabel"_text : formatText("stageLabel"_text, contest.stage));
  setText("Text_grade", stage["stage"].toText());
  const Value& next = stageRow(contest.nextTask)["stage"];  // none after the last one
  setText("Text_next", next ? formatText("nextStage"_text, next) : "");
  setText("Text_mynumber", formatText("yourPointsAre"_text, me::formatThousands(contest.number.toNumber())));
  setText("Text_rank_process", hasNextStage() ? "" : placeText(contest.singleRanking));
  setText("Text_rank_total", hasNextStage() ? "" : placeText(contest.totalRanking));

  std::vector<Chest> chests;
  std::vector<double> goals;
  for (const Value& box : contest.list.items()) {
    goals.push_back(box["key"].toNumber());
    chests.push_back({me::formatThousands(goals.back()), claimState(box["status"]), box["items"],
                      claim(box["key"], contest.smallId)});
  }
  ChestBar(*this).show(chests, stepsReached(contest.number.toNumber(), goals));
  keepRedPoint(chests);
}

bool isOpen(const Value& c) { return c["open"].toInt() == 1; }
bool isToCome(const Value& c) { return c["open"].toInt() == 0; }

const Activities<timeLimitSubcell> notices({ACTIVITY_ID_TIME_LIMIT, ACTIVITY_ID_TIME_LIMIT_2}, isToCome);
const Activities<timeLimitDetailSubcell> contests({ACTIVITY_ID_TIME_LIMIT, ACTIVITY_ID_TIME_LIMIT_2}, isOpen);
const Activities<timeLimitDetailSubcell> tasks{ACTIVITY_ID_TIME_LIMIT_TASK};

}  // namespace
