// The alliance, its members and those who want to join, help among them, captives and moves of the city.
#include <fmt/format.h>

#include "engine/core/report.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/families.h"
#include "model/records/alliance.h"
#include "protocol/build.h"

namespace {

using U = State;

/// The name that stands beside a list belongs to the alliances in it that bring none.
void shortNames(Value& c) {
  // Has to run before the merge or refill of the same rule, so that the records are made from
  // completed entries. An entry with a shorName of its own keeps it.
  for (Value alliance : c["list"].items())
    if (!alliance.has("shorName")) alliance.set("shorName", c["shorName"]);
}

// Empties the offer instead of dropping it. The pointer is written through without a check, so
// familyCityMoveData must not be null.
void forgetMoveOffer(const Value&) { *writable(state().familyCityMoveData) = {}; }

// The one way out of an alliance, shared by membership, sentAway, answerToLeaving and
// compareAlliance. The message is handed on to forgetMoveOffer, which ignores it, so it may be of
// whatever kind the caller has.
void leave(const Value& c) {
  U& u = state();
  u.familyUid = 0;
  u.familyMemberList.clear();
  forgetMoveOffer(c);
  u.familyHelpList.clear();
  u.familyBeHelpList.clear();
  u.familyTechServerDatas.clear();
  u.familyTechDatas.clear();
  // Comes after the help list is cleared, because the choice of button reads that list. A captor
  // still keeps the captive button up.
  refreshCenterHelpBubble();
  host().ask(Ask::leftAlliance);
  host().ask(Ask::clearAllianceMarks);
}

void membership(const Value& c) {
  // The copy step of the same rule has already written familyUid, so this tests the new value:
  // nonzero means the player is in an alliance now, zero means he is out and the rest of the
  // method runs.
  if (state().familyUid != 0) return state().familyRequestList.clear();  // they were for somebody free
  if (c["kick"] && c["kick"].toBool(true)) host().showConfirm(host().text("removedFromAlliance"_text));
  leave(c);
}

/// A member hears who has to go, and he himself from which alliance.
void sentAway(const Value& c) {
  const int64_t uid = c["uid"].toInt();
  // Either sign is enough to leave: a shorName in the message or the player's own uid. Otherwise
  // one member is taken off the list and the player's own alliance data stays.
  c.has("shorName") || uid == state().uid ? leave(c) : state().familyMemberList.remove(uid);
}

void answerToLeaving(const Value& c) {
  if (c["isSuccess"].toBool(true)) leave(c);
}

void recruitment(const Value& c) {
  // Until FAMILY_INIT has brought a record there is nothing to write to, and the message is
  // dropped.
  if (auto own = writable(state().famliyInit)) own->recruit = c["recruit"].toInt();
}

void applied(const Value& c) {
  // An alliance that is not in the list is ignored; no record is made for it.
  if (auto alliance = state().familyList[c["uid"].toInt()]) alliance->appalyStatus = c["status"].toInt();
}

void invited(const Value& c) {
  if (auto player = state().familyRequestMemberInit[c["uid"].toInt()])
    player->inviteStatus = c["status"].toInt();
}

// ---- help

void askForRequests(const Value&) { sendCommand(build::FAMILY_HELP_LIST()); }

// Joins the three numbers that tell one request from another: building 5, defId 1203 and roleUid
// 77 give "5-1203-77". The building is passed apart because the lists call it "uid" and the
// message of finished help calls it "bid"; both must lead to the same key, or helped would not
// find the request.
std::string helpKey(const Value& building, const Value& entry) {
  std::string key = std::to_string(building.toInt());
  for (const char* part : {"defId", "roleUid"}) key += "-" + std::to_string(entry[part].toInt());
  return key;
}

// Builds a step that replaces a whole list of requests with the one in the message. The step holds
// the name of the list as a view, not a copy, so that name must live as long as the rules do, as a
// string literal does.
Step requests(ById<familyHelpData, std::string> AllianceState::*requests, std::string_view list) {
  return [=](const Value& c) {
    (state().*requests).clear();
    for (const Value& entry : c[list].items())
      (state().*requests)
          .put(helpKey(entry["uid"], entry), std::make_shared<familyHelpData>(familyHelpData{entry}));
  };
}

// Names the helper, and for building and upgrading also the building, looked up by the defId of
// the request. A ptype outside the four cases gives no tip.
void tellHelped(const familyHelpData& help) {
  const std::string building = cfgStore().row(CfgType::BUILDING, help.defId)["name"].toText();
  switch (help.ptype) {
    case HELP_RESEARCH:
      return host().showTip(host().text("helpedWithResearch"_text, {help.name}));
    case HELP_UPGRADE:
      return host().showTip(host().text("helpedUpgrade"_text, {help.name, building}));
    case HELP_BUILD:
      return host().showTip(host().text("helpedBuild"_text, {help.name, building}));
    case HELP_HEAL:
      return host().showTip(host().text("helpedHealSoldiers"_text, {help.name}));
  }
}

void helped(const Value& c) {
  const Value& list = c["list"];
  // Several entries share this one general tip. A single entry gets a tip with the helper's name
  // below instead, if its request is known.
  if (list.size() > 1) host().showTip(host().text("helpedYourAllies"_text));
  for (const Value& entry : list.items()) {
    const std::string key = helpKey(entry["bid"], entry);
    state().bulidId.put(key, std::make_shared<familyHelpBid>(familyHelpBid{entry}));
    // The request has to be read before it is removed, as the tip takes its name, defId and ptype
    // from it.
    if (auto help = state().familyHelpList[key]; help && list.size() == 1) tellHelped(*help);
    state().familyHelpList.remove(key);
  }
  // While requests remain the choice of button would come out the same, so it is made anew just
  // when the last one is gone.
  if (state().familyHelpList.empty()) refreshCenterHelpBubble();
}

// ---- rallies and moves

void newRallies(const Value& c) {
  // The message brings amounts to add, not totals; rallyOver takes them off again one at a time.
  state().allianceConvergeHint.attack += c["atc"].toInt();
  state().allianceConvergeHint.defener += c["def"].toInt();
}

void rallyOver(const Value& c) {
  convergeHint& hint = state().allianceConvergeHint;
  // An atc of 0 means that a defence has ended, any other value an attack. The reference lets one
  // line lower either count, and a count already at 0 stays there: with attack 2 and atc 1, attack
  // becomes 1.
  int64_t& count = c["atc"].toInt() == 0 ? hint.defener : hint.attack;
  if (count > 0) --count;
}

void cityMoveOffered(const Value& c) {
  // The keep step before this has stored the offer by now, whether or not the view is opened.
  if (c["applyFamily"].toBool()) host().ask(Ask::familyCityMoveView);
}

void cityMoveExplained(const Value&) { host().ask(Ask::familyCityMoveTips, {}); }

/// Each server tells of the city on its own map.
std::shared_ptr<const captorData>& captorAt(ServerKind teller) {
  // Hands out the field itself, so that the captive rules can both fill and empty it through the
  // call. Every teller but SERVER_CROSS shares captor.
  return teller == SERVER_CROSS ? state().captorThere : state().captor;
}

/// The player reads the reason in the alert that comes along.
void logRefusal(const Value& c) {
  const int64_t alertId = c["alertId"].toInt();
  // The reasons read, in order: not enough diamonds, level or power too low, alliance name does
  // not match, alliance notice does not match. Other numbers are logged without one.
  const char* reason = alertId == 408   ? "钻石不足"
                       : alertId == 440 ? "等级或者战力不足"
                       : alertId == 450 ? "家族名字不匹配"
                       : alertId == 451 ? "家族公告不匹配"
                                        : "";
  logLine(fmt::format("alliance refused: {} {}", alertId, reason));
}

}  // namespace

