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
  static std::unordered_map<std::string, std::unordered_map<int64_t, Value>> tables;
  auto [table, fresh] = tables.try_emplace(kind);
  if (fresh) {
    std::ifstream file(GENERATED_RESOURCE_DIR + "/config/" + kind + ".json");
    const Value rows = parseJson(std::string(std::istreambuf_iterator<char>(file), {}));
    for (const Value& one : rows.items()) table->second.emplace(one["id"].toInt(), one);
  }
  const auto found = table->second.find(id);
  return found == table->second.end() ? Value() : found->second;
}

/// Nobody wants to practise for hours.
int64_t practiceSeconds(const Value& seconds) { return std::clamp<int64_t>(seconds.toInt() / 4, 5, 40); }

constexpr std::string_view purseNames[] = {"food", "wood", "stone", "gold"};
constexpr int64_t foundedCity[][2] = {
    {4001, 10101}, {5001, 10601}, {10001, 10201}, {10002, 10201}, {20001, 10301}};

}  // namespace

Town::Town(bool grown) {
  for (std::string_view name : purseNames) owned_[name] = grown ? 900'000 : 4'000;
  owned_["farmer"] = grown ? 142 : 12;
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
        if (grown) account_.push_back(std::move(message));
        break;
      case MsgType::TASK_BUTTON_STATUS:
        account_.push_back(std::move(message));
        break;
      default:
        if (grown) account_.push_back(std::move(message));
    }
  }
  if (grown) return;
  for (const auto& [plot, defId] : foundedCity) buildings_[plot] = defId;
  account_.push_back({MsgType::TASK_CAPHTER_TITLE, parseJson(R"({"id": 1, "status": 1, "nextId": 2})")});
  account_.push_back({MsgType::TASK_CAPHTER_DATA,
                      parseJson(R"({"list": [{"id": 11, "status": 2, "value": 1, "maxValue": 1}]})")});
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
    Value entry = job.content.copy();
    entry.set("countdown", std::max<int64_t>(job.until - now(), 0));
    list.push(entry);
  }
  return list;
}

void Town::signIn(const Tell& tell) {
  Value standing = Value::list(), soldiers = Value::list(), techs = Value::list();
  for (const auto& [plot, defId] : buildings_)
    standing.push(Value::table({{"index", plot}, {"defId", defId}, {"farmer", 0}}));
  for (const auto& [defId, num] : soldiers_) soldiers.push(Value::table({{"defId", defId}, {"num", num}}));
  for (const int64_t defId : techs_) techs.push(defId);
  tell(MsgType::CITY_BUILDING_INIT, Value::table({{"list", standing}}));
  Value jobs = running(MsgType::CITY_BUILDING_STRUCT_FINISH);
  const Value upgrades = running(MsgType::CITY_BUILDING_UPLEVEL_FINISH);
  for (const Value& upgrade : upgrades.items()) jobs.push(upgrade);
  tell(MsgType::CITY_BUILDING_DATE_LINE, Value::table({{"list", jobs}}));
  tell(MsgType::CITY_P_SOLDIER_INIT,
       Value::table({{"soldier", soldiers}, {"prod", running(MsgType::CITY_P_SOLDIER_FINISH)}}));
  tell(MsgType::CITY_TECH_INIT,
       Value::table({{"old", techs}, {"teching", running(MsgType::CITY_TECH_FINISH)}}));
  for (const Message& message : account_) tell(message.t, message.c);
}

bool Town::pay(const Value& price, int64_t count, const Tell& tell) {
  for (std::string_view name : purseNames)
    if (owned_[name] < price[name].toInt() * count) {
      tell(MsgType::ERROR_ALERT, Value::table({{"alert", "RESOURCE_NOT_ENOUGH"}, {"alertType", 2}}));
      return false;
    }
  for (std::string_view name : purseNames) owned_[name] -= price[name].toInt() * count;
  tellPurse(tell);
  return true;
}

