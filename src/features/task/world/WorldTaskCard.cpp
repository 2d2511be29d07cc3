/*
 * Fills the card of one world goal from its record, and holds the helpers that the windows with
 * such cards share. Texts and progress come first, then the rewards, the time and the claim
 * button, which read the same record's process and status. A claim writes the new status into the
 * record and then calls back, so that the owner can draw again from its own list. Since the time
 * is read from endsAt, noteWhenTheyEnd has to run over a list before its cards are shown.
 */
#include "task/world/WorldTaskCard.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "common/Client.h"
#include "common/Shown.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "task/taskRewards.h"
#include "task/world/worldTasks.h"

void WorldTaskCard::show(const Value& task, Callback<void()> claimed) {
  const Value& goal = cfgStore().row(CfgType::WORLD_TASK, task["id"]);
  const int64_t phase = task["process"].toInt();
  setText("nameTxt", goal["name"].toText());
  setText("Text_target", goal["desc"].toText());
  auto& icon = widget<Image>("icon");
  icon.setPicture("world_task_" + task["icon"].toText() + ".png");
  icon.setGrey(phase == NOT_OPEN);
  setText("Text_limit", task["level"] ? formatText("fromLevel"_text, task["level"]) : "");

  // The maximum alone decides how both numbers are written, so they look alike: up to 10,000 both
  // are written out, and above it both are shortened, even a small value.
  const double most = task["max"].toNumber();
  const auto written = [&](const char* field) {
    const double number = task[field].toNumber();
    return most > 10'000 ? me::formatShortNumber(number) : me::formatThousands(number);
  };
  setText("Text_process", formatText("progressOfGoal"_text, written("value"), written("max")));
  widget<Bar>("probar").setFraction(task["value"].toNumber(), most);
  widget("jindutiao").setVisible(task["stype"].toInt() == 1);

  // The first ones; a tap tells all.
  constexpr int room = 26;
  setText("Text_names", cutTextWidth(heroesOfGoal(task), room));

  Value gifts = rewardPairs(task["reward"]);
  // Counted before the unlocks are appended, so that it marks the end of the plain rewards. A
  // cell's tag is taken as its place in gifts: with 2 rewards and 1 unlock of an ended goal, cells
  // 0 and 1 turn grey and cell 2 does not.
  const size_t lost = phase == ENDED ? gifts.size() : 0;  // what it opens stays open
  const Value more = rewardPairs(task["unlock"]);
  for (const Value& pair : more.items()) gifts.push(pair);
  const bool isClaimed = task["status"].toInt() == CLAIMED;
  const auto mark = [lost, isClaimed](ItemCell& cell, int64_t) {
    const bool isLost = size_t(cell.node().tag) < lost;
    cell.node().setGrey(isLost);
    if (!isClaimed || isLost) return;
    auto& tick = cell.node().make<Image>("shengji_tubiao_manzhu.png");
    tick.setScale(1.6);
    tick.setPins({});
  };
  RewardRow(*this, "gift", {.scale = 0.55, .each = mark}).show(gifts);
  showTime(task);
  showClaim(task, std::move(claimed));
  node().setTouchable(true);
  node().onClick([task] { openWorldTask(task); });
  onClick("icon", [task] { openWorldTask(task); });
}

void WorldTaskCard::showTime(const Value& task) {
  const int64_t phase = task["process"].toInt();
  widget("Image_time_bg").setVisible(phase == RUNNING);
  widget("Image_complete").setVisible(phase == REACHED);
  widget("Image_end").setVisible(phase == ENDED);
  auto& time = widget<Text>("Text_time");
  // A negative time stands for a goal without an end. The row may still have a countdown from an
  // earlier task, which would write over the text set here.
  if (phase != RUNNING || task["time"].toInt() < 0) {
    stopCountdown(time);
    return time.setText("forever"_text);
  }
  // How it has ended, the server knows. It is asked once.
  const Deadline end = Deadline::at(task["endsAt"].toNumber());
  Callback<void()> ask;
  // An end that has already passed gets no callback, or a redraw with the old answer could ask
  // again and so bring about the next redraw.
  if (end.left() > 0) ask = [] { client().shown->outdate(); };
  countDown(time, end, {.onEnd = ask});
}

void WorldTaskCard::showClaim(const Value& task, Callback<void()> claimed) {
  const int64_t status = task["status"].toInt(), level = task["level"].toInt();
  const bool isOpen = task["process"].toInt() != NOT_OPEN;
  // The town's level counts only while the reward is NOT_YET: a goal from level 10 names that
  // level to a town of level 8, but a reward that is CLAIMABLE can be taken all the same.
  const bool isTooSmall = status == NOT_YET && getCenterLevel() < level;
  auto& button = widget<Button>("Button_get");
  // The first case that fits wins, so a goal that is not open says so whatever its status; what
  // remains at the end is CLAIMED.
  button.setTitle(!isOpen               ? "notOpenYet"_text
                  : isTooSmall          ? formatText("needsTownCentre"_text, level)
                  : status == NOT_YET   ? "notYet"_text
                  : status == CLAIMABLE ? "claim"_text
                                        : "claimed"_text);
  me::setBtnEnabled(button, isOpen && status == CLAIMABLE);
  button.onClick([task, claimed, weak = Weak<Node>(button)] {
    // The status changes only once the answer is there, and before claimed runs, because the owner
    // redraws from the same records and would otherwise offer the reward again.
    request(build::WORLD_TASK_GET(task["id"]), ownerless([task = Value(task), claimed](const Value&) mutable {
              task.set("status", int64_t(CLAIMED));
              claimed();
            }),
            {.button = weak});
  });
}

std::string heroesOfGoal(const Value& task) {
  const std::string names = task["nameList"].toText();
  return fmt::format("{}", fmt::join(me::splitStr(names, ','), ", "));
}

void noteWhenTheyEnd(const Value& tasks) {
  // Setting a field on the loop's copy reaches the list's entry, as the two share their content.
  // The time left becomes a fixed moment: 60,000 ms read at 1,000,000 gives 1,060,000. An entry
  // that has endsAt keeps it, or each redraw would start the full time anew.
  for (Value task : tasks.items())
    if (!task.has("endsAt")) task.set("endsAt", double(me::nowMs()) + task["time"].toNumber());
}

void markWorldTasks(int64_t kind, const Value& tasks) {
  // Each kind has its own key, and the point is set either way, so claiming the last reward of a
  // kind also puts it out.
  const bool isReady = std::ranges::any_of(
      tasks.items(), [](const Value& task) { return task["status"].toInt() == CLAIMABLE; });
  setRedPoint("serverTaskBtn", fmt::format("world_task_{}", kind), isReady);
}
