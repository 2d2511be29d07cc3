/*
 * Slides in a strip of skills, sorted into three kinds by tabs, from which a skill can be opened
 * for use. The lists live in heroState(); refresh copies the one for the selected tab, pads it
 * with empty places and hands it to the table. Scrolling and paging both end in showArrows, which
 * keeps the two arrows in step with the offset. A touch outside slides the strip out again before
 * the window closes.
 */
#include "common/Client.h"
#include "common/Shown.h"
#include "common/blocks/Stars.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "hero/hero.h"
#include "hero/skills/skills.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// A strip at the lower edge with the skills that the player can use. The next touch beside it sends it away.
class fortHeroSkillPanel final : public View {
 public:
  using View::View;

 private:
  using Skill = std::shared_ptr<const heroSkillData>;
  using Skills = std::vector<Skill> HeroState::*;
  // The index is that of the tab, so the order has to match the boxes in tabs_.
  static constexpr Skills kinds[] = {&HeroState::heroSkillList, &HeroState::totemSkillList,
                                     &HeroState::worldSkillList};

  void init() override;
  void onEnter() override;
  void refresh();
  void page(double by);
  void showArrows();
  void leave();

  Node& panel_ = widget("Panel_heroSkill");
  // The callback uses skills_, which is declared later, so no tab may be selected before the view
  // has been built. A change of tab starts the strip from its beginning.
  TabBar tabs_{*this, {"cbox1", "cbox2", "cbox3"}, [this](int) {
                 refresh();
                 skills_.table().scrollTo({});
               }};
  /// Places without a skill are locked.
  TableList<Skill> skills_{
      *this, "Panel_skillScoll", "Panel_skillSample", [](Row& row, const Skill& skill) {
        row.widget("Panel_locked").setVisible(!skill);
        row.widget("Panel_unlocked").setVisible(skill != nullptr);
        // Empty places are null pointers and have to leave before the id is read.
        if (!skill) return;
        const Value& def = cfgStore().row(CfgType::HERO_SKILL, skill->id);
        row.widget<Button>("Button_heroSkill").setPictures(heroSkillIcon(def["skillicon"]));
        row.onClick("Button_heroSkill", [skill] { openSkillUse(skill); }).setSwallows(false);
        showHeroStars(row.widget("Panel_stars"), def["star"].toInt(), 20);
        Node& rests = row.widget("Image_skillCD");
        // The cover and its countdown appear only while the skill rests; the end of the countdown
        // takes the cover away without a refresh.
        rests.setVisible(skill->tm.left() > 0);
        if (rests.visible())
          countDown(row.widget<Text>("Text_countDown"), skill->tm,
                    {.onEnd = row.own([&rests] { rests.setVisible(false); })});
      }};
};

void fortHeroSkillPanel::init() {
  // The height of the strip serves as the width of one step. The offset falls towards the right:
  // with a height of 100, a step to the right leads from 0 to -100.
  const double slot = widget("Panel_skillScoll").size().height;
  onClick("Button_left", [this, slot] { page(slot); });
  onClick("Button_right", [this, slot] { page(-slot); });
  skills_.table().onScroll(own([this] { showArrows(); }));
  shows(build::WORLD_FORT_HERO_SKILL_LIST());
  shows([this] { refresh(); });
  // The window for using a skill lies outside the strip, so touches meant for it must not send the
  // strip away.
  panel_.onTouchOutside(own([this] {
    if (!winMgr::getWindow("fortHeroUseSkillView")) leave();
  }));
}

void fortHeroSkillPanel::onEnter() {
  // The position in the layout is the goal. The start lies lower by the height of the panel and 20
  // more, the same way that leave goes back.
  const Vec2 up = panel_.position(), down = up - Vec2{0, panel_.size().height + 20};
  panel_.setPosition(down);
  panel_.run(Action::moveTo(0.2, up, Ease::out));
}

void fortHeroSkillPanel::refresh() {
  // Negative until a tab is chosen. With no hero skills but two totem skills, tab 1 is selected;
  // with none of any kind, tab 0. Later refreshes keep the tab, even if its list has become empty.
  if (tabs_.selected() < 0) {  // the first kind of which there are any
    const auto first = std::ranges::find_if(kinds, [](Skills kind) { return !(heroState().*kind).empty(); });
    tabs_.select(first == std::end(kinds) ? 0 : int(first - kinds));
  }
  constexpr size_t places = 6;
  // A copy, so the padding does not reach the shared state. Two skills become six places with four
  // null pointers, while eight skills stay eight.
  std::vector<Skill> skills = heroState().*kinds[tabs_.selected()];
  skills.resize(std::max(places, skills.size()));
  skills_.setRecords(std::move(skills));
  showArrows();
}

void fortHeroSkillPanel::page(double by) {
  skills_.table().scrollTo(skills_.table().offset() + Vec2{by, 0}, 0.2);
  // Waits slightly longer than the 0.2 s of the scroll, so that the arrows are judged by the final
  // offset.
  after(0.25, [this] { showArrows(); });
}

void fortHeroSkillPanel::showArrows() {
  // The margin of 1 keeps a tiny remainder of a scroll from enabling the arrow at the very
  // beginning.
  me::setBtnEnabled(widget("Button_left"), skills_.table().offset().x < -1);
  me::setBtnEnabled(widget("Button_right"), !skills_.table().atEnd());
}

void fortHeroSkillPanel::leave() {
  // Keeps further touches from starting the slide a second time before the window closes.
  node().setEnabled(false);
  panel_.run(Action::sequence(
      {Action::moveBy(0.1, {0, -panel_.size().height - 20}), Action::call(own([this] { close(); }))}));
}

}  // namespace

void openHeroSkills() {
  if (winMgr::getWindow<fortHeroSkillPanel>()) return;
  client().shown->open(makeView<fortHeroSkillPanel>().release(), [](std::unique_ptr<Node> panel) {
    winMgr::addWindow(std::move(panel), className<fortHeroSkillPanel>());
  });
}
