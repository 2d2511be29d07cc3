// What a lord orders his armies to do outside (practice/Marches.h), and what he asks about them. Saved armies
// are kept.
#include "practice/Marches.h"

#include "practice/Feature.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/gameConstants.h"

namespace {

// Turns what a lord asks of his armies into calls on the Marches that the whole world shares.
// Orders first find the march and check that it is his, then its state and the price, and only
// then change anything. Questions gather their answer from the march, the land and the lord
// without changing the course of a march. The saved armies are the one thing stored here,
// everything about marches stays in marches_.
class MarchOrders final : public Feature {
 public:
  explicit MarchOrders(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(WORLD_MAP_PATH, &MarchOrders::findWay);
    on(WORLD_ARMY_DP, [this](const Value& c) { marches_.send(lord, c); });
    on(WORLD_MAP_SPY, [this](const Value& c) { marches_.scout(lord, tileOf(c)); });
    on(WORLD_MAP_ARMY_CALL_BACK, &MarchOrders::callBack);
    on(WORLD_TEAM_CALL_BACK, &MarchOrders::callTeamBack);
    on(WORLD_ARMY_CALL_BACK, &MarchOrders::hurry);
    on(WORLD_MAP_ARMY_STATE, [this](const Value& c) { marches_.tellState(lord, c["id"]); });
    on(WORLD_ARMY_DETAIL, &MarchOrders::tellDetails);
    on(WORLD_ARMY_INFO, &MarchOrders::tellSoldiers);
    on(CITY_ARMY_INFO, &MarchOrders::tellArmy);
    on(MSG_ARMY_TEAM_INFO, &MarchOrders::tellTeams);
    on(MSG_SAVE_ARMY_TEAM, &MarchOrders::saveTeam);
  }
  void signIn() override { marches_.tellWarnings(lord); }
  void enterMap() override { marches_.tellAll(lord); }

 private:
  // Refuses by itself when the march is unknown or belongs to someone else. Callers just have to
  // do nothing on null, and must not refuse again.
  March* own(const Value& id) {
    const auto march = marches_.all.find(id.toInt());
    if (march != marches_.all.end() && march->second.lord == &lord) return &march->second;
    lord.refuse("NOT_FOUND_ARMY");
    return nullptr;
  }
  // Either gems, at a price read from the constants, or one piece of the item. False means that
  // nothing further may happen.
  bool pay(int64_t item, int64_t price, const Value& c) {
    return lord.pay(c["useGem"].toBool() ? Amounts{{GEMS, constant(price).toInt()}} : Amounts{{item, 1}});
  }
  // For a single army. Each step asks for `march` again, so after a refusal by own() the rest
  // falls through without effect.
  void callBack(const Value& c) {
    March* march = own(c["auid"]);
    if (march && march->team && march->status != TROOP_STATE_THRONE_STATIONED)
      return lord.refuse("TEAM_ARMY");  // others count on it
    if (march && march->status == TROOP_STATE_RETURN) return lord.refuse("ARMY_RETURNING");
    if (march) marches_.turnBack(*march);
  }
  // Recalls a whole rally or a single army for a price. All refusals come before pay(), so nothing
  // is taken for an order that can't be carried out.
  void callTeamBack(const Value& c) {
    March* march = own(c["auid"]);
    if (march && march->status == TROOP_STATE_RETURN) return lord.refuse("ARMY_RETURNING");  // for nothing
    // The leader is the march whose id is also the number of the team: march 12 in team 12 leads,
    // march 15 in team 12 doesn't.
    if (march && march->team && march->team != march->id) return lord.refuse("TEAM_NOT_LEADER");
    // An army stationed at the throne comes back free, since pay() isn't reached for it.
    // Dissolving ends the rally for all its armies, while an army without a team just turns back.
    if (march && (march->status == TROOP_STATE_THRONE_STATIONED || pay(ITEM_RECALL, PRICE_OF_RECALL, c)))
      march->team ? marches_.dissolve(march->team) : marches_.turnBack(*march);
  }
  void hurry(const Value& c) {
    March* march = own(c["auid"]);
    // Only the way home can be hurried. Checked before pay(), so that the item is not spent in
    // vain.
    if (march && march->status != TROOP_STATE_RETURN) return lord.refuse("ARMY_NOT_RETURNING");
    if (march && pay(ITEM_SPEED_UP, PRICE_OF_SPEED, c)) marches_.hurry(*march);
  }

  /// Only scouts know how strong lords are.
  void findWay(const Value& c) {
    // The answer starts as a copy of the request, so the player gets back the fields he sent along
    // with what is added here.
    Value way = c.copy();
    way.set("list", Value::list());
    const Tile at = tileOf(c);
    const int64_t status = c["status"].toInt();
    const Land& land = lord.world.part<Land>();
    const auto& strange = lord.world.part<StrangeLand>();
    // Strange land answers for its own tiles if the request is meant for it, otherwise the battle
    // is taken from the marches at home. The first defender is read next, so there has to be at
    // least one entry, even with an empty army.
    const Battle battle = strange.hears(lord, c) ? strange.battle(lord, at) : marches_.battleAt(at, status);
    const Lord* owner = battle.defenders.front().lord;
    // Nothing to fight: he wants to station or to dig, or the owner is on his side.
    const bool isPeaceful =
        status == TROOP_STATE_STATION || status == TROOP_STATE_ARCH || isOnSideOf(lord, owner);
    // Numbers are given only where nobody owns the place. For a lord's land they are held back,
    // and `notice` is the only sign of resistance.
    if (!owner && !isPeaceful) {
      const Army& army = battle.defenders.front().army;
      way.set("npc", sizeOf(army));
      way.set("npcValue", pairsOf(army));
      way.set("fightPower", strengthOf(army));
    }
    // Becomes 1 if a fight is to be expected: the goal isn't peaceful and there is an owner or at
    // least one soldier. Free land with an empty army gives 0.
    way.set("notice", int64_t(!isPeaceful && (owner || sizeOf(battle.defenders.front().army))));
    if (const Value& fort = Land::fortRow(at)) {
      const int64_t alliance = allianceOf(lord);
      way.set("needOccValue", fort["needOccValue"]);
      way.set("occValue", land.fortsWorth(alliance));
      way.set("maxOccValue", fort["maxOccValue"]);
    }
    lord.tell(MsgType::WORLD_MAP_PATH, way);
  }

