// A caravan that comes to the market a few times a day, and leaves something there.
#include "practice/Feature.h"

namespace {

class Caravan final : public Feature {
 public:
  explicit Caravan(Lord& owner) : Feature(owner) {
    on(MsgType::GET_PACKAGE, [this](const Value&) {
      if (!std::exchange(isThere_, false)) return lord.refuse("NOT_GET_REWARD_CONDITION");
      lord.give(gift());
      lord.tell(MsgType::GET_PACKAGE, {{"id", 1}});
      look();
    });
  }
  void signIn() override { look(); }
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::raised) look();
  }

 private:
  /// As much as the market says.
  Amounts gift() const {
    const int64_t load = lord.building(lord.plotOf("market"))["out2"].toInt(), gold = load / 10;
    return {{FOOD, (load - gold) / 2}, {WOOD, (load - gold) / 2}, {GOLD, gold}, {102, 1}};
  }
  /// The next one sets out as soon as the market is free.
  void look() {
    if (!lord.plotOf("market")) return;
    enum : int64_t { underWay = 1, arrived };
    constexpr int64_t time = 4 * hour;
    auto way = std::ranges::find(lord.jobs, MsgType::PACKAGE_UPDATE, &Lord::Job::end);
    if (!isThere_ && way == lord.jobs.end()) {
      lord.schedule({.end = MsgType::PACKAGE_UPDATE, .time = time, .done = [this](const Lord::Job&) {
                       isThere_ = true;
                       look();
                     }});
      way = std::prev(lord.jobs.end());
    }
    lord.tell(MsgType::PACKAGE_UPDATE, {{"id", 1},
                                        {"status", isThere_ ? arrived : underWay},
                                        {"award", listOf(gift())},
                                        {"times", isThere_ ? 0 : way->left()}});
  }

  void keep(Memory& memory) override { memory("isThere", isThere_); }
  bool isThere_ = false;
};

const Registered<Caravan> caravan;

}  // namespace
