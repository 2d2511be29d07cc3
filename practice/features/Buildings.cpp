// Building, converting and calling off; the workers, and the harvest.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

/// How many work somewhere, as a "building" row has it.
struct Places {
  Places(const Value& def, bool site)
      : least(def[site ? "farmer" : "infarmer"].toInt()),
        most(def[site ? "maxfarmer" : "inmaxfarmer"].toInt()) {}
  /// What takes the fewest workers an hour takes so many of them that part of it.
  double pace(int64_t workers) const {
    return most > least ? 1 - 0.6 * double(workers - least) / double(most - least) : 1;
  }
  int64_t least, most;
};

bool isSite(MsgType end) {
  return end == MsgType::CITY_BUILDING_STRUCT_FINISH || end == MsgType::CITY_BUILDING_UPLEVEL_FINISH ||
         end == MsgType::WONDER_CHANGE_FINISH;
}

constexpr int64_t harvest = 480;  // waits at each farm, whenever the player looks
constexpr int64_t foundedCity[][2] = {
    {4001, 10101}, {5001, 10601}, {10001, 10201}, {10002, 10201}, {20001, 10301}};

class Buildings final : public Feature {
 public:
  explicit Buildings(Lord& lord);
  void signIn() override;

 private:
  /// `begin`: what the order is called.
  void construct(MsgType begin, int64_t plot, int64_t defId, const Value& order);
  void finish(const Lord::Job& job);
  void callOff(int64_t plot);
  int64_t idleWorkers() const;
  void tellWorkers() const;
  void moveWorkers(const Value& wanted);
  void bringIn(int64_t plot);

  Value stores_;
  std::map<int64_t, int64_t> workers_;  // by plot
};

Buildings::Buildings(Lord& lord) : Feature(lord), stores_(lord.takeFromAccount(MsgType::CITY_UPDATE)) {
  if (!stores_)
    stores_ =
        Value::table({{"maxFood", 20'000}, {"maxWood", 20'000}, {"maxStone", 10'000}, {"maxGold", 5'000}});
  const Value city = lord.takeFromAccount(MsgType::CITY_BUILDING_INIT);
  lord.takeFromAccount(MsgType::CITY_BUILDING_DATE_LINE);
  for (const Value& one : city["list"].items()) lord.buildings[one["index"].toInt()] = one["defId"].toInt();
  if (!city)
    for (const auto& [plot, defId] : foundedCity) lord.buildings[plot] = defId;
  for (const auto& [plot, defId] : lord.buildings) workers_[plot] = Places(lord.building(plot), false).least;

  on(MsgType::CITY_BUILDING_STRUCT, [this](const Value& c) {
    construct(MsgType::CITY_BUILDING_STRUCT, c["index"].toInt(),
              row("building_shop", c["shopId"].toInt())["buildingId"].toInt(), c);
  });
  on(MsgType::CITY_BUILDING_UPLEVEL, [this, &lord](const Value& c) {
    const int64_t plot = c["index"].toInt();
    construct(MsgType::CITY_BUILDING_UPLEVEL, plot, lord.building(plot)["nextlvid"].toInt(), c);
  });
  on(MsgType::WONDER_CHANGE, [this](const Value& c) {
    construct(MsgType::WONDER_CHANGE, c["index"].toInt(), c["defid"].toInt(), c);
  });
  on(MsgType::CITY_BUILDING_CANCEL, [this](const Value& c) { callOff(c["bid"].toInt()); });
  on(MsgType::CITY_BUILDING_FARMERCHANGE, [this](const Value& c) { moveWorkers(c["blist"]); });
  on(MsgType::CITY_RESOURCE_INFO, [&lord](const Value& c) {
    lord.tell(MsgType::CITY_RESOURCE_INFO, Value::table({{"bindex", c["bindex"]}, {"data", harvest}}));
  });
  on(MsgType::CITY_GET_RESOURCE, [this](const Value& c) { bringIn(c["index"].toInt()); });
}

void Buildings::signIn() {
  Value standing = Value::list(), jobs = Value::list();
  for (const auto& [plot, defId] : lord.buildings)
    standing.push(Value::table({{"index", plot}, {"defId", defId}, {"farmer", workers_[plot]}}));
  for (const Lord::Job& job : lord.jobs) {
    if (!isSite(job.end)) continue;
    Value entry = job.content.copy();
    entry.set("countdown", job.left());
    jobs.push(entry);
  }
  lord.tell(MsgType::CITY_BUILDING_INIT, Value::table({{"list", standing}}));
  lord.tell(MsgType::CITY_BUILDING_DATE_LINE, Value::table({{"list", jobs}}));
  tellWorkers();
}

