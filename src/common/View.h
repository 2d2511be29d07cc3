#pragma once

#include <string_view>
#include <typeindex>

#include "common/Events.h"
#include "engine/core/Engine.h"
#include "engine/core/Job.h"
#include "engine/core/Timers.h"
#include "protocol/Value.h"

class Text;
enum class MsgType : int;
struct Asking;
struct Inquiry;

/// The base of every window, panel and list row: code on a node that a layout describes. What it listens to,
/// times and awaits ends with the node.
///
///   class greeting final : public View {
///    public:
///     using View::View;
///    private:
///     void init() override { closeOn({"btn_ok", "fixLayout"}); }
///     Text& label_ = widget<Text>("label");
///   };
///   winMgr::openOnce<greeting>();  // on the layout greeting.xml
class View : public Controller {
 public:
  explicit View(Node& node);
  ~View() override;

  /// Removes the node, and this with it.
  void close() { node().remove(); }

  // ---- widgets, by the names in the layout
  /// The node itself, where it is a widget.
  template <class T>
  T& self() {
    if (auto* widget = dynamic_cast<T*>(&node())) return *widget;
    missing(node(), node().name());
    return standIn().make<T>();
  }
  /// The widget of that name. A missing one, or one of another kind, is reported; the game goes on with a
  /// stand-in.
  template <class T = Node>
  T& widget(std::string_view name) {
    return widgetBelow<T>(node(), name);
  }
  template <class T = Node>
  T& widgetBelow(Node& root, std::string_view name) {
    if (auto* found = dynamic_cast<T*>(root.find(name))) return *found;
    missing(root, name);
    return standIn().make<T>();
  }
  /// The same for a widget that a layout may lack.
  template <class T = Node>
  T* optional(std::string_view name) {
    return dynamic_cast<T*>(node().find(name));
  }
  /// A fresh copy of a template.
  template <class T = Node>
  std::unique_ptr<T> cloneOf(std::string_view name) {
    Node* original = node().findTemplate(name);
    auto* copy = original ? dynamic_cast<T*>(original->clone().release()) : nullptr;
    if (copy) return std::unique_ptr<T>(copy);
    missing(node(), name);
    return std::make_unique<T>();
  }
  void setText(std::string_view name, std::string text);

  template <class F>
  Node& onClick(std::string_view name, F f) {
    Node& button = widget(name);
    button.setTouchable(true);
    button.onClick(own(std::move(f)));
    return button;
  }

  /// What closes the window when it is tapped.
  void closeOn(std::initializer_list<std::string_view> names) {
    for (std::string_view name : names) onClick(name, [this] { close(); });
  }

  // ---- what it shows
  /// Fills the window now, and again whenever what it shows may be old: after messages of the servers and
  /// news of other screens, after a broken link, at midnight. So `f` only reads and shows. What the player
  /// has chosen, typed or scrolled to is found again by what it is, not by its row. Called from the same
  /// place again, it takes the earlier one's place.
  ///
  ///   shows([this] { setText("blessing", itemState().blessing.toText()); });
  template <class F>
  requires std::is_invocable_v<F&>
  void shows(F f) { showsFrom(typeid(F), std::move(f)); }
  /// The same for what a server tells only when asked. A window opens once it has its answers, and closes
  /// when one of them is refused later on. `take` gets the answer, where the player's state doesn't hold it.
  /// Another question of the same type takes this one's place, as when the player turns to another tab.
  ///
  ///   shows(build::MSG_TITLE_LIST());
  void shows(const Inquiry& question, Callback<void(const Value& answer)> take = {});
  void shows(const Inquiry& question, Callback<void(const Value& answer)> take, const Asking& how);

  // ---- time
  Timer every(double seconds, Timers::Tick tick, int times = -1) {
    return engine().timers.every(seconds, times, own(std::move(tick)), node());
  }
  Timer after(double seconds, Callback<void()> f) {
    return engine().timers.after(seconds, own(std::move(f)), node());
  }
  /// Does a job one step a frame; starting another one replaces it.
  void work(Job job);

