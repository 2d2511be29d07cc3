/*
 * Keeps one lord's goods, deeds, bonuses and timed jobs, and tells his client of changes through
 * send(), which drops them while no link is set. His features are made late, by enter(), which
 * gathers their orders and pages so that hear() and browse() find them by type or path. pay()
 * checks a whole price and then takes it by give() with negative counts. recount() sums what the
 * features grant into bonuses_, from which property() feeds stores, marches and recovery. poll()
 * ends jobs by their time, and what they call may give goods or schedule more.
 */
#include "practice/Lord.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <limits>
#include <stdexcept>
#include <typeinfo>

#include "engine/core/utf8.h"
#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/day.h"
#include "practice/features/AllianceTechs.h"
#include "practice/features/Fields.h"
#include "practice/features/Relics.h"
#include "practice/past.h"
#include "practice/tables.h"
#include "protocol/errors.h"
#include "protocol/fieldNames.h"
#include "tables/formulas.h"
#include "tables/gameConstants.h"
#include "tables/process.h"

/// Nobody sees these characters, or they turn what follows.
static bool isUnseen(char32_t c) {
  return c < ' ' || c == 0xAD || (c >= 0x200B && c <= 0x200F) || (c >= 0x2028 && c <= 0x202E) ||
         (c >= 0x2060 && c <= 0x206F) || c == 0xFEFF;
}

bool isName(std::string_view text, std::string_view marks) {
  for (size_t at = 0; at < text.size();)
    if (isUnseen(nextCharacter(text, at))) return false;
  // Refuses "tid5" but not "tidy"; the size is checked first, since text[3] is read.
  if (text.size() > 3 && text.starts_with("tid") && std::isdigit(uint8_t(text[3])))
    return false;                 // a text's id
  constexpr size_t longest = 40;  // bytes; the game's own limits are closer
  // Where char is signed, the bytes of letters beyond ASCII are negative and must not pass for
  // blanks.
  const auto isBlank = [](char c) { return c >= 0 && c <= ' '; };
  return !text.empty() && text.size() <= longest && !isBlank(text.front()) && !isBlank(text.back()) &&
         text.find_first_of(marks) == text.npos;
}

// The list is made at the first call, so code that runs before main() can already add to it.
std::vector<MakeFeature>& featureMakers() {
  static std::vector<MakeFeature> makers;
  return makers;
}

/// What a newcomer is called until he chooses for himself. Nobody else is, since letters go by names.
static std::string freeName(const World& world) {
  std::string name = "Aldric";
  for (int number = 2; world.lordNamed(name); ++number) name = fmt::format("Aldric{}", number);
  return name;
}

Lord::Lord(World& world, std::string account, int64_t uid, Value role)
    : world(world), account(std::move(account)), uid(uid), grown_(bool(role)) {
  name = freeName(world);
  world.lords.push_back(this);
  if (!grown_) return;
  Memory memory(world, role, true);
  Role::keep(memory);
  for (const Resource& resource : resources) purse[resource.id] = 900'000;
  purse[GEMS] = 5'400;
  purse[PAID_GEMS] = 600;
  deeds = pastDeeds();
}

Lord::~Lord() = default;

/// The first time that he plays: it takes a moment.
void Lord::enter() {
  if (!features_.empty()) return;
  if (grown_) account_ = richAccount();
  while (const Value items = takeFromAccount(MsgType::ROLE_BACKPACK_ITEM))
    for (const Value& one : items["list"].items())
      backpack_[one["uid"].toInt()] = {one["defId"].toInt(), one["count"].toInt(), one["redPoint"].toBool()};
  // Taken and dropped: signIn() would otherwise tell them along with the rest of the account.
  for (MsgType own : {MsgType::AUTH_ENTRY_GAME, MsgType::ROLE_INFO}) takeFromAccount(own);
  for (MakeFeature make : featureMakers()) {
    features_.push_back(make(*this));
    for (auto& [type, order] : features_.back()->orders_) {
      if (!findCommand(type))
        throw std::logic_error(fmt::format("practice: no player sends {}", msgName(type)));
      if (!orders_.emplace(type, std::move(order)).second)
        throw std::logic_error(fmt::format("practice: two features answer {}", msgName(type)));
    }
    // merge() leaves behind a path that is already known, so the earlier feature answers it.
    pages_.merge(features_.back()->pages_);
  }
  takeFromAccount(MsgType::ROLE_PROPERTY_UPDATE);
  recountSilently();
}

