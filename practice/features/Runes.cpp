// Runes: drawn, worn in plans, strengthened, broken, made of others, awakened and refined.
#include "practice/features/Runes.h"

#include <array>
#include <random>
#include <set>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"
#include "tables/process.h"
#include "tables/runes.h"

namespace {

// Keeps one lord's runes in a map by id and answers the client's orders about them. An order about
// a single rune passes through onRune, which finds the rune; the handlers then check, pay, change
// the map and report, in that order, so that a refusal costs nothing. New runes, whether drawn,
// composed or unpacked, come out of make, which also enters them in the handbook. A rune's place
// is just its plan and slot, with plan 0 for the bag, so wearing moves nothing between containers.
// The runes of the active plan, the features they reach together and the handbook's star totals
// flow into the lord's bonuses through grant.
constexpr int64_t universal = 99;  // the type of runes that are never worn
constexpr int64_t plans = 8, slots = 4, mostStars = 6;

/// New bonuses that a rune has been offered.
struct Refining {
  std::vector<std::vector<int64_t>> results = {};
  // Wanted holds rows of rune_property, while locked holds places in the rune's bonuses, counted
  // from 1.
  std::vector<int64_t> wanted = {}, locked = {};
  void keep(Memory& memory) { memory("results", results)("wanted", wanted)("locked", locked); }
};

struct Rune {
  int64_t id = 0, kind = 0, stars = 0;
  int64_t strength = 0;               // a row of rune_strength
  std::vector<int64_t> bonuses = {};  // rows of rune_property
  int64_t awakened = 0;               // so many times
  int64_t skill = 0, offered = 0;     // rows of rune_skill: its own, and one that it may have instead
  bool isLocked = false;
  int64_t plan = 0, slot = 0;  // where it is worn; plan 0: it is in the bag
  Refining refining = {};

  const Value& kindRow() const { return row("rune_data", kind); }
  int64_t type() const { return kindRow()["type"].toInt(); }
  int64_t quality() const { return kindRow()["level"].toInt(); }
  const Value& strengthRow() const { return row("rune_strength", strength); }
  int64_t level() const { return strengthRow()["level"].toInt(); }
  // Quality 3, level 5 and 2 stars give 3 * (40 + 20) + 60 = 240. The client is told this number,
  // and grant adds the same one as fightPower.
  int64_t power() const { return type() == universal ? 0 : quality() * (40 + 4 * level()) + 30 * stars; }
  // Breaking, awakening and composing use up only runes that pass this, so a locked or worn rune
  // is not lost to them.
  bool isSpare() const { return !isLocked && !plan; }
  void grant(Bonuses& grant) const {
    grant.addAll(strengthRow()["property"]);
    grant.addAll(row("rune_skill", skill)["property"]);
    for (const int64_t bonus : bonuses) {
      // The rune's level goes into the value, so strengthening raises these bonuses too, without
      // changing the rows stored. A row that yields no name is skipped.
      const auto [name, value] = appendedBonus(row("rune_property", bonus), double(level()));
      if (!name.empty()) grant.add(name, value);
    }
  }

