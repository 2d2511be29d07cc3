/*
 * Shows the barbarian invasion on two tabs, the bosses by stage and the rewards for points, mostly
 * from the activity's content as the server sent it. init selects the first tab, clears the red
 * points that count as seen, sends the request and registers refresh, which redraws the selected
 * tab. A tap on a stage leads to its boss, summons him or asks for him, depending on what the
 * player may do. Stages asked for are remembered until a boss is out, so that their buttons stay
 * disabled.
 */
#include "alliance/manwangCell.h"

#include <fmt/format.h>

#include "alliance/windows.h"
#include "common/blocks/ClaimButton.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/blocks/fillScroll.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "model/formatText.h"
#include "model/records/activities.h"
#include "model/state/activities.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/alliance.h"
#include "tables/rankings.h"

void manwangCell::init() {
  onClick("Button_award", openInvasionRewards);
  onClick("Button_rank", [] { openRankings(RankType::FAMILY_BARBARIAN_BOSS_RANK); });
  onMessage({MsgType::ACTIVITY_INIT_VIEW, MsgType::ACTIVITY_UPDATE_DETAIL}, [this] { markSeen(); });
  fillScrollRichText(widget<ScrollView>("Panel_richText"),
                     cfgStore().row(CfgType::ACTIVITY_LIST, int64_t(BARBARIAN_ACTIVITY_ID))["desc"].toText());
  RedPoint(*this, "Button_content", [] { return rankState().red_point.contains("barbarian_boss"); });
  RedPoint(*this, "Button_reward", [] { return rankState().red_point.contains("barbarian_boss_reward"); });
  // A tab has to be selected before markSeen and refresh run, as both decide by the selected tab.
  tabs_.select(0);
  markSeen();
  shows(build::ACTIVITY_INIT_VIEW(int64_t(BARBARIAN_ACTIVITY_ID)), {}, {.isKnown = true});
  shows([this] { refresh(); });
}

// Without the activity this gives a static empty value, so callers can look up fields without a
// check. Otherwise the reference points into the activity's record, so use it at once and don't
// keep it.
const Value& manwangCell::content() const {
  static const Value none;
  const auto activity = activityState().getActivity<sentActivityData>(BARBARIAN_ACTIVITY_ID);
  return activity ? activity->content : none;
}

void manwangCell::refresh() {
  // Done before the stages are drawn, because fillStage disables the button of a stage that is
  // still in asked_.
  if (content()["bossId"].toInt() != 0) asked_.clear();  // one has come; the next can be asked for again
  tabs_.selected() == 0 ? showStages() : showRewards();
}

// Removes red points that have served their purpose. The boss point goes once the boss tab is
// selected; the reward point goes only when no reward is in state 1, whichever tab is selected,
// and an empty list counts as none.
void manwangCell::markSeen() {
  const auto forget = [](const std::string& point) {
    if (rankState().red_point.contains(point)) removeRedPoint(point);
  };
  if (tabs_.selected() == 0) forget("barbarian_boss");
  const Value& rewards = content()["list"];
  constexpr int64_t claimable = 1;
  if (std::ranges::none_of(rewards.items(),
                           [](const Value& one) { return one["state"].toInt() == claimable; }))
    forget("barbarian_boss_reward");
}

// ---------------------------------------------------------------- bosses

void manwangCell::showStages() {
  auto& time = widget<Text>("tipsTxt");
  const auto activity = activityState().getActivity<sentActivityData>(BARBARIAN_ACTIVITY_ID);
  // With no activity, or no time left, the text is hidden; without an activity no countdown is
  // started either.
  time.setVisible(activity && activity->until("countdown", 1).left() > 0);
  if (activity)
    countDown(time, activity->until("countdown", 1),
              {.text = [](double left) { return formatPercent("timeLeftIs"_text, me::formatTimeLeft(left)); },
               .onEnd = own([&time] { time.setVisible(false); })});

  const int64_t summons = content()["familySummonMaxNum"].toInt();
  setText("Image_2_txt", summons > 0 ? formatPercent("summonsLeft"_text, summons) : "noSummonsLeft"_text);
  stages_.setRecords(cfgStore()[CfgType::BARBARIAN_INVASION].toVector());
}

