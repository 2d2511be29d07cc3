/*
 * Shows the player's armies in two slots of the mine war window and draws their marches on its
 * map. News comes in through show for one army or showAll for the full list; both fill a slot and
 * start a countdown that clears the slot when it ends. An army keeps its slot for as long as it is
 * known, found again by its id. Marches are kept apart from the slots, by army id, so clearing a
 * slot leaves a march alone. The slot's button sends commands only, and the display changes when
 * the server's news arrives.
 */
#include "activity/modes/MineArmies.h"

#include <fmt/format.h>

#include <cmath>

#include "activity/modes/mineWar.h"
#include "common/MessageBox.h"
#include "common/blocks/countdown.h"
#include "common/effects/mAnimation.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "world/world.h"

namespace {

// The values are those of "status" in the server's army data, counted up from 2000, so the order
// matters.
enum ArmyStatus : int64_t { setsOut = 2000, comesHome, digs, waits };
int placeOf(const Value& army) { return placeOfMine(army["index"]); }

}  // namespace

MineArmies::MineArmies(View& window, Callback<void(int64_t)> goToPage)
    : window_(window),
      goToPage_(std::move(goToPage)),
      slots_{&viewOn<View>(window.widget("army1")), &viewOn<View>(window.widget("army2"))} {
  for (size_t place = 0; place < armies_.size(); ++place) clear(place);
}

// Also serves as the first setup, so it must undo everything that show puts into a slot, including
// the tap on the slot itself.
void MineArmies::clear(size_t place) {
  armies_[place] = {};
  View& slot = *slots_[place];
  slot.setText("posTxt", "");
  slot.setText("armyNums", "0/0");
  slot.setText("troopline_time", "waiting"_text);
  // A countdown left running would go on for an army that no longer has this slot.
  stopCountdown(slot.widget<Text>("troopline_time"));
  slot.widget<Bar>("LoadingBar_Time").setFraction(0);
  slot.widget<Image>("troopline_icon").setPicture("troop_empty.png");
  slot.widget("Button_Farter").setVisible(false);
  slot.node().onClick(nullptr);
}

void MineArmies::show(const Value& army, int64_t page, bool walks) {
  // An empty place yields -1, so it is not mistaken for an army whose id is 0.
  const auto idOf = [](const Value& one) { return one["id"].toInt(-1); };
  auto known = std::ranges::find(armies_, idOf(army), idOf);
  // An unknown army takes the first empty place; with both taken it is ignored.
  if (known == armies_.end()) known = std::ranges::find_if(armies_, &Value::isNothing);
  if (known == armies_.end()) return;
  const auto place = size_t(known - armies_.begin());
  const int64_t status = army["status"].toInt();
  const double left = army["countdown"].toNumber();
  // The full length of the bar. An army digging with 600 seconds left and later 400 keeps 600, so
  // the bar goes on from where it was; a new status starts again from what is left. It must be
  // worked out before the known army is overwritten.
  wholeSeconds_[place] = (*known)["status"] == army["status"] ? std::max(wholeSeconds_[place], left) : left;
  *known = army;

  View& slot = *slots_[place];
  slot.setText("posTxt", formatText("mineOnPage"_text, army["page"], placeOf(army)));
  slot.setText("armyNums", fmt::format("{}/{}", me::formatThousands(army["alive"].toNumber()),
                                       me::formatThousands(army["total"].toNumber())));
  slot.widget<Image>("troopline_icon")
      .setPicture(status == digs        ? "troop_state_27.png"
                  : status == comesHome ? "troop_state_28.png"
                                        : "troop_state_33.png");
  auto& button = slot.widget<Button>("Button_Farter");
  button.setVisible(status == digs || status == comesHome);
  button.setTitle(status == digs ? "callBack"_text : "speedUp"_text);
  // The button works on a copy of the army as it was last shown, and each show replaces it.
  slot.onClick("Button_Farter", [this, army] { act(army); });
  slot.node().onClick(window_.own([this, army, isDigging = status == digs] {
    if (isDigging) goToPage_(army["page"].toInt());
  }));
  countDown(slot.widget<Text>("troopline_time"), Deadline::seconds(army["countdown"]),
            {.bar = slot.widget<Bar>("LoadingBar_Time"),
             .wholeSeconds = wholeSeconds_[place],
             .onEnd = window_.own([this, place] { clear(place); })});
  if (status != setsOut && status != comesHome) stopWalking(army["id"].toInt());  // it has arrived
  // An army that sets out is drawn whatever page its mine is on.
  if (walks && (status == setsOut || (status == comesHome && army["page"].toInt() == page)))
    walk(army, status == comesHome);
}

