/*
 * Binds the game account to an outside sign-in, or changes to the account that belongs to another
 * one. Both open functions first fetch the binding state over HTTP and create the window when a
 * good reply arrives. bind() sends the sign-in token to the game server, whose message updates the
 * window, while changeAccount() asks the account server, stores what it gets and restarts the
 * game. signedIn_ carries the outside id from the sign-in to the binding reply.
 */
#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/accountUrls.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/userSettings.h"
#include "hud/accountBinding.h"
#include "login/login.h"
#include "lord/lord.h"
#include "lord/windows.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/state/login.h"
#include "model/text.h"
#include "protocol/build.h"
#include "shell/shell.h"
#include "tables/gameConstants.h"

namespace {

constexpr int64_t signIn = 1;  // the kind of outside account that is bound here

/// The phone's own sign-in. `then` gets {googleid, Token}.
void signInOutside(Owned<void(const Value&)> then) {
  client().sdk.thirdPartySignIn(ownerless([then](const std::string& text) {
    const Value result = parseJson(text);
    // Just a result with a Token goes on to `then`; without one the player gets a message, and
    // answering it leaves through client().leave().
    if (result.has("Token")) return then(result);
    showOkBox("loginNotCompleted"_text, [](bool) { client().leave(false); });
  }));
}

/// Binds the game account to an outside one, for a reward, or changes to the account of another.
class GoogleAccBindLayer final : public View {
 public:
  using View::View;
  /// `state`: {binding, bdList}.
  void setData(const Value& state);

 private:
  void init() override;
  void refresh();
  void bind();
  void changeAccount(const Value& signedIn);

  bool isBound_ = false;
  Value signedIn_;
  HttpRequest request_;
};

void GoogleAccBindLayer::init() {
  closeOn({"close", "fixLayout"});
  // The constant is a list of pairs; the amount is the second item of the first pair.
  setText("Text_diamond", parsePairs(cfgStore().constant(GEMS_FOR_BINDING).text())[0][1].toText());
  onClick("bindBtn", [this] { bind(); });
  onClick("btn_get", [] { request(build::ROLE_BINDING_GET_AWARD()); });
  const bool hasSignIn = client().phone.isAndroid();  // of its own; elsewhere the title asks
  onClick("switchBtn", [this, hasSignIn] {
    // Without a sign-in of its own the client goes back to the title, where openAccountChoice()
    // has the login box opened.
    if (!hasSignIn) return openAccountChoice();
    signInOutside(own([this](const Value& result) { changeAccount(result); }));
  });
  widget("onlyOnAndroid").setVisible(!hasSignIn);
  me::setBtnEnabled(widget("bindBtn"), hasSignIn);
  onMessage(MsgType::ROLE_BINDING_OTHER_ACCOUNT, [this](const Value& c) {
    if (!c["result"].toBool()) return;
    // Stored after the server has agreed, not at the sign-in, so a refused binding leaves the old
    // id in place. changeAccount() compares with this id.
    client().settings.setGoogleUserId(signedIn_["googleid"].toText());
    isBound_ = c["binding"].toBool();
    refresh();
  });
}

void GoogleAccBindLayer::setData(const Value& state) {
  // The list holds the kinds that are bound: [2, 1] counts as bound here, [2] does not.
  isBound_ =
      std::ranges::any_of(state["bdList"].items(), [](const Value& kind) { return kind.toInt() == signIn; });
  shows([this] { refresh(); });
}

void GoogleAccBindLayer::refresh() {
  widget("Text_has_bing").setVisible(isBound_);
  // The binding part disappears once the reward has been taken; until then its button needs a
  // bound account.
  widget("node_bind").setVisible(!user().bindingReward);
  me::setBtnEnabled(widget("btn_get"), isBound_);
}

void GoogleAccBindLayer::bind() {
  if (isBound_) return showTip("accountAlreadyBound"_text);
  signInOutside(own([this](const Value& result) {
    // Kept before the request goes out, because the reply's handler reads the googleid from it.
    signedIn_ = result;
    request(build::ROLE_BINDING_OTHER_ACCOUNT(signIn, result["Token"]));
  }));
}

void GoogleAccBindLayer::changeAccount(const Value& signedIn) {
  const std::string id = signedIn["googleid"].toText();
  if (id == client().settings.getGoogleUserId()) return;  // he plays it already
  // Captures the id by value and nothing of the window. "cn" has two uses: the account when rs is
  // 1, otherwise the text that tells what went wrong.
  const auto change = ownerless([id](const Value& reply) {
    const Value& account = reply["cn"];
    if (reply["rs"].toInt() != 1) return showTip(textOrTid(account));
    // All three are needed before anything is stored, so an incomplete reply can't replace half of
    // the present account.
    if (!account.has("sid") || !account.has("account") || !account.has("pwd")) return;
    userSettings& settings = client().settings;
    settings.setLastAccount(account["account"].toText());
    settings.setUserPassword(account["pwd"].toText());
    settings.saveLastServer({}, {}, account["sid"].toText());
    settings.setGoogleUserId(id);
    restartGame();  // signs in with it
  });
  request_ = me::httpGetJson(accountUrlBuilder::changeAccUrl(signedIn["Token"].toText(), 0), change,
                             [] { me::showSystemConfirm("serverNotReached"_text, {}); });
}

}  // namespace

static void open(Callback<void()> shown) {
  const auto show = ownerless([shown](const Value& reply) {
    if (reply["rs"].toInt() != 1) return showTip(textOrTid(reply["cn"]));
    winMgr::openOnce<GoogleAccBindLayer>([&](GoogleAccBindLayer& window) { window.setData(reply["cn"]); });
    shown();
  });
  // No window exists yet that could hold the request, so it is detached to run on its own.
  me::httpGetJson(accountUrlBuilder::accountBindingUrl(loginState().sdkid, user().uid), show).detach();
}

void openAccount() { open({}); }
void openAccountBinding() { open(hideGoogleBindBtn); }
