// Runes: drawn, worn in plans, strengthened, broken, made of others, awakened and refined.
#include <array>
#include <random>
#include <set>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

constexpr int64_t universal = 99;  // the type of runes that are never worn
constexpr int64_t plans = 8, slots = 4, mostStars = 6;

const Value& kindOf(const Value& rune) { return row("rune_data", rune["defId"].toInt()); }
const Value& levelOf(const Value& rune) { return row("rune_strength", rune["glv"].toInt()); }

struct Pool {
  int64_t id, ticket, gems, currency, lowest;  // quality
  int64_t days;                                // of three on which it is open; 0: always
  int64_t closes() const {
    const int64_t begin = today() - (today() + 1) % 3;
    return leftUntil((begin + days) * day) / 1000;
  }
  bool isOpen() const { return !days || closes(); }
};
constexpr Pool pools[] = {{1, 78, 60, GEMS, 1, 0}, {2, 79, 120, GEMS, 2, 0}, {3, 79, 90, PAID_GEMS, 3, 2}};

class Runes final : public Feature {
 public:
  explicit Runes(Lord& owner) : Feature(owner) {
    const Value bag = lord.takeFromAccount(MsgType::RUNE_BACKPACK);
    for (const Value& rune : bag["list"].items()) runes_.emplace(rune["id"].toInt(), rune);
    const Value worn = lord.takeFromAccount(MsgType::RUNE_INFO);
    for (int64_t plan = 0; const Value& one : worn["list"].items()) {
      ++plan;
      if (one["red"].toBool()) news_.insert(plan);
      for (Value rune : one["list"].items()) {
        rune.set("plan", plan);
        runes_.emplace(rune["id"].toInt(), rune);
      }
    }
    lord.rune = [this](int64_t id) {
      const auto rune = runes_.find(id);
      return rune == runes_.end() ? Value() : rune->second;
    };
    lord.addRune = [this](int64_t kind, int64_t stars) { tellChanged({make(kind, stars)}); };
    const Value well = lord.takeFromAccount(MsgType::RUNE_SEARCH_RIGHT_INIT);
    freeTaken_ = well["freeNum"].toInt();
    for (const auto& [id, rune] : runes_) remember(rune, false);

    using enum MsgType;
    on(RUNE_EQUIP, [this](const Value& c) { wear(c); });
    on(RUNE_CASE_ACTIVE, [this](const Value& c) {
      active_ = c["plan"].toInt();
      lord.tell(RUNE_CASE_ACTIVE, {{"plan", active_}});
      lord.recount(true);
    });
    on(RUNE_CASE_FEATURE, [this](const Value& c) {
      lord.tell(RUNE_CASE_FEATURE, {{"ids", features(c["plan"].toInt())}});
    });
    on(RUNE_TEXIN_REDPOINT_REMOVE, [this](const Value& c) { news_.erase(c["plan"].toInt()); });
    onRune(RUNE_LOCK, "id", [this](Value& rune, const Value&) {
      rune.set("lock", !rune["lock"].toBool());
      tellChanged({rune});
    });
    onRune(RUNE_STRENGTH, "id", [this](Value& rune, const Value&) { strengthen(rune); });
    on(RUNE_RESOLVE, [this](const Value& c) { breakThem(c); });
    on(RUNE_PROBABILITY, [this](const Value& c) {
      Value list = Value::list();
      for (int64_t star = 0; const double chance : chances(c["ids"]))
        list.push(Value::table({{"star", star++}, {"per", chance}}));
      lord.tell(RUNE_PROBABILITY, {{"list", list}});
    });
    on(RUNE_COMPOUND, [this](const Value& c) { compose(c); });
    on(BOX_REMAKE, [this](const Value& c) {
      const int64_t id = c["id"].toInt(), count = c["num"].toInt();
      const Amounts parts = contentsOf(row("rune_map", id)["needItem"], count);
      if (parts.empty() || count <= 0) return lord.refuse("ITEM_NOT_ENOUGH");
      if (!lord.pay(parts)) return;
      lord.give({{id, count}});
      lord.tell(BOX_REMAKE, c);
    });
    on(RUNE_COMPOUND_STYLE, [this](const Value& c) { composeUpTo(c); });
    onRune(RUNE_AWAKEN_REQUEST, "runeId", [this](Value& rune, const Value& c) { awaken(rune, c); });
    onRune(RUNE_SKILL_RESET, "runeId", [this](Value& rune, const Value& c) {
      if (!lord.pay({{LUCKY_STONE, 1}})) return;
      rune.set("nextRuneSkillId", (1 + any(8)) * 10 + rune["runeSkillId"].toInt() % 10);
      tellChanged({rune});
      lord.tell(RUNE_SKILL_RESET, {{"runeId", c["runeId"]}});
    });
    onRune(RUNE_SKILL_REPLACE, "runeId", [this](Value& rune, const Value& c) {
      if (!rune["nextRuneSkillId"].toInt()) return lord.refuse("RUNE_SKILL_NOT_GENERATED");
      rune.set("runeSkillId", rune["nextRuneSkillId"]);
      rune.set("nextRuneSkillId", 0);
      tellChanged({rune});
      lord.tell(RUNE_SKILL_REPLACE, {{"runeId", c["runeId"]}});
    });
    onRune(RUNE_ATTR_EXCHANGE, "lid", [this](Value& rune, const Value& c) {
      const auto other = runes_.find(c["rid"].toInt());
      if (other == runes_.end() || !lord.pay(contentsOf(row("rune_star", rune["star"].toInt())["cost"])))
        return;
      const Value apt = rune["apt"];
      rune.set("apt", other->second["apt"]);
      other->second.set("apt", apt);
      tellChanged({rune, other->second});
      lord.tell(RUNE_ATTR_EXCHANGE, c);
    });
    onRune(MSG_RUNE_XL_EXPECT_RESULT, "id", [this](Value& rune, const Value&) { tellRefining(rune); });
    onRune(MSG_RUNE_XL, "id", [this](Value& rune, const Value& c) { refine(rune, c); });
    onRune(MSG_RUNE_XL_EXPECT, "id", [this](Value& rune, const Value& c) {
      Refining& refining = refining_[rune["id"].toInt()];
      if (const int64_t chosen = c["index"].toInt(); chosen > 0) {
        rune.set("apt", refining.results[size_t(chosen - 1)]);
        tellChanged({rune});
      }
      refining.results = Value::list();
      lord.tell(MSG_RUNE_XL_EXPECT, c);
    });
    on(RUNE_HANDBOOK_ACTIVE, [this](const Value&) {
      Value list = Value::list();
      for (const auto& [defId, known] : handbook_)
        list.push(Value::table({{"defId", defId}, {"star", known.stars}, {"isNew", known.isNew}}));
      for (auto& [defId, known] : handbook_) known.isNew = false;
      lord.tell(RUNE_HANDBOOK_ACTIVE, {{"list", list}});
    });
    on(RUNE_SEARCH_LEFT_LIST, [this](const Value&) {
      Value list = Value::list();
      for (const Pool& pool : pools)
        if (pool.isOpen()) list.push(Value::table({{"id", pool.id}}));
      lord.tell(RUNE_SEARCH_LEFT_LIST, {{"list", list}});
    });
    on(RUNE_SEARCH_RIGHT_INIT, [this](const Value& c) { tellPool(c["id"].toInt()); });
    on(RUNE_SEARCH_REQUEST, [this](const Value& c) { draw(c); });
  }

