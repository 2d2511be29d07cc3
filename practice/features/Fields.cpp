// Workers go where the lord wants them; what they bring from fields and orchards fills the stores.
#include "practice/features/Fields.h"

#include <cmath>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

using enum MsgType;

/// What grows there waits until somebody brings it in, ten hours' worth at most.
struct Field {
  // `anHour` is the rate found at the last tend(); growth up to the next one is reckoned with it.
  double waiting = 0, anHour = 0;
  int64_t since = serverNow();
  void keep(Memory& memory) { memory("waiting", waiting)("anHour", anHour)("since", since); }
  // A field without output counts as full, since 0 >= 0, and so does a new one until tend() has
  // set its rate.
  bool isFull() const { return waiting >= 10 * anHour; }
  // Asked only for fields that are not full, which rules out a division by zero. With 250 waiting
  // and 100 an hour it lies 7.5 hours after `since`; the extra millisecond makes up for the
  // fraction cut off, so that the field is full when the timer comes.
  int64_t fullAt() const { return since + int64_t((10 - waiting / anHour) * hour) + 1; }
};

struct Crop {
  std::string_view type;  // of the field
  int64_t resource;
  std::string_view bonus;
};
constexpr Crop crops[] = {
    {"food", FOOD, "FoodAdd"}, {"lumber", WOOD, "WoodAdd"}, {"stone", STONE, "StoneAdd"}};

/// An orchard or a vein of gold: new ones are there each day.
struct Spot {
  int64_t defId, begun = 0, fetched = 0;  // `begun`: when the workers came
  void keep(Memory& memory) { memory("defId", defId)("begun", begun)("fetched", fetched); }
  const Value& def() const { return row("city_rand_resource", defId); }
  // Reckoned from the clock at each call. The table's time is in seconds: with `out` 100 and
  // `time` 600, 150 seconds of work give 25, and from 600 on it stays at 100.
  int64_t gathered() const {
    const double share = begun ? double(serverNow() - begun) / 1000 / def()["time"].toNumber() : 0;
    return int64_t(def()["out"].toNumber() * std::min(share, 1.0));
  }
  bool isExhausted() const { return gathered() == def()["out"].toInt(); }
};

class Fields final : public Feature {
 public:
  explicit Fields(Lord& owner) : Feature(owner) {
    for (const MsgType old : {CITY_UPDATE, ROLE_OUT_INFO, CITY_RAND_RESOURCE_UPDATE})
      lord.takeFromAccount(old);
    // tend() sets the rate and puts `since` to now. Moving `since` back lets the next tend() add
    // eight hours at that rate, less than the ten a field holds.
    if (lord.isOld())  // he has been away for a night
      for (const auto& [plot, defId] : lord.buildings)
        if (cropOf(plot)) tend(plot).since -= 8 * hour;
    on(CITY_BUILDING_FARMERCHANGE, [this](const Value& c) { moveWorkers(c["blist"]); });
    on(CITY_RESOURCE_INFO, [this](const Value& c) { tellWaiting(c["bindex"].toInt()); });
    on(CITY_GET_RESOURCE, [this](const Value& c) { bringIn(c["index"].toInt()); });
    on(CITY_RAND_RESOURCE, [this](const Value& c) { gather(c["place"].toInt()); });
    on(CITY_RAND_RESOURCE_GET, [this](const Value& c) { fetch(c["place"].toInt()); });
  }
  void signIn() override {
    // Keeps a second sign-in on the same day from bringing back spots that he has emptied.
    if (grown_ != today()) newDay();
    recounted();
    tellSpots();
    tellFull();
  }
  void grant(Bonuses& grant) const override {
    // Crews in orchards count too, since gather() enters them in lord.workers under their place.
    // Builders stand in their job and are not added here.
    for (const auto& [plot, count] : lord.workers) grant.add("workFarmer", double(count));
  }
  void recounted() override;
  void newDay() override;

 private:
  void moveWorkers(const Value& wanted);

