// What the server's notices say: each is a number and what its row's text is filled with.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/notices/InforNotices.h"
#include "common/userSettings.h"
#include "protocol/Value.h"
#include "tables/notices.h"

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