  Value told() const {
    return Value::table({{"id", id},
                         {"defId", kind},
                         {"star", stars},
                         {"glv", strength},
                         {"apt", listOf(bonuses)},
                         {"awakeTimes", awakened},
                         {"runeSkillId", skill},
                         {"nextRuneSkillId", offered},
                         {"lock", isLocked},
                         {"plan", plan},
                         {"index", slot},
                         {"fight", power()}});
  }
  /// Named as in messages, since an old player's account is read like this as well.
  void keep(Memory& memory) {
    memory("id", id)("defId", kind)("star", stars)("glv", strength)("apt", bonuses)("awakeTimes", awakened);
    memory("runeSkillId", skill)("nextRuneSkillId", offered)("lock", isLocked)("plan", plan)("index", slot);
    memory("refining", refining);
    if (memory.reads) improveSkills();  // older releases left out the sixth time
  }
  /// Both are as good as often as it has been awakened.
  void improveSkills() {
    // The last digit of a skill's row is its step and the rest is its kind. The digit is replaced
    // by awakened: row 34 at five awakenings becomes 34 + 5 - 4 = 35. Repeating it changes
    // nothing, and 0, meaning no skill, stays 0. It needs awakened below 10, or the kind would
    // change as well.
    for (int64_t* one : {&skill, &offered})
      if (*one) *one += awakened - *one % 10;
  }
};

struct Pool {
  // Runes drawn here have this lowest quality or up to two more. The ticket is an item, and gems
  // is the price of one draw in the given currency when tickets are not used.
  int64_t id, ticket, gems, currency, lowest;  // quality
  int64_t days;                                // of three on which it is open; 0: always
  int64_t closes() const {
    // The cycle begins on days whose number leaves 2 when divided by 3. With days = 2, day 11
    // begins one that ends as day 13 starts; on day 13 begin is still 11, so that moment has
    // already passed.
    const int64_t begin = today() - (today() + 1) % 3;
    return inSeconds(leftUntil((begin + days) * day));
  }
  // Any time left counts as open, so this relies on closes() being 0 once the end has passed.
  bool isOpen() const { return !days || closes(); }
};
constexpr Pool pools[] = {{1, 78, 60, GEMS, 1, 0}, {2, 79, 120, GEMS, 2, 0}, {3, 79, 90, PAID_GEMS, 3, 2}};
// The id comes from the client, so it is clamped before it becomes an index: 0 gives the first
// pool and 9 the last.
const Pool& poolOf(int64_t id) { return pools[size_t(std::clamp<int64_t>(id, 1, std::size(pools)) - 1)]; }

class Runes final : public Feature {
 public:
  explicit Runes(Lord& owner) : Feature(owner) {
    recall();
    using enum MsgType;
    on(RUNE_EQUIP, &Runes::wear);
    on(RUNE_CASE_ACTIVE, &Runes::choosePlan);
    on(RUNE_CASE_FEATURE, &Runes::tellFeatures);
    on(RUNE_TEXIN_REDPOINT_REMOVE, [this](const Value& c) { news_.erase(c["plan"].toInt()); });

    onRune(RUNE_LOCK, "id", &Runes::lock);
    onRune(RUNE_STRENGTH, "id", &Runes::strengthen);
    onRune(RUNE_AWAKEN_REQUEST, "runeId", &Runes::awaken);
    onRune(RUNE_SKILL_RESET, "runeId", &Runes::offerSkill);
    onRune(RUNE_SKILL_REPLACE, "runeId", &Runes::takeSkill);
    onRune(RUNE_ATTR_EXCHANGE, "lid", &Runes::exchange);
    onRune(MSG_RUNE_XL_EXPECT_RESULT, "id", &Runes::tellRefining);
    onRune(MSG_RUNE_XL, "id", &Runes::refine);
    onRune(MSG_RUNE_XL_EXPECT, "id", &Runes::endRefining);

    on(RUNE_RESOLVE, &Runes::breakThem);
    on(RUNE_PROBABILITY, &Runes::tellChances);
    on(RUNE_COMPOUND, &Runes::compose);
    on(BOX_REMAKE, &Runes::makeMaterial);
    on(RUNE_COMPOUND_STYLE, &Runes::makeMaterialUpTo);

    on(RUNE_HANDBOOK_ACTIVE, &Runes::tellHandbook);
    on(RUNE_SEARCH_LEFT_LIST, &Runes::tellPools);
    on(RUNE_SEARCH_RIGHT_INIT, [this](const Value& c) { tellPool(c["id"].toInt()); });
    on(RUNE_SEARCH_REQUEST, &Runes::draw);
  }

  Value told(int64_t id) const {
    const auto rune = runes_.find(id);
    return rune == runes_.end() ? Value() : rune->second.told();
  }
  // All are made first and told in one message, rather than one message for each rune.
  void unpack(int64_t kind, int64_t stars, int64_t count) {
    std::vector<Rune> runes;
    for (int64_t i = 0; i < count; ++i) runes.push_back(make(kind, stars));
    tellChanged(runes, PROCESS_ITEM);
  }
  void grantRune(int64_t id, Bonuses& grant) const {
    if (const auto rune = runes_.find(id); rune != runes_.end()) rune->second.grant(grant);
  }

  void signIn() override {
    lord.tell(MsgType::RUNE_BACKPACK, {{"list", runesIn(0)}});
    tellWorn();
    tellPool(1);
    if (std::ranges::any_of(handbook_, [](const auto& known) { return known.second.isNew; }))
      lord.tell(MsgType::RUNE_HANDBOOK_NEW);
  }
  // Only the day's counts start again. The time of the next free draw stays, so a wait begun the
  // day before goes on.
  void newDay() override {
    drawn_.clear();
    freeTaken_ = 0;
    tellPool(1);
  }
  /// The runes of the active plan, what they reach together, and the stars of all that he has ever had.
  void grant(Bonuses& grant) const override {
    for (const auto& [id, rune] : runes_) {
      if (rune.plan != active_) continue;
      grant.add("fightPower", double(rune.power()));
      rune.grant(grant);
    }
    // These are worked out afresh from what is worn, so they need no upkeep when runes change.
    for (const int64_t feature : features(active_)) grant.addAll(row("rune_feature", feature)["property"]);
    std::map<int64_t, int64_t> stars;  // by quality
    for (const auto& [kind, known] : handbook_) stars[row("rune_data", kind)["level"].toInt()] += known.stars;
    // Each step whose rank has enough stars grants its bonuses, so steps add up: with 12 stars at
    // one quality, steps at 5 and at 10 both count. A quality without any known rune has no entry
    // and reaches nothing.
    for (const Value& step : rows("rune_tech").items())
      if (const auto own = stars.find(step["rank"].toInt());
          own != stars.end() && own->second >= step["star"].toInt())
        grant.addAll(step["property"]);
  }

 private:
  struct Known {
    // The most stars that a rune of this kind has had; it stays when the rune is gone.
    int64_t stars = 0;
    bool isNew = false;
    void keep(Memory& memory) { memory("stars", stars)("isNew", isNew); }
  };

