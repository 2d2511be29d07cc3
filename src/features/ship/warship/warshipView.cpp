/*
 * Shows one type of warship at a time, either the player's own ship with its training, skills and
 * ammunition, or the panel to build it. The type is kept in runeState().curSelectShipType and not
 * in the window, so selectShip, the arrows and the handlers all work on the same choice.
 * refreshShip decides between the two faces and passes the work on. Orders go out as requests, and
 * what they change is read back from the state.
 */
#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/records/buildings.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "ship/cells.h"
#include "ship/warship/panels.h"
#include "ship/windows.h"
#include "tables/goods.h"

namespace {

/// One type of warship after the other: the player's own with all that makes it better, or what it takes to
/// build one.
class warshipView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refreshShip();
  void showShipInfo(const Ship& ship);
  void showTraining(const shipData& ship);
  void showValues();
  void train();
  void showRise(int64_t learned);
  void changeStatus();
  void useBought(const Value& purchase);

  // Looked up at each call, so a handler acts on the ship chosen at the time of the tap. Null
  // stands for a type that the player hasn't built.
  static Ship shown() { return runeState().warshipData[runeState().curSelectShipType]; }

  bool showsNext_ = false;  // what the next level gives, in place of this one
  BuildPanel& build_ = viewOn<BuildPanel>(widget("node_shipbuild"));
  AmmunitionPanel& ammunition_ = viewOn<AmmunitionPanel>(widget("node_ammunition"));
  TableList<Value> skills_{*this, "list_character", "ShipSkillCell", [](Row& row, const Value& skill) {
                             const Ship ship = shown();
                             if (!ship) return;
                             const int64_t order = skill["order"].toInt();
                             const auto learned = ship->skills.find(order);
                             const bool isLearned = learned != ship->skills.end();
                             // A learned skill shows the face of its present level, any other that
                             // of the row in the list, greyed and locked.
                             fillSkillCell(row, skillFace(isLearned ? learned->second : skill));
                             row.widget("skillicon").setGrey(!isLearned);
                             row.widget("lock").setVisible(!isLearned);
                             row.node().onClick([type = ship->type, order] { openShipSkills(type, order); });
                           }};
};

void warshipView::init() {
  closeOn({"close", "fixLayout"});
  const auto turn = [](int64_t by) {
    const int64_t types = shipTypes();
    // Types run from 1 to types, so the sum is done from 0 and shifted back. Adding types keeps it
    // from going negative, as % keeps the sign in C++. With 6 types, going back from 1 gives (0 -
    // 1 + 6) % 6 + 1 = 6, and going on from 6 gives 12 % 6 + 1 = 1.
    selectShip((runeState().curSelectShipType - 1 + by + types) % types + 1);
  };
  onClick("btn_prev", [turn] { turn(-1); });
  onClick("btn_next", [turn] { turn(1); });
  for (const char* name : {"image_ship", "next_values"})
    onClick(name, [this] {
      showsNext_ = !showsNext_;
      showValues();
    });
  onClick("btn_upgrade", [this] { train(); });
  onClick("btn_tupo", [] { openShipBreakthrough(runeState().curSelectShipType); });
  onClick("btn_breakthrough", [] {
    nextBreakthrough(*shown()) ? openShipBreakthrough(runeState().curSelectShipType)
                               : showTip("shipBrokeAllCaps"_text);
  });
  onClick("btn_ship_status", [this] { changeStatus(); });
  onClick("btn_fleet", [] { openShipTechs(runeState().curSelectShipType); });
  onClick("btn_hanghai", openSailing);
  onClick("Button_Refit", openRefit);

  onMessage(MsgType::MSG_WARSHIP_UPDATE, [this](const Value&) {
    if (const Ship ship = shown(); ship && ship->isNew) close();  // the city shows it
  });
  onMessage(MsgType::SHOP_BUY, [this](const Value& c) { useBought(c); });
  // Another ship starts with the values of its present level, even if the next level was in view
  // before.
  onEvent(News::shipChosen, [this] { showsNext_ = false; });
  shows([this] { refreshShip(); });
}

void warshipView::refreshShip() {
  const int64_t type = runeState().curSelectShipType;
  const Ship ship = shown();
  // A type not yet built is described by the row of a new ship, so title, power and values can be
  // drawn the same way for both.
  const Value& row = ship ? ship->baseShipCfg : newShip(type);
  showShip(*this, type);
  setText("title", row["name"].toText());
  setText("text_num", me::formatThousands(ship ? double(shipPower(*ship)) : row["fight"].toNumber()));
  widget("node_shipinfo").setVisible(ship != nullptr);
  build_.node().setVisible(!ship);
  showValues();
  ship ? showShipInfo(ship) : build_.show(type);
}

void warshipView::showValues() {
  const Ship ship = shown();
  const Value& now = ship ? ship->baseShipCfg : newShip(runeState().curSelectShipType);
  // After the last level nextid leads to no row, and showsNext_ then has no effect: the present
  // values stay, in white.
  const Value& next = cfgStore().row(CfgType::SHIP_DATA, now["nextid"]);
  const bool isNext = showsNext_ && next;
  showShipValues(*this, isNext ? next : now);
  widget("next_values").setVisible(bool(next));
  for (const char* value : {"text_att_val", "text_def_val", "text_cap_val", "text_speed_val"})
    widget(value).setColor(isNext ? COLOR_LIGHT_GREEN : COLOR_WHITE);
}