  void signIn() override {
    Value bag = Value::list();
    for (const auto& [id, rune] : runes_)
      if (!rune["plan"].toInt()) bag.push(rune);
    lord.tell(MsgType::RUNE_BACKPACK, {{"list", bag}});
    tellWorn();
    tellPool(1);
  }
  /// The runes of the active plan, what they reach together, and the stars of all that he has ever had.
  void grant(Bonuses& grant) const override {
    for (const auto& [id, rune] : runes_) {
      if (rune["plan"].toInt() != active_) continue;
      grant.add("fightPower", rune["fight"].toNumber());
      grant.addAll(levelOf(rune)["property"]);
      grant.addAll(row("rune_skill", rune["runeSkillId"].toInt())["property"]);
      for (const Value& apt : rune["apt"].items()) {
        const auto [name, value] =
            appendedBonus(row("rune_property", apt.toInt()), levelOf(rune)["level"].toNumber());
        if (!name.empty()) grant.add(name, value);
      }
    }
    const Value reached = features(active_);
    for (const Value& feature : reached.items())
      grant.addAll(row("rune_feature", feature.toInt())["property"]);
    std::map<int64_t, int64_t> stars;  // by quality
    for (const auto& [defId, known] : handbook_)
      stars[row("rune_data", defId)["level"].toInt()] += known.stars;
    for (const Value& step : rows("rune_tech").items())
      if (const auto own = stars.find(step["rank"].toInt());
          own != stars.end() && own->second >= step["star"].toInt())
        grant.addAll(step["property"]);
  }

