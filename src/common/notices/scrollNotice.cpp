/*
 * Rolls announcements one at a time along a single strip in the engine's overlay. The first notice
 * makes the strip and later ones join its queue. The end of each roll calls for the next, until
 * the queue is empty and the strip closes itself.
 */
#include "common/notices/scrollNotice.h"

#include "common/text/richTextLabel.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"

void pushNotice(RollingNotice notice) {
  if (notice.txt.empty()) return;
  constexpr int64_t belowTips = 4;
  Node& overlay = engine().overlay();
  for (scrollNotice* strip : viewsIn<scrollNotice>(overlay)) return strip->push(std::move(notice));
  auto strip = makeView<scrollNotice>();
  strip->push(std::move(notice));
  overlay.add(strip.release(), belowTips);
}

void scrollNotice::init() {
  // Windows have their tabs and first rows where it rolls above the map, and nothing at their lower edge.
  const auto place = [this, above = *widget("strip").pins()](double, bool) {
    widget("strip").setPins(winMgr::isAnyOpen(me::Z_POPUP) ? Pins{.edges = Pins::bottom, .at = {.bottom = -3}}
                                                           : above);
  };
  place(0, false);
  every(0.1, place);
}

void scrollNotice::push(RollingNotice notice) {
  // Equals keep their order of arrival: into 5, 3, 3 a new 4 goes second and a new 3 goes last.
  const auto place =
      std::ranges::find_if(waiting_, [&](const auto& other) { return other.plv < notice.plv; });
  waiting_.insert(place, std::move(notice));
  if (!rolling_) next();
}

void scrollNotice::next() {
  constexpr double pointsPerSecond = 130, gap = 8, longest = 90 * pointsPerSecond;
  road_.removeChildren();
  rolling_ = !waiting_.empty();
  if (!rolling_) return close();
  RollingNotice& notice = waiting_.front();
  Node& load = road_.make<Node>();
  double width = 0;
  if (!notice.icon.empty()) {
    auto& icon = load.make<Image>(notice.icon);
    icon.setAnchor({0, 0.5});
    icon.setPosition({});
    width = icon.size().width + gap;
  }
  auto& text = load.make<richTextLabel>(notice.txt);
  text.setAnchor({0, 0.5});
  text.setPosition({width, 0});
  width = std::min(width + text.size().width, longest);  // nobody holds the strip for longer
  const double way = road_.size().width;
  load.setPosition({way, road_.size().height / 2});
  // The speed doesn't depend on the length: a road of 780 and a width of 520 take 1300 / 130 = 10
  // seconds.
  load.run(Action::sequence({Action::moveBy((way + width) / pointsPerSecond, {-way - width, 0}),
                             Action::call([this] { next(); })}));
  // Counted as the roll starts, so a num of 0 still shows once. What has rounds left stays in
  // front, unless something with a higher plv is pushed ahead of it meanwhile.
  if (--notice.num < 1) waiting_.pop_front();
}
