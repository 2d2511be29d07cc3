/*
 * Runs the window from which guards are sent on patrol, called back and rewarded. Answers of the
 * server are merged into patrol_, and the texts, buttons and log are filled from it. Both main
 * buttons lead to act, which picks the step that suits the present status; orders go out after a
 * question, and the status on screen changes only with the next answer. The rewards themselves are
 * claimed in a window of their own.
 */
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/Ways.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Button.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "troops/guards/guards.h"
#include "troops/troops.h"

namespace {

/// The guards go on patrol and bring rewards home. Everything is the server's decision; each answer of its
/// fills the window anew.
class defSoldierPatrol final : public View {
 public:
  using View::View;

 private:
  // The numbers are those the server sends as "status", and they also index the looks in
  // showStatus, so the order must not change.
  enum Status { idle, onPatrol, backHome };
  /// What a patrol has met.
  struct Line {
    std::string date, markup;
  };

  void init() override;
  void initData(const Value& patrol);
  void showTime(const Value& seconds);
  void showStatus();
  static std::vector<Line> linesOf(const Value& history);
  static void fillLine(Row& row, const Line& line);
  void act();
  void order(TextId question, const Message& command);
  std::string rules() const;

  // Everything the answers have told so far, merged by initData. The reward window is opened with
  // it too.
  Value patrol_;
  TableList<Line> log_{*this, "ListView", "logcell", fillLine, {.empty = "noPatrolYet"_text}};
};

void defSoldierPatrol::init() {
  closeOn({"close"});
  onClick("patrolBtn", [this] { act(); });
  onClick("awardBtn", [this] { act(); });
  onClick("awardIcon", [this] { openPatrolAward(patrol_); });
  onClick("descBtn", [this] { showDescTips(widget("descBtn"), rules()); });
  shows(build::MSG_GUARD_PATROL_INIT(), [this](const Value& patrol) { initData(patrol); });
  // The claim is sent from the reward window; its answer is celebrated here.
  onMessage(MsgType::MSG_GUARD_PATROL_GET, [] { wordEffect("EFFECT_WORD_PATROL"); });
}

void defSoldierPatrol::initData(const Value& patrol) {
  // Merged field by field, so an answer that brings only some fields leaves the others as they
  // were.
  for (const auto& [key, value] : patrol.fields()) patrol_.set(key, value);
  const int64_t most = patrol_["max"].toInt();
  // Shows the patrols that are left: with a "max" of 3 and 1 made, "2/3".
  setText("patrolTimes", fmt::format("{}/{}", most - patrol_["times"].toInt(), most));
  widget("awardIcon").setVisible(patrol_["items"].size() > 0);
  setText("awardNums", std::to_string(patrol_["items"].size()));
  setText("Text_Max", formatText("outOf"_text, me::formatThousands(patrol_["armyTotal"].toNumber()),
                                 me::formatThousands(patrol_["armyMax"].toNumber())));
  // Looks at the new answer and not at patrol_, where the seconds of an earlier answer remain;
  // those would start the clock again from an outdated value. The merge has to come first, because
  // showTime reads the status from patrol_.
  if (patrol.has("countdown")) showTime(patrol["countdown"]);
  showStatus();
  log_.setRecords(linesOf(patrol_["history"]));
}

/// How long it takes, until it begins.
void defSoldierPatrol::showTime(const Value& seconds) {
  auto& time = widget<Text>("ntime");
  // The same number has two meanings: before the start it is the length of a patrol and stands
  // still, afterwards it is the time left and runs down.
  if (patrol_["status"].toInt() != idle) return countDown(time, Deadline::seconds(seconds));
  // A countdown still running on this label would write over the fixed time.
  stopCountdown(time);
  time.setText(me::formatTimeLeft(seconds.toNumber()));
}

void defSoldierPatrol::showStatus() {
  struct Look {
    TextId caption;
    const char* picture;
    TextId text;
  };
  constexpr Look looks[] = {{"sendOut"_text, "ui_ty_button_lv_213x63.png", "waiting"_text},
                            {"callBack"_text, "ui_ty_button_cheng_213x63.png", "onPatrol"_text},
                            {"claimRewards"_text, "ui_ty_button_cheng_213x63.png", "backHome"_text}};
  const int64_t status = patrol_["status"].toInt();
  // A status outside the table would read past its end, so the window keeps its former look.
  if (status < idle || status > backHome) return;
  const Look& look = looks[status];
  widget("statuspanel").setVisible(status != idle);
  setText("statusTxt", look.text);
  auto& button = widget<Button>("patrolBtn");
  button.setTitle(look.caption);
  button.setPictures(look.picture);
  // The two buttons take turns: this one sends out and calls back, the other claims once the
  // guards are home.
  button.setVisible(status != backHome);
  widget("awardBtn").setVisible(status == backHome);
}

/// What the better patrols are worth.
std::string defSoldierPatrol::rules() const {
  std::string text;
  for (size_t i = 0; i < 3; i++) {
    const Value& rule = patrol_["defs"][i];
    // Fills the level and the value of one rule into the "#" marks of the text.
    text += me::fillMarks("patrolFindsFromLevel"_text, "#", {rule["lv"], rule["per"]}) + "\n";
  }
  return text + me::fillMarks("patrolFindsAtLeast"_text, "#", {patrol_["base"]});
}

/// An entry with several items takes a line for each; only the first says when.
std::vector<defSoldierPatrol::Line> defSoldierPatrol::linesOf(const Value& history) {
  std::vector<Line> lines;
  for (const Value& entry : history.items()) {
    enum : int64_t { setOut = 1, calledBack = 3, cameBack = 4 };
    const int64_t kind = entry["id"].toInt();
    // Other kinds leave this empty, which marks the entry as one told by its items.
    TextId told = kind == setOut       ? "guardsHaveSetOut"_text
                  : kind == cameBack   ? "guardsAreBack"_text
                  : kind == calledBack ? "guardsWereCalledBack"_text
                                       : "";
    std::string date = timeAgoText(entry["time"].toNumber());
    const Value& items = entry["record"];
    // Runs at least once, so an entry without items, such as a departure, still gets its line.
    for (size_t i = 0; i < std::max<size_t>(items.size(), 1); i++) {
      const Value& item = cfgStore().row(CfgType::ETC, items[i][0]);
      std::string text = told;
      // An item is a pair of id and number; its name takes the colour of its quality.
      if (!told && items.size() > 0)
        text = formatText("colouredItems"_text, qualityColorHex(item["quality"].toInt()),
                          item["name"].toText(), me::formatThousands(items[i][1].toNumber()));
      // The exchange empties the date after its first use: three items give one line with the date
      // and two without.
      lines.push_back({std::exchange(date, ""), std::move(text)});
    }
  }
  return lines;
}

void defSoldierPatrol::fillLine(Row& row, const Line& line) {
  row.self<Image>().setPicture(row.index % 2 ? "lingzhu_beijing_huadong_2.png" : "alliance_alpha_bg.png");
  row.setText("dateTxt", line.date);
  // The line carries colour markup, so it needs a rich text label in place of a plain one.
  row.widget("text").make<richTextLabel>(line.markup).setPins({.edges = Pins::left});
}

// ---------------------------------------------------------------- orders

void defSoldierPatrol::act() {
  // Home means claiming, on patrol means calling back, and otherwise a patrol is sent out. The
  // last needs guards, so with none the player is taken to the assignment instead.
  const int64_t status = patrol_["status"].toInt();
  if (status == backHome) return openPatrolAward(patrol_);
  if (status == onPatrol) return order("askCallPatrolBack"_text, build::MSG_GUARD_PATROL_STOP());
  if (patrol_["armyTotal"].toInt() == 0) {
    showTip("chooseGuardsFirst"_text);
    return assignGuards();
  }
  order("askSendPatrol"_text, build::MSG_GUARD_PATROL_START());
}

void defSoldierPatrol::order(TextId question, const Message& command) {
  // Captures the command by copy, because the player answers after this method has returned and
  // the caller's message is gone.
  confirmThen(question, own([command] { sendCommand(command); }));
}

}  // namespace

void openGuardPatrol() { winMgr::openOnce<defSoldierPatrol>(); }

static const Ways ways{{"xunluowin", openGuardPatrol}};
