// The pages of the mail window.
#pragma once

#include "common/View.h"
#include "mail/mails/Mailbox.h"

class MailPage : public View {
 public:
  using View::View;
  /// Shows the box as the client knows it now. Where the player was stays, unless it is another box.
  virtual void show(const Mailbox& box) = 0;
};

MailPage& showLetters(Node& page);  // of the system and the alliance
MailPage& showTalks(Node& page);    // with other players
MailPage& showReports(Node& page);  // of battles and scouts
MailPage& showNews(Node& page);     // what happened around the player

/// The rows of a list of mails beside the one that is shown.
void fillMailRow(View& row, const mailData& mail, bool selected);
/// What is selected once the list has changed: the same, else the one that stood above it.
int nextSelected(const std::vector<Mail>& mails, int64_t uid, int before);