/// Signing in tells him.
void Lord::recountSilently() {
  // With no link, send() drops whatever recount() would tell.
  const Link listener = std::exchange(link, {});
  recount();
  link = listener;
}

static bool isRelic(int64_t id) { return row("etc", id)["useType"].toInt() == USE_RELIC_MATERIAL; }

// Serves both ways: memory.reads says whether it recalls him or records him. The order matters
// when it reads: his own fields, then "plays", then the features, which must have been made before
// they can read. A lord whom nobody has played stops at "plays".
void Lord::keep(Memory& memory) {
  const auto keepOwn = [&] {
    memory("role", static_cast<Role&>(*this))("noted", noted)("deeds", deeds)("backpack", backpack_);
    memory("soldiers", soldiers)("wounded", wounded)("dead", dead)("warships", warships)("vigour", vigour);
    memory("buildings", buildings)("workers", workers)("token", token)("heardAt", heardAt_);
  };
  struct Features {
    Lord& lord;
    void keep(Memory& memory) {
      for (const auto& one : lord.features_) {
        Feature& feature = *one;
        // By its class, like parts of the world; tests/practice/lasting.cpp tells whoever renames one.
        carryOut([&] { memory(typeid(feature).name(), feature); });
      }
    }
  } features{*this};
  bool plays = !features_.empty();
  keepOwn();
  memory("plays", plays);
  if (!plays) return;
  if (memory.reads) {
    returns_ = true;
    enter();
    returns_ = false;
  }
  memory("features", features);
  if (!memory.reads) return;
  keepOwn();  // once more, as his features have given him something at their beginning
  // Goes through a copy, since the loop erases from the backpack itself; `stack` stays valid after
  // the erase.
  for (const auto& [uid, stack] : std::map(backpack_))  // where older releases kept some relics
    if (isRelic(stack.defId)) backpack_.erase(uid), addRelic(*this, stack.defId, stack.count);
  // bonuses_ isn't kept, so it is summed up anew from the recalled features.
  recount();
}

// Hands a message out once: the first of that type leaves the account. What stays there is told by
// signIn(). Empty if there is none.
Value Lord::takeFromAccount(MsgType type) {
  const auto known = std::ranges::find(account_, type, &Message::t);
  if (known == account_.end()) return {};
  Value content = std::move(known->c);
  account_.erase(known);
  return content;
}

// ---------------------------------------------------------------- deeds

void Lord::did(const Deed& deed) {
  DeedSum& sum = deeds[deed.kind][deed.what];
  sum.times++;
  sum.count += deed.count;
  sum.seconds += deed.seconds;
  // After the sum, so a feature that asks done() finds this deed counted.
  for (const auto& feature : features_) feature->hearOf(deed);
}

DeedSum Lord::done(Deed::Kind kind) const {
  DeedSum all;
  if (const auto known = deeds.find(kind); known != deeds.end())
    for (const auto& [what, one] : known->second) {
      all.times += one.times;
      all.count += one.count;
      all.seconds += one.seconds;
    }
  return all;
}

// Every feature ends the old day before the first one begins the new. Meanwhile the clock is set
// back, so that endDay() still works in the old day: with today() at 3 it stands at 3 * day - 1,
// the last millisecond of day 2.
void Lord::newDay() {
  const int64_t now = serverNow();
  setServerNow(today() * day - 1);  // the last moment of the old one
  for (const auto& feature : features_) feature->endDay();
  setServerNow(now);
  for (const auto& feature : features_) feature->newDay();
}

std::vector<Lord*> Lord::others() const {
  std::vector<Lord*> others;
  for (Lord* other : world.lords)
    if (other != this && other->home) others.push_back(other);
  return others;
}

// ---------------------------------------------------------------- messages

void Lord::send(MsgType type, const Value& content) const {
  if (link) link({type, content});
}

void Lord::refuse(std::string_view alert) const {
  verdict().refused = true;
  warn(alert);
}

void Lord::refuseSaying(std::string_view words) const {
  verdict().refused = true;
  tell(MsgType::ERROR_ALERT, {{"alert", "PUBLIC_ALERT"}, {"content", Value::list({words})}});
}