void Town::construct(int64_t plot, int64_t defId, bool upgrade, bool atOnce, const Tell& tell) {
  const Value def = row("building", defId);
  if (!def || !pay(def, 1, tell)) return;
  const int64_t seconds = atOnce ? 0 : practiceSeconds(def["time"]), workers = def["farmer"].toInt();
  Job job{.end = upgrade ? MsgType::CITY_BUILDING_UPLEVEL_FINISH : MsgType::CITY_BUILDING_STRUCT_FINISH,
          .content = Value::table({{"index", plot}, {"defId", defId}, {"farmer", workers}}),
          .plot = plot,
          .defId = defId,
          .until = now() + seconds * 1000,
          .units = 0,
          .seconds = seconds};
  Value begun = job.content.copy();
  begun.set("countdown", seconds * 1000);
  if (atOnce) begun.set("quick", 1);
  tell(upgrade ? MsgType::CITY_BUILDING_UPLEVEL : MsgType::CITY_BUILDING_STRUCT, begun);
  jobs_.push_back(std::move(job));
}

bool Town::hear(const Message& order, const Tell& tell) {
  const Value& c = order.c;
  switch (order.t) {
    case MsgType::CITY_BUILDING_STRUCT:
      construct(c["index"].toInt(), row("building_shop", c["shopId"].toInt())["buildingId"].toInt(), false,
                c["quick"].toBool(), tell);
      return true;
    case MsgType::CITY_BUILDING_UPLEVEL: {
      const int64_t plot = c["index"].toInt();
      construct(plot, row("building", buildings_[plot])["nextlvid"].toInt(), true, c["quick"].toBool(), tell);
      return true;
    }
    case MsgType::CITY_BUILDING_CANCEL: {
      const int64_t plot = c["bid"].toInt();
      if (std::erase_if(jobs_, [&](const Job& job) { return job.plot == plot; }))
        tell(MsgType::CITY_BUILDING_CANCEL, Value::table({{"bid", plot}}));
      return true;
    }
    case MsgType::CITY_QUICK_FREE:
      for (Job& job : jobs_)
        if (job.plot == c["bid"].toInt()) job.until = now();
      return true;
    case MsgType::CITY_P_SOLDIER: {
      const int64_t plot = c["bid"].toInt(), defId = c["sid"].toInt(), num = c["num"].toInt();
      const Value def = row("cfg_soldier", defId);
      if (num <= 0 || !def || !pay(def, num, tell)) return true;
      const int64_t seconds = std::max<int64_t>(practiceSeconds(def["traintime"].toInt() * num) / num, 1);
      const Value batch =
          Value::table({{"buildIndex", plot}, {"defId", defId}, {"num", num}, {"time", seconds * 1000}});
      tell(MsgType::CITY_P_SOLDIER, batch);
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
    case MsgType::CITY_GET_RESOURCE: {
      constexpr std::string_view harvested[] = {"food", "lumber", "stone"};
      const int64_t plot = c["index"].toInt(), amount = 480;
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
    done.set("num", job.units - 1);
    const int64_t num = ++soldiers_[job.defId];
    tell(MsgType::CITY_SOLDIER_UPDATE,
         Value::table({{"list", Value::list({Value::table({{"defId", job.defId}, {"num", num}})})}}));
    if (job.units > 1) {
      Job next = job;
      next.units--;
      next.until += job.seconds * 1000;
      jobs_.push_back(std::move(next));
    }
  } else if (job.end == MsgType::CITY_TECH_FINISH) {
    techs_.push_back(job.defId);
    done.set("defId", job.defId);
  } else {
    buildings_[job.plot] = job.defId;
    done.set("farmer", 0);
    if (row("building", job.defId)["type"].text() == "house") done.set("addFarmer", 4);
  }
  tell(job.end, done);
}

void Town::poll(const Tell& tell) {
  for (;;) {
    const auto due = std::ranges::min_element(jobs_, {}, &Job::until);
    if (due == jobs_.end() || due->until > now()) return;
    const Job job = *due;
    jobs_.erase(due);
    finish(job, tell);
  }
}
