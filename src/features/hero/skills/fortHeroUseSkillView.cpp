/*
 * Describes one skill and lets the player use it. The button sends the command, and the window
 * closes when the message about its use comes back. In between, refresh redraws everything from
 * the latest record of the skill, and each countdown calls it again when it ends, so the button
 * and the texts change without the window being reopened.
 */
#include "common/blocks/Stars.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/me.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "hero/skills/skills.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

class fortHeroUseSkillView final : public View {
 public:
  using View::View;
  void setSkill(std::shared_ptr<const heroSkillData> skill) {
    // Has to be set before refresh is registered, because refresh reads the id through it.
    skill_ = std::move(skill);
    shows([this] { refresh(); });
  }

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onClick("Button_use", [this] {
      widget("Button_use").lockClicks(1);  // it may fail, and can then be tried again
      sendCommand(build::WORLD_FORT_HERO_USE_SKILL(skill_->id));
    });
    onMessage(MsgType::WORLD_FORT_HERO_USE_SKILL, [this] { close(); });
    // Some act on a place of the map.
    onMessage(MsgType::WORLD_POINT, [](const Value& c) {
      if (c["fromSkill"].toInt() == 1) gotoTile(me::tileOf(c));
    });
  }
  void refresh();
  void showTotem();

  std::shared_ptr<const heroSkillData> skill_;
};

void fortHeroUseSkillView::refresh() {
  const HeroState& known = heroState();
  // The lists may hold a newer record with the same id, with other times. If none of them has the
  // skill, the record at hand is kept.
  for (const auto* skills : {&known.heroSkillList, &known.totemSkillList, &known.worldSkillList})
    for (const auto& skill : *skills)
      if (skill->id == skill_->id) skill_ = skill;
  const Value& row = cfgStore().row(CfgType::HERO_SKILL, skill_->id);
  setText("Text_title", row["skillname"].toText());
  setText("Text_desc", row["skilldesc"].toText());
  widget<Image>("Image_skill").setPicture(heroSkillIcon(row["skillicon"]));
  showHeroStars(widget("Panel_star"), row["star"].toInt());
  // Whole hours, rounded down: 7200 gives 2, and 5400 gives 1.
  setText("Text_cdTips", formatText("restsAfterUse"_text, row["coldtime"].toInt() / 3600));

  constexpr int64_t ofTotem = 2;
  // Only rows of type 2 have a time to stand; it shows if the skill is endless or some of that
  // time is left.
  const bool stands = row["type"].toInt() == ofTotem && (skill_->endless || skill_->atime.left() > 0);
  widget("Text_Totem_Cd").setVisible(stands);
  if (stands) showTotem();

  // The countdown and the hint about the rest exclude each other, and the button works only when
  // the skill is not resting.
  const bool rests = skill_->tm.left() > 0;
  widget("Text_countDown").setVisible(rests);
  widget("Text_cdTips").setVisible(!rests);
  me::setBtnEnabled(widget("Button_use"), !rests);
  if (rests) countDown(widget<Text>("Text_countDown"), skill_->tm, {.onEnd = own([this] { refresh(); })});
}

/// How long it still stands.
void fortHeroUseSkillView::showTotem() {
  auto& text = widget<Text>("Text_Totem_Cd");
  // Comes first, as an endless totem needs no countdown.
  if (skill_->endless) return text.setText("standsForGood"_text);
  // When the time is up, refresh finds that the totem no longer stands and hides this text.
  countDown(
      text, skill_->atime,
      {.text =
           [](double seconds) { return formatText("standsForAnother"_text, me::formatTimeLeft(seconds)); },
       .onEnd = own([this] { refresh(); })});
}

}  // namespace

void openSkillUse(std::shared_ptr<const heroSkillData> skill) {
  winMgr::openOnce<fortHeroUseSkillView>([&](fortHeroUseSkillView& view) { view.setSkill(skill); });
}
