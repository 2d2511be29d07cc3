/*
 * On init sends PING with nowMs() first, then ROLE_INFO; startNetResources() does nothing.
 */
#include "shell/loadingLayer.h"

#include "common/Client.h"
#include "protocol/build.h"
#include "shell/shell.h"

void startNetResources() {}

void loadingLayer::init() {
  gameConn.send(build::PING(me::nowMs()));
  gameConn.send(build::ROLE_INFO(0));
}
