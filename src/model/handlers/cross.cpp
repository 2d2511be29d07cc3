// To the cross server and back, and its contests.
#include "model/records/cross.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/families.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/time.h"
#include "protocol/build.h"
#include "protocol/codes.h"

namespace {

using U = PlayerData;

/// The own server still counts the player as away, as after a restart of the client.
void status(const Value& c) {
  if (user().Cross_Sever_Status != SERVER_CROSS || crossConn.isConnected()) return;
  gameConn.send(build::ACTIVITY_CROSS_APPLY_AUTH(c["cid"]));
  user().crossEnterFromCity = 0;
}

void admitted(const Value& c) {
  user().crossId = c["actId"].toInt(CROSS_ACT_NETBATTLE);
  userDataModel().connectCross("ws://" + c["url"].toText() + ":" + c["port"].toText(),
                               build::MSG_CROSS_PLAYER_AUTH(c["uid"], c["time"], c["sid"], c["token"]));
}

void arrived(const Value&) {
  U& u = user();
  userDataModel().crossReached();
  crossConn.send(build::PING(me::nowMs()));
  if (!u.Cross_Sever_User) {
    u.Cross_Sever_User = {u.x, u.y, u.lansize, u.Maxlansize};
    worldMapData().mapCellDatas.clear();  // their keys are those of the other map
  }
  const bool isShown =
      u.curSceneId == SCENE_WORLD || (u.curSceneId == SCENE_CITY && u.crossEnterFromCity == 1);
  if (isShown)
    host().ask(Ask::loadBattleNetWorldMap);
  else
    crossConn.send(build::MSG_CROSS_PLAYER_ENTRY());
}

void entered(const Value& c) {
  U& u = user();
  u.majorCityCrood = {u.x, u.y};
  getActiveConn().send(build::CROSS_CHAT_RECORD());
  if (std::exchange(u.crossEnterRequested, true)) {
    u.curSceneId = SCENE_CROSS_WORLD;
    if (u.crossId == CROSS_ACT_NETBATTLE)
      for (const Value& throne : u.throne_plot.items()) {
        auto cell = std::make_shared<mapCellData>(me::tileOf(throne), POINT_THRONE);
        cell->occState = throne["my"].toInt() == 1 ? OCC_STATE_ALLIED : OCC_STATE_HOSTILE;
        putMapCell(cell);
      }
    host().ask(Ask::showCrossWorldMap);
  }
  if (u.movecity_canable) {
    u.movecity = u.movecity_num = c["moveCity"].toInt();
    u.movecity_cd = Deadline(c["minOfsetTime"]);
  }
}

void comeHome() {
  U& u = user();
  if (auto home = std::exchange(u.Cross_Sever_User, {})) {
    u.x = home->UserX;
    u.y = home->UserY;
    u.lansize = home->lansize;
    u.Maxlansize = home->Maxlansize;
    u.majorCityCrood = {u.x, u.y};
  }
  u.crossEnterRequested = false;
  u.crossEnterFromCity = 1;
  u.throne_plot = {};
  worldMapData().mapCellDatas.clear();
  u.Cross_Sever_Status = SERVER_MAIN;
  initFortDatas();
  crossConn.close();
}

void left(const Value&) {
  comeHome();
  user().captor = nullptr;
}

void shutDown(const Value&) {
  if (user().Cross_Sever_Status != SERVER_CROSS) return;
  comeHome();
  host().showConfirm(host().text("tid90999"), userDataModel().own([](bool ok) {
    if (!ok || user().curSceneId != SCENE_CROSS_WORLD) return;
    gameConn.send(build::ROLE_INFO(0));
    host().ask(Ask::openCityLoading);
  }));
}

void fights(const Value& c) {
  user().CrossSeverRank.clear();
  for (const Value& entry : c["list"].items()) {
    auto fight = std::make_shared<crossFightData>(crossFightData{entry});
    fight->name = host().resolveTextByMode(entry["name"], 1);
    user().CrossSeverRank.push_back(fight);
  }
}

void joined(const Value& c) {
  for (const auto& event : user().Cross_PolicyData_Military)
    if (event->id == CROSS_ACT_FLAG) event->join = c["join"].toBool();
}

}  // namespace

bool isInFlagBattle() {
  return user().Cross_Sever_Status == SERVER_CROSS && user().crossId == CROSS_ACT_FLAG;
}

Rules crossRules() {
  return {
      {MsgType::CROSS_SEVER_STATUS,
       copy({{"st", &U::cross_st}, {"status", &U::Cross_Sever_Status}, {"cid", &U::cross_id}}),
       [](const Value& c) { user().cross_time = Deadline(c["time"]); }, status},
      {MsgType::ACTIVITY_CROSS_APPLY_AUTH, admitted},
      {MsgType::MSG_CROSS_PLAYER_INIT_RE, set(&U::Cross_Sever_Status, SERVER_CROSS), arrived},
      {MsgType::MSG_CROSS_PLAYER_ENTRY,
       copy({{"x", &U::x},
             {"y", &U::y},
             {"familyDegree", &U::officeDegree},
             {"deg", &U::degUseVoice},
             {"ts", &U::throne_plot},
             {"lansize", &U::lansize},
             {"maxLansize", &U::Maxlansize},
             {"lock", &U::movecity_canable}}),
       entered},
      {MsgType::CROSS_SEVER_ONEXIT, left},
      {MsgType::CROSS_SEVER_SHUT_DOWN, shutDown},
      {MsgType::CROSS_RANK, fights},
      {MsgType::CROSS_SEVER_FIGHT_RECORD, fights},
      {MsgType::CROSS_SEVER_SCORE_RANK, refill(&U::CrossScoreRank, "list")},
      {MsgType::CROSS_SEVER_PROMOTION_LIST, refill(&U::Cross_PolicyData_Military, "list")},
      {MsgType::CROSS_FLAG_JOIN, joined},
      {MsgType::CROSS_THRONE_OCCUPY, keep(&U::Cross_Throne_Occupy)},
      {MsgType::CROSS_THRONE_END, refill(&U::Cross_Throne_End, "list")},
      {MsgType::MSG_TRANS_CROSS_AUCTION_LIST_TO_GAME, copy({{"list", &U::crossSaleList}})},
      {MsgType::MSG_TRANS_CROSS_AUCTION_PRICE, tip("tid91003")},
      {MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC,
       [](const Value& c) { replaceById(user().crossSaleList, c, "index"); }},
  };
}