// Draws one stage. A locked stage shows the lock, whose tap gives a tip; an open one may show the
// button, whose title and action depend on whether its boss is out and whether the player may
// summon.
void manwangCell::fillStage(Row& row, const Value& stage) {
  // Stage numbers start at 1 and row indexes at 0, so the first row shows "ui_aa_qizhi_1.png" and
  // sends 1.
  const int64_t number = row.index + 1, boss = content()["bossId"].toInt();
  const Value& unlocked = content()["unlock"];
  const bool isOpen = std::ranges::any_of(unlocked.items(),
                                          [&](const Value& id) { return id.toInt() == stage["id"].toInt(); });
  // A boss id of 0 means that none is out, so it must not match any stage.
  const bool isSummoned = boss != 0 && boss == stage["bossid"].toInt();
  const bool maySummon = callsAlliance();

  row.widget<Image>("Image_icon").setPicture(fmt::format("ui_aa_qizhi_{}.png", number));
  row.setText("Text_nandu", stage["name"].toText());
  row.widget("summoned").setVisible(isOpen && isSummoned);
  row.onClick("Image_lock", [] { showTip("bossIsNotAwakeYet"_text); }).setVisible(!isOpen);

  auto& button = row.widget<Button>("Button_do");
  // While a boss is out, only his own stage keeps its button; with none out, every open stage has
  // one.
  button.setVisible(isOpen && (isSummoned || boss == 0));
  button.setTitle(isSummoned ? "goThere"_text : maySummon ? "summon"_text : "askForIt"_text);
  // The way to a summoned boss stays enabled. Otherwise a summon must be left and the stage not
  // yet asked for: with 3 left and stage 2 in asked_, the button of stage 2 is disabled and that
  // of stage 3 is not.
  me::setBtnEnabled(button,
                    isSummoned || (!asked_.contains(number) && content()["familySummonMaxNum"].toInt() > 0));
  // The handler keeps copies of the flags and the number from when the row was filled, but reads
  // the boss's position at the time of the tap.
  row.onClick("Button_do", [=, this] {
    if (isSummoned) return jumpToWorldPos({int(content()["x"].toInt()), int(content()["y"].toInt())});
    if (maySummon) return sendCommand(build::ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS(number));
    constexpr int asks = 1;
    sendCommand(build::ACTIVITY_UPDATE_DETAIL(int64_t(BARBARIAN_ACTIVITY_ID), number, asks));
    // Recorded before the reload, so that the row is redrawn with its button disabled.
    asked_.insert(number);
    stages_.reload();
  });
}

// ---------------------------------------------------------------- rewards

void manwangCell::showRewards() {
  std::vector<Value> rewards = content()["list"].toVector();
  // Sorts by place, then by score. States 2, 0 and 1 with scores 10, 30 and 20 map to places 2, 1
  // and 0, so the scores come out as 20, 30, 10. The clamp keeps an unexpected state inside the
  // array.
  std::ranges::stable_sort(rewards, {}, [](const Value& reward) {
    constexpr int places[] = {1, 0, 2};  // those to be claimed come first, those claimed last
    return std::pair(places[std::clamp<int64_t>(reward["state"].toInt(), 0, 2)], reward["score"].toNumber());
  });
  rewards_.setRecords(std::move(rewards));
}

void manwangCell::fillReward(Row& row, const Value& reward) {
  const auto activity = activityState().getActivity<sentActivityData>(BARBARIAN_ACTIVITY_ID);
  const auto state = ClaimState(std::clamp<int64_t>(reward["state"].toInt(), 0, 2));
  // Points are capped at what is needed: 700 of 500 shows as 500/500, and 300 of 500 as 300/500. A
  // claimed reward shows the full amount whatever the points are now.
  const double needed = reward["score"].toNumber(),
               points = activity ? activity->content["value"].toNumber() : 0,
               shown = state == ClaimState::claimed ? needed : std::min(points, needed);
  row.setText("Text_score", fmt::format("{} {}/{}", "points"_text, me::formatShortNumber(shown),
                                        me::formatShortNumber(needed)));
  row.widget("Text_score")
      .setColor(state == ClaimState::ready ? Color{0x67, 0xff, 0x02} : Color{0xd4, 0xcd, 0xb9});
  // The claim tells the server which reward is meant by its score, not by its row, which depends
  // on the sorting.
  ClaimButton(row).show(state,
                        build::ACTIVITY_UPDATE_DETAIL(int64_t(BARBARIAN_ACTIVITY_ID), reward["score"]));
  RewardRow(row, "Panel_itemIcon", {.scale = 0.6}).show(reward["reward"]);
}
