/*
 * Plays one city in memory: it takes orders, charges for them, lets them run as jobs and reports
 * their results. `hear` turns an order into a payment and a job with the moment at which it is
 * due, and nothing is finished before `poll` is called after that moment. `signIn` describes the
 * same state from the beginning, with running jobs as countdowns. Buildings, workers and jobs are
 * tied together by the plot, and builders are counted from the jobs themselves. Every answer goes
 * out through the `Tell` that the caller hands in.
 */
#include "practice/Town.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iterator>
#include <unordered_map>

#include "folders.h"
#include "practice/day.h"

namespace {

int64_t now() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

/// A row of the game's tables.
Value row(const std::string& kind, int64_t id) {
  // Static, so that each table is read from its file once, when it is first asked for, and then
  // serves every Town.
  static std::unordered_map<std::string, std::unordered_map<int64_t, Value>> tables;
  auto [table, fresh] = tables.try_emplace(kind);
  if (fresh) {
    std::ifstream file(GENERATED_RESOURCE_DIR + "/config/" + kind + ".json");
    const Value rows = parseJson(std::string(std::istreambuf_iterator<char>(file), {}));
    // `emplace` keeps the first row if an id occurs twice.
    for (const Value& one : rows.items()) table->second.emplace(one["id"].toInt(), one);
  }
  // An unknown id gives an empty Value, which callers test with `!def`.
  const auto found = table->second.find(id);
  return found == table->second.end() ? Value() : found->second;
}

/// Nobody wants to practise for hours.
int64_t practiceSeconds(const Value& seconds) { return std::clamp<int64_t>(seconds.toInt() / 4, 5, 40); }

/// How many work somewhere, as a BUILDING row has it.
struct Places {
  // A row has two pairs of limits: one for the builders on a site, one for those who work in the
  // finished building.
  Places(const Value& def, bool site)
      : least(def[site ? "farmer" : "infarmer"].toInt()),
        most(def[site ? "maxfarmer" : "inmaxfarmer"].toInt()) {}
  /// What takes the fewest workers an hour takes so many of them that part of it.
  double pace(int64_t workers) const {
    // Falls evenly from 1 with the fewest workers to 0.4 with the most. With limits of 2 and 6,
    // four workers give 1 - 0.6 * 2 / 4 = 0.7. Equal limits give 1, which also avoids a division
    // by zero.
    return most > least ? 1 - 0.6 * double(workers - least) / double(most - least) : 1;
  }
  int64_t least, most;
};

constexpr int64_t harvest = 480;  // waits at each farm, whenever the player looks
constexpr std::string_view purseNames[] = {"food", "wood", "stone", "gold"};
// Pairs of a plot and the BUILDING row that stands on it.
constexpr int64_t foundedCity[][2] = {
    {4001, 10101}, {5001, 10601}, {10001, 10201}, {10002, 10201}, {20001, 10301}};

}  // namespace

Town::Town(bool grown) {
  for (std::string_view name : purseNames) owned_[name] = grown ? 900'000 : 4'000;
  owned_["farmer"] = grown ? 142 : 12;
  // Takes the recorded account apart: what can change here goes into fields of its own, and
  // `signIn` composes those messages anew. The rest is stored in `account_` and repeated as it is.
  for (Message& message : richAccount()) {
    const Value& c = message.c;
    switch (message.t) {
      case MsgType::AUTH_ENTRY_GAME:
      case MsgType::ROLE_INFO:
      case MsgType::CITY_BUILDING_DATE_LINE:
        break;  // the server's own
      case MsgType::CITY_BUILDING_INIT:
        if (grown)
          for (const Value& one : c["list"].items()) buildings_[one["index"].toInt()] = one["defId"].toInt();
        break;
      case MsgType::CITY_P_SOLDIER_INIT:
        if (grown)
          for (const Value& one : c["soldier"].items()) soldiers_[one["defId"].toInt()] = one["num"].toInt();
        break;
      case MsgType::CITY_TECH_INIT:
        if (grown)
          for (const Value& one : c["old"].items()) techs_.push_back(one.toInt());
        break;
      case MsgType::CITY_UPDATE:
        if (grown) stores_ = c;
        break;
      // The one message that a newly founded city takes over as well.
      case MsgType::TASK_BUTTON_STATUS:
        account_.push_back(std::move(message));
        break;
      default:
        if (grown) account_.push_back(std::move(message));
    }
  }
  if (!grown)
    for (const auto& [plot, defId] : foundedCity) buildings_[plot] = defId;
  // Needs the final `buildings_`, so it comes after both ways of filling them. Each building
  // starts with the fewest workers its row allows.
  for (const auto& [plot, defId] : buildings_) workers_[plot] = Places(row("building", defId), false).least;
}

