// What the lord has achieved, and what he has claimed for it.
#include <set>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

class Achievements final : public Feature {
 public:
  explicit Achievements(Lord& lord) : Feature(lord) {
    on(MsgType::MSG_ACHIEVENMENT_INIT, [this](const Value&) { list(); });
    on(MsgType::MSG_ACHIEVENMENT_GET, [this](const Value& c) { claim(c["defId"].toInt()); });
  }
  void signIn() override { tellNews(); }

 private:
  enum Status : int64_t { claimed, underWay, claimable };
  static constexpr int64_t pointsOfEach = 10;

  /// A third is done, and a third of the rest is far from it.
  Value told(int64_t id) const {
    const int64_t goal = row("achievement", id)["goal"].toInt(1);
    const bool isDone = id % 3 != 0;
    return Value::table({{"id", id},
                         {"status", claimed_.contains(id) ? claimed
                                    : isDone              ? claimable
                                                          : underWay},
                         {"value", isDone ? goal : goal * (id % 7 + 1) / 9},
                         {"gole", goal}});
  }
  Value withTotals(Value content) const {
    const auto done = int64_t(claimed_.size());
    content.set("total", int64_t(rows("achievement").size()));
    content.set("com", done);
    content.set("score", done * pointsOfEach);
    return content;
  }
  void list() const {
    Value list = Value::list();
    for (const Value& row : rows("achievement").items()) list.push(told(row["id"].toInt()));
    lord.tell(MsgType::MSG_ACHIEVENMENT_INIT, withTotals(Value::table({{"list", list}})));
  }
  void claim(int64_t id) {
    if (told(id)["status"].toInt() != claimable || !row("achievement", id))
      return lord.refuse("NOT_GET_REWARD_CONDITION");
    claimed_.insert(id);
    lord.give(contentsOf(row("achievement", id)["awards"].toText()));
    lord.tell(MsgType::MSG_ACHIEVENMENT_GET, withTotals(told(id)));
    tellNews();
  }
  /// Categories with something to claim.
  void tellNews() const {
    std::set<int64_t> categories;
    for (const Value& row : rows("achievement").items())
      if (told(row["id"].toInt())["status"].toInt() == claimable) categories.insert(row["type"].toInt());
    Value list = Value::list();
    for (const int64_t category : categories) list.push(Value::table({{"id", category}}));
    lord.tell(MsgType::MSG_ACHIEVENMENT_NOTICE, Value::table({{"type", 0}, {"list", list}}));
  }

  std::set<int64_t> claimed_{1, 4};
};

const Registered<Achievements> registered;

}  // namespace
