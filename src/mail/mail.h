// Mails, reports and the game's announcements.
#pragma once

/// Looks for an announcement and shows it if it is new, or in any case when the player asks for it.
void checkNotice(bool forced);

void openMail();
void openChat();
/// What has happened around the player's city.
void openEvents();