  // Null for a plot that is no field. tend() uses the result unchecked, so ask here before tending
  // an unknown plot.
  const Crop* cropOf(int64_t plot) const {
    const auto crop = std::ranges::find(crops, lord.building(plot)["type"].text(), &Crop::type);
    return crop == std::end(crops) ? nullptr : crop;
  }
  Field& tend(int64_t plot);
  void tellWaiting(int64_t plot);
  void tellFull();
  void watch();
  void bringIn(int64_t plot);

  void tellSpots() const;
  void gather(int64_t place);
  void fetch(int64_t place);

  void keep(Memory& memory) override { memory("fields", fields_)("spots", spots_)("grown", grown_); }
  std::map<int64_t, Field> fields_;  // by plot
  std::map<int64_t, Spot> spots_;    // by place
  int64_t grown_ = 0;                // the day of the latest
  int64_t watches_ = 0;              // for the next full field; the last one counts
};

/// Workers, stores and output are told together.
void Fields::recounted() {
  Value city =
      Value::table({{"farmer", lord.property("farmer")}, {"workFarmer", lord.property("workFarmer")}});
  for (const auto& [good, name] :
       {std::pair{FOOD, "maxFood"}, {WOOD, "maxWood"}, {STONE, "maxStone"}, {GOLD, "maxGold"}})
    city.set(name, lord.storeFor(good));
  lord.tell(CITY_UPDATE, city);
  const auto full = [this] {
    return std::ranges::count_if(fields_, [](const auto& one) { return one.second.isFull(); });
  };
  // Must be counted before the loop: tend() changes both what waits and the rate, and so which
  // fields are full.
  const auto before = full();
  std::map<int64_t, double> all;
  for (const auto& [plot, defId] : lord.buildings)
    if (const Crop* crop = cropOf(plot)) all[crop->resource] += tend(plot).anHour;
  if (full() != before) tellFull();  // there is room for more
  lord.tell(ROLE_OUT_INFO,
            {{"food", int64_t(all[FOOD])}, {"wood", int64_t(all[WOOD])}, {"stone", int64_t(all[STONE])}});
  watch();
}

/// `job`: what they do there; null where they only stand ready.
Value workAt(const Lord& lord, int64_t plot, const Lord::Job* job) {
  // Builders are counted in the job, all other crews in lord.workers.
  const bool isSite = job && job->isSite();
  const auto crew = lord.workers.find(plot);
  Value work = Value::table({{"index", plot},
                             {"build", int64_t(isSite)},
                             {"farmer", isSite                       ? job->builders
                                        : crew == lord.workers.end() ? 0
                                                                     : crew->second}});
  return job ? with(work, {{"countdown", job->left()}, {"time", job->time}, {"pnum", job->content["num"]}})
             : work;
}

