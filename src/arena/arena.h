// The arena.
#pragma once

void openArena();
