// Short answers to the player above everything else, also across a change of scene.
#pragma once

#include <memory>
#include <string>
#include <string_view>

/// A line that comes down from the upper edge and fades; a newer one pushes the older ones down.
void showTip(const std::string& text, std::string_view colour = "ffffff");

class Node;

/// Held by whoever waits for an answer; ends with him.
using WaitToken = std::shared_ptr<void>;

/// Keeps all touches away while any of its tokens lives, but no longer than half a minute: an answer that
/// never comes must not block the game.
///
///   waiting_ = showWaitMask();  // until waiting_ = nullptr, or until its owner ends
[[nodiscard]] WaitToken showWaitMask();
/// The same for this button alone.
[[nodiscard]] WaitToken letRest(Node& button);
