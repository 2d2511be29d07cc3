// How loginView gets a player into the game: the list of servers, an account, the connection, and the
// server's answer.
#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/accountUrls.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/phone/phoneCalls.h"
#include "common/userSettings.h"
#include "engine/ui/TextField.h"
#include "login/cultureView.h"
#include "login/loginView.h"
#include "login/servers.h"
#include "mail/mail.h"
#include "model/CfgStore.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/state/login.h"
#include "model/state/role.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "shell/shell.h"

using namespace accountUrlBuilder;

namespace {

/// What the account server means by a number other than 1.
using Refusals = std::initializer_list<std::pair<int, TextId>>;
// Shows the tip listed for the reply's number. A number that is not in the list shows nothing.
void tipFor(const Value& reply, Refusals refusals) {
  for (const auto& [rs, id] : refusals)
    if (reply["rs"].toInt(1) == rs) showTip(id);
}

bool accepted(const Value& reply) { return reply["rs"].toInt() == 1; }

// The reply may carry its reason as text or as the id of a text. Where that gives nothing, a
// general tip is shown.
void sayWhy(const Value& reply) {
  const std::string reason = textOrTid(reply["cn"]);
  showTip(reason.empty() ? std::string("badReplyText"_text) : reason);
}
void reportLogin(const Value& reply) { client().sdk.reportLogin(reply["cn"]["gid"].toText()); }

// Asks whether the fields are there, not whether they hold anything useful.
bool hasAll(const Value& cn, std::initializer_list<std::string_view> fields) {
  return std::ranges::all_of(fields, [&](auto field) { return cn.has(field); });
}

/// Whether somebody has signed in on this machine before.
bool hasAccount() {
  // An account name without a password does not count, since quickStart needs both to sign in
  // again.
  const userSettings& settings = client().settings;
  return !settings.getLastAccount().empty() && !settings.getUserPassword().empty();
}

/// Only a whole record signs in to a game server.
bool isLoginRecord(const Value& cn) { return hasAll(cn, {"time", "sid", "token", "pid", "gid"}); }

}  // namespace

// ---------------------------------------------------------------- servers

void loginView::requestServerList() {
  forgetServers();
  // Stays 0 when no row of the table has the language now in use.
  int64_t language = 0;
  for (const Value& row : cfgStore()[CfgType::LANGUAGE].items())
    if (row["logo"].text() == engine().texts.language()) language = row["sorting"].toInt();
  const std::string version = client().store.text("serverListVer", "1");
  listRequest_ = me::httpGetJson(serversUrl(version, language),
                                 own([this](const Value& reply) { serversArrived(reply); }),
                                 own([this] { serversFailed(); }));
}

// A refused reply leaves wantsServers_ as it is, so the next good list still opens for the player
// who asked for it.
void loginView::serversArrived(const Value& reply) {
  listWait_ = nullptr;
  if (!accepted(reply)) return showTip("serverDownText"_text);
  const bool decoys = reply["loading"].toInt(1) != 0;
  if (!decoys) startNetResources();
  keepServers(readServers(reply["cn"]), decoys);
  // The list has to be kept before this, as a server can be chosen, shown and found only among
  // those kept.
  chooseDefaultServer();
  showChosenServer();
  const serverData* server = findServer(Value(client().settings.getUserSid()).toInt(-1));
  if (server && server->status < 0) checkNotice(true);
  // The exchange clears the wish, so the list opens once. A player who asked for the list is also
  // not sent into the game by startByItself.
  if (std::exchange(wantsServers_, false))
    return loginState().servsers.empty() ? showTip("serverDownText"_text) : showServerList();
  // Without "ext" the way is -1, which matches neither 0 nor 1 in startByItself.
  startByItself(reply["ext"].toInt(-1));
}

// The first three failures, with the counter at 0, 1 and 2, try again in silence. The fourth sets
// it back to 0 and asks the player, whose consent begins a new round.
void loginView::serversFailed() {
  constexpr int silentRetries = 3;
  if (serverListRetries_++ < silentRetries) {
    listWait_ = showWaitMask();
    // Runs from a timer and not within the callback of the failed request, because
    // requestServerList replaces listRequest_.
    after(0, [this] { requestServerList(); });
    return;
  }
  serverListRetries_ = 0;
  listWait_ = nullptr;
  me::showSystemConfirm("netErrorText"_text, own([this] { requestServerList(); }));
}

