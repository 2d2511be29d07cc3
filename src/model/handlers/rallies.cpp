// Rallies, the history of defences and warnings of attacks.
#include "model/records/rallies.h"
#include "model/Journey.h"
#include "model/families.h"

namespace {

using U = State;

void rallyCreated(const Value& c) {
  U& u = state();
  // Only an explicit 0 means a defence. A missing atc counts as an attack, and attacks alone show
  // a tip.
  if (c["atc"].toInt(1) == 0) {
    ++u.allianceConvergeHint.defener;
  } else {
    host().showTip(host().text(journey().isAway() ? "campCalledRally"_text : "allianceCalledRally"_text));
    ++u.allianceConvergeHint.attack;
  }
}

void rallies(const Value& c) {
  // The message replaces all rallies, so those not sent again disappear.
  state().teamArmyData.clear();
  // Returns the very record it stored, so the loops below can finish it after it is in the map.
  const auto add = [](const Value& entry) {
    auto rally = std::make_shared<rallyTeamData>(rallyTeamData{entry});
    // The defending side stays empty if none is sent, and its attackId is always set to 0,
    // whatever came with it.
    if (const Value& side = entry["defener"]) {
      rally->defener.emplace(rallySideData{side});
      rally->defener->attackId = 0;
    }
    state().teamArmyData.put(rally->teamId, rally);
    return rally;
  };
  // Attacks are marked by warType 1, while defences get their ConergeType and bossId reset to 0
  // below, over anything the entry held.
  for (const Value& entry : c["teamAttack"].items()) add(entry)->warType = 1;
  for (const Value& entry : c["teamDefen"].items()) {
    auto rally = add(entry);
    rally->ConergeType = 0;
    rally->bossId = 0;
  }
}

void warned(const Value& c) { state().warningList.push_back(std::make_shared<warningData>(warningData{c})); }

void calledOff(const Value& c) {
  // Removes all warnings with this uid, not just the first; an unknown uid changes nothing.
  std::erase_if(state().warningList,
                [uid = c["uid"].toInt()](const auto& warning) { return warning->uid == uid; });
}

}  // namespace

// Stores the present length of the list, so the number does not follow later warnings until this
// is called again.
void noticeWarnings() { state().warningListNum = int64_t(state().warningList.size()); }

void forgetOldWarnings() {
  const auto isOver = [](const auto& one) { return one->countTime.left() <= 0; };
  // Looks through the list first, so changed() is used only when there is something to remove.
  if (std::ranges::any_of(state().warningList, isOver)) std::erase_if(changed().warningList, isOver);
}

Rules rallyRules() {
  return {
      {MsgType::WORLD_TEAM_CREATE, rallyCreated},
      {MsgType::WORLD_TEAM_INFO, rallies},
      {MsgType::WORLD_TEAM_DETAIL, keep(&U::teamArmyQueueData),
       refill(&U::teamArmyInfoData, "list", "armyId")},
      {MsgType::WORLD_TEAM_CITY_ARMY,
       copy({{"teamId", &U::CityteamArmyteamId},
             {"soliderNum", &U::CityteamArmysoliderNum},
             {"maxSoliderNum", &U::CityteamArmyMaxSoliderNum}}),
       refill(&U::teamCityArmyInfoData, "list", "armyId")},
      {MsgType::WORLD_TEAM_HISTORY, refill(&U::teamHistoryList, "list")},
      {MsgType::WORLD_ARMY_DETAIL, keep(&U::ConvergeAid)},
      {MsgType::ROLE_DEFENS_HISTORY, refill(&U::defensHistoryList, "list")},
      {MsgType::ROLE_BE_ATTACK_ALERT, beginAnew(&U::warningList), warned},
      {MsgType::ROLE_BE_ATTACK_ALERT_REMOVE, calledOff},
  };
}
