/*
 * Shows the heroes of forts, the forts where the chosen hero can be met, and his health,
 * friendship and soldiers, and opens trials against him. The selection in heroes_ leads: choose
 * sets it, refresh rebuilds both tables from it, and showHero fills the right side. The selection
 * in forts_ matters for opening a trial and is set only after refresh has loaded that hero's
 * forts. A hero already in a trial turns the main button into a jump to his place on the map.
 * setFort has to be called after the view is made, as it supplies the starting fort and the first
 * drawing.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/blocks/Stars.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/fillScroll.h"
#include "common/effects/effectAni.h"
#include "common/gotoTile.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TableView.h"
#include "hero/forts/heroForts.h"
#include "hero/forts/pages.h"
#include "model/WorldMapData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

const Value& rowOf(int64_t hero) { return cfgStore().row(CfgType::HERO, hero); }
/// In a trial he may fight as another one.
const Value& shownRow(const fortHeroData& hero) { return rowOf(hero.st == 1 ? hero.stid : hero.id); }

/// "100", or "99.50".
std::string percentOf(double part, double whole) {
  // A whole of zero gives 0 percent instead of a division by zero. Only an exact 100 drops its
  // decimals: 199 of 200 gives "99.50".
  const double percent = whole > 0 ? part / whole * 100 : 0;
  return percent == 100 ? "100" : fmt::format("{:.2f}", percent);
}

/// Only those can open a trial; the player is told why not.
bool isOurs(const HeroFort& fort) {
  // The check has a visible effect, so call it only in answer to something the player did. A mine
  // of 0 means that another alliance holds the fort; other values besides 1 ask the player to hold
  // it first.
  if (fort.mine != 1) showTip(fort.mine == 0 ? "anotherAllianceHoldsFort"_text : "holdFortFirst"_text);
  return fort.mine == 1;
}

class fortExperiment final : public View {
 public:
  using View::View;
  void setFort(int64_t id);

 private:
  using Hero = std::shared_ptr<const fortHeroData>;

  void init() override;
  // The type comes from the hero's own id, not from the one he fights as, so a trial does not
  // change which hero is selected.
  static int64_t typeOf(const Hero& hero) { return rowOf(hero->id)["herotype"].toInt(); }
  void choose(int64_t herotype);
  void refresh();
  void showHero();
  void openTrial();

  int64_t fortId_ = 0;
  Node& help_ = widget("friend_Info_bg");
  TableList<Hero> heroes_{*this,
                          "left_table_Node",
                          "left_cell",
                          [](Row& row, const Hero& hero) {
                            // Picture and friendship come from his own row, while name and stars
                            // follow the one he appears as during a trial.
                            const Value &own = rowOf(hero->id), &shown = shownRow(*hero);
                            row.widget<Image>("left_bg_icon").setPicture(heroHeadIcon(own["icon"]));
                            row.setText("left_name", shown["name"].toText());
                            row.setText("left_amicable",
                                        formatText("friendship"_text, own["leveltxt"].toText()));
                            row.widget("left_open").setVisible(hero->st == 1);
                            showHalfStars(row.widget("Panel_start"), shown["hardstar"].toInt(), true, 18);
                            row.widget("chosen").setVisible(row.selected);
                          },
                          {.tap = [this](Row&, const Hero& hero) { choose(typeOf(hero)); },
                           .empty = "noHeroAtForts"_text,
                           .key = [](const Hero& hero) { return Value(typeOf(hero)); }}};
  TableList<HeroFort> forts_{
      *this,
      "up_table_Node",
      "up_table_cell",
      [this](Row& row, const HeroFort& fort) {
        showHeroFort(row, fort);
        // The trial mark depends on the selected hero's coordinates, so heroes_ must have its
        // selection before these rows are drawn.
        const Hero hero = heroes_.selection();
        row.widget("up_fort_exper")
            .setVisible(hero && hero->st == 1 && fort.tile() == Tile{hero->x, hero->y});
        row.widget("chosen").setVisible(row.selected);
      },
      {.tap =
           [this](Row&, const HeroFort& fort) {
             help_.setVisible(false);
             // A fort that is not ours only brings up the tip; the earlier choice stays.
             if (isOurs(fort)) forts_.select(fort.fort->id);
           },
       .empty = "noFortOfHero"_text,
       .key = [](const HeroFort& fort) { return Value(fort.fort->id); }}};
};

void fortExperiment::init() {
  help_.setVisible(false);
  fillScrollText(widget<ScrollView>("ScrollView_Text"), "friendshipExplained"_text);
  onClick("Button_friend", [this] { help_.setVisible(!help_.visible()); });
  help_.onClick(own([this] { help_.setVisible(false); }));
  onClick("right_bg_icon", [this] {
    help_.setVisible(false);
    if (const Hero hero = heroes_.selection()) openFortHeroInfo(*hero);
  });
  onClick("Button_open", [this] { openTrial(); });
  onClick("Button_rank", [this] {
    // The ranking follows the hero he appears as, so during a trial its type may differ from the
    // selected one.
    if (const Hero hero = heroes_.selection()) openFortRank(shownRow(*hero)["herotype"].toInt());
  });
  onMessage(MsgType::WORLD_FORT_HERO_OPEN, [] { wordEffect("EFFECT_WORD_TRIAL"); });
}

/// The hero who guards the fort that the player has come from is chosen.
void fortExperiment::setFort(int64_t id) {
  // Kept before anything else, because choose selects this fort in forts_.
  fortId_ = id;
  shows([this] { refresh(); });
  // If the fort is unknown the type is 0, and choose leaves it to keepSelected to settle on a
  // hero.
  const auto fort = worldMapData().fortDatas[id];
  choose(fort ? fort->getDef()["herotype"].toInt() : 0);
  // Only now are the rows filled and the selection settled, so there is a row to scroll to.
  heroes_.table().scrollToRow(heroes_.selected());
}

/// A trial opens at the fort that the player has come from, else at the first one, until he chooses another.
void fortExperiment::choose(int64_t herotype) {
  help_.setVisible(false);
  // The hero must be settled before refresh, which loads the forts of the selected hero, and the
  // fort can be selected only among those. Each call starts again from fortId_, so a fort picked
  // for the previous hero is not carried over.
  heroes_.select(herotype);
  heroes_.keepSelected();
  refresh();
  forts_.select(fortId_);
  forts_.keepSelected();
  forts_.table().scrollToRow(forts_.selected());
}

void fortExperiment::refresh() {
  // This is a copy, so sorting by id leaves the order in the shared state alone.
  auto heroes = heroState().fortheroData;
  std::ranges::sort(heroes, {}, &fortHeroData::id);
  heroes_.setRecords(std::move(heroes));
  const Hero hero = heroes_.selection();
  widget("right").setVisible(hero != nullptr);
  // With no hero the fort list is emptied, so no forts of an earlier hero remain.
  forts_.setRecords(hero ? fortsOfHero(typeOf(hero)) : std::vector<HeroFort>());
  if (hero) showHero();
}

void fortExperiment::showHero() {
  // Needs a selected hero; refresh checks this before the call.
  const fortHeroData& hero = *heroes_.selection();
  const Value &own = rowOf(hero.id), &shown = shownRow(hero),
              &next = cfgStore().row(CfgType::HERO, own["nextid"]);
  const bool isTrial = hero.st == 1;
  widget<Image>("right_bg_icon").setPicture(heroFullIcon(own["icon"]));
  setText("next_name", shown["name"].toText());
  widget<Button>("Button_open").setTitle(isTrial ? "goThere"_text : "openTrial"_text);

  auto& state = widget<Text>("next_conent");
  if (isTrial) {
    // How it has ended, the server knows. It is asked once.
    Callback<void()> ask;
    // If the time has already run out, no callback is set. A refresh that still finds the trial
    // open then does not send the question again.
    if (hero.tm.left() > 0) ask = [] { sendCommand(build::WORLD_FORT_HERO_GENERAL()); };
    const auto text = [](double seconds) {
      return formatText("trialEndsIn"_text, me::formatTimeLeft(seconds));
    };
    countDown(state, hero.tm, {.text = text, .onEnd = ask});
  } else {
    // A countdown left from an earlier hero would otherwise go on writing over the text set next.
    stopCountdown(state);
    state.setText("noTrialIsOpen"_text);
  }
  // Outside a trial he counts as unhurt, so health equals full; in a trial hp is measured against
  // the row he fights as.
  const double full = shown["hp"].toNumber(), health = isTrial ? double(hero.hp) : full;
  setText("next_general_blood_value", formatText("healthIs"_text, percentOf(health, full)));
  setText("n_g_blood_value", me::formatThousands(health));
  widget<Bar>("LoadingBar_blood").setFraction(health, full);

  setText("next_general_amicable_value", formatText("friendship"_text, own["leveltxt"].toText()));
  setText("next_general_amicable_value_0",
          formatText("battleNumber"_text, battleTypeName(own["battletype"].toInt())));
  // Friendship experience is shown against what the next row asks for. Without a next row there is
  // no goal, so the text is "-/-" and the bar gets 0.
  setText("n_g_amicable_value",
          next ? me::formatThousands(hero.exp) + "/" + me::formatThousands(next["exp"].toNumber()) : "-/-");
  widget<Bar>("LoadingBar_amicable").setFraction(next ? double(hero.exp) : 0, next["exp"].toNumber());
  setText("next_surplus_value", (isTrial ? "soldiersLeftLabel"_text : "soldiersLabel"_text) + " " +
                                    me::formatThousands(isTrial ? hero.nm : hero.initNm));
}

void fortExperiment::openTrial() {
  const Hero hero = heroes_.selection();
  if (!hero) return;
  // This comes before the ownership check, since going to a running trial does not require holding
  // the selected fort.
  if (hero->st == 1) return jumpToWorldPos({hero->x, hero->y});
  const HeroFort fort = forts_.selection();
  if (!isOurs(fort)) return;
  // The fort is named to the server by its tile, not by its id.
  request(build::WORLD_FORT_HERO_OPEN(fort.tile().x, fort.tile().y), {}, {.button = widget("Button_open")});
}

}  // namespace

std::unique_ptr<Node> makeFortHeroes(int64_t fortId) {
  auto page = engine().layouts.load("fortExperiment");
  viewOn<fortExperiment>(*page).setFort(fortId);
  return page;
}

std::string battleTypeName(int64_t battletype) {
  constexpr TextId names[] = {"openField"_text, "siege"_text, "", "fieldAndSiege"_text};
  // Types count from 1 and the array from 0, so 2 reads names[1], the siege. Anything below 1 or
  // above the array's size, such as 0 or 5, gets an empty name instead of reading outside it.
  if (battletype < 1 || battletype > std::ssize(names)) return "";
  return names[battletype - 1];
}
