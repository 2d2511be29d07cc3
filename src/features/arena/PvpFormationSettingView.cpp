/*
 * Lets the player arrange the three lines of a tournament formation, each with soldiers, a ship,
 * heroes and runes. `formation_` holds all lines with their edits, while `army_` is a working copy
 * of the shown line's soldiers: `showLine` loads it and `refresh` writes it back. Every change
 * therefore ends in `refresh`, which also decides whether the save button is enabled. An edited
 * line has to be saved or given up before another tab opens, and `access_`, kept up to date by a
 * message, says whether changes are allowed at all. A second, smaller window shows a single hero
 * card.
 */
#include "arch/arch.h"
#include "arena/windows.h"
#include "common/MessageBox.h"
#include "common/army/expedCell.h"
#include "common/army/fillModes.h"
#include "common/army/fleet.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/Stars.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/runeIconCell.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/Formation.h"
#include "rules/tournament.h"
#include "rune/rune.h"
#include "tables/goods.h"

namespace {

void tell(TextId text) { showTip(text); }

/// Who fights on each of the three lines.
class PvpFormationSettingView final : public View {
 public:
  using View::View;
  void setAccess(FormationAccess access) { access_ = access; }

 private:
  void init() override;
  void setFormation(const Value& content);
  void showLine();
  void showSoldiers();
  void refresh();  // what follows from the choices
  /// False, with a tip, once the tournament has begun.
  bool mayChange() const;

  bool mayLeave();
  /// False, with a tip, if nobody would fight, or soldiers that aren't there.
  bool canFight();
  void trySave();
  void save();
  void offerExchange();
  void exchange(int other);
  void fill(int64_t mode);

  void fillShip(Row& row, const FleetShip& ship);
  void tapShip(const FleetShip& ship);
  void showAdd(const std::string& slot, bool isFree);
  void showHeroes();
  void tapHero(size_t slot);
  void setHero(size_t slot, int64_t uid);
  void showRunes();
  void tapRune(size_t slot);
  void setRune(size_t slot, int64_t id);

  int shown() const { return std::max(lines_.selected(), 0); }
  FormationLine& line() { return formation_.lines[size_t(shown())]; }

