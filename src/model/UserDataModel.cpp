#include "model/UserDataModel.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "model/Ask.h"
#include "model/families.h"
#include "model/rules.h"
#include "model/time.h"
#include "protocol/build.h"
#include "protocol/codes.h"

static UserDataModel* current = nullptr;

UserDataModel& userDataModel() { return *current; }
State& state() { return current->state; }
const PlayerData& user() { return current->state; }
const LooksState& looksState() { return current->state; }
const BuildingState& buildingState() { return current->state; }
const SoldierState& soldierState() { return current->state; }
const TechState& techState() { return current->state; }
const ItemState& itemState() { return current->state; }
const MapState& mapState() { return current->state; }
const FortState& fortState() { return current->state; }
const KingdomState& kingdomState() { return current->state; }
const RallyState& rallyState() { return current->state; }
const HeroState& heroState() { return current->state; }
const MailState& mailState() { return current->state; }
const ChatState& chatState() { return current->state; }
const AllianceState& allianceState() { return current->state; }
const TaskState& taskState() { return current->state; }
const ActivityState& activityState() { return current->state; }
const PaymentState& paymentState() { return current->state; }
const RuneState& runeState() { return current->state; }
const RankState& rankState() { return current->state; }
const LoginState& loginState() { return current->state; }
WorldMapData& worldMapData() { return current->worldMapData; }
CfgStore& cfgStore() { return current->cfgStore; }
Host& host() { return current->host; }

Journey& journey() { return current->journey; }

Connection& gameConn() { return current->connections.game; }
Connection& crossConn() { return current->connections.cross; }
Connection& connectionTo(ServerKind server) { return server == SERVER_CROSS ? crossConn() : gameConn(); }

int64_t me::nowMs() {
  const ServerTime& time = current->serverTime;
  const bool cross = journey().isAway() && time.Cross_systime;  // once it has said so
  return engine().clock.ms() + (cross ? time.Cross_sysoffset : time.sysoffset);
}

Deadline::Deadline(double ms) : end_(engine().clock.ms() + int64_t(std::min(std::max(0.0, ms), 1e15))) {}

int64_t Deadline::left() const { return end_ ? std::max<int64_t>(0, end_ - engine().clock.ms()) : 0; }

UserDataModel::UserDataModel(Host& host, Connections& connections)
    : ownState_(std::make_unique<State>()),
      ownMap_(std::make_unique<WorldMapData>()),
      host(host),
      connections(connections) {
  current = this;
  for (auto family : families)
    for (Rule& rule : family())
      if (!rules_.emplace(rule.type, std::move(rule.steps)).second)
        reportProblem("two rules for message " + std::to_string(int(rule.type)));
  msgkey_ = gameConn().addMsgListener(own([this](const Message& m) { dispatchMsg(m, SERVER_MAIN); }));
  crosskey_ = crossConn().addMsgListener(own([this](const Message& m) { dispatchMsg(m, SERVER_CROSS); }));
}

UserDataModel::~UserDataModel() {
  gameConn().removeMsgListener(msgkey_);
  crossConn().removeMsgListener(crosskey_);
  end();
  journey.forget();
  current = nullptr;
}

/// What stands on the map and who marches there. It is asked for anew whenever the map opens.
static bool isOfMap(MsgType type) {
  using enum MsgType;
  constexpr MsgType types[] = {WORLD_MAP_VIEW,    WORLD_POINT,          WORLD_ARMY_DP,
                               WORLD_BATTLE_INFO, WORLD_ARMY_DP_UPDATE, WORLD_MAP_ARMY_REMOVE_TABLE,
                               MAP_BOSS_REMOVE,   WORLD_MAP_ARMY_STATE, WORLD_FORTRESS_FAMILY_UPDATE};
  return std::ranges::count(types, type) > 0;
}

void UserDataModel::dispatchMsg(Message message, ServerKind from) {
  if (message.t == MsgType::PONG) {
    int64_t now = message.c["t"].toInt();
    if (now <= 0 || now > int64_t(1e15)) return;
    int64_t offset = now - engine().clock.ms();
    if (from == SERVER_CROSS) {
      serverTime.Cross_systime = now;
      serverTime.Cross_sysoffset = offset;
    } else {
      serverTime.systime = now;
      serverTime.sysoffset = offset;
    }
    return;
  }
  if (from == SERVER_MAIN && journey.isAway() && isOfMap(message.t)) return;  // he is on another one
  if (message.t == MsgType::ROLE_ORIGIN_UPDATE && from == SERVER_MAIN) journey.toldOfHome(message.c);
  if (message.t == MsgType::ROLE_LANDSIZE_UPDATE && from == SERVER_MAIN) {  // maybe while he is away
    Value city = Value::table({{"lansize", message.c["v"]}});
    journey.toldOfHome(city);
    message.c.set("v", city["lansize"]);
  }
  using enum MsgType;
  const bool isOfHome =
      from == SERVER_MAIN && (message.t == WORLD_STRONG_HOLD_LIST || message.t == WORLD_STRONG_HOLD_UPDATE ||
                              message.t == WORLD_STRONG_HOLD_REMOVE);
  if (isOfHome) journey.swapStrongholds();
  const auto rule = rules_.find(message.t);
  const bool isPassedOn = rule == rules_.end() || std::ranges::all_of(rule->second, [&](const Step& step) {
                            return step(message.c);
                          });
  if (isOfHome) journey.swapStrongholds();
  if (isPassedOn) listeners_.tell(message);
}

void UserDataModel::playNextMsg() {
  if (msgControlQueue.empty()) return;
  Message next = std::move(msgControlQueue.front());
  msgControlQueue.pop_front();
  dispatchMsg(std::move(next), SERVER_MAIN);
}

void UserDataModel::logoutAndRestart() {
  listeners_.clear();
  gameConn().removeMsgListener(std::exchange(msgkey_, 0));
  crossConn().removeMsgListener(std::exchange(crosskey_, 0));
  gameConn().close();
  journey.forget();
  state = {};
  engine().timers.after(1, own([this] { host.ask(Ask::restart); }));
}
