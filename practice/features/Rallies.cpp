// Rallies and reinforcements as the hall of war shows them. They are marches of several lords
// (practice/Marches.h).
#include "practice/Marches.h"

#include "practice/Feature.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

constexpr int64_t mostLords = 10;

class Rallies final : public Feature {
 public:
  explicit Rallies(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(WORLD_TEAM_INFO, [this](const Value&) { tellList(); });
    on(WORLD_TEAM_DETAIL, [this](const Value& c) { tellOne(c["teamId"].toInt()); });
    on(WORLD_TEAM_REJECT_ARMY, [this](const Value& c) { sendHome(c); });
    on(WORLD_TEAM_RELEASE, [this](const Value& c) {
      const auto rally = marches_.all.find(c["teamId"].toInt());
      if (rally == marches_.all.end() || rally->second.lord != &lord) return lord.refuse("TEAM_NOT_LEADER");
      marches_.dissolve(rally->first);
    });
    on(WORLD_CITY_TEAM_VIEW, [this](const Value& c) {
      const auto city = land_.cities.find(c["uid"].toInt());
      if (city == land_.cities.end()) return lord.refuse("NOT_FOUND_ARMY");
      lord.tell(WORLD_CITY_TEAM_VIEW, {{"nowSolider", sizeOf(marches_.guards(city->second.tile))},
                                       {"maxSoliderNum", roomOf(*city->second.lord)}});
    });
    on(WORLD_TEAM_CITY_ARMY, [this](const Value&) { tellGuests(); });
    on(WORLD_TEAM_HISTORY, [this](const Value&) {
      lord.tell(WORLD_TEAM_HISTORY, {{"list", marches_.history[allianceOf(lord)]}});
    });
    on(ROLE_DEFENS_HISTORY, [this](const Value&) {
      lord.tell(ROLE_DEFENS_HISTORY, {{"list", marches_.helpers[lord.uid]}});
    });
  }

  void signIn() override { marches_.countRallies(&lord); }

 private:
  static int64_t sizeOf(const std::vector<March*>& armies) {
    int64_t sum = 0;
    for (const March* march : armies) sum += ::sizeOf(march->army);
    return sum;
  }
  /// Soldiers of a rally of his, or in his city.
  static int64_t roomOf(const Lord& lord) { return lord.rallySize(); }

  static Value told(const March& march) {
    const bool waits = march.stays() || march.status == TROOP_STATE_DEFEND || march.team == march.id;
    return Value::table({{"armyId", march.id},
                         {"status", march.status},
                         {"counttime", waits ? 0 : march.left()},
                         {"army", pairsOf(march.army)},
                         {"name", march.lord->info()["name"]},
                         {"shipId", 0}});
  }
  /// What a rally goes to: a city, or a monster.
  Value aimOf(const March& rally) const {
    if (rally.isAbroad) {
      const Battle battle = strange_.battle(*rally.lord, rally.to);
      constexpr int64_t onThrone = 1;
      return Value::table(
          {{"name", battle.name}, {"language", 1}, {"family", battle.defenders[0].name}, {"tp", onThrone}});
    }
    const Lord* victim = land_.cityOn(rally.to);
    const Guest guest = land_.guestAt(rally.to);
    constexpr int64_t onCity = 0, onMonster = 2;
    return Value::table({{"name", victim ? land_.card(*victim)["name"] : Value(guest.name())},
                         {"language", victim ? 0 : 1},  // what guests are called is the id of a text
                         {"family", victim ? land_.card(*victim)["shorName"] : Value("")},
                         {"centre", victim ? victim->townCentre()["id"] : Value(0)},
                         {"boss", guest.monster},
                         {"tp", victim ? onCity : onMonster}});
  }