  /// An order about one rune of the lord's.
  void onRune(MsgType type, const char* key, void (Runes::*order)(Rune& rune, const Value& c)) {
    on(type, [this, key, order](const Value& c) {
      const auto rune = runes_.find(c[key].toInt());
      if (rune == runes_.end()) return lord.refuse("RUNE_NOT_FOUND");
      (this->*order)(rune->second, c);
    });
  }
  int64_t townLevel() const { return lord.townCentre()["level"].toInt(); }
  // From 0 to below - 1; below must be positive. Each call moves the generator on, so adding or
  // reordering calls changes all later luck.
  int64_t any(int64_t below) { return int64_t(chance_() % uint64_t(below)); }

  /// An old player's.
  void recall() {
    const auto add = [this](Value from, int64_t plan) {
      std::vector<Rune> runes;
      Memory(lord.world, from, true)("list", runes);
      for (Rune& rune : runes) {
        // The plan follows from which list the rune stood in, whatever the entry itself says.
        rune.plan = plan;
        // What he had already is entered in the handbook without a message and without the mark of
        // something new.
        remember(rune, false);
        runes_.emplace(rune.id, std::move(rune));
      }
    };
    add(lord.takeFromAccount(MsgType::RUNE_BACKPACK), 0);
    const Value worn = lord.takeFromAccount(MsgType::RUNE_INFO);
    // Plans have no number of their own in the list: the first entry is plan 1, the second plan 2.
    for (int64_t plan = 0; const Value& one : worn["list"].items()) {
      add(one, ++plan);
      if (one["red"].toBool()) news_.insert(plan);
    }
    freeTaken_ = lord.takeFromAccount(MsgType::RUNE_SEARCH_RIGHT_INIT)["freeNum"].toInt();
  }

  // ---- what the client hears
  Value runesIn(int64_t plan) const {
    Value list = Value::list();
    for (const auto& [id, rune] : runes_)
      if (rune.plan == plan) list.push(rune.told());
    return list;
  }
  void tellWorn() const {
    Value all = Value::list();
    for (int64_t plan = 1; plan <= plans; ++plan)
      all.push(Value::table({{"list", runesIn(plan)}, {"red", news_.contains(plan)}}));
    lord.tell(MsgType::RUNE_INFO, {{"plan", active_}, {"list", all}});
  }
  // Runes in the bag are told one by one, but if even one is worn, the whole list of plans is
  // sent. After an exchange between a worn and a bagged rune the client gets both messages. The
  // runes are copies, so call this after the change is complete.
  void tellChanged(const std::vector<Rune>& runes, int64_t process = 0) const {
    Value bag = Value::list();
    for (const Rune& rune : runes)
      if (!rune.plan) bag.push(rune.told());
    if (bag.size()) lord.tell(MsgType::RUNE_UPDATE, {{"list", bag}, {"process", process}});
    if (bag.size() < runes.size()) tellWorn();
    lord.recount(true);
  }
  // References and iterators to these runes are dead afterwards, so callers work out what the
  // runes give back before they call this.
  void remove(const std::vector<int64_t>& ids) {
    for (const int64_t id : ids) runes_.erase(id);
    lord.tell(MsgType::RUNE_REMOVE, {{"ids", listOf(ids)}});
  }

  // ---- new runes
  Rune make(int64_t kind, int64_t stars) {
    Rune rune{.id = ++lastId_, .kind = kind, .stars = stars};
    // The first row of rune_strength for this type and quality: type 2 and quality 3 give 2301.
    rune.strength = (rune.type() * 10 + rune.quality()) * 100 + 1;
    std::set<int64_t> bonuses;
    // The set makes the bonuses differ, and a repeated one is simply drawn again. Quality 3 with 4
    // stars gets 2 + 1 + 1 = 4 of them. The number must not exceed the 12 that anyBonus can give,
    // or this would never end. Universal runes get none.
    while (rune.type() != universal && int64_t(bonuses.size()) < 2 + rune.quality() / 3 + (stars > 3))
      bonuses.insert(anyBonus(rune));
    rune.bonuses.assign(bonuses.begin(), bonuses.end());
    remember(rune, true);
    return runes_.emplace(rune.id, rune).first->second;
  }
  // One of twelve rows that belong to the type: 201 to 212 for type 2.
  int64_t anyBonus(const Rune& rune) { return rune.type() * 100 + 1 + any(12); }
  void remember(const Rune& rune, bool tell) {
    if (rune.type() == universal) return;
    const auto [known, isNew] = handbook_.try_emplace(rune.kind);
    // Only a new kind or more stars than before changes the entry, so a weaker copy neither lowers
    // the record nor counts as news.
    if (!isNew && known->second.stars >= rune.stars) return;
    known->second = {rune.stars, tell};
    if (tell) lord.tell(MsgType::RUNE_HANDBOOK_NEW);
  }
  void tellHandbook() {
    Value list = Value::list();
    for (auto& [kind, known] : handbook_) {
      list.push(Value::table({{"defId", kind}, {"star", known.stars}, {"isNew", known.isNew}}));
      // Cleared after it has been put in the list, so the client sees the mark once and the next
      // request no longer has it.
      known.isNew = false;
    }
    lord.tell(MsgType::RUNE_HANDBOOK_ACTIVE, {{"list", list}});
  }