Value Town::purse() const {
  Value purse = Value::table();
  for (const auto& [name, amount] : owned_) purse.set(name, amount);
  return purse;
}

void Town::tellPurse(const Tell& tell) const { tell(MsgType::ROLE_RESOURCE_UPDATE, purse()); }

/// Jobs of that kind as a sign-in tells them.
Value Town::running(MsgType end) const {
  Value list = Value::list();
  for (const Job& job : jobs_) {
    if (job.end != end) continue;
    // A copy, so that the countdown of this moment does not get into the job's own content.
    Value entry = job.content.copy();
    // A job may be due and still wait for the next `poll`; it is told as 0, not as a negative
    // time.
    entry.set("countdown", std::max<int64_t>(job.until - now(), 0));
    list.push(entry);
  }
  return list;
}

void Town::signIn(const Tell& tell) {
  Value standing = Value::list(), soldiers = Value::list(), techs = Value::list();
  for (const auto& [plot, defId] : buildings_)
    standing.push(Value::table({{"index", plot}, {"defId", defId}, {"farmer", workers_[plot]}}));
  for (const auto& [defId, num] : soldiers_) soldiers.push(Value::table({{"defId", defId}, {"num", num}}));
  for (const int64_t defId : techs_) techs.push(defId);
  tell(MsgType::CITY_BUILDING_INIT, Value::table({{"list", standing}}));
  // New buildings, upgrades and changes of wonders are three kinds of jobs, but the client gets
  // them in one list.
  Value jobs = running(MsgType::CITY_BUILDING_STRUCT_FINISH);
  for (const MsgType end : {MsgType::CITY_BUILDING_UPLEVEL_FINISH, MsgType::WONDER_CHANGE_FINISH}) {
    const Value more = running(end);
    for (const Value& job : more.items()) jobs.push(job);
  }
  tell(MsgType::CITY_BUILDING_DATE_LINE, Value::table({{"list", jobs}}));
  tell(MsgType::CITY_P_SOLDIER_INIT,
       Value::table({{"soldier", soldiers}, {"prod", running(MsgType::CITY_P_SOLDIER_FINISH)}}));
  tell(MsgType::CITY_TECH_INIT,
       Value::table({{"old", techs}, {"teching", running(MsgType::CITY_TECH_FINISH)}}));
  for (const Message& message : account_) tell(message.t, message.c);
  tellWorkers(tell);
}

bool Town::pay(const Value& price, int64_t count, const Tell& tell) {
  // All four goods are checked before any is taken, so a refusal leaves the purse as it was.
  // `count` multiplies the price: 10 soldiers at 50 food need 500.
  for (std::string_view name : purseNames)
    if (owned_[name] < price[name].toInt() * count) {
      tell(MsgType::ERROR_ALERT, Value::table({{"alert", "RESOURCE_NOT_ENOUGH"}, {"alertType", 2}}));
      return false;
    }
  for (std::string_view name : purseNames) owned_[name] -= price[name].toInt() * count;
  tellPurse(tell);
  return true;
}

