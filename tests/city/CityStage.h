// A city without window, socket or waiting, filled by the messages of a test.
#pragma once

#include "city/city.h"
#include "city/cityView.h"
#include "practice/day.h"
#include "protocol/Connection.h"
#include "tests/Stage.h"

class CityTest : public testing::Test {
 protected:
  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  /// A grown city: 50 buildings, soldiers, an alliance.
  void enterRichCity() {
    for (const Message& message : richAccount())
      if (message.t != MsgType::ROLE_INFO) gameConn().receive(message);
    open([] {
      for (const Message& message : richAccount())
        if (message.t == MsgType::ROLE_INFO) gameConn().receive(message);
    });
  }
  /// As after loading: the city opens, then the player's data arrive. Plots as CITY_BUILDING_INIT lists them.
  /// The tutorial is over, unless `role` says otherwise.
  void enterCity(std::string_view buildings = "[]", std::string_view role = "{}") {
    receive(MsgType::CITY_BUILDING_INIT, "{\"list\": " + std::string(buildings) + "}");
    Value c = parseJson(role);
    if (!c.has("guideIndex")) c.set("guideIndex", 99);
    open([&] { gameConn().receive({MsgType::ROLE_INFO, c}); });
  }
  cityView& city() { return *mainCity(); }
  bool hasSent(MsgType type) const { return stage.hasSent(type); }

  Stage stage;
  std::vector<Message>& sent = stage.sent;

 private:
  template <class F>
  void open(F receiveRole) {
    openCity();
    receiveRole();
    stage.wait(1);  // the clouds open
    sent.clear();
  }
};
