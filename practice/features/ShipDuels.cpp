// Warships of the lord against those of others, for a place in the ranking.
#include <algorithm>
#include <map>

#include "practice/Feature.h"
#include "practice/features/Mails.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

Value listWith(std::initializer_list<Value> items) { return Value::list(items); }

/// What skills are good for, by their order, and parts by their type.
enum Skill : int64_t { guns = 1, sails, boarding, hullPlates, sharpEyes, surgeon };
enum DuelPart : int64_t { cannons = 1, armour, rudder, magazine };

/// A ship in a duel, and what is told of its rounds.
struct Fighter {
  // Both captains become one of these for the length of a single fight, which wears down hull and
  // shots and fills rounds; read these only after fight() has returned.
  int64_t defId;
  bool isOwn;
  std::vector<int64_t> parts, skills;
  // Initialisers run in the order of declaration, and these call def() and gain(), which read
  // defId, parts and skills. Those three have to stay above, or the sums would use members not yet
  // set. A ship with hp 1000 and hull plates worth 10 percent starts whole at 1100.
  double whole = def("hp") * (1 + gain(hullPlates)), hull = whole;
  double shots = def("endure") * (1 + gain(magazine));
  Value rounds = Value::list();

  double def(const char* column) const { return row("ship_data", defId)[column].toNumber(); }
  double gain(Skill order) const { return gainOf("ship_skill", skills, "order", order); }
  double gain(DuelPart type) const { return gainOf("ship_refix_skill", parts, "type", type); }
  // Adds up the percentages of those ids whose row is of the wanted kind: gains of 5 and 10 give
  // 0.15. With no match the sum is 0, so that the callers' factor of 1 + gain changes nothing.
  static double gainOf(const char* table, const std::vector<int64_t>& ids, const char* column, int64_t kind) {
    double sum = 0;
    for (const int64_t id : ids)
      if (const Value& one = row(table, id); one[column].toInt() == kind) sum += one["gain"].toNumber() / 100;
    return sum;
  }
  // The last blow can push the hull below zero, so it is told as 0 at the least.
  Value ship() const {
    return Value::table({{"shipId", defId}, {"endure", std::max(hull, 0.0)}, {"maxEndure", whole}});
  }
};

/// Both fire in turn, now and then with a part that helps.
Value fight(Fighter& first, Fighter& second) {
  // Bounds the fight when neither ship sinks. report() takes only a sunk second ship for a victory
  // of the first, so twelve rounds without a wreck count for the defender.
  constexpr int most = 12;
  Value steps = listWith({Value::table({{"tag", "btlStart"}})});
  // One ship's turn: it changes both fighters and adds to the steps in the order in which things
  // happen. Nothing here is left to chance, so the same two captains yield the same fight each
  // time.
  const auto act = [&](Fighter& who, Fighter& target, int round) {
    // Rounds 3, 6, 9 and 12 are the ones with a part's help, for a ship that carries at least one.
    const bool isSkill = !who.parts.empty() && round % 3 == 0;
    const double more = 1 + who.gain(magazine);  // shots, each time
    // With atk 100 against def 80, no gains and round 1, strikes are 120 and stands 40, so the
    // damage is floor((80 + 7) / 1) = 87. At least 20 goes into the sum however strong the armour
    // is, and the 7 for each round makes late blows heavier.
    const double strikes = who.def("atk") * (1 + who.gain(cannons)) * (isSkill ? 2.4 : 1.2) * more *
                           (1 + who.gain(guns) + who.gain(boarding) + who.gain(sharpEyes)),
                 stands = target.def("def") * (1 + target.gain(armour)) * 0.5,
                 dodges = 1 + target.gain(sails) + target.gain(rudder),
                 damage = std::floor((std::max(strikes - stands, 20.0) + 7 * round) / dodges);
    // Never more than is left, so the store ends at 0 and not below. The damage above doesn't
    // depend on it.
    const double spent = std::min(who.shots, std::floor((isSkill ? 12 : 6) * more));
    target.hull -= damage;
    // The surgeon mends a share of the whole hull after the ship's own shot, up to the full hull
    // and no further. A sunk ship gets no turn, so none is raised again.
    who.hull = std::min(who.hull + who.whole * who.gain(surgeon), who.whole);
    who.shots -= spent;
    steps.push(Value::table({{"tag", "startAction"}, {"ship", who.defId}, {"isSelf", who.isOwn}}));
    Value step = Value::table({{"tag", isSkill ? "skillMove" : "normalAtk"},
                               {"initiator", who.defId},
                               {"isSelf", who.isOwn},
                               {"target", target.defId},
                               {"targetIsSelf", target.isOwn},
                               {"damageTake", damage},
                               {"targetHp", std::max(target.hull, 0.0)},
                               {"ammoConsume", spent},
                               {"initiatorEndure", who.shots}});
    if (isSkill) {
      // The parts take turns: with three of them, rounds 3, 6, 9 and 12 use those at index 1, 2, 0
      // and 1. isSkill has made sure that there is one, otherwise this would divide by zero.
      step.set("skillId", who.parts[size_t(round / 3) % who.parts.size()]);
      step.set("buffs", listWith({Value::table({{"target", who.defId},
                                                {"isSelf", who.isOwn},
                                                {"buffType", "ShipAtk"},
                                                {"buffValue", 10},
                                                {"round", 2}})}));
    }
    steps.push(step);
    // Rounds count from 0 here, but from 1 in the steps. The damage goes under one of the two
    // headings and leaves 0 in the other.
    who.rounds.push(Value::table({{"round", round - 1},
                                  {"normalDamage", isSkill ? 0 : damage},
                                  {"skillDamage", isSkill ? damage : 0},
                                  {"useSkillTimes", int(isSkill)},
                                  {"ammoConsume", spent},
                                  {"ammoRecover", 0}}));
    if (target.hull <= 0)
      steps.push(Value::table({{"tag", "shipDead"}, {"shipId", target.defId}, {"isSelf", target.isOwn}}));
  };
  // The first ship, which is the attacker's, opens each round.
  for (int round = 1; round <= most && first.hull > 0 && second.hull > 0; ++round) {
    steps.push(Value::table({{"tag", "round"}, {"round", round}}));
    act(first, second, round);
    // A ship sunk by the shot before doesn't fire back.
    if (second.hull > 0) act(second, first, round);
  }
  steps.push(Value::table({{"tag", "shipBattleEnd"}}));
  return steps;
}

