#pragma once

#include <string>
#include <string_view>

#include "common/View.h"
#include "engine/ui/Button.h"

class richTextLabel;

/// Asks or tells the player something and reports whether he said OK. Boxes lie above everything else, also
/// while an answer is awaited or the tutorial points at something, and stay when the scene changes.
class MessageBox final : public View {
 public:
  using View::View;
  enum MODE { OK_ONLY = 1, OK_CANCEL = 2 };
  using Answer = Owned<void(bool ok)>;

  static MessageBox& open(const std::string& text, Answer answer, MODE mode);
  static bool isAnyOpen();

  /// Markup is drawn as rich text; colour and size are for plain texts.
  void setString(const std::string& text, std::string_view colour = "ffffff", double fontSize = 24);
  void setMode(MODE mode);
  /// Called before the box closes. Without one there is nothing to choose, and only OK is left.
  void setCallback(Answer answer);
  Text& getMsgLabel() { return msg_; }

 private:
  void init() override;
  void answer(bool ok);

  Node& msgBox_ = widget("msgBox");
  Button& ok_ = widget<Button>("btn_ok");
  Button* cancel_ = optional<Button>("btn_cancel");  // some layouts close by a tap beside the box
  Text& msg_ = widget<Text>("msg");
  richTextLabel* rich_ = nullptr;
  Answer answer_;
  std::string said_;
};

MessageBox& showOkBox(const std::string& text, MessageBox::Answer answer = {});
MessageBox& showOkCancelBox(const std::string& text, MessageBox::Answer answer);
MessageBox& showAlert(const std::string& text, MessageBox::MODE mode = MessageBox::OK_ONLY);
/// Does it once the player has said OK.
void confirmThen(const std::string& question, Owned<void()> action);

namespace me {
/// OK and Cancel where there is something to choose.
MessageBox& showConfirm(const std::string& text, MessageBox::Answer answer = {},
                        MessageBox::MODE mode = MessageBox::OK_CANCEL, std::string_view colour = "ffffff",
                        double fontSize = 24);
/// For network failures before the game has begun: anything but OK ends it.
MessageBox& showSystemConfirm(const std::string& text, Owned<void()> onOk);
}  // namespace me
