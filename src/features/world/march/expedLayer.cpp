/*
 * Lets the player put one march together and sends it. The choice lives in plan_, and the window
 * is drawn from it: init() wires the buttons and hands update() to shows(), and a choice that
 * fills the army anew goes through refill(), while one that keeps the soldiers goes straight to
 * refresh(). refresh() redraws the figures and notes the capacity it showed, which update() later
 * compares to decide whether a choice made by hand can stay. Sending is a walk through the steps
 * of the plan: send() stops at a step that needs an answer, and a yes calls it again from a later
 * one.
 */
#include "world/march/expedLayer.h"

#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/records/looks.h"
#include "model/records/map.h"
#include "model/records/rallies.h"
#include "model/records/resources.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/state/rallies.h"
#include "model/state/runes.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "ship/ship.h"
#include "world/march/march.h"

namespace {

constexpr Color ENOUGH{65, 229, 33}, USUAL{177, 153, 124}, RAISED{134, 207, 134};

std::string number(double n) { return me::formatThousands(n); }

}  // namespace

// While such a window is open, a second call returns at once and its order is dropped; the open
// window keeps the order it was made with.
void openExpedition(MarchOrder order) {
  if (winMgr::getWindow<expedLayer>()) return;
  auto window = makeView<expedLayer>("expedLayer", std::move(order));
  me::playPopupAnim(winMgr::addWindow(std::move(window)).node(), "bg");
}

void expedLayer::init() {
  closeOn({"close"});
  // Each tap starts the walk of send() at `nobody` again, so answers to an earlier tap don't
  // count, except for questions silenced for the day.
  onClick("Button_Battle", [this] { send(MarchPlan::nobody); });
  onClick("Button_add_army", openArmyBuffs);
  onClick("Button_addStrength_boos", openStaminaItems);
  offerFilling();
  offerPets();
  showOrder();
  // Comes before shows(), so that update() finds a number of digs to mark in showDigs().
  if (plan_.kind.form == MarchKind::digs) plan_.digs = plan_.mostDigs();
  shows([this] { update(); });
}

/// What the player has chosen stays, unless more or fewer may go now.
void expedLayer::update() {
  // Armies come home meanwhile, and others join the rally.
  if (plan_.order.fromCity) plan_.army.update(soldierState().soldierData);
  // Zero means that the march belongs to no rally. The state may hold another rally than this one,
  // so its room is taken over only if the ids agree.
  const int64_t team = plan_.order.teamId;
  if (const auto rally = rallyState().teamArmyQueueData; team && rally && rally->teamId == team)
    plan_.room = rally->room();
  showShips();
  // The first call fills the army, as isHandPicked_ starts false. Later a choice by hand is
  // dropped as soon as the capacity differs from the one shown: with 50,000 shown and 45,000 now,
  // refill() runs even if just 20,000 were chosen.
  if (!isHandPicked_ || plan_.capacity() != capacity_) return refill();
  soldiers_.show(false);
  refresh();
}

/// All that chooses many soldiers at once.
void expedLayer::offerFilling() {
  onClick("Image_Rec", [this] {
    modes_.choose(plan_.fillMode, own([this](int64_t mode) {
                    plan_.fillMode = mode;
                    refill();
                  }));
  });
  // A reference to the node itself, so the lambdas that capture it by reference still reach the
  // node after this method has returned.
  Node& choices = widget("panel_army");
  choices.onClick([&choices] { choices.setVisible(false); });
  onClick("btn_select_army", [&choices] { choices.setVisible(true); });
  // The panels are numbered from 1 in the order of this list: node_1 takes 30 percent, node_4
  // takes 100. A changed order here changes what the buttons do.
  for (int number = 1; const int64_t percent : {30, 50, 70, 100})
    onClick(fmt::format("node_{}", number++), [this, percent, &choices] {
      choices.setVisible(false);
      plan_.percent = percent;
      refill();
    });
  // Panel_Num_1 belongs to the first entry of digCounts, and so on. showDigs() pairs panels and
  // entries in the same way, so both must change together.
  for (int number = 1; const int64_t digs : MarchPlan::digCounts)
    onClick(fmt::format("Panel_Num_{}", number++), [this, digs] {
      plan_.digs = digs;
      refill();
    });
  constexpr TextId names[] = {"firstTeam"_text, "secondTeam"_text, "thirdTeam"_text, "fourthTeam"_text};
  for (int64_t id = 1; id <= std::ssize(names); id++) {
    // Ids of saved armies count from 1, names[] from 0. An army that isn't there gets the sign for
    // kind 0; its button still works, and takeTeam() answers the tap with a tip.
    const auto team = soldierState().armyTeamData[id];
    Node& button = onClick(fmt::format("btn_team_{}", id), [this, id] { takeTeam(id); });
    widgetBelow<Image>(button, "img_icon").setPicture(armyTeamIcon(team ? team->maxArmyType : 0));
    widgetBelow<Text>(button, "name").setText(names[id - 1]);
  }
}

