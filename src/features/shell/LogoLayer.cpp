/*
 * Runs the first scene. openLogo sets up the answers to scene changes and the start work, then
 * shows LogoLayer on a root node of full size. Its init plays a timed fade and ends it in goOn or
 * askForConsent, and consent leads to goOn as well.
 */
#include "common/AtStart.h"
#include "common/Client.h"
#include "common/me.h"
#include "common/userSettings.h"
#include "engine/core/report.h"
#include "engine/ui/Image.h"
#include "login/login.h"
#include "shell/sceneChanges.h"
#include "shell/shell.h"
#include "shell/treatyView.h"

namespace {

/// The splash picture; then the terms where they must be accepted, and on to the update check or the login.
class LogoLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void askForConsent();
  void goOn();
};

}  // namespace

void openLogo() {
  answerSceneChanges();
  AtStart::run();
  auto root = std::make_unique<Node>();
  root->setPins({.widthPart = 1, .heightPart = 1});
  Made<LogoLayer> logo(std::move(root));
  engine().runScene(logo.release());
}

void LogoLayer::init() {
  logLine("LogoLayer init");
  auto& picture = node().make<Image>("default.png");
  picture.setCovers(true);
  picture.setPins({.widthPart = 1, .heightPart = 1});
  bool oneRegion = client().phone.getMetaData("regiontype") == "1";
  node().run(Action::sequence({Action::delay(1), Action::fadeTo(0.8, 0), Action::call(own([this, oneRegion] {
                                 oneRegion ? goOn() : askForConsent();
                               }))}));
}

void LogoLayer::askForConsent() {
  // Only Apple phones are asked, and only until treatyView::agree has set this flag. Cancelling
  // leaves the client, so no refusal comes back here.
  if (!client().phone.isApple() || client().settings.getBool("checkbox_treaty_click")) return goOn();
  auto terms = makeView<treatyView>();
  terms->setOkCallback(own([this] { goOn(); }));
  me::showPopup(std::move(terms), "bg_frame");
}

void LogoLayer::goOn() {
  // Called here and not in init, so that the SDK starts only after consent where consent is asked
  // for.
  client().sdk.sdkInit();
  if (client().options.hotUpdateEnabled)
    openUpdate();
  else
    openLogin();
}
