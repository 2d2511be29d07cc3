// Events across servers: the lord signs up, marks the strange land and has his wounded healed there.
#include <algorithm>
#include <array>

#include "practice/Feature.h"

namespace {

// Each handler answers its message at once. Some also change the fields at the end of the class:
// joins_ shows in later event lists, mark_ in later marks, and heal() uses up treatments_ and
// wounded_.
class CrossEvents final : public Feature {
 public:
  explicit CrossEvents(Lord& lord) : Feature(lord) {
    using enum MsgType;
    on(CROSS_SEVER_PROMOTION_LIST, [this](const Value&) { tellEvents(); });
    on(CROSS_FLAG_JOIN, [this](const Value& c) {
      joins_ = c["join"].toBool();
      // The plain name would mean the constructor's parameter here, which the lambda does not
      // capture, hence `this->`.
      this->lord.tell(CROSS_FLAG_JOIN, Value::table({{"join", joins_}}));
    });
    on(CROSS_FLAG_MY_GROUP, [this](const Value&) { tellOwnGroup(CROSS_FLAG_MY_GROUP, 0); });
    on(CROSS_FLAG_MY_RANK, [this](const Value&) { tellOwnGroup(CROSS_FLAG_MY_RANK, 900); });
    on(MAP_MARK_KING, [this](const Value& c) {
      // A negative x takes the mark away: the empty Value is false in tellMarks(), which then
      // leaves it out.
      mark_ = c["x"].toInt() < 0 ? Value() : c;
      tellMarks();
    });
    on(CROSS_TREAT_QUICK_START, [this](const Value& c) { heal(c["cid"]); });
  }

 private:
  void tellEvents() const {
    constexpr int64_t hour = 3'600'000, open = 1;
    const auto event = [](int64_t id, int64_t status, int64_t time, bool joins = false) {
      return Value::table({{"id", id}, {"status", status}, {"time", time}, {"ext", 0}, {"join", joins}});
    };
    // Only the third event carries the lord's own sign-up; the others use the default of false.
    lord.tell(MsgType::CROSS_SEVER_PROMOTION_LIST,
              Value::table({{"list", Value::list({event(1, open, 2 * hour), event(2, open, 20 * hour),
                                                  event(3, open, 5 * hour, joins_)})}}));
  }

  void tellOwnGroup(MsgType type, int64_t bestScore) const {
    constexpr std::array names{"Vilgard", "Itzel", "Kenji", "Ysolde", "Yusuf", "Tovar", "Maren"};
    constexpr std::array camps{"tid47084", "tid47085", "tid47086"};  // crimson, azure and golden
    constexpr int64_t players = 30, place = 17;
    Value list = Value::list();
    // The lord stands at 17 in both lists; the others get uids from 601 to 630 without 617. Scores
    // are whole-number divisions: with 900 the first has 900, the second 450 and the lord 52, and
    // with 0 all have 0. Names and camps repeat by remainder, so he falls to camp 17 % 3 = 2.
    for (int64_t i = 1; i <= players; ++i)
      list.push(Value::table(
          {{"uid", i == place ? lord.uid : 600 + i},
           {"item", Value::list({i == place ? lord.info()["name"] : Value(names[size_t(i) % names.size()]),
                                 camps[size_t(i) % camps.size()], bestScore / i})}}));
    lord.tell(type, Value::table({{"title", "tid47082"}, {"list", list}}));
  }

  void tellMarks() const {
    Value list = Value::list({Value::table({{"x", 47},
                                            {"y", 42},
                                            {"familyName", "OAK"},
                                            {"playerName", "Tovar"},
                                            {"txt", "We gather here before noon."},
                                            {"mine", false}})});
    if (mark_)
      list.push(Value::table({{"x", mark_["x"]},
                              {"y", mark_["y"]},
                              {"familyName", "OAK"},
                              {"playerName", lord.info()["name"]},
                              {"txt", mark_["content"]},
                              {"mine", true}}));
    lord.tell(MsgType::MAP_MARK_KING, Value::table({{"list", list}}));
  }

  void heal(const Value& offer) {
    constexpr int64_t atOnce = 100, lasts = 600;
    if (treatments_ <= 0) return lord.refuse("NO_CAN_TREAT_SOLDIER");
    --treatments_;
    // 160 wounded become 60, then 0; max() keeps the third treatment from going below zero.
    wounded_ = std::max<int64_t>(wounded_ - atOnce, 0);
    lord.tell(MsgType::MSG_WOUNDED_SOLDIER_EXIST, Value::table({{"dis", true}, {"capture", wounded_}}));
    // `treatments_` has been lowered already, so the third treatment sends `show` as false and
    // `times` as 0.
    lord.tell(MsgType::CROSS_TREAT_QUICK,
              Value::table(
                  {{"show", treatments_ > 0}, {"cid", offer}, {"times", treatments_}, {"countdown", lasts}}));
  }

  bool joins_ = false;
  Value mark_;  // what the lord has written, and where
  int64_t treatments_ = 3, wounded_ = 160;
};

const Registered<CrossEvents> registered;

}  // namespace
