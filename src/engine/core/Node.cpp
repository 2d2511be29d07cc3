/*
 * Keeps a tree of nodes: who owns whom, where each lies, how it is drawn and when its handlers
 * hear of it. Adding a child places it by its pins and, if the parent is running, enters it;
 * removing runs the exit handlers, unhooks it, ends its subtree and hands the memory to
 * `Engine::bury`. Size changes travel down through `arrange` and `place` and up through
 * `tellParentOfSize`, with `arranging_` breaking the circle. Handlers may change the tree while it
 * is being walked, so the walks hold weak references or count by index.
 */
#include "engine/core/Node.h"

#include <numbers>

#include "engine/core/Action.h"
#include "engine/core/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/ui/Attributes.h"

Node::Node() = default;

// Leaves out what ties a node to its place in a tree or to running code: parent, children, z,
// controllers, actions. `copyTree` adds the children afterwards.
Node::Node(const Node& other)
    : Living(other),
      tag(other.tag),
      data(other.data),
      name_(other.name_),
      position_(other.position_),
      anchor_(other.anchor_),
      scale_(other.scale_),
      size_(other.size_),
      rotation_(other.rotation_),
      opacity_(other.opacity_),
      color_(other.color_),
      visible_(other.visible_),
      enabled_(other.enabled_),
      template_(other.template_),
      grey_(other.grey_),
      clips_(other.clips_),
      floats_(other.floats_),
      lifts_(other.lifts_),
      pins_(other.pins_ ? std::make_unique<Pins>(*other.pins_) : nullptr) {
  // Flags go along, handlers do not, since those may refer to the original's surroundings.
  if (other.touch_) {
    Touch& mine = touch();
    mine.on = other.touch_->on;
    mine.swallows = other.touch_->swallows;
    mine.many = other.touch_->many;
    mine.keepsDrag = other.touch_->keepsDrag;
  }
}

Controller::~Controller() = default;

Node::~Node() {
  end();
  controllers_.clear();  // while the widgets that they refer to still stand
}

// ---------------------------------------------------------------- children

void Node::addNode(std::unique_ptr<Node> child, int64_t z) {
  if (!child->life()) return Engine::bury(std::move(child));  // removed before it hung anywhere
  Node& node = *child;
  node.parent_ = this;
  node.z_ = z;
  node.arrival_ = ++arrivals_;
  children_.push_back(std::move(child));
  drawOrder_.push_back(&node);
  unsorted_ = true;
  // Placed before it enters, so that `entered` and the controllers find the final size and
  // position. `place` needs `parent_`, set above.
  node.place();
  childrenChanged();
  if (running_) node.enter();
}

// Needs a parent. The pointer is moved out before the erase, which would otherwise destroy the
// node, and the parent hears of the change once the child is gone from both lists.
std::unique_ptr<Node> Node::takeOut() {
  auto& siblings = parent_->children_;
  auto it =
      std::find_if(siblings.begin(), siblings.end(), [this](auto& child) { return child.get() == this; });
  auto self = std::move(*it);
  siblings.erase(it);
  std::erase(parent_->drawOrder_, this);
  std::exchange(parent_, nullptr)->childrenChanged();
  return self;
}

// Without a parent nobody here owns the node, so it is merely ended and its memory left to whoever
// holds it.
void Node::remove() {
  if (!parent_) return endTree();
  Weak<Node> self = this;
  if (running_) exit();
  if (!self || !parent_) return;  // an exit handler was quicker
  auto owned = takeOut();
  owned->endTree();
  Engine::bury(std::move(owned));
}

void Node::removeChildren() {
  // Read afresh in each round, since exit handlers may remove siblings or add new ones; the loop
  // goes on until none is left.
  auto& children = inner().children_;
  while (!children.empty()) children.back()->remove();
}

std::unique_ptr<Node> Node::detach() {
  if (!parent_) return nullptr;
  if (running_) exit();
  return takeOut();
}

std::unique_ptr<Node> Node::clone() const {
  auto twin = copyTree();
  // Applies to the top node alone: templates nested in it stay templates in the copy.
  twin->template_ = false;
  return twin;
}

std::unique_ptr<Node> Node::copyTree() const {
  auto twin = copy();
  // `addNode` rather than `add`, which would send the children on to `inner()`. Children are
  // complete, their own `cloned` included, before this node's `cloned` runs.
  for (const auto& child : children_) twin->addNode(child->copyTree(), child->z_);
  twin->cloned();
  return twin;
}

