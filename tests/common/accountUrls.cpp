/*
 * Checks the addresses built for the account server and the text checker: which parameters they
 * carry, how values are escaped, and what changes with the platform, the manifest and the stored
 * settings.
 */
#include "common/accountUrls.h"

#include "model/state/login.h"
#include "tests/Stage.h"

TEST(accountUrls, carryWhatTheAccountServerWants) {
  using namespace accountUrlBuilder;
  Stage stage({.platform = Platform::iphone, .accountServerUrl = "http://a"});
  EXPECT_EQ(loginUrl("abc", "pw", 7), "http://a/login?account=abc&pwd=pw&sid=7&source=NAN&kxtype=0");
  EXPECT_EQ(updatePwdUrl("a&b", "#1", "ü"), "http://a/updatepwd?account=a%26b&pwd=%231&newPwd=%C3%BC");
  EXPECT_EQ(sdkLoginUrl("t", 3), "http://a/sdkLogin?token=t&sid=3&pid=1&source=NAN&kxtype=0");
  EXPECT_EQ(noticeUrl(), "http://a/notice_en.jsp");

  stage.client.phone.targetPlatform = Platform::android;
  // On Android the channel from the manifest replaces NAN as the source, and regiontype becomes
  // kxtype.
  stage.client.phone.manifest = {{"UMENG_CHANNEL", "shop"}, {"regiontype", "1"}};
  EXPECT_EQ(serversUrl("2", 1), "http://a/servers?ver=2&language=1&kxtype=1");
  EXPECT_EQ(quickLoginUrl(5), "http://a/quickLogin?sid=5&source=shop&kxtype=1");

  stage.client.store.set("textCheckServerUrl", std::string("http://check:81"));
  // A line break is sent as %0D%0A and a space as a plus sign; checkedText turns both back, with a
  // single \n for the break.
  EXPECT_EQ(textCheckUrl("checkChat", "a b\nc", "42"),
            "http://check:81/ck/pelko-checker/checkChat?content=a+b%0D%0Ac&userId=42");
  EXPECT_EQ(checkedText("a+b%0D%0Ac"), "a b\nc");
  // Once the token holds an account, that account takes the place of the id passed in.
  change(loginState()).curToken = parseJson(R"({"cn":{"account":"me"}})");
  EXPECT_TRUE(textCheckUrl("checkNick", "x", "42").ends_with("&userId=me"));
}