  // ---- plans
  void choosePlan(const Value& c) {
    active_ = c["plan"].toInt();
    lord.tell(MsgType::RUNE_CASE_ACTIVE, {{"plan", active_}});
    lord.recount(true);
  }
  void wear(const Value& c) {
    const int64_t slot = c["index"].toInt(), plan = c["plan"].toInt();
    // An id that is not found is no error: the slot is then only emptied, which is how a rune is
    // taken off.
    const auto chosen = runes_.find(c["nid"].toInt());
    const bool fitsNowhere = chosen != runes_.end() && chosen->second.type() == universal;
    if (slot < 1 || slot > slots || plan < 1 || plan > plans || fitsNowhere)
      return lord.refuse("RUNE_INDEX_ERROR");
    // Taken before anything moves, since the news below is the difference between this and what
    // the plan reaches afterwards.
    const std::vector<int64_t> before = features(plan);
    // The slot is cleared before the chosen rune is put in, so it never holds two. A rune chosen
    // again for its own slot goes to the bag and straight back.
    for (auto& [id, rune] : runes_) {
      if (rune.plan != plan || rune.slot != slot) continue;
      rune.plan = 0;
      lord.tell(MsgType::RUNE_UPDATE, {{"list", Value::list({rune.told()})}});
    }
    if (chosen != runes_.end()) {
      // A rune worn elsewhere leaves that place by this alone, as it has only one plan and slot.
      chosen->second.plan = plan;
      chosen->second.slot = slot;
      lord.tell(MsgType::RUNE_REMOVE, {{"ids", Value::list({chosen->first})}});
    }
    for (const int64_t feature : features(plan)) {
      // Ids are kind * 100 + step. Going from 203 to 204 is news, but falling from 204 to 203 is
      // not, because a step at least as high was there before.
      const auto hadIt = [feature](int64_t old) { return old / 100 == feature / 100 && old >= feature; };
      if (std::ranges::none_of(before, hadIt)) news_.insert(plan);
    }
    tellWorn();
    lord.tell(MsgType::RUNE_EQUIP);
    lord.recount(true);
  }
  /// The highest step of each kind that the runes of a plan reach.
  std::vector<int64_t> features(int64_t plan) const {
    int64_t count = 0, stars = 0, levels = 0, lowest = 0;
    for (const auto& [id, rune] : runes_) {
      if (rune.plan != plan) continue;
      // The first rune sets the lowest quality; starting from the 0 above would keep it at 0.
      lowest = count++ ? std::min(lowest, rune.quality()) : rune.quality();
      stars += rune.stars;
      levels += rune.level();
    }
    // The quality step needs all four slots filled. Stars give a step at 2, 5, 8 and so on, and
    // levels at 8, 26, 44 and so on: 27 levels give 37 / 18 = 2.
    const std::array<int64_t, 3> reached = {count == slots ? lowest : 0, stars < 2 ? 0 : (stars + 1) / 3,
                                            levels < 8 ? 0 : (levels + 10) / 18};
    std::vector<int64_t> ids;
    for (int64_t type = 1; const int64_t level : reached) {
      // Steps end at 6, though four runes of 6 stars would come to (24 + 1) / 3 = 8. A kind at 0
      // gives no id, yet type still moves on, so the other ids keep their meaning.
      if (level > 0) ids.push_back(type * 100 + std::min<int64_t>(level, 6));
      ++type;
    }
    return ids;
  }
  void tellFeatures(const Value& c) const {
    lord.tell(MsgType::RUNE_CASE_FEATURE, {{"ids", listOf(features(c["plan"].toInt()))}});
  }

