#pragma once

/// Whether to offer binding the account, once for each of certain levels of the town centre.
bool showGoogleBindBtn();
/// The player has looked at the offer of this level.
void hideGoogleBindBtn();
