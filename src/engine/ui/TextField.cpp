/*
 * Edits a text by character positions and shows it with caret, selection and scrolling. Typing,
 * composing and keys change `text_`, `composition_` or the caret and end in `refresh`, which
 * rebuilds the layout that drawing, hit testing and caret movement read. A glyph's index in that
 * layout serves as a character position. The engine holds the one focused field, and `focus` makes
 * the former one let go first. Event handlers may remove the field, so code that goes on after an
 * event first checks a weak pointer to itself.
 */
#include "engine/ui/TextField.h"

#include <limits>

#include "engine/core/Engine.h"
#include "engine/core/utf8.h"
#include "engine/ui/Attributes.h"

namespace {

constexpr double padding = 8;  // around the text
constexpr double blinkSeconds = 0.5;
// One dot stands for one character, so positions hold in a masked text too. The zero-width space
// gives the layout a last glyph, also when the text is empty, for the caret to stand at.
constexpr std::string_view dot = "●", placeAtEnd = "\u200B";

// Counts whole characters, not bytes: "aé" is three bytes in UTF-8 and gives 2.
size_t countCharacters(std::string_view text) {
  size_t count = 0;
  for (size_t at = 0; at < text.size(); count++) nextCharacter(text, at);
  return count;
}

// The reverse step: in "aé", character 1 begins at byte 1 and character 2 at byte 3. A position
// past the end gives the length in bytes.
size_t byteOf(std::string_view text, size_t character) {
  size_t at = 0;
  while (character-- > 0 && at < text.size()) nextCharacter(text, at);
  return at;
}

}  // namespace

TextField::TextField(std::string_view picture) : Image(picture) {
  setTouchable(true);
  refresh();
}

// The twin takes over text and style but not the handler, which would otherwise hear the events of
// both fields.
std::unique_ptr<Node> TextField::copy() const {
  auto twin = std::unique_ptr<TextField>(new TextField(*this));
  twin->event_ = nullptr;
  return twin;
}

// ---------------------------------------------------------------- what it shows

void TextField::setText(std::string text) {
  // Taken as it is: neither the maximum length nor the digits-only rule applies here. The caret
  // must be set before `refresh`, since the old position may lie beyond the new text.
  text_ = std::move(text);
  composition_.clear();
  caret_ = anchor_ = countCharacters(text_);
  refresh();
}

void TextField::setPlaceholder(std::string text) {
  placeholder_ = std::move(text);
  refresh();
}

void TextField::setSeveralLines(bool on) {
  severalLines_ = on;
  refresh();
}

void TextField::setMasked(bool on) {
  masked_ = on;
  refresh();
}

void TextField::setStyle(TextStyle style) {
  style_ = std::move(style);
  refresh();
}

// Both the wrap width and how far the text has to scroll depend on the size.
void TextField::sizeChanged() {
  Image::sizeChanged();
  refresh();
}

// Lays out the text, or its dots, with the composition put in at the caret. `text_` itself stays
// without the composition until that is typed.
void TextField::refresh() {
  std::string shown = text_;
  if (masked_) {
    shown.clear();
    for (size_t count = countCharacters(text_); count > 0; count--) shown += dot;
  }
  shown.insert(byteOf(shown, caret_), composition_);
  // Without a wrap width a single line runs on past the field and is scrolled sideways.
  style_.wrapWidth = severalLines_ ? inner().width : 0;
  layout_ = engine().fonts.layout(shown + std::string(placeAtEnd), style_);
  placeholderLayout_ = engine().fonts.layout(placeholder_, style_);

  // Scrolled no further than it takes to see the caret.
  const Rect room = inner(), caret = caretBox(caret_ + countCharacters(composition_));
  // The inner clamp brings the caret into the room, the outer one keeps the text from leaving a
  // gap at its end. In a room 100 wide with the caret from 150 to 152, a scroll of 0 becomes 52
  // and one of 200 becomes 150. The inner `max` keeps the bounds in order when the caret is larger
  // than the room. Without the focus the text goes back to its start.
  auto scroll = [&](double& by, double low, double high, double space, double length) {
    by = focused() ? std::clamp(std::clamp(by, high - space, std::max(low, high - space)), 0.0,
                                std::max(0.0, length - space))
                   : 0;
  };
  scroll(scroll_.x, caret.x, caret.right(), room.width, layout_.size.width + caret.width);
  // Heights grow upwards in the layout, but scrolling counts down from its top, so the caret is
  // turned round first.
  const double fromTop = layout_.size.height - caret.top();
  scroll(scroll_.y, fromTop, fromTop + caret.height, room.height, layout_.size.height);
}

