// Account, server and culture.
#pragma once

/// The login screen, as the running scene.
void openLogin();
