// Short answers to the player above everything else, also across a change of scene.
#pragma once

#include <string>
#include <string_view>

/// A line that comes down from the upper edge and fades; a newer one pushes the older ones down.
void showTip(const std::string& text, std::string_view colour = "ffffff");

/// Keeps all touches away while an answer is awaited. Waits for HTTP, the login and the store pass `own` =
/// true to both calls: theirs stays until it is let go by them. An answer that never comes lets go after a
/// while.
void showWaitMask(bool own = false);
void hideWaitMask(bool own = false);