/// What goes on there takes longer or shorter from now on. Who sends all he has to all fields keeps a crew of
/// builders, since even a house for more workers needs one; unless he sends that as well.
void Fields::moveWorkers(const Value& wanted) {
  constexpr int64_t builders = 4;
  // With 10 idle and several wishes 4 stay back and 6 can be sent; with 4 or fewer idle, or a
  // single wish, none are kept.
  const int64_t crew = wanted.size() > 1 && lord.idleWorkers() > builders ? builders : 0;
  Value moved = Value::list();
  for (const Value& want : wanted.items()) {
    const int64_t plot = want["bid"].toInt();
    const bool site = want["build"].toBool();
    Lord::Job* job = lord.jobOn(plot);
    // A wish for builders must not change the time of other work on the plot, nor the reverse.
    if (job && job->isSite() != site) job = nullptr;
    if (site ? !job : !lord.buildings.contains(plot)) continue;
    const Value& def = site ? row("building", job->what) : lord.building(plot);
    // The table's maximum and the workers at hand limit the wish, but the table's minimum goes
    // before both. With 5 there, 10 idle, 4 kept back and a maximum of 20, a wish for 30 gives
    // min(20, 5 + 6) = 11. Without `num` the number stays, within these bounds.
    const int64_t before = site ? job->builders : lord.workers[plot],
                  least = def[site ? "farmer" : "infarmer"].toInt(),
                  most = std::min(def[site ? "maxfarmer" : "inmaxfarmer"].toInt(),
                                  before + std::max<int64_t>(lord.idleWorkers() - crew, 0)),
                  count = std::max(std::min(want["num"].toInt(before), most), least);
    if (job) {
      // The whole time with the new crew against that with the old one: 200 seconds becoming 100
      // give 0.5, and 60 left become 30. Work without a formula keeps its time.
      const double slower = job->seconds ? job->seconds(double(count)) / job->seconds(double(before)) : 1;
      // It may be over already, by more than one of several soldiers takes.
      job->until = serverNow() + int64_t(double(job->until - serverNow()) * slower);
      // Scaled like the time left, so that the share already done stays the same.
      job->time = std::max<int64_t>(int64_t(double(job->time) * slower), 1);
      if (site) job->builders = count;
    }
    if (!site) lord.workers[plot] = count;
    if (count != before) lord.did({Deed::moved});
    moved.push(with(workAt(lord, plot, job), {{"addFarmer", count - before}}));
  }
  lord.tell(CITY_BUILDING_FARMERCHANGE, {{"list", moved}});
  lord.recount();
  recounted();  // as many work as before, but elsewhere
}

// ---------------------------------------------------------------- fields

/// Adds what has grown since the last time, with the workers and bonuses of then.
Field& Fields::tend(int64_t plot) {
  Field& field = fields_[plot];
  // exchange() moves `since` to now while the old moment is still used, so no stretch of time
  // counts twice.
  const double hours = double(serverNow() - std::exchange(field.since, serverNow())) / hour;
  // A full field is not cut down to the limit: with 900 waiting and the rate falling from 100 to
  // 50 the limit drops to 500, yet the 900 stay.
  if (!field.isFull()) field.waiting = std::min(field.waiting + field.anHour * hours, 10 * field.anHour);
  field.anHour = double(outputOf(lord.building(plot), double(lord.workers[plot]))) *
                 (1 + lord.property(cropOf(plot)->bonus));
  return field;
}

void Fields::tellWaiting(int64_t plot) {
  const int64_t waiting = cropOf(plot) ? int64_t(tend(plot).waiting) : 0;
  lord.tell(CITY_RESOURCE_INFO, {{"bindex", plot}, {"data", waiting}});
}

void Fields::tellFull() {
  Value full = Value::list();
  for (const auto& [plot, field] : fields_) {
    // Has to come first: it tends the field, and isFull() sees only what was last reckoned.
    tellWaiting(plot);
    if (field.isFull()) full.push(plot);
  }
  lord.tell(MSG_CITY_RESOURCE_CAPACITY_MAX, {{"list", full}});
}

/// He hears of the next one that is full.
void Fields::watch() {
  if (lord.isNeighbour()) return;
  int64_t next = 0;
  for (const auto& [plot, field] : fields_)
    if (!field.isFull() && (!next || field.fullAt() < next)) next = field.fullAt();
  // Older timers still run. Each new one takes a higher number, so an older one finds that it is
  // no longer the latest and does nothing.
  if (next)
    lord.world.after(next - serverNow(), [this, number = ++watches_] {
      if (number != watches_) return;
      tellFull();
      watch();
    });
}

void Fields::bringIn(int64_t plot) {
  const Crop* crop = cropOf(plot);
  if (!crop) return lord.refuse("NOT_RESOURCE");
  const int64_t room = lord.storeFor(crop->resource) - lord.owned(crop->resource);
  if (room <= 0) return lord.refuse("FULL");
  Field& field = tend(plot);
  const int64_t amount = std::min(int64_t(field.waiting), room);
  // The fraction is dropped and what found no room stays: 812.6 waiting with room for 500 leave
  // 312.
  field.waiting = std::floor(field.waiting) - double(amount);
  const Value harvest =
      Value::table({{"index", plot}, {"kind", crop->resource - FOOD + 1}, {"data", amount}});
  lord.tell(CITY_GET_RESOURCE, {{"list", Value::list({harvest})}});
  lord.give({{crop->resource, amount}});
  // This field may be the next to fill up now, so the timer is set anew.
  watch();
  if (amount > 0) lord.did({Deed::harvested, crop->resource, amount});
}