/// Places that lords of this world hold; all others belong to captains from elsewhere.
struct Harbour {
  explicit Harbour(World&) {}
  // Place 1 is the best. A lord stands here once at most: place() enters him only if he has none,
  // and duel() takes his old entry out before it counts on the new one.
  std::map<int64_t, Lord*> places;
  // A lord without an entry defends with type 1, see defender().
  std::map<Lord*, int64_t, ByAge> defenders;  // types of ships
  void keep(Memory& memory) { memory("places", places)("defenders", defenders); }
};

/// Who duels, with which ship.
struct Captain {
  std::string name;
  int64_t defId = 0;  // 0: he has none
  std::vector<int64_t> skills = {}, parts = {};
  Lord* lord = nullptr;  // null: from elsewhere
};

// The places are shared by the lords of a world, while tries, the attacking ship and the offered
// rivals belong to one lord. tellRanking() picks the rivals, and duel() accepts no place but
// these, so a ranking has to be told before a duel can be fought.
class ShipDuels final : public Feature {
 public:
  explicit ShipDuels(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(MSG_SHIP_REFIT_ENTER_PVP, [this](const Value&) { tellRanking(); });
    on(MSG_SHIP_REFIT_GET_SHIP, [this](const Value&) { tellShips(); });
    on(MSG_SHIP_REFIT_SET_ATT, [this](const Value& c) { choose(attacker_, c); });
    // The index makes an entry on his first choice, and choose() writes the type into it.
    on(MSG_SHIP_REFIT_SET_DEF, [this](const Value& c) { choose(harbour_.defenders[&lord], c); });
    on(MSG_SHIP_REFIT_PVP_BATTLE, [this](const Value& c) { duel(c["targetRank"].toInt()); });
  }
  /// Prizes for places: each day, and on Mondays those of the season, too.
  void newDay() override {
    tried_ = 0;
    // Asks heldPlace() and not place(), since the latter would enter a lord in the ranking who has
    // never looked at it.
    sendPrize(lord, heldPlace(), "tid94643");
    if (isMonday()) sendPrize(lord, heldPlace(), "tid94644");
    // The same holds here: tellRanking() gives a place to whoever has none.
    if (heldPlace()) tellRanking();
  }

 private:
  static constexpr int64_t most = 10;
  // Chosen by the remainder of the place, so a place shows the same name each time: 1 is Harun, 9
  // is Black Odo.
  static constexpr const char* captains[] = {"Black Odo",  "Harun",       "Zofia",
                                             "Old Marten", "Salty Greta", "Nameless",
                                             "Red Sigurd", "Captain Wu",  "Ines"};