  // ---- one rune
  void lock(Rune& rune, const Value&) {
    rune.isLocked = !rune.isLocked;
    tellChanged({rune});
  }
  void strengthen(Rune& rune, const Value&) {
    const Value& next = row("rune_strength", rune.strengthRow()["nextId"].toInt());
    // The altar must be above the rune's present level: at altar level 10 a rune of level 9 may
    // rise, and one of level 10 may not.
    if (lord.building(lord.plotOf("altar"))["level"].toInt() <= rune.level())
      return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
    if (!next) return lord.refuse("RUNE_MAX_STRENGTHEN");
    if (!lord.pay(contentsOf(next["upNeed"]))) return;
    rune.strength = next["id"].toInt();
    tellChanged({rune});
    lord.tell(MsgType::RUNE_STRENGTH, {{"id", rune.id}, {"defId", rune.kind}, {"index", rune.slot}});
    lord.did({Deed::strengthened, rune.kind});
  }
  static Amounts remainsOf(const Rune& rune) {
    Amounts remains = contentsOf(rune.strengthRow()["decomGet"]);
    // Stars raise this part by half of its base each, rounded down: a count of 5 with 3 stars
    // gives 5 * 5 / 2 = 12. The first part does not depend on stars.
    for (const auto& [id, count] : contentsOf(rune.strengthRow()["decomGet2"]))
      remains.emplace_back(id, count * (rune.stars + 2) / 2);
    // The same item may by now be listed more than once; breakThem adds such entries up.
    if (rune.skill) remains.emplace_back(LUCKY_STONE, rune.awakened);
    return remains;
  }
  /// One, or all with so many stars.
  void breakThem(const Value& c) {
    std::vector<int64_t> ids;
    std::map<int64_t, int64_t> sums;
    for (const auto& [id, rune] : runes_) {
      // Without an id the stars decide. A message with neither falls back to -1, which no rune
      // has, so nothing is broken by accident.
      const bool isMeant = c["id"] ? id == c["id"].toInt() : rune.stars == c["star"].toInt(-1);
      if (!isMeant || !rune.isSpare()) continue;
      ids.push_back(id);
      for (const auto& [item, count] : remainsOf(rune)) sums[item] += count;
    }
    if (ids.empty()) return lord.refuse("RUNE_NOT_FOUND");
    const Amounts got(sums.begin(), sums.end());
    // Removed only after the loop, since erasing inside it would break the iteration over runes_.
    remove(ids);
    lord.give(got);
    lord.tell(MsgType::RUNE_RESOLVE, {{"got", toJson(listOf(got))}});
  }
  /// Another one is given up for it.
  void awaken(Rune& rune, const Value& c) {
    const auto given = runes_.find(c["target"].toInt());
    // One row for each next awakening: quality 4 that was awakened twice needs row 43.
    const Value& need = row("rune_awaken_need", rune.quality() * 10 + rune.awakened + 1);
    const auto isAlike = [&rune](const Rune& other) {
      return other.kind == rune.kind || (other.type() == universal && other.quality() == rune.quality());
    };
    // The rune given up must be another one, spare, with at least as many stars, and of the same
    // kind or universal with the same quality.
    if (given == runes_.end() || &given->second == &rune || !given->second.isSpare() ||
        given->second.stars < rune.stars || !isAlike(given->second))
      return lord.refuse("RUNE_TYPE_NOT_AVAILABLE");
    // A rune can be awakened at most as often as it has stars.
    if (townLevel() < AWAKENS_FROM || rune.stars < AWAKENING_STARS || rune.awakened >= rune.stars ||
        rune.level() < need["needlv"].toInt())
      return lord.refuse("AWAKE_CONDITION_NOT_SATISFIE");
    if (!lord.pay(contentsOf(need["needitem"]))) return;
    // Must be read before the removal, which destroys the rune it comes from.
    const Amounts back = contentsOf(given->second.strengthRow()["decomGet"]);
    remove({given->first});
    // The first awakening picks one of eight skills as 10 to 80. The step is still 0 and is filled
    // in by improveSkills, which therefore has to follow the count: skill 30 becomes 31.
    if (!rune.skill) rune.skill = (1 + any(8)) * 10;
    ++rune.awakened;
    rune.improveSkills();
    tellChanged({rune});
    lord.give(back);
    lord.tell(MsgType::RUNE_AWAKEN_REQUEST, {{"awakenRuneId", rune.id}, {"items", listOf(back)}});
  }
  void offerSkill(Rune& rune, const Value&) {
    if (!rune.skill) return lord.refuse("RUNE_NOT_AWAKE");
    if (!lord.pay({{LUCKY_STONE, 1}})) return;
    // Draws among the seven other skills by stepping over the present one. With skill 34 its kind
    // is 3: 1 and 2 stay, and 3 to 7 become 4 to 8. The step is kept, so 5 is offered as 54. An
    // earlier offer is overwritten.
    int64_t other = 1 + any(7);
    if (other >= rune.skill / 10) ++other;
    rune.offered = other * 10 + rune.skill % 10;
    tellChanged({rune});
    lord.tell(MsgType::RUNE_SKILL_RESET, {{"runeId", rune.id}});
  }
  void takeSkill(Rune& rune, const Value&) {
    if (!rune.offered) return lord.refuse("RUNE_SKILL_NOT_GENERATED");
    // The offer is emptied as it is taken, so a second request is refused.
    rune.skill = std::exchange(rune.offered, 0);
    tellChanged({rune});
    lord.tell(MsgType::RUNE_SKILL_REPLACE, {{"runeId", rune.id}});
  }
  /// Two runes have each other's bonuses from now on.
  void exchange(Rune& rune, const Value& c) {
    const auto other = runes_.find(c["rid"].toInt());
    // The other rune has to lie in the bag with equal stars, while the first may be worn.
    // Strength, skill and stars stay where they are; only the bonuses change places.
    if (other == runes_.end() || &other->second == &rune || other->second.plan ||
        other->second.type() == universal || other->second.stars != rune.stars)
      return lord.refuse("RUNE_START_NOT_EQUAL");
    if (!lord.pay(contentsOf(row("rune_star", rune.stars)["cost"]))) return;
    std::swap(rune.bonuses, other->second.bonuses);
    tellChanged({rune, other->second});
    lord.tell(MsgType::RUNE_ATTR_EXCHANGE, c);
  }

