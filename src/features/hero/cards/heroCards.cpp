/*
 * Shows a player's hero cards as a row of heads, with the chosen card's state, bonuses, skills or
 * forts beside them. The selection held by heads_ drives everything: a tap or a new card list
 * settles it first, and showCard then redraws from it. Button presses send requests or open
 * windows for the selected card, while the visible state comes from heroState(). The same page can
 * be embedded through makeHeroCards or opened in a window of its own, and a further small window
 * adds up the bonuses of active cards.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/Stars.h"
#include "common/blocks/TableList.h"
#include "common/effects/effectAni.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "hero/cards/cards.h"
#include "hero/forts/heroForts.h"
#include "hero/hero.h"
#include "model/formatText.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "world/world.h"

namespace {

/// What all activated cards give together.
class heroBonusSum final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    shows([this] {
      // The sum is taken inside the callback, so each run reads the current card list instead of a
      // figure kept from the opening.
      const auto sum = heroState().worldIdentifyList.getActiveBonus();
      setText("Text_attack_attack", me::formatThousands(sum.attack));
      setText("Text_attack_defense", me::formatThousands(sum.defense));
      setText("Text_attack_damage", me::formatThousands(sum.damage));
    });
  }
};

class heroCards final : public View {
 public:
  using View::View;

 private:
  using Book = std::shared_ptr<const heroBookData>;

  /// It stays while the card rises.
  static Value heroOf(const Book& book) { return book->getDef()["herobookid"]; }
  void init() override;
  void showCard();
  void showForts(int64_t herotype);

  int64_t usedCard_ = 0;  // whose bonuses and skills are shown

  TableList<Book> heads_{*this,
                         "ImageView_up",
                         "Panel_HeroHead",
                         [](Row& row, const Book& book) {
                           const Value& def = book->getDef();
                           const bool isUsed = book->herobookStatus == Hero_Using;
                           // The first level counts as not raised: level 1 gives 0 and hides the
                           // badge below, level 3 shows "+2".
                           const int64_t raised = def["herobooklv"].toInt() - 1;
                           auto& head = row.widget<Image>("Image_head");
                           head.setPicture(heroHeadIcon(def["herobookicon"]));
                           head.setGrey(!isUsed);
                           showHalfStars(row.widget("Panel_stars"),
                                         heroState().worldIdentifyList.getBookStars(book->defId), isUsed, 18);
                           row.widget("Image_buttum").setVisible(isUsed && raised > 0);
                           row.setText("Text_lv", fmt::format("+{}", raised));
                           row.widget("Image_activiting").setVisible(book->herobookStatus == Hero_Activating);
                           row.widget("Image_select").setVisible(row.selected);
                         },
                         {.tap =
                              [this](Row&, const Book& book) {
                                // Select first, since showCard reads the card back from
                                // heads_.selection().
                                heads_.select(heroOf(book));
                                showCard();
                              },
                          .key = heroOf}};
  TableList<HeroFort> forts_{
      *this,
      "Panel_FortList",
      "up_table_cell",
      [](Row& row, const HeroFort& fort) {
        showHeroFort(row, fort);
        // The tile is copied into the handler, so the press does not depend on the fort record
        // that filled the row. The button is left visible only at forts whose mine is 1.
        row.onClick("btn_shilian", [tile = fort.tile()] { openWorldTile(tile); }).setVisible(fort.mine == 1);
      },
      {.empty = "noFortOfHero"_text}};
};

void heroCards::init() {
  onClick("Image_Ask", [] { winMgr::openOnce<heroBonusSum>(); });
  onClick("Button_upgrade", [this] {
    // With no card selected the press does nothing.
    if (const Book book = heads_.selection()) openBookUpgrade(book->defId);
  });
  onClick("Button_activity", [this] {
    if (const Book book = heads_.selection())
      request(build::WORLD_FORT_HERO_ACTIVITION(book->defId, book->getDef()["herobookid"]));
  });
  onMessage(MsgType::WORLD_FORT_HERO_UPGRADE_FINISH, [] { wordEffect("EFFECT_WORD_ADVANCE", 100); });
  shows(build::WORLD_FORT_HERO_IDENTIFY_LIST());
  shows(build::WORLD_FORT_HERO_GENERAL(), {}, {.later = true});  // who holds the forts
  shows([this] {
    // The order matters: keepSelected has to settle the choice against the new records, and
    // showCard then draws whatever is selected.
    heads_.setRecords(heroState().worldIdentifyList.heroList);
    heads_.keepSelected();
    showCard();
  });
}

void heroCards::showCard() {
  const Book book = heads_.selection();
  widget("card").setVisible(book != nullptr);
  // Without a card the status falls back to Hero_NoEnough, but the test of book in the loop below
  // still hides all three pages.
  const int64_t status = book ? book->herobookStatus : int64_t(Hero_NoEnough);
  for (const auto& [page, shownAt] :
       {std::pair{"page_locked", Hero_NoEnough}, {"page_ready", Hero_Activating}, {"page_used", Hero_Using}})
    widget(page).setVisible(book && status == shownAt);
  // The lines above also clear the display when nothing is selected; from here on book is
  // dereferenced.
  if (!book) return;

  const Value& row = book->getDef();
  setText("Text_generalName", row["herobookname"].toText());
  auto& picture = widget<Image>("Image_CardBg");
  picture.setPicture(heroFullIcon(row["herobookicon"]));
  picture.setGrey(status != Hero_Using);
  showHalfStars(widget("Image_star"), heroState().worldIdentifyList.getBookStars(book->defId));
  widget("ArmatureNode_open").setVisible(status == Hero_Activating);
  widget("Button_upgrade").setVisible(bool(nextBook(row)));
  // The exchange runs only for a card in use, so usedCard_ keeps naming the card whose bonuses and
  // skills were drawn last. Say card 5 is in use and drawn: tapping a locked card 7 leaves
  // usedCard_ at 5, and going back to 5 draws nothing again. A card in use with another defId
  // redraws both blocks.
  if (status == Hero_Using && std::exchange(usedCard_, book->defId) != book->defId) {
    showBookBonuses(widget("bonuses"), row);
    showBookSkills(widget("skills"), row, true);
  } else if (status == Hero_NoEnough) {
    // Forts are looked up only for a card that the player cannot activate yet, because only then
    // does he need to know where to win it.
    showForts(row["herobookid"].toInt());
  }
}

/// Where the hero can be won, and how far his friendship must go.
void heroCards::showForts(int64_t herotype) {
  // The rank stays "1" if no card row names this hero type. If several rows do, the last one in
  // table order decides, as the loop does not stop at a match.
  std::string rank = "1";
  for (const Value& row : cfgStore()[CfgType::HERO_BOOK].items())
    if (row["needherotypeid"].toInt() == herotype) rank = row["needherolevel"].toText();
  setText("Text_tips_up", formatText("howToWinHeroCard"_text, rank));
  forts_.setRecords(fortsOfHero(herotype));
}

/// The cards as the city shows them.
class fortIdentifyView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    widget("page").add(makeHeroCards());
  }
};

}  // namespace

// Loads the layout, attaches the view to its root and hands the root to the caller, who must put
// it into a window. Moving the pointer out leaves the node itself in place, so the view stays
// attached to the right one.
std::unique_ptr<Node> makeHeroCards() {
  auto page = engine().layouts.load("heroCards");
  viewOn<heroCards>(*page);
  return page;
}

void openFortIdentify() { winMgr::openOnce<fortIdentifyView>(); }
