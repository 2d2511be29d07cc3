// The contests between servers, as the court sees them.
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/rulesView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "kingdom/cross/cross.h"
#include "kingdom/cross/offers.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/cross.h"
#include "protocol/build.h"

namespace {

// Lists the contests held in user().Cross_PolicyData_Military, one row each. What a row allows
// comes partly from offerOf, which knows the phases of each contest, and partly from where the
// player is now.
class kingdomView_Cross final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    // enterCrossEvent only sends the request; the window goes when the server's answer to it
    // arrives.
    onMessage(MsgType::ACTIVITY_CROSS_APPLY_AUTH, [this] { close(); });
    shows(build::CROSS_SEVER_PROMOTION_LIST());
    shows([this] {
      contests_.setRecords(user().Cross_PolicyData_Military);
      fitToRows(widget("bg"), contests_.table(), {1020, 620}, 1020);
    });
  }
  void fill(Row& row, const crossPolicyData& contest);
  void enter(const crossPolicyData& contest);

  using Contest = std::shared_ptr<const crossPolicyData>;
  TableList<Contest> contests_{*this,
                               "Panel_Table",
                               "Panel_cell",
                               [this](Row& row, const Contest& contest) { fill(row, *contest); },
                               {.empty = "noCrossEventPlanned"_text}};
};

/// The phase in which nobody gets in any more.
int64_t lastPhase(const crossPolicyData& contest) {
  // The flag battle goes through all of FlagPhase and is over at 6. The other contests let players
  // in at status 1 and are past that at 2.
  return contest.id == CROSS_ACT_FLAG ? int64_t(FlagPhase::ended) : 2;
}

void kingdomView_Cross::fill(Row& row, const crossPolicyData& contest) {
  // An ext of 1 hides both buttons. It is the same value for which enterCrossEvent answers that
  // only those signed up take part.
  const bool isCaptive = journey().isAway() && isCityHeld(), isThere = journey().isAt(contest.id),
             isClosed = contest.ext.toInt() == 1;
  row.setText("Cross_one_name",
              contest.name.empty() ? crossEventRow(contest.id)["name"].toText() : contest.name);
  row.widget("Cross_one_enter").setVisible(!isClosed && !isCaptive && !journey().isOnMap());
  row.widget("Button_out").setVisible(!isClosed && isThere);

  const Offer offer = offerOf(contest);
  row.widget<Button>("Cross_one_enter").setTitle(offer.enterCaption);

  // Decides what the countdown runs towards. The net battle at status 0 has no enter action, so
  // its time is the time until it opens; at status 1 it has one, and the time is how long it stays
  // open.
  const TextId phase =
      offer.enter || contest.status == lastPhase(contest) ? "openForAnother"_text : "opensInTime"_text;
  auto& time = row.widget<Text>("Cross_one_time");
  if (contest.time.left() > 0 && !offer.isOver)
    countDown(time, contest.time,
              {.text = [phase](double left) { return formatText(phase, me::formatTimeLeft(left)); },
               .onEnd = row.own([&time, phase] {
                 // The end of the wait is the start of the contest, while the end of any other
                 // countdown means that it is over.
                 time.setText(phase == "opensInTime"_text ? "hasBegun"_text : "over"_text);
               })});
  else
    time.setText("over"_text);

  // The contest is captured by value, because the click comes long after fill has returned and its
  // reference parameter is gone.
  row.onClick("Cross_one_enter", own([this, contest] { enter(contest); }));
  row.onClick("Cross_one_rank_button", openCrossScores).setVisible(contest.id == CROSS_ACT_NETBATTLE);
  row.onClick("Cross_one_reward_Button", [id = contest.id] { openCrossRewards(ofRanks, id); });
  row.onClick("Cross_one_explian", [id = contest.id] { showRules(textOrTid(crossEventRow(id)["des"])); })
      .setVisible(crossEventRow(contest.id).has("des"));
  row.onClick("Button_out", own([this] {
                sendCommand(build::CROSS_SEVER_ONEXIT());
                closeKingdom();
                close();
              }));
}

// Being let in already comes first, so such a player gets back to the map whatever the offer says.
// Next comes the action of the phase, which may be signing up instead of entering. With neither, a
// tip tells whether it is too late or too early.
void kingdomView_Cross::enter(const crossPolicyData& contest) {
  if (isAwayFromCrossMap(contest.id)) return enterCrossEvent(contest);
  if (const Offer offer = offerOf(contest); offer.enter) return offer.enter();
  showTip(contest.status == lastPhase(contest) ? "eventIsOver"_text : "notTimeForIt"_text);
}

}  // namespace

void openCrossContests() { winMgr::openOnce<kingdomView_Cross>(); }