  /// With a ship of that type, if he has one.
  static Captain captainOf(Lord& lord, int64_t type) {
    // If he lacks the chosen type, the first of his ships steps in.
    const auto chosen = lord.warships.find(type);
    const auto ship = chosen == lord.warships.end() ? lord.warships.begin() : chosen;
    // Only the name is filled in: defId stays 0, which duel() refuses and captainAt() passes over.
    if (ship == lord.warships.end()) return {.name = lord.name};
    std::vector<int64_t> skills;
    for (const Warship::Lesson& skill : ship->second.skills) skills.push_back(skill.defId);
    return {lord.name, ship->second.defId, skills, ship->second.parts, &lord};
  }
  Captain attacker() const { return captainOf(lord, attacker_); }
  Captain defender(Lord& lord) const {
    // Looks it up without making an entry, as the method is const and may be asked about any lord.
    const auto chosen = harbour_.defenders.find(&lord);
    return captainOf(lord, chosen == harbour_.defenders.end() ? 1 : chosen->second);
  }
  /// The better the place, the better is the ship.
  Captain captainAt(int64_t place) const {
    // A lord without ships keeps his place, but a captain from elsewhere is shown and fought
    // there.
    if (const auto known = harbour_.places.find(place); known != harbour_.places.end())
      if (Captain one = defender(*known->second); one.defId) return one;
    // Worked out from the place alone, so that it comes out the same whenever it is asked. Place 1
    // gives type 2 and level 16, thus ship 216; place 10 gives 314; place 64 would fall to level 0
    // and is held at 1, thus 101.
    const int64_t type = 1 + place % 4, level = std::clamp<int64_t>(16 - place / 4, 1, 16),
                  ship = type * 100 + level;
    return {captains[size_t(place) % std::size(captains)], ship, skillsOf(ship), partsOf(place)};
  }
  /// 0: he has never been here.
  int64_t heldPlace() const {
    for (const auto& [place, one] : harbour_.places)
      if (one == &lord) return place;
    return 0;
  }
  /// Newcomers begin behind all others.
  int64_t place() {
    if (const int64_t held = heldPlace()) return held;
    // The first place from 64 on that no lord holds: with 64 and 65 taken it is 66. Captains from
    // elsewhere don't count, they give way.
    int64_t place = 64;
    while (harbour_.places.contains(place)) ++place;
    harbour_.places[place] = &lord;
    return place;
  }
  // The ids follow the pattern of type, quality and level: place 5 gives 121, 211 and 311.
  static std::vector<int64_t> partsOf(int64_t place) {
    // Without parts, a captain at a place such as 3 or 6 has no skill rounds in fight().
    if (place % 3 == 0) return {};
    return {111 + 10 * (place % 4), 211 + 10 * (place % 5), 311};
  }
  // Ship ids are the type times 100 plus the level, so 216 is of type 2; 0 stays 0.
  static int64_t typeOf(int64_t defId) { return defId / 100; }

  /// The better a ship, the more its captain knows.
  static std::vector<int64_t> skillsOf(int64_t defId) {
    std::vector<int64_t> skills;
    const int64_t level = defId % 100;
    // Ship 101 knows one skill, 1101. Ship 216 knows six, 2105 to 2605: the order is in the
    // hundreds, and the last digit rises by one with every four levels. The bound of 6 is the
    // number of orders in Skill.
    for (int64_t order = 1; order <= 1 + level / 3 && order <= 6; ++order)
      skills.push_back(typeOf(defId) * 1000 + order * 100 + 1 + level / 4);
    return skills;
  }

  void tellRanking() {
    // Enters a newcomer as a side effect, so it comes before the rivals are worked out.
    const int64_t own = place();
    Value others = Value::list();
    // From place 64 he is offered 52, 55, 58, 60, 62 and 63. Near the top, where a step ahead
    // would reach 0 or less, it turns into a place behind: from 3 he gets 1, 2, 4, 7, 10 and 12.
    // His own is never among them.
    rivals_.clear();
    // Six places ahead, the next ones close by.
    for (const int64_t ahead : {12, 9, 6, 4, 2, 1})
      rivals_.insert(own > ahead ? own - ahead : own + 13 - ahead);
    for (const int64_t place : rivals_) {
      const Captain captain = captainAt(place);
      others.push(Value::table({{"rank", place},
                                {"pName", captain.name},
                                {"type", typeOf(captain.defId)},
                                {"defid", captain.defId},
                                {"ftPower", row("ship_data", captain.defId)["fight"].toInt() * 3 / 2},
                                {"skills", listOf(captain.skills)},
                                {"comboSkills", listOf(captain.parts)}}));
    }
    // 0 without a ship; an empty Value is told then.
    const int64_t ship = attacker().defId;
    lord.tell(MsgType::MSG_SHIP_REFIT_ENTER_PVP,
              {{"myRank", own},
               {"myShip", ship ? Value::table({{"defid", ship}, {"type", typeOf(ship)}}) : Value()},
               {"restChallengeTime", most - tried_},
               {"maxChanllengeTime", most},
               {"list", others}});
  }

