/*
 * Both calls do nothing: no options open, so none need closing.
 */
#include "world/actions/tileMenu.h"

void openTileMenu(Tile) {}
void closeTileMenu() {}
