// The client's start: logo, terms, update check, and the way into the login.
#pragma once

#include <string>

#include "engine/core/lifetime.h"
#include "world/world.h"

/// The first screen of every run.
void openLogo();
/// Looks for a newer game before the login.
void openUpdate();

/// A page of the game's web site over everything else; `onClosed` is called when the player leaves it.
void openWebPage(const std::string& url, Owned<void()> onClosed = {});
/// The game's help on the web. The phone's back key closes it.
void openHelpPage();

/// Fetches the resources that the package lacks in the background; asked for by the server list.
void startNetResources();

// ---- from scene to scene, behind a loading screen

/// Into the city after a sign-in.
void openLoading();
/// From the world map back to the city.
void openCityLoading();
/// From the city to the world map, to that of the cross server while the player is there.
void openWorldLoading(WorldOpening how = {});
/// Signs the player out; the game begins anew.
void openBackMenu();
/// The same at once, without a loading screen.
void restartGame();

/// Anything that can be opened by scripts to look at it: every style of widget, message boxes, pickers,
/// lists.
void openShowcase();
