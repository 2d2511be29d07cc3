/*
 * Shows one hero's name, battle type, soldier kind, star ratings and skills, all read from
 * configuration tables by his id.
 */
#include "common/blocks/Stars.h"
#include "common/blocks/soldierSkills.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "hero/forts/pages.h"
#include "model/records/heroes.h"
#include "rules/soldierNames.h"

namespace {

/// What a hero is good at.
class fortHeroInfo final : public View {
 public:
  using View::View;
  void setHero(int64_t id) {
    // One id is used in both tables: the hero's row gives name and ratings, and the soldier row
    // gives his kind and skills.
    const Value &hero = cfgStore().row(CfgType::HERO, id),
                &soldier = cfgStore().row(CfgType::CFG_SOLDIER, id);
    setText("title", hero["name"].toText());
    setText("s_type_label", battleTypeName(hero["battletype"].toInt()));
    setText("hero_type", soldierSmallTypeNames(soldier["smallType"].toInt()));
    widget<Image>("s_icon").setPicture("shengjiang_bansheng_" + hero["icon"].toText() + ".png");
    // Each string names both a widget and a column, so the layout and the table have to agree on
    // it.
    for (const char* rating : {"hardstar", "bookstar", "qijistar"})
      showHalfStars(widget(rating), hero[rating].toInt());

    showSoldierSkills(widget("skill_panel"), soldier);
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

}  // namespace

void openFortHeroInfo(const fortHeroData& hero) {
  // Only the id is captured, so the callback does not hold on to the caller's record.
  winMgr::openOnce<fortHeroInfo>([id = hero.id](fortHeroInfo& info) { info.setHero(id); });
}
