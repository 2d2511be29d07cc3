// Mails, reports and the game's announcements.
#pragma once

#include <cstdint>
#include <string>

class Node;

/// Looks for an announcement and shows it if it is new, or in any case when the player asks for it.
void checkNotice(bool forced);

void openMail();
void openChat();
/// The last two lines of chat on a HUD's "Node_chat".
void showChatTicker(Node& strip);
/// What has happened around the player's city.
void openEvents();
/// A new one to that player.
void openLetter(int64_t uid, const std::string& name);
