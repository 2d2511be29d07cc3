/*
 * Fills the parts that windows about hero cards share: the bonuses and the skills of one card,
 * each compared with the next level. Both functions empty the given node and build its rows anew
 * from the configuration tables, so they can be called again for another card. A skill cell either
 * opens a comparison on a tap or explains itself while held, depending on whether a row is found
 * that raises the skill.
 */
#include "common/blocks/Stars.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "hero/cards/cards.h"
#include "hero/heldTip.h"
#include "model/CfgStore.h"
#include "model/text.h"
#include "rules/icons.h"

const Value& nextBook(const Value& row) { return cfgStore().row(CfgType::HERO_BOOK_TYPE, row["nextbookid"]); }

void showBookBonuses(Node& place, const Value& row) {
  place.removeChildren();
  const Value& next = nextBook(row);
  for (const auto& [title, key] : {std::pair{"heroAttack"_text, "atkplus"},
                                   {"heroDefence"_text, "defplus"},
                                   {"heroDamage"_text, "dmgplus"}}) {
    View& line = viewOn<View>(place.add(engine().layouts.load("bookBonus")));
    line.setText("text_name", title);
    line.setText("Text_pre", me::formatThousands(row[key].toNumber()));
    line.setText("Text_next", me::formatThousands(next[key].toNumber()));
    // At the last level there is no next row, so the arrow and the next value are hidden and only
    // the present value stays.
    for (const char* part : {"Image_up", "Text_next"}) line.widget(part).setVisible(bool(next));
  }
}

/// Of a well-raised card: the HERO_BOOK_TYPE row that makes another skill of this one; 0 if none does.
static int64_t rowThatRaises(const Value& row, std::string_view skill) {
  constexpr int64_t comparesFrom = 8;
  if (row["herobooklv"].toInt() < comparesFrom) return 0;
  for (const Value& other : cfgStore()[CfgType::HERO_BOOK_TYPE].items())
    if (other["herobookid"].toInt() == row["herobookid"].toInt()) {
      const std::string raised = other["skilltips"].toText();
      // "skilltips" must name at least two skills, of which the first is the one that is raised:
      // "101,205" matches skill 101, while "101" alone does not. The first matching row of the
      // same book wins.
      if (const auto skills = me::splitStr(raised, ','); skills.size() > 1 && skills[0] == skill)
        return other["id"].toInt();
    }
  return 0;
}

void showBookSkills(Node& place, const Value& row, bool compares) {
  place.removeChildren();
  const Value& next = nextBook(row);
  const std::string skills = row["showskill"].toText(), raised = next["skilltips"].toText();
  for (const std::string_view entry : me::splitStr(skills, ',')) {
    // An entry is a skill id and a mark, split by a slash: "101/1" is learnt, "101/0" and a bare
    // "101" are not.
    const auto parts = me::splitStr(entry, '/');
    const Value& skill = cfgStore().row(CfgType::HERO_SKILL, parts[0]);
    if (!skill) continue;
    const bool isLearnt = parts.size() > 1 && parts[1] != "0", isPassive = skill["skilltype"].toInt() == 2;
    View& cell = viewOn<View>(place.add(engine().layouts.load("bookSkill")));
    // The cell has been added already, so the first one gets 0. Entries without a skill row are
    // skipped before this and leave no gap in the numbers.
    cell.node().tag = int64_t(place.children().size()) - 1;
    auto& icon = cell.widget<Image>("Image_skill");
    icon.setPicture(heroSkillIcon(skill["skillicon"]));
    icon.setGrey(!isLearnt);
    cell.setText("Text_name", skill["skillname"].toText());
    cell.widget("Text_nextOpen").setVisible(next["openskill"].toText("0") == parts[0]);
    // Compares with the first id of the list. Without a comma find() returns npos and substr()
    // keeps the whole text.
    cell.widget("Text_nextStar").setVisible(raised.substr(0, raised.find(',')) == parts[0]);
    auto& aura = cell.widget<AnimNode>("Panel_skillAni");
    aura.setVisible(isPassive);
    if (isPassive) aura.setAnim(isLearnt ? "shenjiang_jineng_hong" : "shenjiang_jineng_an");
    if (isLearnt) showHeroStars(cell.widget("Panel_star"), skill["star"].toInt());

    // 0 means that there is nothing to compare, and the cell falls back to the explanation.
    const int64_t becomes = compares ? rowThatRaises(row, parts[0]) : 0;
    if (becomes)
      cell.onClick("Image_skill", [becomes] { openSkillLevelUp(becomes); });
    else
      explainWhileHeld(icon, {icon.picture(), skill["skillname"].toText(), skill["skilldesc"].toText()});
  }
}