/// What depends on why they march, and where.
void expedLayer::showOrder() {
  const MarchKind& kind = plan_.kind;
  const bool digs = kind.form == MarchKind::digs, moves = kind.form == MarchKind::transfers;
  // Transfers can still choose the mode of filling, but the choice by percentage is left to
  // marches that are neither transfers nor bound to a goal.
  const bool freely = !moves && !plan_.hasGoal();
  widget("Node_expdition").setVisible(!digs && !moves);
  widget("petText").setVisible(!plan_.order.ore);
  widget("Node_archaeology").setVisible(digs);
  widget("Node_Stronghold").setVisible(moves);
  widget("Image_Rec").setVisible(freely || moves);
  widget("btn_select_army").setVisible(freely);
  if (kind.company == MarchKind::callsRally || kind.company == MarchKind::joinsRally)
    setText("title", "rally"_text);
  // A transfer without `to` leads into the player's own city, which showStrongholds() then shows
  // as the second side.
  if (moves && !plan_.order.to) widget<Button>("Button_Battle").setTitle(kind.send);

  std::string way = fmt::format("{} {:.1f}", "distanceLabel"_text, plan_.distance());
  const auto cell = plan_.target();
  // A target whose cell isn't known counts as land here; the test for null must stay in front of
  // the access to pointType.
  const bool defended = kind.conquers && (!cell || cell->pointType == POINT_LAND);
  // The value is a fraction: 0.25 adds "25.0%)" to the text. The opening bracket isn't written
  // here, so it has to come with the text "defendersAdd".
  if (defended) way += fmt::format("{}{:.1f}%)", "defendersAdd"_text, 100 * plan_.defenceByDistance());
  setText("Text_distance", way);
  constexpr double daring = 0.5;
  widget("distance_ani").setVisible(defended && plan_.defenceByDistance() >= daring);
  widget("distance_ani").run(Action::pulse());
  for (const char* name : {"Text_distance", "marchTime"}) widget(name).setVisible(!kind.offMap);
}

// ---------------------------------------------------------------- who goes

void expedLayer::refill() {
  // From here on the soldiers are the plan's choice again, so the next update() may replace them
  // without asking.
  isHandPicked_ = false;
  plan_.fill();
  soldiers_.show(true);
  refresh();
}

// Takes over a saved army: first its ship, then its soldiers. The ship is set before
// fillFromTeam() because the capacity can depend on it, as takeShip() shows. The result counts as
// picked by hand, so update() keeps it while the capacity stays the same.
void expedLayer::takeTeam(int64_t id) {
  const auto team = soldierState().armyTeamData[id];
  if (!team || team->maxArmyType <= 0) return showTip("armyNotSavedYet"_text);
  const auto all = fleet();
  const auto ship = std::ranges::find(all, team->shipType, &FleetShip::type);
  const bool sails = ship != all.end() && ship->isReady();
  // Type 0 stands for no ship. A ship that isn't in the fleet or isn't ready is left out and
  // remembered in missedShip_, so that fillShip() can point it out.
  plan_.shipType = sails ? team->shipType : 0;
  missedShip_ = sails ? 0 : team->shipType;
  isHandPicked_ = true;
  // fillFromTeam() returns the kinds of soldiers it couldn't supply in full, and each of them gets
  // its own tip.
  for (const int64_t missing : plan_.fillFromTeam(id))
    showTip(formatText("tooFewAtHome"_text, cfgStore().row(CfgType::CFG_SOLDIER, missing)["name"]));
  soldiers_.show(true);
  ships_.reload();
  // The missed ship matters just for the reload above; if it stayed set, later fillings of its row
  // would blink again.
  missedShip_ = 0;
  refresh();
  warnOfAmmunition();
}

