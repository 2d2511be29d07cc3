// Account, server and culture.
#pragma once

/// The login screen, as the running scene.
void openLogin();

/// The account's lords on all servers, to change to another one or begin anew.
void openRoles();