void MineArmies::showAll(const Value& armies, int64_t page) {
  const auto isGone = [&](const Value& known) {
    return std::ranges::none_of(armies.items(), [&](const Value& army) { return army["id"] == known["id"]; });
  };
  // Places of armies that are gone must be freed first. With 1 and 2 known and 2 and 3 in the
  // list, 3 takes the place of 1; without this it would find no room and be dropped.
  for (size_t place = 0; place < armies_.size(); ++place)
    if (armies_[place] && isGone(armies_[place])) clear(place);
  for (const Value& army : armies.items()) show(army, page, false);
}

/// Calls it back, or hurries it home.
void MineArmies::act(const Value& army) {
  // The lambdas copy the id, so an answer given later in the dialog does not depend on the army
  // passed in.
  const Value& id = army["id"];
  if (army["status"].toInt() == digs)
    confirmThen("callArmyBack"_text, ownerless([id] {
                  sendCommand(build::ACTIVITY_DIGORE_ARMY_CALLBACK(id));  // news of the army answers
                }));
  else  // the server takes what there is
    payForMarch(ITEM_SPEED_UP,
                ownerless([id](bool) { sendCommand(build::ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK(id)); }));
}

// ---------------------------------------------------------------- on the map

void MineArmies::walk(const Value& army, bool home) {
  const int64_t id = army["id"].toInt();
  // An army has one march at most, so fresh news replaces the old drawing.
  stopWalking(id);
  Vec2 from = window_.widget("soldierAniNode").position(),
       to = window_.widget(fmt::format("ore{}", placeOf(army))).position();
  if (home) std::swap(from, to);
  const Vec2 way = to - from;
  // The lower bound keeps the speed below from dividing by zero. A way of 300 with 60 seconds left
  // gives a speed of 5, so the rider arrives as the countdown ends.
  const double length = std::hypot(way.x, way.y), seconds = std::max(army["countdown"].toNumber(), 0.1);

  Node& march = window_.widget("walks").make<Node>();
  // The map does not keep the march alive: it removes itself on arrival, and the entry left behind
  // is then empty.
  walks_[id] = march;
  constexpr double apart = 50;
  // Marks are measured back from the goal. A way of 180 gets them 50, 100 and 150 before it; a way
  // of 50 or less gets none, which also keeps a zero length out of the division.
  for (double at = apart; at < length; at += apart) {
    auto& mark = march.make<Image>("waicheng_tubiao_xingjun.png");
    mark.setPosition(to - way * (at / length));
    // From radians to degrees with the sign turned: a way of (1, 1) gives -45.
    mark.setRotation(-std::atan2(way.y, way.x) * 180 / std::numbers::pi);
    mark.setScale(0.5);
  }
  auto& rider = march.make<mAnimation>("lord");
  rider.setPosition(from);
  rider.setWalkingSpeed(length / seconds);
  rider.moveTo(to, [&march] { march.remove(); });
}

void MineArmies::stopWalking(int64_t id) {
  // For an id without a march, operator[] makes an empty entry, which erase takes away again.
  if (Weak<Node> march = walks_[id]) march->remove();
  walks_.erase(id);
}

void MineArmies::stopWalking() {
  while (!walks_.empty()) stopWalking(walks_.begin()->first);
}