  // ---- what screens tell each other
  template <class... A>
  void onEvent(const NewsOf<A...>& what, std::type_identity_t<Callback<void(A...)>> f) {
    events().listen(what, own(std::move(f)));
  }

  // ---- messages of the servers, once the player's state has taken them in
  /// For what happens: something is told, an effect plays, a window closes. What only changes what is shown
  /// is the business of `shows`. The handler may take the content or nothing.
  template <class F>
  void onMessage(std::initializer_list<MsgType> types, F f) {
    if constexpr (std::is_invocable_v<F&>)
      hear(types, [f = std::move(f)](const Value&) mutable { f(); });
    else
      hear(types, std::move(f));
  }
  template <class F>
  void onMessage(MsgType type, F f) {
    onMessage({type}, std::move(f));
  }

 protected:
  /// Binds the widgets. The layout stands; the opener's settings and the scene are still to come.
  virtual void init() {}

 private:
  template <class T>
  friend class Made;
  static Events& events();
  static void missing(const Node& root, std::string_view name);
  /// Where what the layout lacks hangs unseen, so that code can treat it like any widget.
  Node& standIn();
  void hear(std::vector<MsgType> types, Callback<void(const Value& content)> f);
  void showsFrom(std::type_index place, Callback<void()> f);

  Weak<Node> standIns_;
  std::vector<std::shared_ptr<void>> listening_;  // to messages; each stops as it is destroyed
  Timer jobTimer_;
};

/// A view that does not hang anywhere yet.
template <class T>
class Made {
 public:
  /// On a node of its own, or with `attach` on one that stands in a tree already.
  template <class... Args>
  explicit Made(std::unique_ptr<Node> node, Args&&... args)
      : node_(std::move(node)), view_(attach(*node_, std::forward<Args>(args)...)) {}
  /// A view of a derived class will do.
  template <std::derived_from<T> Kind>
  Made(Made<Kind> kind) : node_(kind.release()), view_(*kind) {}

  T* operator->() const { return &view_; }
  T& operator*() const { return view_; }
  std::unique_ptr<Node> release() { return std::move(node_); }

  template <class... Args>
  static T& attach(Node& node, Args&&... args) {
    auto view = std::make_unique<T>(node, std::forward<Args>(args)...);
    T& made = *view;
    static_cast<View&>(made).init();
    node.attach(std::move(view));
    return made;
  }

 private:
  std::unique_ptr<Node> node_;
  T& view_;
};

/// The name of a class as it is written in the code: "MessageBox".
template <class T>
std::string_view className() {
  std::string_view name = __PRETTY_FUNCTION__;
  name = name.substr(name.find("T = ") + 4);
  name = name.substr(0, name.find_first_of(";]"));
  return name.substr(name.find_last_of(':') + 1);  // npos + 1 is 0
}

/// A view on the layout of that name; its node is named after the class.
template <class T, class... Args>
Made<T> makeView(std::string_view layout, Args&&... args) {
  auto root = engine().layouts.load(layout);
  root->setWindow(true);
  root->setName(std::string(className<T>()));
  return Made<T>(std::move(root), std::forward<Args>(args)...);
}

/// The same on the layout file that has the class's name.
template <class T>
Made<T> makeView() {
  return makeView<T>(className<T>());
}

/// A view on a node that stands already: a named part of another layout, a clone.
template <class T, class... Args>
T& viewOn(Node& node, Args&&... args) {
  return Made<T>::attach(node, std::forward<Args>(args)...);
}

/// The view of that class on a node; null if there is none.
template <class T>
T* viewAt(const Node* node) {
  for (size_t i = 0; node && i < node->controllers().size(); i++)
    if (auto* view = dynamic_cast<T*>(node->controllers()[i].get())) return view;
  return nullptr;
}

/// Those on the children of a layer, the oldest first.
template <class T>
std::vector<T*> viewsIn(const Node& layer) {
  std::vector<T*> views;
  for (const auto& child : layer.children())
    if (T* view = viewAt<T>(child.get())) views.push_back(view);
  return views;
}
