/*
 * Plays a person at a text field: taps, typed strings, key presses and composed text go into a
 * field on a staged engine, and its text, focus and events are checked. The fixture makes one
 * field and adds a letter to a string for each of its events, so that a test can compare their
 * order at once. Further fields are made by the tests that need them and add no letters.
 */
#include "engine/ui/TextField.h"

#include "tests/EngineStage.h"

struct TextFieldTest : testing::Test {
  using Event = TextField::Event;

  // Stands before the field, as members are made in the order of their declaration and the field
  // is made in this stage's scene.
  EngineStage stage;
  TextField& field = stage.engine.scene().make<TextField>();
  std::string heard;

  TextFieldTest() {
    field.setSize({200, 40});
    // The event's number picks the letter, so the four events must keep the numbers 0 to 3 and
    // their order.
    field.onEvent([this](Event event) { heard += "bcer"[int(event)]; });
  }
  // In a field 200 wide the tap lands at x 190, behind a short text, so what is typed next goes to
  // its end.
  void tap(Node& node) { stage.tap(node.toScreen({node.size().width - 10, 20})); }
};

TEST_F(TextFieldTest, eventsFollowThePlayerAndNotTheCode) {
  field.setText("set");
  EXPECT_EQ(heard, "");
  tap(field);
  EXPECT_EQ(heard, "b");
  field.type("!");
  field.type("\x01");  // nothing that shows
  EXPECT_EQ(field.text(), "set!");
  field.press(Key::enter);
  EXPECT_EQ(heard, "bcer");
  EXPECT_FALSE(field.focused());
}

TEST_F(TextFieldTest, oneFieldHasTheFocusAndATapElsewhereEndsTheTyping) {
  auto& other = stage.engine.scene().make<TextField>();
  other.setSize({200, 40});
  other.setPosition(field.position() + Vec2{0, 200});
  tap(field);
  tap(other);
  EXPECT_EQ(stage.engine.focus.get(), &other);
  EXPECT_EQ(heard, "ber");
  stage.tap({900, 600});
  EXPECT_EQ(stage.engine.focus.get(), nullptr);
  tap(field);
  field.remove();
  EXPECT_EQ(stage.engine.focus.get(), nullptr);
  EXPECT_EQ(heard, "berb");  // nothing is heard from what is gone
}

TEST_F(TextFieldTest, tabLeadsToTheNextFieldAndSelectsWhatStandsThere) {
  auto& next = stage.engine.scene().make<TextField>();
  next.setText("old");
  field.focus();
  field.press(Key::tab);
  EXPECT_EQ(stage.engine.focus.get(), &next);
  next.type("new");
  EXPECT_EQ(next.text(), "new");
  next.press(Key::tab);  // the last one keeps it
  EXPECT_TRUE(next.focused());
}

TEST_F(TextFieldTest, theTextMayBeReplacedWhileItIsTyped) {
  field.setNumeric(true);
  field.onEvent([this](Event event) {
    if (event == Event::began) field.setText("7");
    if (event == Event::changed && field.text().size() > 2) field.setText("99");
  });
  tap(field);
  field.type("1a2");  // replaces the number that stood there
  EXPECT_EQ(field.text(), "12");
  // "12" becomes "123", which is longer than 2, so the handler puts "99" in its place. The caret
  // must then stand at the new end for backspace and "8" to give "98".
  field.type("3");
  EXPECT_EQ(field.text(), "99");
  field.press(Key::backspace);
  field.type("8");
  EXPECT_EQ(field.text(), "98");
}

TEST_F(TextFieldTest, aWholeNumberTakesNoDigitsOfAFraction) {
  field.setNumeric(true);
  field.focus();
  // Each key comes in a call of its own and the text stays "2", so the field has to remember that
  // a point was typed. Key::end ends that, and the next 5 counts again.
  for (const char* key : {"2", ".", "5", "0"}) field.type(key);
  EXPECT_EQ(field.text(), "2");
  field.press(Key::end);
  field.type("5");
  EXPECT_EQ(field.text(), "25");
  field.press(Key::selectAll);
  field.type("12.75");
  EXPECT_EQ(field.text(), "12");
}

TEST_F(TextFieldTest, theLimitCountsCharacters) {
  field.setMaxLength(4);
  field.focus();
  field.type("城墙");
  // Two characters are there already, so two more fit: the stray byte is dropped without being
  // counted and the last character is one too many.
  field.type("城é\xff墙");
  EXPECT_EQ(field.text(), "城墙城é");
  field.press(Key::left, true);
  field.type("xy");  // what is selected makes room
  EXPECT_EQ(field.text(), "城墙城x");
  field.type("z");
  EXPECT_EQ(field.text(), "城墙城x");
  field.setText("what code sets is not cut");
  EXPECT_EQ(field.text(), "what code sets is not cut");
}

TEST_F(TextFieldTest, keysMoveSelectAndDeleteWholeCharacters) {
  field.focus();
  field.type("aß城");
  field.press(Key::left);
  field.press(Key::backspace);
  EXPECT_EQ(field.text(), "a城");
  field.press(Key::home);
  field.press(Key::remove);
  EXPECT_EQ(field.text(), "城");
  field.type("x");
  field.press(Key::end, true);
  field.type("y");
  EXPECT_EQ(field.text(), "xy");
  field.setMasked(true);
  field.press(Key::selectAll);
  // Lets go of the selection at its end, so that backspace takes the "y" alone.
  field.press(Key::right);
  field.press(Key::backspace);
  EXPECT_EQ(field.text(), "x");
  field.press(Key::selectAll);
  field.press(Key::backspace);
  EXPECT_EQ(field.text(), "");
}

TEST_F(TextFieldTest, linesBreakOnlyWhereSeveralAreAllowed) {
  field.focus();
  field.type("one\ntwo\n");
  EXPECT_EQ(field.text(), "one two");
  field.setSeveralLines(true);
  field.setText("first line\nsecond");
  field.press(Key::up);
  field.press(Key::home);
  field.type("A ");
  field.press(Key::down);
  field.press(Key::end);
  field.press(Key::enter);
  field.type("third");
  EXPECT_EQ(field.text(), "A first line\nsecond\nthird");
  EXPECT_TRUE(field.focused());
}

TEST_F(TextFieldTest, whatAnInputMethodComposesIsNoTextYet) {
  field.focus();
  field.type("ab");
  field.press(Key::left);
  heard.clear();
  field.compose("ni");
  field.press(Key::backspace);  // the input method's own
  EXPECT_EQ(field.text(), "ab");
  EXPECT_EQ(heard, "");
  field.type("你");
  EXPECT_EQ(field.text(), "a你b");
  field.compose("hao");
  field.unfocus();
  EXPECT_EQ(field.text(), "a你b");
}

TEST_F(TextFieldTest, theCaretStaysInTheFieldHoweverLongTheText) {
  field.focus();
  auto inside = [&] {
    const Rect caret = field.caretOnScreen(), box = field.toScreen().bounds({{}, field.size()});
    return caret.x >= box.x && caret.right() <= box.right();
  };
  field.type(std::string(200, 'm'));
  EXPECT_TRUE(inside());
  field.press(Key::home);
  EXPECT_TRUE(inside());
  tap(field);
  field.type("|");
  // Text scrolled to its start has a few letters before x 190, while one still scrolled to its end
  // would give an index near 200. A missing "|" fails here too, as npos is huge.
  EXPECT_LT(field.text().find('|'), 30u);
  EXPECT_GT(field.text().find('|'), 3u);
}