void Lord::warn(std::string_view alert) const {
  constexpr int tip = 2;
  if (!errorTextId(alert)) steps().problems.insert(fmt::format("there is no text for {}", alert));
  tell(MsgType::ERROR_ALERT, Value::table({{"alert", alert}, {"alertType", tip}}));
}

bool Lord::hear(const Message& order) {
  // Fills orders_, so it must come before the lookup. An order that no feature knows leaves
  // heardAt_ as it is.
  enter();
  const auto known = orders_.find(order.t);
  if (known == orders_.end()) return false;
  heardAt_ = serverNow();
  known->second(order.c);
  return true;
}

Value Lord::browse(std::string_view path, const WebQuery& query) {
  const auto page = pages_.find(path);
  return page == pages_.end() ? Value() : page->second(query);
}

void Lord::enterMap() {
  for (const auto& feature : features_) feature->enterMap();
}

// Bonuses are summed up silently first, so that the features sign in with current ones. Then come
// the properties, what no feature has taken from the account, and the backpack. account_ stays as
// it is, so the next sign-in tells it again.
void Lord::signIn() {
  enter();
  recountSilently();
  for (const auto& feature : features_) feature->signIn();
  tellProperties();
  for (const Message& message : account_) tell(message.t, message.c);
  Value items = Value::list();
  for (const auto& [uid, stack] : backpack_) items.push(stack.told(uid));
  tell(MsgType::ROLE_BACKPACK_ITEM, {{"list", items}});
}

// ---------------------------------------------------------------- goods

int64_t Lord::owned(int64_t id) const {
  if (const auto known = purse.find(id); known != purse.end()) return known->second;
  int64_t count = 0;
  for (const auto& [uid, stack] : backpack_)
    if (stack.defId == id) count += stack.count;
  return count;
}

bool Lord::owns(const Amounts& goods) const {
  return std::ranges::all_of(goods, [this](const auto& one) { return owned(one.first) >= one.second; });
}

int64_t Lord::itemAt(int64_t uid) const {
  const auto known = backpack_.find(uid);
  return known == backpack_.end() ? 0 : known->second.defId;
}

// Checks the whole price before it takes anything, so a refusal leaves him what he had. Entries of
// one id are summed first: 30 and 40 of the same need 70. An empty price, or one of zeros, counts
// as paid.
bool Lord::pay(const Amounts& price, bool isSpent) {
  std::map<int64_t, int64_t> sums;
  for (const auto& [id, count] : price) {
    if (count < 0) return refuse("ITEM_NOT_ENOUGH"), false;
    if (count > 0) sums[id] += count;
  }
  for (const auto& [id, count] : sums) {
    if (owned(id) >= count) continue;
    // Where the verdict grants it, what is lacking is given first: with 30 of 100 he gets 70, and
    // the payment below then takes the 100.
    if (verdict().granted.value_or(false)) {
      give({{id, count - owned(id)}});
      continue;
    }
    constexpr std::pair<int64_t, const char*> alerts[] = {{FOOD, "FOOD_NOT_ENOUGH"},
                                                          {WOOD, "WOOD_NOT_ENOUGH"},
                                                          {STONE, "STONE_NOT_ENOUGH"},
                                                          {GOLD, "GOLD_NOT_ENOUGH"},
                                                          {STAMINA, "ARCH_POWER_NOT_ENOUGH"},
                                                          {GEMS, "GEM_NOT_ENOUGH"},
                                                          {PAID_GEMS, "PAY_GEM_NOT_ENOUGH"},
                                                          {CONTRIBUTION, "POINT_NOTENOUGHT"},
                                                          {EXCHANGE_POINTS, "POINT_NOTENOUGHT"},
                                                          {LUCKY_STONE, "LUCKY_STONE_NOT_ENOUGH"}};
    const auto* alert = std::ranges::find(alerts, id, &std::pair<int64_t, const char*>::first);
    refuse(alert == std::end(alerts) ? "ITEM_NOT_ENOUGH" : alert->second);
    return false;
  }
  Amounts taken;
  for (const auto& [id, count] : sums) taken.emplace_back(id, -count);
  give(taken);
  for (const auto& [id, count] : sums)
    if (isSpent && (id == GEMS || id == PAID_GEMS)) did({Deed::spent, id, count});
  return true;
}