Rect TextField::inner() const {
  const double y = severalLines_ ? padding : 0;
  return {padding, y, std::max(0.0, size().width - 2 * padding), std::max(0.0, size().height - 2 * y)};
}

/// Where the lower left corner of a text goes that isn't scrolled.
Vec2 TextField::cornerOf(const TextLayout& text) const {
  const Rect room = inner();
  // A line wider than the room begins at its left edge, whatever the alignment, and scrolling does
  // the rest. The height may go below zero: a text 100 high in a room of 60 puts its corner 40
  // below the room, so that its top meets the room's top.
  const double spareX = std::max(0.0, room.width - text.size.width), spareY = room.height - text.size.height;
  const double part = style_.align == HAlign::left ? 0 : style_.align == HAlign::right ? 1 : 0.5;
  return {room.x + spareX * part, room.y + (severalLines_ ? spareY : spareY / 2)};
}

Vec2 TextField::origin() const { return cornerOf(layout_) + Vec2{-scroll_.x, severalLines_ ? scroll_.y : 0}; }

// A position past the end gives the last glyph's place, so the layout must have at least one
// glyph. With a font size of 20 the box begins 5.2 below the glyph's y and is 24 high.
Rect TextField::caretBox(size_t glyph) const {
  const auto& at = layout_.glyphs[std::min(glyph, layout_.glyphs.size() - 1)];
  return {at.x, at.y - 0.26 * style_.size, 2, 1.2 * style_.size};
}

// Leaves out the length of the composition, so the box stays where the composition begins while
// that grows.
Rect TextField::caretOnScreen() const {
  Rect box = caretBox(caret_);
  return toScreen().bounds({Vec2{box.x, box.y} + origin(), {box.width, box.height}});
}

// Fills one rectangle for each line that the range touches, as glyphs of one line share their y.
// The glyph at `to` is not included. `height` is only a limit: the selection passes more than a
// caret's height and fills it all, the composition passes 1.5 and gets an underline.
void TextField::fillRange(Canvas& canvas, size_t from, size_t to, double height, Color color) const {
  for (size_t i = from; i < to;) {
    Rect run = caretBox(i);
    const float line = layout_.glyphs[i].y;
    for (; i < to && layout_.glyphs[i].y == line; i++)
      run.width = layout_.glyphs[i].x + layout_.glyphs[i].advance - run.x;
    canvas.fill({Vec2{run.x, run.y} + origin(), {run.width, std::min(height, run.height)}}, color);
  }
}

void TextField::draw(Canvas& canvas) {
  Image::draw(canvas);
  const bool empty = text_.empty() && composition_.empty();
  const Canvas::State before = canvas.state;
  const Color color = empty ? placeholderColor_ : textColor_;
  canvas.pushClip(inner());
  if (focused())
    fillRange(canvas, std::min(caret_, anchor_), std::max(caret_, anchor_), style_.size * 2,
              {90, 150, 230, 140});
  // The field's own colour, but with the opacity that the canvas came with, so that the text fades
  // along with the picture.
  canvas.state.color = color.withAlpha(before.color.a / 255.0);
  if (empty) {
    canvas.text(placeholderLayout_, cornerOf(placeholderLayout_));
  } else {
    canvas.text(layout_, origin());
  }
  canvas.state.color = before.color;
  if (focused()) {
    const size_t composed = countCharacters(composition_);
    fillRange(canvas, caret_, caret_ + composed, 1.5, textColor_);
    const Rect caret = caretBox(caret_ + composed);
    // Counted from the last move of the caret, so it shows at once after each key: visible at 0.3
    // s, hidden at 0.7 s, visible again at 1.1 s.
    if (std::fmod(engine().now() - caretMovedAt_, 2 * blinkSeconds) < blinkSeconds)
      canvas.fill({Vec2{caret.x, caret.y} + origin(), {caret.width, caret.height}}, textColor_);
  }
  canvas.popClip();
}

// ---------------------------------------------------------------- focus

bool TextField::focused() const { return engine().focus.get() == this; }

void TextField::focus() {
  if (focused()) return;
  if (TextField* other = engine().focus.get()) other->unfocus();
  engine().focus = this;
  engine().touches.listenOutside(*this);
  moveCaret(countCharacters(text_), false);
  event_(Event::began);
  // Asks again because the handler of `began` may have given the focus away. With all selected,
  // the first digit replaces the old number.
  if (focused() && numeric_) selectAll();
}

