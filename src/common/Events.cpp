#include "common/Events.h"

void Events::listen(std::string_view name, Listener listener, Life life) {
  std::erase_if(entries_, [](const Entry& entry) { return !entry.life; });
  entries_.push_back({std::string(name), std::move(listener), std::move(life)});
}

void Events::post(std::string_view name, const Value& data) {
  std::vector<Entry> listening;
  for (const Entry& entry : entries_)
    if (entry.name == name) listening.push_back(entry);
  for (const Entry& entry : listening)
    if (entry.life) entry.listener(data);
}
