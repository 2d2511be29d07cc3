// The city is founded, and its buildings are built, converted and called off.
#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

using enum MsgType;

// Plot and the building's number within its culture. found() adds 10,000 times the culture, so
// culture 2 gets building 20101 on plot 4001.
constexpr std::pair<int64_t, int64_t> foundedCity[] = {{4001, 101},  {5001, 601},  {1001, 701},
                                                       {10001, 201}, {10002, 201}, {20001, 301}};

// Orders for work meet in construct, which checks, takes payment and schedules a job; finish or
// callOff ends that job. lord.buildings and lord.workers share the plot as key and have to be
// filled together.
class Buildings final : public Feature {
 public:
  explicit Buildings(Lord& lord);
  void signIn() override;
  // The sums depend on lord.buildings and lord.jobs, so construct, finish and callOff call
  // lord.recount once they have changed either.
  void grant(Bonuses& grant) const override {
    for (const auto& [plot, defId] : lord.buildings) {
      const Value& def = row("building", defId);
      grant.addAll(def["property"]);
      grant.add("fightPower", def["fight"].toNumber());
      if (def["type"].text() == "house") grant.add("farmer", def["out2"].toNumber());
    }
    for (const Lord::Job& job : lord.jobs) grant.add("workFarmer", double(job.builders));
  }

 private:
  void found(int64_t culture);
  /// `begin`: what the order is called.
  void construct(MsgType begin, int64_t plot, int64_t defId, const Value& order);
  static Value told(const Lord::Job& job);
  void finish(const Lord::Job& job);
  void callOff(int64_t plot);
  static int64_t allowed(std::string_view type, const Value& townCentre);
  bool isPlotFor(const Value& def, int64_t plot) const;
};

Buildings::Buildings(Lord& owner) : Feature(owner) {
  // The account's running jobs are taken and dropped; only its standing buildings are read below.
  lord.takeFromAccount(CITY_BUILDING_DATE_LINE);
  const Value city = lord.takeFromAccount(CITY_BUILDING_INIT);
  for (const Value& one : city["list"].items()) {
    const int64_t plot = one["index"].toInt();
    lord.buildings[plot] = one["defId"].toInt();
    // The count of workers starts from the building's table row, not from the account's list.
    lord.workers[plot] = lord.building(plot)["infarmer"].toInt();
  }

  on(AUTH_SELECT_COUNTRY, [this](const Value& c) { found(c["id"].toInt()); });
  on(CITY_BUILDING_STRUCT, [this](const Value& c) {
    construct(CITY_BUILDING_STRUCT, c["index"].toInt(),
              row("building_shop", c["shopId"].toInt())["buildingId"].toInt(), c);
  });
  // At the highest level nextlvid leads to no row, and construct refuses the order because def is
  // empty.
  on(CITY_BUILDING_UPLEVEL, [this](const Value& c) {
    const int64_t plot = c["index"].toInt();
    construct(CITY_BUILDING_UPLEVEL, plot, lord.building(plot)["nextlvid"].toInt(), c);
  });
  on(WONDER_CHANGE, [this](const Value& c) {  // into another one that is as high
    const int64_t plot = c["index"].toInt(), wanted = c["defid"].toInt();
    const Value &own = lord.building(plot), &other = row("building", wanted);
    if (own["id"] == other["id"]) return lord.refuse("BUILDING_NOT_MATCH");
    // Only a wonder of equal type, country and level will do, so a change can't be used to gain a
    // level.
    for (const char* same : {"type", "countryId", "level"})
      if (own[same] != other[same]) return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
    construct(WONDER_CHANGE, plot, wanted, c);
  });
  on(CITY_BUILDING_CANCEL, [this](const Value& c) { callOff(c["bid"].toInt()); });
}

void Buildings::found(int64_t culture) {
  if (!lord.buildings.empty()) return lord.refuse("BUILD_THAN_MAX");
  for (const auto& [plot, number] : foundedCity) {
    // The plot has to be filled before the next line, which asks for the building by its plot.
    lord.buildings[plot] = culture * 10'000 + number;
    lord.workers[plot] = lord.building(plot)["infarmer"].toInt();
  }
  lord.country = culture;
  lord.tell(AUTH_ENTRY_GAME, {{"uid", lord.uid}, {"value", culture}, {"time", serverNow()}});
}

