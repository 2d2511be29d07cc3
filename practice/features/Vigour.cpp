// What a lord does each day brings him vigour. It turns the wheel and pays for taxes.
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
        const Value today = Value::table({{"key", 1}, {"value", lord.vigour}});
        lord.tell(question, {{"sv", lord.vigour}, {"pv", 0}, {"list", Value::list({today})}});
      });
    on(MsgType::CITY_TURNPLATE_DETAIL, [this](const Value&) {
      Value detail = Value::list();
      for (const Source& source : sources_)
        detail.push(Value::table({{"id", source.row["id"]}, {"value", source.brought}}));
      lord.tell(MsgType::CITY_TURNPLATE_DETAIL, {{"detail", detail}});
    });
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
  void keep(Memory& memory) override { memory("sources", sources_); }
  std::vector<Source> sources_;
};

const Registered<Vigour> vigour;

}  // namespace
