// Rallies and reinforcements as the hall of war shows them. They are marches of several lords
// (practice/Marches.h).
#include "practice/Marches.h"

#include "practice/Feature.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

// Answers the hall of war: which rallies concern the lord, who marches in one, how much room a
// host has, who guards his city, and the orders to send an army home or dissolve a rally. A rally
// has no record of its own. It is the march in marches_.all whose team equals its own id, and the
// other armies carry that id as their team. The handlers look up marches there, turn them into
// tables with told and aimOf, and answer through lord.tell, or stop early with lord.refuse.
// Nothing is kept here between two requests.
class Rallies final : public Feature {
 public:
  explicit Rallies(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(WORLD_TEAM_INFO, &Rallies::tellList);
    on(WORLD_TEAM_DETAIL, [this](const Value& c) { tellOne(c["teamId"].toInt()); });
    on(WORLD_TEAM_REJECT_ARMY, &Rallies::sendHome);
    on(WORLD_TEAM_RELEASE, &Rallies::dissolve);
    on(WORLD_CITY_TEAM_VIEW, &Rallies::tellRoom);
    on(WORLD_TEAM_CITY_ARMY, &Rallies::tellGuests);
    on(WORLD_TEAM_HISTORY, [this](const Value&) {
      lord.tell(WORLD_TEAM_HISTORY, {{"list", marches_.historyOf(lord)}});
    });
    on(ROLE_DEFENS_HISTORY, [this](const Value&) {
      lord.tell(ROLE_DEFENS_HISTORY, {{"list", marches_.helpers[lord.uid]}});
    });
  }

  void signIn() override { marches_.countRallies(&lord); }

 private:
  // This name hides the free function of the same name inside the class, so the call for one army
  // needs the leading colons.
  static int64_t sizeOf(const std::vector<March*>& armies) {
    int64_t sum = 0;
    for (const March* march : armies) sum += ::sizeOf(march->army);
    return sum;
  }
  // Takes a pointer because callers hand over the result of cityOn directly, and that is null on a
  // tile without a city.
  bool isOurs(const Lord* one) const { return isOnSideOf(lord, one); }
  /// Soldiers of a rally of his, or in his city.
  static int64_t roomOf(const Lord& lord) { return lord.rallySize(); }

  static Value told(const March& march) {
    // Only an army still on its way to the others has a time to show; for the rest counttime goes
    // out as 0.
    const bool comes = march.joins() || march.status == TROOP_STATE_REINFORCE;
    return Value::table({{"armyId", march.id},
                         {"status", march.status},
                         {"counttime", comes ? march.left() : 0},
                         {"army", pairsOf(march.army)},
                         {"name", march.lord->name},
                         {"shipId", march.shipId()}});
  }
  // Such an army has arrived. tellList leaves it out, aimOf gives the throne without looking at
  // the tile, and tellOne shows the tile it came from.
  static bool holdsThrone(const March& march) { return march.status == TROOP_STATE_THRONE_STATIONED; }
  /// What a rally goes to: a city, a monster, or the throne for which servers fight.
  struct Aim {
    // The numbers go to the client as tp: 0 for a city, 1 for the throne, 2 for a monster. Their
    // order must stay as it is.
    enum Kind : int64_t { city, throne, monster } kind;
    std::string name;         // but for a city the id of a text
    std::string family = {};  // his alliance who holds it, or his server
    int64_t centre = 0, boss = 0;
  };
  // The order of the cases matters. A rally abroad is looked up in strange_ before land_ is asked
  // about its tile, and a held throne comes before the search for a city. Whatever is left counts
  // as a monster, described by the guest on the tile.
  Aim aimOf(const March& rally) const {
    if (rally.isAbroad) {
      // Needs at least one defender in the battle, since the first gives the family.
      const Battle battle = strange_.battle(*rally.lord, rally.to);
      return {Aim::throne, battle.name, battle.defenders[0].name};
    }
    if (holdsThrone(rally)) return {Aim::throne, "tid90961"};
    if (const Lord* victim = land_.cityOn(rally.to))
      return {Aim::city, victim->name, victim->shorName, victim->townCentre()["id"].toInt()};
    const Guest guest = land_.guestAt(rally.to);
    return {.kind = Aim::monster, .name = guest.name(), .boss = guest.monster};
  }

