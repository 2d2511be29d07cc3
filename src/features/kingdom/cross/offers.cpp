/*
 * Turns an event's id and status into the actions open to the player right now. offerOf picks the
 * builder by id, and the builder fills in only the callbacks that fit the status. An empty
 * callback means that there is no such action, which the windows test before showing a button or
 * calling it. Nothing is stored, so an offer is only as fresh as the event it was built from.
 */
#include "kingdom/cross/offers.h"

#include "arena/arena.h"
#include "common/blocks/rulesView.h"
#include "common/request.h"
#include "kingdom/cross/cross.h"
#include "kingdom/kingdom.h"
#include "model/records/cross.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "tables/rankings.h"

namespace {

Offer battle(const crossPolicyData& event) {
  const bool isOpen = event.status == 1;
  Offer offer{.phase = event.status == 0 ? "beginsInWithoutColon"_text : "endsInWithoutColon"_text,
              .history = openFightRecords,
              .ranks = [] { openRankings(RankType::NETBATTLE_PERSON); },
              .rewards = openBattleRewards,
              .rules = [] { showRules("rulesOfServerBattle"_text); }};
  // Captures a copy, since the callback may run after the event passed in is gone.
  if (isOpen) offer.enter = [event] { enterCrossEvent(event); };
  return offer;
}

/// It is played from the own server.
Offer arena(const crossPolicyData& event) {
  const auto open = [](bool history) {
    return [history] {
      // The windows go first, or the arena's own would be removed with them.
      winMgr::removeAllWindows();
      openArena(history);
    };
  };
  Offer offer{.phase = event.status == 0 ? "beginsInWithoutColon"_text : "endsInWithoutColon"_text,
              .rewards = openArenaPrizes,
              .rules = openArenaRules};
  // Past fights can be seen before the start and the arena entered while it runs; any other status
  // offers neither.
  if (event.status == 0) offer.history = open(true);
  if (event.status == 1) offer.enter = open(false);
  return offer;
}

// Signing up is sent at once, but withdrawing asks the player first.
void joinFlagBattle(bool join) {
  if (join) return request(build::CROSS_FLAG_JOIN(true));
  confirmThenSend("askWithdrawFromFlagBattle"_text, build::CROSS_FLAG_JOIN(false));
}

Offer flagBattle(const crossPolicyData& event) {
  using T = FlagPhase;
  constexpr TextId phases[] = {"beginsInWithoutColon"_text, "signUpWithin"_text,
                               "groupsAreDrawnIn"_text,     "",
                               "endsInWithoutColon"_text,   "endsInWithoutColon"_text};
  // Indexed by status. Ended is 6 and lies beyond the six captions, so the range check gives it an
  // empty one.
  Offer offer{.phase = event.status >= 0 && event.status < std::ssize(phases) ? phases[event.status] : "",
              .rewards = openFlagRewards,
              .rules = [] { showRules("rulesOfFlagBattle"_text); }};
  offer.isOver = event.status == T::ended;
  if (event.status != T::signUp) offer.history = [phase = event.status] { openFlagGroups(phase); };
  if (event.status == T::signUp) {
    offer.isJoined = event.join;
    offer.enterCaption = event.join ? "withdraw"_text : "signUp"_text;
    // Carries the opposite of the present state: whoever has joined sees the caption for
    // withdrawing and sends false.
    offer.enter = [join = !event.join] { joinFlagBattle(join); };
  }
  if (event.status == T::fights) offer.enter = [event] { enterCrossEvent(event); };
  return offer;
}

}  // namespace

Offer offerOf(const crossPolicyData& event) {
  switch (event.id) {
    case CROSS_ACT_NETBATTLE:
      return battle(event);
    case CROSS_ACT_PVP:
      return arena(event);
    case CROSS_ACT_FLAG:
      return flagBattle(event);
  }
  // An unknown event gets no actions at all, so its buttons stay hidden or lead to a tip.
  return {};
}