  // ---- composing
  /// In percent, for 0 to 6 stars: around the average of what is given up.
  std::array<double, mostStars + 1> chances(const std::vector<int64_t>& ids) const {
    double stars = 0, count = 0;
    for (const int64_t id : ids)
      if (const auto rune = runes_.find(id); rune != runes_.end()) {
        stars += double(rune->second.stars);
        count++;
      }
    // Rounded to the nearest: stars 2, 3 and 3 give 3. Nothing given up counts as 1. The limit of
    // 5 leaves room for the entry one above it.
    const int64_t middle = std::min(int64_t(count ? stars / count + 0.5 : 1), mostStars - 1);
    std::array<double, mostStars + 1> chances{};
    chances[size_t(middle)] = 55;
    // The shares always make 100: 27.5, 55 and 17.5 around the middle, or 55 and 45 when the
    // middle is 0 and has nothing below it.
    chances[size_t(middle + 1)] = middle ? 17.5 : 45;
    if (middle) chances[size_t(middle - 1)] = 27.5;
    return chances;
  }
  void tellChances(const Value& c) const {
    Value list = Value::list();
    for (int64_t star = 0; const double chance : chances(numbersOf(c["ids"])))
      list.push(Value::table({{"star", star++}, {"per", chance}}));
    lord.tell(MsgType::RUNE_PROBABILITY, {{"list", list}});
  }
  void compose(const Value& c) {
    const Value& kind = row("rune_data", c["target"].toInt());
    const std::vector<int64_t> ids = numbersOf(c["ids"]), allowed = numbersOf(kind["needRunLevel"]);
    for (const int64_t id : ids) {
      const auto rune = runes_.find(id);
      if (rune == runes_.end() || !rune->second.isSpare() || !std::ranges::count(allowed, rune->second.kind))
        return lord.refuse("RUNE_TYPE_NOT_AVAILABLE");
    }
    const int64_t needed = kind["needRunNum"].toInt();
    // The set catches a rune that is named twice, which would otherwise count as two.
    if (!kind || std::ssize(ids) != needed || std::ssize(std::set(ids.begin(), ids.end())) != needed)
      return lord.refuse("RUNE_SYN_NOT_ENOUGHT");
    Bonuses altar;
    altar.addAll(lord.building(lord.plotOf("altar"))["ext"]);
    const int64_t id = kind["id"].toInt();  // the handbook lets him make again what he has had
    // Without a handbook entry the altar's bonus limits the quality, and quality 1 is open even
    // with no bonus.
    if (kind["type"].toInt() != universal && !handbook_.contains(id) &&
        kind["level"].toInt() > std::max<int64_t>(int64_t(altar["rune"]), 1))
      return lord.refuse("RUNE_MAX_SYNTHESIS_LEVEL");
    // Walks through the shares until the number is used up. With a middle of 3 and 30 drawn, 2
    // stars leave 2.5 and 3 stars take it below zero, so the result is 3. As only less than zero
    // stops it, a share of 0 is never chosen.
    double left = double(any(100));
    int64_t stars = 0;
    for (const double chance : chances(ids)) {
      if ((left -= chance) < 0) break;
      ++stars;
    }
    if (!lord.pay(contentsOf(kind["needItem"]))) return;
    std::map<int64_t, int64_t> sums;  // what had gone into those that are given up
    for (const int64_t id : ids)
      if (const Rune& rune = runes_.at(id); rune.level() > 1)
        for (const auto& [item, count] : contentsOf(rune.strengthRow()["decomGet"])) sums[item] += count;
    if (!ids.empty()) remove(ids);
    const Rune made = make(kind["id"].toInt(), std::min(stars, mostStars));
    tellChanged({made});
    const Amounts back(sums.begin(), sums.end());
    lord.give(back);
    lord.tell(MsgType::RUNE_COMPOUND, with(made.told(), {{"items", listOf(back)}}));
  }
  void makeMaterial(const Value& c) {
    const int64_t id = c["id"].toInt(), count = c["num"].toInt();
    const Amounts parts = contentsOf(row("rune_map", id)["needItem"], count);
    // A count of zero or less is refused before anything is paid or given.
    if (parts.empty() || count <= 0) return lord.refuse("ITEM_NOT_ENOUGH");
    if (!lord.pay(parts)) return;
    lord.give({{id, count}});
    lord.tell(MsgType::BOX_REMAKE, c);
  }
  /// All that he has of one kind, step by step.
  void makeMaterialUpTo(const Value& c) {
    const int64_t goal = c["tid"].toInt();
    int64_t id = c["id"].toInt(), made = 0;
    while (id != goal) {
      const int64_t next = row("rune_map", id)["destID"].toInt();
      const Amounts parts = contentsOf(row("rune_map", next)["needItem"]);
      if (parts.empty()) return lord.refuse("ITEM_NOT_ENOUGH");
      // As many as the stock allows: 10 owned at 3 each make 3 and leave 1. The next step counts
      // everything owned of that item, including what was there before.
      made = lord.owned(id) / parts[0].second;
      if (!made || !lord.pay({{id, made * parts[0].second}})) return lord.refuse("ITEM_NOT_ENOUGH");
      lord.give({{next, made}});
      id = next;
    }
    lord.tell(MsgType::RUNE_COMPOUND_STYLE, {{"id", goal}, {"num", made}});
  }

