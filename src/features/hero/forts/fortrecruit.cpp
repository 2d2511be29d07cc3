/*
 * Requests the heroes who offer soldiers and lays them out as a grid, with those the player can
 * already recruit from in front. A single test, isFriend, decides the order, the colours, whether
 * the button or the demand is seen, and what a tap does, so the four agree. Both sides of that
 * test come from configuration rows, which are found by the `id` and the `sd` of the record.
 */
#include "common/blocks/Stars.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "engine/ui/Image.h"
#include "hero/forts/pages.h"
#include "model/formatText.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// The heroes who offer soldiers to their friends.
class fortrecruit final : public View {
 public:
  using View::View;

 private:
  using Hero = std::shared_ptr<const fortHeroSoldierData>;

  static const Value& hero(const Hero& one) { return cfgStore().row(CfgType::HERO, one->id); }
  static const Value& offer(const Hero& one) { return cfgStore().row(CfgType::MIRACLE_RECTUIT_DEF, one->sd); }
  // Reaching the demanded level is enough: with a demand of 3, a hero of level 3 passes and one of
  // level 2 does not.
  static bool isFriend(const Hero& one) {
    return hero(one)["level"].toInt() >= offer(one)["needherolevel"].toInt();
  }

  void init() override {
    shows(build::WORLF_FORT_HERO_SOLDIER());
    shows([this] {
      auto heroes = heroState().fortHeroSoldierList;
      // Works on a copy, so the shared list keeps its order. The partition is stable: heroes A, B,
      // C of whom only B is a friend become B, A, C.
      std::ranges::stable_partition(heroes, isFriend);
      heroes_.setRecords(std::move(heroes));
    });
  }

  GridList<Hero> heroes_{
      *this,
      "list",
      "Right_hero_cell",
      [](Row& row, const Hero& one) {
        const bool recruits = isFriend(one);
        auto& head = row.widget<Image>("img_hero");
        head.setPicture(heroHeadIcon(hero(one)["icon"]));
        head.setGrey(!recruits);
        row.setText("hero_name", hero(one)["name"].toText());
        row.setText("hero_friendly", formatText("plainValue"_text, hero(one)["leveltxt"].toText()));
        row.setText("hero_Recruit_soldier", offer(one)["daytxt"].toText());
        row.widget("hero_name").setColor(recruits ? Color{214, 167, 39} : Color{182, 182, 182});
        row.widget("hero_Recruit_soldier").setColor(recruits ? Color{229, 215, 172} : Color{182, 182, 182});
        row.widget("Button_Recurit").setVisible(recruits);
        row.widget("need_level").setVisible(!recruits);
        row.setText("need_level", formatText("needsFriendship"_text, offer(one)["herolvtxt"].toText()));
        showHalfStars(row.widget("Panel_star"), hero(one)["qijistar"].toInt(), recruits);
      },
      {.tap =
           [](Row&, const Hero& one) {
             isFriend(one) ? openFortSoldiers(*one) : showTip("friendshipTooLow"_text);
           },
       .empty = "noHeroAtForts"_text}};
};

}  // namespace

std::unique_ptr<Node> makeFortRecruits() {
  auto page = engine().layouts.load("fortrecruit");
  viewOn<fortrecruit>(*page);
  return page;
}
