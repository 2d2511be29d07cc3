// A signed-in player without a screen or a server.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "model/Ask.h"
#include "model/State.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "tests/EngineStage.h"
#include "tests/TestServer.h"

using Lines = std::vector<std::string>;

/// Notes what the model wants shown. A text reads as its id with what fills it: "moreStamina(5)".
class RecordingHost final : public Host {
 public:
  // In the order in which they were shown. A box that can be refused ends in " or cancel".
  Lines tips, boxes;
  Callback<void(bool ok)> answerBox;  // of the last box

  // Stands for a question by its address, so questions of different signatures fit into one map.
  // The constructor is implicit to let tests write asked.contains(Ask::restart).
  struct Key {
    const void* question;
    template <class Signature>
    Key(const Question<Signature>& what) : question(&what) {}
    auto operator<=>(const Key&) const = default;
  };
  std::map<Key, Value> asked;  // a list of what came with each call: nothing, a value or a list of them

  RecordingHost() {
// Answers each question listed in asks.def, so a new one there is recorded without a change here.
#define ASK(name, ...) record(Ask::name);
#include "model/asks.def"
  }

  std::string text(TextId id, const std::vector<std::string>& arguments) override {
    std::string text(id.name());
    // The first argument is known by its address, not its value, so equal arguments are no
    // trouble: 5 and 5 give "(5, 5)".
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
  // The member holds one share itself; any further one belongs to somebody who still waits.
  bool isWaiting() const { return waits_.use_count() > 1; }

 private:
  template <class R, class... A>
  void record(const Question<R(A...)>& what) {
    answer(what, ownerless([this, &what](const A&... with) {
             // The argument types come from the question, and toValue() needs an overload for each
             // of them.
             const std::vector<Value> all{toValue(with)...};
             asked[what].push(all.empty() ? Value() : all.size() == 1 ? all[0] : Value::list(all));
             // The asker gets the default value of the result type, such as false or 0.
             return R();
           }));
  }
  static Value toValue(const Value& value) { return value; }
  static Value toValue(Tile tile) { return Value::table({{"x", tile.x}, {"y", tile.y}}); }

  std::shared_ptr<void> waits_ = std::make_shared<int>();
};

// The bases are built before the members, so the engine is there when the model is made.
class ModelTest : public testing::Test, public EngineStage, public TestServer {
 protected:
  ModelTest() { serve(); }
  using TestServer::receive;
  // An overload here hides the inherited one, hence the using above.
  void receive(MsgType type, std::string_view content, ServerKind from) {
    TestServer::receive(type, content, from == SERVER_MAIN ? gameConn() : crossConn());
  }

  // The order matters: the model takes references to the two before it.
  RecordingHost host;
  Connections connections;
  UserDataModel model{host, connections};
  State& user = ::state();
};
