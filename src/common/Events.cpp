#include "common/Events.h"

void Events::listen(std::string_view name, Listener listener) {
  std::erase_if(entries_, [](const Entry& entry) { return !entry.listener.life(); });
  entries_.push_back({std::string(name), std::move(listener)});
}

void Events::post(std::string_view name, const Value& data) {
  std::vector<Entry> listening;
  for (const Entry& entry : entries_)
    if (entry.name == name) listening.push_back(entry);
  for (const Entry& entry : listening) entry.listener(data);
}
