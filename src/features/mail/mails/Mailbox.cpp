/*
 * Answers what the client holds of one kind of mail and sends the commands that read or delete it.
 * A box stores only its type and server flag, so it is cheap to copy and compare; the mails are
 * looked up in the player's state at each call. Commands go to the server that the flag picks.
 */
#include "mail/mails/Mailbox.h"

#include <algorithm>

#include "common/request.h"
#include "model/state/mail.h"
#include "protocol/build.h"

ServerKind Mailbox::server() const { return cross ? SERVER_CROSS : SERVER_MAIN; }
bool Mailbox::isHere() const { return cross == journey().isAway(); }

std::vector<Mail> Mailbox::mails() const {
  const auto& list = mailsOf(type);
  // A list other than the shared mailList holds one kind alone and is taken whole. Reports are
  // ordered by uid, other mails by time.
  const bool all = &list != &mailState().mailList, reports = all || type == MAILFIGHT || type == MAILSPY;
  std::vector<Mail> mails;
  for (const auto& [uid, mail] : list)
    if (all || mail->type == type) mails.push_back(mail);
  std::ranges::stable_sort(mails, std::greater(),
                           [&](const Mail& mail) { return reports ? mail->uid : mail->time; });
  return mails;
}

bool Mailbox::isTold() const {
  return type == MAILINFORTION || mailState().toldMails.contains(type) || !mails().empty();
}

bool Mailbox::isKnown() const {
  if (type == MAILINFORTION) return true;
  return type <= MAILUNION && type != MAILSPY && mailState().toldMails.contains(type) && !mails().empty();
}

int64_t Mailbox::news() const { return newMails(cross, type).value_or(0); }

Mail Mailbox::latest(const Mail& mail) const {
  const Mail known = mailsOf(type)[mail->uid];
  return known ? known : mail;
}

void Mailbox::markRead(const mailData& mail) const {
  // Only an unread mail is reported, so opening it again sends nothing.
  if (mail.status != 0) return;
  readMail(type, mail.uid);
  sendCommand(build::ROLE_MAIL_GET(mail.uid, type), server());
}

void Mailbox::markAllRead() const {
  constexpr int64_t all = -1;
  sendCommand(build::ROLE_MAIL_GET(all, type), server());
  readMails(type);
}

void Mailbox::remove(const mailData& mail, Node& button) const {
  request(build::ROLE_MAIL_DELETE(mail.uid), {},
          {.fits = where("uid", mail.uid), .button = &button, .server = server()});
}
