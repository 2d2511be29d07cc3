/*
 * Opens the throne windows when their messages come, and closes the clouds before the city loads
 * on leaving the cross server.
 */
#include "world/scene/MapWindows.h"

#include "shell/shell.h"
#include "world/actions/actions.h"

void MapWindows::init() {
  using enum MsgType;
  onScene({WORLD_THRONE_INIT}, openThroneRecord);
  onScene({WORLD_THRONE_STRATEGY}, openThroneStrategy);
  onScene({CROSS_SEVER_ONEXIT}, [this] { map().closeClouds([] { openCityLoading(); }); });
}