 private:
  struct Refining {
    Value results = Value::list(), wanted = Value::list(), locked = Value::list();
    void keep(Memory& memory) { memory("results", results)("wanted", wanted)("locked", locked); }
  };
  struct Known {
    int64_t stars = 0;
    bool isNew = false;
    void keep(Memory& memory) { memory("stars", stars)("isNew", isNew); }
  };

  /// An order about one rune of the lord's.
  void onRune(MsgType type, const char* key, std::function<void(Value& rune, const Value& c)> order) {
    on(type, [this, key, order = std::move(order)](const Value& c) {
      const auto rune = runes_.find(c[key].toInt());
      if (rune == runes_.end()) return lord.refuse("ITEM_NOT_ENOUGH");
      order(rune->second, c);
    });
  }
  int64_t any(int64_t below) { return int64_t(chance_() % uint64_t(below)); }

  // ---- what the client hears
  void tellWorn() const {
    std::array<Value, plans> lists;
    for (Value& list : lists) list = Value::list();
    for (const auto& [id, rune] : runes_)
      if (const int64_t plan = rune["plan"].toInt()) lists[size_t(plan - 1)].push(rune);
    Value all = Value::list();
    for (int64_t plan = 1; const Value& list : lists)
      all.push(Value::table({{"list", list}, {"red", news_.contains(plan++)}}));
    lord.tell(MsgType::RUNE_INFO, {{"plan", active_}, {"list", all}});
  }
  void tellChanged(const std::vector<Value>& runes) const {
    Value bag = Value::list();
    for (const Value& rune : runes)
      if (!rune["plan"].toInt()) bag.push(rune);
    if (bag.size()) lord.tell(MsgType::RUNE_UPDATE, {{"list", bag}});
    if (bag.size() < runes.size()) tellWorn();
    lord.recount(true);
  }
  void remove(const std::vector<int64_t>& ids) {
    Value gone = Value::list();
    for (const int64_t id : ids) {
      gone.push(id);
      runes_.erase(id);
    }
    lord.tell(MsgType::RUNE_REMOVE, {{"ids", gone}});
  }

