#pragma once

#include <memory>

#include "model/ById.h"

struct mailCountData;
struct mailData;

struct newMailData {
  std::shared_ptr<mailCountData> Netan, NetBattle;  // on the player's server and the cross server
  int64_t SeverType = 0;                            // 1: the last to change was the cross server's
};

/// Mails by kind.
struct MailState {
  newMailData newMail;
  bool mailRedHintOn = false;  // a mail has come, or waits with items, that the player has not looked for
  ById<mailData> mailList;
  ById<mailData> mailHeroLevelList, mailResistList, mailShipPvpList, mailDigoreList, mailMazeList;
};
const MailState& mailState();

void markMails(bool on);
/// They are told anew.
void forgetMails();