// Decides whether the game starts without a tap on the start button. The first branch that fits
// wins: SDK login on a desktop, then developer mode, then SDK login on Android with region type 1.
// In other cases nothing happens and the player has to act.
void loginView::startByItself(int64_t way) {
  const Phone& phone = client().phone;
  // True for whatever is neither Android nor Apple.
  const bool windows = !phone.isAndroid() && !phone.isApple();
  const bool consent = client().settings.getBool("checkbox_treaty_click");
  const auto waitForConsent = [this] {
    widget("Node_start_treaty").setVisible(true);
    startConsentCountdown();
  };
  if (sdkLoginMode_ && windows) {
    consent ? quickStart() : waitForConsent();
  } else if (client().settings.isDevMode()) {
    showBox(&developBox_);
  } else if (sdkLoginMode_ && phone.isAndroid() && phone.getMetaData("regiontype") == "1") {
    client().settings.whenAccountKnown(own([=, this] {
      // Consent is awaited only if all three hold. With version code 8, no consent and a stored
      // account, for instance, the way decides at once.
      if (client().phone.getVersionCode() > 7 && !consent && !hasAccount())
        waitForConsent();
      else if (way == 0)
        quickStart();
      else if (way == 1)
        quickStartThirdParty();
    }));
  }
}

void loginView::chooseServer(int64_t sid) {
  // The kept reply names the server it was given for, so another choice must make the account
  // server answer again. That holds even if the new sid is not found.
  loginReply_ = {};
  const serverData* server = findServer(sid);
  if (!server) return;
  storeServer(*server);
  showChosenServer();
}

// ---------------------------------------------------------------- accounts

void loginView::ask(const std::string& url, Reply onReply, Callback<void()> onFail) {
  // Every request to the account server about accounts goes through here and shares wait_ and
  // request_. The mask is taken away before the callback runs, because a callback may put up a new
  // one: after a good login connectServer does so, and clearing it afterwards would hide the wait
  // for the game server.
  wait_ = showWaitMask();
  request_ = me::httpGetJson(url, own([this, onReply = std::move(onReply)](const Value& reply) {
                               wait_ = nullptr;
                               onReply(reply);
                             }),
                             own([this, onFail = std::move(onFail)] {
                               wait_ = nullptr;
                               onFail ? onFail() : showTip("netErrorText"_text);
                             }));
}

// Gives the stored server, or nothing after it has told the player and, if need be, begun to load
// the list. Callers therefore just return on an empty result.
std::optional<int64_t> loginView::currentServer() {
  if (const std::string sid = client().settings.getUserSid(); !sid.empty()) return Value(sid).toInt();
  showBox(nullptr);
  findServers();
  return {};
}

void loginView::findServers() {
  showTip("noServerText"_text);
  // With a list at hand the tip is enough, and the player can choose from it.
  if (!loginState().servsers.empty()) return;
  listWait_ = showWaitMask();  // another tap would only begin anew
  requestServerList();
}

// Kept twice: accountLogin compares the typed account with the members, while quickStart and
// hasAccount read the settings.
void loginView::useAccount(const std::string& account, const std::string& password) {
  loginAccount_ = account;
  loginPassword_ = password;
  client().settings.setLastAccount(account);
  client().settings.setUserPassword(password);
}

// Nothing is stored from an incomplete record, so a loginReply_ set here has the fields that
// connectServer and the sign-in message use.
bool loginView::recordLogin(const Value& reply, int64_t sid) {
  const Value& cn = reply["cn"];
  if (!isLoginRecord(cn)) return false;
  loginReply_ = reply;
  keepLogin(reply);
  rememberServer(loginState().sdkid, sid);
  return true;
}