  // ---- new runes
  Value make(int64_t defId, int64_t stars) {
    const Value& kind = row("rune_data", defId);
    const int64_t type = kind["type"].toInt(), quality = kind["level"].toInt();
    std::set<int64_t> bonuses;
    while (type != universal && int64_t(bonuses.size()) < 2 + quality / 3 + (stars > 3))
      bonuses.insert(type * 100 + 1 + any(12));
    Value rune = Value::table({{"id", ++lastId_},
                               {"defId", defId},
                               {"glv", (type * 10 + quality) * 100 + 1},
                               {"apt", listOf(bonuses)},
                               {"star", stars}});
    rate(rune);
    runes_.emplace(lastId_, rune);
    remember(rune, true);
    return rune;
  }
  static void rate(Value& rune) {
    rune.set("fight", kindOf(rune)["type"].toInt() == universal
                          ? 0
                          : kindOf(rune)["level"].toInt() * (40 + 4 * levelOf(rune)["level"].toInt()) +
                                30 * rune["star"].toInt());
  }
  void remember(const Value& rune, bool tell) {
    if (kindOf(rune)["type"].toInt() == universal) return;
    const auto [known, isNew] = handbook_.try_emplace(rune["defId"].toInt());
    if (!isNew && known->second.stars >= rune["star"].toInt()) return;
    known->second = {rune["star"].toInt(), tell};
    if (tell && isNew) lord.tell(MsgType::RUNE_HANDBOOK_NEW);
  }

  // ---- plans
  void wear(const Value& c) {
    const int64_t slot = c["index"].toInt(), plan = c["plan"].toInt(active_);
    const auto chosen = runes_.find(c["nid"].toInt());
    if (slot < 1 || slot > slots || plan < 1 || plan > plans) return lord.refuse("ITEM_NOT_ENOUGH");
    if (chosen != runes_.end() && kindOf(chosen->second)["type"].toInt() == universal)
      return lord.refuse("ITEM_NOT_ENOUGH");
    for (auto& [id, rune] : runes_) {
      if (rune["plan"].toInt() != plan || rune["index"].toInt() != slot) continue;
      rune.set("plan", 0);
      lord.tell(MsgType::RUNE_UPDATE, {{"list", Value::list({rune})}});
    }
    if (chosen != runes_.end()) {
      chosen->second.set("plan", plan);
      chosen->second.set("index", slot);
      lord.tell(MsgType::RUNE_REMOVE, {{"ids", Value::list({chosen->first})}});
    }
    tellWorn();
    lord.tell(MsgType::RUNE_EQUIP);
    lord.recount(true);
  }
  /// The highest step of each kind that the runes of a plan reach.
  Value features(int64_t plan) const {
    int64_t count = 0, stars = 0, levels = 0, lowest = 0;
    for (const auto& [id, rune] : runes_) {
      if (rune["plan"].toInt() != plan) continue;
      const int64_t quality = kindOf(rune)["level"].toInt();
      lowest = count++ ? std::min(lowest, quality) : quality;
      stars += rune["star"].toInt();
      levels += levelOf(rune)["level"].toInt();
    }
    const std::array<int64_t, 3> reached = {count == slots ? lowest : 0, stars < 2 ? 0 : (stars + 1) / 3,
                                            levels < 8 ? 0 : (levels + 10) / 18};
    Value ids = Value::list();
    for (int64_t type = 1; const int64_t level : reached) {
      if (level > 0) ids.push(type * 100 + std::min<int64_t>(level, 6));
      ++type;
    }
    return ids;
  }

