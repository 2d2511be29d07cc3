// What a building does is finished sooner: for free when little is left, for gems, or with items.
#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

class SpeedUps final : public Feature {
 public:
  explicit SpeedUps(Lord& owner) : Feature(owner) {
    on(MsgType::CITY_QUICK_FREE, [this](const Value& c) { finish(MsgType::CITY_QUICK_FREE, c, false); });
    on(MsgType::CITY_QUICK_GEM, [this](const Value& c) { finish(MsgType::CITY_QUICK_GEM, c, true); });
    on(MsgType::CITY_QUICK_ITEM, &SpeedUps::useItems);
  }

 private:
  static PriceKind priceKind(const Lord::Job& job) {
    if (job.isSite()) return PRICE_BUILD_TIME;
    return job.end == MsgType::CITY_TECH_FINISH ? PRICE_TECH_TIME : PRICE_JOB_TIME;
  }
  /// Of all units, where there are several to make one after the other.
  static int64_t left(const Lord::Job& job) {
    if (job.content["type"].toInt() == 1) return job.left();
    return job.left() + std::max<int64_t>(job.content["num"].toInt() - 1, 0) * job.time;
  }
  /// Done within the moment, with all units.
  static void end(Lord::Job& job) { job.until = job.time = 0; }

  void finish(MsgType order, const Value& c, bool forGems) {
    Lord::Job* job = lord.jobOn(c["bid"].toInt());
    if (!job) return lord.tell(order, c);
    const double seconds = double(left(*job)) / 1000 - (job->isSite() ? lord.freeTime() : 0);
    if (!forGems && seconds > 0) return lord.refuse("CAN_NOT_COMPLIETE");
    if (forGems && !lord.pay({{GEMS, gemsFor(priceKind(*job), seconds)}})) return;
    end(*job);
    lord.tell(order, c);
  }

  /// Of items that are for such jobs alone; 0: there are none.
  int64_t sortFor(const Lord::Job& job) const {
    constexpr int64_t ofResearch = 113, ofTraining = 114, ofHealing = 115, ofTraps = 116;
    const bool makesTraps = lord.building(job.plot)["type"].text() == "door";
    return job.isSite()                                       ? 0
           : job.end == MsgType::CITY_TECH_FINISH             ? ofResearch
           : job.end == MsgType::CITY_P_REVERT_SOLDIER_FINISH ? ofHealing
           : makesTraps                                       ? ofTraps
                                                              : ofTraining;
  }

  /// One kind of item, or several in `items`.
  void useItems(const Value& c) {
    constexpr int64_t universal = 112;  // the sort that saves time of any job
    Lord::Job* job = lord.jobOn(c["bid"].toInt());
    if (!job) return lord.tell(MsgType::CITY_QUICK_ITEM, c);
    Amounts used;
    for (const Value& one : c["items"].items()) used.emplace_back(one["id"].toInt(), one["num"].toInt());
    if (used.empty()) used.emplace_back(c["itemUid"].toInt(), c["itemNum"].toInt());
    int64_t saved = 0;
    for (const auto& [id, count] : used) {
      const Value& item = row("etc", id);
      if (const int64_t sort = item["useType"].toInt(); sort != universal && sort != sortFor(*job))
        return lord.refuse("CANT_USE_ETC");
      saved += item["useEffect"].toInt() * count * 1000;
    }
    if (!lord.pay(used)) return;
    if (saved >= left(*job))
      end(*job);
    else
      lord.shorten(*job, saved);
    lord.tell(MsgType::CITY_QUICK_ITEM, c);
    for (const auto& [id, count] : used) lord.did({Deed::used, id, count});
  }
};

const Registered<SpeedUps> speedUps;

}  // namespace