// Tells which limit was met. If the player could lead 100,000 but the plan has a capacity of
// 60,000, something other than his own maximum holds him back, and the kind's own text is shown if
// it has one.
void expedLayer::tellLimit() const {
  const bool full = plan_.capacity() < user().maxTroopsNum;
  showTip(full && !plan_.kind.full.empty() ? plan_.kind.full : "troopsOverMaxText"_text);
}

// ---------------------------------------------------------------- warships

void expedLayer::showShips() {
  auto all = fleet();
  // Ships are also left out when the soldiers move into a stronghold, however many the player has.
  const bool any = !all.empty() && !plan_.order.to;
  widget("warship").setVisible(any);
  if (!any) widenList();
  ships_.setRecords(std::move(all));
}

/// Soldiers take the place that ships leave.
void expedLayer::widenList() {
  // The template is resized along with the border, so that rows made from it fit the wider list.
  // The height of both stays as it was.
  constexpr double width = 1218;
  for (Node* node : {&widget("border"), node().findTemplate("expedItem")})
    node->setSize({width, node->size().height});
}

// `own` is null for a ship the player doesn't have: the row turns grey, the bar is full and the
// ammunition button is hidden. The method has to return there, because the lines below read from
// `own`.
void expedLayer::fillShip(Row& row, const FleetShip& ship) {
  const bool chosen = ship.type() == plan_.shipType;
  row.widget<Image>("Panel_icon").setPicture(ship.picture());
  row.widget("warshipchoose").setVisible(chosen || ship.type() == missedShip_);
  // The mark appears on a ship that isn't chosen, blinks and hides again, so it isn't left looking
  // like the ship of this march.
  if (ship.type() == missedShip_)
    row.widget("warshipchoose").run(Action::sequence({Action::blink(1, 2), Action::hide()}));
  row.setText("warship_status", formatText(ship.statusText()));
  row.widget("Image_4").setVisible(bool(ship.own));
  row.node().setGrey(!ship.own);
  row.widget("Button_Danyao").setVisible(bool(ship.own));
  if (!ship.own) return row.widget<Bar>("bar_danyao").setPercent(100);
  row.setText("warshiplevel", ship.own->baseShipCfg["lv"].toText());
  // The bar shows the ammunition left as a part of `endure`: 30 of 120 fills a quarter of it.
  row.widget<Bar>("bar_danyao")
      .setFraction(double(ship.own->nowFire), ship.own->baseShipCfg["endure"].toNumber());
  row.onClick("Button_Danyao", [type = ship.type()] { refillAmmunition(type); });
}

// A tap on the chosen ship puts it back, which is tested before isReady() so that putting back
// asks nothing. A ship that can sail but isn't ready needs a confirmation before takeShip() runs.
void expedLayer::tapShip(const FleetShip& ship) {
  if (!ship.canSail()) return;
  const int64_t type = ship.type();
  if (type == plan_.shipType) return takeShip(0);
  if (ship.isReady()) return takeShip(type);
  confirmShipLeaves(own([this, type] { takeShip(type); }));
}

void expedLayer::takeShip(int64_t type) {
  const int64_t before = plan_.capacity();
  plan_.shipType = type;
  warnOfAmmunition();
  ships_.reload();
  // Soldiers chosen by hand survive a change of ship if the capacity stays equal. If it goes from
  // 50,000 to 60,000 or back, the army is filled anew.
  plan_.capacity() == before ? refresh() : refill();
}

// This is a hint and no obstacle: the ship stays chosen with no ammunition left.
void expedLayer::warnOfAmmunition() const {
  if (const auto ship = runeState().warshipData[plan_.shipType]; ship && ship->nowFire <= 0)
    showOkBox("shipHasNoAmmunitionLeft"_text);
}