  // ---- one rune
  void strengthen(Value& rune) {
    const Value& next = row("rune_strength", levelOf(rune)["nextId"].toInt());
    if (!next || !lord.pay(contentsOf(next["upNeed"]))) return;
    rune.set("glv", next["id"]);
    rate(rune);
    tellChanged({rune});
    lord.tell(MsgType::RUNE_STRENGTH,
              {{"id", rune["id"]}, {"defId", rune["defId"]}, {"index", rune["index"]}});
    lord.did({Deed::strengthened, rune["defId"].toInt()});
  }
  Amounts remainsOf(const Value& rune) const {
    Amounts remains = contentsOf(levelOf(rune)["decomGet"]);
    for (const auto& [id, count] : contentsOf(levelOf(rune)["decomGet2"]))
      remains.emplace_back(id, count * (rune["star"].toInt() + 2) / 2);
    if (rune["runeSkillId"].toInt()) remains.emplace_back(LUCKY_STONE, rune["awakeTimes"].toInt());
    return remains;
  }
  void breakThem(const Value& c) {
    std::vector<int64_t> ids;
    std::map<int64_t, int64_t> sums;
    for (const auto& [id, rune] : runes_) {
      const bool isMeant = c["id"] ? id == c["id"].toInt() : rune["star"].toInt() == c["star"].toInt(-1);
      if (!isMeant || rune["lock"].toBool() || rune["plan"].toInt()) continue;
      ids.push_back(id);
      for (const auto& [item, count] : remainsOf(rune)) sums[item] += count;
    }
    if (ids.empty()) return lord.refuse("ITEM_NOT_ENOUGH");
    const Amounts got(sums.begin(), sums.end());
    remove(ids);
    lord.give(got);
    lord.tell(MsgType::RUNE_RESOLVE, {{"got", toJson(listOf(got))}});
  }
  void awaken(Value& rune, const Value& c) {
    const auto given = runes_.find(c["target"].toInt());
    const int64_t times = rune["awakeTimes"].toInt(), quality = kindOf(rune)["level"].toInt();
    const Value& need = row("rune_awaken_need", quality * 10 + times + 1);
    if (given == runes_.end() || times >= rune["star"].toInt() ||
        levelOf(rune)["level"].toInt() < need["needlv"].toInt())
      return lord.refuse("ITEM_NOT_ENOUGH");
    if (!lord.pay(contentsOf(need["needitem"]))) return;
    const Amounts back = contentsOf(levelOf(given->second)["decomGet"]);
    remove({given->first});
    const int64_t skill = rune["runeSkillId"].toInt();
    rune.set("runeSkillId", !skill ? (1 + any(8)) * 10 + 1 : skill % 10 < 5 ? skill + 1 : skill);
    rune.set("awakeTimes", times + 1);
    tellChanged({rune});
    lord.give(back);
    lord.tell(MsgType::RUNE_AWAKEN_REQUEST, {{"awakenRuneId", rune["id"]}, {"items", listOf(back)}});
  }

  // ---- composing
  /// In percent, for 0 to 6 stars: around the average of what is given up.
  std::array<double, mostStars + 1> chances(const Value& ids) const {
    double stars = 0, count = 0;
    for (const int64_t id : numbersOf(ids))
      if (const auto rune = runes_.find(id); rune != runes_.end()) {
        stars += rune->second["star"].toNumber();
        count++;
      }
    const int64_t middle = std::min(int64_t(count ? stars / count + 0.5 : 1), mostStars - 1);
    std::array<double, mostStars + 1> chances{};
    chances[size_t(middle)] = 55;
    chances[size_t(middle + 1)] = middle ? 17.5 : 45;
    if (middle) chances[size_t(middle - 1)] = 27.5;
    return chances;
  }
  void compose(const Value& c) {
    const Value& kind = row("rune_data", c["target"].toInt());
    const std::vector<int64_t> ids = numbersOf(c["ids"]), allowed = numbersOf(kind["needRunLevel"]);
    for (const int64_t id : ids) {
      const auto rune = runes_.find(id);
      if (rune == runes_.end() || rune->second["lock"].toBool() || rune->second["plan"].toInt() ||
          !std::ranges::count(allowed, rune->second["defId"].toInt()))
        return lord.refuse("ITEM_NOT_ENOUGH");
    }
    if (!kind || int64_t(std::set(ids.begin(), ids.end()).size()) != kind["needRunNum"].toInt())
      return lord.refuse("ITEM_NOT_ENOUGH");
    double left = double(any(100));
    int64_t stars = 0;
    for (const double chance : chances(c["ids"])) {
      if ((left -= chance) < 0) break;
      ++stars;
    }
    if (!lord.pay(contentsOf(kind["needItem"]))) return;
    std::map<int64_t, int64_t> sums;  // what had gone into those that are given up
    for (const int64_t id : ids)
      if (const Value& level = levelOf(runes_.at(id)); level["level"].toInt() > 1)
        for (const auto& [item, count] : contentsOf(level["decomGet"])) sums[item] += count;
    if (!ids.empty()) remove(ids);
    Value made = make(kind["id"].toInt(), std::min(stars, mostStars));
    tellChanged({made});
    const Amounts back(sums.begin(), sums.end());
    lord.give(back);
    lord.tell(MsgType::RUNE_COMPOUND, with(made.copy(), {{"items", listOf(back)}}));
  }
  void composeUpTo(const Value& c) {
    const int64_t goal = c["tid"].toInt();
    int64_t id = c["id"].toInt(), made = 0;
    while (id != goal) {
      const int64_t next = row("rune_map", id)["destID"].toInt();
      const Amounts parts = contentsOf(row("rune_map", next)["needItem"]);
      if (parts.empty()) return lord.refuse("ITEM_NOT_ENOUGH");
      made = lord.owned(id) / parts[0].second;
      if (!made || !lord.pay({{id, made * parts[0].second}})) return lord.refuse("ITEM_NOT_ENOUGH");
      lord.give({{next, made}});
      id = next;
    }
    lord.tell(MsgType::RUNE_COMPOUND_STYLE, {{"id", goal}, {"num", made}});
  }