void TextField::unfocus() {
  if (!focused()) return;
  // Let go before the events, so a handler finds the field without focus, and a second call from
  // there returns at once. An unfinished composition is dropped, not typed.
  engine().focus = nullptr;
  composition_.clear();
  refresh();
  const Weak<TextField> self = this;
  event_(Event::ended);
  if (self) event_(Event::returned);
}

// Looks only among the siblings that come after this one and does not begin again at the first. If
// no visible field follows, this one keeps the focus.
void TextField::focusNext() {
  const auto& beside = parent()->children();
  const auto own = std::ranges::find(beside, this, &std::unique_ptr<Node>::get);
  const auto found = std::find_if(std::next(own), beside.end(), [](const auto& one) {
    return one->visible() && dynamic_cast<TextField*>(one.get());
  });
  if (found == beside.end()) return;
  auto& next = static_cast<TextField&>(**found);
  unfocus();
  if (!next.running()) return;  // whoever heard that has closed the window
  next.focus();
  next.selectAll();
}

// Unlike `unfocus`, this raises no event.
void TextField::exited() {
  if (!focused()) return;
  engine().focus = nullptr;
  composition_.clear();
  refresh();
}

void TextField::clicked(Vec2 at) {
  const Weak<TextField> self = this;
  const bool typing = focused();
  focus();
  // The tap that brings the focus leaves a numeric field all selected; only a further tap places
  // its caret. `typing` is therefore noted before `focus`.
  if (focused() && (typing || !numeric_)) moveCaret(characterAt(fromScreen(at) - origin()), false);
  if (self) Image::clicked(at);
}

void TextField::touchedOutside() {
  const Weak<TextField> self = this;
  unfocus();
  if (self) Image::touchedOutside();
}

// ---------------------------------------------------------------- typing

std::string TextField::accepted(std::string_view text) const {
  std::string result;
  while (!severalLines_ && text.ends_with('\n')) text.remove_suffix(1);
  for (size_t at = 0; at < text.size();) {
    const size_t from = at;
    const char32_t code = nextCharacter(text, at);
    // A numeric field takes 0 to 9 alone. Others drop control characters, but a tab becomes a
    // space, and so does a line break in a field of one line: "a\nb" gives "a b", while breaks at
    // the very end were cut off above.
    if (numeric_ ? code >= '0' && code <= '9' : code >= ' ' && code != 0x7F && code != 0xFFFD)
      result += text.substr(from, at - from);
    else if (!numeric_ && (code == '\n' || code == '\t'))
      result += code == '\n' && severalLines_ ? '\n' : ' ';
  }
  return result;
}

/// Also where it is typed key by key: what follows the point is left out until the caret moves.
std::string_view TextField::wholePart(std::string_view number) {
  // For the keys "2", ".", "5" the point yields nothing and sets the flag, and the 5 then meets
  // it. Pasting "2.5" yields "2" at once, and the caret's move after it clears the flag.
  if (pastPoint_) return "";
  const size_t point = number.find('.');
  pastPoint_ = point != number.npos;
  return number.substr(0, point);
}

// Expects `from` not to lie after `to`. Replacing nothing with nothing raises no event, as for
// backspace at the start. The event comes last because its handler may set another text or remove
// the field.
void TextField::replace(size_t from, size_t to, std::string_view with) {
  const size_t begin = byteOf(text_, from), end = byteOf(text_, to);
  if (begin == end && with.empty()) return;
  text_.replace(begin, end - begin, with);
  moveCaret(from + countCharacters(with), false);
  event_(Event::changed);
}

void TextField::type(std::string_view text) {
  composition_.clear();
  const auto [from, to] = std::minmax(caret_, anchor_);
  std::string added = accepted(numeric_ ? wholePart(text) : text);
  if (maxLength_ > 0) {
    // What is selected makes room: with a maximum of 10, 8 characters there and 3 of them
    // selected, 5 stay and 5 may come. The cut falls between whole characters.
    const size_t kept = countCharacters(text_) - (to - from);
    added.resize(byteOf(added, maxLength_ > int(kept) ? maxLength_ - kept : 0));
  }
  // If nothing is accepted, the selection stays; the refresh is for the composition dropped above.
  if (added.empty()) return refresh();
  replace(from, to, added);
}

