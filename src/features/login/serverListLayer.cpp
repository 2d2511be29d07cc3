/*
 * Puts the account's recent servers before the groups of all servers and reports the player's
 * choice to the login screen as an event.
 */
#include "login/serverListLayer.h"

#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "model/state/login.h"

void serverListLayer::init() {
  if (!client().phone.isAndroid()) keepAccount(client().settings.getLastAccount());
  ServerWindow::init();
  // Without an sdkid there is nobody whose visits could be listed, so group 1, the newest servers,
  // is shown.
  if (loginState().sdkid.empty()) showGroup(1);
}

std::vector<ServerGroup> serverListLayer::groups() const {
  std::vector<ServerGroup> groups = serverGroups();
  groups.insert(groups.begin(), {"recent"_text, recentServers(loginState().sdkid)});
  return groups;
}

void serverListLayer::groupTapped(int group) {
  const bool nobodyYet = group == 0 && loginState().sdkid.empty();
  if (nobodyYet) showTip("notPlayedAnywhereYet"_text);
  showGroup(nobodyYet ? 1 : group);
}

void serverListLayer::chooseServer(const serverData& server) {
  client().events.post(News::serverChosen, server.sid);
  close();
}
