/*
 * Opens, finds and removes windows, which hang from one node named "winNode" in the running scene.
 * A window is known by its class name, kept as the name of its node, and lookups take the first
 * child that bears it. open passes the window through the client's `shown`, whose callback adds it
 * and removes an older one of the same name.
 */
#include "common/winMgr.h"

#include "common/Client.h"
#include "common/Shown.h"

namespace winMgr {

std::set<std::string_view>& kinds() {
  // Made on the first call, so it can be used while other static objects are still being set up.
  // It holds views, so the names must outlive it.
  static std::set<std::string_view> kinds;
  return kinds;
}

// Looked up anew each time: it belongs to the scene that runs now.
static Node* windowNode() {
  for (auto& child : engine().scene().children())
    if (child->name() == "winNode") return child.get();
  return nullptr;
}

Node& addWindow(std::unique_ptr<Node> window, std::string_view className, int64_t z) {
  window->setName(std::string(className));
  Node* parent = windowNode();
  if (!parent) {
    parent = &engine().scene().make<Node>();
    parent->setName("winNode");
    parent->setPins({.widthPart = 1, .heightPart = 1});
  }
  parent->setZ(me::Z_POPUP);
  return parent->add(std::move(window), z);
}

void open(std::unique_ptr<Node> window, int64_t z) {
  client().shown->open(std::move(window), ownerless([z](std::unique_ptr<Node> window) {
                         // Looked up before the new window is added, since afterwards two would
                         // bear the name. The name is copied because the window is moved away
                         // below.
                         const Weak<Node> old = getWindow(window->name());
                         const std::string name = window->name();
                         Node& opened = addWindow(std::move(window), name, z);
                         // Only a window that replaces none plays the popup animation.
                         if (!old) return me::playPopupAnim(opened);
                         old->remove();
                         opened.announceShown();
                       }));
}

void bringToFront(Node& window, int64_t z) {
  window.setZ(z);
  client().shown->outdate();
}

Node* getWindow(std::string_view className) {
  if (Node* parent = windowNode())
    for (auto& child : parent->children())
      if (child->name() == className) return child.get();
  return nullptr;
}

bool isAnyOpen(int64_t from) {
  const Node* parent = windowNode();
  return parent &&
         std::ranges::any_of(parent->children(), [from](const auto& one) { return one->z() >= from; });
}

std::vector<Node*> openWindows() {
  std::vector<Node*> windows;
  const auto collect = [&](const Node& parent) {
    for (const auto& child : parent.children())
      if (child->isWindow() && child->z() >= me::Z_POPUP) windows.push_back(child.get());
  };
  // Windows may also hang from the scene itself; these come first in the list.
  collect(engine().scene());
  if (const Node* parent = windowNode()) collect(*parent);
  return windows;
}

void removeWindowByName(std::string_view className) {
  if (Node* window = getWindow(className)) window->remove();
}

void removeAllWindows() {
  if (Node* parent = windowNode()) parent->removeChildren();
}

}  // namespace winMgr
