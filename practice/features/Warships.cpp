// Warships are built, trained, loaded and improved.
#include "practice/features/Warships.h"

#include <algorithm>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

enum Status : int64_t { ON_GUARD = 2, READY };

const Value& shipLevelOf(const Value& ship) { return row("ship_data", ship["defId"].toInt()); }
const Value& nextOf(const Value& ship) { return row("ship_data", shipLevelOf(ship)["nextid"].toInt()); }

/// The skill that a crew learns at that level; 0: none.
int64_t learnSkill(Value& ship, int64_t level) {
  for (const Value& skill : rows("ship_skill").items()) {
    if (skill["type"] != ship["type"] || skill["lv"].toInt() != 1 || skill["needLv"].toInt() != level)
      continue;
    Value skills = ship["skills"].copy();
    skills.push(Value::table({{"defId", skill["id"]}}));
    ship.set("skills", skills);
    return skill["id"].toInt();
  }
  return 0;
}

void add(Lord& lord, int64_t type, int64_t level, int64_t exp, int64_t overfull) {
  const int64_t defId = type * 100 + level;
  Value techs = Value::list();
  for (int64_t order = 1; order <= 4; ++order)
    techs.push(Value::table(
        {{"defId", type * 10'000 + order * 100 + std::min<int64_t>(level / 3, order)}, {"exp", 0}}));
  Value& ship = lord.warships[type] = Value::table({{"type", type},
                                                    {"defId", defId},
                                                    {"staus", int64_t(READY)},
                                                    {"exp", exp},
                                                    {"endure", row("ship_data", defId)["endure"]},
                                                    {"overfull", overfull},
                                                    {"skills", Value::list()},
                                                    {"tech", techs}});
  for (int64_t at = 1; at <= level; ++at) learnSkill(ship, at);
}

class Warships final : public Feature {
 public:
  explicit Warships(Lord& owner) : Feature(owner) {
    if (lord.isOld()) {
      add(lord, 1, 5, 410, 0);
      add(lord, 2, 8, 500, 5);
      lord.warships[2].set("endure", 90);
    }
    using enum MsgType;
    on(MSG_WARSHIP_BUILD, [this](const Value& c) {
      const int64_t type = c["type"].toInt();
      const Value& first = row("ship_data", type * 100 + 1);
      if (!first || lord.warships.contains(type)) return lord.refuse("ITEM_NOT_ENOUGH");
      if (!pay(first)) return;
      add(lord, type, 1, 0, 0);
      tell(type);
    });
    onShip(MSG_WARSHIP_UPGRADE, [this](Value& ship, const Value&) { rise(ship); });
    onShip(MSG_SHIP_OVERFULL, [this](Value& ship, const Value& c) {
      Value next = nextOf(ship);
      while (next && next["needItem"].text().empty()) next = row("ship_data", next["nextid"].toInt());
      if (!next || !pay(next)) return;
      ship.set("overfull", next["lv"].toInt() - 1);
      tell(ship["type"].toInt());
      lord.tell(MSG_SHIP_OVERFULL, c);
    });
    onShip(MSG_SHIP_EXP_BUY, [this](Value& ship, const Value& c) {
      constexpr int64_t experience = 126;
      const int64_t item = c["defId"].toInt(), count = c["num"].toInt();
      if (row("etc", item)["useType"].toInt() != experience) return lord.refuse("CANT_USE_ETC");
      if (count <= 0 || !lord.pay({{item, count}})) return;
      ship.set("exp", ship["exp"].toInt() + count * row("etc", item)["useEffect"].toInt());
      tell(ship["type"].toInt());
      lord.tell(MSG_SHIP_EXP_BUY, c);
    });
    onShip(MSG_WARSHIP_STATUS, [this](Value& ship, const Value&) {
      ship.set("staus", ship["staus"].toInt() == READY ? ON_GUARD : READY);
      tell(ship["type"].toInt());
    });
    onShip(MSG_SHIP_BL, [this](Value& ship, const Value& c) {
      const int64_t missing = shipLevelOf(ship)["endure"].toInt() - ship["endure"].toInt();
      lord.tell(MSG_SHIP_BL, {{"type", c["type"]},
                              {"needNum", shipLevelOf(ship)["endurecost"]},
                              {"sourceId", int64_t(FOOD)},
                              {"addEndure", missing}});
    });
    onShip(MSG_WARSHIP_FILL_FIRE, [this](Value& ship, const Value& c) {
      const int64_t missing = shipLevelOf(ship)["endure"].toInt() - ship["endure"].toInt();
      const int64_t added = std::clamp<int64_t>(c["num"].toInt(), 0, missing);
      if (!added || !lord.pay({{FOOD, shipLevelOf(ship)["endurecost"].toInt()}})) return;
      ship.set("endure", ship["endure"].toInt() + added);
      tell(ship["type"].toInt());
      lord.tell(MSG_WARSHIP_FILL_FIRE, {{"ship_revert_value", added}});
    });
    onShip(MSG_SHIP_SKILL_UPGRADE, [this](Value& ship, const Value& c) { improveSkill(ship, c); });
    onShip(MSG_SHIP_TECH_UP, [this](Value& ship, const Value& c) { learn(ship, c); });
  }

  void signIn() override {
    lord.tell(MsgType::MSG_WARSHIP_INIT,
              {{"resource", int64_t(FOOD)}, {"list", listOf(std::views::values(lord.warships))}});
  }
  /// What their technologies bring goes with the armies on board (Marches.cpp).
  void grant(Bonuses& grant) const override {
    for (const auto& [type, ship] : lord.warships) grant.add("fightPower", powerOf(ship));
  }

 private:
  void onShip(MsgType type, std::function<void(Value& ship, const Value& c)> order) {
    on(type, [this, order = std::move(order)](const Value& c) {
      const auto ship = lord.warships.find(c["type"].toInt());
      if (ship == lord.warships.end()) return lord.refuse("ITEM_NOT_ENOUGH");
      order(ship->second, c);
    });
  }
  void tell(int64_t type) const {
    lord.tell(MsgType::MSG_WARSHIP_UPDATE, lord.warships.at(type));
    lord.recount(true);
  }

  bool pay(const Value& level) {
    Amounts cost = costOf(level);
    for (const auto& part : contentsOf(level["needItem"])) cost.push_back(part);
    return lord.pay(cost);
  }

  void rise(Value& ship) {
    const Value& next = nextOf(ship);
    const bool isHeld = !next["needItem"].text().empty() && ship["overfull"].toInt() < next["lv"].toInt() - 1;
    if (!next || isHeld || ship["exp"].toInt() < next["exp"].toInt()) return lord.refuse("ITEM_NOT_ENOUGH");
    ship.set("exp", ship["exp"].toInt() - next["exp"].toInt());
    ship.set("defId", next["id"]);
    const int64_t learned = learnSkill(ship, next["lv"].toInt());
    tell(ship["type"].toInt());
    lord.tell(MsgType::MSG_WARSHIP_UPGRADE, {{"skillId", learned}});
  }

  void improveSkill(Value& ship, const Value& c) {
    Value skills = Value::list();
    for (const Value& skill : ship["skills"].items()) {
      const Value& next = row("ship_skill", row("ship_skill", skill["defId"].toInt())["nextlvid"].toInt());
      const bool isMeant = skill["defId"].toInt() == c["skillId"].toInt();
      if (isMeant && (!next || !lord.pay(contentsOf(next["needItem"])))) return;
      skills.push(isMeant ? Value::table({{"defId", next["id"]}}) : skill);
    }
    ship.set("skills", skills);
    tell(ship["type"].toInt());
    lord.tell(MsgType::MSG_SHIP_SKILL_UPGRADE, c);
  }

  void learn(Value& ship, const Value& c) {
    const int64_t item = c["itemType"].toInt(), count = c["itemNum"].toInt();
    Value techs = Value::list(), changed;
    for (Value tech : ship["tech"].items()) {
      const Value* level = &row("ship_tech", tech["defId"].toInt());
      if ((*level)["order"].toInt() == c["order"].toInt()) {
        const Amounts food = contentsOf(row("ship_tech", (*level)["nextid"].toInt())["itemType"]);
        const auto eaten = std::ranges::find(food, item, [](const auto& one) { return one.first; });
        if (eaten == food.end() || count <= 0) return lord.refuse("ITEM_NOT_ENOUGH");
        if (!lord.pay({{item, count}})) return;
        int64_t exp = tech["exp"].toInt() + count * eaten->second;
        for (const Value* next;
             *(next = &row("ship_tech", (*level)["nextid"].toInt())) && exp >= (*next)["needItem"].toInt();
             level = next)
          exp -= (*next)["needItem"].toInt();
        changed = tech = Value::table({{"defId", (*level)["id"]}, {"type", c["type"]}, {"exp", exp}});
      }
      techs.push(tech);
    }
    ship.set("tech", techs);
    lord.tell(MsgType::MSG_SHIP_TECH_UP, changed);
    lord.recount(true);
  }
};

const Registered<Warships> warships;

}  // namespace

void giveWarship(Lord& lord, int64_t type) {
  constexpr int64_t experience = 1213;
  if (lord.warships.contains(type)) return lord.give({{experience, 5}});
  add(lord, type, 1, 0, 0);
  lord.tell(MsgType::MSG_WARSHIP_UPDATE, lord.warships.at(type));
  lord.recount(true);
}

double powerOf(const Value& warship) {
  double power = shipLevelOf(warship)["fight"].toNumber();
  for (const Value& skill : warship["skills"].items())
    power += row("ship_skill", skill["defId"].toInt())["fight"].toNumber();
  for (const Value& tech : warship["tech"].items())
    power += row("ship_tech", tech["defId"].toInt())["fight"].toNumber();
  return power;
}
