#pragma once

#include <memory>
#include <optional>
#include <set>

#include "model/ById.h"

struct mailCountData;
struct mailData;

struct newMailData {
  std::shared_ptr<const mailCountData> Netan, NetBattle;  // on the player's server and the cross server
  int64_t SeverType = 0;                                  // 1: the last to change was the cross server's
};

/// Mails by kind.
struct MailState {
  newMailData newMail;
  bool mailRedHintOn = false;  // a mail has come, or waits with items, that the player has not looked for
  ById<mailData> mailList;
  std::set<int64_t> toldMails;  // the kinds of which the client has all but the news
  ById<mailData> mailHeroLevelList, mailResistList, mailShipPvpList, mailDigoreList, mailMazeList;
};
const MailState& mailState();

/// Reports of some activities have lists of their own.
const ById<mailData>& mailsOf(int64_t type);
/// One of them, or all of that kind.
void readMail(int64_t type, int64_t uid);
void readMails(int64_t type);
/// How many of a kind have come since the player last looked; nothing for those that nobody counts.
std::optional<int64_t> newMails(bool cross, int64_t type);
void seeNewMails(bool cross, int64_t type);
void markMails(bool on);
/// Some may have come unheard: the next list of each kind takes the place of what is known.
void doubtMails();
/// They are told anew.
void forgetMails();
