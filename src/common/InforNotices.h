#pragma once

#include <string>
#include <vector>

#include "common/userSettings.h"

/// What happened around the player, for the info bar and the list of events: the last 20 notices, none older
/// than six hours. The player's machine keeps them. Whoever shows them listens for the event "inforNotices".
class InforNotices {
 public:
  struct Notice : InforNotice {
    bool unread = false;  // by the info bar
  };

  /// A new one, or with its time one that is known already.
  void addInforNotice(int64_t id, std::vector<std::string> text);
  void addInforNotice(int64_t id, std::vector<std::string> text, int64_t time);

  /// The newest first.
  const std::vector<Notice>& list();
  int unread();
  /// The oldest that the info bar has not shown yet, which it has now; null if there is none.
  const Notice* next();

  bool barOpen = false;  // the same in the city and on the map

 private:
  void put(Notice notice);
  void load();

  std::vector<Notice> list_;
  bool loaded_ = false;
};
