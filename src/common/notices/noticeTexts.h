// What the server's notices say: each is a number and what its row's text is filled with.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/notices/InforNotices.h"
#include "common/userSettings.h"
#include "protocol/Value.h"

/// SYS_NOTICE rows that take up what they are told with in ways of their own.
enum SystemNotice : int64_t {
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
  // Lines of the chat: what alliances do ...
  NOTICE_WAR = 556,
  NOTICE_PEACE = 557,
  NOTICE_ALLIES = 558,
  NOTICE_FORT_GIVEN_UP = 559,
  // ... and their armies
  NOTICE_RALLY_AGAINST_CITY = 1002,
  NOTICE_RALLY_AGAINST_FORT = 1003,
  NOTICE_JOINED = 1004,
  NOTICE_RALLY_AGAINST_MONSTERS = 1005,
  NOTICE_RALLY_TO_WIN_BACK = 1006,
  NOTICE_FORT_ATTACKED = 1007,
  NOTICE_RALLY = 1011,
  NOTICE_RALLY_NEEDS_SOLDIERS = 1012,
  NOTICE_PLACE_ATTACKED = 1013,
  NOTICE_RALLY_LEAVES = 1014
};
/// Whether it is such a line of the chat.
constexpr bool isAllianceNotice(int64_t id) {
  return (id >= NOTICE_WAR && id <= NOTICE_FORT_GIVEN_UP) ||
         (id >= NOTICE_RALLY_AGAINST_CITY && id <= NOTICE_RALLY_LEAVES);
}

/// How long ago a moment was, as a text: "5 minutes ago". Servers tell some in seconds and some in
/// milliseconds.
std::string timeAgoText(double moment);

/// A notice of the info bar as markup.
std::string buildInforText(const InforNotice& notice);
/// One of its arguments: a reference to a row ("3@9001") becomes that row's name, one to several
/// ("3@[[9001,500],[9002,20]]") their names and counts, and a place ("12:34") "12,34".
std::string noticeArgument(std::string_view argument);

/// What a line is told with, as its row takes it up: ids become texts, but players' names stand as they are.
std::vector<std::string> noticeValues(const Value& row, const Value& told);

/// The land's output and yield, from a MAP_EVENT_DATA row, as markup.
std::string buildMapEventDesc(const Value& row);

/// Notices in one text each ("28,1700000000,Aldric,"), as a list of {str, time}.
Value buildNoticeList(const Value& entries);

/// The text of a chat line or mail: of a notice, or its pieces one after the other. What a player wrote
/// stands as it is; the system's lines come without a notice too, and `asMarkup` puts those into a segment.
/// Nothing where the notice is not known.
std::string buildNoticeText(const Value& pieces, int64_t noticeId = 0, bool asMarkup = false);

/// The text of a ROLE_NOTICE that everybody hears of; empty where there is none.
std::string buildSystemNotice(const Value& content);
/// A line that a player sent to everybody, and the SYS_NOTICE row that it fills.
std::string buildTrumpetNotice(const Value& line);
int64_t trumpetNoticeId(const Value& line);
