/*
 * Runs what the lords of a server share and carries their state over to another World. Parts
 * register how they are kept when they are first made, and get back what `restore` has left for
 * them in `kept_`. Plans and the lords' own jobs advance only through `poll`, for which `due`
 * gives the next moment.
 */
#include "practice/World.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "practice/Lord.h"
#include "practice/Marches.h"
#include "practice/features/Neighbours.h"
#include "practice/past.h"

World::~World() {
  endNeighbours(*this);                            // they refer to all else
  for (auto& [type, part] : parts_) part.reset();  // while they end they may still ask for others
}

Lord* World::lord(int64_t uid) const {
  const auto known = std::ranges::find(lords, uid, &Lord::uid);
  return known == lords.end() ? nullptr : *known;
}

Lord* World::lordNamed(std::string_view name) const {
  const auto known = std::ranges::find(lords, name, [](const Lord* one) { return one->name; });
  // An empty name finds nobody, even if a lord has none yet.
  return known == lords.end() || name.empty() ? nullptr : *known;
}

void World::tell(MsgType type, const Value& content) const {
  for (const Lord* lord : lords) lord->tell(type, content);
}

void World::keep(const std::string& part, Keep how) {
  // Works for parts that are made after `restore`, as their state waits in `kept_` until then.
  Value known = kept_[part];
  Memory memory(*this, known, true);
  if (known) carryOut([&] { how(memory); });
  if (!keeps_.emplace(part, std::move(how)).second)
    throw std::logic_error("practice: two parts of the world are called " + part);
}

Value World::handOver() {
  for (Lord* lord : lords) lord->link = {};
  part<Marches>().bringHome();
  constexpr int steps = 4;  // at most, such as there, at work and back
  // Several rounds, because what is finished may start something new. Lords are reached by index,
  // as their number may grow.
  for (int step = 0; step < steps; ++step)
    for (size_t i = 0; i < lords.size(); ++i) lords[i]->finishJobs(), lords[i]->poll();
  Value all = Value::list();
  for (Lord* lord : lords) {
    Value own = Value::table({{"uid", lord->uid}});
    Memory memory(*this, own, false);
    lord->keep(memory);
    all.push(own);
  }
  return Value::table({{"lords", all}, {"parts", parts()}});
}

const Value& World::parts() {
  // Only parts that have been made are written anew; what `kept_` holds for others is passed on as
  // it is.
  for (const auto& [name, how] : keeps_) {
    Value own = Value::table();
    Memory memory(*this, own, false);
    how(memory);
    kept_.set(name, own);
  }
  return kept_;
}

void World::restore(const Value& left) {
  kept_ = left["parts"];
  recallNeighbours(*this);  // others refer to them
  // Puts the lords back into their former order; those without a record follow at the end.
  std::vector<Lord*> known;
  for (const Value& own : left["lords"].items())
    if (Lord* one = lord(own["uid"].toInt())) known.push_back(one);
  for (Lord* one : lords)
    if (!std::ranges::count(known, one)) known.push_back(one);
  lords = std::move(known);
  for (const Value& known : left["lords"].items()) {
    Value own = renewed(known);
    Memory memory(*this, own, true);
    if (Lord* one = lord(own["uid"].toInt())) carryOut([&] { one->keep(memory); });
  }
}

int64_t World::due() const {
  int64_t due = plans_.empty() ? std::numeric_limits<int64_t>::max() : plans_.begin()->first;
  for (const Lord* lord : lords) due = std::min(due, lord->due());
  return due;
}

void World::poll(int64_t until) {
  verdict() = {};  // of the last order; what follows by itself has none
  while (!plans_.empty() && plans_.begin()->first <= until) {
    // Taken out before it runs, so that it may add plans itself. Those due by `until` still run in
    // this loop.
    const auto next = plans_.extract(plans_.begin());
    carryOut(next.mapped());
  }
  for (size_t i = 0; i < lords.size(); ++i) lords[i]->poll(until);  // newcomers may join meanwhile
}
