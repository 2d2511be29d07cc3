/*
 * Finds widgets by path and plays touches and typing on them through the engine's own touch
 * handling. A path is looked up window by window from the front, and the gestures then all go
 * through touch(), which presses, moves, releases and reports why a press did not arrive. Time
 * passes only through wait() and skip(), so the game moves on frame by frame while a gesture runs.
 * Paths are looked up anew on each call, since a gesture may close or rebuild what it touched.
 */
#include "common/Hand.h"

#include <fmt/format.h>

#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"

namespace {

constexpr std::string_view unreached = "takes no touch, or something covers it";

// Lists a window before those inside it and follows the drawing order, so what is drawn later
// comes later. Nothing below a hidden node is listed.
void findWindows(Node& node, std::vector<Node*>& windows) {
  for (Node* child : node.drawOrder()) {
    if (!child->visible()) continue;
    if (child->isWindow()) windows.push_back(child);
    findWindows(*child, windows);
  }
}

// Searches depth first and takes the first match. A template is never the result itself, though
// its children are still searched.
Node* findTagged(Node& from, std::string_view name, int64_t tag) {
  for (auto& child : from.children()) {
    if (child->name() == name && child->tag == tag && !child->isTemplate()) return child.get();
    if (Node* found = findTagged(*child, name, tag)) return found;
  }
  return nullptr;
}

// Takes one name off the path and goes on from the node found. For "rank_item[3]/btn_ok" it looks
// for the name "rank_item" with tag 3, then for "btn_ok" below it; atoi stops at the closing
// bracket.
Node* follow(Node& from, std::string_view path) {
  size_t slash = path.find('/');
  std::string_view name = path.substr(0, slash);
  size_t bracket = name.find('[');
  Node* next = bracket == name.npos
                   ? from.find(name)
                   : findTagged(from, name.substr(0, bracket), std::atoi(name.data() + bracket + 1));
  return !next || slash == path.npos ? next : follow(*next, path.substr(slash + 1));
}

// One hidden ancestor is enough to hide the node, and a node that is not running does not count
// either.
bool shown(const Node& node) {
  for (const Node* at = &node; at; at = at->parent())
    if (!at->visible()) return false;
  return node.running();
}

// Joins the texts with single spaces, a parent's before its children's, and leaves out hidden
// branches and templates.
void collectText(const Node& node, std::string& text) {
  if (!node.visible() || node.isTemplate()) return;
  std::string own = node.shownText();
  if (!own.empty()) text += (text.empty() ? "" : " ") + own;
  for (auto& child : node.children()) collectText(*child, text);
}

}  // namespace

Node* Hand::find(std::string_view path) {
  // The screen itself comes first in the list and is therefore searched last, after all windows.
  std::vector<Node*> windows{&engine().screen()};
  findWindows(engine().screen(), windows);
  Node* hidden = nullptr;
  for (auto it = windows.rbegin(); it != windows.rend(); ++it) {
    size_t slash = path.find('/');
    // The path may begin with the window's own name; then only the rest is looked up inside it.
    bool itself = (*it)->name() == path.substr(0, slash);
    Node* found = !itself              ? follow(**it, path)
                  : slash == path.npos ? *it
                                       : follow(**it, path.substr(slash + 1));
    if (found && shown(*found)) return found;
    // The frontmost hidden match is kept in case no visible one turns up, so that callers can say
    // "is hidden" and not "there is no".
    if (!hidden) hidden = found;
  }
  return hidden;
}

bool Hand::shows(std::string_view path) {
  Node* node = find(path);
  return node && shown(*node);
}

std::string Hand::text(std::string_view path) {
  std::string text;
  if (Node* node = find(path)) collectText(*node, text);
  return text;
}

