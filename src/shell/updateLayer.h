#pragma once

/// Looks for a newer game before the login, as the running scene.
void openUpdate();
