// To the cross server and back, and its contests.
#include "model/records/cross.h"
#include "engine/core/Engine.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/families.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "protocol/build.h"

namespace {

using U = State;

// The offset is what must be added to the engine's clock to get the server's time: with t = 5000
// and a clock at 4200 it is 800. A time of zero or less, or above 1e15, is dropped and the last
// good pair stays. Each server has its own pair, so an answer from the cross server leaves the
// home time alone.
void pong(const Value& c, ServerKind from) {
  const int64_t now = c["t"].toInt();
  if (now <= 0 || now > int64_t(1e15)) return;
  auto& time = userDataModel().serverTime;
  (from == SERVER_CROSS ? time.Cross_systime : time.systime) = now;
  (from == SERVER_CROSS ? time.Cross_sysoffset : time.sysoffset) = now - engine().clock.ms();
}

// The journey ends before the dialog opens, so the player counts as home whatever the answer is. A
// notice that comes when the player isn't away does nothing.
void shutDown(const Value&) {
  if (!journey().isAway()) return;
  journey().cameHome();
  host().showConfirm(host().text("crossServerEventOver"_text), userDataModel().own([](bool ok) {
    // The answer can come much later, so the map is checked again here and not when the dialog
    // opens.
    if (!ok || !journey().isOnMap()) return;
    sendCommand(build::ROLE_INFO(0));
    host().ask(Ask::openCityLoading);
  }));
}

// Two messages end up here, the rank and the fight record. Both fill the same list from empty, so
// the later one replaces what the earlier one brought.
void fights(const Value& c) {
  state().CrossSeverRank.clear();
  for (const Value& entry : c["list"].items()) {
    auto fight = std::make_shared<crossFightData>(crossFightData{entry});
    fight->name = host().resolveTextByMode(entry["name"], 1);
    state().CrossSeverRank.push_back(fight);
  }
}

// The mark goes on an event that is already listed. If the list is still empty, nothing is kept
// for later.
void joined(const Value& c) {
  for (const auto& event : state().Cross_PolicyData_Military)
    if (event->id == CROSS_ACT_FLAG) writable(event)->join = c["join"].toBool();
}

}  // namespace

Rules crossRules() {
  return {
      {MsgType::PONG, pong, [](const Value&) { return false; }},
      {MsgType::CROSS_SEVER_STATUS, [](const Value& c) { journey().told(c); }},
      {MsgType::ACTIVITY_CROSS_APPLY_AUTH, [](const Value& c) { journey().granted(c); }},
      {MsgType::MSG_CROSS_PLAYER_INIT_RE, [](const Value&) { journey().letIn(); }},
      {MsgType::MSG_CROSS_PLAYER_ENTRY,
       copy({{"x", &U::x},
             {"y", &U::y},
             {"familyDegree", &U::officeDegree},
             {"deg", &U::degUseVoice},
             {"ts", &U::throne_plot},
             {"lansize", &U::lansize},
             {"maxLansize", &U::Maxlansize},
             {"lock", &U::movecity_canable}}),
       [](const Value& c) { journey().placed(c); }},
      {MsgType::CROSS_SEVER_ONEXIT, [](const Value&) { journey().cameHome(); }},
      {MsgType::CROSS_SEVER_SHUT_DOWN, shutDown},
      {MsgType::CROSS_RANK, fights},
      {MsgType::CROSS_SEVER_FIGHT_RECORD, fights},
      {MsgType::CROSS_SEVER_SCORE_RANK, refill(&U::CrossScoreRank, "list")},
      {MsgType::CROSS_SEVER_PROMOTION_LIST, refill(&U::Cross_PolicyData_Military, "list")},
      {MsgType::CROSS_FLAG_JOIN, joined},
      {MsgType::CROSS_THRONE_OCCUPY, keep(&U::Cross_Throne_Occupy)},
      {MsgType::CROSS_THRONE_END, refill(&U::Cross_Throne_End, "list")},
      {MsgType::MSG_TRANS_CROSS_AUCTION_LIST_TO_GAME, copy({{"list", &U::crossSaleList}})},
      {MsgType::MSG_TRANS_CROSS_AUCTION_PRICE, tip("bidStands"_text)},
      {MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC,
       [](const Value& c) { replaceById(state().crossSaleList, c, "index"); }},
  };
}