  void tellShips() const {
    Value ships = Value::list();
    for (const auto& [type, ship] : lord.warships) {
      Value parts = Value::list();
      for (const int64_t part : ship.parts) parts.push(Value::table({{"defId", part}}));
      // The two marks compare ships and not the chosen types, so that the ship which steps in for
      // a missing type is marked.
      ships.push(Value::table({{"type", type},
                               {"defid", ship.defId},
                               {"exp", ship.exp},
                               {"maxExp", row("ship_data", ship.level()["nextid"].toInt())["exp"].toInt()},
                               {"inOffense", ship.defId == attacker().defId},
                               {"inDefense", ship.defId == defender(lord).defId},
                               {"skills", ship.told()["skills"]},
                               {"comboSkills", parts}}));
    }
    lord.tell(MsgType::MSG_SHIP_REFIT_GET_SHIP, {{"list", ships}});
  }

  // `role` is either his attacking type or his entry in the harbour. The type is stored instead of
  // the ship's id, so the choice outlasts a rise in level: 215 and 216 both give 2.
  void choose(int64_t& role, const Value& c) {
    role = typeOf(c["shipId"].toInt());
    tellShips();
    tellRanking();
  }

  void duel(int64_t place) {
    // Both are read before any places change, so the answer below names those who really fought.
    const Captain ours = attacker(), theirs = captainAt(place);
    if (tried_ >= most) return lord.refuse("NOT_IN_RIGHT_TIME");
    if (!ours.defId) return lord.refuse("SHIP_NOT_FOUND");
    if (!rivals_.contains(place)) return lord.refuse("GUIID_NOT_MATCH");
    // Counted after the refusals, which therefore cost him no try.
    ++tried_;
    const bool isWon = report(lord, ours, theirs);
    // The fight is run again for the other lord, with the sides marked from his view. It comes out
    // the same, see fight().
    if (theirs.lord) report(*theirs.lord, ours, theirs);
    // Only a win against a better place moves him: from 10, beating 7 gives 7, while beating 12
    // leaves him at 10.
    const int64_t before = this->place(), after = isWon ? std::min(before, place) : before;
    if (after != before) {  // they change places
      // The beaten lord is lifted out first, since the new entry takes over his key. If a captain
      // from elsewhere held the place there is nothing to put back, and the winner's old place has
      // no lord.
      const auto beaten = harbour_.places.extract(place);
      harbour_.places.erase(before);
      harbour_.places[place] = &lord;
      if (beaten) harbour_.places[before] = beaten.mapped();
    }
    // After 10 beats 7, atkR is 7, defR 10 and deltaR 3. Without a change they are 10, 7 and 0.
    lord.tell(MsgType::MSG_SHIP_REFIT_PVP_BATTLE, {{"atkShipId", ours.defId},
                                                   {"defShipId", theirs.defId},
                                                   {"atkName", ours.name},
                                                   {"defName", theirs.name},
                                                   {"atkR", after},
                                                   {"defR", after == place ? before : place},
                                                   {"deltaR", before - after},
                                                   {"isWin", isWon}});
  }
  /// Tells one of the two by mail how it went, and returns whether the attacker has won.
  static bool report(Lord& reader, const Captain& attacker, const Captain& defender) {
    const bool attacks = attacker.lord == &reader;
    Fighter first{attacker.defId, attacks, attacker.parts, attacker.skills},
        second{defender.defId, !attacks, defender.parts, defender.skills};
    const Value steps = fight(first, second);
    const bool isWon = second.hull <= 0;
    // attacker.lord must not be null here; duel() sees to that by refusing an attacker without a
    // ship. `win` is told from the reader's side: a won attack is 1 for the attacker and 0 for the
    // defender.
    Value content = Value::table({{"attacker", attacker.name},
                                  {"alv", attacker.lord->level},
                                  {"atkHead", attacker.lord->head},
                                  {"atkCountry", attacker.lord->country},
                                  {"defender", defender.name},
                                  {"rType", attacks ? 1 : 2},
                                  {"win", int(isWon == attacks)}});
    // Level, head and country exist for lords alone, so captains from elsewhere are told without
    // them.
    if (const Lord* other = defender.lord)
      content =
          with(content, {{"dlv", other->level}, {"dfdHead", other->head}, {"defCountry", other->country}});
    mailTo(reader, {.kind = DUEL,
                    .words = Value::table({{"content", content}}),
                    .pages = {Value::table({{"atkRpt", first.rounds},
                                            {"defRpt", second.rounds},
                                            {"atkShips", listWith({first.ship()})},
                                            {"defShips", listWith({second.ship()})},
                                            {"battleDetails", steps}})}});
    return isWon;
  }

  void keep(Memory& memory) override { memory("tried", tried_)("attacker", attacker_)("rivals", rivals_); }
  std::set<int64_t> rivals_;  // places that he has been offered
  Harbour& harbour_ = lord.world.part<Harbour>();
  int64_t tried_ = 0, attacker_ = 2;  // the latter a type of ships
};

const Registered<ShipDuels> shipDuels;

}  // namespace
