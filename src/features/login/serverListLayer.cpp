#include "login/serverListLayer.h"

#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "model/PlayerData.h"

void serverListLayer::init() {
  if (!client().phone.isAndroid()) user().sdkid = client().settings.getLastAccount();
  ServerWindow::init();
  if (user().sdkid.empty()) showGroup(1);
}

std::vector<ServerGroup> serverListLayer::groups() const {
  std::vector<ServerGroup> groups = serverGroups();
  groups.insert(groups.begin(), {"tid90732"_text, recentServers(user().sdkid)});
  return groups;
}

void serverListLayer::groupTapped(int group) {
  const bool nobodyYet = group == 0 && user().sdkid.empty();
  if (nobodyYet) showTip("tid90734"_text);
  showGroup(nobodyYet ? 1 : group);
}

void serverListLayer::chooseServer(const serverData& server) {
  client().events.post("choose_server", server.sid);
  close();
}
