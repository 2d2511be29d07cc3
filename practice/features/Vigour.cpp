// What a lord does each day brings him vigour, which lasts for two more. It turns the wheel and pays for
// taxes.
#include <algorithm>
#include <array>

#include "practice/Count.h"
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

class Vigour final : public Feature {
 public:
  explicit Vigour(Lord& owner) : Feature(owner) {
    newDay();
    for (const MsgType question : {MsgType::ACTIVITY_VIGOUR_INFO, MsgType::CITY_TAX_DETAIL})
      on(question, [this, question](const Value&) {
        Value list = Value::list();
        for (int64_t key = 0; const int64_t left : days())
          if (++key == 1 || left) list.push(Value::table({{"key", key}, {"value", left}}));
        lord.tell(question, {{"sv", lord.vigour}, {"pv", 0}, {"list", list}});
      });
    on(MsgType::CITY_TURNPLATE_DETAIL, [this](const Value&) {
      Value detail = Value::list();
      for (const Source& source : sources_)
        detail.push(Value::table({{"id", source.row["id"]}, {"value", source.brought}}));
      lord.tell(MsgType::CITY_TURNPLATE_DETAIL, {{"detail", detail}});
    });
  }
  void endDay() override {
    const auto [today, yesterday, before, gone] = days();
    lord.vigour += Lord::vigourOfADay - before;
    older_ = {today, yesterday, before};
  }
  void newDay() override {
    sources_.clear();
    for (const Value& row : rows("vigour").items()) sources_.push_back({row, Count(lord, row["comConType"])});
  }
  void hearOf(const Deed& deed) override {
    for (Source& source : sources_) {
      if (!source.count.hears(deed)) continue;
      const int64_t all =
          std::min(source.count.value() * source.row["points"].toInt(), source.row["dailyLimit"].toInt());
      lord.vigour += all - std::exchange(source.brought, all);
    }
  }

 private:
  struct Source {
    Value row;
    Count count;
    int64_t brought = 0;
    void keep(Memory& memory) { memory("count", count)("brought", brought); }
  };
  /// What is left of today's, of yesterday's and of the day before, and what went at midnight. The oldest is
  /// spent first.
  std::array<int64_t, 4> days() const {
    int64_t today = Lord::vigourOfADay;
    for (const Source& source : sources_) today += source.brought;
    const auto [yesterday, before, gone] = older_;
    const int64_t older = std::clamp<int64_t>(lord.vigour - today, 0, yesterday + before);
    const int64_t ofYesterday = std::min(older, yesterday);
    return {lord.vigour - older, ofYesterday, older - ofYesterday, gone};
  }

  void keep(Memory& memory) override { memory("sources", sources_)("older", older_); }
  std::vector<Source> sources_;
  /// As they were at midnight: yesterday's, that of the day before, and what went.
  std::array<int64_t, 3> older_{};
};

const Registered<Vigour> vigour;

}  // namespace
