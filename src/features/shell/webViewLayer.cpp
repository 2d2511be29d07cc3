/*
 * Opens a window that shows a web address as text. The two functions make the view, give it its
 * address and only then hand it over to be shown.
 */
#include "common/Client.h"
#include "common/winMgr.h"
#include "engine/core/report.h"
#include "engine/ui/Text.h"
#include "shell/shell.h"

namespace {

/// A page of the web inside the game. Only phones can show one; elsewhere the frame names the address.
class webViewLayer final : public View {
 public:
  using View::View;
  void loadUrl(const std::string& url);
  void setOnClosed(Owned<void()> f) { closed_ = std::move(f); }

 private:
  void init() override;
  void onExit() override;

  Callback<void()> closed_;
};

}  // namespace

void openWebPage(const std::string& url, Owned<void()> onClosed) {
  auto page = makeView<webViewLayer>();
  page->loadUrl(url);
  page->setOnClosed(std::move(onClosed));
  me::showPopup(std::move(page), "window");
}

void openHelpPage() {
  auto page = makeView<webViewLayer>();
  // An address in the store goes before the help page of the account server.
  page->loadUrl(client().store.text("helpPageUrl", client().options.accountServerUrl + "/help.html"));
  me::playPopupAnim(winMgr::addWindow(page.release(), "webHelpView"));
}

void webViewLayer::init() {
  logLine("webViewLayer init");
  onClick("Button_cancel", [this] { close(); });
}

void webViewLayer::loadUrl(const std::string& url) {
  Node& frame = widget("bg_frame");
  // Wraps 80 short of the frame: in one 640 wide the lines are at most 560 long.
  auto& address = frame.make<Text>(
      url, TextStyle{.size = 22, .wrapWidth = frame.size().width - 80, .align = HAlign::centre});
  address.setPins({});
}

// Called from here and not from the button, so that it doesn't matter what made the window leave.
void webViewLayer::onExit() { closed_(); }
