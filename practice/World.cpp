#include "practice/World.h"

#include <algorithm>
#include <limits>

#include "practice/Lord.h"

Lord* World::lord(int64_t uid) const {
  const auto known = std::ranges::find(lords, uid, &Lord::uid);
  return known == lords.end() ? nullptr : *known;
}

void World::tell(MsgType type, const Value& content) const {
  for (const Lord* lord : lords) lord->tell(type, content);
}

int64_t World::due() const {
  int64_t due = plans_.empty() ? std::numeric_limits<int64_t>::max() : plans_.begin()->first;
  for (const Lord* lord : lords) due = std::min(due, lord->due());
  return due;
}

void World::poll() {
  verdict() = {};  // of the last order; what follows by itself has none
  while (!plans_.empty() && plans_.begin()->first <= serverNow()) {
    const auto next = plans_.extract(plans_.begin());
    carryOut(next.mapped());
  }
  for (size_t i = 0; i < lords.size(); ++i) lords[i]->poll();  // newcomers may join meanwhile
}