void Node::enter() {
  if (running_) return;
  // Set before any handler runs, so that a child added by one enters through `addNode`; the loop
  // below then finds it running and passes over it.
  running_ = true;
  Weak<Node> self = this;
  entered();
  // Handlers may add, remove and rebuild; each is told once, and only while it is still here.
  for (size_t i = 0; self && running_ && i < controllers_.size(); i++) controllers_[i]->onEnter();
  std::vector<Weak<Node>> inside;
  for (auto& child : children_) inside.emplace_back(*child);
  for (auto& child : inside)
    if (self && running_ && child && child->parent_ == this) child->enter();
}

void Node::exit() {
  if (!running_) return;
  running_ = false;
  // Inside out, the reverse of `enter`: children leave first, then the controllers, then the node
  // itself. The weak copies outlast changes that handlers make to `children_`.
  std::vector<Weak<Node>> inside;
  for (auto& child : children_) inside.emplace_back(*child);
  for (auto& child : inside)
    if (child) child->exit();
  for (size_t i = 0; i < controllers_.size(); i++) controllers_[i]->onExit();
  exited();
}

void Node::announceShown() {
  Weak<Node> self = this;
  for (size_t i = 0; self && i < controllers_.size(); i++) controllers_[i]->onShown();
}

// Ends the node, its controllers and everything below, but frees nothing: code further up the call
// stack may still be running in one of them.
void Node::endTree() {
  end();
  for (auto& controller : controllers_) controller->end();
  for (auto& child : children_) child->endTree();
}

Controller& Node::attach(std::unique_ptr<Controller> controller) {
  Controller& added = *controller;
  controllers_.push_back(std::move(controller));
  // On a node that is not running yet, `enter` makes this call later.
  if (running_) added.onEnter();
  return added;
}

// ---------------------------------------------------------------- finding

Node* Node::find(std::string_view name) const {
  // Goes level by level, so a direct child wins over a deeper node that was added earlier. The
  // node itself is not compared, and a skipped template or window hides its whole subtree.
  std::vector<const Node*> level{this}, next;
  while (!level.empty()) {
    next.clear();
    for (const Node* node : level)
      for (const auto& child : node->children_) {
        if (child->template_ || child->window_) continue;
        if (child->name_ == name) return child.get();
        if (!child->children_.empty()) next.push_back(child.get());
      }
    level.swap(next);
  }
  return nullptr;
}

// Depth first, unlike `find`: a child's whole subtree is searched before the next sibling.
// Templates are entered too, so one may lie inside another.
Node* Node::findTemplate(std::string_view name) const {
  for (const auto& child : children_) {
    if (child->window_) continue;
    if (child->template_ && child->name_ == name) return child.get();
    if (Node* found = child->findTemplate(name)) return found;
  }
  return nullptr;
}

// ---------------------------------------------------------------- place

void Node::setPosition(Vec2 p) {
  position_ = p;
  pins_.reset();
}

void Node::setSize(Size size) {
  // Pins remember the height that was asked for, as `place` may make `size_` lower on a low
  // screen. This comes before the comparison, because the wish can change even where the current
  // size does not.
  if (pins_) pins_->height = size.height;
  if (size == size_) return;
  size_ = size;
  sizeChanged();
  arrange();
  tellParentOfSize();
}

void Node::tellParentOfSize() {
  // A centred or right-pinned node must move when its size changes. A parent in the middle of
  // `arrange` is not told, or its layout would start over from within.
  if (pins_) place();
  if (parent_ && !parent_->arranging_) parent_->childResized();
}

void Node::setZ(int64_t z) {
  z_ = z;
  // A fresh arrival number puts it after siblings of equal z. Sorting waits for `drawOrder`.
  arrival_ = ++arrivals_;
  if (parent_) parent_->unsorted_ = true;
}

Rect Node::box() const {
  // A negative scale mirrors but must not give a negative width: 100 wide at scale -2 covers 200,
  // and with x 300 and anchor 0.5 the left edge is 200.
  double w = size_.width * std::abs(scale_.x), h = size_.height * std::abs(scale_.y);
  return {position_.x - anchor_.x * w, position_.y - anchor_.y * h, w, h};
}

void Node::setPins(Pins pins) {
  pins_ = std::make_unique<Pins>(std::move(pins));
  place();
}