// There is an offer from the start, though an empty one, because forgetMoveOffer writes through
// this pointer.
AllianceState::AllianceState() : familyCityMoveData(std::make_shared<cityMoveOffer>()) {}

// A captor on either map goes before open requests for help, and these before hiding the button.
// Call it after a change to familyHelpList, since it looks at the state just once.
void refreshCenterHelpBubble() {
  host().ask(state().captor || state().captorThere ? Ask::showCaptiveBtn
             : !state().familyHelpList.empty()     ? Ask::showHelpAllBtn
                                                   : Ask::hideHelpBtn);
}

// Notices from the player's data that he is no longer in the alliance the state knows. Call it
// before the new familyUid is stored, or both sides are equal and nothing happens. With 12 in the
// state, a missing familyUid or 12 changes nothing; 0 or 15 shows the box and ends in leave, which
// sets the state to 0.
void compareAlliance(const Value& player) {
  const int64_t before = state().familyUid;
  if (before == 0 || !player.has("familyUid") || player["familyUid"].toInt() == before) return;
  host().showConfirm(host().text("removedFromAlliance"_text));
  leave(player);
}

// Takes the whole list out, then puts back the known records that the answer names. Known 1, 2, 3
// and an answer of 3, 9 leave just 3: an unknown uid makes no record.
template <class Record>
void keepOnly(ById<Record> AllianceState::*list, const Value& answer) {
  const ById<Record> all = std::exchange(state().*list, {});
  for (const Value& told : answer["list"].items())
    if (const auto known = all[told["uid"].toInt()]) (state().*list).put(told["uid"].toInt(), known);
}
// The body of the template stands in this source file, so other files can link to it just for the
// record types named here. A further type needs a line of its own.
template void keepOnly(ById<familyData> AllianceState::*, const Value&);
template void keepOnly(ById<familyMemberData> AllianceState::*, const Value&);
template void keepOnly(ById<familyInviteData> AllianceState::*, const Value&);

