/*
 * Keeps listeners in the order they came, drops ended ones at the next listen(), and posts to a
 * copy, so that listeners may add others.
 */
#include "common/Events.h"

void Events::listen(News what, Listener listener) {
  std::erase_if(entries_, [](const Entry& entry) { return !entry.listener.life(); });
  entries_.push_back({what, std::move(listener)});
}

void Events::post(News what, const Value& data) {
  std::vector<Entry> listening;
  for (const Entry& entry : entries_)
    if (entry.what == what) listening.push_back(entry);
  for (const Entry& entry : listening) entry.listener(data);
}