  // ---- refining
  static constexpr std::array<int64_t, 3> lockPrices = {50, 100, 200};

  void tellRefining(const Value& rune) {
    const Refining& refining = refining_[rune["id"].toInt()];
    Value prices = Value::list();
    for (int64_t locks = 1; const int64_t price : lockPrices)
      prices.push(Value::table({{"nm", locks++}, {"nd", price}}));
    lord.tell(MsgType::MSG_RUNE_XL_EXPECT_RESULT, {{"list", prices},
                                                   {"need", 1},
                                                   {"want", refining.wanted},
                                                   {"locapt", refining.locked},
                                                   {"rst", refining.results}});
  }
  void refine(const Value& rune, const Value& c) {
    constexpr int64_t batch = 10, shown = 5;
    const std::vector<int64_t> wanted = numbersOf(c["want"]), locked = numbersOf(c["lock"]);
    const int64_t most = c["batch"].toInt() ? batch : 1, type = kindOf(rune)["type"].toInt();
    const int64_t gems = locked.empty() ? 0 : lockPrices[std::min(locked.size(), lockPrices.size()) - 1];
    Refining& refining = refining_[rune["id"].toInt()];
    refining = {.wanted = listOf(wanted), .locked = listOf(locked)};
    int64_t times = 0;
    bool isFound = false;
    while (times < most && !isFound && lord.owned(REFINING_STONE) && lord.owned(PAID_GEMS) >= gems) {
      if (!lord.pay({{REFINING_STONE, 1}, {PAID_GEMS, gems}})) return;
      ++times;
      Value apt = Value::list();
      for (int64_t place = 1; const Value& old : rune["apt"].items()) {
        apt.push(std::ranges::count(locked, place++) ? old : Value(type * 100 + 1 + any(12)));
        isFound = isFound || std::ranges::count(wanted, apt[apt.size() - 1].toInt());
      }
      if (times <= shown || isFound) refining.results.push(apt);
    }
    if (!times) return lord.refuse("ITEM_NOT_ENOUGH");
    lord.tell(MsgType::MSG_RUNE_XL, {{"id", rune["id"]},
                                     {"rst", refining.results},
                                     {"batch", c["batch"]},
                                     {"type", isFound        ? 3
                                              : times < most ? 1
                                                             : 0},
                                     {"times", times},
                                     {"paygem", gems * times}});
    lord.did({Deed::refined, rune["defId"].toInt(), times});
  }

  // ---- drawing
  static constexpr int64_t freeDraws = 3;

