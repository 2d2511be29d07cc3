/*
 * Checks how the game talks to the phone it runs on: what each platform answers about itself,
 * which calls go out and how answers come back. No device is needed: a test sets the platform, the
 * manifest and the prepared answers, then reads the list of calls that the Phone has recorded. The
 * tests with the fixture build just the phone and its bridge, while the others run a whole Stage,
 * since they also need messages, windows or time.
 */
#include <gtest/gtest.h>

#include "common/phone/Phone.h"
#include "common/phone/phoneCalls.h"
#include "common/phone/sdkBridge.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "protocol/Connection.h"
#include "tests/Stage.h"
#include "tests/TempFolder.h"

namespace {
// The order of the members matters: each one is built from the one before it, and they are
// destroyed in reverse, so the folder outlives those that use it.
struct PhoneTest : testing::Test {
  TempFolder temp;
  Files files{temp.path};
  Settings settings{files, "settings.json"};
  Phone phone{settings};
  sdkBridge sdk{phone};
};
}  // namespace

TEST_F(PhoneTest, eachPlatformAnswersForItself) {
  // These values count on Android alone. There the source comes from PACKAGE_CHANNEL and the
  // channel from UMENG_CHANNEL; Windows and iOS take both from their own preset.
  phone.manifest = {{"PACKAGE_CHANNEL", "shop"}, {"UMENG_CHANNEL", "web"}, {"regiontype", "1"}};
  phone.versionCode = 12;
  phone.windowsChannelPreset = "pc";
  phone.iosChannel = "apple";
  // The version text is the source, the version code and the local version: shop, 12 and 1.0.0
  // make shop.12.1.0.0. The Apple platforms leave the source out, and outside Android the code is
  // 3 whatever versionCode says.
  struct {
    Platform platform;
    std::string region, source, channel, version;
    int code;
  } cases[] = {{Platform::android, "1", "shop", "web", "shop.12.1.0.0", 12},
               {Platform::windows, "", "pc", "pc", "pc.3.1.0.0", 3},
               {Platform::iphone, "", "apple", "apple", "3.1.0.0", 3},
               {Platform::ipad, "", "apple", "apple", "3.1.0.0", 3},
               {Platform::mac, "", "", "", "3.1.0.0", 3}};
  for (auto& c : cases) {
    phone.targetPlatform = c.platform;
    EXPECT_EQ(phone.getMetaData("regiontype"), c.region);
    EXPECT_EQ(phone.getSource(), c.source);
    EXPECT_EQ(phone.getChannel(), c.channel);
    EXPECT_EQ(phone.getVersionText(), c.version);
    EXPECT_EQ(phone.getVersionCode(), c.code);
  }
  phone.targetPlatform = Platform::android;
  // A stored local version takes the place of 1.0.0.
  settings.set("localversion", "1.2");
  EXPECT_EQ(phone.getVersionText(), "shop.12.1.2");
}

TEST_F(PhoneTest, theStoreOpensWhereThereIsOne) {
  for (auto [platform, method] :
       {std::pair{Platform::android, "OoOoo"}, {Platform::mac, "openAppstore"}, {Platform::windows, ""}}) {
    phone.targetPlatform = platform;
    phone.calls.clear();
    phone.openStore("https://store.test/$(reboot)");
    // Windows has no store to open, so no call may be recorded, and the empty list is compared as
    // an empty name.
    EXPECT_EQ(phone.calls.empty() ? "" : phone.calls[0].method, method);
  }
}

TEST_F(PhoneTest, callsCarryTheSignatureOfTheOtherSide) {
  phone.targetPlatform = Platform::android;
  sdk.openFeedback("Ann", "Server 1", [](const std::string&) {});
  ASSERT_EQ(phone.calls.size(), 1u);
  // This is the JNI form of two strings and an int, with no result. Java methods are found by name
  // and signature together, so one wrong letter makes the lookup fail.
  EXPECT_EQ(phone.calls[0].signature, "(Ljava/lang/String;Ljava/lang/String;I)V");
  EXPECT_EQ(phone.calls[0].arguments[1].text(), "Server 1");
  sdk.openAccountCenter();
  EXPECT_EQ(phone.calls[1].signature, "(I)V");
  phone.answers["OoOo"] = "device 7";
  EXPECT_EQ(sdk.getDeviceId(), "device 7");
  EXPECT_EQ(phone.calls[2].signature, "()Ljava/lang/String;");

  phone.targetPlatform = Platform::windows;
  // Windows has neither side to call: the count stays at 3 and the device id is empty, though an
  // answer is prepared.
  sdk.sdkInit();
  EXPECT_EQ(sdk.getDeviceId(), "");
  EXPECT_EQ(phone.calls.size(), 3u);
}

