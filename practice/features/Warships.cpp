// Warships are built, trained, loaded and improved.
#include "practice/features/Warships.h"

#include <algorithm>

#include "practice/Activity.h"
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

const Value& nextOf(const Warship& ship) { return row("ship_data", ship.level()["nextid"].toInt()); }

/// The sum of a column over all levels that are still to come.
int64_t upToHighest(std::string_view kind, const Value& next, std::string_view column) {
  int64_t sum = 0;
  for (Value level = next; level; level = row(kind, level["nextid"].toInt())) sum += level[column].toInt();
  return sum;
}

/// The skill that a crew learns at that level; 0: none.
int64_t learnSkill(Warship& ship, int64_t level) {
  for (const Value& skill : rows("ship_skill").items()) {
    if (skill["type"].toInt() != ship.type() || skill["lv"].toInt() != 1 || skill["needLv"].toInt() != level)
      continue;
    return ship.skills.emplace_back(skill["id"].toInt()).defId;
  }
  return 0;
}

Warship& add(Lord& lord, int64_t type, int64_t level = 1) {
  Warship& ship = lord.warships[type] = {.defId = type * 100 + level};
  ship.endure = ship.level()["endure"].toInt();
  for (int64_t order = 1; order <= 4; ++order)
    ship.tech.emplace_back(type * 10'000 + order * 100 + std::min<int64_t>(level / 3, order));
  for (int64_t at = 1; at <= level; ++at) learnSkill(ship, at);
  return ship;
}

class Warships final : public Feature {
 public:
  explicit Warships(Lord& owner) : Feature(owner) {
    if (lord.isOld()) {
      add(lord, 1, 5).exp = 410;
      Warship& second = add(lord, 2, 8);
      second.exp = 500;
      second.overfull = 5;
      second.endure = 90;
    }
    using enum MsgType;
    on(MSG_WARSHIP_BUILD, &Warships::build);
    onShip(MSG_WARSHIP_UPGRADE, &Warships::rise);
    onShip(MSG_SHIP_OVERFULL, &Warships::breakThrough);
    onShip(MSG_SHIP_EXP_BUY, &Warships::train);
    onShip(MSG_WARSHIP_STATUS, &Warships::relieve);
    onShip(MSG_SHIP_BL, &Warships::tellShots);
    onShip(MSG_WARSHIP_FILL_FIRE, &Warships::load);
    onShip(MSG_SHIP_SKILL_UPGRADE, &Warships::improveSkill);
    onShip(MSG_SHIP_TECH_UP, &Warships::learn);
  }

  void signIn() override {
    Value list = Value::list();
    for (const auto& [type, ship] : lord.warships) list.push(ship.told());
    lord.tell(MsgType::MSG_WARSHIP_INIT, {{"resource", int64_t(FOOD)}, {"list", list}});
  }
  /// What their technologies bring goes with the armies on board (departures.cpp).
  void grant(Bonuses& grant) const override {
    for (const auto& [type, ship] : lord.warships) grant.add("fightPower", ship.power());
  }

 private:
  template <class Function>
  void onShip(MsgType type, Function Warships::*order) {
    on(type, [this, order](const Value& c) {
      const auto ship = lord.warships.find(c["type"].toInt());
      ship == lord.warships.end() ? lord.refuse("SHIP_NOT_FOUND") : call(order, c, ship->second);
    });
  }
  void tell(const Warship& ship) const {
    lord.tell(MsgType::MSG_WARSHIP_UPDATE, ship.told());
    lord.recount(true);
  }

  bool pay(const Value& level) {
    Amounts cost = costOf(level);
    for (const auto& part : contentsOf(level["needItem"])) cost.push_back(part);
    return lord.pay(cost);
  }

  // ---- its levels
  void build(const Value& c) {
    const int64_t type = c["type"].toInt();
    const Value& first = row("ship_data", type * 100 + 1);
    if (!first || lord.warships.contains(type)) return lord.refuse("SHIP_REPEAT");
    if (pay(first)) tell(add(lord, type));
  }
  /// By a cap that has to be broken first.
  static bool isHeld(const Warship& ship) {
    const Value& next = nextOf(ship);
    return !next["needItem"].text().empty() && ship.overfull < next["lv"].toInt() - 1;
  }
  void rise(Warship& ship) {
    const Value& next = nextOf(ship);
    if (!next) return lord.refuse("SHIP_MAX_LEVEL");
    if (isHeld(ship) || ship.exp < next["exp"].toInt()) return lord.refuse("SHIP_EXP_NOT_ENOUGH");
    if (lord.building(lord.plotOf("boat"))["level"].toInt() <= ship.level()["lv"].toInt())
      return lord.refuse("BUILD_LEVEL_NOT_ENOUGH");
    ship.exp -= next["exp"].toInt();
    ship.defId = next["id"].toInt();
    const int64_t learned = learnSkill(ship, next["lv"].toInt());
    tell(ship);
    lord.tell(MsgType::MSG_WARSHIP_UPGRADE, {{"skillId", learned}});
  }
  void breakThrough(Warship& ship, const Value& c) {
    const Value& next = nextOf(ship);
    if (!isHeld(ship) || ship.exp < next["exp"].toInt()) return lord.refuse("SHIP_EXP_NOT_ENOUGH");
    if (!pay(next)) return;
    ship.overfull = next["lv"].toInt() - 1;
    tell(ship);
    lord.tell(MsgType::MSG_SHIP_OVERFULL, c);
  }
  void train(Warship& ship, const Value& c) {
    constexpr int64_t experience = 126;
    const int64_t item = c["defId"].toInt(), gain = row("etc", item)["useEffect"].toInt();
    if (row("etc", item)["useType"].toInt() != experience) return lord.refuse("CANT_USE_ETC");
    if (c["num"].toInt() <= 0) return lord.refuse("ITEM_NOT_ENOUGH");
    const int64_t missing = upToHighest("ship_data", nextOf(ship), "exp") - ship.exp,
                  count = std::min(c["num"].toInt(), (missing + gain - 1) / gain);
    if (count <= 0) return lord.refuse("SHIP_MAX_LEVEL");
    if (!lord.pay({{item, count}})) return;
    ship.exp += count * gain;
    tell(ship);
    lord.tell(MsgType::MSG_SHIP_EXP_BUY, c);
  }

  // ---- its service
  void relieve(Warship& ship) {
    if (const auto alert = obstacleToSail(lord, ship.type()); !alert.empty()) return lord.refuse(alert);
    ship.status = ship.status == Warship::ready ? Warship::onGuard : Warship::ready;
    tell(ship);
  }
  static int64_t missingShots(const Warship& ship) { return ship.level()["endure"].toInt() - ship.endure; }
  void tellShots(const Warship& ship) {
    const int64_t missing = missingShots(ship);
    lord.tell(MsgType::MSG_SHIP_BL, {{"type", ship.type()},
                                     {"needNum", missing > 0 ? ship.level()["endurecost"].toInt() : 0},
                                     {"sourceId", int64_t(FOOD)},
                                     {"addEndure", missing}});
  }
  void load(Warship& ship, const Value& c) {
    const int64_t added = std::clamp<int64_t>(c["num"].toInt(), 0, missingShots(ship));
    if (!added) return lord.refuse("SHIP_ENDURE_MAX");
    if (!lord.pay({{FOOD, ship.level()["endurecost"].toInt()}})) return;
    ship.endure += added;
    tell(ship);
    lord.tell(MsgType::MSG_WARSHIP_FILL_FIRE, {{"ship_revert_value", added}});
  }

  // ---- what it can do
  void improveSkill(Warship& ship, const Value& c) {
    const auto skill = std::ranges::find(ship.skills, c["skillId"].toInt(), &Warship::Lesson::defId);
    if (skill == ship.skills.end()) return lord.refuse("SHIP_SKILL_NOT_FOUND");
    const Value& next = row("ship_skill", row("ship_skill", skill->defId)["nextlvid"].toInt());
    if (next["lv"].toInt() > ship.level()["lv"].toInt()) return lord.refuse("SHIP_LEVEL_NOT_ENOUGHT");
    if (!next) return lord.refuse("SHIP_SKILL_MAX");
    if (!lord.pay(contentsOf(next["needItem"]))) return;
    skill->defId = next["id"].toInt();
    tell(ship);
    lord.tell(MsgType::MSG_SHIP_SKILL_UPGRADE, c);
  }
  void learn(Warship& ship, const Value& c) {
    const int64_t item = c["itemType"].toInt();
    const auto nextOf = [](const Warship::Lesson& tech) -> const Value& {
      return row("ship_tech", row("ship_tech", tech.defId)["nextid"].toInt());
    };
    const auto tech = std::ranges::find(ship.tech, c["order"].toInt(), [](const Warship::Lesson& one) {
      return row("ship_tech", one.defId)["order"].toInt();
    });
    if (tech == ship.tech.end()) return lord.refuse("SHIP_TECH_NOT_FOUND");
    if (!nextOf(*tech)) return lord.refuse("ALREADY_MAX_LEVEL");
    const Amounts food = contentsOf(nextOf(*tech)["itemType"]);
    const auto eaten = std::ranges::find(food, item, &Amounts::value_type::first);
    if (eaten == food.end()) return lord.refuse("ITEM_NOT_ENOUGH");
    const int64_t missing = upToHighest("ship_tech", nextOf(*tech), "needItem") - tech->exp,
                  count = std::min(c["itemNum"].toInt(), (missing + eaten->second - 1) / eaten->second);
    if (count <= 0) return lord.refuse("ITEM_NOT_ENOUGH");
    if (!lord.pay({{item, count}})) return;
    tech->exp += count * eaten->second;
    for (Value next; (next = nextOf(*tech)) && tech->exp >= next["needItem"].toInt();) {
      tech->exp -= next["needItem"].toInt();
      tech->defId = next["id"].toInt();
    }
    lord.tell(MsgType::MSG_SHIP_TECH_UP, {{"defId", tech->defId}, {"type", c["type"]}, {"exp", tech->exp}});
    lord.recount(true);
  }
};

const Registered<Warships> warships;

}  // namespace

