/*
 * Draws a skin into widgets of the window that is passed in, so several windows can share it.
 * showSkin picks the still pictures of city and totem, showFigures sets the moving ones, and
 * showSkills lists a totem's skills. It can be called again on the same window: icons are
 * replaced, and a figure that is already there moves on undisturbed.
 */
#include "lord/looks/skinView.h"

#include "common/effects/mAnimation.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "model/text.h"
#include "rules/icons.h"

namespace {

/// What a totem can do for the player.
class totemSkill final : public View {
 public:
  using View::View;
  void setSkill(const Value& skill) {
    setText("Text_title", skill["skillname"].toText());
    setText("Text_desc", skill["skilldesc"].toText());
    widget<Image>("Image_skill").setPicture(heroSkillIcon(skill["skillicon"]));
  }

 private:
  void init() override { closeOn({"close", "Button_use", "fixLayout"}); }
};

void showSkills(View& window, const Value& level) {
  Node& place = window.widget("Node_Ani");
  // Icons of the last call go first, or they would pile up. An empty level thus just clears the
  // place.
  place.removeChildren();
  const std::string ids = level["skill"].toText();
  for (const std::string_view id : me::splitStr(ids, ',')) {
    const Value& skill = cfgStore().row(CfgType::HERO_SKILL, id);
    if (!skill) continue;
    auto& icon = place.make<Image>(heroSkillIcon(skill["skillicon"]));
    icon.setSize({68, 68});
    icon.onClick([skill] { winMgr::openOnce<totemSkill>([&](totemSkill& tip) { tip.setSkill(skill); }); });
  }
}

/// Makes what moves there, or null if that moves already or nothing does.
template <class T>
T* moveOn(Node& place, const std::string& name) {
  // The name of the first child tells what stands there. If it is the same, nothing is made anew,
  // so a redraw doesn't start the movement over.
  if (!place.children().empty() && place.children()[0]->name() == name) return nullptr;
  place.removeChildren();
  if (name.empty()) return nullptr;
  T& made = place.make<T>(name);
  made.setName(name);
  return &made;
}

/// The lord as he marches, with what follows him.
void showFigures(View& window, const skinData& skin) {
  constexpr int64_t companion = 212;  // an army skin that leaves the lord as he is
  const Value& level = levelOf(skin);
  const int64_t type = typeOf(skin);
  const auto show = [&window](std::string_view place, const std::string& name) {
    if (auto* figure = moveOn<mAnimation>(window.widget(place), name))
      figure->playAction(ACTION_MOVE, DIR_DOWN_LEFT);
  };
  std::string lord = level["lord"].toText();
  // An adornment, or the companion, is shown with the lord of the army skin now worn, not one of
  // its own.
  if (type == SKIN_ADORNMENT || skin.id == companion)
    lord = cfgStore().row(CfgType::SKIN_STRENGTHEN, looksState().armySkin.toInt())["lord"].toText();
  // From SKIN_ADORNMENT on there is always a lord, the plain one if need be. For lower types an
  // empty name leaves the place empty.
  if (type >= SKIN_ADORNMENT && lord.empty()) lord = "lord";
  show("Node_Ani_Army", lord);
  show("Node_Ani_Follow", level["follow"].toText());
  if (auto* plate = moveOn<AnimNode>(window.widget("Node_Ani_Nameplate"), level["nameplate"].toText()))
    plate->play("Animation1");
}

}  // namespace

void showSkin(View& window, const skinData& skin, const Value& level) {
  constexpr int64_t plainLook = 100;
  const int64_t type = typeOf(skin), worn = looksState().adornment.toInt();
  auto &city = window.widget<Image>("icon"), &totem = window.widget<Image>("totom");
  city.setVisible(type <= SKIN_TOTEM);
  totem.setVisible(type == SKIN_TOTEM);
  // A city skin shows its own city. A totem is shown beside the city the player wears, or row 100
  // if `worn` is 0.
  if (type <= SKIN_TOTEM)
    city.setPicture(citySkinPicture(type == SKIN_CITY
                                        ? levelOf(skin)
                                        : cfgStore().row(CfgType::SKIN_STRENGTHEN, worn ? worn : plainLook)));
  if (type == SKIN_TOTEM) totem.setPicture(totemPicture(levelOf(skin)));
  showFigures(window, skin);
  // Skills follow the level passed in, while the totem's picture follows the skin's own level, so
  // a caller can preview the skills of the next one.
  showSkills(window, type == SKIN_TOTEM ? level : Value());
}