// ---------------------------------------------------------------- orchards and gold

/// As many as suit the town; what is left of yesterday stays.
void Fields::newDay() {
  grown_ = today();
  constexpr int64_t places[] = {9001, 9004, 9007, 9005};
  // Levels below 6 give one spot, 6 gives two, 12 three, and 18 or more all four places.
  const int64_t count = 1 + lord.townCentre()["level"].toInt() / 6;
  for (int64_t i = 0; i < std::min<int64_t>(count, std::ssize(places)); ++i)
    spots_.try_emplace(places[i], Spot{i + 1});
  tellSpots();
}

void Fields::tellSpots() const {
  enum { idle = 1, worked, exhausted };
  Value list = Value::list();
  // Exhaustion is asked first, since `begun` is set for an exhausted spot as well.
  for (const auto& [place, spot] : spots_)
    list.push(Value::table({{"defId", spot.defId},
                            {"place", place},
                            {"value", spot.gathered()},
                            {"work", spot.isExhausted() ? exhausted
                                     : spot.begun       ? worked
                                                        : idle},
                            {"outValue", spot.gathered() - spot.fetched}}));
  lord.tell(CITY_RAND_RESOURCE_UPDATE, {{"list", list}});
}

void Fields::gather(int64_t place) {
  const auto spot = spots_.find(place);
  if (spot == spots_.end()) return lord.refuse("RANDRESOURCE_NOT_FOUND");
  // Also refused once the work is done: `begun` stays set until fetch() removes the spot.
  if (spot->second.begun) return lord.refuse("RANDRESOURCE_WORKED");
  const Value& def = spot->second.def();
  if (def["worker"].toInt() > lord.idleWorkers()) return lord.refuse("FARMER_NOT_ENOUGH");
  spot->second.begun = serverNow();
  lord.workers[place] = def["worker"].toInt();
  lord.schedule({.end = CITY_RAND_RESOURCE_UPDATE,
                 .time = def["time"].toInt() * 1000,
                 .done = [this, place, &def](const Lord::Job&) {
                   // The beginning moves back by the whole time, so that gathered() gives the full
                   // output at once: ended after 100 of 600 seconds, it counts as begun 600
                   // seconds ago.
                   spots_.at(place).begun =
                       serverNow() - def["time"].toInt() * 1000;  // `finish` may end it early
                   lord.workers.erase(place);
                   lord.recount();
                   tellSpots();
                 }});
  lord.recount();
  tellSpots();
}

void Fields::fetch(int64_t place) {
  const auto spot = spots_.find(place);
  if (spot == spots_.end()) return lord.refuse("RANDRESOURCE_NOT_FOUND");
  const int64_t gathered = spot->second.gathered();
  // He may fetch while they still work. With 25 fetched before and 40 gathered now he gets 15.
  const int64_t fresh = gathered - std::exchange(spot->second.fetched, gathered);
  const Value& def = spot->second.def();
  lord.give({{def["type"].toInt() == 1 ? FOOD : GOLD, fresh}});
  if (fresh > 0) lord.did({Deed::gathered, def["id"].toInt()});
  // Leaves the place free for a new spot on another day. `spot` must not be used after this.
  if (spot->second.isExhausted()) spots_.erase(spot);
  tellSpots();
}

const Registered<Fields> fields;

}  // namespace

void tellWork(Lord& lord, const Lord::Job& job) {
  // One entry as in moveWorkers(), but without `addFarmer`.
  lord.tell(CITY_BUILDING_FARMERCHANGE, {{"list", Value::list({workAt(lord, job.plot, &job)})}});
}
