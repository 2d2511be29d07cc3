#include "common/Client.h"
#include "common/Shown.h"
#include "common/blocks/TabBar.h"
#include "hero/cards/cards.h"
#include "hero/forts/pages.h"
#include "hero/hero.h"
#include "protocol/build.h"

namespace {

/// The heroes of forts: their trials, the cards that they give, and their soldiers.
class fortGeneralView final : public View {
 public:
  using View::View;
  void setFort(int64_t id) { fort_ = id; }

 private:
  enum Page { heroes, cards, soldiers };

  void init() override {
    closeOn({"close", "fixLayout"});
    shows(build::WORLD_FORT_HERO_GENERAL(),
          [this](const Value&) {
            if (tabs_.selected() < 0) open(heroes);
          },
          {.answer = MsgType::WORLD_FORTRESS_FAMILY_INIT});  // comes after the heroes
  }
  /// The page comes once it has been told what it shows.
  void open(int page) {
    client().shown->open(page == heroes  ? makeFortHeroes(fort_)
                         : page == cards ? makeHeroCards()
                                         : makeFortRecruits(),
                         own([this, page](std::unique_ptr<Node> shown) {
                           tabs_.select(page);
                           widget("Panel_bottom").removeChildren();
                           widget("Panel_bottom").add(std::move(shown));
                         }));
  }

  int64_t fort_ = 0;
  TabBar tabs_{*this, {"Button_fort", "Button_general", "Button_order"}, {}, {.allow = [this](int page) {
                 open(page);
                 return false;
               }}};
};

}  // namespace

void openFortGeneral(int64_t fortId) {
  winMgr::openOnce<fortGeneralView>([fortId](fortGeneralView& view) { view.setFort(fortId); });
}
