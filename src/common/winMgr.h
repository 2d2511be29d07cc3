// Feature windows: all under one node of the running scene, each class open at most once.
#pragma once

#include <string_view>

#include "common/View.h"
#include "common/me.h"

namespace winMgr {

/// Adds the window under its class's name, in front of what the scene got since the last one.
Node& addWindow(std::unique_ptr<Node> window, std::string_view className, int64_t z = me::Z_POPUP);
template <class T>
T& addWindow(Made<T> view, int64_t z = me::Z_POPUP) {
  T& added = *view;
  addWindow(view.release(), className<T>(), z);
  return added;
}

Node* getWindow(std::string_view className);
template <class T>
T* getWindow() {
  Node* window = getWindow(className<T>());
  for (size_t i = 0; window && i < window->controllers().size(); i++)
    if (auto* view = dynamic_cast<T*>(window->controllers()[i].get())) return view;
  return nullptr;
}
bool isAnyOpen();
void removeWindowByName(std::string_view className);
void removeAllWindows();

/// How a window opens beyond its layout.
template <class T>
struct Opening {
  std::string_view popIn = "";  // the child that takes the opening animation
  int64_t z = me::Z_POPUP;
  Callback<void(T&)> before = {};  // fills the window before it is seen
};

/// Opens the window, or brings the one that is open to the front and leaves it as it is.
template <class T>
T& openOnce(std::string_view layout, Opening<T> how = {}) {
  if (T* open = getWindow<T>()) {
    open->node().setZ(me::Z_POPUP);
    return *open;
  }
  auto view = makeView<T>(layout);
  if (how.before) how.before(*view);
  T& opened = addWindow(std::move(view), how.z);
  if (!how.popIn.empty()) me::playPopupAnim(opened.node(), how.popIn);
  return opened;
}

}  // namespace winMgr
