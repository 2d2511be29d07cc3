/*
 * Describes changes to a node over time and carries them out. An Action holds a function that
 * makes a fresh Run, and the progress sits in that Run, so one description can serve many nodes. A
 * Run takes what it needs from the seconds left and leaves the rest, which lets a sequence go on
 * to its next step in the same frame. Actions steps the nodes, and ActionRun steps one run and
 * puts back what has to be restored.
 */
#include "engine/core/Action.h"

#include "engine/core/Node.h"

// Every curve goes from 0 to 1. backIn first dips below 0, to -0.0875 at one half; backOut is its
// mirror image and stands at 1.0875 there.
double eased(Ease ease, double t) {
  constexpr double overshoot = 1.7;
  switch (ease) {
    case Ease::linear:
      break;
    case Ease::in:
      return t * t;
    case Ease::out:
      return t * (2 - t);
    case Ease::inOut:
      return t < 0.5 ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
    case Ease::backIn:
      return t * t * ((overshoot + 1) * t - overshoot);
    case Ease::backOut:
      return 1 - eased(Ease::backIn, 1 - t);
  }
  return t;
}

// ---------------------------------------------------------------- steady changes

Action Action::tween(double seconds, std::function<Tween(Node&)> begin, Ease ease) {
  return Action([=]() -> Run {
    return [=, tween = Tween(), gone = 0.0](Node& node, double& left) mutable {
      // Looks at the node at the first step, not when the action is put together, so in a sequence
      // it sees what earlier steps have done.
      if (!tween) tween = begin(node);
      // Of 0.5 seconds with 0.4 gone, a frame of 0.3 gives 0.1 and leaves 0.2.
      double used = std::min(left, seconds - gone);
      gone += used;
      left -= used;
      // A length of 0 is done at once, with progress 1 and no division by it.
      bool done = gone + 1e-9 >= seconds;  // sums of steps are not exact
      tween(node, eased(ease, done ? 1 : gone / seconds));
      return done;
    };
  });
}

/// From what the node has as the action starts to something else.
template <class T>
static Action change(double seconds, T (Node::*get)() const, void (Node::*set)(T), T to, Ease ease) {
  return Action::tween(
      seconds,
      [=](Node& node) -> Action::Tween {
        return [=, from = (node.*get)()](Node& n, double t) { (n.*set)(from + (to - from) * t); };
      },
      ease);
}

Action Action::moveTo(double seconds, Vec2 to, Ease ease) {
  return change(seconds, &Node::position, &Node::setPosition, to, ease);
}

Action Action::fadeTo(double seconds, double opacity, Ease ease) {
  return change(seconds, &Node::opacity, &Node::setOpacity, opacity, ease);
}

Action Action::moveBy(double seconds, Vec2 by, Ease ease) {
  // Adds what is due since the last step, so that two of them at once add up.
  return tween(
      seconds,
      [by](Node&) -> Tween {
        // From progress 0.3 to 0.5 it adds 0.2 of the way.
        return [by, done = 0.0](Node& n, double t) mutable {
          n.setPosition(n.position() + by * (t - std::exchange(done, t)));
        };
      },
      ease);
}

Action Action::scaleTo(double seconds, double x, double y, Ease ease) {
  return tween(
      seconds,
      [x, y](Node& node) -> Tween {
        return [fromX = node.scaleX(), fromY = node.scaleY(), x, y](Node& n, double t) {
          n.setScale(fromX + (x - fromX) * t, fromY + (y - fromY) * t);
        };
      },
      ease);
}

Action Action::rotateBy(double seconds, double degrees, Ease ease) {
  return tween(
      seconds,
      [degrees](Node& node) -> Tween {
        // Counts from the angle at the start, so of two at once on a node the last to be stepped
        // sets the angle.
        return [from = node.rotation(), degrees](Node& n, double t) { n.setRotation(from + degrees * t); };
      },
      ease);
}

Action Action::tintTo(double seconds, Color to) {
  return tween(seconds, [to](Node& node) -> Tween {
    return [from = node.color(), to](Node& n, double t) {
      auto mix = [t](uint8_t a, uint8_t b) { return uint8_t(std::lround(a + (b - a) * t)); };
      n.setColor({mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)});
    };
  });
}

Action Action::bezierTo(double seconds, Vec2 control1, Vec2 control2, Vec2 to) {
  return tween(seconds, [=](Node& node) -> Tween {
    return [=, from = node.position()](Node& n, double t) {
      double u = 1 - t;
      n.setPosition(from * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) +
                    to * (t * t * t));
    };
  });
}

// ---------------------------------------------------------------- moments

Action Action::delay(double seconds) {
  return tween(seconds, [](Node&) -> Tween { return [](Node&, double) {}; });
}

// Takes nothing from the time left, so what follows in a sequence can happen in the same frame.
static Action moment(std::function<void(Node&)> f) {
  return Action([f]() -> Action::Run { return [f](Node& node, double&) { return f(node), true; }; });
}

Action Action::call(Callback<void()> f) {
  return moment([f](Node&) { f(); });
}
Action Action::show() {
  return moment([](Node& node) { node.setVisible(true); });
}
Action Action::hide() {
  return moment([](Node& node) { node.setVisible(false); });
}
Action Action::removeSelf() {
  return moment([](Node& node) { node.remove(); });
}

