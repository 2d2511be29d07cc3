// Feature windows: all under one node of the running scene, each class open at most once.
#pragma once

#include <set>
#include <string_view>
#include <vector>

#include "common/View.h"
#include "common/me.h"

namespace winMgr {

/// The classes of all windows that the game can open, whether it ever has or not.
std::set<std::string_view>& kinds();
template <class T>
inline const bool isKind = kinds().insert(className<T>()).second;

/// Adds the window under its class's name, in front of what the scene got since the last one.
Node& addWindow(std::unique_ptr<Node> window, std::string_view className, int64_t z = me::Z_POPUP);
template <class T>
T& addWindow(Made<T> view, int64_t z = me::Z_POPUP) {
  static_cast<void>(isKind<T>);
  T& added = *view;
  addWindow(view.release(), className<T>(), z);
  return added;
}

Node* getWindow(std::string_view className);
template <class T>
T* getWindow() {
  return viewAt<T>(getWindow(className<T>()));
}
/// Those and what `me::showPopup` shows, but not the options over a building and a place.
std::vector<Node*> openWindows();
/// At that height or above: the options over a building and a place lie at 0, windows higher.
bool isAnyOpen(int64_t from = 0);
void removeWindowByName(std::string_view className);
void removeAllWindows();

struct Opening {
  std::string_view layout = "";  // the one with the class's name unless given
  int64_t z = me::Z_POPUP;
};

/// Shows a window that is filled, once it has been told all that it has asked for. It takes the place of one
/// of its class, so that nothing is left of what that was about.
void open(std::unique_ptr<Node> window, int64_t z);
void bringToFront(Node& window, int64_t z);

/// Opens the window, filled before it is seen. One that is open already comes to the front: filled anew if
/// there is something to fill it with, else as it is.
///
///   winMgr::openOnce<speedUpView>([&](speedUpView& window) { window.initWithData(plot); });
template <class T>
T& openOnce(Callback<void(T&)> fill = {}, Opening how = {}) {
  static_cast<void>(isKind<T>);
  if (T* known = getWindow<T>(); known && !fill) {
    bringToFront(known->node(), how.z);
    return *known;
  }
  auto view = how.layout.empty() ? makeView<T>() : makeView<T>(how.layout);
  // As large as it will be: what fills it may measure its widgets.
  if (view->node().size() == Size{}) view->node().setSize(me::screenSize());
  if (fill) fill(*view);
  T& opened = *view;
  open(view.release(), how.z);
  return opened;
}

}  // namespace winMgr
