/*
 * Lays empty pages in a horizontal Flow and fills them as scrolling brings them near. moved does
 * the filling, dragEnded picks the page to rest on, and page_ holds the page that fitInner returns
 * to after a change of size.
 */
#include "engine/ui/PageView.h"

#include "engine/ui/Flow.h"

PageView::PageView() : ScrollView(horizontal, std::make_unique<Flow>(true)) {}

// The callbacks are not copied, so a copy neither fills pages nor reports turns until it is given
// its own.
PageView::PageView(const PageView& other)
    : ScrollView(other), filled_(other.filled_), page_(other.page_), turnDistance_(other.turnDistance_) {}

void PageView::setPages(int count, Callback<void(Node&, int)> fill) {
  // Keeps moved from filling pages while they are being replaced; the new callback is set once
  // filled_ matches them.
  fill_ = nullptr;
  removeChildren();
  for (int i = 0; i < count; i++) {
    auto page = std::make_unique<Node>();
    page->setSize(size());
    add(std::move(page));
  }
  filled_.assign(size_t(count), false);
  fill_ = std::move(fill);
  page_ = 0;
  moveTo({}, 0);
  moved();
}

void PageView::fitInner() {
  for (auto& page : inner().children()) page->setSize(size());
  if (!inner().children().empty()) moveTo({page_ * size().width, 0}, 0);
}

void PageView::moved() {
  double width = size().width;
  for (size_t i = 0; fill_ && width > 0 && i < filled_.size() && i < inner().children().size(); i++) {
    // With a width of 400 and a scroll of 100, pages 0 and 1 are in view; page 2 starts 700 away
    // and waits.
    if (filled_[i] || std::abs(double(i) * width - at().x) >= width) continue;
    // Marked first, so that a callback that causes movement does not fill the page again.
    filled_[i] = true;
    fill_(*inner().children()[i], int(i));
  }
}

void PageView::turnTo(int page, double seconds) {
  if (page < 0 || page >= count()) return;
  page_ = page;
  moveTo({page * size().width, 0}, seconds);
}

void PageView::dragMoved(Vec2 by) {
  stopMoving();
  ScrollView::dragMoved(by);
}

void PageView::dragEnded(Vec2 velocity) {
  constexpr double quick = 300;  // points per second
  double width = size().width, dragged = at().x - page_ * width;
  double enough = turnDistance_ > 0 ? turnDistance_ : width / 2;
  // At a width of 400, a drag beyond 200 turns the page, or a shorter one faster than 300 in the
  // same direction. The velocity is the finger's, hence its opposite sign.
  int before = page_, step = dragged > enough || (dragged > 0 && velocity.x < -quick)   ? 1
                             : dragged < -enough || (dragged < 0 && velocity.x > quick) ? -1
                                                                                        : 0;
  // Without a step this glides back to the present page. At either end the clamp keeps the page,
  // and no event is raised.
  turnTo(std::clamp(page_ + step, 0, std::max(0, count() - 1)), 0.25);
  if (page_ != before) turned_(page_);
}
