// The lords of an account on all servers.
#include "common/userSettings.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/state/login.h"
#include "tests/login/LoginTest.h"

TEST_F(LoginTest, aLordIsChangedOrBegunOnAnotherServer) {
  open();
  change(loginState()).sdkid = "player";
  change(user()).uid = 100'001;  // the one on server 23
  change(user()).name = "Renamed";
  // Makes 23 the current server, so a later change of the setting can be told apart.
  stage.client.settings.saveLastServer({}, {}, "23");
  int restarts = 0;
  // Counts the restarts. At that moment the old server must still be set, because closing windows
  // save under it; 22 is written only afterwards.
  stage.client.answer(Ask::loadBackMenu, ownerless([&] {
                        ++restarts;
                        EXPECT_EQ(stage.client.settings.getUserSid(), "23") << "where windows keep settings";
                      }));
  openRoles();
  untilShown("RoleSelectView");
  stage.wait(0.5);

  std::string servers;
  for (auto slot : {"[0]", "[1]", "[2]"})
    servers += stage.text("Panel_temple" + std::string(slot) + "/text_server") + " ";
  EXPECT_EQ(servers, "Kingsbridge Duskmoor Dawnbreak ");
  // The lord being played is shown with the name from user(), which was changed above.
  EXPECT_EQ(stage.text("Panel_temple[2]/text_name"), "Lv.30 Renamed");
  EXPECT_TRUE(stage.shows("Panel_temple[2]/text_cur"));
  EXPECT_FALSE(stage.shows("Panel_temple[0]/text_cur"));
  EXPECT_EQ(tipAfter("Panel_temple[2]"), "You are playing this lord now.");

  stage.tap("Panel_temple[0]");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_cancel");
  stage.wait(0.5);
  // Cancelling must neither restart nor choose a server.
  EXPECT_EQ(restarts, 0);

  // The fourth place holds no lord and leads to the list of servers, where one can be begun.
  stage.tap("Panel_temple[3]");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("server_cell[0]/Image_cur_txt"), "You are here");
  EXPECT_EQ(tipAfter("server_cell[0]"), "You already have a lord on this server.");
  stage.tap("server_cell[1]");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(restarts, 1);
  EXPECT_EQ(stage.client.settings.getUserSid(), "22");

  stage.client.phone.targetPlatform = Platform::android;  // which restarts the app itself
  stage.wait(0.5);
  stage.tap("server_cell[1]");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_TRUE(stage.shows("waitMask"));
  EXPECT_FALSE(stage.client.left());
  // On Android the app ends after about two seconds and starts again, without the request that
  // restarts counts.
  stage.wait(2.1);
  EXPECT_TRUE(stage.client.left() && stage.client.again());
  EXPECT_EQ(restarts, 1);
}