void loginView::accountLogin() {
  const auto sid = currentServer();
  if (!sid) return;
  const std::string account = loginBox_.widget<TextField>("Node_1").text();
  const std::string password = loginBox_.widget<TextField>("Node_2").text();
  if (account.empty() || password.empty()) {
    showTip("emptyInputText"_text);
    return showBox(&loginBox_);
  }
  // Typing the same account again goes straight to the game server as long as the accepted reply
  // is still there, for example after a connection that failed. Choosing a server, registering or
  // being refused clears the reply and brings the account server back in.
  const bool same = account == loginAccount_ && password == loginPassword_;
  if (same && loginReply_) return connectServer();  // the account server has accepted it already
  loginReply_ = {};
  login(account, password, *sid, sayWhy);
}

void loginView::devLogin() {
  const std::string account = developBox_.widget<TextField>("Node_1").text();
  const std::string password = developBox_.widget<TextField>("Node_2").text();
  if (account.empty() || password.empty()) return showTip("emptyInputText"_text);
  // No chosen server is needed: 0 is sent as the sid, and connectServer goes by the sid in the
  // reply.
  login(account, password, 0, [](const Value& reply) {
    tipFor(reply, {{-1, "noSuchAccount"_text},
                   {0, "passwordIsWrong"_text},
                   {-2, "accountIsLocked"_text},
                   {-3, "serverClosedNow"_text},
                   {-4, "tooManyTries"_text}});
  });
}

// The account is stored only after the reply was accepted and recorded, so a wrong password does
// not replace a good one. The last callback runs once connecting has begun, not when it has
// succeeded.
void loginView::login(const std::string& account, const std::string& password, int64_t sid, Reply refused,
                      Reply then) {
  ask(loginUrl(account, password, sid), [=, this](const Value& reply) {
    if (!accepted(reply)) return refused(reply);
    if (!recordLogin(reply, sid)) return showTip("badReplyText"_text);
    useAccount(account, password);
    connectServer();
    then(reply);
  });
}

void loginView::quickStart() {
  widget("Button_begin").setVisible(true);  // where the game starts by itself and fails, the player can
  client().sdk.analyticsInit();
  const auto sid = currentServer();
  if (!sid) return;
  // The account is looked up only once the settings know it, since asking earlier could make a
  // second guest of a player who has an account. The sid is copied into the callback for that
  // reason.
  client().settings.whenAccountKnown(own([=, this] {
    const userSettings& settings = client().settings;
    if (!hasAccount()) return guestLogin(*sid);
    login(settings.getLastAccount(), settings.getUserPassword(), *sid, sayWhy, reportLogin);
  }));
}

void loginView::guestLogin(int64_t sid) {
  // Builds a callback that shows the given text. It is called on the spot for an unreadable record
  // and handed to ask for a failed request.
  const auto box = [this](TextId id) { return own([id] { me::showSystemConfirm(id, [] {}); }); };
  ask(
      quickLoginUrl(sid),
      [=, this](const Value& reply) {
        if (!accepted(reply)) return sayWhy(reply);
        if (!recordLogin(reply, sid)) return box("serverAnswerUnreadable"_text)();
        const Value& cn = reply["cn"];
        // The account server makes up this name and password. Once they are stored, hasAccount is
        // true and the next quickStart signs in with them instead of asking for another guest.
        useAccount(cn["account"].toText(), cn["pwd"].toText());
        connectServer();
        reportLogin(reply);
      },
      box("serverNotReached"_text));
}

void loginView::quickStartThirdParty() {
  client().settings.whenAccountKnown(own([this] {
    // The sign-in with a third party is just for a player with no stored account but with an old
    // Google user in the store. Anybody else takes the usual way.
    if (hasAccount() || client().store.text("GOOGLE_OLD_USER").empty()) return quickStart();
    if (!currentServer()) return;
    client().sdk.analyticsInit();
    client().sdk.thirdPartySignIn(own([this](const std::string& identity) { switchAccount(identity); }));
  }));
}

