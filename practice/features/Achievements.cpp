// What the lord has achieved in his life, and what he has claimed for it.
#include <set>

#include "practice/Count.h"
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

// Deeds drive each achievement from underWay to claimable, and claim() takes it to claimed. What
// is kept here is isClaimed; isReached is worked out anew when the feature is built.
class Achievements final : public Feature {
 public:
  explicit Achievements(Lord& owner) : Feature(owner) {
    for (const Value& row : rows("achievement").items())
      all_.push_back({row, Count(lord, row["comConType"], Count::birth)});
    on(MsgType::MSG_ACHIEVENMENT_INIT, [this](const Value&) {
      Value list = Value::list();
      for (const Achievement& one : all_) list.push(told(one));
      lord.tell(MsgType::MSG_ACHIEVENMENT_INIT, withTotals(Value::table({{"list", list}})));
    });
    on(MsgType::MSG_ACHIEVENMENT_GET, [this](const Value& c) { claim(c["defId"].toInt()); });
  }
  void signIn() override { tellNews(); }
  void hearOf(const Deed& deed) override {
    const Achievement* news = nullptr;
    // Testing isReached first makes each one news at most once. If one deed completes several, the
    // last is celebrated, while tellNews() covers the categories of them all.
    for (Achievement& one : all_)
      if (!one.isReached && one.count.hears(deed) && one.status() == claimable) {
        one.isReached = true;
        news = &one;
      }
    if (!news) return;
    constexpr int64_t oneReached = 1;  // which is celebrated
    lord.tell(MsgType::MSG_ACHIEVENMENT_NOTICE,
              {{"type", oneReached}, {"list", Value::list({Value::table({{"id", news->row["type"]}})})}});
    tellNews();
  }

 private:
  enum Status : int64_t { claimed, underWay, claimable };
  static constexpr int64_t pointsOfEach = 10;
  struct Achievement {
    Value row;
    Count count;
    // This initialiser calls status(), which reads row, count and isClaimed, so they must be
    // declared before isReached. Whatever is claimable at that moment isn't announced again.
    bool isClaimed = false, isReached = status() == claimable;
    int64_t goal() const { return row["num"].toInt(); }
    Status status() const { return isClaimed ? claimed : count.value() >= goal() ? claimable : underWay; }
  };

  // The value stops at the goal: a count of 12 for a goal of 10 is told as 10.
  static Value told(const Achievement& one) {
    return Value::table({{"id", one.row["id"]},
                         {"status", one.status()},
                         {"value", std::min(one.count.value(), one.goal())},
                         {"gole", one.goal()}});
  }
  // With 3 claimed, "com" is 3 and "score" is 30.
  Value withTotals(Value content) const {
    const int64_t done = std::ranges::count_if(all_, &Achievement::isClaimed);
    content.set("total", int64_t(all_.size()));
    content.set("com", done);
    content.set("score", done * pointsOfEach);
    return content;
  }
  void claim(int64_t id) {
    const auto one =
        std::ranges::find(all_, id, [](const Achievement& one) { return one.row["id"].toInt(); });
    if (one == all_.end() || one->status() != claimable) return lord.refuse("NOT_GET_REWARD_CONDITION");
    // Marked before the answer is put together, so that its status and totals include this claim,
    // and a second claim is refused.
    one->isClaimed = true;
    lord.give(contentsOf(one->row["awards"]));
    lord.tell(MsgType::MSG_ACHIEVENMENT_GET, withTotals(told(*one)));
    lord.did({Deed::achieved, id});
    tellNews();
  }
  /// Categories with something to claim.
  void tellNews() const {
    // A set, so two claimable achievements of one type give one entry. The list is sent even when
    // empty, as after the last claim.
    std::set<int64_t> categories;
    for (const Achievement& one : all_)
      if (one.status() == claimable) categories.insert(one.row["type"].toInt());
    Value list = Value::list();
    for (const int64_t category : categories) list.push(Value::table({{"id", category}}));
    lord.tell(MsgType::MSG_ACHIEVENMENT_NOTICE, {{"type", 0}, {"list", list}});
  }

  void keep(Memory& memory) override {
    // Stored by id, so the order of the table's rows doesn't matter.
    for (Achievement& one : all_) memory(one.row["id"].toText(), one.isClaimed);
  }
  std::vector<Achievement> all_;
};

const Registered<Achievements> achievements;

}  // namespace