void Buildings::signIn() {
  Value standing = Value::list(), jobs = Value::list();
  for (const auto& [plot, defId] : lord.buildings)
    standing.push(Value::table({{"index", plot}, {"defId", defId}, {"farmer", lord.workers[plot]}}));
  // lord.jobs also holds jobs of other features, such as the caravan's; isSite picks those that
  // belong in this list.
  for (const Lord::Job& job : lord.jobs)
    if (job.isSite()) jobs.push(with(told(job), {{"countdown", job.left()}}));
  lord.tell(CITY_BUILDING_INIT, {{"list", standing}});
  lord.tell(CITY_BUILDING_DATE_LINE, {{"list", jobs}});
}

// ---------------------------------------------------------------- building

/// How many of a type the town centre allows, "house:5,food:2"; of all others there is one.
int64_t Buildings::allowed(std::string_view type, const Value& townCentre) {
  // Bonuses serves as the parser here. With "house:5,food:2" a house gets 5, and a type that isn't
  // listed gets 1.
  Bonuses limits;
  limits.addAll(townCentre["ext"]);
  return limits.all().contains(type) ? int64_t(limits[type]) : 1;
}

/// Plots of a size are numbered. There are as many as the highest town centre allows, and some types have one
/// of their own.
bool Buildings::isPlotFor(const Value& def, int64_t plot) const {
  // With iconWeight 4, plot 4001 has number 1. Plot 5001 would get number 1001, far above what is
  // allowed, so a plot of another size drops out. A type with its own posi fits that number alone.
  const int64_t number = plot - 1000 * def["iconWeight"].toInt(), own = def["posi"].toInt();
  // Follows nextlvid up to the last row there is. The number is measured against that final
  // allowance; how many may stand today is checked in construct.
  const Value* highest = &lord.townCentre();
  while (const Value& next = row("building", (*highest)["nextlvid"].toInt())) highest = &next;
  return own ? number == own : number >= 1 && number <= allowed(def["type"].text(), *highest);
}

