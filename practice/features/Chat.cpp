// What players say. Who is alone has somebody who answers.
#include "practice/Feature.h"

namespace {

class Chat final : public Feature {
 public:
  explicit Chat(Lord& lord) : Feature(lord), record_(lord.takeFromAccount(MsgType::GET_CHAT_RECORD)) {
    using enum MsgType;
    for (const MsgType channel : {WORLD_CHAT_INFO, FAMLIY_CHAT_INFO, CAMOP_CHAT_INFO, CROSS_CHAT_INFO})
      on(channel, [this, channel](const Value& c) {
        const Value said = line(this->lord.uid, this->lord.info(), c["text"]);
        const std::vector<Lord*> others = this->lord.others();
        this->lord.tell(channel, said);
        for (const Lord* other : others) other->tell(channel, said);
        if (!others.empty()) return;
        this->lord.begin({.time = 1200, .done = [this, channel](const Lord::Job&) {
                            this->lord.tell(channel, line(70, isolde, answers[next_++ % std::size(answers)]));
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
  /// `who`: as ROLE_INFO tells of a lord.
  static Value line(int64_t uid, const Value& who, const Value& text) {
    return Value::table({{"uid", uid},
                         {"name", who["name"]},
                         {"familyName", who["familyName"]},
                         {"shorName", who["shorName"]},
                         {"degree", who["familyDegree"]},
                         {"head", who["head"]},
                         {"fightNum", who["fightPower"]},
                         {"nationIcon", 2},
                         {"content", Value::list({text})},
                         {"date", serverNow()}});
  }
  const Value isolde = Value::table({{"name", "Isolde"},
                                     {"familyName", "Silver Tide"},
                                     {"shorName", "TIDE"},
                                     {"familyDegree", 2},
                                     {"head", 3},
                                     {"fightPower", 912'400}});
  static constexpr const char* answers[] = {
      "{EST}👍{EET} We meet at 505,470.", "<txt0030,ff0000>Free gems!& Not really.",
      "Who has wood to spare? My walls need a lot of it, and the next attack will surely come soon."};
  const Value record_;
  size_t next_ = 0;
};

const Registered<Chat> registered;

}  // namespace
