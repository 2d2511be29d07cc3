#pragma once

#include <optional>
#include <string>

#include "common/View.h"
#include "common/notices/feedback.h"
#include "engine/net/Http.h"
#include "protocol/Connection.h"

/// The first screen after the logo: the player chooses a server and signs in, and goes on into loading or, on
/// a new server, to the choice of a culture. Boxes for accounts slide in over it, one at a time.
class loginView final : public View {
 public:
  explicit loginView(Node& node);

 private:
  void init() override;
  void onEnter() override;
  void onExit() override;

  // ---- the screen (loginView.cpp)
  void showWhatFits();
  void bindBoxes();
  /// Answers one tap a second.
  void onStart(View& where, std::string_view button, void (loginView::*f)());
  void showChosenServer();
  void fillAccountBox();
  void showBox(View* box);  // none: back to the start button
  void askForConsent();
  void startConsentCountdown();
  void stopConsentCountdown();
  void start();
  void startWithConsent();
  void openServerList();
  void showServerList();
  void openCustomerService();
  void openAccount();
  void forgetAccount();

  // ---- the way into the game (loginFlow.cpp)
  void requestServerList();
  void serversArrived(const Value& reply);
  void serversFailed();
  void startByItself(int64_t way);
  void chooseServer(int64_t sid);

  using Reply = Callback<void(const Value& reply)>;
  /// Asks the account server while the player waits; what goes wrong is told by `onFail`, or by a tip.
  void ask(const std::string& url, Reply onReply, Callback<void()> onFail = {});
  std::optional<int64_t> currentServer();
  void findServers();
  void accountLogin();
  void devLogin();
  void login(const std::string& account, const std::string& password, int64_t sid, Reply refused,
             Reply then = {});
  void quickStart();
  void guestLogin(int64_t sid);
  void quickStartThirdParty();
  void switchAccount(const std::string& identity);
  bool recordLogin(const Value& reply, int64_t sid);
  void useAccount(const std::string& account, const std::string& password);
  void registerFast();
  void registerInstantly();
  void returnToInstantAccount(const Value& account);
  void registerAccount();
  void onRegistered(const Value& reply);
  void changePassword();

  void connectServer();
  void onConnectStatus(NetEvent event);
  void onRefusal(const Message& message);
  void onAuthMsg(const Message& message);

  /// Secret with the account that this device got at once: {account, pwd}. Nobody else knows the password, so
  /// it outlives whoever else signs in here.
  static constexpr std::string_view instantAccount = "instantAccount";

  const bool sdkLoginMode_;  // this edition signs in through the phone's own account service
  View &loginBox_ = viewOn<View>(widget("loginBox")), &registerBox_ = viewOn<View>(widget("registerBox")),
       &developBox_ = viewOn<View>(widget("developBox")),
       &developFindBox_ = viewOn<View>(widget("developFindBox"));
  View* box_ = nullptr;  // the one that is shown
  Timer consent_, signIn_;

  std::string loginAccount_, loginPassword_;
  Value
      loginReply_;  // lets the account into the game server; nothing until the account server has accepted it
  int serverListRetries_ = 0;
  bool wantsServers_ = false;  // the player has asked for the list before it was there
  HttpRequest listRequest_, request_;
  WaitToken listWait_, wait_;  // the second one until the player is in or refused
  uint64_t connStateKey_ = 0, connMessageKey_ = 0;
};
