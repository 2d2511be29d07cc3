/*
 * Shows the current stage, the score against its limit, the final reward and a column for each
 * stage. refresh() sets the general figures and the records, and fill() reads the same content
 * again by stage number.
 */
#include "activity/ActivityPanel.h"
#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "model/formatText.h"

namespace {

// Stage 1 is at index 0, and the length limits the clamp in refresh(). The records there are
// listed by hand, so a further stage needs both changed.
constexpr TextId stageNames[] = {"trialOfStrength"_text, "trialOfWisdom"_text, "trialOfCourage"_text};

/// Three stages of training, one after the other. The server hands out what they bring.
class HolyLandTrainCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  void fill(Row& column, int stage);

  TableList<int> stages_{*this, "stages", "stage", [this](Row& column, int stage) { fill(column, stage); }};
};

void HolyLandTrainCell::refresh() {
  // Clamped to 1 to 3 because it picks a name: 0 gives the first and 4 the last. fill() uses the
  // number unclamped, so 4 makes all three stages past.
  const int64_t stage = std::clamp<int64_t>(content()["curSt"].toInt(), 1, std::ssize(stageNames));
  setText("text_time_1", formatPercent("nowIsSo"_text, stageNames[stage - 1]));
  showTimeLeft(until("leftTm"));
  HaveNeedBar(*this, {.text = "text_score", .bar = "loadingBar"})
      .show(content()["sc"].toInt(), content()["scLmt"].toInt());
  RewardRow(*this, "img_final", {.scale = 0.7}).show(Value::list({content()["fRwd"]}));
  stages_.setRecords({1, 2, 3});
}

void HolyLandTrainCell::fill(Row& column, int stage) {
  const int64_t current = content()["curSt"].toInt();
  // The maps in the content have the stage as a text key.
  const std::string number = std::to_string(stage);
  // With curSt 2, stage 1 is past and either completed or not, stage 2 is selected without a state
  // text, and stage 3 is still to come.
  const bool isPast = stage < current, isDone = content()["doneMap"][number].toInt() == 1;
  column.setText("name", stageNames[stage - 1]);
  column.widget("img_select").setVisible(stage == current);
  column.widget("img_completed").setVisible(isPast && isDone);
  column.setText("state", isPast && !isDone ? "notCompleted"_text
                          : stage > current ? "stillToCome"_text
                                            : "");
  RewardRow(column, "listView", {.scale = 0.6, .perRow = 2}).show(content()["rwd"][number]);
  column.widget("listView").setGrey(isPast);
}

const Activities<HolyLandTrainCell> holyLandTrain{ACTIVITY_ID_HOLY_LAND_TRAIN};

}  // namespace
