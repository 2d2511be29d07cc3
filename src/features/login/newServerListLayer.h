#pragma once

#include "login/ServerWindow.h"

/// The player picks a server to begin another role on; the client starts anew there.
class newServerListLayer final : public ServerWindow {
 public:
  /// `roles`: those that the account has already.
  newServerListLayer(Node& node, Value roles) : ServerWindow(node), roles_(std::move(roles)) {}

 private:
  std::vector<ServerGroup> groups() const override { return serverGroups(); }
  void fillCell(View& cell, const serverData& server) override;
  void chooseServer(const serverData& server) override;
  bool hasRole(const serverData& server) const;

  Value roles_;
};

/// Signs out; the login screen that comes up has that server chosen.
void switchToServer(int64_t sid);