// Every refusal comes before the payment and the payment before the job, so an order that is
// turned down costs nothing and leaves no trace.
void Buildings::construct(MsgType begin, int64_t plot, int64_t defId, const Value& order) {
  const Value& def = row("building", defId);
  const auto isSame = [&](int64_t one) { return row("building", one)["type"] == def["type"]; };
  // Only new sites count. A building that is being raised or changed already stands in
  // lord.buildings and would count twice.
  const auto isSite = [&](const Lord::Job& job) {
    return job.end == CITY_BUILDING_STRUCT_FINISH && isSame(job.what);
  };
  // If the property for the type is 3, levels 1 to 3 cost nothing and are finished at once.
  const bool isNew = begin == CITY_BUILDING_STRUCT,
             isGift = def["level"].toNumber() <= lord.property("Free:" + def["type"].toText()),
             atOnce = isGift || order["quick"].toBool();
  if (!def || !lord.meets(def["buildLevel"]) || (isNew && !lord.meets(def["openLevel"])))
    return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
  if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
  if (isNew && (def["countryId"].toInt() != lord.country || !isPlotFor(def, plot)))
    return lord.refuse("BUILDING_NOT_MATCH");
  // Sites count like standing buildings: with 5 allowed, 4 houses and 1 site leave no room for
  // another.
  const int64_t there = std::ranges::count_if(std::views::values(lord.buildings), isSame) +
                        std::ranges::count_if(lord.jobs, isSite);
  // The equality catches two mistakes at once: a new building on a taken plot, and work on an
  // existing one where nothing stands.
  if (isNew == lord.buildings.contains(plot) ||
      (isNew && there >= allowed(def["type"].text(), lord.townCentre())))
    return lord.refuse("BUILD_THAN_MAX");
  // With bounds 2 and 10, an order for 50 sends 10 and one for 0 sends 2. std::clamp needs farmer
  // to be no greater than maxfarmer in the table.
  const int64_t least = def["farmer"].toInt(),
                builders = std::clamp(order["farmer"].toInt(), least, def["maxfarmer"].toInt());
  if (lord.idleWorkers() < builders) return lord.refuse("FARMER_NOT_ENOUGH");

  const double faster = lord.property("BuildTime"), all = def["time2"].toNumber(), free = lord.freeTime();
  // For a wonder the free time comes off the table's time first: 3600 less 300 leaves 3300, and
  // never less than 0. Otherwise secondsToPay is given the free time itself.
  const double paid = begin == WONDER_CHANGE ? secondsToPay(std::max(all - free, 0.0), faster, 0)
                                             : secondsToPay(all, faster, free);
  if (!isGift && !(atOnce ? lord.payAtOnce(costOf(def), PRICE_BUILD_TIME, paid) : lord.pay(costOf(def))))
    return;
  // The job keeps this function beyond the call. faster is copied, so a later change of BuildTime
  // doesn't reach it; def is a reference and needs the table row to stay in place.
  const auto seconds = [&def, faster](double workers) { return secondsToBuild(def, workers, faster); };
  const int64_t time = atOnce ? 0 : int64_t(1000 * seconds(double(builders)));
  const Lord::Job job{.end = isNew                            ? CITY_BUILDING_STRUCT_FINISH
                             : begin == CITY_BUILDING_UPLEVEL ? CITY_BUILDING_UPLEVEL_FINISH
                                                              : WONDER_CHANGE_FINISH,
                      .plot = plot,
                      .time = time,
                      .what = defId,
                      .builders = builders,
                      .done = [this](const Lord::Job& job) { finish(job); },
                      .seconds = seconds,
                      .calledOff = [this, &def](const Lord::Job&) { lord.give(costOf(def)); }};
  // Told before the job is scheduled, so that the client hears of the beginning before the end,
  // even when the time is 0.
  lord.tell(begin, with(told(job), {{"countdown", time}, {"quick", int(atOnce)}}));
  lord.schedule(job);
  lord.recount();
}

Value Buildings::told(const Lord::Job& job) {
  const Value site = Value::table({{"index", job.plot}, {"defId", job.what}, {"farmer", job.builders}});
  return job.end == WONDER_CHANGE_FINISH ? with(site, {{"newDefId", std::to_string(job.what)}}) : site;
}

void Buildings::finish(const Lord::Job& job) {
  // Read before the new building counts, so that addFarmer is the difference: from 20 to 25 it is
  // 5.
  const double before = lord.property("farmer");
  lord.buildings[job.plot] = job.what;
  const Value& def = lord.building(job.plot);
  int64_t& workers = lord.workers[job.plot];
  // Workers are only ever added here: 8 stay 8 if the new level brings 5.
  workers = std::max(workers, def["infarmer"].toInt());
  lord.recount(true);
  lord.tell(job.end, with(told(job), {{"farmer", workers}, {"addFarmer", lord.property("farmer") - before}}));
  if (job.end == CITY_BUILDING_STRUCT_FINISH) lord.did({Deed::built, def["id"].toInt()});
  // A new building counts as both built and raised, a changed wonder as neither.
  if (job.end != WONDER_CHANGE_FINISH)
    lord.did({.kind = Deed::raised, .what = def["id"].toInt(), .seconds = def["time"].toNumber()});
}

/// Whatever goes on there: he gets back what it has taken.
void Buildings::callOff(int64_t plot) {
  if (!lord.jobOn(plot)) return lord.refuse("TASK_IS_NOT_RUNNING");
  const auto job = std::ranges::find(lord.jobs, plot, &Lord::Job::plot);
  // Moved out first, because erase destroys the element. The refund then runs when the job is no
  // longer in the list.
  const Lord::Job old = std::move(*job);
  lord.jobs.erase(job);
  if (old.calledOff) old.calledOff(old);
  lord.tell(CITY_BUILDING_CANCEL, {{"bid", plot}});
  lord.recount();
}

const Registered<Buildings> buildings;

}  // namespace
