#include "common/blocks/TabBar.h"
#include "common/request.h"
#include "hero/cards/cards.h"
#include "hero/forts/pages.h"
#include "hero/hero.h"
#include "protocol/build.h"

namespace {

/// The heroes of forts: their trials, the cards that they give, and their soldiers.
class fortGeneralView final : public View {
 public:
  using View::View;
  void setFort(int64_t id) {
    fort_ = id;
    show(heroes);
  }

 private:
  enum Page { heroes, cards, soldiers };

  void init() override {
    closeOn({"close", "fixLayout"});
    using enum MsgType;
    onMessage(WORLD_FORT_HERO_IDENTIFY_LIST, [this] {
      if (tabs_.selected() != cards) show(cards);
    });
    onMessage(WORLF_FORT_HERO_SOLDIER, [this] { show(soldiers); });
    shows(build::WORLD_FORT_HERO_GENERAL(), {}, {.isKnown = true});  // trials go on while the link is broken
  }
  /// Two of the pages open with the server's answer.
  bool ask(int page) {
    if (page == cards) request(build::WORLD_FORT_HERO_IDENTIFY_LIST());
    if (page == soldiers) request(build::WORLF_FORT_HERO_SOLDIER());
    return page == heroes;
  }
  void show(int page) {
    tabs_.select(page);
    Node& place = widget("Panel_bottom");
    place.removeChildren();
    Node& shown = place.add(page == heroes  ? makeFortHeroes(fort_)
                            : page == cards ? makeHeroCards()
                                            : makeFortRecruits());
    if (page == cards)
      viewOn<View>(shown).shows(build::WORLD_FORT_HERO_IDENTIFY_LIST(), {}, {.isKnown = true});
  }

  int64_t fort_ = 0;
  TabBar tabs_{*this,
               {"Button_fort", "Button_general", "Button_order"},
               [this](int page) { show(page); },
               {.allow = [this](int page) { return ask(page); }}};
};

}  // namespace

void openFortGeneral(int64_t fortId) {
  request(build::WORLD_FORT_HERO_GENERAL(), ownerless([fortId](const Value&) {
            winMgr::openOnce<fortGeneralView>([fortId](fortGeneralView& view) { view.setFort(fortId); });
          }),
          {.answer = MsgType::WORLD_FORTRESS_FAMILY_INIT});
}