  /// Those of the lord's alliance, and those against it.
  void tellList() {
    Value ours = Value::list(), theirs = Value::list();
    for (const auto& [id, rally] : marches_.all) {
      // Gives one row for a rally instead of one for each army: march 7 with team 7 passes, while
      // march 9 with team 7 is skipped here. Rallies at home and abroad are never mixed; where the
      // lord is now decides which he sees.
      if (rally.team != id || holdsThrone(rally) || rally.isAbroad != isAbroad(lord)) continue;
      // A rally of others is listed only if it goes against a city of his side at home. Abroad,
      // just those of his own side are shown, so teamDefen stays empty there. The test for abroad
      // comes first and keeps land_ from being asked about such a tile.
      if (!isOurs(rally.lord) && (rally.isAbroad || !isOurs(land_.cityOn(rally.to)))) continue;
      Value names = Value::list();
      bool joined = false;
      // One pass collects the names for playerList and finds out whether the lord takes part
      // himself.
      for (const March* march : marches_.team(id)) {
        names.push(march->lord->name);
        joined |= march->lord == &lord;
      }
      // For a city the name is that of a lord and language goes out as 0. Otherwise it is the id
      // of a text, and language is 1.
      const Aim aim = aimOf(rally);
      (isOurs(rally.lord) ? ours : theirs)
          .push(Value::table({{"teamId", id},
                              {"name", aim.name},
                              {"language", int64_t(aim.kind != Aim::city)},
                              {"status", rally.status},
                              {"countTime", rally.left()},
                              {"time", rally.time},
                              {"centerId", aim.centre},
                              {"bossId", aim.boss},
                              {"x", rally.to.x},
                              {"y", rally.to.y},
                              {"tp", aim.kind},
                              {"isJoin", joined},
                              {"attacker", Value::table({{"family", rally.lord->shorName},
                                                         {"leader", rally.lord->name},
                                                         {"player", names.size()},
                                                         {"playerMaxNum", Marches::mostLords},
                                                         {"playerList", names},
                                                         {"teamId", id}})},
                              {"defener", Value::table({{"family", aim.family},
                                                        {"leader", aim.name},
                                                        {"player", 1},
                                                        {"playerMaxNum", Marches::mostLords},
                                                        {"playerList", Value::list({aim.name})}})}}));
    }
    lord.tell(MsgType::WORLD_TEAM_INFO, {{"teamAttack", ours}, {"teamDefen", theirs}});
  }

  /// Who takes part; of one against an ally's city, who defends that.
  void tellOne(int64_t id) {
    const auto known = marches_.all.find(id);
    // The id of an army that merely joined is refused too, because its team differs from its id.
    if (known == marches_.all.end() || known->second.team != id) return lord.refuse("TEAM_NOT_FOUND");
    const March& rally = known->second;
    if (!isOurs(rally.lord) && !isOurs(land_.cityOn(rally.to))) return lord.refuse("TEAM_NOT_IN_FAMILY");
    // Set only for a rally of others against a city of his side. It switches the whole answer to
    // the defence: the list holds the guards of that city, and both soldier counts are the host's.
    // For a rally of his own side it is null and they are the leader's.
    const Lord* host = isOurs(rally.lord) ? nullptr : land_.cityOn(rally.to);
    const auto members = host ? marches_.guards(land_.cities.at(host->uid).tile) : marches_.team(id);
    const Aim aim = aimOf(rally);
    const Tile place = holdsThrone(rally) ? rally.from : rally.to;
    Value armies = Value::list();
    for (const March* march : members) armies.push(told(*march));
    lord.tell(MsgType::WORLD_TEAM_DETAIL, {{"teamId", id},
                                           {"targetName", aim.name},
                                           {"status", rally.status},
                                           {"countTime", rally.left()},
                                           {"time", rally.time},
                                           {"targetCenterId", aim.centre},
                                           {"tp", aim.kind},
                                           {"x", place.x},
                                           {"y", place.y},
                                           {"ox", rally.from.x},
                                           {"oy", rally.from.y},
                                           {"familyName", rally.lord->familyName},
                                           {"leaderName", rally.lord->name},
                                           {"soliderNum", host ? marches_.helpFor(*host) : sizeOf(members)},
                                           {"maxSoliderNum", roomOf(host ? *host : *rally.lord)},
                                           {"playerNum", members.size()},
                                           {"maxPlayerNum", Marches::mostLords},
                                           {"list", armies}});
  }
  void dissolve(const Value& c) {
    const auto rally = marches_.all.find(c["teamId"].toInt());
    // The owner of the march is the leader, so an ally who merely joined can't dissolve it.
    if (rally == marches_.all.end() || rally->second.lord != &lord) return lord.refuse("TEAM_NOT_LEADER");
    // Once the march no longer calls for others it is too late to dissolve it.
    if (!rally->second.calls()) return lord.refuse("TEAM_RUNNING");
    marches_.dissolve(rally->first);
  }

