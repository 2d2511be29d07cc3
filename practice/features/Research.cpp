#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t researchTime = 3;  // what gems pay for

class Research final : public Feature {
 public:
  explicit Research(Lord& lord) : Feature(lord) {
    const Value known = lord.takeFromAccount(MsgType::CITY_TECH_INIT);
    for (const Value& one : known["old"].items()) known_.push_back(one.toInt());
    on(MsgType::CITY_TECH_UPLEVEL, [this](const Value& c) { begin(c); });
  }
  void signIn() override {
    Value known = Value::list();
    for (const int64_t defId : known_) known.push(defId);
    lord.tell(MsgType::CITY_TECH_INIT,
              Value::table({{"old", known}, {"teching", lord.running(MsgType::CITY_TECH_FINISH)}}));
  }

 private:
  static const Value& level(const Value& techid, const Value& level, const Value& culture) {
    static const Value none;
    for (const Value& row : rows("tech_update").items())
      if (row["techid"].number() == techid.number() && row["level"].number() == level.number() &&
          row["countryId"].number() == culture.number())
        return row;
    return none;
  }
  void begin(const Value& c) {
    const int64_t plot = c["bid"].toInt();
    const Value& tech = level(c["tid"], c["lv"], lord.building(plot)["countryId"]);
    const int64_t defId = tech["id"].toInt();
    if (!tech || std::ranges::count(known_, defId)) return lord.refuse("LEVEL_NOT_ENOUGH");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const bool atOnce = c["quick"].toBool();
    const double seconds = tech["time1"].toNumber();
    Amounts price = costOf(tech);
    if (const std::string item = tech["item"].toText(); item.find(':') != item.npos)  // "73:2"
      price.emplace_back(std::stoll(item), std::stoll(item.substr(item.find(':') + 1)));
    if (atOnce ? !lord.payAtOnce(costOf(tech), researchTime, seconds) : !lord.pay(price)) return;
    const int64_t time = atOnce ? 0 : practiceTime(seconds);
    const Value begun = Value::table({{"techDefId", defId}, {"index", plot}, {"countdown", time}});
    lord.tell(MsgType::CITY_TECH_UPLEVEL, begun);
    lord.begin({.end = MsgType::CITY_TECH_FINISH,
                .plot = plot,
                .time = time,
                .content = begun,
                .done = [this, defId](const Lord::Job& job) {
                  std::erase(known_, defId - 1);  // the level before it
                  known_.push_back(defId);
                  lord.tell(job.end, Value::table({{"defId", defId}, {"index", job.plot}}));
                  lord.did({Deed::researched, defId, 1, row("tech_update", defId)["time1"].toNumber()});
                }});
  }

  std::vector<int64_t> known_;
};

const Registered<Research> registered;

}  // namespace
