/*
 * Keeps the notices twice: a saved list, newest first, and an unsaved queue of news for the bar,
 * oldest first. The bar takes its notices out of the queue one by one, while the list keeps them.
 * Adding a notice and using the bar each end in one News::noticesChanged.
 */
#include "common/notices/InforNotices.h"

#include "common/Client.h"
#include "common/userSettings.h"
#include "model/PlayerData.h"
#include "model/time.h"

namespace {

constexpr size_t mostNotices = 20;
constexpr int64_t longest = 6 * 3600 * 1000;
constexpr int64_t barNotices = 40;  // those with a lower number

void tellListeners() { client().events.post(News::noticesChanged); }

}  // namespace

void InforNotices::addInforNotice(int64_t id, std::vector<std::string> text) {
  load();
  const InforNotice notice{id, std::move(text), me::nowMs()};
  put(notice);
  client().settings.saveNotices(list_);
  if (id < barNotices) {
    unread_.push_back(notice);
    if (unread_.size() > mostNotices) unread_.erase(unread_.begin());
    // While the bar is open and empty, the notice goes through the queue straight into view;
    // next() tells the listeners itself, hence the return.
    if (open_ && !shown_) return next();
  }
  tellListeners();
}

const std::vector<InforNotice>& InforNotices::list() {
  load();
  dropOld();
  return list_;
}

void InforNotices::openBar(bool on) {
  open_ = on;
  shown_.reset();
  on ? next() : tellListeners();
}

void InforNotices::next() {
  shown_.reset();
  if (!unread_.empty()) {
    shown_ = std::move(unread_.front());
    unread_.erase(unread_.begin());
  }
  tellListeners();
}

void InforNotices::put(InforNotice notice) {
  list_.insert(list_.begin(), std::move(notice));
  dropOld();
  if (list_.size() > mostNotices) list_.resize(mostNotices);
}

void InforNotices::dropOld() {
  std::erase_if(list_, [now = me::nowMs()](const InforNotice& old) { return old.time + longest < now; });
}

/// Once the player is known.
void InforNotices::load() {
  // Without a uid loaded_ stays false, so that a later call tries again.
  if (loaded_ || user().uid == 0) return;
  loaded_ = true;
  for (InforNotice& notice : client().settings.loadNotices()) put(std::move(notice));
}
