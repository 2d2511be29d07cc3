/*
 * Lets a lord research technologies in his buildings, one row of "tech_update" after another.
 * `begin` finds the next row, checks the building and what is needed, takes the price and
 * schedules a job. Only the end of that job enters the row in `levels_` and asks for a recount, so
 * research under way gives no bonus yet. The checks come before the payment, so a refused request
 * costs nothing.
 */
#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

class Research final : public Feature {
 public:
  explicit Research(Lord& owner) : Feature(owner) {
    const Value known = lord.takeFromAccount(MsgType::CITY_TECH_INIT);
    // The account lists rows; the technology of each becomes its key.
    for (const Value& one : known["old"].items()) levels_[techOf(one.toInt())] = one.toInt();
    on(MsgType::CITY_TECH_UPLEVEL, &Research::begin);
  }
  void signIn() override {
    lord.tell(MsgType::CITY_TECH_INIT, {{"old", listOf(std::views::values(levels_))},
                                        {"teching", lord.running(MsgType::CITY_TECH_FINISH)}});
  }
  void grant(Bonuses& grant) const override {
    // Only the row reached counts, not the ones before it.
    for (const auto& [tech, defId] : levels_) {
      grant.addAll(row("tech_update", defId)["property"]);
      grant.add("fightPower", row("tech_update", defId)["fight"].toNumber());
    }
  }

 private:
  static int64_t techOf(int64_t defId) { return row("tech_update", defId)["techid"].toInt(); }
  int64_t levelOf(int64_t tech) const {
    const auto known = levels_.find(tech);
    return known == levels_.end() ? 0 : row("tech_update", known->second)["level"].toInt();
  }
  /// The row after the one that he has, or the first of his culture.
  const Value& next(int64_t tech) const {
    // For a technology that he has, the country no longer matters: the row itself names its
    // successor.
    if (const auto known = levels_.find(tech); known != levels_.end())
      return row("tech_update", row("tech_update", known->second)["nextid"].toInt());
    // Static, because a reference to it is returned.
    static const Value none;
    const auto all = rows("tech_update").items();
    const auto first = std::ranges::find_if(all, [&](const Value& one) {
      return one["techid"].toInt() == tech && one["level"].toInt() == 1 &&
             one["countryId"].toInt() == lord.country;
    });
    return first == all.end() ? none : *first;
  }

  void begin(const Value& c) {
    const int64_t plot = c["bid"].toInt(), id = c["tid"].toInt();
    // The job keeps a reference to `tech`, so the row must outlast it.
    const Value &tech = next(id), &building = lord.building(plot);
    // True as well when nothing is needed.
    const bool isReady = std::ranges::all_of(contentsOf(tech["needtekId"]), [this](const auto& need) {
      return levelOf(need.first) >= need.second;
    });
    Bonuses rooms;  // "tech:2": technologies of that type
    rooms.addAll(building["ext"]);
    // `lv` must be the level of the next row, so an outdated request doesn't buy a further one.
    if (!tech || rooms["tech"] != tech["type"].toNumber() || !isReady || tech["level"] != c["lv"] ||
        !lord.meets(tech["buildLevel"]))
      return lord.refuse("TECH_UNLOCK");
    // A job holds the row, hence the way through `techOf`. It finds the same technology in any
    // building.
    const auto isSame = [id](const Lord::Job& job) {
      return job.end == MsgType::CITY_TECH_FINISH && techOf(job.what) == id;
    };
    if (std::ranges::any_of(lord.jobs, isSame)) return lord.refuse("TECH_UPLEVEL_ING");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const bool atOnce = c["quick"].toBool();
    const double faster = lord.property("TechTime");
    // A function of the workers, since the job takes it along too. In a tower they don't matter:
    // 3600 seconds with 0.2 for `TechTime` become 3000. `faster` stays as it was at the beginning.
    const auto seconds = [&tech, &building, faster](double workers) {
      return building["type"].text() == "tower" ? tech["time1"].toNumber() / (1 + faster)
                                                : secondsToStudy(tech, building, workers, faster);
    };
    const double time = seconds(double(lord.workers[plot]));
    // Goes into the job as a copy and is given back in full if that is called off.
    Amounts price = costOf(tech);
    for (const auto& item : contentsOf(tech["item"])) price.push_back(item);
    if (atOnce ? !lord.payAtOnce(price, PRICE_TECH_TIME, time) : !lord.pay(price)) return;
    // In milliseconds: 3000 seconds are told as 3000000.
    const Value begun = Value::table(
        {{"techDefId", tech["id"]}, {"index", plot}, {"countdown", atOnce ? 0 : int64_t(1000 * time)}});
    lord.tell(MsgType::CITY_TECH_UPLEVEL, begun);
    // Research at once comes this way too, with a time of 0, so the ending is the same.
    lord.schedule({.end = MsgType::CITY_TECH_FINISH,
                   .plot = plot,
                   .time = begun["countdown"].toInt(),
                   .what = tech["id"].toInt(),
                   .content = begun,
                   .done =
                       [this, id, &tech](const Lord::Job& job) {
                         // Entered before the recount, which would otherwise miss it.
                         levels_[id] = tech["id"].toInt();
                         lord.tell(job.end, Value::table({{"defId", tech["id"]}, {"index", job.plot}}));
                         lord.recount(true);
                         lord.did({.kind = Deed::researched,
                                   .what = tech["id"].toInt(),
                                   .seconds = tech["time1"].toNumber()});
                       },
                   .seconds = seconds,
                   .calledOff = [this, price](const Lord::Job&) { lord.give(price); }});
  }

  void keep(Memory& memory) override { memory("levels", levels_); }
  // The values are ids of rows, not levels; `levelOf` looks the level up.
  std::map<int64_t, int64_t> levels_;  // rows of "tech_update", by technology
};

const Registered<Research> research;

}  // namespace