// Takes as well as gives, since pay() passes negative counts. The id chooses the way: experience,
// then what the purse holds, then relics and items. Several resources in one call set `stocks` and
// make a single ROLE_RESOURCE_UPDATE at the end.
void Lord::give(const Amounts& goods, int64_t process) {
  bool stocks = false;
  for (const auto& [id, count] : goods) {
    if (id == EXPERIENCE) {
      addExperience(count, process);
    } else if (!purse.contains(id)) {
      count > 0 && isRelic(id) ? addRelic(*this, id, count) : addItems(id, count, process);
    } else {
      const int64_t amount = purse[id] += count;
      const Value content = Value::table({{"value", amount}, {"process", process}});
      if (id == GEMS || id == PAID_GEMS)
        tell(id == GEMS ? MsgType::ROLE_GEM_UPDATE : MsgType::ROLE_PAYGEM_UPDATE, content);
      else if (id == STAMINA)
        tell(MsgType::ROLE_POWER_UPDATE, content), recover();
      else if (id == CONTRIBUTION)
        tell(MsgType::FAMILY_MEMBER_UPDATE, {{"contribution", amount}}), tellContribution(*this);
      else
        stocks = true;
    }
  }
  if (!stocks) return;
  Value all = Value::table();
  for (const Resource& resource : resources) {
    all.set(resource.name, purse[resource.id]);
    // Spending may leave less than the vault holds: with 500 hidden and 300 left, hide() lowers
    // the vault to 300. It doesn't rise again by itself.
    hide(resource.id, vaults[resource.id]);
  }
  tell(MsgType::ROLE_RESOURCE_UPDATE, all);
}

