#pragma once

#include "common/blocks/TableList.h"
#include "login/servers.h"

/// Servers in groups: the groups on the left, the servers of the chosen one on the right.
class ServerWindow : public View {
 public:
  explicit ServerWindow(Node& node);

 protected:
  void init() override;
  /// Shows the group with this index.
  void showGroup(int group);

  virtual std::vector<ServerGroup> groups() const = 0;
  virtual void groupTapped(int group) { showGroup(group); }
  /// What a cell shows besides the server's name and marks.
  virtual void fillCell(View& cell, const serverData& server) {}
  virtual void chooseServer(const serverData& server) = 0;

 private:
  void fillGroup(Row& row, const ServerGroup& group);
  void fillServer(Row& row, const serverData& server);

  TableList<ServerGroup> groups_;
  GridList<std::shared_ptr<const serverData>> servers_;
};
