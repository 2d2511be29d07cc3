/*
 * Lists servers for beginning another role, labels those where the account has one and moves the
 * client to the server chosen. hasRole() serves both the labels and the refusal in chooseServer(),
 * so a labelled server can't be chosen.
 */
#include "login/newServerListLayer.h"

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "model/Ask.h"
#include "shell/shell.h"

void newServerListLayer::fillCell(View& cell, const serverData& server) {
  if (!hasRole(server)) return;
  // An id that can't be read as a number becomes -1 and so matches no ordinary server.
  const bool current = Value(client().settings.getUserSid()).toInt(-1) == server.sid;
  cell.widget("Image_cur_txt").setVisible(true);
  cell.setText("Image_cur_txt", current ? "youAreHere"_text : "lordLivesHere"_text);
}

void newServerListLayer::chooseServer(const serverData& server) {
  if (hasRole(server)) return showTip("lordOnServerAlready"_text);
  confirmThen("askBeginNewLord"_text, own([this, sid = server.sid] {
                if (!client().phone.isAndroid()) return switchToServer(sid);
                client().settings.saveLastServer({}, {}, std::to_string(sid));
                // The lambda holds the wait mask's token, which keeps the mask up until the
                // restart.
                after(1, [wait = showWaitMask()] { restartGame(); });
              }));
}

bool newServerListLayer::hasRole(const serverData& server) const {
  return std::ranges::any_of(roles_.items(),
                             [&](const Value& role) { return role["server"].toInt(-1) == server.sid; });
}

void switchToServer(int64_t sid) {
  client().ask(Ask::loadBackMenu);  // the windows that close with it still keep settings for this lord
  client().settings.saveLastServer({}, {}, std::to_string(sid));
}
