#pragma once

/// The player is on the land of the flag battle, where places, prices and prizes are of another kind.
bool isAtFlagBattle();
