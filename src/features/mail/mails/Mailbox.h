#pragma once

#include <memory>
#include <vector>

#include "engine/core/Node.h"
#include "model/Journey.h"
#include "model/records/mail.h"

using Mail = std::shared_ptr<const mailData>;

/// A kind of mails on one of the player's two servers. The client keeps those of one server at a time.
struct Mailbox {
  int64_t type = MAILFIGHT;
  bool cross = false;  // on the cross server
  bool operator==(const Mailbox&) const = default;

  ServerKind server() const;
  /// Whether the player is on that server, so that he can go to the places it speaks of.
  bool isHere() const;
  /// Those that the client knows, the newest first.
  std::vector<Mail> mails() const;
  /// Whether the client has heard what lies there, if anything.
  bool isTold() const;
  /// Whether that is all but the news.
  bool isKnown() const;
  /// How many have come that the client doesn't know yet.
  int64_t news() const;

  /// The same mail as the player's state knows it now: a list may have come anew.
  Mail latest(const Mail& mail) const;
  void markRead(const mailData& mail) const;
  void markAllRead() const;
  void remove(const mailData& mail, Node& button) const;
};