  void tellPool(int64_t id) const {
    const Pool& pool = pools[size_t(std::clamp<int64_t>(id, 1, std::size(pools)) - 1)];
    Value runes = Value::list(), items = Value::list();
    for (int64_t quality = pool.lowest + 2; quality >= pool.lowest; --quality) {
      for (int64_t type = 1; type <= 5; ++type)
        for (const int64_t variant : {0, 10})
          runes.push(Value::list({type * 100 + variant + quality, 2 + quality / 2}));
      for (int64_t family = 1; family <= 3; ++family) items.push(2500 + family * 10 + quality);
    }
    const bool isWell = pool.id == 1;
    const auto drawn = drawn_.find(pool.id);
    lord.tell(MsgType::RUNE_SEARCH_RIGHT_INIT, {{"id", pool.id},
                                                {"max", 200},
                                                {"today", drawn == drawn_.end() ? 0 : drawn->second},
                                                {"time", pool.days ? pool.closes() : 0},
                                                {"free", isWell ? freeDraws : 0},
                                                {"freeNum", isWell ? freeTaken_ : 0},
                                                {"freeTime", isWell ? leftUntil(nextFree_) / 1000 : 0},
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
    const Pool& pool = pools[size_t(std::clamp<int64_t>(c["id"].toInt(), 1, std::size(pools)) - 1)];
    if (!pool.isOpen()) return lord.refuse("ACTIVITY_NO_OPEN");
    const int64_t count = c["single"].toInt() ? 1 : 10;
    if (count == 1 && pool.id == 1 && freeTaken_ < freeDraws && nextFree_ <= serverNow()) {
      ++freeTaken_;
      nextFree_ = serverNow() + 600'000;
    } else if (!lord.payEither({pool.ticket, count},
                               {pool.currency, count == 1 ? pool.gems : pool.gems * 9})) {
      return;
    }
    drawn_[pool.id] += count;
    Value list = Value::list();
    std::vector<Value> made;
    Amounts items;
    for (int64_t i = 0; i < count; ++i) {
      const int64_t luck = any(100), quality = pool.lowest + (luck < 60 ? 0 : luck < 90 ? 1 : 2);
      if (count > 1 && any(10) < 3) {
        const int64_t kind = 1 + any(3), pieces = 1 + any(4);
        items.emplace_back(2500 + kind * 10 + quality, pieces);
        list.push(
            Value::table({{"itemType", 1}, {"id", items.back().first}, {"amount", items.back().second}}));
        continue;
      }
      // One after the other, or compilers would draw different runes.
      const int64_t type = 1 + any(5), look = any(2), stars = any(100) < 15 ? 4 + any(2) : any(4);
      made.push_back(make(type * 100 + look * 10 + quality, stars));
      list.push(with(made.back().copy(), {{"itemType", 2}}));
    }
    lord.give(items);
    if (!made.empty()) tellChanged(made);
    lord.tell(MsgType::RUNE_SEARCH_REQUEST, {{"list", list}});
    tellPool(pool.id);
    lord.did({Deed::drew, Deed::runes, count});
  }

  void keep(Memory& memory) override {
    memory("runes", runes_)("refining", refining_)("handbook", handbook_)("drawn", drawn_)("news", news_);
    memory("active", active_)("freeTaken", freeTaken_)("nextFree", nextFree_)("lastId", lastId_);
    if (memory.reads) chance_.seed(uint32_t(lastId_));
  }

  std::map<int64_t, Value> runes_;  // by id; those that are worn have a `plan`
  std::map<int64_t, Refining> refining_;
  std::map<int64_t, Known> handbook_;  // by defId
  std::map<int64_t, int64_t> drawn_;   // today, by pool
  std::set<int64_t> news_;             // plans with new features
  int64_t active_ = 1, freeTaken_ = 0, nextFree_ = 0, lastId_ = 1000;
  std::mt19937 chance_{12};  // so that scripts see the same runes each time
};

const Registered<Runes> runes;

}  // namespace
