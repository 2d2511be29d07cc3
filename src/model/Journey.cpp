/*
 * Takes the player to an event's server and back. told() asks for access when the own server
 * counts him as there, granted() connects and signs in, letIn() puts home's values aside and
 * empties the map, and placed() deals with his place there. When the link breaks, lost() and
 * seek() ask for access again until letIn() ends the search or the player gives up. cameHome()
 * puts the saved values back. The steps share now_, in which a set home means that home's values
 * are put aside.
 */
#include "model/Journey.h"

#include <utility>

#include "engine/core/Engine.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/State.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "protocol/codes.h"

// Commands for the map follow the player: they go to the event's server while he is away and to
// his own otherwise.
ServerKind serverOf(MsgType command) {
  const TakenBy taker = takerOf(command);
  return taker == TakenBy::cross || (taker == TakenBy::map && journey().isAway()) ? SERVER_CROSS
                                                                                  : SERVER_MAIN;
}

void sendCommand(const Message& command) { sendCommand(command, serverOf(command.t)); }
void sendCommand(const Message& command, ServerKind to) { connectionTo(to).send(command); }

bool Journey::isOnMap() const { return user().curSceneId == SCENE_CROSS_WORLD; }

// ---------------------------------------------------------------- there

/// Who is at an event goes back there, whichever the own server tells of.
void Journey::ask() { sendCommand(build::ACTIVITY_CROSS_APPLY_AUTH(now_.home ? now_.event : now_.toldId)); }

// Returns false even when it has just asked for access, so the caller has to try again later. A
// connection under way is not asked for twice.
bool Journey::mayOpenMap() {
  if (!now_.isAway || crossConn().isConnected()) return true;
  if (!crossConn().isConnecting()) ask();
  return false;
}

void Journey::told(const Value& event) {
  now_.toldState = event["st"].toInt();
  now_.toldId = event["cid"].toInt();
  now_.ends = Deadline(event["time"]);
  // Whoever was let in is there until one of the two servers sends him home, or until he gives up the way
  // back there.
  if (now_.hasGivenUp && event["status"].toInt() != SERVER_CROSS) cameHome();
  // hasLeft keeps a late SERVER_CROSS status from taking him back after cameHome(); letIn() clears
  // it. While home is set he counts as away whatever the status says.
  now_.isAway = now_.home || (!now_.hasLeft && event["status"].toInt() == SERVER_CROSS);
  // The own server still counts the player as away, as after a restart of the client.
  if (!now_.isAway || crossConn().isConnected() || crossConn().isConnecting()) return;
  // Makes letIn() leave him in the city instead of opening the event's map.
  now_.staysInCity = true;
  ask();
}

void Journey::granted(const Value& grant) {
  const int64_t event = grant["actId"].toInt(CROSS_ACT_NETBATTLE), before = std::exchange(now_.event, event);
  // home is still set here, so letIn() will not change the map; it has to happen now.
  if (now_.home && event != before) {  // straight from one event to another
    changeMap();
    mapRecords().bastionData.clear();
    state().captorThere = nullptr;
    now_.staysInCity = false;
  }
  crossConn().removeStateListener(states_);  // with what it would send
  const Message signIn =
      build::MSG_CROSS_PLAYER_AUTH(grant["uid"], grant["time"], grant["sid"], grant["token"]);
  // A state other than connected means one of three things. Before he was let in, the player gets
  // a tip; while he is away it starts the search; and if a search is already running, its timer
  // carries on alone.
  states_ = crossConn().addStateListener(own([this, signIn](NetEvent state) {
    if (state == NET_EVT_CONNECTED)
      sendCommand(signIn);
    else if (!now_.isAway)
      host().showTip(host().text("netErrorText"_text));
    else if (!retry_)
      lost();
  }));
  crossConn().connect("ws://" + grant["url"].toText() + ":" + grant["port"].toText());
}

/// Neither the places, the armies nor the court's marks of the one map are on the other, nor who talks there.
void Journey::changeMap() {
  // The strongholds are not touched here: letIn() and cameHome() exchange them for the saved ones,
  // and granted() clears them.
  mapRecords().mapCellDatas.clear();
  mapRecords().troopData.clear();
  state().fortWorldData.clear();
  state().markKingPos.clear();
  state().msgCampInfo.clear();
  state().msgCrossInfo.clear();
  initFortDatas();
}

void Journey::letIn() {
  constexpr double steady = 15;
  auto& u = state();
  now_.isAway = true;
  now_.hasGivenUp = now_.hasLeft = false;
  found();
  // The tries come back only after the link has held for 15 seconds. A link that keeps breaking
  // sooner uses them up, so the player is asked in the end.
  engine().timers.stop(std::exchange(lasts_, engine().timers.after(steady, own([this] { tries_ = most; }))));
  sendCommand(build::PING(me::nowMs()), SERVER_CROSS);
  // Only on the first arrival. After a reconnect x and y may be those on the event's map, and
  // saving them again would lose the way home.
  if (!now_.home) {
    now_.home = {u.x, u.y, u.lansize, u.Maxlansize, u.movecity};
    changeMap();
    // The saved strongholds are empty at this point, so the swap puts home's aside and leaves none
    // for the new map.
    std::swap(mapRecords().bastionData, now_.strongholds);
  }
  const bool isAwaited = u.curSceneId == SCENE_WORLD || (u.curSceneId == SCENE_CITY && !now_.staysInCity);
  if (isAwaited)
    host().ask(Ask::loadBattleNetWorldMap);
  else
    sendCommand(build::MSG_CROSS_PLAYER_ENTRY());
}