void Node::arrange() {
  // Placing a child can resize it and lead back here.
  if (arranging_) return;
  arranging_ = true;
  for (auto& child : children_) child->place();
  arranging_ = false;
}

void Node::place() {
  if (!pins_ || !parent_) return;
  const Pins& pins = *pins_;
  Size room = parent_->size_, size = size_;
  // Later rules win: a part of the parent replaces the node's own size, and two opposite edges
  // replace the part. In 1280, left 20 and right 30 leave 1230.
  if (pins.widthPart > 0) size.width = room.width * pins.widthPart;
  if (pins.heightPart > 0) size.height = room.height * pins.heightPart;
  if ((pins.edges & Pins::left) && (pins.edges & Pins::right))
    size.width = room.width - pins.at.left - pins.at.right;
  if ((pins.edges & Pins::top) && (pins.edges & Pins::bottom))
    size.height = room.height - pins.at.top - pins.at.bottom;
  // On a low screen a window becomes lower, then smaller. A page does so in its window, as wide as that.
  const Pins* outer = pins.shrinks && room.height > 0 && size.height > 0 ? parent_->pins_.get() : nullptr;
  // The parent's pins tell the two apart: a parent of full height makes this a window, any other
  // pinned parent makes it a page if it has a least height.
  const bool isWindow = outer && outer->heightPart == 1;
  const bool isPage = outer && !isWindow && pins.minHeight > 0;
  double scale = 1;
  if (isWindow || isPage) {
    const double air = isWindow ? 28 : 0;  // titles and close buttons stand out a little
    // Height 640 and least height 400: in a room of 600 a window gets 572 and keeps scale 1; in
    // 360 it stops at 400 and is scaled by 360 / 428, about 0.84.
    if (pins.minHeight > 0) size.height = std::min(pins.height, std::max(pins.minHeight, room.height - air));
    scale = std::min(1.0, room.height / (size.height + air));
    // Widened by as much as the scale takes away, so that the page still fills the room's width
    // once drawn.
    if (isPage) size.width = room.width / scale;
  }
  if (size != size_) {
    // The old value is put back afterwards, since `place` also runs outside the parent's
    // `arrange`.
    bool wasArranging = std::exchange(parent_->arranging_, true);  // this very pass goes on
    size_ = size;
    sizeChanged();
    arrange();
    parent_->arranging_ = wasArranging;
  }
  if (isWindow || isPage) setScale(scale);
  // From here on the size is the one seen in the parent, scale included.
  size = {size_.width * std::abs(scale_.x), size_.height * std::abs(scale_.y)};

  // Centred unless an edge says otherwise. Where both edges are given, left and bottom decide. y
  // grows upwards, so top 10 in a room of 720 puts a node 100 high at 610.
  double left = (room.width - size.width) / 2, bottom = (room.height - size.height) / 2;
  if (pins.edges & Pins::left)
    left = pins.at.left;
  else if (pins.edges & Pins::right)
    left = room.width - pins.at.right - size.width;
  if (pins.edges & Pins::bottom)
    bottom = pins.at.bottom;
  else if (pins.edges & Pins::top)
    bottom = room.height - pins.at.top - size.height;
  if (!pins.after.empty()) {
    // Lets the parent's `childResized` arrange again when the sibling changes size. The first
    // sibling of that name counts; if there is none yet, the position from the edges stands.
    // `arrange` goes in the order of adding, so a follower added after its sibling sees that one's
    // new box.
    parent_->followed_ = true;
    for (auto& sibling : parent_->children_)
      if (sibling->name_ == pins.after && sibling.get() != this) {
        Rect box = sibling->box();
        left = box.right();
        bottom = box.centre().y - size.height / 2;
        break;
      }
  }
  // Written directly, as `setPosition` would drop the pins. Left 20, width 100 and anchor 0.5 give
  // x 70.
  position_ = Vec2{left + anchor_.x * size.width, bottom + anchor_.y * size.height} + pins.offset;
}

Affine Node::toParent() const {
  Affine t{scale_.x, 0, 0, scale_.y, 0, 0};
  if (rotation_ != 0) {
    // Negated, so that positive degrees turn clockwise while y grows upwards.
    double angle = -rotation_ * std::numbers::pi / 180, cos = std::cos(angle), sin = std::sin(angle);
    t = {cos * scale_.x, sin * scale_.x, -sin * scale_.y, cos * scale_.y, 0, 0};
  }
  // Shifts the result so that the anchor, the fixed point of scaling and turning, lands on
  // `position_`.
  double ax = anchor_.x * size_.width, ay = anchor_.y * size_.height;
  t.tx = position_.x - t.a * ax - t.c * ay;
  t.ty = position_.y - t.b * ax - t.d * ay;
  return t;
}