void TextField::compose(std::string_view text) {
  if (numeric_ || text == composition_) return;
  const Weak<TextField> self = this;
  const auto [from, to] = std::minmax(caret_, anchor_);
  // The composition takes the place of the selection. This raises `changed`, after which the field
  // may be gone.
  if (from != to) replace(from, to, "");
  if (!self) return;
  composition_ = text;
  // The caret keeps its position; the call restarts its blinking and lays out the new composition.
  moveCaret(caret_, false);
}

void TextField::moveCaret(size_t to, bool select) {
  caret_ = to;
  if (!select) anchor_ = to;
  pastPoint_ = false;
  caretMovedAt_ = engine().now();
  refresh();
}

void TextField::selectAll() {
  // The first call sets the anchor at the start, the second leaves it there and takes the caret to
  // the end.
  moveCaret(0, false);
  moveCaret(countCharacters(text_), true);
}

// Takes a point relative to the layout's corner. Pairs compare their first part first, so the
// nearest line wins and then the nearest left edge in it. With edges at 0, 10 and 20, x = 7 gives
// 1: the right half of a character puts the caret after it.
size_t TextField::characterAt(Vec2 point) const {
  size_t best = 0;
  std::pair nearest{std::numeric_limits<double>::max(), 0.0};
  for (size_t i = 0; i < layout_.glyphs.size(); i++) {
    const Rect box = caretBox(i);
    const std::pair distance{std::abs(point.y - box.centre().y), std::abs(point.x - box.x)};
    if (distance < nearest) nearest = distance, best = i;
  }
  return best;
}

void TextField::press(Key key, bool select) {
  if (!composition_.empty()) return;  // the input method's
  const auto& glyphs = layout_.glyphs;
  // `minmax` returns references to the two members, so `from` and `to` must be read before the
  // caret moves.
  const auto [from, to] = std::minmax(caret_, anchor_);
  // What belongs to the character before it, such as a skin tone, goes with it.
  auto joined = [&](size_t i) {
    // Such a glyph has no advance of its own. The last glyph, the caret's place at the end, and
    // line breaks are not counted as joined.
    return i > 0 && i + 1 < glyphs.size() && glyphs[i].advance == 0 && glyphs[i].code != '\n';
  };
  // Glyphs and characters of `text_` match here only because no composition is open. The last
  // glyph's index is thus the end of the text.
  size_t before = caret_ - (caret_ > 0), after = std::min(caret_ + 1, glyphs.size() - 1);
  while (joined(before)) before--;
  while (joined(after)) after++;
  const Rect caret = caretBox(caret_);
  const double line = layout_.size.height / layout_.lines, far = 1e6;

  switch (key) {
    case Key::left:
      // With a selection, the arrow goes to its edge instead of one character on.
      return moveCaret(from != to && !select ? from : before, select);
    case Key::right:
      return moveCaret(from != to && !select ? to : after, select);
    case Key::up:
      // From the top line the point lies above the text, and the nearest line is still the top
      // one.
      return moveCaret(characterAt({caret.x, caret.centre().y + line}), select);
    case Key::down:
      return moveCaret(characterAt({caret.x, caret.centre().y - line}), select);
    case Key::home:
      return moveCaret(characterAt({-far, caret.centre().y}), select);
    case Key::end:
      return moveCaret(characterAt({far, caret.centre().y}), select);
    case Key::backspace:
      return from != to ? replace(from, to, "") : replace(before, caret_, "");
    case Key::remove:
      return from != to ? replace(from, to, "") : replace(caret_, after, "");
    case Key::enter:
      return severalLines_ ? type("\n") : unfocus();
    case Key::escape:
      return unfocus();
    case Key::selectAll:
      return selectAll();
    case Key::tab:
      return focusNext();
    default:
      return;
  }
}

// ---------------------------------------------------------------- layouts

void TextField::load(const Attributes& attributes) {
  Image::load(attributes);
  maxLength_ = int(attributes.number("maxlength"));
  numeric_ = attributes.flag("numeric");
  severalLines_ = attributes.flag("lines");
  masked_ = attributes.flag("masked");
  style_.font = attributes.text("font");
  style_.size = attributes.number("fontsize", style_.size);
  style_.align = HAlign(attributes.oneOf("align", {"left", "centre", "right"}));
  textColor_ = attributes.color("textcolor");
  placeholderColor_ = attributes.color("placeholdercolor", placeholderColor_);
  placeholder_ = engine().texts.written(attributes.text("placeholder"));
  // Comes last, since its refresh needs the style, mask and line settings read above.
  setText(engine().texts.written(attributes.text("text")));
}
