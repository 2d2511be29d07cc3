/*
 * Runs a clip on a timer and paints its parts for the time reached. Each tick goes to step, which
 * moves time_ on, raises the events passed and deals with the clip's end; draw works out the whole
 * pose anew from time_. A listener may start another clip, stop this one or destroy the node in
 * the middle of a step, which plays_ and a weak reference bring to light.
 */
#include "engine/anim/AnimNode.h"

#include <fmt/format.h>

#include <limits>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/ui/Attributes.h"

AnimNode::AnimNode(std::string_view anim) { setAnim(anim); }

std::unique_ptr<Node> AnimNode::copy() const {
  // The twin goes on from the same time, but without the listeners. Its timer handle is emptied
  // before start, which does nothing while there is one and would leave the twin tied to the
  // original's timer.
  auto twin = std::unique_ptr<AnimNode>(new AnimNode(*this));
  twin->events_.clear();
  twin->loopEnd_ = twin->end_ = nullptr;
  twin->timer_ = {};
  if (playing()) twin->start();
  return twin;
}

void AnimNode::setAnim(std::string_view anim) {
  stop();
  // Both belong to the old animation: clip_ points into it and swapped_ is keyed by its part
  // numbers.
  clip_ = nullptr;
  swapped_.clear();
  anim_ = engine().anims.get(anim);
  if (size() == Size{}) setSize(anim_->size);
}

void AnimNode::setPicture(std::string_view part, std::string_view picture) {
  const int index = anim_->part(part);
  if (index >= 0)
    swapped_[index] = engine().pictures.get(picture);
  else if (!anim_->parts.empty())
    reportProblem(fmt::format("The animation {} has no part \"{}\"", anim_->name, part));
}

// ---------------------------------------------------------------- time

void AnimNode::play(std::string_view clip, std::optional<bool> loop) {
  clip_ = &anim_->clip(clip);
  loops_ = loop.value_or(clip_->loops);
  time_ = 0;
  plays_++;
  start();
}

void AnimNode::play(int clip, std::optional<bool> loop) {
  play(clip >= 0 && size_t(clip) < anim_->clips.size() ? anim_->clips[clip].name : fmt::format("{}", clip),
       loop);
}

void AnimNode::start() {
  if (!timer_)
    timer_ = engine().timers.every(
        0, -1, [this](double seconds, bool) { step(seconds); }, *this);
}

void AnimNode::stop() {
  if (playing()) plays_++;
  engine().timers.stop(std::exchange(timer_, {}));
}

void AnimNode::step(double seconds) {
  constexpr double rounding = 1e-9;                                // sums of steps are not exact
  const double before = time_ > 0 ? time_ + rounding : -rounding;  // what happens at 0 is still to come
  time_ += seconds * speed_;
  const bool over = time_ + rounding >= clip_->length;
  if (!raiseEvents(before, over ? std::numeric_limits<double>::infinity() : time_ + rounding) || !over)
    return;
  if (loops_) {
    // With a length of 0.8, a time of 0.85 goes on at 0.05, and the events up to there are raised
    // in this same step.
    time_ = std::fmod(time_ + rounding, clip_->length);
    if (raise(loopEnd_)) raiseEvents(-rounding, time_);
  } else {
    time_ = clip_->length;
    // Stops before the listeners are called, so that a clip started by one of them keeps running;
    // such a start also keeps end_ from being raised.
    stop();
    if (raise(loopEnd_)) raise(end_);
  }
}

/// Whether things go on as before.
bool AnimNode::raise(const Callback<void()>& f) {
  const Weak<AnimNode> self = this;
  const int play = plays_;
  f();
  return self && play == plays_;
}

// Takes events later than `after` and no later than `until`, so neighbouring steps do not share
// one. False means that a listener has changed what plays, and the caller must touch nothing more.
bool AnimNode::raiseEvents(double after, double until) {
  if (clip_->missing) {
    if (until < clip_->length) return true;
    for (const auto& [name, f] : std::map(events_))
      if (!raise(f)) return false;
    return true;
  }
  for (const Anim::Event& event : clip_->events) {
    if (event.at <= after || event.at > until) continue;
    const auto listener = events_.find(event.name);
    if (listener != events_.end() && !raise(listener->second)) return false;
  }
  return true;
}

// ---------------------------------------------------------------- look

static void apply(const Anim::Move& move, double time, Anim::Pose& pose, const Picture*& picture) {
  const auto& times = move.times;
  // With times 0 and 0.3, y 0 and -4 and ease out, the time 0.15 is half way, eased to 0.75, so y
  // gets -3. Before the first time and from the last one on, both ends are the same key, and its
  // value holds.
  const size_t next = size_t(std::upper_bound(times.begin(), times.end(), time) - times.begin());
  const size_t from = next > 0 ? next - 1 : 0, to = std::min(next, times.size() - 1);
  const double span = times[to] - times[from];
  const double progress = span > 0 ? eased(move.ease, (time - times[from]) / span) : 0;
  for (int i = 0; i < Anim::values; i++) {
    if (move.keys[i].empty()) continue;
    const double value = std::lerp(move.keys[i][from], move.keys[i][to], progress);
    if (i == Anim::x || i == Anim::y || i == Anim::rotation)
      pose[i] += value;
    else
      pose[i] *= value;
  }
  if (!move.pictures.empty()) picture = move.pictures[from].get();
}

void AnimNode::draw(Canvas& canvas) {
  if (!clip_) return;
  placed_.clear();
  for (const Anim::Part& part : anim_->parts) placed_.push_back({part.rest, part.picture.get()});
  for (const Anim::Move& move : clip_->moves)
    apply(move, time_, placed_[move.part].pose, placed_[move.part].picture);
  // Comes after the moves, so that a picture set from outside wins over theirs.
  for (const auto& [part, picture] : swapped_) placed_[part].picture = picture.get();

  const Canvas::State all = canvas.state;
  const Affine middle = all.transform * Affine::translation({size().width / 2, size().height / 2});
  for (size_t i = 0; i < placed_.size(); i++) {
    const Anim::Part& part = anim_->parts[i];
    auto& [pose, picture, transform] = placed_[i];
    // The part around comes earlier in the list, so its transform and opacity are final by now.
    const Placed* around = part.inside >= 0 ? &placed_[part.inside] : nullptr;
    const double angle = -pose[Anim::rotation] * std::numbers::pi / 180, cos = std::cos(angle),
                 sin = std::sin(angle);
    const double width = pose[Anim::scaleX], height = pose[Anim::scaleY];
    transform = (around ? around->transform : middle) *
                Affine{cos * width, sin * width, -sin * height, cos * height, pose[Anim::x], pose[Anim::y]};
    // Must precede the check below, so that parts inside get the product even if this one is not
    // painted.
    if (around) pose[Anim::opacity] *= around->pose[Anim::opacity];
    if (!picture || pose[Anim::opacity] <= 0) continue;
    canvas.state.transform = transform;
    canvas.state.color = (part.color * all.color).withAlpha(pose[Anim::opacity]);
    canvas.state.effect = part.glows ? Effect::add : all.effect;
    const Size size = picture->size;
    canvas.picture(*picture,
                   {-part.anchor.x * size.width, -part.anchor.y * size.height, size.width, size.height});
  }
}

void AnimNode::load(const Attributes& attributes) {
  setAnim(attributes.text("file"));
  Node::load(attributes);
  setSpeed(attributes.number("speed", 1));
  play(attributes.text("clip"),
       attributes.has("loop") ? std::optional(attributes.flag("loop")) : std::nullopt);
}
