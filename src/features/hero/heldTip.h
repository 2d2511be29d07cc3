// What a thing is, for as long as the finger is on it.
#pragma once

#include <string>

class Node;

struct HeldTip {
  std::string icon, name, text;
};
/// In the middle of the screen; replaces what the widget has told before.
void explainWhileHeld(Node& widget, HeldTip tip);
