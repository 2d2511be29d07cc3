// The throne, the court and marks on the map.
#include "model/records/kingdom.h"
#include "model/Ask.h"
#include "model/families.h"
#include "model/mapGeometry.h"
#include "model/records/map.h"
#include "protocol/codes.h"

namespace {

using U = State;

// Queued only while a world map is the scene and the throne's cell is known; otherwise the
// strategy is dropped and not shown later. takeThroneStrategy takes them out in the order they
// came.
void strategyStarted(const Value& c) {
  const int64_t scene = state().curSceneId;
  if ((scene == SCENE_WORLD || scene == SCENE_CROSS_WORLD) && getCellData(THRONE_TILE))
    state().throneStrategyQueue.push_back(c["strategyId"].toInt());
}

/// What follows from who holds the offices.
void seat(kingdomOfficerData& court) {
  // Degree 1 is the king's, and 0 means that the throne is empty.
  court.kingId = court.list[1] ? court.list[1]->uid : 0;
  // Set back first, so a player who has lost the office ends with 0 and not with the old degree.
  court.myDegree = 0;
  for (const auto& [degree, officer] : court.list)
    if (officer->uid == state().uid) court.myDegree = degree;
}

// One message serves three pages, and its type says which record it fills. An unknown type changes
// nothing.
void court(const Value& c) {
  U& u = state();
  switch (c["type"].toInt()) {
    case type_officer:
      read(u.kingdom_OfficerData, c);
      // Must follow read(), because the king and the player's degree are worked out from the list
      // just read.
      seat(*writable(u.kingdom_OfficerData));
      break;
    case type_foundation:
      read(u.kingdon_foundationData, c);
      break;
    case type_nationalPolicy:
      u.kingdom_Officer_MyDegree = c["myDegree"].toInt();
      read(u.kingdom_policyData_national, c);
      break;
  }
}

/// The answer to a gift tells the stock and the history, but nothing of the salary.
void given(const Value& c) {
  auto& treasury = state().kingdon_foundationData;
  // Saved before read() takes over the record with a message that has no salary in it. A salary of
  // 500 is thus still 500 after a gift, and 0 if there was no treasury yet.
  const int64_t salary = treasury ? treasury->salary : 0;
  read(treasury, c);
  writable(treasury)->salary = salary;
}

void appointed(const Value& c) {
  const auto court = writable(state().kingdom_OfficerData);
  if (!court) return;
  // Only the officers are replaced, and the motto and the rest of the court stay. The key is the
  // degree, which seat() needs to find the king.
  court->list = byId<kingdomOfficer>(c["list"], "degree");
  seat(*court);
}

void newMotto(const Value& c) {
  auto court = writable(state().kingdom_OfficerData);
  // Any result but 1 leaves the old motto, and so does a court that hasn't been told yet.
  if (!court || c["result"].toInt() != 1) return;
  court->kingWorlds = c["kingWorlds"].toText();
  court->updateAble = c["updateAble"].toBool(court->updateAble);
}

void policyPublished(const Value& c) {
  // Brought up to date only if the policies were told before. The jump below doesn't depend on it.
  if (state().kingdom_policyData_national) read(state().kingdom_policyData_national, c);
  const int64_t scene = state().curSceneId;
  const bool seesMap = scene == SCENE_WORLD || scene == SCENE_CROSS_WORLD;
  // The map moves to the place only if a world map is in view and both coordinates came; a policy
  // without a place moves nothing.
  if (seesMap && c.has("x") && c.has("y")) host().ask(Ask::jumpToPoint, me::tileOf(c));
}

void kingMarks(const Value& c) {
  auto& marks = state().markKingPos;
  marks.clear();
  for (const Value& entry : c["list"].items()) {
    auto mark = std::make_shared<kingMark>(kingMark{entry});
    const int64_t key = me::tileToKey({mark->x, mark->y});
    // One mark for each tile, and the player's own wins. If another's, the own and again another's
    // come for one tile, the own replaces the first and then stays.
    if (auto there = marks[key]; !there || !there->mine) marks.put(key, mark);
  }
}

// "list" holds the player's own marks and "family" those of the alliance. Nothing is cleared here,
// so it serves both the whole list and single additions.
void addMarks(const Value& c) {
  for (const Value& mark : c["list"].items())
    host().ask(Ask::addSignPoint, me::tileOf(mark),
               host().resolveTextByMode(mark["name"], mark["language"].toInt() == 1));
  for (const Value& mark : c["family"].items()) host().ask(Ask::addAllianceMark, mark);
}

void marksAdded(const Value& c) {
  addMarks(c);
  // The tip is for the player's own marks; a message with only the alliance's gets none.
  if (c.has("list")) host().showTip(host().text("markedOnMap"_text));
}

void markDeleted(const Value& c) {
  // Type 0 is an own mark. A message without a type gives -1 and so counts as the alliance's,
  // which is removed without a tip.
  const bool isOwn = c["type"].toInt(-1) == 0;
  host().ask(isOwn ? Ask::removeSignPoint : Ask::removeAllianceMark, me::tileOf(c));
  if (isOwn) host().showTip(host().text("markRemoved"_text));
}

}  // namespace

// Takes the oldest one waiting, and 0 means that none is left, so a caller can go on until it gets
// 0.
int64_t takeThroneStrategy() {
  auto& queue = state().throneStrategyQueue;
  if (queue.empty()) return 0;
  const int64_t next = queue.front();
  queue.pop_front();
  return next;
}

// WORLD_MARK_LIST clears both kinds of marks ahead of addMarks, so those that the list lacks
// disappear. WORLD_MARK_ADD leaves the others where they are.
Rules kingdomRules() {
  return {
      {MsgType::WORLD_THRONE_CREATE, keep(&U::throne_create)},
      {MsgType::WORLD_THRONE_MORALE, keep(&U::throne_morleRank)},
      {MsgType::WORLD_THRONE_INIT,
       [](const Value& c) { state().throne_InitData = host().ask(Ask::buildNoticeList, c["list"]); }},
      {MsgType::WORLD_THRONE_STRATEGY, keep(&U::throne_Strategy)},
      {MsgType::WORLD_THRONE_STRATEGY_START, strategyStarted},
      {MsgType::KINGDOM_TYPE_DETAIL, court},
      {MsgType::KINGDOM_GIVEN_ITEM, given, tip("sentFromTreasury"_text)},
      {MsgType::KINGDOM_ADMIN_OFFICER, appointed},
      {MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, policyPublished},
      {MsgType::KINGDOM_CHANGE_MOTTO, newMotto},
      {MsgType::MAP_MARK_KING, kingMarks},
      {MsgType::WORLD_MARK_LIST, ofThisMap, ask(Ask::clearSignPoints), ask(Ask::clearAllianceMarks),
       addMarks},
      {MsgType::WORLD_MARK_ADD, ofThisMap, marksAdded},
      {MsgType::WORLD_MARK_DELETE, ofThisMap, markDeleted},
  };
}
