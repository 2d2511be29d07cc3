/*
 * Runs the login screen: wires its buttons and sliding account boxes, asks for consent to the
 * terms and decides which kind of sign-in a tap leads to. init() sets up widgets and listeners
 * once, then onEnter() shows the stored server and either opens the login box or fills in the
 * known account. Both start buttons end in quickStart() or accountLogin(), chosen by sdkLoginMode_
 * and, for one of them, the platform. showBox() keeps box_ as the one box in view, and consent_ is
 * the timer shared by the methods that start and stop the countdown.
 */
#include "login/loginView.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/phone/phoneCalls.h"
#include "common/text/richTextLabel.h"
#include "common/userSettings.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/TextField.h"
#include "login/login.h"
#include "login/serverListLayer.h"
#include "mail/mail.h"
#include "model/UserDataModel.h"
#include "model/constants.h"
#include "model/state/login.h"
#include "model/state/scene.h"
#include "protocol/codes.h"
#include "shell/shell.h"

static constexpr std::string_view asksForAccount = "asksForAccount";

// Leaves a one-time note in the settings before going back to the title. onEnter() finds it there,
// clears it and opens the login box.
void openAccountChoice() {
  client().settings.setBool(asksForAccount, true);
  openBackMenu();
}

void openLogin() { engine().runScene(makeView<loginView>().release()); }

loginView::loginView(Node& node) : View(node), sdkLoginMode_(client().store.flag("sdkLoginMode")) {}

void loginView::init() {
  enterScene(SCENE_LOGIN);
  // Never below 1: a screen 1080 high gives 1.5, while one 640 high would give 0.89 and stays at
  // 1.
  widget("spineNode").setScale(std::max(1.0, engine().screen().size().height / 720));  // as the picture is
  userDataModel().addMsgListener(own([this](const Message& message) { onAuthMsg(message); }));
  // The key is kept because onExit() needs it to take this listener off the connection.
  connMessageKey_ = gameConn().addMsgListener(own([this](const Message& message) { onRefusal(message); }));
  // serverListLayer posts this event with the id of the server that was picked.
  onEvent(News::serverChosen, [this](int64_t sid) { chooseServer(sid); });

  onClick("Button_servserList", [this] { openServerList(); });
  onClick("Button_service", [this] { openCustomerService(); });
  onClick("Button_KXAcc", [this] { openAccount(); });
  onClick("Button_Notice", [] { checkNotice(true); });
  onClick("Text_Del", [this] { forgetAccount(); });
  onStart(*this, "Button_begin", &loginView::start);
  onStart(*this, "Button_begin_treaty", &loginView::startWithConsent);
  setText("Text_Ver", client().phone.getVersionText());
  bindBoxes();
  askForConsent();
  showWhatFits();
}

void loginView::onEnter() {
  Phone& phone = client().phone;
  sdkAnalyticsInit();
  if (phone.getMetaData("regiontype") == "1") {
    client().sdk.sdkInit();
    if (phone.isAndroid() && phone.getVersionCode() > 7) {
      // The second string is a JNI signature: (IZ)V takes an int and a boolean and returns
      // nothing, which the arguments 1 and false have to match; ()V takes no arguments.
      phone.call({"initCrashReport", "(IZ)V", {1, false}, {}});
      phone.call({"allowCrashReport", "()V", {}, {}});
    }
  }
  showChosenServer();
  // The flag is cleared at once so that the next visit takes the other branch. The stored account
  // is not filled in here, which leaves the player free to type another.
  if (client().settings.getBool(asksForAccount)) {
    client().settings.setBool(asksForAccount, false);
    showBox(&loginBox_);
  } else {
    fillAccountBox();
  }
  requestServerList();
  getIdfa();
  client().sdk.notifyLoginScreen();
}

void loginView::onExit() {
  gameConn().removeStateListener(connStateKey_);
  gameConn().removeMsgListener(connMessageKey_);
}

void loginView::showWhatFits() {
  const Phone& phone = client().phone;
  const std::string region = phone.getMetaData("regiontype");
  const bool windows = !phone.isAndroid() && !phone.isApple();
  // An SDK edition on Windows, or on Android in region "1", hides the start button and its
  // companions. On Android in another region they stay, but the service button is hidden.
  const bool startsByItself = sdkLoginMode_ && (windows || (phone.isAndroid() && region == "1"));
  for (auto name : {"Button_begin", "Image_4", "Particle_Start", "Image_statement", "Button_Notice"})
    widget(name).setVisible(!startsByItself);
  widget("Button_service").setVisible(!startsByItself && region == "1");
  // Any value but "0" counts as having an account centre. An Android SDK edition with "0" hides
  // the account button, since openAccount() would lead to that centre there.
  const bool hasAccountCentre = phone.getMetaData("cn.kx.sdk.promoteid") != "0";
  widget("Button_KXAcc")
      .setVisible(!startsByItself && (!phone.isAndroid() || !sdkLoginMode_ || hasAccountCentre));
}

