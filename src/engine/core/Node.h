#pragma once

#include <any>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/lifetime.h"

class Action;
class ActionRun;
class Attributes;
class Canvas;
class Controller;

enum class TouchPhase { began, moved, ended, cancelled };

struct TouchEvent {
  TouchPhase phase;
  int id;      // which finger
  Vec2 start;  // where it came down, in points of the screen
  Vec2 at;     // where it is
};

/// How a node hangs in its parent: distances from the parent's edges. Without any along an axis it is centred
/// there, with both it stretches.
struct Pins {
  enum : uint8_t { left = 1, right = 2, top = 4, bottom = 8 };
  uint8_t edges = 0;
  Insets at;
  Vec2 offset;           // moves it from where the pins put it
  std::string after;     // sits to the right of the sibling of that name, `offset.x` points away
  double widthPart = 0;  // fraction of the parent's width, instead of a width of its own
  double heightPart = 0;
  /// Drawn smaller where the screen is too low for it. With a least height it becomes lower first.
  bool shrinks = false;
  double height = 0, minHeight = 0;
};

/// A thing on the screen: a place, a look and children. A parent owns its children; removing one ends its
/// timers, actions, listeners and controllers at once, while its memory waits for the end of the frame.
class Node : public Living {
 public:
  Node();
  ~Node() override;

  // ---- children
  /// z orders siblings; equal z keeps the order of adding, and a negative z draws behind this node's own
  /// picture.
  template <class T>
  T& add(std::unique_ptr<T> child, int64_t z = 0) {
    T& added = *child;
    inner().addNode(std::move(child), z);
    return added;
  }
  /// Makes a child in place: auto& label = panel.make<Text>("hello").
  template <class T, class... Args>
  T& make(Args&&... args) {
    return add(std::make_unique<T>(std::forward<Args>(args)...));
  }
  /// Where that puts them: scrolling containers have their children in what they scroll.
  virtual Node& inner() { return *this; }
  Node* parent() const { return parent_; }
  const std::vector<std::unique_ptr<Node>>& children() const { return children_; }  // in the order of adding
  void remove();
  void removeChildren();
  /// Takes the node out alive, with its children, actions, timers and listeners; they rest until it is added
  /// again.
  std::unique_ptr<Node> detach();
  /// A copy with everything below it, but without handlers, timers, actions and controllers.
  std::unique_ptr<Node> clone() const;
  /// Whether it hangs in the running screen.
  bool running() const { return running_; }

