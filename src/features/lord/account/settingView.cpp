#include "common/Client.h"
#include "common/request.h"
#include "common/userSettings.h"
#include "engine/ui/Image.h"
#include "login/login.h"
#include "lord/windows.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "shell/shell.h"

namespace {

/// Sounds, and the ways to the account, the language and help.
class settingView final : public View {
 public:
  using View::View;

 private:
  struct Switch {
    std::string_view button, icon;
    bool (*isOn)();
    void (*set)(bool on);
  };
  static const Switch switches[];

  void init() override;
  void onExit() override;
  void showSwitch(const Switch& one);
  void tapSecretButton();

  int secretTaps_ = 0;
};

const settingView::Switch settingView::switches[] = {
    {"Button_BG", "Image_BG", [] { return client().sounds.BgMusicOn(); },
     [](bool on) { client().sounds.setMusicOn(on); }},
    {"Button_effect", "Image_effect", [] { return client().sounds.EffectOn(); },
     [](bool on) { client().sounds.setEffectOn(on); }},
    {"Button_SM", "Image_SM", [] { return client().settings.getSmMode() == "sm"; },
     [](bool on) { client().settings.setSmMode(on ? "sm" : "nor"); }}};

void openHelp() {
  sdkBridge& sdk = client().sdk;
  if (client().phone.getMetaData("regiontype") == "1") {
    sdk.setCustomerServiceLanguage(sdkLanguageCodes(engine().texts.language()));
    sdk.openCustomerService(int(user().lv));
  } else {
    sdk.openFeedback(user().name, client().settings.getUserIpName(), {});
  }
}

void settingView::init() {
  closeOn({"close"});
  for (const Switch& one : switches) {
    showSwitch(one);
    onClick(one.button, [this, &one] {
      one.set(!one.isOn());
      showSwitch(one);
    });
  }
  onClick("Button_acount", openAccount);
  onClick("Button_role", openRoles);
  onClick("Button_notice", [] { checkNotice(true); });
  onClick("Button_service", openHelp);
  onClick("Button_language", [this] {
    close();
    openLanguageChoice();
  });

  onClick("Button_special", [this] { tapSecretButton(); });
  every(3, [this](double, bool) { secretTaps_ = 0; });
}

void settingView::onExit() {
  client().settings.storeMusicOn(client().sounds.BgMusicOn());
  client().settings.storeEffectOn(client().sounds.EffectOn());
}

void settingView::showSwitch(const Switch& one) {
  widget<Image>(one.icon).setPicture(one.isOn() ? "lingzhu_shezhi_tubiao_kai.png"
                                                : "lingzhu_shezhi_tubiao_guan.png");
}

/// For those who build the game: the login screen then offers them other servers.
void settingView::tapSecretButton() {
  if (++secretTaps_ < 3) return;
  client().settings.setDevMode(!client().settings.isDevMode());
  openBackMenu();
}

}  // namespace

void openSettings() { winMgr::openOnce<settingView>(); }
