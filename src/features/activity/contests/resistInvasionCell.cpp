#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/RankList.h"
#include "activity/contests/invasion.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/descTips.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "mail/mail.h"
#include "model/formatText.h"
#include "model/records/mail.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "rank/rank.h"
#include "rules/alliance.h"
#include "rules/icons.h"
#include "troops/troops.h"

namespace {

/// Invaders come in waves, and the guards stand against them.
class resistInvasionCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  enum Status { open, running, joined, closed };
  void init() override;
  void refresh() override;
  void showRunning();
  void showWaiting();
  int64_t status() const { return content()["status"].toInt(); }
  /// How many the player wants to face.
  int64_t waves() const { return content()["expectWave"].toInt(1); }

  RankList ranks_{*this};
};

void resistInvasionCell::init() {
  explain(*this, "Button_info", "rulesOfInvasion"_text);
  onClick("Button_award", [] { openContestPrizes(PrizeType::WAVES); });
  onClick("Button_setting", [] {
    constexpr int64_t onPatrol = 1;
    soldierState().guard_patrol_status == onPatrol ? showTip("guardsAreOnPatrol"_text) : assignGuards();
  });
  onClick("Button_rank", [] { openRankings(RankType::RESIST_INVASION_RANK); });
  onClick("Button_report", [] { openMailOf(MAILRESIST); });
  onClick("enemyDetailBtn", openInvaders);
  onClick("Button_oset", [this] { chooseWaves(waves()); });
  onClick("joinBtn", [this] { send(claim(), "joinBtn"); });
}

void resistInvasionCell::refresh() {
  widget("startPanel").setVisible(status() == running);
  widget("closePanel").setVisible(status() != running);
  setText("Text_waves", formatText("wavesReached"_text, waves()));
  status() == running ? showRunning() : showWaiting();
}

void resistInvasionCell::showRunning() {
  const Value& c = content();
  constexpr size_t mostFailures = 3;
  showTimeLeft(until("countdown"), "endsIn"_text);
  setText("Text_18", c["wave"].toInt() > waves()        ? "withstoodAllWaves"_text
                     : c["fail"].size() >= mostFailures ? "youLostThreeTimes"_text
                                                        : formatText("waveOf"_text, c["wave"], c["maxWave"]));
  for (size_t i = 0; i < mostFailures; ++i)
    setText(fmt::format("Text_process_{}", i + 1),
            i < c["fail"].size() ? formatText("lostAgainstWave"_text, c["fail"][i]) : "");

  std::vector<RankList::Entry> lords;
  for (const Value& lord : c["rank"].items())
    lords.push_back({lord["name"].toText(), me::formatThousands(lord["value"].toNumber())});
  ranks_.show(std::move(lords), c["myRank"].toInt());
  setText("Text_own", formatText("yourPointsAre"_text, me::formatThousands(c["myRankValue"].toNumber())));
}

void resistInvasionCell::showWaiting() {
  const Value& c = content();
  showTimeLeft(until("countdown"), status() == closed ? "beginsIn"_text : "timeRemainingIs"_text);
  setText("enemyPower", getLvPrefix() + c["level"].toText());
  RewardRow(*this, "ListView_1", {.centred = true}).show(c["award"]);
  auto& button = widget<Button>("joinBtn");
  me::setBtnEnabled(button, status() != joined && status() != closed && callsAlliance());
  button.setTitle(status() == joined   ? "youAreIn"_text
                  : status() == closed ? "over"_text
                  : callsAlliance()    ? "takePart"_text
                                       : "leadersOnly"_text);
  setText("tipsTxt", status() == joined ? ""
                     : status() == closed
                         ? "eventIsOver"_text
                         : (callsAlliance() ? "joinBeforeItBegins"_text : "onlyLeadersCanJoin"_text));
}

const Activities<resistInvasionCell> resistInvasion{ACTIVITY_ID_RESIST_INVASION,
                                                    ACTIVITY_ID_RESIST_INVASION_2};

}  // namespace