// The argument is either the code for a cancelled sign-in or JSON with the Google id and a token,
// so the code is checked before parsing.
void loginView::switchAccount(const std::string& identity) {
  constexpr std::string_view cancelled = "1001";
  if (identity == cancelled) {
    me::showConfirm(
        "loginNotCompleted"_text, [](bool) { client().leave(false); }, MessageBox::OK_ONLY);
    return;
  }
  const Value who = parseJson(identity);
  const std::string id = who["googleid"].toText();
  if (id == client().settings.getGoogleUserId()) return;
  ask(
      changeAccUrl(who["Token"].toText(), 0),
      [=, this](const Value& reply) {
        const Value& cn = reply["cn"];
        if (!accepted(reply)) return showTip(textOrTid(cn));
        if (!hasAll(cn, {"sid", "account", "pwd"})) return;
        // The account and its server are stored first, because the quickStart below takes both
        // from the settings.
        useAccount(cn["account"].toText(), cn["pwd"].toText());
        client().settings.saveLastServer({}, {}, cn["sid"].toText());
        client().settings.setGoogleUserId(id);
        after(0.1, [this] { quickStart(); });
      },
      own([] { me::showSystemConfirm("serverNotReached"_text, [] {}); }));
}

// An instant account made earlier on this device is used again. A new one is registered only if
// none is kept or, later, if the account server no longer accepts the kept one.
void loginView::registerFast() {
  client().secrets.read(instantAccount, own([this](const std::string& kept) {
                          kept.empty() ? registerInstantly() : returnToInstantAccount(parseJson(kept));
                        }));
}

void loginView::registerInstantly() {
  ask(autoRegUrl(), [this](const Value& reply) {
    if (!accepted(reply)) return showTip("regFailText"_text);
    // Kept so that the next registerFast finds this account and does not make another.
    client().secrets.write(instantAccount, toJson(reply["cn"]));
    onRegistered(reply);
  });
}

void loginView::returnToInstantAccount(const Value& account) {
  const std::string name = account["account"].toText(), password = account["pwd"].toText();
  ask(roleInfosUrl(name), [=, this](const Value& reply) {
    // Its city may stand on another server than the one where somebody else has played since.
    const std::vector<Value> lords = reply["cn"].toVector();
    const auto serverOf = [](const Value& lord) { return lord["server"].toInt(); };
    const auto uidOf = [](const Value& lord) { return lord["uid"].toInt(); };
    const int64_t here = Value(client().settings.getUserSid()).toInt(-1);
    // The chosen server stays if one of the lords lives there, or if there are no lords. Otherwise
    // the lord with the lowest uid decides: with server 7 chosen and lords on server 3 (uid 50)
    // and server 5 (uid 20), server 5 is taken.
    if (!lords.empty() && !std::ranges::count(lords, here, serverOf))
      chooseServer(serverOf(*std::ranges::min_element(lords, {}, uidOf)));
    const auto sid = currentServer();
    if (!sid) return;
    login(name, password, *sid, [this](const Value& reply) {
      const int64_t rs = reply["rs"].toInt();
      const bool isGone = rs == -1 || rs == 0;  // unknown, or with another password
      isGone ? registerInstantly() : sayWhy(reply);
    });
  });
}

void loginView::registerAccount() {
  const std::string account = registerBox_.widget<TextField>("Node_1").text();
  const std::string password = registerBox_.widget<TextField>("Node_2").text();
  if (account.empty() || password.empty()) return showTip("emptyInputText"_text);
  ask(regUrl(account, password), [this](const Value& reply) {
    constexpr TextId refusals[] = {"regErrM1Text"_text, "regErrM2Text"_text, "regErrM3Text"_text,
                                   "regErrM4Text"_text};
    const int64_t rs = reply["rs"].toInt();
    // Turns -1 to -4 into the indexes 0 to 3. Other numbers go on to onRegistered, which refuses a
    // reply that lacks the account's fields.
    if (rs >= -4 && rs <= -1) return showTip(refusals[-rs - 1]);
    onRegistered(reply);
  });
}

// Both ways of registering end here. The player is not signed in yet: the account is stored and
// filled into the box, ready for the start.
void loginView::onRegistered(const Value& reply) {
  const Value& cn = reply["cn"];
  if (!hasAll(cn, {"uid", "account", "pwd"})) return showTip("regFailText"_text);
  showTip("regOkText"_text);
  loginReply_ = {};  // the new account signs in when the player starts
  showBox(nullptr);
  useAccount(cn["account"].toText(), cn["pwd"].toText());
  fillAccountBox();
  sdkOnRegister(cn["account"]);
}

