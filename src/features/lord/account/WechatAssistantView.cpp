#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/TextField.h"
#include "lord/lord.h"
#include "protocol/build.h"

namespace {

/// A code by which the game's assistant on the messenger knows the player.
class WechatAssistantView final : public View {
 public:
  using View::View;

 private:
  void init() override;

  TextField& code_ = widget<TextField>("textField_code");
};

void WechatAssistantView::init() {
  closeOn({"btn_close"});
  code_.setEnabled(false);
  shows(build::MSG_WE_CHAT_CODE(), [this](const Value& c) { code_.setText(c["code"].toText()); });
  onClick("btn_capture", [] {
    const auto file = engine().files.writable() / "WechatAssistant.png";
    engine().capture(file, ownerless([file](bool saved) {
                       if (saved) client().sdk.saveImageToGallery(file.string());
                     }));
  });
  onClick("btn_copy", [this] {
    if (!client().phone.isAndroid()) return showTip("phoneCantCopy"_text);
    client().sdk.copyToClipboard(code_.text());
  });
}

}  // namespace

void openAssistantCode() { winMgr::openOnce<WechatAssistantView>(); }
