#pragma once

#include "login/ServerWindow.h"

/// The player picks the server to sign in to; the login screen hears of it by the event "choose_server". The
/// first group holds the servers where the account has played lately.
class serverListLayer final : public ServerWindow {
 public:
  using ServerWindow::ServerWindow;

 private:
  void init() override;
  std::vector<ServerGroup> groups() const override;
  void groupTapped(int group) override;
  void chooseServer(const serverData& server) override;
};
