/*
 * Replaces what a scroll view holds with one long label. The two public functions differ in the
 * label they build and its wrap width, and fill() does the layout for both.
 */
#include "common/blocks/fillScroll.h"

#include "common/Shown.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

static void fill(ScrollView& view, std::unique_ptr<Node> label) {
  view.inner().removeChildren();
  // The inner area is never lower than the view, so a short text hangs from the top: a text of 100
  // in a view of 400 gets its upper edge at 400.
  const double height = std::max(view.size().height, label->size().height);
  view.setInnerSize({0, height});
  label->setAnchor({0, 1});
  label->setPosition({0, height});
  view.add(std::move(label));
  // During a refill the player keeps the place he has scrolled to.
  if (!Shown::isRefilling()) view.scrollToPercent(0);
}

void fillScrollRichText(ScrollView& view, const std::string& markup) {
  fill(view, std::make_unique<richTextLabel>(markup, view.size().width - 20));
}

void fillScrollText(ScrollView& view, const std::string& text, double fontSize, Color color) {
  auto label = std::make_unique<Text>(text, TextStyle{.size = fontSize, .wrapWidth = view.size().width - 10});
  label->setColor(color);
  fill(view, std::move(label));
}