// ---------------------------------------------------------------- a ship of the player's

void warshipView::showShipInfo(const Ship& ship) {
  setText("text_shipLv", getLvPrefix() + ship->baseShipCfg["lv"].toText());
  showTraining(*ship);
  constexpr TextId states[] = {"withArmy"_text, "onGuardAtHarbour"_text, "readyToSail"_text, "atSea"_text};
  const bool isKnown = ship->status >= shipData::withArmy && ship->status <= shipData::atSea;
  auto& status = widget<Button>("btn_ship_status");
  // The status serves as an index less 1, so withArmy has to be 1 and the texts have to keep the
  // order of the statuses. A status outside the range gets an empty title.
  status.setTitle(isKnown ? states[ship->status - 1] : "");
  me::setBtnEnabled(status, ship->status != shipData::withArmy);
  skills_.setRecords(skillsOf(ship->type));
  ammunition_.show(ship);
}

static bool harbourAllows(const shipData& ship) {
  return hasBuildingAboveLevel(BUILDING_TYPE_BOAT, ship.baseShipCfg["lv"].toInt());
}

void warshipView::showTraining(const shipData& ship) {
  // A maxExp of zero or less marks the highest level, where the button to rise is switched off.
  const bool isHighest = ship.maxExp <= 0, needsBreakthrough = isAtCap(ship);
  showExperience(*this, ship.nowExp, ship.maxExp);
  auto& rise = widget<Button>("btn_upgrade");
  // Two buttons take turns: at a cap the one for the breakthrough replaces the one for the
  // upgrade.
  rise.setVisible(!needsBreakthrough);
  widget("btn_tupo").setVisible(needsBreakthrough);
  // The title tells which way train will go: a trained ship upgrades, any other is led to the
  // shop.
  rise.setTitle(isTrained(ship) ? "upgrade"_text : "getMoreOfIt"_text);
  me::setBtnEnabled(rise, !isHighest);
  if (!isHighest && isTrained(ship) && harbourAllows(ship)) return me::highlightNode(rise);
  // Undoes the highlight of an earlier ship or level, which would otherwise go on though the ship
  // can't rise now.
  rise.stopActions();
  rise.setColor(COLOR_WHITE);
}

// A lack of experience is dealt with first, by opening the shop. The harbour matters only once the
// ship is trained, and its refusal is a mere tip, since nothing bought there would help.
void warshipView::train() {
  const Ship ship = shown();
  if (!isTrained(*ship)) return openQuickShop(SHOP_SHIP);
  if (!harbourAllows(*ship)) return showTip("harbourMustBeBetterThanShip"_text);
  request(build::MSG_WARSHIP_UPGRADE(ship->type),
          own([this](const Value& c) { showRise(c["skillId"].toInt()); }));
}

void warshipView::showRise(int64_t learned) {
  wordEffect("texiao_zhi_dengji.png");
  showsNext_ = false;  // the ship is there now
  showValues();
  const auto& skills = skills_.records();
  // learned is the id of a skill's row at some level, while the list may hold the row of another
  // level. Both share the same order, so that is what is compared.
  const Value& order = cfgStore().row(CfgType::SHIP_SKILL, learned)["order"];
  const auto skill = std::ranges::find(skills, order, [](const Value& row) { return row["order"]; });
  // If no record has that order, the level-up effect and the new values are all that is shown.
  if (skill == skills.end()) return;
  const int at = int(skill - skills.begin());
  skills_.table().scrollToRow(at);
  after(0, [this, at] {  // once the window has been filled with what the ship is now
    // The table may have no node for that row, and then there is nothing to flash.
    if (Node* cell = skills_.table().row(at)) me::flashNode(*cell);
  });
}

void warshipView::changeStatus() {
  const Ship ship = shown();
  // A ship at sea can't change its status here; the player is sent to the voyages, where it can be
  // called back.
  if (ship->status == shipData::atSea) {
    close();
    return openSailing();
  }
  // Sends the status the ship has now, not one that it should take.
  request(build::MSG_WARSHIP_STATUS(ship->type, ship->status), {}, {.answer = MsgType::MSG_WARSHIP_UPDATE});
}

/// What the ship shop sells is for the ship that is shown.
void warshipView::useBought(const Value& purchase) {
  const int64_t item = purchase["defId"].toInt();
  // A purchase that names no shop counts as one from the ship shop, since SHOP_SHIP is the
  // default. Goods that aren't ship experience are left alone, as is everything while the type in
  // view isn't built.
  if (shown() && purchase["shopId"].toInt(SHOP_SHIP) == SHOP_SHIP &&
      cfgStore().row(CfgType::ETC, item)["useType"].toInt() == USE_SHIP_EXP)
    sendCommand(build::MSG_SHIP_EXP_BUY(runeState().curSelectShipType, item, purchase["amount"]));
}

}  // namespace

// A type outside 1 to shipTypes() leaves the choice as it was, which is how openWarships(0) comes
// to show the last ship. The event is posted in either case.
void selectShip(int64_t type) {
  if (type >= 1 && type <= shipTypes()) chooseShip(type);
  client().events.post(News::shipChosen);
}

void openWarships(int64_t type) {
  // The choice is made before the window opens, so its first drawing already finds the right type.
  selectShip(type);
  winMgr::openOnce<warshipView>();
}