void Journey::placed(const Value& place) {
  auto& u = state();
  u.majorCityCrood = {u.x, u.y};
  sendCommand(build::CROSS_CHAT_RECORD());
  if (isOnMap()) {
    if (now_.event == CROSS_ACT_NETBATTLE)
      for (const Value& throne : u.throne_plot.items()) {
        auto cell = std::make_shared<mapCellData>(me::tileOf(throne), POINT_THRONE);
        // Any value of "my" other than 1 counts as hostile.
        cell->occState = throne["my"].toInt() == 1 ? OCC_STATE_ALLIED : OCC_STATE_HOSTILE;
        putMapCell(cell);
      }
    host().ask(Ask::showCrossWorldMap);
  }
  if (u.movecity_canable) {
    u.movecity = u.movecity_num = place["moveCity"].toInt();
    u.movecity_cd = Deadline(place["minOfsetTime"]);
  }
}

// ---------------------------------------------------------------- a broken link

/// The own server lets the player back, in the scene where he is.
void Journey::lost() {
  // Otherwise the timer of the broken link could still give the tries back.
  engine().timers.stop(std::exchange(lasts_, {}));
  if (isOnMap()) wait_ = host().wait();
  if (user().curSceneId == SCENE_CITY) now_.staysInCity = true;
  if (tries_ < most) return seekLater();  // he had only just been let in
  host().showTip(host().text("crossLostText"_text));
  seek();
}

void Journey::seek() {
  // cameHome() does not stop a pending search; its next turn ends here.
  if (!now_.isAway) return found();
  // With three tries and the own server in reach, access is asked for at 0, 5 and 10 seconds, and
  // this question follows at 15.
  if (tries_ == 0)
    return host().showConfirm(host().text("askTryOtherServerAgain"_text), own([this](bool again) {
                                wait_ = nullptr;
                                tries_ = most;
                                // found() empties retry_, so an empty one means that the search
                                // ended while the box was open.
                                if (!retry_) return;  // found meanwhile
                                if (again) return lost();
                                // He still counts as away until told() hears a status other than
                                // SERVER_CROSS and calls cameHome().
                                now_.hasGivenUp = true;
                                found();
                                if (isOnMap()) host().ask(Ask::openCityLoading);
                              }),
                              true);
  // While the own server is out of reach no try is used up, but the search goes on.
  if (gameConn().canSend()) {  // the own server may be out of reach as well, and comes first
    ask();
    --tries_;
  }
  seekLater();
}

void Journey::seekLater() {
  constexpr double pause = 5;
  retry_ = engine().timers.after(pause, own([this] { seek(); }));
}

// Also called when the search ends without success, to let the player act again.
void Journey::found() {
  wait_ = nullptr;
  engine().timers.stop(std::exchange(retry_, {}));
}

// ---------------------------------------------------------------- and back

void Journey::cameHome() {
  auto& u = state();
  // The exchange empties home, so a second call does not restore old values over newer ones.
  if (const auto home = std::exchange(now_.home, {})) {
    u.x = home->x;
    u.y = home->y;
    u.lansize = home->lansize;
    u.Maxlansize = home->Maxlansize;
    u.movecity = home->movecity;
    u.majorCityCrood = {u.x, u.y};
    mapRecords().bastionData = std::exchange(now_.strongholds, {});
  }
  u.throne_plot = {};
  u.captorThere = nullptr;
  now_.isAway = now_.staysInCity = now_.hasGivenUp = false;
  now_.hasLeft = true;
  changeMap();
  // isAway is already false, so a state told on closing cannot start a search through lost().
  crossConn().close();
}

// Swaps the places in the message. With home x 10, x 50 on the event's map and a message that says
// 12, home gets 12 and the message then carries 50, so applying it leaves the current place alone.
// A key that is missing keeps home's old value.
void Journey::toldOfHome(Value& city) {
  if (!now_.home) return;
  auto& u = state();
  for (const auto& [key, home, here] : {std::tuple{"x", &now_.home->x, u.x},
                                        {"y", &now_.home->y, u.y},
                                        {"lansize", &now_.home->lansize, u.lansize}}) {
    *home = city[key].toInt(*home);
    city.set(key, here);
  }
}

ById<bastionData>& Journey::strongholds(ServerKind teller) {
  return teller == SERVER_MAIN && now_.home ? now_.strongholds : mapRecords().bastionData;
}

void Journey::forget() {
  found();
  engine().timers.stop(std::exchange(lasts_, {}));
  tries_ = most;
  // Removed before closing, so that the close is not taken for a broken link.
  crossConn().removeStateListener(std::exchange(states_, 0));
  crossConn().close();
  now_ = {};
}