// ---------------------------------------------------------------- companions

void expedLayer::offerPets() {
  // Toggles the check box from the area beside it; both are hidden until takePet() has run.
  onClick("petTake", [this] { petGoes_.setChecked(!petGoes_.checked()); });
  pet_.onClick("petBtn", [this] {
    if (petsOwned().empty()) return showTip("noCompanionToGoAlong"_text);
    openPetView(chosenPet_, own([this](int64_t pet) { takePet(pet); }));
  });
  const auto pets = petsOwned();
  const std::string setting = getUserSettings().getUserPet();
  const auto stored = me::splitStr(setting, '|');
  for (const char* name : {"petCheckBox", "petTake"}) widget(name).setVisible(false);
  setText("petDescription", formatText(pets.empty() ? "noCompanionToGoAlong"_text : "chooseCompanion"_text));
  pet_.invite(!pets.empty());
  if (pets.empty() || stored.empty()) return;
  // The setting has the form that send() writes, such as "2001|1": the id of the companion, then
  // whether it went along. Just the id is read here.
  const int64_t last = Value(stored[0]).toInt();
  // If the last companion is used up, the one with the lowest id takes its place, since the map is
  // sorted by id.
  takePet(pets.contains(last) ? last : pets.begin()->first);
  // Has to follow takePet(), which checks the box.
  petGoes_.setChecked(false);  // each march asks anew
}

void expedLayer::takePet(int64_t defId) {
  chosenPet_ = defId;
  for (const char* name : {"petCheckBox", "petTake"}) widget(name).setVisible(true);
  setText("petDescription", cfgStore().row(CfgType::ETC, defId)["describe"].toText());
  // The count is fetched afresh, so it fits what the player owns at this moment; an id he no
  // longer owns would show 0.
  pet_.setData(defId, petsOwned()[defId]);
  petGoes_.setChecked(true);
}

// ---------------------------------------------------------------- what comes of it

void expedLayer::refresh() {
  // Must be noted on every redraw: update() takes a difference from this value as the sign that a
  // choice by hand no longer fits.
  capacity_ = plan_.capacity();
  setText("Text_Rec", fillModeName(plan_.fillMode));
  setText("text_title_btn", fmt::format("{}%", plan_.percent));
  setText("Text_Weight", number(double(plan_.load())));
  setText("Text_TroopsNum", number(double(plan_.army.total())) + "/");
  setText("Text_Troopsdem", number(double(plan_.capacity())));
  widget("Text_Troopsdem").setColor(isBuffed("BingliAddPct") ? RAISED : USUAL);
  setText("Text_MarchTime", me::formatTimeLeft(plan_.seconds()));
  showForecast();
  showStamina();
  if (plan_.kind.form == MarchKind::digs) showDigs();
  if (plan_.kind.form == MarchKind::transfers) showStrongholds();
}

void expedLayer::showForecast() {
  struct Look {
    const char* picture;
    TextId text;
    Color colour;
  };
  static constexpr Look looks[] = {{"ui_chuzheng_Pic_tipBg_03.png", "hardToForetell"_text, {159, 153, 140}},
                                   {"ui_chuzheng_Pic_tipBg_01.png", "youWillLose"_text, {255, 138, 122}},
                                   {"ui_chuzheng_Pic_tipBg_04.png", "itWillBeClose"_text, {255, 208, 95}},
                                   {"ui_chuzheng_Pic_tipBg_02.png", "youWillWin"_text, {160, 232, 122}}};
  const MarchPlan::Forecast forecast = plan_.forecast();
  // Forecasts count from 1 and the table from 0, so 4 leads to looks[3], "youWillWin". A forecast
  // of 0 would give -1; max() turns it into the first entry.
  const Look& look = looks[std::max(forecast - 1, 0)];
  setText("Text_Queue_num", number(plan_.army.power()));
  widget("img_forcast").setVisible(forecast != MarchPlan::hidden);
  widget<Image>("img_forcast").setPicture(look.picture);
  setText("text_forcast", look.text);
  widget("text_forcast").setColor(look.colour);
  // The strength of the army stays readable without a forecast, in plain white.
  widget("Text_Queue_num").setColor(forecast == MarchPlan::hidden ? COLOR_WHITE : look.colour);
}

