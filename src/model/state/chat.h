#pragma once

#include <memory>
#include <string>
#include <vector>

struct chatMsgData;
struct trumpetMsgData;

/// The last lines of each channel, oldest first.
struct ChatState {
  std::vector<std::shared_ptr<const chatMsgData>> msgWorldInfo, msgFamilyInfo, msgCrossInfo, msgCampInfo;
  std::vector<std::shared_ptr<const trumpetMsgData>> msgTrumpetInfo;

  /// Others wrote what the chat window has not shown; it clears the marks.
  bool worldMsgUnread = false, familyMsgUnread = false;
  int64_t worldMsgTime = 0, familyMsgTime = 0;  // of the last such line

  std::string chat_draft;
};
const ChatState& chatState();

void setChatDraft(std::string text);
void readWorldChat();
void readFamilyChat();