Affine Node::toScreen() const {
  Affine t = toParent();
  // Each parent is multiplied from the left, so the innermost transform applies first.
  for (Node* node = parent_; node; node = node->parent_) t = node->toParent() * t;
  return t;
}

// ---------------------------------------------------------------- touch

Node::Touch& Node::touch() {
  // Made on first need, and `on` starts as true: binding a first handler makes the node touchable.
  if (!touch_) touch_ = std::make_unique<Touch>();
  return *touch_;
}
void Node::setTouchable(bool on) {
  // A node without touch data is untouchable already, so switching it off need not create any.
  if (on || touch_) touch().on = on;
}
void Node::setSwallows(bool on) { touch().swallows = on; }
void Node::setManyTouches(bool on) { touch().many = on; }
void Node::setKeepsDrag(bool on) { touch().keepsDrag = on; }
void Node::onTouchOutside(Callback<void()> f) {
  if (!touch_) touch().on = false;  // listening does not make it an obstacle
  touch_->outside = std::move(f);
  engine().touches.listenOutside(*this);
}
// Counted in the game's time, as an end point: 0.5 seconds at 12.5 lock until 13. A later call
// replaces the end, even with an earlier one.
void Node::lockClicks(double seconds) { touch().lockedUntil = engine().now() + seconds; }

// ---------------------------------------------------------------- time

void Node::run(Action action, int tag) {
  if (tag) stopAction(tag);
  // Registered just when the list was empty. Stopped actions still count here until `stepActions`
  // sweeps them out.
  bool first = actions_.empty();
  actions_.push_back(std::make_unique<ActionRun>(action, tag));
  if (first) engine().actions.add(*this);
}

void Node::stopActions() {
  // Erases nothing, because this may be called from a handler while `stepActions` walks the list.
  for (auto& action : actions_) action->stop(*this);
}

void Node::stopAction(int tag) {
  for (auto& action : actions_)
    if (action->tag() == tag) action->stop(*this);
}

bool Node::acting() const {
  // Stopped actions may still wait in the list to be swept, so its length does not tell.
  return std::any_of(actions_.begin(), actions_.end(), [](auto& action) { return !action->stopped(); });
}

bool Node::acting(int tag) const {
  return std::any_of(actions_.begin(), actions_.end(),
                     [tag](auto& action) { return action->tag() == tag && !action->stopped(); });
}

void Node::stepActions(double seconds) {
  Weak<Node> self = this;
  // A handler may begin further actions; those wait for the next step.
  for (size_t i = 0, count = actions_.size(); i < count; i++) {
    // By index, since a handler may call `run` and make the vector move its contents.
    actions_[i]->step(*this, seconds);
    if (!self) return;  // its memory still stands until the end of the frame
  }
  // Swept after the loop, so that the indexes hold during it.
  std::erase_if(actions_, [](auto& action) { return action->stopped(); });
}

// ---------------------------------------------------------------- drawing

const std::vector<Node*>& Node::drawOrder() {
  if (std::exchange(unsorted_, false))
    std::sort(drawOrder_.begin(), drawOrder_.end(), [](const Node* a, const Node* b) {
      // Arrival numbers differ among siblings, so equal z still gives a definite order.
      return a->z_ != b->z_ ? a->z_ < b->z_ : a->arrival_ < b->arrival_;
    });
  return drawOrder_;
}

