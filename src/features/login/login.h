// Account, server and culture.
#pragma once

/// The login screen, as the running scene.
void openLogin();
/// Signs the player out and asks who plays on.
void openAccountChoice();

/// The account's lords on all servers, to change to another one or begin anew.
void openRoles();
