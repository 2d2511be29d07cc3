/*
 * Rolls a new skill for a rune and lets the player swap it for the present one. Rolling and taking
 * are two separate requests: the rune carries the present skill in `runeSkillId` and the rolled
 * one in `nextRuneSkillId`. The handlers of the answers only show a tip; the skills on display are
 * drawn by refresh, which setData registers.
 */
#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "items/items.h"
#include "model/constants.h"
#include "protocol/build.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// The skill of an awakened rune is rolled anew; the player decides which one it keeps.
class runeSkillReset final : public View {
 public:
  using View::View;
  void setData(const Rune& rune, Callback<void()> toStones) {
    rune_ = rune;
    toStones_ = std::move(toStones);
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void showSkill(int number, int64_t id);

  Rune rune_;
  Callback<void()> toStones_;
};

void runeSkillReset::init() {
  closeOn({"close", "fixLayout"});
  onClick("resetBtn", [this] {
    // The price of one stone stands here and in the "/1" that refresh writes; both must change
    // together.
    if (ownedMaterial(LUCKY_STONE) < 1) return showTip("noLuckyStones"_text);
    request(build::RUNE_SKILL_RESET(rune_->id, false), [](const Value&) { showTip("honourReset"_text); });
  });
  onClick("replaceBtn", [this] {
    confirmThenSend("askTakeNewSkill"_text, build::RUNE_SKILL_REPLACE(rune_->id), "",
                    [](const Value&) { showTip("newSkillTaken"_text); });
  });
  onClick("addBtn", [this] {
    toStones_();
    close();
    openWaysToGet(LUCKY_STONE);
  });
}

void runeSkillReset::refresh() {
  constexpr Color enough{121, 255, 44};
  // Fetched anew each time, as a roll or a swap changes the skill ids of the rune.
  rune_ = currentRune(rune_);
  showSkill(1, rune_->runeSkillId);
  showSkill(2, rune_->nextRuneSkillId);
  // The id 0 means that no skill has been rolled, so there is nothing to take.
  me::setBtnEnabled(widget("replaceBtn"), rune_->nextRuneSkillId != 0);
  const int64_t stones = ownedMaterial(LUCKY_STONE);
  setText("luckyStone1", std::to_string(stones));
  widget("luckyStone1").setColor(stones ? enough : COLOR_RED);
  setText("luckyStone2", "/1");
}

// `number` picks the half of the window: 1 for the present skill, 2 for the rolled one. It is
// appended to the widget names, as in "skillName2".
void runeSkillReset::showSkill(int number, int64_t id) {
  const Value& skill = cfgStore().row(CfgType::RUNE_SKILL, id);
  const std::string n = std::to_string(number);
  showRuneSkill(*this, "skill" + n, skill);
  setText("skillName" + n, skill["name"].toText());
  setText("skillDesc" + n, skill["desc"].toText());
}

}  // namespace

void openRuneSkill(const Rune& rune, Owned<void()> toStones) {
  winMgr::openOnce<runeSkillReset>(
      [&](runeSkillReset& window) { window.setData(rune, std::move(toStones)); });
}