  /// Those of the lord's alliance, and those against it.
  void tellList() {
    Value ours = Value::list(), theirs = Value::list();
    for (const auto& [id, rally] : marches_.all) {
      if (rally.team != id || rally.isAbroad != strange_.visitors.contains(&lord)) continue;
      const Lord* victim = rally.isAbroad ? nullptr : land_.cityOn(rally.to);
      const auto isOurs = [this](const Lord* one) { return one == &lord || (one && areAllies(*one, lord)); };
      if (!isOurs(rally.lord) && !isOurs(victim)) continue;
      Value names = Value::list();
      bool joined = false;
      for (const March* march : marches_.team(id)) {
        names.push(march->lord->info()["name"]);
        joined |= march->lord == &lord;
      }
      const Value aim = aimOf(rally);
      (isOurs(rally.lord) ? ours : theirs)
          .push(Value::table({{"teamId", id},
                              {"name", aim["name"]},
                              {"language", aim["language"]},
                              {"status", rally.status},
                              {"countTime", rally.left()},
                              {"time", rally.time},
                              {"centerId", aim["centre"]},
                              {"bossId", aim["boss"]},
                              {"x", rally.to.x},
                              {"y", rally.to.y},
                              {"tp", aim["tp"]},
                              {"isJoin", joined},
                              {"attacker", Value::table({{"family", rally.lord->info()["shorName"]},
                                                         {"leader", rally.lord->info()["name"]},
                                                         {"player", names.size()},
                                                         {"playerMaxNum", mostLords},
                                                         {"playerList", names},
                                                         {"teamId", id}})},
                              {"defener", Value::table({{"family", aim["family"]},
                                                        {"leader", aim["name"]},
                                                        {"player", 1},
                                                        {"playerMaxNum", mostLords},
                                                        {"playerList", Value::list({aim["name"]})}})}}));
    }
    lord.tell(MsgType::WORLD_TEAM_INFO, {{"teamAttack", ours}, {"teamDefen", theirs}});
  }

  void tellOne(int64_t id) {
    const auto known = marches_.all.find(id);
    if (known == marches_.all.end() || known->second.team != id) return lord.refuse("TEAM_NOT_FOUND");
    const March& rally = known->second;
    const auto members = marches_.team(id);
    const Value aim = aimOf(rally);
    Value armies = Value::list();
    for (const March* march : members) armies.push(told(*march));
    lord.tell(MsgType::WORLD_TEAM_DETAIL, {{"teamId", id},
                                           {"targetName", aim["name"]},
                                           {"status", rally.status},
                                           {"countTime", rally.left()},
                                           {"time", rally.time},
                                           {"targetCenterId", aim["centre"]},
                                           {"tp", aim["tp"]},
                                           {"x", rally.to.x},
                                           {"y", rally.to.y},
                                           {"ox", rally.from.x},
                                           {"oy", rally.from.y},
                                           {"familyName", rally.lord->info()["familyName"]},
                                           {"leaderName", rally.lord->info()["name"]},
                                           {"soliderNum", sizeOf(members)},
                                           {"maxSoliderNum", roomOf(*rally.lord)},
                                           {"playerNum", members.size()},
                                           {"maxPlayerNum", mostLords},
                                           {"list", armies}});
  }

  /// The leader of a rally sends an army home, or the lord one that guards his city.
  void sendHome(const Value& c) {
    const auto march = marches_.all.find(c["armyId"].toInt());
    if (march == marches_.all.end()) return lord.refuse("NOT_FOUND_ARMY");
    const auto rally = marches_.all.find(march->second.team);
    const bool isGuard = march->second.status == TROOP_STATE_DEFEND;
    const Lord* host = rally != marches_.all.end() ? rally->second.lord
                       : isGuard                   ? land_.cityOn(march->second.to)
                                                   : nullptr;
    if (host != &lord || march->second.lord == &lord) return lord.refuse("TEAM_NOT_LEADER");
    marches_.turnBack(march->second);
    lord.tell(MsgType::WORLD_TEAM_REJECT_ARMY, c);
  }

  void tellGuests() {
    const auto guests = marches_.guards(land_.cities.at(lord.uid).tile);
    Value armies = Value::list();
    for (const March* march : guests) {
      armies.push(with(told(*march), {{"ctiy", march->lord->townCentre()["id"]},
                                      {"fightPower", int64_t(strengthOf(march->army))}}));
    }
    lord.tell(MsgType::WORLD_TEAM_CITY_ARMY, {{"teamId", lord.uid},
                                              {"soliderNum", sizeOf(guests)},
                                              {"maxSoliderNum", roomOf(lord)},
                                              {"list", armies}});
  }

  Marches& marches_ = lord.world.part<Marches>();
  Land& land_ = lord.world.part<Land>();
  StrangeLand& strange_ = lord.world.part<StrangeLand>();
};

const Registered<Rallies> rallies;

}  // namespace