// ---------------------------------------------------------------- boxes

void loginView::onStart(View& where, std::string_view button, void (loginView::*f)()) {
  // The button may sit in one of the boxes while f is a method of this screen, so the click is
  // registered with `where` but the call goes to `this`.
  Node& node = where.widget(button);
  where.onClick(button, [this, f, &node] {
    // Locked before the call, so a quick second tap can't begin a second sign-in.
    node.lockClicks(1);
    (this->*f)();
  });
}

void loginView::bindBoxes() {
  for (auto name : {"btn_close1", "btn_close2"})
    onClick(name, [this] {
      showBox(nullptr);
      // Text that the player has typed is kept; a box left empty gets the stored account back.
      if (loginBox_.widget<TextField>("Node_1").text().empty()) fillAccountBox();
    });
  onStart(loginBox_, "btn_login", &loginView::accountLogin);
  loginBox_.onClick("btn_register_fast", [this] { registerFast(); });
  loginBox_.onClick("btn_register", [this] {
    // The remembered account is dropped together with the typed text, so registration begins
    // without traces of the former one.
    loginAccount_.clear();
    loginPassword_.clear();
    for (auto name : {"Node_1", "Node_2"}) registerBox_.widget<TextField>(name).setText("");
    showBox(&registerBox_);
  });
  registerBox_.onClick("btn_close", [this] { showBox(&loginBox_); });
  registerBox_.onClick("btn_register", [this] { registerAccount(); });

  onStart(developBox_, "btn_login", &loginView::devLogin);
  developBox_.onClick("btn_modify", [this] { showBox(&developFindBox_); });
  onClick("btn_developBox_close2", [] { client().leave(false); });
  onClick("btn_developFindBox_close", [this] { showBox(&developBox_); });
  developFindBox_.onClick("btn_modify", [this] { changePassword(); });
  for (auto [eye, name] :
       {std::pair{"Image_eye", "Node_2"}, {"Image_eye1", "Node_3"}, {"Image_eye2", "Node_4"}}) {
    auto& icon = developFindBox_.widget<Image>(eye);
    auto& field = developFindBox_.widget<TextField>(name);
    // Each eye has its own `masked`, which starts as false, so the first tap hides the text.
    // `icon` and `field` are references to widgets of the box, so capturing them by reference
    // stays valid after the loop.
    developFindBox_.onClick(eye, [&icon, &field, masked = false]() mutable {
      masked = !masked;
      field.setMasked(masked);
      icon.setPicture(masked ? "password_eye2.png" : "password_eye1.png");
    });
  }
}

void loginView::showChosenServer() {
  const userSettings& settings = client().settings;
  // Both the id and the name are needed; an id stored without a name still reads as no server
  // chosen.
  const bool chosen = !settings.getUserSid().empty() && !settings.getUserIpName().empty();
  setText("Text_curServser", chosen ? settings.getUserIpName() : "noServerChosen"_text);
}

// Blanks both boxes first and fills them when the settings know the account. As that answer may
// come later, it is written into the fields only if the player has typed no account in either box
// meanwhile; loginAccount_ and loginPassword_ are set in any case.
void loginView::fillAccountBox() {
  userSettings& settings = client().settings;
  const auto show = [this](const std::string& account, const std::string& password) {
    for (View* box : {&loginBox_, &developBox_}) {
      box->widget<TextField>("Node_1").setText(account);
      box->widget<TextField>("Node_2").setText(password);
    }
  };
  show("", "");
  settings.whenAccountKnown(own([this, show, &settings] {  // the secret service may take a moment
    loginAccount_ = settings.getLastAccount();
    loginPassword_ = settings.getUserPassword();
    const auto typed = [](View& box) { return box.widget<TextField>("Node_1").text(); };
    if (typed(loginBox_).empty() && typed(developBox_).empty()) show(loginAccount_, loginPassword_);
  }));
}