std::string Hand::touch(Node* node, std::string_view path, Vec2 from, Vec2 to) {
  if (!node) return fmt::format("there is no {}", path);
  if (!shown(*node)) return fmt::format("{} is hidden", path);
  constexpr int finger = 0;
  // The press may destroy the node, hence the weak pointer. A node that is gone counts as reached.
  const auto press = [&, touched = Weak<Node>(node)] {
    engine().touches.began(finger, from);
    return !touched || engine().touches.holds(*touched);  // it may have closed itself
  };
  constexpr double aGlance = 0.3;  // at what the last tap has opened
  // If the first press does not reach the node, a second one follows after 0.3 seconds, in which
  // an opening window may have settled.
  const bool reached = press() || (wait(aGlance), press());
  constexpr int steps = 8;
  // A drag by 80 goes in eight moves of 10, with a frame after each. A tap has equal ends and
  // skips this.
  for (int i = 1; i <= steps && to != from; i++) {
    engine().touches.moved(finger, from + (to - from) * (double(i) / steps));
    wait(1.0 / Clock::stepsPerSecond);
  }
  if (to != from) wait(0.1);  // comes to rest, so that nothing glides on
  // Released even when the press missed, so that the finger does not stay down for the next
  // gesture.
  engine().touches.ended(finger, to);
  wait(1.0 / Clock::stepsPerSecond);
  return reached ? "" : fmt::format("{} {}", path, unreached);
}

// A missing node gives the origin. tap() and drag() may still pass that on, because touch() checks
// the node before it uses any point.
Vec2 Hand::centre(std::string_view path) {
  Node* node = find(path);
  return node ? node->toScreen({node->size().width / 2, node->size().height / 2}) : Vec2{};
}

// Asks the same questions as a touch, and whether the centre lies on the screen, but presses
// nothing.
std::string Hand::whyNot(std::string_view path) {
  Node* node = find(path);
  if (!node) return fmt::format("there is no {}", path);
  if (!shown(*node)) return fmt::format("{} is hidden", path);
  if (!Rect({}, engine().screen().size()).contains(centre(path)))
    return fmt::format("{} is off the screen", path);
  return engine().touches.reaches(*node, centre(path)) ? "" : fmt::format("{} {}", path, unreached);
}

void Hand::reveal(std::string_view path) {
  Node* node = find(path);
  // Goes outwards through all parents, so nested lists are each scrolled, and stops at the city's
  // ground.
  for (Node* around = node ? node->parent() : nullptr; around; around = around->parent()) {
    if (auto* list = dynamic_cast<ScrollView*>(around)) list->scrollToNode(*node);
    if (around->name() != "cityGround") continue;
    const Size screen = engine().screen().size();
    // The centre is taken only now, after any scrolling. With a screen of 1000 by 600 and the
    // widget at 900, 500, the ground is dragged by -400, -200 to bring it to the middle.
    drag("cityGround", Vec2{screen.width / 2, screen.height / 2} - centre(path));
    return;
  }
}

std::string Hand::tap(std::string_view path) { return touch(find(path), path, centre(path), centre(path)); }

std::string Hand::drag(std::string_view path, Vec2 by) {
  return touch(find(path), path, centre(path), centre(path) + by);
}

std::string Hand::slide(std::string_view path, double percent) {
  // A missing node also ends up as null here and is reported as no slider.
  auto* slider = dynamic_cast<Slider*>(find(path));
  if (!slider) return fmt::format("{} is no slider", path);
  return touch(slider, path, slider->toScreen(slider->thumbAt(slider->percent())),
               slider->toScreen(slider->thumbAt(percent)));
}

std::string Hand::type(std::string_view path, std::string_view text) {
  Node* node = find(path);
  auto* field = dynamic_cast<TextField*>(node);
  // The path may also name the field's parent; then the first text field among its direct children
  // is used.
  for (size_t i = 0; node && !field && i < node->children().size(); i++)
    field = dynamic_cast<TextField*>(node->children()[i].get());
  if (!field) return fmt::format("{} is no text field", path);
  Vec2 centre = field->toScreen({field->size().width / 2, field->size().height / 2});
  // The tap has to give the field focus before anything is typed, as a player's would.
  if (auto problem = touch(field, path, centre, centre); !problem.empty()) return problem;
  if (!field->focused()) return fmt::format("{} takes no typing", path);
  field->selectAll();
  field->type(text);
  field->press(Key::enter);
  return "";
}

void Hand::wait(double seconds) {
  // Rounds to whole frames: at 60 steps a second, 0.3 seconds would be 18 frames, and less than
  // half a step passes no time.
  for (int frames = int(std::lround(seconds * Clock::stepsPerSecond)); frames > 0; frames--)
    skip(1.0 / Clock::stepsPerSecond);
}

void Hand::skip(double seconds) {
  // All the time passes in one go with a single update after it, unlike in wait().
  engine().clock.wind(seconds);
  engine().update();
}
