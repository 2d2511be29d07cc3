/*
 * Keeps the notices newest first and within their limits of age and number. Both ways of adding
 * load the saved ones first and then go through put(), but only the one without a time saves the
 * list and posts the event.
 */
#include "common/InforNotices.h"

#include "common/Client.h"
#include "model/time.h"

namespace {

constexpr size_t mostNotices = 20;
constexpr int64_t longest = 6 * 3600 * 1000;
constexpr int64_t barNotices = 40;  // those with a lower number

}  // namespace

void InforNotices::addInforNotice(int64_t id, std::vector<std::string> text) {
  load();
  // Only a new notice with a number below 40 starts as unread; number 40 already does not.
  put({{id, std::move(text), me::nowMs()}, id < barNotices});
  client().settings.saveNotices({list_.begin(), list_.end()});
  client().events.post("inforNotices");
}

void InforNotices::addInforNotice(int64_t id, std::vector<std::string> text, int64_t time) {
  load();
  put({{id, std::move(text), time}});
}

const std::vector<InforNotices::Notice>& InforNotices::list() {
  load();
  return list_;
}

int InforNotices::unread() { return int(std::ranges::count(list_, true, &Notice::unread)); }

// The pointer leads into the list, so it holds only until the next notice is put in.
const InforNotices::Notice* InforNotices::next() {
  const auto oldest =
      std::find_if(list_.rbegin(), list_.rend(), [](const Notice& notice) { return notice.unread; });
  if (oldest == list_.rend()) return nullptr;
  oldest->unread = false;
  return &*oldest;
}

void InforNotices::put(Notice notice) {
  list_.insert(list_.begin(), std::move(notice));
  // Age is checked before number, so expired notices take no place among the 20.
  std::erase_if(list_, [now = me::nowMs()](const Notice& old) { return old.time + longest < now; });
  if (list_.size() > mostNotices) list_.resize(mostNotices);
}

/// Once the player is known.
void InforNotices::load() {
  if (loaded_ || user().uid == 0) return;
  loaded_ = true;
  // These come in as read, so the info bar does not show them again.
  for (InforNotice& notice : client().settings.loadNotices()) put({std::move(notice)});
}