TEST_F(PhoneTest, someCallsWaitForTheRightBuild) {
  phone.targetPlatform = Platform::android;
  phone.versionCode = 7;
  // Clears the list first, so that each round counts its own calls: none with version 7 and no
  // region, all four with version 8 and region 1.
  auto tryAll = [&] {
    phone.calls.clear();
    sdk.consumePurchase("token");
    sdk.openCustomerService(5);
    sdk.setCustomerServiceLanguage("en");
    sdk.analyticsInit();
    return phone.calls.size();
  };
  EXPECT_EQ(tryAll(), 0u);
  phone.manifest["regiontype"] = "1";
  phone.versionCode = 8;
  EXPECT_EQ(tryAll(), 4u);
}

TEST_F(PhoneTest, anAnswerComesInALaterFrame) {
  phone.targetPlatform = Platform::android;
  // Prepared for the purchase alone; the sign-in stays open until the test answers it by hand.
  phone.answers["OOo"] = "20000";
  std::vector<std::string> heard;
  sdk.startPurchase("{}", ownerless([&](const std::string& text) { heard.push_back(text); }));
  sdk.thirdPartySignIn(ownerless([&](const std::string& text) { heard.push_back(text); }));
  EXPECT_TRUE(heard.empty());
  // The second poll must not deliver the same answer again, so exactly one text is heard.
  phone.poll();
  phone.poll();
  EXPECT_EQ(heard, std::vector<std::string>{"20000"});
  phone.calls.back().answer("1001");
  EXPECT_EQ(heard.back(), "1001");
}

TEST(phoneCalls, goToTheSideThatThePhoneHas) {
  Stage stage;
  Phone& phone = stage.client.phone;
  phone.answers["getIDFA"] = "ad-7";
  // The iPhone gets a call for each step, Android a single one and Windows none. Only the iPhone
  // gives the prepared id; the others fall back to "NAN".
  for (auto [platform, methods, idfa] :
       {std::tuple{Platform::iphone, "umnengInit onRegister onLogin onCreateRole onPay getIDFA ", "ad-7"},
        {Platform::android, "OOOo ", "NAN"},
        {Platform::windows, "", "NAN"}}) {
    phone.targetPlatform = platform;
    phone.calls.clear();
    sdkAnalyticsInit();
    sdkOnRegister("ann");
    sdkOnLogin("ann");
    sdkOnCreateRole(3);
    sdkOnPay("ann", "o1", 5, "USD", "card");
    EXPECT_EQ(getIdfa(), idfa);
    std::string called;
    for (const Phone::Call& call : phone.calls) called += call.method + " ";
    EXPECT_EQ(called, methods);
  }
  phone.targetPlatform = Platform::android;
  restartAppLater();
  // The restart comes between 2 and 2.3 seconds after it was asked for.
  stage.wait(2);
  EXPECT_EQ(phone.calls.size(), 0u);
  stage.wait(0.3);
  EXPECT_EQ(phone.calls.size(), 1u);
}

TEST(phoneCalls, aShareIsReportedOnce) {
  Stage stage;
  // No promotion is set yet, so this sends nothing. Of the two calls after it is set, the first
  // uses it up and the second finds nothing to report.
  onShareReturn();
  stage.client.phone.sharePromotionId = 3;
  onShareReturn();
  onShareReturn();
  ASSERT_EQ(stage.sent.size(), 1u);
  EXPECT_EQ(toJson(stage.sent[0].c), R"({"promotionId":3,"aspect":1})");
}

TEST(phoneCalls, theBackKeyClosesTheHelpOrAsksToLeave) {
  Stage stage;
  winMgr::addWindow(std::make_unique<Node>(), "webHelpView");
  // An open help window takes the key for itself: it closes, and no question appears.
  askExitGame();
  EXPECT_EQ(winMgr::getWindow("webHelpView"), nullptr);
  EXPECT_FALSE(stage.shows("MessageBox"));
  // Asking twice must not stack two boxes, since one cancel has to leave none.
  askExitGame();
  askExitGame();
  stage.wait(0.5);
  stage.tap("MessageBox/btn_cancel");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("MessageBox") || stage.client.left());
  askExitGame();
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_TRUE(stage.client.left());
}

TEST(Client, remembersTheLastTouch) {
  Stage stage;
  const int64_t before = stage.client.lastTouch;
  stage.wait(1);
  stage.Stage::tap(Vec2{5, 5});
  // The time is in milliseconds, so one second of waiting moves it by at least 1000.
  EXPECT_GE(stage.client.lastTouch, before + 1000);
}
