// Lines of chat.
#include "model/records/chat.h"
#include "model/Ask.h"
#include "model/families.h"
#include "model/time.h"

namespace {

template <class Line>
void add(std::vector<std::shared_ptr<const Line>>& channel, const Value& line) {
  constexpr size_t mostLines = 31;
  channel.push_back(std::make_shared<Line>(Line{line}));
  // One line in and at most one out keeps the channel at 31: the 32nd line pushes out the first,
  // which is the oldest.
  if (channel.size() > mostLines) channel.erase(channel.begin());
}

void mark(bool& unread, int64_t& time, const Value& line) {
  // The player's own lines, told by the name, change neither the flag nor the time.
  if (line["name"].text() == state().name) return;
  unread = true;
  time = me::nowMs();
}

void addWorldChatMsg(const Value& line) {
  mark(state().worldMsgUnread, state().worldMsgTime, line);
  add(state().msgWorldInfo, line);
}
void addFamilyChatMsg(const Value& line) {
  mark(state().familyMsgUnread, state().familyMsgTime, line);
  add(state().msgFamilyInfo, line);
}
void addCrossChatMsg(const Value& line) { add(state().msgCrossInfo, line); }
void addCampChatMsg(const Value& line) { add(state().msgCampInfo, line); }
void addTrumpetMsg(const Value& line) { add(state().msgTrumpetInfo, line); }

template <class Line>
bool isKnown(const std::vector<std::shared_ptr<const Line>>& channel, const Line& line) {
  // A line without a date cannot be recognised and so counts as new each time. Otherwise date, uid
  // and content must all agree.
  return line.date && std::ranges::any_of(channel, [&](const auto& known) {
           return known->date == line.date && known->uid == line.uid && known->content == line.content;
         });
}

/// What was said before. The server tells it again after a broken link and on each visit to the cross server.
template <class Line>
Step record(std::string_view list, std::vector<std::shared_ptr<const Line>> ChatState::*channel,
            void (*add)(const Value& line)) {
  // Each line is checked against the channel as it stands at that moment, so a double within the
  // same list is caught too. The parameter add hides the template of that name: lines go through
  // the function of the channel, and for world and family chat they may set the unread flag as
  // well.
  return [=](const Value& c) {
    for (const Value& line : c[list].items())
      if (!isKnown(state().*channel, Line{line})) add(line);
  };
}

/// Type 0: all channels but the trumpets; 1 to 4: one of them.
void clearChannels(const Value& c) {
  // A message without a type gives -1, which matches no channel and clears nothing.
  const int64_t type = c["type"].toInt(-1);
  int64_t number = 0;
  // The place in this list is the number the message uses, so the order must stay: type 3 clears
  // msgCrossInfo, and 0 clears all four.
  for (auto channel : {&ChatState::msgWorldInfo, &ChatState::msgFamilyInfo, &ChatState::msgCrossInfo,
                       &ChatState::msgCampInfo})
    if (++number == type || type == 0) (state().*channel).clear();
  // Goes by what is left, not by the type, so a flag stays up while its channel still has lines.
  if (state().msgWorldInfo.empty()) state().worldMsgUnread = false;
  if (state().msgFamilyInfo.empty()) state().familyMsgUnread = false;
}

}  // namespace

std::string allianceNameOf(const Value& name) {
  return name.text().empty() ? host().text("noAlliance"_text) : name.toText();
}

void setChatDraft(std::string text) { state().chat_draft = std::move(text); }
void readWorldChat() { changed().worldMsgUnread = false; }
void readFamilyChat() { changed().familyMsgUnread = false; }

Rules chatRules() {
  return {
      {MsgType::WORLD_CHAT_INFO, addWorldChatMsg},
      {MsgType::FAMLIY_CHAT_INFO, addFamilyChatMsg},
      {MsgType::CROSS_CHAT_INFO, addCrossChatMsg},
      {MsgType::CAMOP_CHAT_INFO, addCampChatMsg},
      {MsgType::CROSS_CHAT_TRUMPET, addTrumpetMsg, ask(Ask::showNoticeByTp)},
      {MsgType::GET_CHAT_RECORD, record("broadList", &ChatState::msgTrumpetInfo, addTrumpetMsg),
       record("familyList", &ChatState::msgFamilyInfo, addFamilyChatMsg),
       record("worldList", &ChatState::msgWorldInfo, addWorldChatMsg)},
      {MsgType::CROSS_CHAT_RECORD, record("worldList", &ChatState::msgCrossInfo, addCrossChatMsg),
       record("campList", &ChatState::msgCampInfo, addCampChatMsg)},
      {MsgType::MSG_WORLD_CHAT_CLEAR, clearChannels},
  };
}
