/*
 * Shows groups of servers on the left and the servers of the selected group on the right. The
 * derived class supplies the groups, which init loads before it shows the first one. A tap on
 * another group passes through groupTapped, which by default leads to showGroup and refills the
 * right side.
 */
#include "login/ServerWindow.h"

#include "model/formatText.h"

ServerWindow::ServerWindow(Node& node)
    : View(node),
      groups_(*this, "Panel_left", "serItem",
              [this](Row& row, const ServerGroup& group) { fillGroup(row, group); },
              {.tap =
                   [this](Row& row, const ServerGroup&) {
                     // A tap on the selected group is dropped, so its servers are not loaded
                     // again.
                     if (!row.selected) groupTapped(row.index);
                   }}),
      servers_(
          *this, "Panel_right", "server_cell",
          [this](Row& row, const std::shared_ptr<const serverData>& server) { fillServer(row, *server); },
          {.tap = [this](Row&, const std::shared_ptr<const serverData>& server) { chooseServer(*server); },
           .empty = "noServersHereYet"_text}) {}

void ServerWindow::init() {
  onClick("close", [this] { close(); });
  groups_.setRecords(groups());
  showGroup(0);
}

void ServerWindow::showGroup(int group) {
  // The cast turns -1 into a huge number, so one test refuses negative indexes, those past the end
  // and an empty list.
  if (size_t(group) >= groups_.records().size()) return;
  groups_.select(group);
  servers_.setRecords(groups_.records()[size_t(group)].servers, 0);
}

void ServerWindow::fillGroup(Row& row, const ServerGroup& group) {
  row.widget("choose").setVisible(row.selected);
  row.setText("Text_t", group.label);
  row.widget("Text_t").setColor(row.selected ? Color{232, 225, 144} : Color{192, 178, 151});
}

void ServerWindow::fillServer(Row& row, const serverData& server) {
  row.widget("Image_new").setVisible(server.isNew());
  row.widget("Image_recom").setVisible(server.isRecommended());
  row.setText("Text_serverName",
              server.status <= 0 ? formatText("closedServer"_text, server.name) : server.name);
  fillCell(row, server);
}
