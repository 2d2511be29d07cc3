// Account, server and culture.
#pragma once

#include "protocol/Value.h"

/// The login screen, as the running scene.
void openLogin();

/// The account's roles on all servers, to change to another one; `roles` as the account server lists them.
void openRoles(const Value& roles);