void expedLayer::showStamina() {
  const int64_t cost = plan_.stamina();
  // Conquests don't show the cost here, even if they have one; send() can still stop at `tired`.
  widget("Text_costShrength_boos_node").setVisible(cost > 0 && !plan_.kind.conquers);
  setText("Text_costShrength_num_total", me::formatShortNumber(user().currentPower));
  widget("Text_costShrength_num_total").setColor(plan_.hasStamina() ? ENOUGH : COLOR_RED);
  setText("Text_costShrength_num_boos", fmt::format("/{}", cost));
}

void expedLayer::showDigs() {
  for (int i = 0; i < 5; i++) {
    const int64_t digs = MarchPlan::digCounts[i], load = MarchPlan::loadOfDig() * digs;
    Node& panel = widget(fmt::format("Panel_Num_{}", i + 1));
    // Compared with the most the plan could carry, not with the soldiers chosen now. If one dig
    // loads 1,000, the panel for 10 digs needs a mostLoad() of at least 10,000; below that it is
    // disabled and names the load.
    const bool can = plan_.mostLoad() >= load;
    panel.setEnabled(can);
    widgetBelow<Text>(panel, "Text_num").setText(formatText("digsAre"_text, digs));
    widgetBelow<Text>(panel, "Text_num").setColor(can ? Color{230, 201, 137} : COLOR_DARK_GREY);
    widgetBelow<Text>(panel, "Text_overLoad")
        .setText(can ? "" : formatText("takesLoadOf"_text, me::formatShortNumber(load)));
    widgetBelow(panel, "Image_light").setVisible(plan_.digs == digs);
  }
  const auto time = plan_.digTime();
  setText("Text_costTime", time ? formatText("workOfDig"_text, me::formatTimeLeft(*time)) : "");
}

void expedLayer::showStrongholds() {
  const int64_t moved = plan_.army.total();
  // Fills one side and returns whether its soldiers fit. A null stronghold stands for the player's
  // city, which has no limit here. `change` is negative where soldiers leave: moving 300 into a
  // stronghold with 1,000 of 1,200 gives 1,300, shown in red.
  const auto side = [&](int i, const std::shared_ptr<const bastionData>& stronghold, int64_t change) {
    Node& panel = widget(fmt::format("side_{}", i));
    const auto city = getMyOverLordData();
    const int64_t room = stronghold ? stronghold->getDef()["num"].toInt() : 0;
    int64_t soldiers = change + (stronghold ? stronghold->getBastionSoldierNum() : 0);
    // The city has no count of its own, so the soldiers at home are added up. The loop binds to a
    // member of the temporary ArmyChoice, which keeps the whole object alive until the loop ends.
    if (!stronghold)
      for (const auto& row : ArmyChoice(soldierState().soldierData).rows) soldiers += row.num;
    const std::string name = stronghold ? stronghold->name : user().name;
    const int64_t level = stronghold ? stronghold->strongHoldLv : user().lv;
    widgetBelow<Text>(panel, "name").setText(fmt::format("{} {}{}", name, getLvPrefix(), level));
    widgetBelow<Text>(panel, "defense")
        .setText(number(double(stronghold ? stronghold->defense
                               : city     ? city->cityDefense
                                          : 0)));
    widgetBelow<Text>(panel, "army")
        .setText(number(double(soldiers)) + (stronghold ? "/" + number(double(room)) : ""));
    widgetBelow(panel, "army").setColor(stronghold && soldiers > room ? COLOR_RED : COLOR_WHITE);
    return !stronghold || soldiers <= room;
  };
  side(1, plan_.order.from, -moved);
  // Just the receiving side decides about the button; the result of the first side isn't needed,
  // as soldiers only leave it.
  me::setBtnEnabled(widget("Button_Battle"), side(2, plan_.order.to, moved));
}

// ---------------------------------------------------------------- forts

