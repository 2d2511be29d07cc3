#pragma once

#include <optional>

#include "engine/anim/Anims.h"
#include "engine/core/Node.h"
#include "engine/core/Timers.h"

/// Plays the clips of an animation file; Anims.h shows how one is written. Whatever is listened for happens
/// on time, also when a clip or the whole file is missing, because game steps wait for it.
class AnimNode : public Node {
 public:
  /// "levelup" for res/anim/levelup.xml.
  explicit AnimNode(std::string_view anim = "");
  void setAnim(std::string_view anim);

  /// From the beginning. Without a name it is the file's first clip; whether it loops is up to the clip
  /// unless told.
  void play(std::string_view clip = "", std::optional<bool> loop = {});
  void play(int clip, std::optional<bool> loop = {});
  /// Stays as it is.
  void stop();
  bool playing() const { return bool(timer_); }
  std::string_view clip() const { return clip_ ? std::string_view(clip_->name) : ""; }
  void setSpeed(double factor) { speed_ = std::max(0.0, factor); }
  /// Another picture for a part, whatever plays.
  void setPicture(std::string_view part, std::string_view picture);

  /// At the named moment of a clip; a missing clip has them all at its end.
  void onEvent(std::string name, Callback<void()> f) { events_[std::move(name)] = std::move(f); }
  /// Each time a clip has run through, the last time too.
  void onLoopEnd(Callback<void()> f) { loopEnd_ = std::move(f); }
  /// A clip that does not loop is over.
  void onEnd(Callback<void()> f) { end_ = std::move(f); }

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override;
  AnimNode(const AnimNode&) = default;
  void draw(Canvas& canvas) override;

 private:
  void start();
  void step(double seconds);
  bool raise(const Callback<void()>& f);
  bool raiseEvents(double after, double until);

  std::shared_ptr<Anim> anim_;
  const Anim::Clip* clip_ = nullptr;
  double time_ = 0, speed_ = 1;
  bool loops_ = false;
  Timer timer_;
  int plays_ = 0;  // tells whether a listener has changed what plays
  std::map<int, PicturePtr> swapped_;
  std::map<std::string, Callback<void()>, std::less<>> events_;
  Callback<void()> loopEnd_, end_;

  struct Placed {
    Anim::Pose pose;
    const Picture* picture;
    Affine transform{};
  };
  std::vector<Placed> placed_;  // kept for its memory
};
