/*
 * Keeps the membership, ranks and leadership of a server's alliances in step with the lords
 * themselves. A lord's own Role says where he belongs, so lists of members are gathered from the
 * world's lords each time and not stored. Founding, joining, leaving, promoting and renaming all
 * go through place(), which writes the Role and tells the client. When somebody leaves, goOn()
 * settles lead and studies, or dissolve() clears the land and erases the alliance, after which
 * pointers to it are dead.
 */
#include "practice/Alliances.h"

#include <algorithm>

#include "practice/Activity.h"
#include "practice/Marches.h"
#include "practice/features/Alliance.h"
#include "practice/features/Chat.h"
#include "practice/features/Map.h"
#include "practice/news.h"
#include "practice/tables.h"

// Level n + 1 takes 5,000 * n * (n + 1) / 2 points in all: 5,000 for level 2, 15,000 for level 3.
// With 15,000 given the loop stops at 3, as 4 takes 30,000; the last row of family_base stops it
// too. exp() counts with the same sums, so both must change together.
int64_t Alliance::level() const {
  int64_t level = 1;
  while (given >= pointsOfLevel * level * (level + 1) / 2 && row("family_base", level + 1)) ++level;
  return level;
}

Bonuses Alliance::learnt() const {
  Bonuses all;
  for (const auto& [techid, tech] : techs)
    if (tech.active) all.addAll(row("tech_family", tech.id)["property"]);
  return all;
}

int64_t Alliance::mostMembers() const { return row("family_base", level())["maxMember"].toInt(); }

void Alliance::note(AllianceEvent kind, std::vector<Value> words) {
  constexpr size_t most = 50;
  log.push_front({kind, serverNow() / 1000, std::move(words)});
  if (log.size() > most) log.pop_back();
}

Alliance* Alliances::find(int64_t uid) {
  const auto known = all.find(uid);
  return known == all.end() ? nullptr : &known->second;
}

Alliance* Alliances::of(const Lord& lord) { return find(allianceOf(lord)); }

int64_t Alliances::flagOf(const Lord& lord) {
  const Alliance* own = of(lord);
  return own ? own->flag : 0;
}

Alliance* Alliances::named(const std::string& name) {
  for (auto& [uid, one] : all)
    if (one.name == name || one.shortName == name) return &one;
  return nullptr;
}

std::vector<Lord*> Alliances::members(const Alliance& alliance) const {
  std::vector<Lord*> members;
  for (Lord* lord : world_.lords)
    if (allianceOf(*lord) == alliance.uid) members.push_back(lord);
  // Lower numbers are higher ranks, so the leader comes first; equals keep the world's order.
  // goOn() relies on it.
  std::ranges::stable_sort(members, {}, [](Lord* one) { return rankOf(*one); });
  return members;
}

int64_t Alliances::power(const Alliance& alliance) const {
  int64_t sum = 0;
  for (Lord* member : members(alliance)) sum += member->fightPower;
  return sum;
}

bool Alliances::hasRoom(const Alliance& alliance) const {
  return std::ssize(members(alliance)) < alliance.mostMembers();
}

Alliance& Alliances::found(Lord& leader, const std::string& name) {
  ++last_;
  // Three letters; a Chinese character has as many bytes.
  std::string shortName = name.substr(0, 3);
  // toupper() takes no negative values, which the bytes of a Chinese character can be as char.
  for (char& letter : shortName) letter = char(std::toupper(uint8_t(letter)));
  Alliance& alliance = all.emplace(last_, Alliance{last_, name, shortName}).first->second;
  alliance.note(LOG_FOUNDED, {leader.name});
  place(leader, &alliance, LEADER);
  return alliance;
}

void Alliances::join(Lord& lord, Alliance& alliance) {
  alliance.note(LOG_JOINED, {lord.name});
  // Told before place(), so the newcomer gets no news of himself. Room isn't checked here:
  // hasRoom() is for the caller.
  for (const Lord* member : members(alliance)) tellNews(*member, NOTICE_MEMBER_JOINED, {lord.name});
  place(lord, &alliance, MEMBER);
}

