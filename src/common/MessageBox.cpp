/*
 * Opens message boxes over everything else and passes on the player's answer. All the helpers end
 * in MessageBox::open, which reuses a matching box or builds one, sets text, mode and answer in
 * that order, and plays it in. A button leads to answer(), which calls the callback first and then
 * closes the box.
 */
#include "common/MessageBox.h"

#include "common/Client.h"
#include "common/me.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Button.h"

void MessageBox::init() {
  onClick("btn_ok", [this] { answer(true); });
  // Without a cancel button in the layout, "fixLayout" gives the negative answer.
  onClick(cancel_ ? "btn_cancel" : "fixLayout", [this] { answer(false); });
}

void MessageBox::setString(const std::string& text, std::string_view colour, double fontSize) {
  // Text that begins with "<txt" goes to a rich label, which is made on first use in the place and
  // width of the plain one. Only one of the two is visible, so a box can change between them.
  // Colour and size apply to plain text alone.
  bool markup = text.starts_with("<txt");
  if (markup) {
    if (!rich_) {
      rich_ = &msg_.parent()->make<richTextLabel>(text, msg_.size().width);
      rich_->setPosition(msg_.box().centre());
    }
    rich_->setString(text);
  } else {
    msg_.setText(text);
    msg_.setColor(Color::hex(colour));
    msg_.setFontSize(fontSize);
  }
  msg_.setVisible(!markup);
  if (rich_) rich_->setVisible(markup);
}

void MessageBox::setMode(MODE mode) {
  // Works one way only: OK_CANCEL does not bring back a cancel button that was hidden before.
  if (mode != OK_ONLY) return;
  if (cancel_) cancel_->setVisible(false);
  ok_.setX(msgBox_.size().width / 2);
}

void MessageBox::setCallback(Answer answer) {
  answer_ = std::move(answer);
  if (!answer_) setMode(OK_ONLY);
}

void MessageBox::answer(bool ok) {
  // The callback may end this box, so it is closed only if it still exists.
  Weak<MessageBox> self = this;
  if (answer_) answer_(ok);
  if (self) me::closePopup(node(), "msgBox");
}

bool MessageBox::isAnyOpen() { return !viewsIn<MessageBox>(engine().overlay()).empty(); }

MessageBox& MessageBox::open(const std::string& text, Answer answer, MODE mode) {
  constexpr int64_t aboveTheWaitMask = 7;
  if (!answer)  // what is told already needs no second box
    for (MessageBox* box : viewsIn<MessageBox>(engine().overlay()))
      if (!box->answer_ && box->said_ == text && box->node().enabled()) return *box;
  auto box = makeView<MessageBox>();
  box->said_ = text;
  box->setString(text);
  box->setMode(mode);
  if (answer) box->setCallback(std::move(answer));
  // Taken before release(), after which `box` is empty.
  MessageBox& shown = *box;
  me::playPopupAnim(engine().overlay().add(box.release(), aboveTheWaitMask), "msgBox");
  return shown;
}

MessageBox& showOkBox(const std::string& text, MessageBox::Answer answer) {
  return MessageBox::open(text, std::move(answer), MessageBox::OK_ONLY);
}
MessageBox& showOkCancelBox(const std::string& text, MessageBox::Answer answer) {
  return MessageBox::open(text, std::move(answer), MessageBox::OK_CANCEL);
}
MessageBox& showAlert(const std::string& text, MessageBox::MODE mode) {
  return MessageBox::open(text, {}, mode);
}

MessageBox& me::showConfirm(const std::string& text, MessageBox::Answer answer, MessageBox::MODE mode,
                            std::string_view colour, double fontSize) {
  // The answer is copied, not moved, because the same call also tests it for the mode and the
  // order in which arguments are evaluated is not fixed.
  MessageBox& box = MessageBox::open(text, answer, answer ? mode : MessageBox::OK_ONLY);
  // open() has set the text in its default look; this applies colour and size, also to a box that
  // was reused.
  box.setString(text, colour, fontSize);
  return box;
}

// Cancelling simply closes the box, and the action is not called.
void confirmThen(const std::string& question, Owned<void()> action) {
  me::showConfirm(question, ownerless([action](bool ok) {
                    if (ok) action();
                  }));
}

MessageBox& me::showSystemConfirm(const std::string& text, Owned<void()> onOk) {
  MessageBox& box =
      showOkCancelBox(text, ownerless([onOk](bool ok) { ok ? onOk() : client().leave(false); }));
  box.widget<Button>("btn_cancel").setTitle("quitGame"_text);
  return box;
}