void expedLayer::onEnter() {
  constexpr const char* told = "HAS_EXPED_TIPS_FORT";
  constexpr int64_t outerRing = 5;
  const auto cell = plan_.target();
  if (!cell || cell->pointType != POINT_FORT || !cell->getFortDef()) return;
  // The hint about siege engines is for forts of the outer ring and is shown once per player. In
  // other cases the warning about the fort's worth comes at once.
  if (getUserSettings().getPlayerBool(told) || cell->getFortDef()["huan"].toInt() != outerRing)
    return warnOfFort();
  plan_.fillMode = FILL_FORT;
  refill();
  const auto& best = plan_.army.rows;  // first
  // Rows are read after refill(), so the first one shows what FILL_FORT chose. Without engines in
  // it the hint isn't marked as told, and the next such fort tries again.
  const bool hasEngines = !best.empty() && best[0].chosen > 0 && best[0].getDef()["soldierType"].toInt() == 1;
  if (!hasEngines) return warnOfFort();
  getUserSettings().setPlayerBool(told, true);
  showOkBox("siegeEnginesChosenFirst"_text, own([this](bool) { warnOfFort(); }));
}

void expedLayer::warnOfFort() {
  const Value& path = plan_.order.path;
  const int64_t need = path["needOccValue"].toInt();
  // With a maximum of 1,000 and 900 held, 100 are left, so a fort worth 150 brings the tip. max()
  // keeps the room at 0 when more is held than the maximum.
  const int64_t room = std::max<int64_t>(path["maxOccValue"].toInt() - path["occValue"].toInt(), 0);
  if (need > room)
    tellOnceADay(getUserSettings().playerKey("IGNORE_EXPED_TIPS_DATE"),
                 formatText("fortWorthTooMuch"_text, need, room));
}

// ---------------------------------------------------------------- sending

void expedLayer::send(MarchPlan::Step from) {
  // Read on each pass, so the box counts as it stands when the last question is answered.
  plan_.pet = petGoes_.checked() ? chosenPet_ : 0;
  const MarchPlan::Step step = plan_.next(from);
  // Goes on behind the step that asked; starting from the same step would bring the same question
  // again. Branches that don't pass goOn on end the attempt, and the player has to tap the button
  // anew.
  const Owned<void()> goOn = own([this, step] { send(MarchPlan::Step(step + 1)); });
  const auto ask = [&](const std::string& text) { confirmThen(text, goOn); };
  switch (step) {
    case MarchPlan::nobody:
      return showTip("noSoldierText"_text);
    case MarchPlan::outnumbered: {
      // The key holds the uid, so each player silences this question for himself.
      const std::string key = fmt::format("{}-StrongEnemyTipForBattle", user().uid);
      if (isSilencedToday(key)) return goOn();
      // Whoever says yes to that needn't be told that soldiers may fall.
      return confirmOnceADay(key, "askMarchAgainstMore"_text,
                             own([this] { send(MarchPlan::Step(MarchPlan::battle + 1)); }));
    }
    case MarchPlan::battle:
      return confirmOnceADay("askBattle_MessageDialog", "askRiskSoldiers"_text, goOn);
    case MarchPlan::heroLost:
      showOkBox("lostAndNoMoreTries"_text);
      return;
    case MarchPlan::heroReverts:
      return ask("askTryAgain"_text);
    case MarchPlan::heroRevertsForGems:
      return ask(formatText("askTryAgainForGems"_text, plan_.order.hero["revertGem"]));
    case MarchPlan::tired:
      showTip("tooLittleStamina"_text);
      return openStaminaItems();
    case MarchPlan::lightLoad:
      return showTip("armyCantCarryThatMuch"_text);
    case MarchPlan::lateForRally:
      me::showConfirm("askMissRally"_text, own([this, goOn](bool ok) { ok ? goOn() : close(); }));
      return;
    case MarchPlan::ready:
      break;
  }
  plan_.send();
  // Written even if the companion stays at home, so that offerPets() can propose it next time.
  // Without a chosen one the old setting remains.
  if (chosenPet_) getUserSettings().setUserPet(fmt::format("{}|{}", chosenPet_, int(petGoes_.checked())));
  close();
}