void Town::construct(MsgType begin, int64_t plot, int64_t defId, const Value& order, const Tell& tell) {
  const Value def = row("building", defId);
  const Places places(def, true);
  // `pay` has to be the last condition, since it takes the goods at once and a missing row must
  // cost nothing.
  if (!def || !pay(def, 1, tell)) return;
  const bool atOnce = order["quick"].toBool();
  // Whatever number the order names is brought within the limits of the site.
  const int64_t builders = std::clamp(order["farmer"].toInt(), places.least, places.most);
  // A table time of 100 becomes 25 seconds, and at a pace of 0.7 it is 17.
  const auto seconds = int64_t(double(practiceSeconds(def["time"])) * places.pace(builders));
  // The end message is what later tells the kinds of jobs apart. An order for "quick" is a job
  // too, only due immediately, so that it is finished by the next `poll` like the others.
  Job job{.end = begin == MsgType::CITY_BUILDING_STRUCT    ? MsgType::CITY_BUILDING_STRUCT_FINISH
                 : begin == MsgType::CITY_BUILDING_UPLEVEL ? MsgType::CITY_BUILDING_UPLEVEL_FINISH
                                                           : MsgType::WONDER_CHANGE_FINISH,
          .content = Value::table({{"index", plot}, {"defId", defId}, {"farmer", builders}}),
          .plot = plot,
          .defId = defId,
          .until = now() + (atOnce ? 0 : seconds * 1000),
          .units = 0,
          .seconds = seconds};
  // Set before the copy below, so that both the beginning and the end carry it.
  if (begin == MsgType::WONDER_CHANGE) job.content.set("newDefId", std::to_string(defId));
  Value begun = job.content.copy();
  begun.set("countdown", atOnce ? 0 : seconds * 1000);
  if (atOnce) begun.set("quick", 1);
  tell(begin, begun);
  // Must come before `tellWorkers`, which counts the builders from the jobs.
  jobs_.push_back(std::move(job));
  tellWorkers(tell);
}

// ---------------------------------------------------------------- workers

static bool isSite(MsgType end) {
  // Separates jobs that build on a plot from those that go on inside a building, such as training
  // and research. Only the former have workers in their content.
  return end == MsgType::CITY_BUILDING_STRUCT_FINISH || end == MsgType::CITY_BUILDING_UPLEVEL_FINISH ||
         end == MsgType::WONDER_CHANGE_FINISH;
}

// All workers less those in buildings and those on sites. The result can be negative, which
// `moveWorkers` treats as nobody idle.
int64_t Town::idleWorkers() const {
  int64_t idle = owned_.at("farmer");
  for (const auto& [plot, count] : workers_) idle -= count;
  for (const Job& job : jobs_)
    if (isSite(job.end)) idle -= job.content["farmer"].toInt();
  return idle;
}

void Town::tellWorkers(const Tell& tell) const {
  const int64_t all = owned_.at("farmer");
  Value city = stores_.copy();
  city.set("farmer", all);
  city.set("workFarmer", all - idleWorkers());
  tell(MsgType::CITY_UPDATE, city);
}

