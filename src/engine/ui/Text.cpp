/*
 * Lays out a string and finds the factor by which it must shrink to fit a width or an area. Each
 * setter stores its value and calls `refresh`, which makes the layout, then the factor, then the
 * node's size; `draw` only uses what that left behind. A size set from outside comes in through
 * `sizeChanged` and counts as an area from then on.
 */
#include "engine/ui/Text.h"

#include <fmt/format.h>

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

Text::Text(std::string text, TextStyle style) : text_(std::move(text)), style_(std::move(style)) {
  refresh();
}

void Text::setText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  refresh();
}

void Text::setText(double number) { setText(fmt::format("{}", number)); }

void Text::setStyle(TextStyle style) {
  if (style == style_) return;
  style_ = std::move(style);
  refresh();
}

void Text::setFontSize(double points) {
  style_.size = points;
  refresh();
}
void Text::setWrapWidth(double points) {
  style_.wrapWidth = points;
  refresh();
}
void Text::setMaxWidth(double points) {
  maxWidth_ = points;
  refresh();
}
void Text::setArea(Size area) {
  area_ = area;
  refresh();
}

// A maximum width goes before the area's width. A layout 200 wide with room for 150 gets the
// factor 0.75; one that fits keeps 1, so nothing is ever enlarged.
void Text::refresh() {
  layout_ = engine().fonts.layout(text_, style_);
  double room = maxWidth_ > 0 ? maxWidth_ : area_.width;
  shrink_ = room > 0 && layout_.size.width > room ? room / layout_.size.width : 1;
  // Height counts only for wrapped text. The new factor is always below the one for the width, so
  // the text still fits sideways.
  if (style_.wrapWidth > 0 && area_.height > 0 && layout_.size.height * shrink_ > area_.height)
    shrink_ = area_.height / layout_.size.height;
  // Tells `sizeChanged` that this size is the text's own. Otherwise it would be kept as a fixed
  // area and start another refresh.
  refreshing_ = true;
  setSize({area_.width > 0 ? area_.width : layout_.size.width * shrink_,
           area_.height > 0 ? area_.height : layout_.size.height * shrink_});
  refreshing_ = false;
}

void Text::sizeChanged() {
  if (!refreshing_) setArea(size());
}

void Text::draw(Canvas& canvas) {
  Size drawn = layout_.size * shrink_;
  double spare = size().width - drawn.width;
  double x = style_.align == HAlign::left ? 0 : style_.align == HAlign::right ? spare : spare / 2;
  canvas.state.transform =
      canvas.state.transform * Affine{shrink_, 0, 0, shrink_, x, (size().height - drawn.height) / 2};
  canvas.text(layout_, {});
}

// Sets the fields directly, so that the text is laid out once and not for each attribute.
void Text::load(const Attributes& attributes) {
  style_.font = attributes.text("font");
  style_.size = attributes.number("fontsize", style_.size);
  style_.bold = attributes.flag("bold");
  style_.outline = attributes.number("outline");
  style_.outlineColor = attributes.color("outlinecolor", style_.outlineColor);
  style_.shadow = attributes.point("shadow");
  style_.lineSpacing = attributes.number("spacing");
  style_.wrapWidth = attributes.number("wrap");
  style_.align = HAlign(attributes.oneOf("align", {"left", "centre", "right"}));
  maxWidth_ = attributes.number("maxwidth");
  text_ = engine().texts.written(attributes.text("text"));
  refresh();
  Node::load(attributes);
}
