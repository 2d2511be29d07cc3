#include "mail/mails/Mailbox.h"

#include <algorithm>

#include "common/request.h"
#include "model/state/mail.h"
#include "protocol/build.h"

static const ById<mailData>& listOf(int64_t type) {
  const MailState& u = mailState();
  return type == MAILHEROLEVEL ? u.mailHeroLevelList
         : type == MAILRESIST  ? u.mailResistList
         : type == MAILSHIPPVP ? u.mailShipPvpList
         : type == MAILDIGORE  ? u.mailDigoreList
         : type == MAZEBOSS    ? u.mailMazeList
                               : u.mailList;
}

static int64_t* newOf(const Mailbox& box) {
  const auto& counts = box.cross ? mailState().newMail.NetBattle : mailState().newMail.Netan;
  if (!counts) return nullptr;
  switch (box.type) {
    case MAILPERSONAL:
      return &counts->infoNew;
    case MAILSYSTEM:
      return &counts->sysNew;
    case MAILFIGHT:
      return &counts->battleNew;
    case MAILSPY:
      return &counts->spyNew;
    case MAILUNION:
      return &counts->unionNew;
  }
  return nullptr;
}

ServerKind Mailbox::server() const { return cross ? SERVER_CROSS : SERVER_MAIN; }
bool Mailbox::isHere() const { return cross == journey().isAway(); }

std::vector<Mail> Mailbox::mails() const {
  const auto& list = listOf(type);
  const bool all = &list != &mailState().mailList, reports = all || type == MAILFIGHT || type == MAILSPY;
  std::vector<Mail> mails;
  for (const auto& [uid, mail] : list)
    if (all || mail->type == type) mails.push_back(mail);
  std::ranges::stable_sort(mails, std::greater(),
                           [&](const Mail& mail) { return reports ? mail->uid : mail->time; });
  return mails;
}

void Mailbox::update(Node& otherServer) const {
  if (type == MAILINFORTION) return;
  int64_t* count = newOf(*this);
  const bool known = type <= MAILUNION && type != MAILSPY && !mails().empty();
  if (known && (!count || *count <= 0)) return;
  if (count) *count = 0;
  request(build::ROLE_MAIL_INFO(type, int64_t(known)), {},
          {.fits = [type = type](const Value& c) { return c["type"].toInt() == type; },
           .button = &otherServer,
           .server = server()});
}

int64_t Mailbox::news() const {
  const int64_t* count = newOf(*this);
  return count ? *count : 0;
}

void Mailbox::markRead(mailData& mail) const {
  if (mail.status != 0) return;
  mail.status = -1;
  sendCommand(build::ROLE_MAIL_GET(mail.uid, type), server());
}

void Mailbox::markAllRead() const {
  constexpr int64_t all = -1;
  sendCommand(build::ROLE_MAIL_GET(all, type), server());
  for (const Mail& mail : mails()) mail->status = std::min<int64_t>(mail->status, -1);
}

void Mailbox::remove(const mailData& mail, Node& button) const {
  request(build::ROLE_MAIL_DELETE(mail.uid), {},
          {.fits = [uid = mail.uid](const Value& c) { return c["uid"].toInt() == uid; },
           .button = &button,
           .server = server()});
}
