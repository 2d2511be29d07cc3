/*
 * Shows one world goal in full as a list of blocks cloned from templates. The window is given an
 * id and asks for that goal itself; each answer runs show, which appends the goal, its phase, the
 * names, rewards, ranking and unlocks in this order. Only then does it take the earlier blocks
 * away. The small add methods each append at the end, so the order of the calls is the order on
 * the screen.
 */
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/blocks/ranking.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "engine/ui/ListView.h"
#include "model/CfgStore.h"
#include "model/text.h"
#include "protocol/build.h"
#include "task/taskRewards.h"
#include "task/world/worldTasks.h"

namespace {

/// A goal of the world in full, one block after the other.
class serverTaskCell final : public View {
 public:
  using View::View;
  void setTask(int64_t id) {
    // Only answers with this id are let through to show.
    shows(build::WORLD_TASK_NAME_VIEW(id), [this](const Value& c) { show(c); }, {.fits = where("id", id)});
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void show(const Value& c);
  View& add(std::string_view block) { return viewOn<View>(widget<ListView>("list").add(cloneOf(block))); }
  Text& addText(TextId title, const std::string& text);
  void addGifts(TextId title, const Value& text, bool lost = false);
  void addPhase(const Value& c);
  void addRanking(const Value& places);
};

Text& serverTaskCell::addText(TextId title, const std::string& text) {
  View& block = add("cell_bar");
  block.setText("Text_Title", title);
  auto& shown = block.widget<Text>("desc");
  shown.setText(text);
  // The height follows the text, which therefore has to be set before its size is read. A text 70
  // high makes a block of 126, and one of 20 still gets 84, as a line counts for at least 28.
  constexpr double around = 56, line = 28;
  block.node().setSize({block.node().size().width, around + std::max(line, shown.size().height)});
  return shown;
}

void serverTaskCell::addGifts(TextId title, const Value& text, bool lost) {
  // Without any reward text there is no block and no title either, as for a goal that opens
  // nothing.
  if (text.text().empty()) return;
  View& block = add("cell_gift");
  block.setText("Text_Title", title);
  RewardRow(block, "gift", {.scale = 0.6}).show(rewardPairs(text));
  block.widget("gift").setGrey(lost);
}

void serverTaskCell::addPhase(const Value& c) {
  // The phase is tested first because it changes what time means: how long ago for a goal that is
  // over or reached, what is left for a running one, where a negative number means no end.
  const int64_t phase = c["process"].toInt();
  if (phase != RUNNING) {
    addText(phase == REACHED ? "goalReached"_text : "over"_text, timeAgoText(c["time"].toNumber()));
  } else if (c["time"].toInt() < 0) {
    addText("timeRemaining"_text, "forever"_text);
  } else {
    // The block starts with an empty text, and the countdown writes into the one that addText
    // returns.
    countDown(addText("timeRemaining"_text, ""), Deadline(c["time"]));
  }
}

void serverTaskCell::addRanking(const Value& places) {
  add("cell_rank");
  for (int line = 0; const Value& place : places.items()) {
    View& row = add("rank_cell");
    // Every second row gets a background, beginning with the second.
    row.widget("bg").setVisible(line++ % 2 == 1);
    showPlace(row, place["rank"].toInt());
    row.setText("Text_aName", place["name"].toText());
    row.setText("Text_fight", me::formatThousands(place["value"].toNumber()));
    showRewardLine(row, "gift", place["rw"]);
  }
}

void serverTaskCell::show(const Value& c) {
  auto& list = widget<ListView>("list");
  const size_t old = list.items().size();  // they go last, so that the player stays where he reads
  const Value& goal = cfgStore().row(CfgType::WORLD_TASK, c["id"]);
  setText("Text_Title_A", goal["name"].toText());
  addText("goal"_text, goal["desc"].toText());
  addPhase(c);
  // A missing list of names leaves the block out, while an empty one says that nobody is there
  // yet.
  if (c.has("nameList"))
    addText("heroesOfGoal"_text, c["nameList"].text().empty() ? "nobodyYet"_text : heroesOfGoal(c));
  const int64_t kind = c["stype"].toInt();
  // Kinds other than 2 and 3 get the title for everybody. The rewards turn grey once the goal has
  // ended; the unlocks below do not.
  addGifts(kind == 2   ? "bestReceive"_text
           : kind == 3 ? "allianceReceives"_text
                       : "everybodyReceives"_text,
           c["reward"], c["process"].toInt() == ENDED);
  if (c["list"].size() > 0) addRanking(c["list"]);
  addGifts("itAlsoOpens"_text, c["unlock"]);
  // The new blocks stand behind the old ones, so removing from the front hits only the latter: of
  // 6 old and 7 new ones, six removals leave the 7.
  for (size_t i = 0; i < old; ++i) list.items().front()->remove();
}

}  // namespace

void openWorldTask(const Value& task) {
  if (task["process"].toInt() == NOT_OPEN) return showTip("notOpenYet"_text);
  const int64_t id = task["id"].toInt();
  // Only the id is handed over, as the window gets its own, fuller record of the goal.
  winMgr::openOnce<serverTaskCell>([id](serverTaskCell& window) { window.setTask(id); });
}
