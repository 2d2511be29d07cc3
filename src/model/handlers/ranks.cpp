// Achievements, red points, exile, mini-game stages and rank lists.
#include "model/records/ranks.h"
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/effects.h"
#include "model/families.h"
#include "model/records/cross.h"
#include "model/text.h"
#include "tables/activities.h"

namespace {

using U = State;

// ---- achievements

void achievementClaimed(const Value& c) {
  // With no achievement record held, the whole message is dropped: no totals change and no reward
  // is shown.
  const auto all = writable(state().AchievementData);
  if (!all) return;
  // Items are handles, so writing through the loop's copy changes the entry in the list itself.
  for (Value achievement : all->list.items())
    if (achievement["id"].toInt() == c["id"].toInt()) {
      // Only these two fields come from the message; the rest of the entry stays as it was.
      achievement.take(c, {"status", "value"});
      // The awards are read from the configuration row, not from the message, and are shown only
      // when the id is in the list.
      showRewards({parsePairs(cfgStore().row(CfgType::ACHIEVEMENT, c["id"])["awards"].text())});
      break;
    }
  // A total that the message leaves out keeps its present value.
  all->total = c["total"].toInt(all->total);
  all->com = c["com"].toInt(all->com);
  all->score = c["score"].toInt(all->score);
}

// Adds one point to those already there, while achievementsReached replaces the whole set. The
// rule table picks between them by the message's `type`: 1 comes here, 0 goes there.
void achievementReached(const Value& c) {
  playWordEffect("EFFECT_WORD_ACHIEVEMENT", 100);
  state().Achievenment_Redpoint.insert(c["list"][0]["id"].toInt());
}

void achievementsReached(const Value& c) {
  // The list is the full set, so ids that it no longer names must go first.
  state().Achievenment_Redpoint.clear();
  for (const Value& achievement : c["list"].items())
    state().Achievenment_Redpoint.insert(achievement["id"].toInt());
}

// ---- red points

/// What else than the activities of its own group gives a button a point.
const std::pair<const char*, std::set<std::string_view>> causes[] = {
    {"payBtn",
     {"1", "4", "10", "11", "34", "36", "38", "39", "40", "42", "43", "45", "46", "49", "64", "87"}},
    {"btn_activity_group3", {"6", "78", "79"}},
    {"serverTaskBtn", {"world_task_1", "world_task_2", "world_task_3", "world_task_4"}},
    {"act_btn_king", {"77"}},
    {"act_btn_65", {"65"}},
};

// An activity's configured group decides which of these buttons shows its point, in addition to
// the fixed causes above.
constexpr std::pair<int64_t, const char*> groupButtons[] = {{eventGroup, "promotionBtn"},
                                                            {shopGroup, "Button_Shop"},
                                                            {festivalGroup, "btn_activity_group3"},
                                                            {offerGroup, "payBtn"}};

// Rebuilds all points from the fields of one message, each field being a cause with its count. A
// cause may land under several buttons: "77" goes to act_btn_king and also to the button of its
// activity's group, if that group is listed.
void redPoints(const Value& c) {
  U& u = state();
  // Only the causes are emptied; the buttons keep their entries in the map.
  for (auto& [button, points] : u.UI_REDPOINT) points.clear();
  u.red_point.clear();
  for (const auto& [key, value] : c.fields()) {
    const std::string cause(key);
    const int64_t count = value.toInt();
    for (const auto& [button, keys] : causes)
      if (keys.contains(key)) u.UI_REDPOINT[button][cause] = count;
    const int64_t group = cfgStore().row(CfgType::ACTIVITY_LIST, key)["group"].toInt();
    for (const auto& [itsGroup, button] : groupButtons)
      if (itsGroup == group) u.UI_REDPOINT[button][cause] = count;
    // The count is stored under the buttons whatever it is, but only exactly 1 is a point, here as
    // in hasRedPoint.
    if (count == 1) u.red_point.insert(cause);
  }
}

// ---- rank lists

/// The rows come in order.
void numberRows(const Value& c) {
  // Ranks start at 1 and are written into the rows, so this step must run before refill copies the
  // list into a record.
  int64_t rank = 0;
  for (Value row : c["list"].items()) row.set("rank", ++rank);
}

}  // namespace

void forgetRedPoint(const std::string& key) {
  // One cause can sit under several buttons, so all are searched. Entries with another count than
  // 1 show no point and stay.
  for (auto& [button, points] : state().UI_REDPOINT)
    if (auto point = points.find(key); point != points.end() && point->second == 1) points.erase(point);
  changed().red_point.erase(key);
}

bool hasRedPoint(const std::string& button, const std::string& cause) {
  // Searched with find, so that asking about an unknown button or cause adds no empty entry to the
  // state.
  const auto points = state().UI_REDPOINT.find(button);
  if (points == state().UI_REDPOINT.end()) return false;
  const auto point = points->second.find(cause);
  return point != points->second.end() && point->second == 1;
}
void setRedPoint(const std::string& button, const std::string& cause, bool on) {
  // Switching off stores 0 and keeps the entry, which hasRedPoint then reads as no point. The
  // separate red_point set is not touched.
  changed().UI_REDPOINT[button][cause] = on;
}

// The steps of a message run in the order given. For a rank list the rows are numbered first, then
// `typeId` selects the one list to refill.
Rules rankRules() {
  return {
      {MsgType::MSG_ACHIEVENMENT_INIT, keep(&U::AchievementData)},
      {MsgType::MSG_ACHIEVENMENT_GET, achievementClaimed},
      {MsgType::MSG_ACHIEVENMENT_NOTICE,
       choose("type", {{{0}, achievementsReached}, {{1}, achievementReached}})},
      {MsgType::MSG_RED_POINT_UPDATE, redPoints},

      {MsgType::MSG_EXILE, [](const Value&) { playWordEffect("EFFECT_WORD_EXILE", 50); }},
      {MsgType::MSG_BE_EXILE, ask(Ask::exileNotice)},
      {MsgType::MINI_GAME_STAGE_INIT, ask(Ask::GameStage)},
      {MsgType::MINI_GAME_STAGE_UPDATE, ask(Ask::updateStage)},

      {MsgType::WORLD_RANK_LIST, copy({{"show", &U::rankAlliancedatashow}}), numberRows,
       choose("typeId", {{{RankType::PERSONAL}, refill(&U::rankdata, "list")},
                         {{RankType::ALLIANCE}, refill(&U::rankAlliancedata, "list")},
                         {{RankType::PLUNDER}, refill(&U::plunderData, "list")},
                         {{RankType::PVPSCORE}, refill(&U::scoreData, "list")},
                         {{RankType::PROMITION_SINGLE, RankType::PROMITION_TOTAL, RankType::PROMITION_HISTORY,
                           RankType::PROMITION_NEWYEAR, RankType::PROMITION_NEWYEARTOTAL,
                           RankType::PROMITION_MEDAL, RankType::PROMITION_MEDALTOTAL},
                          refill(&U::promotin_LimitList, "list")},
                         {{RankType::CROSS_SCORE_RANK}, refill(&U::CrossScoreRank, "list")},
                         {{RankType::ACHIEVEMENT}, refill(&U::AScoreData, "list")},
                         {{RankType::NETBATTLE_PERSON}, refill(&U::netPersonRankList, "list")},
                         {{RankType::NETBATTLE_SERVER}, refill(&U::netServerRankList, "list")}})},
  };
}