/// More than enough for whatever his town centre allows: a wonder costs up to ten times as much as the centre
/// itself.
int64_t Lord::storeFor(int64_t resource) const {
  const Value &own = townCentre(), &next = row("building", own["nextlvid"].toInt());
  const double price = std::max(own["wood"].toNumber(), next["wood"].toNumber());  // the last has no next
  std::string name(purseName(resource));
  name[0] = char(std::toupper(name[0]));
  // At a price of 1,000 the floor of 20,000 counts, since 11 * 1,000 is less; at 5,000 it is
  // 55,000. The bonus comes on top, under a name like "maxWood" if the purse says "wood".
  return int64_t(std::max(20'000.0, 11 * price) + property("max" + name));
}

int64_t Lord::atRisk(int64_t resource) const {
  // With 100,000 owned, 10,000 in the vaults and stores for 55,000, 35,000 are at risk; for a
  // neighbour 90,000.
  const int64_t open = owned(resource) - vaults.at(resource) - (isNeighbour() ? 0 : storeFor(resource));
  return std::max<int64_t>(open, 0);
}

void Lord::hide(int64_t resource, int64_t amount) {
  amount = std::min(amount, purse[resource]);
  if (std::exchange(vaults[resource], amount) != amount)
    tell(MsgType::ROLE_PROTECT_RESOURCE_UPDATE, {{std::string(purseName(resource)), amount}});
}

// Splits the price: resources are gathered in whole.stock, and other goods are asked for as they
// are. Of each resource he pays what he has, up to what is needed, and gems make up for the rest:
// with 600 of 1,000 wood, 600 are taken.
bool Lord::payAtOnce(const Amounts& price, int64_t timeKind, double seconds) {
  PriceRequest whole{.time = seconds, .index = timeKind};
  Stock there;
  Amounts all;
  for (const auto& [id, count] : price)
    if (const Resource* resource = findResource(id))
      whole.stock[size_t(resource - resources.data())] += double(count);
    else
      all.emplace_back(id, count);
  for (size_t i = 0; i < there.size(); ++i) {
    there[i] = double(owned(resources[i].id));
    all.emplace_back(resources[i].id, int64_t(std::min(whole.stock[i], there[i])));
  }
  all.emplace_back(GEMS, wholeGems(gemsAtOnce(whole, there, constant)));
  return pay(all);
}

/// A point of stamina after the other, until he has all.
void Lord::recover() {
  const bool isFull = owned(STAMINA) >= fullStamina + int64_t(property("EnergyAdd"));
  // Its `end` marks the recovery job, so no second one runs beside it, however often give() and
  // recount() call this.
  const auto running = std::ranges::find(jobs, MsgType::ROLE_POWER_UPDATE, &Job::end);
  if (isFull || running != jobs.end()) return;
  // With 300 seconds for a point and an EnergySpeed of 0.5, the job below takes 200,000
  // milliseconds.
  const double seconds = double(contentsOf(constant(STAMINA_RECOVERY))[0].first);
  schedule({.end = MsgType::ROLE_POWER_UPDATE,
            .time = int64_t(1000 * seconds / (1 + property("EnergySpeed"))),
            .done = [this](const Job&) {
              // give() calls recover() again, which schedules the next point. poll() has taken
              // this job off the list by then; otherwise it would count as still running and the
              // chain would stop.
              give({{STAMINA, 1}}, PROCESS_RECOVERY);
            }});
}

Value Lord::Stack::told(int64_t uid) const {
  return Value::table({{"uid", uid}, {"defId", defId}, {"count", count}, {"redPoint", redPoint}});
}

/// The tab of the riders has no sign that would lead on to them.
static bool isCalledTo(const Value& item) {
  constexpr int64_t rider = 4;
  return item["useType"].toInt() == USE_CITY_LOOK &&
         row("city_skin", contentsOf(item["useEffect"])[0].first)["type"].toInt() != rider;
}

void Lord::addItems(int64_t defId, int64_t count, int64_t process) {
  const auto known = std::ranges::find(backpack_, defId, [](const auto& one) { return one.second.defId; });
  const bool fresh = known == backpack_.end();
  // A new stack gets one more than the highest uid: 6 after 1, 2 and 5, and 1 in an empty
  // backpack.
  const int64_t uid = fresh ? (backpack_.empty() ? 1 : backpack_.rbegin()->first + 1) : known->first;
  Stack& stack = backpack_[uid];
  // For a new stack only: further items don't bring back the point that lookAt() has taken away.
  if (fresh) stack.redPoint = isCalledTo(row("etc", defId));
  stack.defId = defId;
  stack.count += count;
  if (stack.count <= 0) {
    backpack_.erase(uid);
    return tell(MsgType::ROLE_BACKPACK_ITEM_REMOVE, {{"uid", uid}});
  }
  tell(fresh ? MsgType::ROLE_BACKPACK_ITEM_ADD : MsgType::ROLE_BACKPACK_ITEM_CHANGE,
       {{"processValue", process}, {"iteminfo", stack.told(uid)}});
}

void Lord::addExperience(int64_t amount, int64_t process) {
  const int64_t before = level;
  exp += amount;
  // exp is what he has gathered since his last level, and each level takes its own price: 250,
  // with the next two at 100 and 200, gives one level and leaves 150. Where no further row exists,
  // the level stays and exp goes on growing.
  for (Value next; (next = row("level", level + 1)) && exp >= next["exp"].toInt(); ++level)
    exp -= next["exp"].toInt();
  tell(MsgType::ROLE_EXP_UPDATE, Value::table({{"level", level}, {"exp", exp}, {"process", process}}));
  if (level == before) return;
  recount();
  did({Deed::levelled, level});
}

// ---------------------------------------------------------------- soldiers, buildings, properties

void Lord::addSoldiers(int64_t defId, int64_t count) {
  int64_t& left = soldiers[defId];
  left = std::max<int64_t>(left + count, 0);
  tell(MsgType::CITY_SOLDIER_UPDATE,
       Value::table({{"list", Value::list({Value::table({{"defId", defId}, {"num", left}})})}}));
  tellPower();
}

int64_t Lord::idleWorkers() const {
  // With 20 farmers, 12 of them in buildings and 3 on a building site, 5 are idle.
  auto idle = int64_t(property("farmer"));
  for (const auto& [place, count] : workers) idle -= count;
  for (const Job& job : jobs) idle -= job.builders;  // on building sites
  return idle;
}

const Value& Lord::building(int64_t plot) const {
  const auto known = buildings.find(plot);
  return row("building", known == buildings.end() ? 0 : known->second);
}

int64_t Lord::plotOf(std::string_view type) const {
  const auto known = std::ranges::find_if(
      buildings, [&](const auto& one) { return row("building", one.second)["type"].text() == type; });
  return known == buildings.end() ? 0 : known->first;
}

bool Lord::meets(const Value& needed) const {
  for (const int64_t id : numbersOf(needed)) {
    const Value& least = row("building", id);
    if (std::ranges::none_of(buildings, [&](const auto& one) {
          const Value& standing = row("building", one.second);
          return standing["type"] == least["type"] && standing["level"].toInt() >= least["level"].toInt();
        }))
      return false;
  }
  return true;
}

void Lord::recount(bool proudly) {
  if (features_.empty()) return;  // nobody has played him yet: he is as strong as he is said to be
  Bonuses sum;
  // Until all have granted theirs, property() still answers from the former sum.
  for (const auto& feature : features_) feature->grant(sum);
  const bool isSame = sum == bonuses_;
  bonuses_ = std::move(sum);
  // Comes before the way out below, since soldiers can change his strength while the sum stays the
  // same.
  tellPower(proudly);
  if (isSame) return;
  tellProperties();
  // The new bonuses are in place by now. A feature that calls recount() from here ends at isSame,
  // unless the sum has changed again.
  for (const auto& feature : features_) feature->recounted();
  recover();  // he may have room for more now
}

void Lord::tellPower(bool proudly) {
  const auto power = int64_t(property("fightPower") + strengthOf(world.part<Marches>().allOf(*this)));
  if (power == fightPower) return;
  fightPower = power;
  tell(MsgType::ROLE_FIGHT_UPDATE, Value::table({{"v", power}, {"notShow", !proudly}}));
}

int64_t Lord::rallySize() const {
  return int64_t((double(marchSize()) + property("rally")) * (1 + property("rallySize")) + 1e-6);
}

int64_t Lord::marchSize() const {
  // Cutting off the fraction would lose one where a product falls just short: 1,149.9999999 is to
  // become 1,150.
  return int64_t(property("BingliAdd") * (1 + property("BingliAddPct")) + 1e-6);
}

void Lord::tellProperties() const {
  if (!link) return;
  const auto listOf = [](const auto& sums) {
    Value list = Value::list();
    for (const auto& [name, value] : sums) list.push(Value::table({{"name", name}, {"value", value}}));
    return list;
  };
  tell(MsgType::ROLE_PROPERTY_UPDATE,
       Value::table({{"list", listOf(bonuses_.all())}, {"temp", listOf(bonuses_.passing())}}));
}

// ---------------------------------------------------------------- what takes time

void Lord::schedule(Job job) {
  // An `until` given beforehand stays. With neither it nor a time it remains 0, and the job is due
  // at the next poll.
  if (!job.until && job.time) job.until = serverNow() + job.time;
  jobs.push_back(std::move(job));
}

Lord::Job* Lord::jobOn(int64_t plot) {
  const auto job = std::ranges::find(jobs, plot, &Job::plot);
  // Plot 0 finds nothing, though jobs may carry it: it means that no building does them.
  return !plot || job == jobs.end() ? nullptr : &*job;
}

void Lord::shorten(Job& job, int64_t by) {
  job.until -= by;
  tellWork(*this, job);
}

Value Lord::running(MsgType end) const {
  Value list = Value::list();
  for (const Job& job : jobs) {
    if (job.end != end) continue;
    Value entry = job.content.copy();
    entry.set("countdown", job.left());
    // shorten() moves `until` alone: of 60,000 with 50,000 left, taking off 20,000 leaves 30,000
    // and shows 30,000 as passed.
    entry.set("ptime", job.time - job.left());
    list.push(entry);
  }
  return list;
}

void Lord::poll(int64_t until) {
  for (;;) {
    // Sought afresh each time, since a finished job may schedule others; those due by `until`
    // still end in this call. Of equal times the one that stands first in the list goes first.
    const auto due = std::ranges::min_element(jobs, {}, &Job::until);
    if (due == jobs.end() || due->until > until) return;
    // Leaves the list before it is carried out, so that `done` can add jobs or look through them
    // without meeting itself.
    const Job job = std::move(*due);
    jobs.erase(due);
    if (job.done) carryOut([&job] { job.done(job); });
  }
}

int64_t Lord::due() const {
  const auto next = std::ranges::min_element(jobs, {}, &Job::until);
  return next == jobs.end() ? std::numeric_limits<int64_t>::max() : next->until;
}

void Lord::finishJobs() {
  // 0 lies before any time of the clock, so poll() takes them in the order of the list. What they
  // schedule anew gets its full time.
  for (Job& job : jobs) job.until = job.time = 0;
}
