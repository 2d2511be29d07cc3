/*
 * Leads straight on to the login, by way of openLogin().
 */
#include "shell/updateLayer.h"

#include "login/login.h"

void openUpdate() { openLogin(); }