void Buildings::construct(MsgType begin, int64_t plot, int64_t defId, const Value& order) {
  const Value& def = row("building", defId);
  if (!def) return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
  if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
  const Places places(def, true);
  const bool atOnce = order["quick"].toBool();
  const int64_t builders =
      std::clamp(order["farmer"].toInt(), places.least, std::max(places.least, places.most));
  constexpr int64_t buildTime = 1;
  const double full = def["time"].toNumber(),
               part = places.most > places.least
                          ? double(builders - places.least) / double(places.most - places.least)
                          : 0;
  const double seconds = (full - (full - def["time2"].toNumber()) * part) / (1 + lord.property("BuildTime"));
  if (atOnce ? !lord.payAtOnce(costOf(def), buildTime, seconds - lord.freeTime()) : !lord.pay(costOf(def)))
    return;
  const int64_t time =
      atOnce ? 0 : int64_t(double(practiceTime(def["time"].toNumber())) * places.pace(builders));
  Value content = Value::table({{"index", plot}, {"defId", defId}, {"farmer", builders}});
  if (begin == MsgType::WONDER_CHANGE) content.set("newDefId", std::to_string(defId));
  Value begun = content.copy();
  begun.set("countdown", time);
  if (atOnce) begun.set("quick", 1);
  lord.tell(begin, begun);
  lord.begin({.end = begin == MsgType::CITY_BUILDING_STRUCT    ? MsgType::CITY_BUILDING_STRUCT_FINISH
                     : begin == MsgType::CITY_BUILDING_UPLEVEL ? MsgType::CITY_BUILDING_UPLEVEL_FINISH
                                                               : MsgType::WONDER_CHANGE_FINISH,
              .plot = plot,
              .time = time,
              .content = content,
              .done = [this](const Lord::Job& job) { finish(job); }});
  tellWorkers();
}

void Buildings::finish(const Lord::Job& job) {
  const int64_t housed = lord.building(job.plot)["out2"].toInt();
  lord.buildings[job.plot] = job.content["defId"].toInt();
  const Value& def = lord.building(job.plot);
  int64_t& workers = workers_[job.plot];
  workers = std::max(workers, Places(def, false).least);
  Value done = job.content.copy();
  done.set("farmer", workers);
  if (def["type"].text() == "house") {
    const int64_t more = def["out2"].toInt() - housed;
    lord.info().set("farmer", lord.info()["farmer"].toInt() + more);
    done.set("addFarmer", more);
  }
  lord.tell(job.end, done);
  tellWorkers();
  if (job.end == MsgType::CITY_BUILDING_STRUCT_FINISH) lord.did({Deed::built, def["id"].toInt()});
  lord.did({Deed::raised, def["id"].toInt(), 1, def["time"].toNumber()});
}

void Buildings::callOff(int64_t plot) {
  if (std::erase_if(lord.jobs, [&](const Lord::Job& job) { return job.plot == plot && isSite(job.end); }))
    lord.tell(MsgType::CITY_BUILDING_CANCEL, Value::table({{"bid", plot}}));
  tellWorkers();
}

// ---------------------------------------------------------------- workers

int64_t Buildings::idleWorkers() const {
  int64_t idle = lord.info()["farmer"].toInt();
  for (const auto& [plot, count] : workers_) idle -= count;
  for (const Lord::Job& job : lord.jobs)
    if (isSite(job.end)) idle -= job.content["farmer"].toInt();
  return idle;
}

void Buildings::tellWorkers() const {
  const int64_t all = lord.info()["farmer"].toInt();
  Value city = stores_.copy();
  city.set("farmer", all);
  city.set("workFarmer", all - idleWorkers());
  lord.tell(MsgType::CITY_UPDATE, city);
}

/// What goes on there takes longer or shorter from now on.
void Buildings::moveWorkers(const Value& wanted) {
  Value moved = Value::list();
  for (const Value& want : wanted.items()) {
    const int64_t plot = want["bid"].toInt();
    const bool site = want["build"].toBool();
    Lord::Job* job = lord.jobOn(plot);
    if (job && isSite(job->end) != site) job = nullptr;
    if (site && !job) continue;
    const Places places(site ? row("building", job->content["defId"].toInt()) : lord.building(plot), site);
    const int64_t before = site ? job->content["farmer"].toInt() : workers_[plot];
    const int64_t most = std::min(places.most, before + std::max<int64_t>(idleWorkers(), 0));
    const int64_t count = std::min(std::max(want["num"].toInt(before), places.least), most);
    Value entry = Value::table({{"index", plot}, {"build", site ? 1 : 0}, {"farmer", count}});
    if (job) {
      const double slower = places.pace(count) / places.pace(before);
      job->until = serverNow() + int64_t(double(job->left()) * slower);
      job->time = std::max<int64_t>(int64_t(double(job->time) * slower), 1);
      if (site) job->content.set("farmer", count);
      entry.set("countdown", job->left());
      entry.set("time", job->time);
      entry.set("pnum", job->content["num"]);
    }
    if (!site) workers_[plot] = count;
    moved.push(entry);
  }
  lord.tell(MsgType::CITY_BUILDING_FARMERCHANGE, Value::table({{"list", moved}}));
  tellWorkers();
  lord.did({Deed::moved});
}

void Buildings::bringIn(int64_t plot) {
  constexpr std::string_view harvested[] = {"food", "lumber", "stone"};
  const auto kind = std::ranges::find(harvested, lord.building(plot)["type"].text()) - harvested;
  if (kind == std::ssize(harvested)) return lord.refuse("RESOURCE_NOT_ENOUGH");
  lord.tell(
      MsgType::CITY_GET_RESOURCE,
      Value::table(
          {{"list", Value::list({Value::table({{"index", plot}, {"kind", kind + 1}, {"data", harvest}})})}}));
  lord.give({{FOOD + kind, harvest}});
  lord.did({Deed::harvested, FOOD + kind, harvest});
}

const Registered<Buildings> registered;

}  // namespace
