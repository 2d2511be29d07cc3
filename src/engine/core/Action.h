#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/lifetime.h"

class Node;

enum class Ease { linear, in, out, inOut, backIn, backOut };  // back: a little past the end
double eased(Ease ease, double progress);

/// What a node does over time: node.run(Action::sequence({Action::delay(1), Action::fadeTo(0.8, 0)})).
/// A description: it can be kept, copied and run on many nodes.
class Action {
 public:
  /// Uses up to `seconds` and leaves the rest in it; true once done.
  using Run = std::function<bool(Node&, double& seconds)>;
  /// Sets the node for a progress from 0 to 1.
  using Tween = std::function<void(Node&, double progress)>;

  explicit Action(std::function<Run()> begin)
      : begin_(std::make_shared<std::function<Run()>>(std::move(begin))) {}

  static Action moveTo(double seconds, Vec2 to, Ease ease = Ease::linear);
  static Action moveBy(double seconds, Vec2 by, Ease ease = Ease::linear);
  static Action scaleTo(double seconds, double x, double y, Ease ease = Ease::linear);
  static Action scaleTo(double seconds, double to, Ease ease = Ease::linear) {
    return scaleTo(seconds, to, to, ease);
  }
  static Action rotateBy(double seconds, double degrees, Ease ease = Ease::linear);
  static Action fadeTo(double seconds, double opacity, Ease ease = Ease::linear);
  static Action tintTo(double seconds, Color to);
  /// Along a curve from where the node is, with two control points, to the last point.
  static Action bezierTo(double seconds, Vec2 control1, Vec2 control2, Vec2 to);
  /// Anything else that changes steadily; `begin` looks at the node when the action starts.
  static Action tween(double seconds, std::function<Tween(Node&)> begin, Ease ease = Ease::linear);

  static Action delay(double seconds);
  static Action call(Callback<void()> f);
  static Action show();
  static Action hide();
  static Action removeSelf();

  static Action sequence(std::vector<Action> steps);
  static Action parallel(std::vector<Action> actions);
  static Action repeat(int times, Action action);
  static Action forever(Action action) { return repeat(-1, std::move(action)); }

  // These leave the node as they found it, however they end; whoever hides it meanwhile has hidden it.
  static Action pulse(double scale = 1.1, double seconds = 0.5);  // for ever
  static Action blink(double seconds, int times);
  static Action shake();  // a wobble that draws the eye, a pause, for ever

 private:
  friend class ActionRun;

  std::shared_ptr<std::function<Run()>> begin_;
  bool restores_ = false;
};

/// An action at work on a node.
class ActionRun {
 public:
  ActionRun(const Action& action, int tag)
      : run_((*action.begin_)()), tag_(tag), restores_(action.restores_) {}

  int tag() const { return tag_; }
  bool stopped() const { return stopped_; }
  void stop(Node& node);
  void step(Node& node, double seconds);

 private:
  Action::Run run_;
  int tag_;
  bool restores_, started_ = false, stopped_ = false;
  struct {
    Vec2 scale;
    double rotation = 0, opacity = 0;
  } before_;
};

/// The nodes that act at the moment.
class Actions {
 public:
  void add(Node& node);
  void step(double seconds);

 private:
  std::vector<Weak<Node>> nodes_;
};
