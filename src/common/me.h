// What every screen uses: pop-ups, small effects on widgets, and the order in which things cover each other.
#pragma once

#include <string>
#include <string_view>

#include "common/View.h"

class Image;
class Text;
class TextField;

namespace me {

// What is added to a scene at these covers what has a lower one; of two at the same, the newer is in front.
inline constexpr int64_t Z_POPUP = 200;     // windows; the scene's own content stays below
inline constexpr int64_t Z_GUIDE = 2000;    // the tutorial points into windows
inline constexpr int64_t Z_EFFECT = 3000;   // full-screen effects
inline constexpr int64_t Z_TOPMOST = 5000;  // item tips and announcements
inline constexpr int64_t TOP_ZORDER = 999999;

/// The visible area in points.
inline Size screenSize() { return engine().screen().size(); }

// ---- pop-ups

/// Adds a window's root to the running scene, in front of everything added so far; nothing outside it takes
/// touches. The child named `popIn` takes the opening animation, or the layout's <window> unless given.
Node& showPopup(std::unique_ptr<Node> window, std::string_view popIn = "");
template <class T>
T& showPopup(Made<T> view, std::string_view popIn = "") {
  T& shown = *view;
  showPopup(view.release(), popIn);
  return shown;
}
/// The opening animation, on the named child, the layout's <window> or all of it; views hear `onShown` when
/// it has ended.
void playPopupAnim(Node& window, std::string_view popIn = "");
/// The closing animation; the window is removed when it ends, and takes no more touches until then.
void closePopup(Node& window, std::string_view popIn = "");

// ---- widgets

/// Bright and touchable, or grey and dead.
void setBtnEnabled(Node& button, bool on);
/// The small bump that answers a press.
void clickFeedback(Node& widget);
/// Scales the node evenly so that it fits the box.
void fitImage(Node& image, double width, double height);
/// Moves `b` so that it begins `gap` points right of `a`, on a's line.
void placeAfter(const Node& a, Node& b, double gap, Vec2 offset = {});
/// The common look of titles and captions.
void styleBtnCaption(Text& label);
void swapPanels(Node& hide, Node& show);
/// A glow that draws the eye until the node's actions are stopped.
void highlightNode(Node& node);
/// A short flash, once.
void flashNode(Node& node);

// ---- and the rest

/// From 1 to n.
int64_t randomInt(int64_t n);
/// Makes "cn", "en", "tn" or "yn" the game's language, also for the next start. What is on the screen keeps
/// its texts.
void setLanguage(std::string code);

}  // namespace me
