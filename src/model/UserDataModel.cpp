/*
 * Holds the state of one sign-in and changes it as messages arrive. The constructor gathers the
 * rules of all families by message type and listens to both connections; dispatchMsg() runs a
 * message's rule and then tells the listeners. The free functions reach the one living model
 * through a shared pointer, so they may be called only while it exists. Reads and changes of
 * certain parts are noted in partsRead and partsChanged.
 */
#include "model/UserDataModel.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "model/Ask.h"
#include "model/families.h"
#include "model/rules.h"
#include "model/time.h"
#include "protocol/Connection.h"
#include "protocol/build.h"

static UserDataModel* current = nullptr;

UserDataModel& userDataModel() { return *current; }
State& state() { return *current->ownState_; }
// Marks the player's part as changed even if the caller then writes nothing.
State& changed() {
  current->partsChanged |= PART_PLAYER;
  return state();
}
const PlayerData& user() { return state(); }
const LooksState& looksState() { return state(); }
const BuildingState& buildingState() { return state(); }
const SoldierState& soldierState() { return state(); }
const TechState& techState() { return state(); }
const ItemState& itemState() { return state(); }
const MapState& mapState() { return state(); }
const FortState& fortState() { return state(); }
const KingdomState& kingdomState() { return state(); }
const RallyState& rallyState() { return state(); }
const HeroState& heroState() { return state(); }
const MailState& mailState() { return state(); }
// Notes the read, so that a change to the chat can be matched with those who have looked at it.
const ChatState& chatState() {
  current->partsRead |= PART_CHAT;
  return state();
}
const AllianceState& allianceState() { return state(); }
const TaskState& taskState() { return state(); }
const ActivityState& activityState() { return state(); }
const PaymentState& paymentState() { return state(); }
const RuneState& runeState() { return state(); }
const RankState& rankState() { return state(); }
const LoginState& loginState() { return state(); }
WorldMapData& mapRecords() { return *current->ownMap_; }
const WorldMapData& worldMapData() {
  current->partsRead |= PART_MAP;
  return mapRecords();
}
CfgStore& cfgStore() { return current->cfgStore; }
Host& host() { return current->host; }

Journey& journey() { return current->journey; }

Connection& gameConn() { return current->connections.game; }
Connection& crossConn() { return current->connections.cross; }
Connection& connectionTo(ServerKind server) { return server == SERVER_CROSS ? crossConn() : gameConn(); }

// While the player is away, the event server's offset counts, but only once that server has told
// its time; until then the own server's is used.
int64_t me::nowMs() {
  const ServerTime& time = current->serverTime;
  const bool cross = journey().isAway() && time.Cross_systime;  // once it has said so
  return engine().clock.ms() + (cross ? time.Cross_sysoffset : time.sysoffset);
}

// Negative times count as zero, and the upper bound keeps the conversion to an integer and the sum
// in range.
Deadline::Deadline(double ms) : end_(engine().clock.ms() + int64_t(std::min(std::max(0.0, ms), 1e15))) {}

// An end of 0 stands for no deadline and leaves 0, as does one that has passed.
int64_t Deadline::left() const { return end_ ? std::max<int64_t>(0, end_ - engine().clock.ms()) : 0; }

UserDataModel::UserDataModel(Host& host, Connections& connections)
    : ownState_(std::make_unique<State>()),
      ownMap_(std::make_unique<WorldMapData>()),
      host(host),
      connections(connections) {
  // Set first, because the functions used below, such as gameConn(), go through it.
  current = this;
  for (auto family : families) {
    const Part part = family == chatRules ? PART_CHAT : family == mapRules ? PART_MAP : PART_PLAYER;
    // The first rule for a message type stays; a second one is reported and dropped.
    for (Rule& rule : family())
      if (!rules_.emplace(rule.type, Effect{std::move(rule.steps), part}).second)
        reportProblem("two rules for message " + std::to_string(int(rule.type)));
  }
  msgkey_ = gameConn().addMsgListener(own([this](const Message& m) { dispatchMsg(m, SERVER_MAIN); }));
  crosskey_ = crossConn().addMsgListener(own([this](const Message& m) { dispatchMsg(m, SERVER_CROSS); }));
}

UserDataModel::~UserDataModel() {
  gameConn().removeMsgListener(msgkey_);
  crossConn().removeMsgListener(crosskey_);
  end();
  journey.forget();
  // Cleared last, since journey.forget() still reaches the connection and timers through functions
  // that need it.
  current = nullptr;
}

void UserDataModel::dispatchMsg(Message message, ServerKind from) {
  const auto rule = rules_.find(message.t);
  const auto apply = [&](const Step& step) { return step(message.c, from); };
  if (rule != rules_.end()) partsChanged |= rule->second.part;
  // The steps run in order, and the first that returns false stops the rest and keeps the message
  // from the listeners. A message without a rule goes straight to them. The host hears of it in
  // either case.
  if (rule == rules_.end() || std::ranges::all_of(rule->second.steps, apply)) listeners_.tell(message);
  host.heard();
}

void UserDataModel::playNextMsg() {
  if (msgControlQueue.empty()) return;
  // Taken off the queue before it is dispatched, so that a listener which plays the next message
  // does not get this one again.
  Message next = std::move(msgControlQueue.front());
  msgControlQueue.pop_front();
  dispatchMsg(std::move(next), SERVER_MAIN);
}

void UserDataModel::logoutAndRestart() {
  // Listeners go before the connections close and the state is emptied, so none of them sees
  // either.
  listeners_.clear();
  // Leaves 0 as the key, so the destructor does not remove the old key a second time.
  gameConn().removeMsgListener(std::exchange(msgkey_, 0));
  crossConn().removeMsgListener(std::exchange(crosskey_, 0));
  gameConn().close();
  journey.forget();
  ::state() = {};
  // Run from a timer, so that whoever called this has returned before the restart.
  engine().timers.after(1, own([this] { host.ask(Ask::restart); }));
}
