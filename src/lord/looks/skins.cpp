/*
 * Finds the player's skins and turns them into pictures and skill icons. A skin's id leads to its
 * CITY_SKIN row, whose type picks the player's map that holds it; its `strengthen` leads to the
 * SKIN_STRENGTHEN row with the icon and the skills. showSkin brings these together in a window
 * that has the widgets "icon", "totom" and "Node_Ani".
 */
#include "lord/looks/skins.h"

#include "common/icons.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/records/looks.h"
#include "model/text.h"

namespace {

const ById<skinData>* maps(int64_t type) {
  const PlayerData& u = user();
  // In the order of the type numbers, as the index is the type minus one.
  const ById<skinData>* all[] = {&u.citySkinDatas, &u.citySkinTotemDatas, &u.citySkinArmyDatas,
                                 &u.citySkinMarchDatas};
  // A type outside the range is moved to its nearer end, so below SKIN_CITY the city skins are
  // read.
  return all[std::clamp<int64_t>(type, SKIN_CITY, SKIN_ARMY) - 1];
}

/// `level`: a SKIN_STRENGTHEN row.
std::string cityPicture(const Value& level) {
  // An icon of 0 means that the look has no picture of its own: the city then shows the town
  // centre of its era, or nothing while there is no centre. An icon of 7 gives "cityskin7_1.png".
  if (level["icon"].toInt() != 0) return "cityskin" + level["icon"].toText() + "_1.png";
  return user().centerBuild ? getEraIcon(user().centerBuild->getDef()) : "";
}
std::string totemPicture(const Value& level) { return "skin" + level["icon"].toText() + ".png"; }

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
  // The same window can show one skin after another, so the icons of the last one go first.
  place.removeChildren();
  // Kept in a variable because the loop's ids are views and need a text that outlives them.
  const std::string ids = level["skill"].toText();
  for (const std::string_view id : me::splitStr(ids, ',')) {
    const Value& skill = cfgStore().row(CfgType::HERO_SKILL, id);
    // An id without a row in the table is passed over, and the others still get their icons.
    if (!skill) continue;
    auto& icon = place.make<Image>(heroSkillIcon(skill["skillicon"]));
    icon.setSize({68, 68});
    // The skill is captured by value, as the tap comes long after this loop has ended.
    icon.onClick([skill] { winMgr::openOnce<totemSkill>([&](totemSkill& tip) { tip.setSkill(skill); }); });
  }
}

}  // namespace

std::vector<std::shared_ptr<skinData>> skinsOf(int64_t type) {
  std::vector<std::shared_ptr<skinData>> skins;
  for (const auto& [id, skin] : *maps(type)) skins.push_back(skin);
  // In ascending order of the SKIN_STRENGTHEN row that each skin has reached, not of the skin's
  // id.
  std::ranges::sort(skins, {}, [](const auto& skin) { return skin->strengthen; });
  return skins;
}

// The table gives the type, and the type the map to look in. The result is null if the player has
// no record of that skin.
std::shared_ptr<skinData> findSkin(int64_t id) {
  return (*maps(cfgStore().row(CfgType::CITY_SKIN, id)["type"].toInt()))[id];
}
int64_t typeOf(const skinData& skin) { return cfgStore().row(CfgType::CITY_SKIN, skin.id)["type"].toInt(); }
const Value& levelOf(const skinData& skin) {
  return cfgStore().row(CfgType::SKIN_STRENGTHEN, skin.strengthen);
}

std::string skinPicture(const skinData& skin) {
  const Value& level = levelOf(skin);
  switch (typeOf(skin)) {
    case SKIN_CITY:
      return cityPicture(level);
    case SKIN_TOTEM:
      return totemPicture(level);
    default:
      return "armyskin_" + level["icon"].toText() + ".png";
  }
}

// `level` decides only which skills are shown. The pictures come from the level that the skin
// itself has, so a caller can show the skills of another level beside them.
void showSkin(View& window, const skinData& skin, const Value& level) {
  constexpr int64_t plainLook = 100;
  const int64_t type = typeOf(skin), worn = user().adornment.toInt();
  auto &city = window.widget<Image>("icon"), &totem = window.widget<Image>("totom");
  city.setVisible(type <= SKIN_TOTEM);
  totem.setVisible(type == SKIN_TOTEM);
  // A totem is drawn together with a city: the one the player wears, or row 100 if his adornment
  // is 0. Types above SKIN_TOTEM show neither of the two pictures.
  if (type <= SKIN_TOTEM)
    city.setPicture(cityPicture(type == SKIN_CITY
                                    ? levelOf(skin)
                                    : cfgStore().row(CfgType::SKIN_STRENGTHEN, worn ? worn : plainLook)));
  if (type == SKIN_TOTEM) totem.setPicture(totemPicture(levelOf(skin)));
  // Called for other types too, with an empty value, so that a totem's icons don't stay behind.
  showSkills(window, type == SKIN_TOTEM ? level : Value());
}
