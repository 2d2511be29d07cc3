// Mails, reports and the game's announcements.
#pragma once

#include <cstdint>
#include <string>

#include "model/Journey.h"

class Node;
class Value;

/// Looks for an announcement and shows it if it is new, or in any case when the player asks for it.
void checkNotice(bool forced);

void openMail();
/// Mails or reports of one kind (MailType); those of activities are read only there.
void openMailOf(int64_t type);
/// The report of a fight in the arena, an entry of PVP_PERSONAL_WAR_REPORT.
void openArenaReport(const Value& fight);
/// What others may know of a player.
void openPlayerInfo(int64_t uid, ServerKind server = SERVER_MAIN);
/// To a player of the same server.
void writeMailTo(const std::string& player);
void openChat();
/// Opens the chat with a text that the player may send: 1 to everybody, 2 to the alliance.
void shareToChannel(const std::string& text, int kind);
/// The last two lines of chat on a HUD's "Node_chat".
void showChatTicker(Node& strip);
/// What has happened around the player's city.
void openEvents();
