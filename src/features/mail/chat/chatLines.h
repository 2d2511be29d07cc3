// The channels of the chat and what was said there.
#pragma once

#include <vector>

#include "engine/map/Tile.h"
#include "mail/speechRow.h"

enum class Channel { world, alliance, trumpet, system, camp, cross };

/// A line, and what its speaker's card tells.
struct ChatLine {
  Speech speech;
  int64_t uid = 0;  // of the speaker; 0: the system
  std::string allianceName;
  int64_t power = 0;
  Value image;         // a ROLE_IMAGE id
  bool rally = false;  // it calls the alliance to arms
};

/// All that the client has kept, the oldest first.
std::vector<ChatLine> linesOf(Channel channel);

/// About the speaker, and what the player can do.
void openPlayerCard(const ChatLine& line, std::optional<Tile> place, Channel channel,
                    Owned<void()> callByName);
