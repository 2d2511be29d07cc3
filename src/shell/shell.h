// The client's start: logo, terms, update check, and the way into the login.
#pragma once

#include <string>

#include "engine/core/lifetime.h"

/// The first screen of every run.
void openLogo();

/// A page of the game's web site over everything else; `onClosed` is called when the player leaves it.
void openWebPage(const std::string& url, Callback<void()> onClosed = {});

/// Fetches the resources that the package lacks in the background; asked for by the server list.
void startNetResources();

/// Anything that can be opened by scripts to look at it: every style of widget, message boxes, pickers,
/// lists.
void openShowcase();