  // ---- finding
  /// The nearest node of that name below this one, level by level in the order of adding. Templates and
  /// windows that were opened on top are left out.
  Node* find(std::string_view name) const;
  /// The template of that name, made to be cloned.
  Node* findTemplate(std::string_view name) const;
  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }
  int64_t tag = 0;  // the caller's
  std::any data;    // the caller's
  bool isTemplate() const { return template_; }
  void setTemplate(bool on) { template_ = on; }
  /// A window of its own: searches from outside stop here.
  void setWindow(bool on) { window_ = on; }
  bool isWindow() const { return window_; }

  // ---- place
  Vec2 position() const { return position_; }
  /// Where the anchor lies in the parent. A node placed by code stays there when the parent's size changes.
  void setPosition(Vec2 p);
  void setX(double x) { setPosition({x, position_.y}); }
  void setY(double y) { setPosition({position_.x, y}); }
  Vec2 anchor() const { return anchor_; }
  void setAnchor(Vec2 a) { anchor_ = a; }
  Size size() const { return size_; }
  /// Pinned children are laid out again; the others stay.
  void setSize(Size size);
  double scaleX() const { return scale_.x; }
  double scaleY() const { return scale_.y; }
  void setScale(double s) { scale_ = {s, s}; }
  void setScale(double x, double y) { scale_ = {x, y}; }  // a negative one mirrors
  double rotation() const { return rotation_; }
  void setRotation(double degrees) { rotation_ = degrees; }
  int64_t z() const { return z_; }
  /// Also moves it in front of its siblings of the same z.
  void setZ(int64_t z);
  /// The edges of its box in the parent, without rotation.
  Rect box() const;
  const Pins* pins() const { return pins_.get(); }
  void setPins(Pins pins);
  /// Lays pinned children out again.
  virtual void arrange();

  Affine toParent() const;
  Affine toScreen() const;
  Vec2 toScreen(Vec2 local) const { return toScreen()(local); }
  Vec2 fromScreen(Vec2 point) const { return toScreen().inverse()(point); }
  /// Whether a touch at a point of the screen is one on the node: in its box, unless a widget knows better.
  bool covers(Vec2 screenPoint) const { return takes(fromScreen(screenPoint)); }

  // ---- look
  bool visible() const { return visible_; }
  void setVisible(bool on) { visible_ = on; }
  double opacity() const { return opacity_; }
  void setOpacity(double opacity) { opacity_ = std::clamp(opacity, 0.0, 255.0); }  // 0 to 255
  Color color() const { return color_; }
  void setColor(Color color) { color_ = color; }
  bool grey() const { return grey_; }
  void setGrey(bool on) { grey_ = on; }  // reaches the children
  bool clips() const { return clips_; }
  void setClips(bool on) { clips_ = on; }  // neither draws nor takes touches outside its box
  /// Drawn above everything else in the nearest node that lifts what floats, and touched first: buttons over
  /// things that cover each other.
  void setFloats(bool on) { floats_ = on; }
  void setLifts(bool on) { lifts_ = on; }

  // ---- time
  /// Begins once the node is on the screen. With a tag, an action of that tag that still runs is replaced.
  void run(Action action, int tag = 0);
  void stopActions();
  void stopAction(int tag);
  bool acting() const;
  bool acting(int tag) const;

  // ---- touch
  bool touchable() const { return touch_ && touch_->on; }
  void setTouchable(bool on);
  /// Keeps taps from what lies below; on unless told otherwise.
  void setSwallows(bool on);
  bool swallows() const { return !touch_ || touch_->swallows; }
  /// A disabled node and all in it ignore touches, yet still cover what lies below.
  bool enabled() const { return enabled_ && rests_ == 0; }
  void setEnabled(bool on) { enabled_ = on; }
  /// Disabled until it is woken as often, whatever `setEnabled` says meanwhile.
  void rest() { ++rests_; }
  void wake() { --rests_; }
  /// Hears all fingers at once rather than one at a time.
  void setManyTouches(bool on);
  /// Keeps drags that begin on it from the scrolling containers around it.
  void setKeepsDrag(bool on);
  /// Each touch from its beginning to its end or cancel. Replaces an earlier handler, as all of these do.
  template <class F>
  void onTouch(F f) {
    touch().event = std::move(f);
  }
  /// A tap that ends inside. The handler may take the node or nothing.
  template <class F>
  void onClick(F f) {
    if constexpr (std::is_invocable_v<F&>)
      touch().click = [f = std::move(f)](Node&) mutable { f(); };
    else
      touch().click = std::move(f);
  }
  void onClick(std::nullptr_t) { touch().click = nullptr; }
  /// A touch that begins anywhere else.
  void onTouchOutside(Callback<void()> f);
  /// Ignores clicks for a while.
  void lockClicks(double seconds);

  // ---- controllers
  /// Code that lives as long as this node.
  Controller& attach(std::unique_ptr<Controller> controller);
  const std::vector<std::unique_ptr<Controller>>& controllers() const { return controllers_; }
  /// Tells the controllers here and below that the opening animation has ended.
  void announceShown();

  /// Draws this node and its children.
  void visit(Canvas& canvas);
  /// The children as they cover each other, lowest first.
  const std::vector<Node*>& drawOrder();
  /// The text that it shows, not counting its children.
  virtual std::string shownText() const { return ""; }

  // ---- layouts
  /// Takes name, place, look and behaviour from a layout file; widgets add their own attributes.
  virtual void load(const Attributes& attributes);
  /// Adds a child that the layout puts into this node.
  virtual void takeChild(std::unique_ptr<Node> child, int64_t z) { add(std::move(child), z); }

 protected:
  Node(const Node& other);  // for clones: neither children nor handlers

  virtual std::unique_ptr<Node> copy() const { return std::unique_ptr<Node>(new Node(*this)); }
  /// The children of a clone are in place; for nodes that hold on to some of theirs.
  virtual void cloned() {}
  virtual void draw(Canvas&) {}
  virtual void entered() {}
  virtual void exited() {}
  virtual void sizeChanged() {}
  virtual void pressedChanged(bool) {}
  virtual bool takes(Vec2 local) const { return Rect({}, size_).contains(local); }
  // What a widget does by itself when touched; handlers that others have bound come after that.
  virtual void touched(const TouchEvent&) {}
  virtual bool takesClicks() const { return touch_ && touch_->click; }
  virtual void clicked(Vec2 at) { touch_->click(*this); }
  virtual void touchedOutside() { touch_->outside(); }
  virtual void childrenChanged() {}
  virtual void childResized() {
    if (followed_) arrange();
  }
  /// Adds a child to this very node.
  void addNode(std::unique_ptr<Node> child, int64_t z);
  /// Before a sibling or the parent lays itself out by this node's size.
  void tellParentOfSize();

  // ---- scrolling containers
  friend class Touches;
  virtual bool scrollsAlong(bool horizontal) const { return false; }
  virtual void dragBegan() {}  // also called when a finger comes down, to stop a glide
  virtual void dragMoved(Vec2 by) {}
  virtual void dragEnded(Vec2 velocity) {}  // points per second
  virtual bool wheel(Vec2 by) { return false; }

 private:
  friend class Actions;
  friend class Engine;
  struct Touch {
    bool on = true, swallows = true, many = false, keepsDrag = false;
    Callback<void(const TouchEvent&)> event;
    Callback<void(Node&)> click;
    Callback<void()> outside;
    double lockedUntil = 0;
  };
  Touch& touch();

  std::unique_ptr<Node> takeOut();
  std::unique_ptr<Node> copyTree() const;
  void enter();
  void exit();
  void endTree();
  void place();  // by the pins
  void stepActions(double seconds);

  Node* parent_ = nullptr;
  std::vector<std::unique_ptr<Node>> children_;
  std::vector<Node*> drawOrder_;
  std::string name_;
  Vec2 position_, anchor_{0.5, 0.5}, scale_{1, 1};
  Size size_;
  double rotation_ = 0, opacity_ = 255;
  int rests_ = 0;
  int64_t z_ = 0;
  static inline uint64_t arrivals_ = 0;
  uint64_t arrival_ = 0;  // orders siblings, and tells what has come since a tap
  Color color_;
  bool visible_ = true, enabled_ = true, running_ = false, template_ = false, window_ = false, grey_ = false,
       clips_ = false, floats_ = false, lifts_ = false, unsorted_ = false, arranging_ = false,
       followed_ = false;  // a child sits beside another
  std::unique_ptr<Pins> pins_;
  std::unique_ptr<Touch> touch_;
  std::vector<std::unique_ptr<Controller>> controllers_;
  std::vector<std::unique_ptr<ActionRun>> actions_;
};

/// Code attached to a node: it finds the node's widgets, answers them, and ends with the node.
class Controller : public Living {
 public:
  explicit Controller(Node& node) : node_(node) {}
  ~Controller() override;
  Node& node() const { return node_; }

 protected:
  friend class Node;
  virtual void onEnter() {}
  virtual void onShown() {}
  virtual void onExit() {}

 private:
  Node& node_;
};
