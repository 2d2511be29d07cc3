// What players say.
#include "practice/features/Chat.h"

#include <algorithm>

#include "practice/Alliances.h"
#include "practice/features/FlagBattle.h"
#include "practice/features/Kingdom.h"
#include "practice/features/StrangeLand.h"

namespace {

/// The last lines, for who comes later; by alliance, or by room.
struct ChatRecord {
  explicit ChatRecord(World&) {}
  std::map<int64_t, std::vector<Value>> lines;
  /// Each line has a moment of its own: clients sort them by it.
  int64_t now() { return last_ = std::max(serverNow(), last_ + 1); }
  // The 31st line of a room pushes out its oldest.
  void add(int64_t room, const Value& line) {
    constexpr size_t most = 30;
    std::vector<Value>& known = lines[room];
    known.push_back(line);
    if (known.size() > most) known.erase(known.begin());
  }
  void keep(Memory& memory) { memory("lines", lines); }

 private:
  int64_t last_ = 0;
};

// Each lord has his own Chat with his own pauses, while the record of lines belongs to the world
// and is shared by all of them.
class Chat final : public Feature {
 public:
  explicit Chat(Lord& owner) : Feature(owner) {
    using enum MsgType;
    lord.takeFromAccount(GET_CHAT_RECORD);
    for (const MsgType channel : {WORLD_CHAT_INFO, FAMLIY_CHAT_INFO, CAMOP_CHAT_INFO, CROSS_CHAT_INFO})
      on(channel, [this, channel](const Value& c) { say(channel, c["text"]); });
    on(CROSS_CHAT_TRUMPET, [this](const Value& c) { shout(c["type"].toInt(), c["content"]); });
    on(CROSS_CHAT_RECORD, [this](const Value&) {
      lord.tell(CROSS_CHAT_RECORD,
                {{"worldList", Value::list(lines_[ofServers])}, {"campList", Value::list(lines_[camp()])}});
    });
  }

  /// What others have said shortly before.
  void signIn() override {
    // Without an alliance the id is 0, which is also the key of ofAll. Hence the check below:
    // otherwise the world's lines would appear as the family's.
    const int64_t own = allianceOf(lord);
    lord.tell(MsgType::GET_CHAT_RECORD, {{"worldList", Value::list(lines_[ofAll])},
                                         {"familyList", own ? Value::list(lines_[own]) : Value::list()}});
  }

  // Needs the lord's alliance to be changed already, since signIn looks it up again to send the
  // new lines after the clearing.
  void changeRoom() {
    constexpr int64_t ofAlliance = 2;
    lord.tell(MsgType::MSG_WORLD_CHAT_CLEAR, {{"type", ofAlliance}});
    signIn();
  }

