// What players say. Somebody always has an answer.
#include "practice/Feature.h"

namespace {

class Chat final : public Feature {
 public:
  explicit Chat(Lord& lord) : Feature(lord), record_(lord.takeFromAccount(MsgType::GET_CHAT_RECORD)) {
    using enum MsgType;
    for (const MsgType channel : {WORLD_CHAT_INFO, FAMLIY_CHAT_INFO, CAMOP_CHAT_INFO, CROSS_CHAT_INFO})
      on(channel, [this, channel](const Value& c) {
        this->lord.tell(channel, line(this->lord.uid, this->lord.info()["name"].toText(), c["text"]));
        this->lord.begin({.time = 1200, .done = [this, channel](const Lord::Job&) {
                            this->lord.tell(channel,
                                            line(70, "Isolde", answers[next_++ % std::size(answers)]));
                          }});
      });
  }

  /// What others have said shortly before.
  void signIn() override {
    if (!record_.has("worldList")) return;
    constexpr int64_t dayBegins = 1'700'000'000'000;
    Value record = Value::table();
    for (const auto& [channel, lines] : record_.fields()) {
      Value fresh = Value::list();
      for (const Value& said : lines.items()) {
        Value line = said.copy();
        line.set("date", serverNow() + said["date"].toInt() - dayBegins);
        fresh.push(line);
      }
      record.set(channel, fresh);
    }
    lord.tell(MsgType::GET_CHAT_RECORD, record);
  }

 private:
  static Value line(int64_t uid, const std::string& name, const Value& text) {
    return Value::table({{"uid", uid},
                         {"name", name},
                         {"familyName", "Silver Tide"},
                         {"shorName", "TIDE"},
                         {"degree", 2},
                         {"head", uid == 70 ? 3 : 1},
                         {"fightNum", 912'400},
                         {"nationIcon", 2},
                         {"content", Value::list({text})},
                         {"date", serverNow()}});
  }
  static constexpr const char* answers[] = {
      "{EST}👍{EET} We meet at 505,470.", "<txt0030,ff0000>Free gems!& Not really.",
      "Who has wood to spare? My walls need a lot of it, and the next attack will surely come soon."};
  const Value record_;
  size_t next_ = 0;
};

const Registered<Chat> registered;

}  // namespace
