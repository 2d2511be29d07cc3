// Who may do what in an alliance, and what its log tells.
#pragma once

#include <cstdint>

/// 0 stands for nobody's member.
enum AllianceRank : int64_t { LEADER = 1, VICE_CHIEF = 2, OFFICER = 3, MEMBER = 4 };

/// The leader and the vice chiefs.
constexpr bool leadsAlliance(int64_t rank) { return rank == LEADER || rank == VICE_CHIEF; }
/// They and the officers call for what the alliance does together.
constexpr bool callsAlliance(int64_t rank) { return rank >= LEADER && rank <= OFFICER; }
/// Whether one gives orders to a member of the other rank.
constexpr bool commands(int64_t rank, int64_t other) { return leadsAlliance(rank) && rank < other; }

/// Rows of UNION_LOG.
enum AllianceEvent : int64_t {
  LOG_FOUNDED = 1,
  LOG_JOINED,
  LOG_PROMOTED,
  LOG_DEMOTED,
  LOG_TAKEN,
  LOG_ATTACKED,
  LOG_DEFENDED,
  LOG_WAS_ATTACKED,
  LOG_LOST,
  LOG_LEFT,
  LOG_SENT_AWAY,
  LOG_GAVE,
  LOG_RESEARCH_BEGUN,
  LOG_RESEARCH_DONE,
  LOG_NEW_LEVEL,
  LOG_FOUGHT,
  LOG_CAPTURED,
  LOG_POLICY,
  LOG_FREED,
  LOG_SUMMONED = 22,
  LOG_GIVEN = 25
};