 private:
  // These share the map's keys with the alliance ids, which therefore must be positive. Without a
  // flag camp() is -9, and the camps follow from -8; they must end before -1.
  enum Room : int64_t { ofCamps = -9, ofServers = -1, ofAll };  // each camp of the flag battle has its own
  int64_t camp() const {
    const bool hasFlag = lord.world.part<StrangeLand>().isAt(lord, StrangeLand::flags);
    return ofCamps + (hasFlag ? 1 + int64_t(FlagBattle::campOf(lord)) : 0);
  }
  // Decides for one listener at a time. World chat reaches everyone, the channel between servers
  // only those who are abroad.
  bool reaches(MsgType channel, const Lord& one) const {
    if (channel == MsgType::FAMLIY_CHAT_INFO) return areAllies(one, lord);
    if (channel == MsgType::CAMOP_CHAT_INFO) return lord.world.part<StrangeLand>().areFriends(one, lord);
    return channel != MsgType::CROSS_CHAT_INFO || isAbroad(one);
  }
  void say(MsgType channel, const Value& text) {
    const bool toAllies = channel == MsgType::FAMLIY_CHAT_INFO;
    if (toAllies && !allianceOf(lord)) return lord.refuse("NOT_FAMILY_CHAT");
    constexpr int64_t pause = 9'000;  // clients wait ten seconds, by their own clocks
    // A channel not used before starts at 0, so its first line passes. Each channel has its own
    // pause, and allies have none.
    int64_t& last = saidAt_[channel];
    if (!toAllies && serverNow() < last + pause) return lord.refuse("TALK_TOO_MUCH");
    // Set only after the checks, so a refused line doesn't lengthen the wait.
    last = serverNow();
    const Value said = Value::table({{"uid", lord.uid},
                                     {"name", lord.name},
                                     {"familyName", lord.familyName},
                                     {"shorName", lord.shorName},
                                     {"degree", lord.familyDegree},
                                     {"worldDegree", lord.world.part<Kingdom>().officeOf(lord)},
                                     {"head", lord.head},
                                     {"image", lord.image},
                                     {"title", lord.title},
                                     {"vip", lord.showVip ? lord.vipLevel : 0},
                                     {"fightNum", lord.fightPower},
                                     {"nationIcon", lord.world.part<Alliances>().flagOf(lord)},
                                     {"content", Value::list({text})},
                                     {"date", record_.now()}});
    // The room has to be the one that signIn and CROSS_CHAT_RECORD read, or the line would be
    // missing for those who come later.
    record_.add(toAllies                              ? allianceOf(lord)
                : channel == MsgType::CROSS_CHAT_INFO ? ofServers
                : channel == MsgType::CAMOP_CHAT_INFO ? camp()
                                                      : ofAll,
                said);
    for (const Lord* one : lord.world.lords)
      if (one == &lord || reaches(channel, *one)) one->tell(channel, said);
  }

  /// Everybody reads it, whatever he does. The louder, the dearer.
  void shout(int64_t kind, const Value& text) {
    // Indexed by kind - 1, so kind 3 costs 50. The range is checked before the price is looked up.
    constexpr int64_t gems[] = {10, 20, 50};
    if (kind < 1 || kind > std::ssize(gems)) return lord.refuse("UNKNOWN_DEFTYPE");
    if (!lord.pay({{GEMS, gems[kind - 1]}})) return;
    // Goes out to the whole world but isn't added to the record, so whoever signs in later doesn't
    // see it. It still takes its date from there, in order with the other lines.
    lord.world.tell(MsgType::CROSS_CHAT_TRUMPET,
                    Value::table({{"uid", lord.uid},
                                  {"nm", lord.name},
                                  {"fsn", lord.familyName},
                                  {"shorName", lord.shorName},
                                  {"deg", lord.familyDegree},
                                  {"worldDegree", lord.world.part<Kingdom>().officeOf(lord)},
                                  {"sn", "S" + std::to_string(lord.world.sid)},
                                  {"tp", kind},
                                  {"ct", text},
                                  {"date", record_.now()}}));
  }

  std::map<MsgType, int64_t> saidAt_;
  // Must stay declared before lines_, which is initialised from it; members are initialised in the
  // order of their declaration.
  ChatRecord& record_ = lord.world.part<ChatRecord>();
  std::map<int64_t, std::vector<Value>>& lines_ = record_.lines;
};

const Registered<Chat> chat;

}  // namespace

// Chat is hidden in the unnamed namespace, so other features come in through this function.
void changeRoom(Lord& lord) { lord.feature<Chat>().changeRoom(); }

// The line has uid 0 and a noticeId where a player's line has his details. It is also recorded, so
// allies who sign in later read it; without an alliance nothing happens.
void tellAllies(const Lord& lord, Notice what, const Value& words) {
  if (!allianceOf(lord)) return;
  auto& record = lord.world.part<ChatRecord>();
  const Value line =
      Value::table({{"uid", 0}, {"noticeId", int64_t(what)}, {"content", words}, {"date", record.now()}});
  record.add(allianceOf(lord), line);
  for (const Lord* one : sideOf(lord)) one->tell(MsgType::FAMLIY_CHAT_INFO, line);
}