void Alliances::leave(Lord& lord, bool isSent) {
  Alliance* alliance = of(lord);
  if (!alliance) return;
  const Value gone = Value::table({{"uid", lord.uid}});
  for (const Lord* member : members(*alliance))
    if (member != &lord) {
      member->tell(MsgType::MSG_FAMILY_UPDATA_MEMBER_LIST, gone);
      tellNews(*member, NOTICE_MEMBER_LEFT, {lord.name});
    }
  alliance->note(isSent ? LOG_SENT_AWAY : LOG_LEFT, {lord.name});
  // From here on of(lord) finds nothing, so the rest works with the pointer taken above.
  place(lord, nullptr, 0, isSent);
  changed(*alliance, &lord);
  world_.part<Marches>().sendStrangersHome();
  if (alliance->heir == lord.uid) alliance->heir = 0;
  members(*alliance).empty() ? dissolve(*alliance, lord) : goOn(*alliance, lord);
}

/// It has a leader again, and what the one who left studies for it goes on.
void Alliances::goOn(Alliance& alliance, Lord& without) {
  const auto left = members(alliance);
  if (rankOf(*left[0]) != LEADER) {
    // The chosen heir leads if he is still a member, otherwise the highest in rank. exchange()
    // clears the choice, so it counts once.
    const auto heir = std::ranges::find(left, std::exchange(alliance.heir, 0), &Lord::uid);
    appoint(heir == left.end() ? *left[0] : **heir, LEADER);
  }
  // The iterator moves on before splice() takes its job to the other list, or the loop would go on
  // there.
  for (auto job = without.jobs.begin(); job != without.jobs.end();)
    if (const auto own = job++; own->end == MsgType::FAMILY_FINISH_UPDATING)
      left[0]->jobs.splice(left[0]->jobs.end(), without.jobs, own);
}

void Alliances::dissolve(const Alliance& alliance, Lord& last) {
  last.jobs.remove_if([](const Lord::Job& job) { return job.end == MsgType::FAMILY_FINISH_UPDATING; });
  Land& land = world_.part<Land>();
  // A copy, so that take() may change the forts while the loop runs.
  const auto forts = land.forts;
  for (const auto& [tile, fort] : forts)
    if (fort.alliance == alliance.uid) land.take(tile, nullptr);
  for (const auto& [uid, city] : land.cities)
    if (city.captor == alliance.uid) land.capture(*city.lord, 0);
  // Last, since `alliance` refers to the very entry that goes here.
  all.erase(alliance.uid);
}

void Alliances::appoint(Lord& lord, int64_t rank) { place(lord, of(lord), rank); }

void Alliances::forgetApplicant(Alliance& alliance, const Lord& lord) const {
  // Nothing erased means that he had not applied, and nobody is told.
  if (!alliance.applicants.erase(lord.uid)) return;
  for (const Lord* member : members(alliance))
    if (leadsAlliance(rankOf(*member))) member->tell(MsgType::FAMILY_APPLY_INVITE, {{"uid", lord.uid}});
}

void Alliances::changed(const Alliance& alliance, const Lord* by) const {
  for (Lord* member : members(alliance))
    if (member->home && member != by) tellAlliance(*member);
}

void Alliances::changedMember(const Lord& lord) {
  if (const Alliance* own = of(lord)) changed(*own);
}

void Alliances::renamed(const Alliance& alliance) {
  // Alliance and rank stay the same, so place() stops early and lookAnew() runs once for all.
  for (Lord* member : members(alliance)) place(*member, &alliance, rankOf(*member));
  lookAnew(world_);
}

void Alliances::place(Lord& lord, const Alliance* alliance, int64_t rank, bool isSent) {
  // Any placing, even a mere promotion, withdraws his applications and invitations everywhere.
  for (auto& [uid, one] : all) {
    forgetApplicant(one, lord);
    one.invited.erase(lord.uid);
  }
  // Asked before familyUid is overwritten, or a newcomer would seem to have been a member already.
  const bool isNew = alliance != of(lord);
  lord.familyUid = alliance ? alliance->uid : 0;
  lord.familyDegree = rank;
  lord.familyName = alliance ? alliance->name : "";
  lord.shorName = alliance ? alliance->shortName : "";
  Value place =
      Value::table({{"familyUid", lord.familyUid}, {"familyName", lord.familyName}, {"familyDegree", rank}});
  if (isSent) place.set("kick", true);
  lord.tell(MsgType::FAMILY_UPDATA_INFO, place);
  lord.recount();  // its technologies and forts are for members
  if (!isNew) return;
  if (alliance) changed(*alliance, &lord);
  changeRoom(lord);
  lookForGifts(lord);  // some are for members
  const Land& land = world_.part<Land>();
  for (const auto& [tile, fort] : land.forts)
    lord.tell(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, land.fort(tile, lord));
  lookAnew(world_);
  world_.part<Marches>().countRallies();
}