  /// The leader of a rally sends an army home, or the lord one that guards his city.
  void sendHome(const Value& c) {
    const auto march = marches_.all.find(c["armyId"].toInt());
    if (march == marches_.all.end()) return lord.refuse("NOT_FOUND_ARMY");
    // Finds nothing if the team of the army isn't the id of a march, and then it can only be a
    // guard.
    const auto rally = marches_.all.find(march->second.team);
    const int64_t status = march->second.status;
    // A guard stands in a city or on a tile of this world and belongs to the lord's side.
    const bool isGuard = !march->second.isAbroad && isOurs(march->second.lord) &&
                         (status == TROOP_STATE_DEFEND || status == TROOP_STATE_STATIONED);
    // Whoever may send the army away: the leader if it is part of a rally, else the lord of the
    // city where the guard stands. In other cases it stays null, and the next test refuses.
    const Lord* host = rally != marches_.all.end() ? rally->second.lord
                       : isGuard                   ? land_.cityOn(march->second.place())
                                                   : nullptr;
    // His own army is refused as well, so a leader can't pull his own march out of the rally this
    // way.
    if (host != &lord || march->second.lord == &lord) return lord.refuse("TEAM_NOT_LEADER");
    // The iterator is read again below for the owner's message, so turnBack must leave the march
    // in marches_.all.
    marches_.turnBack(march->second);
    lord.tell(MsgType::WORLD_TEAM_REJECT_ARMY, c);
    // Leader or host and the owner of the army both get the request itself as the answer.
    march->second.lord->tell(MsgType::WORLD_TEAM_REJECT_ARMY, c);
  }
  void tellRoom(const Value& c) {
    const Lord* host = lord.world.lord(c["uid"].toInt());
    const bool isAbroad = ::isAbroad(lord);
    // At home he may look at a host of his side; abroad, friendship as strange_ sees it counts
    // instead.
    if (!host || !(isAbroad ? strange_.areFriends(lord, *host) : isOurs(host)))
      return lord.refuse(isAbroad ? "NOT_THE_SAME_CAMP" : "FAMILY_NOT_IN");
    // Abroad the soldiers are summed from the guards of the city that the host has there.
    // visitors.at throws for a host without an entry, so the test above has to stop such a one
    // first.
    const int64_t now =
        isAbroad ? sizeOf(marches_.guards(strange_.visitors.at(host).city, true)) : marches_.helpFor(*host);
    lord.tell(MsgType::WORLD_CITY_TEAM_VIEW, {{"nowSolider", now}, {"maxSoliderNum", roomOf(*host)}});
  }

  void tellGuests() {
    const auto guests = marches_.guards(land_.cities.at(lord.uid).tile);
    Value armies = Value::list();
    for (const March* march : guests) {
      // The rows are those of tellOne with two more columns, so a change to told shows in both
      // answers.
      armies.push(with(told(*march), {{"ctiy", march->lord->townCentre()["id"]},
                                      {"fightPower", int64_t(strengthOf(march->army))}}));
    }
    // Guards are no rally, so the lord's own uid stands in teamId.
    lord.tell(MsgType::WORLD_TEAM_CITY_ARMY, {{"teamId", lord.uid},
                                              {"soliderNum", sizeOf(guests)},
                                              {"maxSoliderNum", roomOf(lord)},
                                              {"list", armies}});
  }

  // Bound once when the feature is made. lord belongs to the base class and is therefore set
  // before these initialisers run.
  Marches& marches_ = lord.world.part<Marches>();
  Land& land_ = lord.world.part<Land>();
  StrangeLand& strange_ = lord.world.part<StrangeLand>();
};

// The class can't be named outside this unnamed namespace; this object is its tie to the rest of
// the program.
const Registered<Rallies> rallies;

}  // namespace
