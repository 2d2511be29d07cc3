#pragma once

#include <cstdint>

class Client;

/// The lord has reached another level: what the old one and the new one grant him.
void showLordLevelUp(int64_t from, int64_t to);

/// The player's state asks for it.
void answerWithLordLevelUp(Client& client);
