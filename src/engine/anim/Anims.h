// Animations from files below res/anim, one for each figure or effect:
//
//   <anim size="80 120">
//     <part name="body" picture="guard.png" at="0 10">
//       <part name="arm" picture="arm.png" at="12 24" anchor="0.5 1" rotation="10"/>
//     </part>
//     <clip name="strike" length="0.8">
//       <move part="arm" rotation="0 -80 30 0"/>
//       <move part="body" times="0 0.3" y="0 -4" ease="out"/>
//       <move part="body" picture="guard.png angry.png"/>
//       <event name="hit" at="0.4"/>
//     </clip>
//   </anim>
//
// Parts say how they look at rest: at (from the middle of the size, or from the part around them, with which
// they move), anchor, scale, rotation, opacity, color, glows. Later ones cover earlier ones.
// A clip with loop="yes" begins again unless the code says otherwise. Its moves give values for certain times
// in seconds; without times they are spread evenly. x, y and rotation (degrees, clockwise) are added to the
// part's own; scale, scalex, scaley and opacity (0 to 255) are multiplied with them; pictures change at once.
// Easings: linear, in, out, inOut, backIn, backOut. <repeat count="5"> works as in layouts.
//
// What moves alike shares a file: <anim like="figure" look="worker"/> is shared/figure.xml with "worker" for
// each {look}. An animation without a file of its own may belong to a family: "bing_1201" is shared/bing_.xml
// with "1201".
#pragma once

#include <array>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Action.h"
#include "engine/draw/Pictures.h"

/// What an animation file says.
struct Anim {
  enum Value { x, y, rotation, scaleX, scaleY, opacity, values };
  using Pose = std::array<double, values>;

  struct Part {
    std::string name;
    int inside = -1;  // the part around it, which comes earlier
    PicturePtr picture;
    Vec2 anchor;
    Color color;
    bool glows = false;
    Pose rest;
  };
  struct Move {
    int part = 0;
    std::vector<double> times;
    std::array<std::vector<double>, values> keys;  // as many as times, or none
    std::vector<PicturePtr> pictures;
    Ease ease = Ease::linear;
  };
  struct Event {
    std::string name;
    double at = 0;
  };
  struct Clip {
    std::string name;
    double length = 1;  // also that of a clip which nobody has made, since game steps wait for its end
    bool loops = false;
    std::vector<Move> moves;
    std::vector<Event> events;  // in their order
    bool missing = false;
  };

  std::string name;
  Size size;
  std::vector<Part> parts;
  std::deque<Clip> clips;

  /// The clip of that name, the first one without a name. A missing one is reported once and shows the parts
  /// at rest.
  const Clip& clip(std::string_view name);
  /// The place of the part of that name, -1 if there is none.
  int part(std::string_view name) const;
};

/// Every animation that was asked for; a file is read once and kept.
class Anims {
 public:
  /// A missing or broken one is reported once and shows nothing.
  std::shared_ptr<Anim> get(std::string_view name);
  /// Files have come or gone: from now on animations are read anew.
  void refresh() { read_.clear(); }

 private:
  std::map<std::string, std::shared_ptr<Anim>, std::less<>> read_;
};