void setAllianceNotice(const std::string& notice) {
  if (const auto alliance = writable(state().famliyInit)) alliance->notice = notice;
}
// The comma joins both assignments into one statement, so the check covers the two of them.
void setJoinCondition(int64_t level, int64_t power) {
  if (const auto alliance = writable(state().famliyInit))
    alliance->minLevel = level, alliance->minPower = power;
}

static void contributed(const Value& c) {
  if (const auto member = writable(state().familyMember)) member->contribution = c["contribution"].toInt();
}

// Steps within a rule lean on their order: shortNames before the list is stored, copy before
// membership, keep before cityMoveOffered. ROLE_FAMILY_MOVE_CITY likewise asks the host before the
// offer is emptied.
Rules allianceRules() {
  return {
      // ---- the player's own
      {MsgType::FAMILY_UPDATA_INFO,
       copy({{"familyUid", &U::familyUid},
             {"familyName", &U::familyName},
             {"familyDegree", &U::familyDegree}}),
       membership},
      {MsgType::FAMILY_CREATE, keep(&U::family)},
      {MsgType::FAMILY_CREATE_ERROR, logRefusal},
      {MsgType::FAMILY_INIT, keep(&U::famliyInit)},
      {MsgType::FAMILY_RECRUIT_OPEN, recruitment},
      {MsgType::FAMILY_SET_RESTRI, copy({{"isSuccess", &U::familySetMinData}})},
      {MsgType::FAMILY_NOTICE_EDIT, copy({{"notice", &U::familyNotice}})},
      {MsgType::FAMILY_MEMBER, copy({{"degree", &U::familyDegree}}), keep(&U::familyMember)},
      {MsgType::FAMILY_MEMBER_UPDATE, contributed},
      {MsgType::MSG_FAMILY_INIT_MEMBER_LIST, copy({{"abdicate", &U::familyabdicatetime}}),
       merge(&U::familyMemberList, "list", "uid")},
      {MsgType::MSG_FAMILY_UPDATA_MEMBER_LIST, remove(&U::familyMemberList, "uid")},
      {MsgType::FAMILY_BE_DEGREE, keep(&U::familySetDegree)},
      {MsgType::FAMILY_BE_KICK, keep(&U::familyBeKick), sentAway},
      {MsgType::FAMILY_MEMBER_ESC, copy({{"isSuccess", &U::familyESC}}), answerToLeaving},

      // ---- joining
      {MsgType::FAMILY_LIST, shortNames, merge(&U::familyList, "list", "uid")},
      {MsgType::FAMILY_APPLY, applied},
      {MsgType::FAMILY_APPLY_ERROR, logRefusal},
      {MsgType::FAMILY_APPLY_LIST, shortNames, merge(&U::familyApplyList, "list", "uid")},
      {MsgType::FAMILY_REQUEST_LIST, shortNames, refill(&U::familyRequestList, "list", "uid")},
      {MsgType::FAMILY_BE_AGREE, keep(&U::familyAgree)},
      {MsgType::FAMILY_REQUEST_INIT, merge(&U::familyRequestMemberInit, "list", "uid")},
      {MsgType::FAMILY_REQUEST, invited},
      {MsgType::FAMILY_INVITE_LIST, merge(&U::familyInviteMemberInit, "list", "uid")},
      {MsgType::FAMILY_APPLY_INVITE, remove(&U::familyInviteMemberInit, "uid")},

      // ---- help
      {MsgType::FAMILY_HELP, askForRequests},
      {MsgType::FAMILY_HELP_CREATE, askForRequests},
      {MsgType::FAMILY_HELP_LIST, requests(&U::familyHelpList, "help"),
       requests(&U::familyBeHelpList, "behelp"), [](const Value&) { refreshCenterHelpBubble(); }},
      {MsgType::BULID_HELP_REMOVE, helped},

      // ---- captives, marks, rallies
      {MsgType::FAMILY_CAPTIVE_LIST, refill(&U::captiveList, "list")},
      {MsgType::FAMILY_CAPTIVE,
       [](const Value& c, ServerKind from) { captorAt(from) = std::make_shared<captorData>(captorData{c}); }},
      {MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS,
       [](const Value&, ServerKind from) { captorAt(from) = nullptr; }},
      {MsgType::FAMILY_MARK_ADD, tip("markedOnMap"_text)},
      {MsgType::FAMILY_MARK_VIEW, ask(Ask::readAllianceMark)},
      {MsgType::ALLIANCE_CONVERGE_HINT, newRallies},
      {MsgType::ALLIANCE_CONVERGE_RENIVE_HINT, rallyOver},

      // ---- moving the city to the alliance
      {MsgType::MSG_FAMILY_CITY_MOVE_NOTICE, keep(&U::familyCityMoveData), cityMoveOffered},
      {MsgType::ROLE_FAMILY_MOVE_CITY, ask(Ask::familyCityMoveSuccess), forgetMoveOffer},
      {MsgType::MSG_FAMILY_CITY_MOVE_NOTICE2, cityMoveExplained},
      {MsgType::ROLE_COMPEL_MOVE_CITY, ask(Ask::familyCityMoveTips)},
  };
}
