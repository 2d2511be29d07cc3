// What notices are about, by their numbers.
#pragma once

#include <cstdint>

/// Of ROLE_NOTICE and of lines in the chat.
enum Notice : int64_t {
  // Rows of NOTICE_INFO, each with what fills its text.
  NOTICE_CITY_ATTACKED = 1,   // who
  NOTICE_LAND_WON,            // "", "", where, its row
  NOTICE_LAND_LOST,           // the same
  NOTICE_CITY_SCOUTED,        // who
  NOTICE_MEMBER_JOINED,       // who
  NOTICE_MEMBER_LEFT,         // who
  NOTICE_FIND_SEARCHED = 13,  // army, what, where, goods
  NOTICE_CAMP_DESTROYED,      // the same
  NOTICE_MONSTER_BEATEN,      // the same
  NOTICE_FORT_WON = 26,       // by whom, his alliance, which, where
  NOTICE_FORT_LOST,           // the same
  NOTICE_THRONE_TAKEN,        // by whom, his alliance
  NOTICE_RALLY_CALLED = 31,   // by whom, where to
  NOTICE_CAPTURED = 37,       // by whom, his alliance, whom, his alliance
  NOTICE_HELP_HAS_COME = 39,  // from whom, soldiers

  // The client has pictures and words for these.
  NOTICE_OCCUPIED = 97,
  NOTICE_REPORT_OF_DEFEAT = 98,
  NOTICE_REPORT_OF_VICTORY = 99,
  NOTICE_RESISTED = 102,
  NOTICE_NOT_RESISTED = 103,
  NOTICE_DEFEAT = 198,
  NOTICE_VICTORY = 199,

  // Rows of SYS_NOTICE, which pass over everybody's screen.
  NOTICE_NEW_KING = 501,
  NOTICE_THRONE_IS_OPEN = 502,
  NOTICE_MONSTER_CALLED = 508,
  NOTICE_FOUND_IN_CHEST = 510,
  NOTICE_WON_ON_WHEEL = 517,
  NOTICE_BEAST_DEFEATED = 519,
  NOTICE_FORT_TAKEN = 522,
  NOTICE_LORD_LEVEL = 523,
  NOTICE_VIP_LEVEL = 524,
  NOTICE_NEW_MARSHAL = 527,
  NOTICE_TRUMPET = 540,  // and those of the other trumpets behind it
  NOTICE_RECEIVED = 548,

  // Others are lines of the chat: what alliances do ...
  NOTICE_WAR = 556,
  NOTICE_PEACE = 557,
  NOTICE_ALLIES = 558,
  NOTICE_FORT_GIVEN_UP = 559,
  // ... and their armies.
  NOTICE_RALLY_AGAINST_CITY = 1002,
  NOTICE_RALLY_AGAINST_FORT = 1003,
  NOTICE_JOINED = 1004,
  NOTICE_RALLY_AGAINST_MONSTERS = 1005,
  NOTICE_RALLY_TO_WIN_BACK = 1006,
  NOTICE_FORT_ATTACKED = 1007,
  NOTICE_RALLY = 1011,
  NOTICE_RALLY_NEEDS_SOLDIERS = 1012,
  NOTICE_PLACE_ATTACKED = 1013,
  NOTICE_RALLY_LEAVES = 1014,

  NOTICE_TEXT = 10'000  // a text of the server's own
};

constexpr bool isAllianceNotice(int64_t id) {
  return (id >= NOTICE_WAR && id <= NOTICE_FORT_GIVEN_UP) ||
         (id >= NOTICE_RALLY_AGAINST_CITY && id <= NOTICE_RALLY_LEAVES);
}