// ---------------------------------------------------------------- together

Action Action::sequence(std::vector<Action> steps) {
  return Action([steps = std::move(steps)]() -> Run {
    return [steps, at = size_t(0), run = Run()](Node& node, double& left) mutable {
      // A step may destroy the node. This reference is a local, so it can still be asked
      // afterwards, and nothing else is touched then.
      Weak<Node> alive = node;
      for (; at < steps.size(); at++, run = nullptr) {
        if (!run) run = (*steps[at].begin_)();
        if (!run(node, left)) return false;
        if (!alive) return true;
      }
      return true;
    };
  });
}

Action Action::parallel(std::vector<Action> actions) {
  return Action([actions = std::move(actions)]() -> Run {
    std::vector<Run> runs;
    for (const Action& action : actions) runs.push_back((*action.begin_)());
    return [runs = std::move(runs)](Node& node, double& left) mutable {
      Weak<Node> alive = node;
      // All get the same time, and the one that leaves least decides what is left over: of 0.2
      // seconds, actions that need 0.05 and 0.15 leave 0.05.
      double spare = left;
      bool done = true;
      for (Run& run : runs) {
        if (!run) continue;
        double mine = left;
        if (run(node, mine))
          run = nullptr;
        else
          done = false;
        spare = std::min(spare, mine);
        if (!alive) return true;
      }
      left = spare;
      return done;
    };
  });
}

Action Action::repeat(int times, Action action) {
  return Action([times, action = std::move(action)]() -> Run {
    return [times, action, done = 0, run = Run()](Node& node, double& left) mutable {
      constexpr int mostToMakeUp = 100;  // rounds of an endless one, after a long sleep
      Weak<Node> alive = node;
      for (int rounds = 0; times < 0 || done < times; rounds++) {
        // The time still left is dropped here; a fixed number of rounds is made up in full.
        if (times < 0 && rounds == mostToMakeUp) return left = 0, false;
        if (!run) run = (*action.begin_)();
        double before = left;
        if (!run(node, left)) return false;
        if (!alive) return true;
        run = nullptr;
        done++;
        // A round that takes no time goes on in the next frame, so that an endless one cannot hang the game.
        if (left == before && (times < 0 || done < times)) return left = 0, false;
      }
      return true;
    };
  });
}

Action Action::pulse(double scale, double seconds) {
  Action action = forever(tween(seconds, [scale](Node& node) -> Tween {
    return [x = node.scaleX(), y = node.scaleY(), scale](Node& n, double t) {
      // With a scale of 1.1 the factor is 1.05 at 0.25, 1.1 at 0.5 and 1 again at the end, so the
      // next round starts from the same size.
      double k = 1 + (scale - 1) * eased(Ease::inOut, t < 0.5 ? 2 * t : 2 - 2 * t);
      n.setScale(x * k, y * k);
    };
  }));
  // ActionRun asks only the action it is given, so the flag goes on the outer one, not on the
  // tween inside.
  action.restores_ = true;
  return action;
}

Action Action::blink(double seconds, int times) {
  Action action = tween(seconds, [times](Node& node) -> Tween {
    return [times, full = node.opacity()](Node& n, double t) {
      // Each blink is hidden first, then shown. At the end the remainder is 0, which would mean
      // hidden, hence the check of t.
      n.setOpacity(std::fmod(t * times, 1.0) >= 0.5 || t >= 1 ? full : 0);
    };
  });
  action.restores_ = true;
  return action;
}

Action Action::shake() {
  std::vector<Action> steps;
  // The angle goes 18, 0, -18, 0, then 10, 0, -10, 0 from where it was, in 0.48 seconds, so the
  // wobble ends where it began.
  for (double angle : {18, 10})
    for (double turn : {angle, -angle, -angle, angle}) steps.push_back(rotateBy(0.06, turn));
  steps.push_back(delay(3));
  Action action = forever(sequence(std::move(steps)));
  action.restores_ = true;
  return action;
}

// ---------------------------------------------------------------- at work

void ActionRun::step(Node& node, double seconds) {
  if (stopped_) return;
  // Taken at the first step, before the run changes anything.
  if (!std::exchange(started_, true))
    before_ = {{node.scaleX(), node.scaleY()}, node.rotation(), node.opacity()};
  Weak<Node> alive = node;
  if (run_(node, seconds) && alive) stop(node);
}

void ActionRun::stop(Node& node) {
  // Puts things back once at most, and not without a first step, since before_ is not filled until
  // then.
  if (std::exchange(stopped_, true) || !restores_ || !started_) return;
  node.setScale(before_.scale.x, before_.scale.y);
  node.setRotation(before_.rotation);
  node.setOpacity(before_.opacity);
}

void Actions::add(Node& node) {
  if (std::none_of(nodes_.begin(), nodes_.end(), [&](auto& known) { return known.get() == &node; }))
    nodes_.emplace_back(node);
}

void Actions::step(double seconds) {
  // The count is taken beforehand, so nodes added by an action wait for the next call, and an
  // index stays good when the list grows. Nodes that are not running keep their place as long as
  // they are acting.
  for (size_t i = 0, count = nodes_.size(); i < count; i++)
    if (Node* node = nodes_[i].get(); node && node->running()) node->stepActions(seconds);
  std::erase_if(nodes_, [](auto& node) { return !node || !node->acting(); });
}