  // ---- refining
  static constexpr std::array<int64_t, 3> lockPrices = {50, 100, 200};

  static Value resultsOf(const Rune& rune) {
    Value results = Value::list();
    for (const auto& bonuses : rune.refining.results) results.push(listOf(bonuses));
    return results;
  }
  void tellRefining(Rune& rune, const Value&) {
    Value prices = Value::list();
    for (int64_t locks = 1; const int64_t price : lockPrices)
      prices.push(Value::table({{"nm", locks++}, {"nd", price}}));
    lord.tell(MsgType::MSG_RUNE_XL_EXPECT_RESULT, {{"list", prices},
                                                   {"need", 1},
                                                   {"want", listOf(rune.refining.wanted)},
                                                   {"locapt", listOf(rune.refining.locked)},
                                                   {"rst", resultsOf(rune)}});
  }
  /// Offers other bonuses in place of those that are not locked.
  void refine(Rune& rune, const Value& c) {
    constexpr int64_t batch = 10;
    const std::vector<int64_t> wanted = numbersOf(c["want"]), locked = numbersOf(c["lock"]);
    const int64_t most = c["batch"].toInt() ? batch : 1;
    // At least one bonus must stay open to change. This also turns away universal runes, which are
    // made with no bonuses.
    if (locked.size() > lockPrices.size() || locked.size() >= rune.bonuses.size())
      return lord.refuse("MAX_LOCK_APT");
    const int64_t gems = locked.empty() ? 0 : lockPrices[locked.size() - 1];
    // Asked from the second round on, so that a batch ends quietly when the means run out, while a
    // first round that cannot be paid ends the order.
    const auto canGoOn = [&] { return lord.owned(REFINING_STONE) && lord.owned(PAID_GEMS) >= gems; };
    int64_t times = 0;
    bool isFound = false;
    while (times < most && !isFound && (!times || canGoOn())) {
      if (!lord.pay({{REFINING_STONE, 1}, {PAID_GEMS, gems}})) return;
      // The first paid round drops the earlier offers; later rounds add to the new ones. Before
      // payment the old offers stay.
      if (!times++) rune.refining = {.wanted = wanted, .locked = locked};
      // Each round starts from the rune's own bonuses, not from the last offer. The rune itself
      // changes only when endRefining takes one.
      std::vector<int64_t> bonuses = rune.bonuses;
      for (int64_t place = 1; int64_t & bonus : bonuses) {
        if (std::ranges::count(locked, place++)) continue;  // a wish that is locked has come true before
        bonus = anyBonus(rune);
        isFound = isFound || std::ranges::count(wanted, bonus);
      }
      rune.refining.results.push_back(bonuses);
    }
    // Type 3 means that a wish came up, 1 that the means ran out before the batch was done, and 0
    // that all rounds ran. Ten rounds with two locks report 10 * 100 = 1000 gems.
    lord.tell(MsgType::MSG_RUNE_XL, {{"id", rune.id},
                                     {"rst", resultsOf(rune)},
                                     {"batch", c["batch"]},
                                     {"type", isFound        ? 3
                                              : times < most ? 1
                                                             : 0},
                                     {"times", times},
                                     {"paygem", gems * times}});
    lord.did({Deed::refined, rune.kind, times});
  }
  /// He takes one of them, or none.
  void endRefining(Rune& rune, const Value& c) {
    // All offers go, whichever is chosen, so one set can be used once. Places count from 1;
    // anything outside the list leaves the rune as it was. The wishes and locks stay for the next
    // time.
    const auto results = std::exchange(rune.refining.results, {});
    if (const int64_t chosen = c["index"].toInt(); chosen > 0 && chosen <= std::ssize(results)) {
      rune.bonuses = results[size_t(chosen - 1)];
      tellChanged({rune});
    }
    lord.tell(MsgType::MSG_RUNE_XL_EXPECT, c);
  }

  // ---- drawing
  static constexpr int64_t freeDraws = 3, mostDraws = 200;  // a day

  void tellPools() const {
    Value list = Value::list();
    for (const Pool& pool : pools)
      if (pool.isOpen()) list.push(Value::table({{"id", pool.id}}));
    lord.tell(MsgType::RUNE_SEARCH_LEFT_LIST, {{"list", list}});
  }

