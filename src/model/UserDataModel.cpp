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
PlayerData& user() { return current->user; }
WorldMapData& worldMapData() { return current->worldMapData; }
CfgStore& cfgStore() { return current->cfgStore; }
Host& host() { return current->host; }

Connection& connectionFor(MsgType command) {
  using enum MsgType;
  static constexpr MsgType atHome[] = {WORLD_CHAT_INFO,      WORLD_RANK_LIST,      WORLD_TASK_LIST,
                                       WORLD_TASK_GET,       WORLD_TASK_COMPLETE,  WORLD_TASK_NAME_LIST,
                                       WORLD_TASK_NAME_VIEW, WORLD_FORT_HERO_RANK, WORLD_THRONE_INIT};
  static constexpr MsgType ofTheMap[] = {BASTION_CHANGE_NAME, CAMOP_CHAT_INFO,    CROSS_CHAT_INFO,
                                         CROSS_CHAT_RECORD,   CROSS_SEVER_ONEXIT, CROSS_SEVER_SCORE_RANK,
                                         MAP_MARK_KING,       ROLE_MAP_LAND_INFO};
  const bool isOfTheMap = std::ranges::count(ofTheMap, command) ||
                          (msgName(command).starts_with("WORLD_") && !std::ranges::count(atHome, command));
  return isOfTheMap ? getActiveConn() : gameConn;
}

Connection& getActiveConn() { return user().Cross_Sever_Status == SERVER_CROSS ? crossConn : gameConn; }

int64_t me::nowMs() {
  const ServerTime& time = current->serverTime;
  const bool cross = user().Cross_Sever_Status == SERVER_CROSS && time.Cross_systime;  // once it has said so
  return engine().clock.ms() + (cross ? time.Cross_sysoffset : time.sysoffset);
}

Deadline::Deadline(double ms) : end_(engine().clock.ms() + int64_t(std::min(std::max(0.0, ms), 1e15))) {}

int64_t Deadline::left() const { return end_ ? std::max<int64_t>(0, end_ - engine().clock.ms()) : 0; }

UserDataModel::UserDataModel(Host& host) : host(host) {
  current = this;
  for (auto family : families)
    for (Rule& rule : family())
      if (!rules_.emplace(rule.type, std::move(rule.steps)).second)
        reportProblem("two rules for message " + std::to_string(int(rule.type)));
  msgkey_ = gameConn.addMsgListener([this](const Message& m) { dispatchMsg(m, SERVER_MAIN); });
}

UserDataModel::~UserDataModel() {
  gameConn.removeMsgListener(msgkey_);
  removeCrossMsgListener();
  crossConn.removeStateListener(crossStateKey_);
  end();
  current = nullptr;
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
  if (auto rule = rules_.find(message.t); rule != rules_.end())
    for (const Step& step : rule->second)
      if (!step(message.c)) return;

  listeners_.tell(message);
}

void UserDataModel::addCrossMsgListener() {
  removeCrossMsgListener();
  netbattlekey_ = crossConn.addMsgListener([this](const Message& m) { dispatchMsg(m, SERVER_CROSS); });
}

void UserDataModel::removeCrossMsgListener() { crossConn.removeMsgListener(std::exchange(netbattlekey_, 0)); }

void UserDataModel::connectCross(const std::string& address, const Message& signIn) {
  crossConn.removeStateListener(crossStateKey_);  // with what it would send
  crossStateKey_ = crossConn.addStateListener([this, signIn](NetEvent event) {
    if (event != NET_EVT_CONNECTED) return rejoin_ ? void() : rejoinCross(3);
    addCrossMsgListener();
    crossConn.send(signIn);
  });
  crossConn.connect(address);
}

/// The link has broken. The own server lets the player back, in the scene where he is.
void UserDataModel::rejoinCross(int tries) {
  constexpr double pause = 5;
  if (user.Cross_Sever_Status != SERVER_CROSS) return crossReached();
  if (tries == 0)
    return host.showConfirm(host.text("tid00503"), own([this](bool again) {
                              wait_ = nullptr;
                              if (!rejoin_) return;  // reached meanwhile
                              if (again) return rejoinCross(3);
                              crossReached();
                              if (user.curSceneId == SCENE_CROSS_WORLD) host.ask(Ask::openCityLoading);
                            }),
                            true);
  if (!rejoin_) host.showTip(host.text("crossLostText"));
  if (user.curSceneId == SCENE_CROSS_WORLD) wait_ = host.wait();
  if (user.curSceneId == SCENE_CITY) user.crossEnterFromCity = 0;
  const bool asked = gameConn.canSend();  // the own server may be out of reach as well, and comes first
  if (asked) gameConn.send(build::ACTIVITY_CROSS_APPLY_AUTH(user.cross_id));
  rejoin_ = engine().timers.after(pause, own([=, this] { rejoinCross(tries - asked); }));
}

void UserDataModel::crossReached() {
  wait_ = nullptr;
  engine().timers.stop(std::exchange(rejoin_, {}));
}

void UserDataModel::playNextMsg() {
  if (msgControlQueue.empty()) return;
  Message next = std::move(msgControlQueue.front());
  msgControlQueue.pop_front();
  dispatchMsg(std::move(next), SERVER_MAIN);
}

void UserDataModel::logoutAndRestart() {
  listeners_.clear();
  gameConn.removeMsgListener(std::exchange(msgkey_, 0));
  removeCrossMsgListener();
  crossConn.removeStateListener(std::exchange(crossStateKey_, 0));
  gameConn.close();
  crossConn.close();
  user = {};
  engine().timers.after(1, own([this] { host.ask(Ask::restart); }));
}
