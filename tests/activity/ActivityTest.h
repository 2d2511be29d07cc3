/*
 * Gives each activity test a whole client with the activities window showing one activity, and
 * plays the server's part towards it. Later changes go in under the same message type that carries
 * the client's claims, yet only what the client sends is recorded, so reading the newest claim
 * never returns an update. Every piece of JSON is built from raw text that the tests pass in.
 */
#pragma once

#include "activity/activity.h"
#include "items/items.h"
#include "tests/Stage.h"

/// The activities window with one of them shown.
class ActivityTest : public testing::Test {
 protected:
  ActivityTest() { answerWithPayments(); }
  /// `fields`: what the server tells of it, without the id.
  void show(int64_t id, const std::string& fields = "") {
    openActivities(1, id);
    // The list names the id in the same group 1 that the window was opened with, and the view
    // follows it.
    stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [{"gp": 1, "id": )" + std::to_string(id) + "}]}");
    stage.receive(MsgType::ACTIVITY_INIT_VIEW, content(id, fields));
    stage.wait(0.5);
  }
  void update(int64_t id, const std::string& fields = "") {
    stage.receive(MsgType::ACTIVITY_UPDATE_DETAIL, content(id, fields));
    stage.wait(0.1);
  }
  /// An offer for money.
  void sell(int64_t id, const std::string& price = "$4.99", const std::string& fields = "") {
    stage.receive(MsgType::RECHARGE, R"({"list": [{"id": )" + std::to_string(id) +
                                         R"(, "type": 3, "rmb": ")" + price + "\"" +
                                         (fields.empty() ? "" : ", ") + fields + "}]}");
  }
  std::string claimed() const { return stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL); }

  Stage stage;

 private:
  // The fields are pasted in as they stand, so they must be JSON members without outer braces.
  // With id 37 and "value": 5 this gives {"activityId": 37, "value": 5}; without fields the comma
  // goes too, which keeps the text valid.
  static std::string content(int64_t id, const std::string& fields) {
    return R"({"activityId": )" + std::to_string(id) + (fields.empty() ? "" : ", ") + fields + "}";
  }
};
