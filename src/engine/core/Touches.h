#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/core/Node.h"

/// Brings fingers to the nodes under them. The nodes are fixed when a finger comes down, and each gets its
/// end or its cancel. A drag goes to the innermost container that scrolls along its direction, and cancels
/// the tap. Nobody hears the second tap of two quick ones if the first has opened or closed a window there,
/// or if something else has come there since.
class Touches {
 public:
  static constexpr double dragThreshold = 12;  // points

  explicit Touches(Node& screen) : screen_(screen) {}

  void began(int id, Vec2 at);
  void moved(int id, Vec2 at);
  void ended(int id, Vec2 at);
  /// The system took the touches away, or the scene has changed.
  void cancelAll();
  /// By lines; up and to the right count as positive.
  void wheel(Vec2 at, Vec2 by);
  void step(double seconds);

  /// Whether a finger came down on the node or on something inside it, and is still there.
  bool holds(const Node& node) const;
  /// Whether a finger that came down there would be heard by the node or by something inside it.
  bool reaches(const Node& node, Vec2 at) const;
  /// What a finger would come down on there first; null if nothing takes touches.
  Node* front(Vec2 at) const;
  void listenOutside(Node& node);
  /// Hears of every tap that a handler takes, before the handler.
  Callback<void(Node&)> onAnyClick;
  /// Hears of every finger that comes down or moves, before everyone else.
  Callback<void(Vec2)> onAnyTouch;

 private:
  struct Target {
    Weak<Node> node;
    bool deaf;  // disabled, locked or busy with another finger: covers what lies below and hears nothing
    bool pressed = false;
  };
  struct Finger {
    int id;
    Vec2 start, at;
    Weak<Node> window;            // in which it came down
    std::vector<Target> under{};  // front to back
    size_t told = 0;              // how many of them know of the touch
    Weak<Node> scrolling{};
    bool decided = false;  // whether it drags a container can't change any more
    Vec2 speed{}, sinceStep{};
    double end = 0;         // when it was lifted
    uint64_t arrivals = 0;  // of nodes until then
  };

  void collect(Node& node, Vec2 at, bool deaf, std::vector<Target>& under) const;
  Node& windowAround(Node* node) const;
  bool isHasty(const Finger& finger, const Node* touched) const;
  void tell(Finger& finger, Target& target, TouchPhase phase);
  void tellNext(Finger& finger);
  void decideDrag(Finger& finger);
  void finish(int id, bool cancelled);

  Node& screen_;
  std::map<int, std::shared_ptr<Finger>> fingers_;
  std::shared_ptr<Finger> last_;  // to be lifted
  std::vector<Weak<Node>> outside_;
};
