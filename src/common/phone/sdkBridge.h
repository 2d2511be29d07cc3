// The operations of the Android app's own side, each with the method that it calls there. Elsewhere they do
// nothing, but the player is told where he waits for something.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/phone/Phone.h"

class sdkBridge {
 public:
  using Answer = Phone::Answer;

  explicit sdkBridge(Phone& phone) : phone_(phone) {}

  // ---- account
  void sdkInit() { call("OOooO"); }
  /// "1001" when it was cancelled, else JSON with `googleid` and `Token`.
  void thirdPartySignIn(Answer answer) { call("OO", {}, std::move(answer)); }
  void setUserId(std::string_view uid) { call("OOO", {uid}); }
  void openAccountCenter() { call("OooO", {1}); }
  std::string getDeviceId() { return call("OoOo", {}, {}, "Ljava/lang/String;"); }
  void notifyLoginScreen() { call("Ooooo", {1}); }

  // ---- store
  /// Answers with an error number, or a JSON list of {ProductID, OSPayPrice}.
  void queryProducts(Answer answer) { call("OOOoO", {}, std::move(answer)); }
  void setProductList(std::string_view json) { call("OoooOO", {json}); }
  /// Answers with 20000 when it was cancelled, else the purchase as JSON with its `purchaseToken`.
  void startPurchase(std::string_view order, Answer answer) { call("OOo", {order}, std::move(answer)); }
  void consumePurchase(std::string_view token) { inRegion1("OooooO", token); }

  // ---- reports
  void analyticsInit() {
    if (phone_.getVersionCode() > 7) call("kxanalyticsInit");
  }
  void setAnalyticsChannel(std::string_view channel) { call("OOoO", {channel}); }
  void reportLogin(std::string_view gid) { call("OoOO", {gid}); }
  void reportEvent(std::string_view name) { call("OOOo", {name}); }
  void reportLoadingTime(int seconds) { call("OOOO", {seconds}); }
  void reportPayment(std::string_view amount) { call("OoooO", {amount}); }
  void reportLevel(int level) { call("OooOo", {level}); }
  void reportGuideStep(int step) { call("OooOO", {step}); }

  // ---- help and the rest of the phone
  void openFeedback(std::string_view player, std::string_view server, Answer answer) {
    if (canShow()) call("Ooo", {player, server}, std::move(answer));
  }
  void openCustomerService(int level) {
    if (canShow()) inRegion1("OOoOo", level);
  }
  void setCustomerServiceLanguage(std::string_view code) { inRegion1("OOoOO", code); }
  void setSdkLanguage(int number) { call("OOOoo", {number}); }
  void openUrl(std::string_view url) {
    if (canShow()) call("OoOoo", {url});
  }
  void copyToClipboard(std::string_view text) { call("OoOOO", {text}); }
  void saveImageToGallery(std::string_view path) {
    if (canShow()) call("OOooo", {path});
  }
  void restartApp() { call("OOOOo"); }

  // ---- voice chat, which the phones served don't have: nothing is ever answered
  void startVoiceRecord(Answer) {}
  void stopVoiceRecord(Answer) {}
  void uploadVoiceRecord(Answer) {}
  void playVoice(std::string_view) {}
  void stopVoice() {}
  void joinVoiceRoom(std::string_view) {}
  void openMic() {}
  void closeMic() {}
  void openSpeaker() {}
  void closeSpeaker() {}

 private:
  /// False, with a tip, where there is no such phone.
  bool canShow() const;
  std::string call(std::string_view method, std::vector<Value> arguments = {}, Answer answer = {},
                   std::string_view result = "V");
  void inRegion1(std::string_view method, Value argument) {
    if (phone_.getMetaData("regiontype") == "1") call(method, {std::move(argument)});
  }

  Phone& phone_;
};
