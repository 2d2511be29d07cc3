// The lord himself, and how his city looks.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/lifetime.h"
#include "engine/map/Tile.h"

void openLord();
/// The page where he puts on what he owns: 1 for equipment, 2 for heroes.
void openLordPage(int64_t page);
/// Tells of a book item that the lord can put on, by its uid.
void showNewBookItem(int64_t uid);
/// He has put it on.
void hideNewBookItem(int64_t uid);
/// Paid gems for gems.
void openGemExchange();
void openCitySkins();
/// The HUD's offer to bind the account; it comes back with a higher city.
void openAccountBinding();
/// The city has entered another age. `onArrival` is called at the height of the show.
void openNewEra(int64_t era, Owned<void()> onArrival = {});
/// What his total honour has opened to him, level by level.
void openHonourTechs();
/// What strengthens the city for a while; the page of that CITY_BUFF row, if one is given.
void openBuffs(int64_t buff = 0);
void openTaxBuffs();
/// The code for the game's assistant on a messenger. No screen offers it yet.
void openAssistantCode();
/// Tells others of a place of the world map.
void openSharePosition(Tile tile);