  FormationAccess access_;
  Formation formation_;
  // Must stay above `soldiers_`: members are built in the order of declaration, and the list is
  // handed this choice when it is built.
  ArmyChoice army_;
  std::array<int64_t, FORMATION_LINES> modes_{};  // how each was filled last
  // The length follows the line's own array, so another slot there also needs the widgets "hero_N"
  // and "empty_hero_N", which `init` looks up by number. The pointers are null until `init` has
  // filled them.
  std::array<ItemCell*, std::tuple_size_v<decltype(FormationLine::heroes)>> heroes_{};
  std::array<runeIconCell*, std::tuple_size_v<decltype(FormationLine::runes)>> runes_{};
  TabBar lines_{*this,
                {"btn_shang", "btn_zhong", "btn_xia"},
                [this](int) { showLine(); },
                {.allow = [this](int) { return mayLeave(); }}};
  SoldierList soldiers_{*this,
                        "layout_table_solider",
                        {.choice = army_,
                         .limit = [] { return user().maxTroopsNum; },
                         .changed = [this] { refresh(); },
                         .overLimit = [] { tell("noMoreSoldiersCanGo"_text); },
                         .fixed = [this] { return !access_.isOpen; },
                         .nobodyLeft = [] { tell("noMoreOfThem"_text); }}};
  TableList<FleetShip> ships_{*this,
                              "layout_table_ship",
                              "layout_item_ship",
                              [this](Row& row, const FleetShip& ship) { fillShip(row, ship); },
                              {.tap = [this](Row&, const FleetShip& ship) { tapShip(ship); }}};
  TabBar slots_{*this, {"btn_hero", "btn_rune"}, [](int) {}, {.pages = {"heroes", "runes"}}};
  fillModeMenu& menu_ = viewOn<fillModeMenu>(widget("panel_team_setting"));
};

void PvpFormationSettingView::init() {
  closeOn({"btn_close"});
  onClick("btn_ok", [this] { trySave(); });
  onClick("btn_solider_add", openArmyBuffs);
  onClick("img_team_setting", [this] {
    if (mayChange()) menu_.choose(modes_[size_t(shown())], own([this](int64_t mode) { fill(mode); }));
  });
  onClick("img_team_exchange", [this] { offerExchange(); });
  // A tap on the panel itself closes it; the call chained to the handler hides it from the start.
  onClick("panel_team_exchange", [this] {
    widget("panel_team_exchange").setVisible(false);
  }).setVisible(false);
  for (size_t slot = 0; slot < heroes_.size(); ++slot) {
    Node& place = onClick("hero_" + std::to_string(slot), [this, slot] { tapHero(slot); });
    heroes_[slot] =
        &viewOn<ItemCell>(place, ItemCell::Widgets{.icon = "img_icon", .frame = "img_quality", .count = ""});
    heroes_[slot]->widget("img_kind").setVisible(false);
    onClick("empty_hero_" + std::to_string(slot), [this, slot] { setHero(slot, 0); });
  }
  for (size_t slot = 0; slot < runes_.size(); ++slot) {
    Node& place = onClick("rune_" + std::to_string(slot), [this, slot] { tapRune(slot); });
    runes_[slot] = &viewOn<runeIconCell>(widgetBelow(place, "card"));
    onClick("empty_rune_" + std::to_string(slot), [this, slot] { setRune(slot, 0); });
  }
  onMessage(MsgType::PVP_INFO, [this](const Value& c) {  // a tournament may begin or end meanwhile
    access_.isSignedUp = c["inReg"].toBool();
    const bool isOpen = c["status"].toInt() == SIGN_UP;
    // The new status is stored and the old one compared in a single step. If it is unchanged,
    // nothing is redrawn and the player's edits stay, though `isSignedUp` has been updated above.
    if (std::exchange(access_.isOpen, isOpen) == isOpen) return;
    // Edits must go before `showLine`, which copies the soldiers out of `formation_`.
    if (!isOpen) formation_.discard();  // those who were saved fight
    showLine();
  });
  slots_.select(0);
  shows(build::PVP_FORMATION_INFO(), [this](const Value& c) { setFormation(c); });
  shows([this] { refresh(); });
}

void PvpFormationSettingView::setFormation(const Value& content) {
  if (formation_.isEdited(shown())) return;  // what the player has begun stays
  formation_.take(content);
  // Before any tab is chosen `shown()` gives 0, so this settles on the first line.
  lines_.select(shown());
  showLine();
}

void PvpFormationSettingView::showLine() {
  auto ships = fleet();
  std::ranges::sort(ships, {}, &FleetShip::type);
  ships_.setRecords(std::move(ships));
  widget("btn_ok").setVisible(access_.isOpen);
  widget("btn_solider_add").setVisible(access_.isOpen);
  widget("img_team_setting").setGrey(!access_.isOpen);
  showHeroes();
  showRunes();
  // `army_` has to be loaded before `showSoldiers`, because that ends in `refresh`, which writes
  // `army_` into the shown line. With the order reversed, the soldiers of the line just left would
  // overwrite those of this one.
  army_ = formation_.army(shown());
  showSoldiers();
}

void PvpFormationSettingView::showSoldiers() {
  soldiers_.show(true);
  // Mode 0 means that the line has not been filled in this window yet; it gets the picture of
  // `FILL_COSTLY` and a general caption in place of a mode's name.
  const int64_t mode = modes_[size_t(shown())];
  widget<Image>("img_team_icon").setPicture(fillModePicture(mode ? mode : int64_t(FILL_COSTLY)));
  setText("text_type", mode ? fillModeName(mode) : "fillArmy"_text);
  refresh();
}

void PvpFormationSettingView::refresh() {
  // The soldiers are written back first, so that the test for edits below sees them. An outdated
  // line can be saved even without edits.
  formation_.setArmy(shown(), army_);
  showSoldierLimit(*this, army_);
  me::setBtnEnabled(widget("btn_ok"), formation_.isEdited(shown()) || formation_.isOutdated(shown()));
}

bool PvpFormationSettingView::mayChange() const {
  if (!access_.isOpen) tell("formationsAreFixed"_text);
  return access_.isOpen;
}

// ---------------------------------------------------------------- lines

/// The player saves what he has changed, or gives it up, before he turns to another line.
bool PvpFormationSettingView::mayLeave() {
  // Only an edited line that may still be changed holds the player back; with no tab chosen yet
  // there is nothing to lose.
  if (lines_.selected() < 0 || !access_.isOpen || !formation_.isEdited(shown())) return true;
  // The question is answered later, so the turn to the other tab is refused for now. Neither
  // answer turns the tab: the player taps it again once the line is saved or given up. `mayChange`
  // is asked anew on agreement, because the tournament may have begun while the question stood
  // open.
  me::showConfirm(access_.isSignedUp ? "askSaveLineForTournament"_text : "askSaveLine"_text,
                  own([this](bool ok) {
                    if (!ok) {
                      formation_.discard();
                      showLine();
                    } else if (mayChange() && canFight()) {
                      save();
                    }
                  }));
  return false;
}

bool PvpFormationSettingView::canFight() {
  if (army_.total() == 0) {
    tell("chooseSoldiersFirst"_text);
    return false;
  }
  // `lacking` names a kind of soldier the line is short of, or 0 if there is none. On a shortage
  // the whole choice is emptied, not just that kind, and the player chooses afresh.
  const int64_t kind = formation_.lacking(shown());
  if (!kind) return true;
  showTip(formatPercent("fewerLeftForLine"_text, cfgStore().row(CfgType::CFG_SOLDIER, kind)["name"]));
  fill(FILL_NONE);
  return false;
}

void PvpFormationSettingView::trySave() {
  if (!mayChange() || !canFight()) return;
  // Only a player who has signed up is asked first; for others the line is saved straight away.
  if (!access_.isSignedUp) return save();
  confirmThen("askFightWithLine"_text, own([this] { save(); }));
}

void PvpFormationSettingView::save() {
  request(build::PVP_FORMATION_SET(formation_.toValue(shown())), own([this](const Value& c) {
            tell("saved"_text);
            // The reply goes into `formation_` before `showLine`, which reads the soldiers, heroes
            // and runes from there.
            formation_.takeSaved(c);
            showLine();
          }));
}

void PvpFormationSettingView::fill(int64_t mode) {
  // Kept for each line, so that turning the tabs brings back the picture and name of that line's
  // own mode.
  modes_[size_t(shown())] = mode;
  // Filling sorts the list as well; an empty line keeps its order.
  mode == FILL_NONE ? army_.clear() : army_.fill(mode, user().maxTroopsNum, true);
  // Needed after either way of filling: it redraws the list and, through `refresh`, carries the
  // new army into `formation_`.
  showSoldiers();
}

void PvpFormationSettingView::offerExchange() {
  if (!mayChange()) return;
  widget("panel_team_exchange").setVisible(true);
  int button = 0;
  for (int other = 0; other < FORMATION_LINES; ++other) {
    if (other == shown()) continue;
    const std::string name = "btn_" + std::to_string(++button);
    widget<Button>(name).setTitle(formatText("with"_text, lineName(other)));
    onClick(name, [this, other] { exchange(other); });
  }
}

void PvpFormationSettingView::exchange(int other) {
  widget("panel_team_exchange").setVisible(false);
  // The request names only the two lines and carries none of their contents, so unsaved edits on
  // either would not be part of the exchange.
  if (formation_.isEdited(shown())) return tell("saveLineFirst"_text);
  if (formation_.isEdited(other)) return showTip(formatPercent("saveThatLineFirst"_text, lineName(other)));
  request(build::PVP_FORMATION_EXCHANGE(shown(), other), own([this, other](const Value& c) {
            tell("linesHaveChangedPlaces"_text);
            // The modes are kept in this window alone and have to change places along with the
            // lines, or each line would show the other's mode.
            std::swap(modes_[size_t(shown())], modes_[size_t(other)]);
            // The fallback is -1 because 0 is the index of a real line.
            formation_.exchange(c["ida"].toInt(-1), c["idb"].toInt(-1));
            showLine();
          }));
}

// ---------------------------------------------------------------- ships

void PvpFormationSettingView::fillShip(Row& row, const FleetShip& ship) {
  const int there = formation_.lineOf(ship.type());
  showShip(row, ship, there == shown());
  row.widget<Bar>("bar_ammo").setPercent(100);  // the tournament spends none
  if (ship.own) row.setText("text_status", there < 0 ? "ready"_text : lineName(there));
  row.widget("img_ship").setGrey(!ship.own || (there >= 0 && there != shown()));
}

void PvpFormationSettingView::tapShip(const FleetShip& ship) {
  if (!ship.own) return tell("dontHaveShipYet"_text);
  if (!mayChange()) return;
  const int there = formation_.lineOf(ship.type());
  // A ship of another line doesn't react here; it has to be taken off that line first.
  if (there >= 0 && there != shown()) return;
  // A tap takes a free ship or puts back the one already on this line, with 0 for no ship. A line
  // has room for one, so a new ship takes the place of the last, and the reload redraws both rows.
  line().ship = there < 0 ? ship.type() : 0;
  ships_.reload();
  refresh();
}

// ---------------------------------------------------------------- heroes and runes

std::shared_ptr<const itemData> heroCard(int64_t uid) {
  // A card is looked for in `bookPkg` first and then in `bookEquip`. If neither has it, the result
  // is null, and the slot is drawn as free even if the line still holds a uid.
  const auto card = itemState().bookPkg[uid];
  return card ? card : itemState().bookEquip[uid];
}

/// Free places invite the player, others can be emptied, as long as he may change them.
void PvpFormationSettingView::showAdd(const std::string& slot, bool isFree) {
  Node& add = widgetBelow(widget(slot), "img_add");
  // This runs at every redraw, so the earlier pulse is stopped before another may start; otherwise
  // they would pile up.
  add.stopActions();
  add.setVisible(isFree);
  add.setGrey(!access_.isOpen);
  if (isFree && access_.isOpen) add.run(Action::pulse(1.2, 1));
  widget("empty_" + slot).setVisible(!isFree && access_.isOpen);
}

void PvpFormationSettingView::showHeroes() {
  for (size_t i = 0; i < heroes_.size(); ++i) {
    const auto card = heroCard(line().heroes[i]);
    card ? heroes_[i]->setItem(card->defId, 1) : heroes_[i]->clear();
    showStars(heroes_[i]->widget("panel_star"), card ? card->level : 0, 18);
    showAdd("hero_" + std::to_string(i), !card);
  }
}

void PvpFormationSettingView::tapHero(size_t slot) {
  const auto card = heroCard(line().heroes[slot]);
  // When formations are fixed, a filled slot still shows its card, while an empty one falls
  // through to the tip from `mayChange`.
  if (!access_.isOpen && card) return showHeroCard(card->defId, card->level);
  if (!mayChange()) return;
  const std::set<int64_t> taken = formation_.heroesInUse();
  const auto isFree = [&](const auto& one) {
    return one.second->getDef()["useType"].toInt() == USE_HERO_CARD && !taken.contains(one.first);
  };
  // The tip is only for an empty slot. If a card is already there, the window opens even when no
  // other hero is free.
  if (!card && std::ranges::none_of(itemState().bookPkg, isFree) &&
      std::ranges::none_of(itemState().bookEquip, isFree))
    return tell("noFreeHero"_text);
  // Positions count from 1 here and slots from 0, so slot 0 is sent as position 1. The same
  // `taken` set serves the check above and the window, so both leave out the same heroes.
  openLordSlot({.useType = USE_HERO_CARD,
                .position = int64_t(slot) + 1,
                .worn = card,
                .taken = taken,
                .chosen = own([this, slot](int64_t uid) { setHero(slot, uid); })});
}

void PvpFormationSettingView::setHero(size_t slot, int64_t uid) {
  // A uid of 0 empties the slot; "empty_hero_N" calls this with it.
  line().heroes[slot] = uid;
  showHeroes();
  refresh();
}

void PvpFormationSettingView::showRunes() {
  for (size_t i = 0; i < runes_.size(); ++i) {
    const auto rune = formation_.rune(line().runes[i]);
    // The card is hidden for an empty slot and `setData` is skipped, so it is never handed a null
    // rune.
    runes_[i]->node().setVisible(bool(rune));
    if (rune) runes_[i]->setData(rune);
    showAdd("rune_" + std::to_string(i), !rune);
  }
}

void PvpFormationSettingView::tapRune(size_t slot) {
  // Free runes are gathered when this runs, not when it is made, so a choice begun later from the
  // rune's window works with the list as it is then.
  const Owned<void()> choose = own([this, slot] {
    auto runes = formation_.freeRunes();
    if (runes.empty()) return tell("noFreeRune"_text);
    chooseRune(std::move(runes), own([this, slot](const auto& rune) { setRune(slot, rune->id); }),
               {.hasLock = false});
  });
  // A rune in the slot opens its own window even when formations are fixed, and `open` tells that
  // window so. An empty slot leads straight to the choice, if changes are allowed.
  if (const auto rune = formation_.rune(line().runes[slot]))
    return showFormationRune(
        rune, {.open = access_.isOpen, .remove = own([this, slot] { setRune(slot, 0); }), .replace = choose});
  if (mayChange()) choose();
}

void PvpFormationSettingView::setRune(size_t slot, int64_t id) {
  // Unlike heroes, runes are set through `formation_` and not written into `line()`; an id of 0
  // empties the slot.
  formation_.setRune(shown(), slot, id);
  showRunes();
  refresh();
}

// ---------------------------------------------------------------- a hero card by itself

class PvpHeroDetailView final : public View {
 public:
  using View::View;
  void setCard(int64_t defId, int64_t level) {
    viewOn<ItemCell>(widget("hero"),
                     ItemCell::Widgets{.icon = "img_icon", .frame = "img_quality", .count = "", .name = ""})
        .setItem(defId, 1);
    showStars(widget("panel_star"), level);
    const Value& card = cfgStore().row(CfgType::ETC, defId);
    setText("text_name", card["name"].toText());
    const auto levels = me::splitStr(card["describe"].text(), '|');  // one for each number of stars
    // The level is the index: with "a|b|c", level 0 shows "a" and level 2 shows "c". Level 3 lies
    // past the end, and the text is left as it was.
    if (level >= 0 && level < std::ssize(levels)) setText("text_desc", std::string(levels[size_t(level)]));
  }

 private:
  void init() override { closeOn({"btn_close", "btn_ok", "fixLayout"}); }
};

}  // namespace

void openFormation(FormationAccess access) {
  winMgr::openOnce<PvpFormationSettingView>(
      [=](PvpFormationSettingView& window) { window.setAccess(access); });
}
void showHeroCard(int64_t defId, int64_t level) {
  winMgr::openOnce<PvpHeroDetailView>([=](PvpHeroDetailView& window) { window.setCard(defId, level); });
}