/// What goes on there takes longer or shorter from now on.
void Town::moveWorkers(const Value& wanted, const Tell& tell) {
  Value moved = Value::list();
  for (const Value& want : wanted.items()) {
    const int64_t plot = want["bid"].toInt();
    const bool site = want["build"].toBool();
    // The kind has to match as well as the plot: builders change the work on the site, workers
    // inside change the training or research there.
    const auto job = std::ranges::find_if(
        jobs_, [&](const Job& one) { return one.plot == plot && isSite(one.end) == site; });
    // A site exists only while its job runs. A building without a job still gets its workers.
    if (site && job == jobs_.end()) continue;
    const Places places(row("building", site ? job->defId : buildings_[plot]), site);
    const int64_t before = site ? job->content["farmer"].toInt() : workers_[plot];
    // At most those who are there already and all who are idle. With 2 there, 3 idle and a wish
    // for 8, it becomes 5. Idle workers are counted anew for each entry, so whoever gives workers
    // up must stand in the list before whoever gets them.
    const int64_t most = std::min(places.most, before + std::max<int64_t>(idleWorkers(), 0));
    const int64_t count = std::min(std::max(want["num"].toInt(), places.least), most);
    Value entry = Value::table({{"index", plot}, {"build", site ? 1 : 0}, {"farmer", count}});
    if (job != jobs_.end()) {
      // Relates the new pace to the old one: from 1 to 0.4, a job with 20 seconds left needs 8
      // more.
      const double slower = places.pace(count) / places.pace(before);
      job->until = now() + int64_t(double(job->until - now()) * slower);
      // The full time is scaled along with the rest, because the next soldier of a batch takes it
      // over. It stays at one second or more.
      job->seconds = std::max<int64_t>(int64_t(double(job->seconds) * slower), 1);
      // `idleWorkers` reads the builders from here, so the next entry of the list already sees the
      // change.
      if (site) job->content.set("farmer", count);
      entry.set("countdown", job->until - now());
      entry.set("time", job->seconds * 1000);
      entry.set("pnum", job->units);
    }
    if (!site) workers_[plot] = count;
    moved.push(entry);
  }
  tell(MsgType::CITY_BUILDING_FARMERCHANGE, Value::table({{"list", moved}}));
  tellWorkers(tell);
}

// ---------------------------------------------------------------- orders

bool Town::hear(const Message& order, const Tell& tell) {
  const Value& c = order.c;
  switch (order.t) {
    case MsgType::CITY_BUILDING_STRUCT:
      // The order names a row of the shop, which in turn names the building.
      construct(order.t, c["index"].toInt(), row("building_shop", c["shopId"].toInt())["buildingId"].toInt(),
                c, tell);
      return true;
    case MsgType::CITY_BUILDING_UPLEVEL: {
      const int64_t plot = c["index"].toInt();
      // The next level is found through the row of what stands on the plot now, not through the
      // order.
      construct(order.t, plot, row("building", buildings_[plot])["nextlvid"].toInt(), c, tell);
      return true;
    }
    case MsgType::WONDER_CHANGE:
      construct(order.t, c["index"].toInt(), c["defid"].toInt(), c, tell);
      return true;
    case MsgType::CITY_BUILDING_FARMERCHANGE:
      moveWorkers(c["blist"], tell);
      return true;
    case MsgType::CITY_BUILDING_CANCEL: {
      const int64_t plot = c["bid"].toInt();
      // Ends whatever goes on at that plot, training and research included. The purse is not
      // touched.
      if (std::erase_if(jobs_, [&](const Job& job) { return job.plot == plot; }))
        tell(MsgType::CITY_BUILDING_CANCEL, Value::table({{"bid", plot}}));
      tellWorkers(tell);
      return true;
    }
    case MsgType::CITY_P_SOLDIER: {
      const int64_t plot = c["bid"].toInt(), defId = c["sid"].toInt(), num = c["num"].toInt();
      const Value def = row("cfg_soldier", defId);
      // Refused orders return true as well, since they do concern the city. The test of `num` also
      // protects the division below.
      if (num <= 0 || !def || !pay(def, num, tell)) return true;
      // The whole batch is shortened and then divided. Ten soldiers of 30 seconds make 300,
      // shortened to 40, so 4 seconds each; a hundred would come to 0 and take 1 second each.
      const int64_t seconds = std::max<int64_t>(practiceSeconds(def["traintime"].toInt() * num) / num, 1);
      const Value batch =
          Value::table({{"buildIndex", plot}, {"defId", defId}, {"num", num}, {"time", seconds * 1000}});
      tell(MsgType::CITY_P_SOLDIER, batch);
      // Due when the first soldier is ready, not the whole batch; `finish` queues the others one
      // by one.
      jobs_.push_back(
          {MsgType::CITY_P_SOLDIER_FINISH, batch, plot, defId, now() + seconds * 1000, num, seconds});
      return true;
    }
    case MsgType::CITY_TECH_UPLEVEL: {
      const int64_t plot = c["bid"].toInt(), defId = c["tid"].toInt();
      const Value def = row("tech_update", defId);
      if (!def || !pay(def, 1, tell)) return true;
      const int64_t seconds = practiceSeconds(def["time1"]);
      const Value begun =
          Value::table({{"techDefId", defId}, {"index", plot}, {"countdown", seconds * 1000}});
      tell(MsgType::CITY_TECH_UPLEVEL, begun);
      jobs_.push_back({MsgType::CITY_TECH_FINISH, begun, plot, defId, now() + seconds * 1000, 0, seconds});
      return true;
    }
    case MsgType::CITY_RESOURCE_INFO:
      tell(order.t, Value::table({{"bindex", c["bindex"]}, {"data", harvest}}));
      return true;
    case MsgType::CITY_GET_RESOURCE: {
      // In the order of `purseNames`, since the index found here is used there: "lumber" at 1 is
      // paid out as "wood". Other types of buildings yield nothing.
      constexpr std::string_view harvested[] = {"food", "lumber", "stone"};
      const int64_t plot = c["index"].toInt(), amount = harvest;
      const std::string type = row("building", buildings_[plot])["type"].toText();
      const auto kind = std::ranges::find(harvested, type) - harvested;
      if (kind == std::ssize(harvested)) return true;
      owned_[purseNames[kind]] += amount;
      tell(MsgType::CITY_GET_RESOURCE,
           Value::table({{"list", Value::list({Value::table(
                                      {{"index", plot}, {"kind", kind + 1}, {"data", amount}})})}}));
      tellPurse(tell);
      return true;
    }
    default:
      return false;
  }
}

