/*
 * Plays the start of the game on a Stage: the logo gives way to the terms or to the login,
 * depending on platform and settings. Further tests put each layout on the stage once and try the
 * showcase. Settings have to be made before openLogo, as they decide what follows the logo.
 */
#include <cstdlib>

#include "common/userSettings.h"
#include "shell/shell.h"
#include "tests/Stage.h"

namespace {

struct Start {
  const char* name;
  Platform platform;
  const char* region;
  bool accepted;
  bool asks;
};

}  // namespace

TEST(startUp, termsAreAskedForOnApplesPhonesUntilTheyAreAccepted) {
  for (const Start& start :
       {Start{"iphone", Platform::iphone, "", false, true}, Start{"ipad", Platform::ipad, "", true, false},
        Start{"mac", Platform::mac, "", false, true}, Start{"android", Platform::android, "", false, false},
        Start{"android, region 1", Platform::android, "1", false, false},
        Start{"windows", Platform::windows, "", false, false}}) {
    SCOPED_TRACE(start.name);
    // A stage for each case, so that no acceptance or window is carried over.
    Stage stage({.platform = start.platform});
    stage.client.phone.manifest["regiontype"] = start.region;
    stage.client.settings.setBool("checkbox_treaty_click", start.accepted);
    openLogo();
    // After 1.7 s the logo still stands alone; after 2.4 s in all, one of the two views must have
    // followed.
    stage.wait(1.7);
    EXPECT_FALSE(stage.shows("treatyView") || stage.shows("loginView"));
    stage.wait(0.7);
    EXPECT_EQ(stage.shows("treatyView"), start.asks);
    EXPECT_EQ(stage.shows("loginView"), !start.asks);
  }
}

TEST(startUp, acceptingIsRememberedAndDecliningEndsTheGame) {
  Stage stage({.platform = Platform::iphone});
  openLogo();
  stage.wait(2.5);
  stage.tap("treatyView/btn_ok");
  EXPECT_TRUE(stage.client.settings.getBool("checkbox_treaty_click"));
  EXPECT_TRUE(stage.shows("loginView"));

  // Taking the acceptance back makes the same stage ask once more.
  stage.client.settings.setBool("checkbox_treaty_click", false);
  openLogo();
  stage.wait(2.5);
  stage.tap("treatyView/btn_cancel");
  EXPECT_TRUE(stage.client.left());
  EXPECT_FALSE(stage.client.again());
}

TEST(startUp, everyLayoutLoadsWithoutComplaint) {
  Stage stage;
  for (const std::string& name : stage.engine.layouts.names()) {
    SCOPED_TRACE(name);
    stage.engine.runScene(stage.engine.layouts.load(name));
    stage.wait(0.02);
  }
}

TEST(showcase, opensWithEveryWidget) {
  Stage stage;
  openShowcase();
  stage.wait(0.5);
  stage.tap("btn_pick");
  stage.wait(0.5);
  // The number in the box has to follow the slider.
  stage.slide("slider_worker", 50);
  EXPECT_EQ(stage.text("editBoxNum"), "600");
}