void giveWarship(Lord& lord, int64_t type) {
  constexpr int64_t experience = 1213;
  if (lord.warships.contains(type)) return award(lord, {{experience, 5}});
  lord.tell(MsgType::MSG_WARSHIP_UPDATE, add(lord, type).told());
  lord.recount(true);
}

std::string_view obstacleToSail(const Lord& lord, int64_t type) {
  const auto ship = lord.warships.find(type);
  if (ship == lord.warships.end()) return type ? "SHIP_NOT_FOUND" : "";
  return ship->second.status == Warship::withArmy ? "SHIP_STATUS_IN_ARMY"
         : ship->second.status == Warship::atSea  ? "SHIP_STATUS_IN_EXPEDITION"
                                                  : "";
}

void setSail(Lord& lord, int64_t type, Warship::Status away) {
  if (!type) return;
  Warship& ship = lord.warships.at(type);
  ship.berth = std::exchange(ship.status, away);
  lord.tell(MsgType::MSG_WARSHIP_UPDATE, ship.told());
}

void moor(Lord& lord, int64_t type) {
  if (!type) return;
  Warship& ship = lord.warships.at(type);
  ship.status = ship.berth;
  lord.tell(MsgType::MSG_WARSHIP_UPDATE, ship.told());
}

const Value& Warship::level() const { return row("ship_data", defId); }

double Warship::power() const {
  double power = level()["fight"].toNumber();
  for (const Lesson& skill : skills) power += row("ship_skill", skill.defId)["fight"].toNumber();
  for (const Lesson& one : tech) power += row("ship_tech", one.defId)["fight"].toNumber();
  return power;
}

double Warship::bonus(std::string_view name) const {
  double sum = 0;
  for (const Lesson& one : tech)
    if (const Value& level = row("ship_tech", one.defId); level["exttype"].text() == name)
      sum += level["ext"].toNumber();
  return sum;
}

Value Warship::told() const {
  Value ownSkills = Value::list(), techs = Value::list();
  for (const Lesson& skill : skills) ownSkills.push(Value::table({{"defId", skill.defId}}));
  for (const Lesson& one : tech) techs.push(Value::table({{"defId", one.defId}, {"exp", one.exp}}));
  return Value::table({{"type", type()},
                       {"defId", defId},
                       {"staus", status},
                       {"exp", exp},
                       {"endure", endure},
                       {"overfull", overfull},
                       {"skills", ownSkills},
                       {"tech", techs}});
}