// Slides the old box out to the right and the new one in from there. Asking for the box already in
// view does nothing, so its movement doesn't start over.
void loginView::showBox(View* box) {
  if (box == box_) return;
  constexpr double seconds = 0.25;
  const double middle = node().size().width / 2;
  const auto beside = [&](const Node& box) {
    // On a screen 1280 wide, a box 600 wide gets x = 1580; with its anchor in the middle, its left
    // edge is then just past the right border.
    return Vec2{2 * middle + box.size().width / 2, box.position().y};
  };
  if (box_) {
    Node& old = box_->node();
    // Disabled at once, as it stays visible and could still be tapped during the quarter second
    // before hide().
    old.setEnabled(false);
    old.run(Action::sequence({Action::moveTo(seconds, beside(old), Ease::in), Action::hide()}), 'b');
  }
  box_ = box;
  widget("Node_start").setVisible(!box);
  if (!box) return;
  Node& shown = box->node();
  shown.setEnabled(true);
  shown.setVisible(true);
  // Placed outside before it moves, so that it enters from the right wherever it was left.
  shown.setPosition(beside(shown));
  shown.run(Action::moveTo(seconds, {middle, shown.position().y}, Ease::backOut), 'b');
}

// ---------------------------------------------------------------- consent

void loginView::askForConsent() {
  auto& box = widget<CheckBox>("checkBox_treaty");
  // Ticking the box starts a countdown that signs in by itself; clearing it calls that off.
  box.onChanged(own([this](bool checked) { checked ? startConsentCountdown() : stopConsentCountdown(); }));
  Node& place = widget("treaty_text");
  auto& text = place.make<richTextLabel>("agreeToTerms"_text, 530, "", 10);
  text.setPins({});
  place.setSize(text.size());
  // Link 1 is the terms, link 2 the privacy policy. The countdown stops while the player reads and
  // begins anew from 5 through the page's callback.
  text.setLinkCallback(own([this](const richTextLabel::Element& link) {
    if (link.pId != 1 && link.pId != 2) return;  // plain words
    stopConsentCountdown();
    const std::string site = client().store.text("webSite", "http://127.0.0.1");
    openWebPage(site + (link.pId == 1 ? "/terms-of-service.html" : "/privacy-policy.html"),
                own([this] { startConsentCountdown(); }));
  }));
}

void loginView::startConsentCountdown() {
  // Stops a countdown that is still running, so two of them never count at once.
  engine().timers.stop(consent_);
  const auto show = [this](int left) {
    setText("Button_begin_txt", fmt::format("{}({})", "enterGame"_text, left));
  };
  show(5);
  // The label shows 5 at first, then 4 down to 0 on the next five ticks; the sixth tick stops the
  // timer and signs in.
  consent_ = every(1, [this, show, left = 5](double, bool) mutable {
    if (left > 0) return show(--left);
    engine().timers.stop(consent_);
    // Looked at again because the countdown also starts after a web page, even if the box was
    // never ticked.
    if (widget<CheckBox>("checkBox_treaty").checked()) startWithConsent();
  });
}

void loginView::stopConsentCountdown() {
  engine().timers.stop(consent_);
  setText("Button_begin_txt", "enterGame"_text);
}

// Takes the SDK's way on Android alone, whereas startWithConsent() takes it on each platform in
// SDK mode.
void loginView::start() { sdkLoginMode_&& client().phone.isAndroid() ? quickStart() : accountLogin(); }

void loginView::startWithConsent() {
  if (!widget<CheckBox>("checkBox_treaty").checked()) return showTip("agreeToTermsFirst"_text);
  // Ends the countdown first, so a tap on the button isn't followed by a second start from the
  // timer.
  stopConsentCountdown();
  client().settings.setBool("checkbox_treaty_click", true);
  client().store.flush();
  sdkLoginMode_ ? quickStart() : accountLogin();
}

// ---------------------------------------------------------------- other buttons

void loginView::openServerList() {
  if (!loginState().servsers.empty()) return showServerList();
  // Set before the request goes out, so the wish is on record whenever the reply comes.
  wantsServers_ = true;
  listWait_ = showWaitMask();
  requestServerList();
}

void loginView::showServerList() { me::showPopup(makeView<serverListLayer>("x.csb"), "bg"); }

void loginView::openCustomerService() {
  client().sdk.setCustomerServiceLanguage(sdkLanguageCodes(engine().texts.language()));
  client().sdk.openCustomerService(0);
}

void loginView::openAccount() {
  if (!client().phone.isAndroid() || !sdkLoginMode_) return showBox(&loginBox_);
  // The language is handed over before the account centre opens.
  client().sdk.setSdkLanguage(languageNumIds(engine().texts.language()));
  client().sdk.openAccountCenter();
}

void loginView::forgetAccount() {
  showOkCancelBox("askForgetAccount"_text, own([this](bool ok) {
                    if (!ok) return;
                    // The stored account is blanked before fillAccountBox() reads it again;
                    // otherwise the old name would come back into the boxes. The instant account's
                    // password goes too, which is why the player is asked first.
                    useAccount("", "");
                    client().secrets.write(instantAccount, "");
                    loginReply_ = {};
                    fillAccountBox();
                    showTip("deviceForgotAccount"_text);
                  }));
}
