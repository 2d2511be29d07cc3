// A signed-in player without a screen or a server.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "model/State.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "tests/EngineStage.h"
#include "tests/TestServer.h"

using Lines = std::vector<std::string>;

/// Notes what the model wants shown. A text reads as its id with what fills it: "moreStamina(5)".
class RecordingHost final : public Host {
 public:
  Lines tips, boxes;
  Callback<void(bool ok)> answerBox;  // of the last box
  std::map<Ask, Value> asked;         // a list of what came with each call
  std::map<Ask, Value> answers;

  std::string text(TextId id, const std::vector<std::string>& arguments) override {
    std::string text(id.name());
    for (const std::string& a : arguments) text += (&a == arguments.data() ? "(" : ", ") + a;
    return arguments.empty() ? text : text + ")";
  }
  std::string resolveTextByMode(const Value& text, int64_t mode) override {
    return mode == 0 ? text.toText() : "resolved " + (text.text().empty() ? toJson(text) : text.toText());
  }
  void showTip(const std::string& text, std::string_view colour) override {
    tips.push_back(colour.empty() ? text : std::string(colour) + " " + text);
  }
  void showConfirm(const std::string& text, Owned<void(bool ok)> answer, bool cancel) override {
    boxes.push_back(text + (cancel ? " or cancel" : ""));
    answerBox = answer;
  }
  std::shared_ptr<void> wait() override { return waits_; }
  Value ask(Ask what, const Value& with) override {
    asked[what].push(with);
    return answers[what];
  }
  bool isWaiting() const { return waits_.use_count() > 1; }

 private:
  std::shared_ptr<void> waits_ = std::make_shared<int>();
};

class ModelTest : public testing::Test, public EngineStage, public TestServer {
 protected:
  ModelTest() { serve(); }
  using TestServer::receive;
  void receive(MsgType type, std::string_view content, ServerKind from) {
    TestServer::receive(type, content, from == SERVER_MAIN ? gameConn() : crossConn());
  }

  RecordingHost host;
  Connections connections;
  UserDataModel model{host, connections};
  State& user = ::state();
};