  void tellPool(int64_t id) const {
    const Pool& pool = poolOf(id);
    Value runes = Value::list(), items = Value::list();
    // Must match the ids that draw puts together. Pool 2 shows qualities 4 to 2, with runes such
    // as 104 and 114 and items such as 2514.
    for (int64_t quality = pool.lowest + 2; quality >= pool.lowest; --quality) {
      for (int64_t type = 1; type <= 5; ++type)
        for (const int64_t variant : {0, 10})
          runes.push(Value::list({type * 100 + variant + quality, 0}));  // their stars are luck
      for (int64_t family = 1; family <= 3; ++family) items.push(2500 + family * 10 + quality);
    }
    const bool isWell = pool.id == 1;
    const auto drawn = drawn_.find(pool.id);
    lord.tell(MsgType::RUNE_SEARCH_RIGHT_INIT, {{"id", pool.id},
                                                {"max", mostDraws},
                                                {"today", drawn == drawn_.end() ? 0 : drawn->second},
                                                {"time", pool.days ? pool.closes() : 0},
                                                {"free", isWell ? freeDraws : 0},
                                                {"freeNum", isWell ? freeTaken_ : 0},
                                                {"freeTime", isWell ? inSeconds(leftUntil(nextFree_)) : 0},
                                                {"singleNeed", Value::list({pool.ticket, 1})},
                                                {"singleNeedType", pool.currency},
                                                {"singleNeedGem", pool.gems},
                                                {"tenNeed", Value::list({pool.ticket, 10})},
                                                {"tenNeedItem", 10},
                                                {"tenNeedType", pool.currency},
                                                {"tenNeedGem", pool.gems * 9},
                                                {"runes", runes},
                                                {"ids", items}});
  }
  void draw(const Value& c) {
    const Pool& pool = poolOf(c["id"].toInt());
    if (!pool.isOpen()) return lord.refuse("ACTIVITY_NO_OPEN");
    const int64_t count = c["single"].toInt() ? 1 : 10;
    // Checked for the whole order: after 195 draws a single one still fits within 200, but ten do
    // not.
    if (drawn_[pool.id] + count > mostDraws) return lord.refuse("FIND_TIME_MAX");
    // Only single draws from the first pool can be free, up to three a day and not before
    // nextFree_. Otherwise tickets or the currency pay, and ten draws cost as much as nine: 540 in
    // the first pool.
    if (count == 1 && pool.id == 1 && freeTaken_ < freeDraws && nextFree_ <= serverNow()) {
      ++freeTaken_;
      nextFree_ = serverNow() + 600'000;
    } else if (!lord.payEither({pool.ticket, count},
                               {pool.currency, count == 1 ? pool.gems : pool.gems * 9})) {
      return;
    }
    drawn_[pool.id] += count;
    Value list = Value::list();
    std::vector<Rune> made;
    Amounts items;
    for (int64_t i = 0; i < count; ++i) {
      // Sixty in a hundred have the pool's lowest quality, thirty one more and ten two more.
      const int64_t luck = any(100), quality = pool.lowest + (luck < 60 ? 0 : luck < 90 ? 1 : 2);
      // In a draw of ten, each has three chances in ten to be items instead; a single draw always
      // gives a rune.
      if (count > 1 && any(10) < 3) {
        const int64_t kind = 1 + any(3), pieces = 1 + any(4);
        items.emplace_back(2500 + kind * 10 + quality, pieces);
        list.push(
            Value::table({{"itemType", 1}, {"id", items.back().first}, {"amount", items.back().second}}));
        continue;
      }
      // One after the other, or compilers would draw different runes.
      const int64_t type = 1 + any(5), look = any(2),
                    stars = any(100) < 15 * pool.lowest ? 4 + any(2) : any(4);
      made.push_back(make(type * 100 + look * 10 + quality, stars));
      list.push(with(made.back().told(), {{"itemType", 2}}));
    }
    lord.give(items);
    if (!made.empty()) tellChanged(made);
    lord.tell(MsgType::RUNE_SEARCH_REQUEST, {{"list", list}});
    // Sent after the counts have changed, so the client sees today's new total and the next free
    // time.
    tellPool(pool.id);
    lord.did({Deed::drew, Deed::runes, count});
  }

  void keep(Memory& memory) override {
    memory("runes", runes_)("handbook", handbook_)("drawn", drawn_)("news", news_);
    // Saving lastId_ keeps the ids of runes that are gone from being given out again.
    memory("active", active_)("freeTaken", freeTaken_)("nextFree", nextFree_)("lastId", lastId_);
    // The generator's state is not saved. Seeding it with the last id keeps a lord who has gained
    // runes from meeting the first sequence again after loading.
    if (memory.reads) chance_.seed(uint32_t(lastId_));
  }

  std::map<int64_t, Rune> runes_;      // by id
  std::map<int64_t, Known> handbook_;  // by kind
  std::map<int64_t, int64_t> drawn_;   // today, by pool
  std::set<int64_t> news_;             // plans with new features
  int64_t active_ = 1, freeTaken_ = 0, nextFree_ = 0, lastId_ = 1000;
  std::mt19937 chance_{12};  // so that scripts see the same runes each time
};

const Registered<Runes> runes;

}  // namespace

// An unknown id gives an empty value here, and no bonuses in grantRune, rather than an error.
Value runeOf(Lord& lord, int64_t id) { return lord.feature<Runes>().told(id); }
void grantRune(Lord& lord, int64_t id, Bonuses& grant) { lord.feature<Runes>().grantRune(id, grant); }
void unpackRunes(Lord& lord, int64_t kind, int64_t stars, int64_t count) {
  lord.feature<Runes>().unpack(kind, stars, count);
}