void loginView::changePassword() {
  // The first two fields and the third go to the server. The fourth repeats the new password and
  // is only compared here.
  std::string typed[4];
  for (size_t i = 0; i < 4; i++) {
    typed[i] = developFindBox_.widget<TextField>("Node_" + std::to_string(i + 1)).text();
    if (typed[i].empty()) return showTip("emptyInputText"_text);
  }
  if (typed[2] != typed[3]) return showTip("newPasswordsDiffer"_text);
  ask(updatePwdUrl(typed[0], typed[1], typed[2]), [this](const Value& reply) {
    // The numbers differ from those in devLogin: here 0 is an unknown account and -1 a wrong
    // password. The list also has 1, so success gets its tip from here too.
    tipFor(reply, {{1, "changeIsSaved"_text},
                   {-3, "newPasswordIsOldOne"_text},
                   {0, "noSuchAccount"_text},
                   {-1, "passwordIsWrong"_text}});
    if (accepted(reply)) showBox(&developBox_);
  });
}

// ---------------------------------------------------------------- game server

void loginView::connectServer() {
  // The server comes from the account server's record and not from the one shown on the screen, as
  // the record is valid for that server.
  const serverData* server = findServer(loginReply_["cn"]["sid"].toInt(-1));
  if (!server) {
    loginReply_ = {};  // it lets him in nowhere else
    return loginState().servsers.empty() ? findServers() : showTip("serverNotFoundAnyMore"_text);
  }
  // The listener of an earlier try goes first, or each event would be handled twice. The new one
  // is in place before connect, so it misses no event.
  gameConn().removeStateListener(connStateKey_);
  connStateKey_ = gameConn().addStateListener(own([this](NetEvent event) { onConnectStatus(event); }));
  wait_ = showWaitMask();
  gameConn().connect(server->url);
}

// Once connected, the stored record is sent and a timer of 15 begins. If it runs out, the mask
// goes and a tip appears, but the connection is not closed. Any further event stops that timer
// first, so an old one cannot report a failure during a newer try.
void loginView::onConnectStatus(NetEvent event) {
  engine().timers.stop(signIn_);
  if (event == NET_EVT_CONNECTED && loginReply_) {
    constexpr double patience = 15;
    signIn_ = after(patience, [this] {
      wait_ = nullptr;
      showTip("netErrorText"_text);
    });
    return gameConn().send(build::AUTH_SIGN_LOGIN(loginReply_["cn"]));
  }
  wait_ = nullptr;
  // Being connected at this point means that there was no record to sign in with.
  showTip(event == NET_EVT_CONNECTED ? "noTokenText"_text : "netErrorText"_text);
}

void loginView::onRefusal(const Message& message) {
  if (message.t != MsgType::ERROR_ALERT && message.t != MsgType::AUTH_LOGIN) return;
  // Otherwise the timer would add a network error to the refusal the player has already seen.
  engine().timers.stop(signIn_);
  gameConn().removeStateListener(connStateKey_);  // the player knows why, should the server hang up now
  wait_ = nullptr;
  loginReply_ = {};  // the account server is asked again
}

// Handles the answers that let a player in. AUTH_SELECT_COUNTRY means that a culture must be
// chosen first, while the other two lead straight to loading.
void loginView::onAuthMsg(const Message& message) {
  const Value& c = message.c;
  const bool enters = message.t == MsgType::AUTH_ENTRY_GAME || message.t == MsgType::AUTH_SIGN_LOGIN;
  if (!enters && message.t != MsgType::AUTH_SELECT_COUNTRY) return;

  wait_ = nullptr;
  const userSettings& settings = client().settings;
  client().settings.setUserAccount(c["uid"].toText());
  client().sounds.setMusicOn(settings.isMusicOn());
  client().sounds.setEffectOn(settings.isEffectOn());
  if (!enters) {
    // The culture and the loading screen are left to cultureView, whose entered() sees to both
    // after the choice.
    engine().runScene(makeView<cultureView>().release());
    return;
  }
  chooseCulture(c["value"].toInt());
  if (const auto time = c["time"].number()) {
    userDataModel().serverTime.systime = int64_t(*time);
    // The offset is what must be added to the local clock to get server time: with a server time
    // of 5000 and a clock at 4200 it is 800. A message without a time leaves both values alone.
    userDataModel().serverTime.sysoffset = int64_t(*time) - engine().clock.ms();
  }
  openLoading();
}
