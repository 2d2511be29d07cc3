#pragma once

#include <string>

#include "engine/core/lifetime.h"

/// Goes on with a name that the player has chosen, after the text service has found nothing wrong with it;
/// else the player hears why not. Where there is no such service, it goes on at once.
void checkName(const std::string& name, Callback<void()> then);