  /// What the lord has under arms, and where.
  void tellArmy() {
    const auto marches = marches_.of(lord);
    Value armies = Value::list();
    for (const March* march : marches) {
      armies.push(Value::table({{"id", march->id},
                                {"index", march->number},
                                {"x", march->place().x},
                                {"y", march->place().y},
                                {"army", tablesOf(march->army)}}));
    }
    Value holds = Value::list();
    // Goes through all owned land and picks out his tiles on which soldiers are stationed. These
    // are listed apart from the marches.
    for (const auto& [tile, land] : lord.world.part<Land>().owned())
      if (land.owner == &lord && land.hold) {
        holds.push(Value::table({{"id", land.hold->id},
                                 {"name", land.hold->name},
                                 {"x", tile.x},
                                 {"y", tile.y},
                                 {"army", tablesOf(land.hold->soldiers)}}));
      }
    lord.tell(MsgType::CITY_ARMY_INFO, {{"soliderNum", sizeOf(lord.soldiers)},
                                        {"toops", marches.size()},
                                        {"totalToops", lord.property("TroopsAdd")},
                                        {"desableSoliderNum", sizeOf(lord.wounded)},
                                        {"totalDesableSoliderNum", bedsOf(lord)},
                                        {"outArmyNum", sizeOf(marches_.outside(lord))},
                                        {"guardArmy", tablesOf(lord.guards)},
                                        {"armys", armies},
                                        {"shs", holds}});
  }

  void tellDetails(const Value& c) {
    // Not const, because reading march.dead by brackets below adds a 0 for kinds of which none
    // died.
    March* known = own(c["armyId"]);
    if (!known) return;
    March& march = *known;
    Army wounded;
    // Wounded are those who are neither with the army nor dead: of 100 sent, with 70 left and 10
    // dead, it is 20. at() throws if a kind is absent, so an army has to keep each kind it was
    // sent with, even at 0.
    for (const auto& [id, num] : march.sent) wounded[id] = num - march.army.at(id) - march.dead[id];
    lord.tell(MsgType::WORLD_ARMY_DETAIL, {{"armyId", march.id},
                                           {"status", march.status},
                                           {"counttime", march.left()},
                                           {"time", march.time},
                                           {"army", pairsOf(march.army)},
                                           {"source", pairsOf(march.sent)},
                                           {"desable", pairsOf(wounded)},
                                           {"name", march.lord->name},
                                           {"shipId", march.shipId()},
                                           {"flag", c["flag"]},
                                           {"index", march.number},
                                           {"x", march.place().x},
                                           {"y", march.place().y}});
  }
  void tellSoldiers(const Value& c) {
    if (const March* march = own(c["id"]))
      lord.tell(MsgType::WORLD_ARMY_INFO, {{"army", pairsOf(march->army)}});
  }
  void tellTeams() { lord.tell(MsgType::MSG_ARMY_TEAM_INFO, {{"list", listOf(std::views::values(teams_))}}); }

  void saveTeam(const Value& c) {
    const std::vector<int64_t> gates = numbersOf(constant(VIP_FOR_TEAMS));
    const int64_t number = c["id"].toInt();
    // Slots count from 1, the gates from 0: slot 3 needs the VIP level in gates[2]. The range is
    // checked first, so that a number outside the list never becomes an index. Such a number gets
    // the same refusal as a level that is too low.
    if (number < 1 || number > std::ssize(gates) || lord.vipLevel < gates[size_t(number - 1)])
      return lord.refuse("VIP_LEVEL_NOT_ENOUGH");
    Army army;
    std::map<int64_t, int64_t> kinds;
    for (const Value& kind : c["army"].items()) {
      army[kind["id"].toInt()] = kind["num"].toInt();
      // Adds up by the big type and not by the single kind: 300 of one type lose against twice 200
      // of another.
      kinds[row("cfg_soldier", kind["id"].toInt())["bigType"].toInt()] += kind["num"].toInt();
    }
    // On a tie the smallest type wins, as the map is ordered and the first maximum is taken. An
    // empty army has no maximum, so 0 is stored for it.
    const auto most = std::ranges::max_element(kinds, {}, [](const auto& kind) { return kind.second; });
    // Saving to a slot again replaces what was there.
    Value& team = teams_[c["id"].toInt()];
    team = Value::table({{"id", c["id"]},
                         {"ship", c["shipType"]},
                         {"army", pairsOf(army)},
                         {"maxArmyType", most == kinds.end() ? 0 : most->first}});
    lord.tell(MsgType::MSG_SAVE_ARMY_TEAM, team);
  }

  void keep(Memory& memory) override { memory("teams", teams_); }
  Marches& marches_ = lord.world.part<Marches>();
  // By the number of the slot, which also gives the order in the list.
  std::map<int64_t, Value> teams_;
};

const Registered<MarchOrders> marchOrders;

}  // namespace
