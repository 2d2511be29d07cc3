#pragma once

#include "engine/draw/Fonts.h"
#include "engine/draw/Window.h"
#include "engine/ui/Image.h"

/// A field to type into, on a picture of its own. One field has the focus at a time, `engine().focus`: the
/// window gives it what the keyboard and the clipboard say. It gets the focus by a tap, or by Tab from the
/// one before it, and loses it by a tap elsewhere. Positions in the text count whole characters.
class TextField : public Image {
 public:
  /// `returned` follows `ended`, however the typing ended.
  enum class Event { began, changed, ended, returned };

  explicit TextField(std::string_view picture = "");

  const std::string& text() const { return text_; }
  /// Raises no event and may be called inside one.
  void setText(std::string text);
  void setPlaceholder(std::string text);
  /// How many characters may be typed; 0: any number.
  void setMaxLength(int characters) { maxLength_ = characters; }
  /// Takes digits only, and the first one replaces what was there. Of "2.5" it takes the 2.
  void setNumeric(bool on) { numeric_ = on; }
  void setSeveralLines(bool on);
  /// Shows dots.
  void setMasked(bool on);
  /// Font, size and alignment, for the placeholder too.
  void setStyle(TextStyle style);
  void setTextColor(Color color) { textColor_ = color; }
  void onEvent(Callback<void(Event)> f) { event_ = std::move(f); }

  bool focused() const;
  void focus();
  void unfocus();

  // ---- for the window
  /// Typed or pasted: replaces what is selected. What the field does not take is left out.
  void type(std::string_view text);
  /// What an input method is still putting together; empty when it is done.
  void compose(std::string_view text);
  /// With `select`, moving the caret selects what it passes.
  void press(Key key, bool select = false);
  void selectAll();
  /// Where the caret is on the screen, so that the input method can show its choices there.
  Rect caretOnScreen() const;

  std::string shownText() const override { return text_; }
  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override;
  TextField(const TextField&) = default;
  void draw(Canvas& canvas) override;
  void exited() override;
  void sizeChanged() override;
  bool takesClicks() const override { return true; }
  void clicked(Vec2 at) override;
  void touchedOutside() override;

 private:
  void refresh();
  void focusNext();
  void moveCaret(size_t to, bool select);
  void replace(size_t from, size_t to, std::string_view with);
  std::string accepted(std::string_view text) const;
  std::string_view wholePart(std::string_view number);
  Rect inner() const;
  Vec2 cornerOf(const TextLayout& text) const;
  Vec2 origin() const;
  Rect caretBox(size_t glyph) const;
  size_t characterAt(Vec2 point) const;
  void fillRange(Canvas& canvas, size_t from, size_t to, double height, Color color) const;

  std::string text_, placeholder_, composition_;
  TextStyle style_;
  Color textColor_, placeholderColor_{255, 255, 255, 110};
  TextLayout layout_,
      placeholderLayout_;  // the text's has one more, empty glyph: where the caret stands at the end
  int maxLength_ = 0;
  bool numeric_ = false, severalLines_ = false, masked_ = false;
  bool pastPoint_ = false;         // the digits of a fraction follow
  size_t caret_ = 0, anchor_ = 0;  // what lies between them is selected
  Vec2 scroll_;
  double caretMovedAt_ = 0;
  Callback<void(Event)> event_;
};