void Town::finish(const Job& job, const Tell& tell) {
  Value done = job.content.copy();
  if (job.end == MsgType::CITY_P_SOLDIER_FINISH) {
    // How many are still to come after this one.
    done.set("num", job.units - 1);
    const int64_t num = ++soldiers_[job.defId];
    tell(MsgType::CITY_SOLDIER_UPDATE,
         Value::table({{"list", Value::list({Value::table({{"defId", job.defId}, {"num", num}})})}}));
    if (job.units > 1) {
      Job next = job;
      next.units--;
      // Counts from when this one was due and not from now, so a late `poll` catches up. With 4
      // seconds each, a poll after 10 seconds delivers two soldiers.
      next.until += job.seconds * 1000;
      jobs_.push_back(std::move(next));
    }
  } else if (job.end == MsgType::CITY_TECH_FINISH) {
    techs_.push_back(job.defId);
    done.set("defId", job.defId);
  } else {
    buildings_[job.plot] = job.defId;
    int64_t& workers = workers_[job.plot];
    // The new level may require more workers than the old one; those who are there already stay.
    workers = std::max(workers, Places(row("building", job.defId), false).least);
    done.set("farmer", workers);
    if (row("building", job.defId)["type"].text() == "house") done.set("addFarmer", 4);
  }
  tell(job.end, done);
  // Its builders are idle again, as `poll` has removed the job before.
  if (isSite(job.end)) tellWorkers(tell);
}

void Town::poll(const Tell& tell) {
  for (;;) {
    // Always the earliest first, and searched anew each time, because `finish` may add a job that
    // is due already.
    const auto due = std::ranges::min_element(jobs_, {}, &Job::until);
    if (due == jobs_.end() || due->until > now()) return;
    // A copy, since erasing ends the original and `finish` may add to the same vector.
    const Job job = *due;
    jobs_.erase(due);
    finish(job, tell);
  }
}