void Node::visit(Canvas& canvas) {
  if (!visible_ || opacity_ <= 0 || template_) return;
  // Put off with the state reached so far, to be drawn by the nearest ancestor that lifts. Without
  // one `floating` is null and the node is drawn in its turn.
  if (floats_ && canvas.floating) return void(canvas.floating->emplace_back(this, canvas.state));
  const Canvas::State before = canvas.state;
  canvas.state.transform = before.transform * toParent();
  // Opacities multiply down the tree: 128 inside 128 gives 64.
  canvas.state.color.a = uint8_t(std::lround(before.color.a * opacity_ / 255));
  if (grey_) canvas.state.effect = Effect::grey;
  if (clips_) canvas.pushClip(Rect({}, size_));

  drawOrder();
  // Two states: `own` adds the node's colour for its own picture, `below` is what children
  // inherit. Opacity and grey reach them, the colour does not.
  Canvas::State own = canvas.state, below = canvas.state;
  own.color = {color_.r, color_.g, color_.b, uint8_t(own.color.a * color_.a / 255)};
  std::vector<std::pair<Node*, Canvas::State>> lifted;
  // Kept for an outer node that lifts, whose list must be back in use afterwards.
  const auto floating = canvas.floating;
  if (lifts_) canvas.floating = &lifted;
  size_t i = 0;
  canvas.state = below;
  // The index carries on past `draw`: negative z comes before the node's picture, the rest after
  // it.
  for (; i < drawOrder_.size() && drawOrder_[i]->z_ < 0; i++) drawOrder_[i]->visit(canvas);
  canvas.state = own;
  draw(canvas);
  canvas.state = below;
  for (; i < drawOrder_.size(); i++) drawOrder_[i]->visit(canvas);
  // With a list still set, the lifted nodes would put themselves off again instead of drawing.
  if (lifts_) canvas.floating = nullptr;
  for (auto& [node, state] : lifted) {
    canvas.state = state;
    node->visit(canvas);
  }
  canvas.floating = floating;

  if (clips_) canvas.popClip();
  canvas.state = before;
}

// ---------------------------------------------------------------- layouts

void Node::load(const Attributes& attributes) {
  name_ = attributes.text("name");
  tag = int64_t(attributes.number("tag"));
  template_ = attributes.flag("template");
  visible_ = attributes.flag("visible", true);
  enabled_ = attributes.flag("enabled", true);
  grey_ = attributes.flag("grey");
  clips_ = attributes.flag("clips");
  floats_ = attributes.flag("floats");
  lifts_ = attributes.flag("lifts");
  opacity_ = attributes.number("opacity", 255);
  rotation_ = attributes.number("rotation");
  color_ = attributes.color("color");
  // The present anchor is the default, so a widget's own choice survives a layout that names none.
  anchor_ = attributes.point("anchor", anchor_);
  attributes.text("z");  // the parent has put it to use
  if (attributes.has("scale")) setScale(attributes.number("scale"));
  if (attributes.has("touch")) setTouchable(attributes.flag("touch"));
  if (attributes.has("swallows")) setSwallows(attributes.flag("swallows"));
  if (attributes.has("size")) setSize(attributes.size("size"));
  if (attributes.has("width"))
    setSize({attributes.number("width"), size_.height});  // the picture gives the height

  Pins pins;
  pins.shrinks = attributes.flag("shrinks");
  pins.minHeight = attributes.number("minheight");
  // Read after `size` and `width`, as this is the full height from which shrinking starts.
  pins.height = size_.height;
  // A fixed place wins: edges, offset, parts and `after` are then not read, and no pins remain.
  if (attributes.has("at")) return setPosition(attributes.point("at"));
  // The flag tells a distance of 0 from a missing attribute, which leaves the node centred or free
  // on that side.
  auto edge = [&](const char* name, uint8_t flag, double& distance) {
    if (!attributes.has(name)) return;
    pins.edges |= flag;
    distance = attributes.number(name);
  };
  edge("left", Pins::left, pins.at.left);
  edge("right", Pins::right, pins.at.right);
  edge("top", Pins::top, pins.at.top);
  edge("bottom", Pins::bottom, pins.at.bottom);
  pins.offset = attributes.point("offset");
  // Parts given by name override this: `stretch` with a `heightpart` of 0.5 fills the width and
  // half the height.
  if (attributes.flag("stretch")) pins.widthPart = pins.heightPart = 1;
  pins.widthPart = attributes.number("widthpart", pins.widthPart);
  pins.heightPart = attributes.number("heightpart", pins.heightPart);
  if (auto after = attributes.text("after"); !after.empty()) {  // "name" or "name 8"
    size_t blank = after.find(' ');
    pins.after = after.substr(0, blank);
    // Added to `offset`, so both count: "name 8" with an offset of 2 leaves a gap of 10.
    if (blank != after.npos) pins.offset.x += std::atof(std::string(after.substr(blank)).c_str());
  }
  // Set even when the layout gives no edges, which centres the node and keeps it centred as the
  // parent's size changes.
  setPins(std::move(pins));
}
