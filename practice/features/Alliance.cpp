// Founding an alliance, joining and leading it, and how its members help each other (practice/Alliances.h).
#include "practice/features/Alliance.h"

#include <fmt/format.h>

#include <algorithm>

#include "practice/Alliances.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/features/Map.h"
#include "practice/tables.h"

namespace {

// Both in gems. An invitation to everybody costs the same however many it reaches.
constexpr int64_t foundingPrice = 100, invitingPrice = 200;

// Answers what a lord asks about alliances. The alliances themselves belong to the world's
// Alliances and captivity to its Land, shared by all lords; this feature owns just the time from
// which he may join again. Handlers registered with from() name a rank and are given the alliance,
// those with on() have to find it themselves.
class Membership final : public AllianceFeature {
 public:
  explicit Membership(Lord& owner) : AllianceFeature(owner) {
    using enum MsgType;
    for (const MsgType old : {FAMILY_INIT, FAMILY_MEMBER, MSG_FAMILY_INIT_MEMBER_LIST})
      lord.takeFromAccount(old);

    on(FAMILY_LIST, &Membership::tellAlliances);
    on(FAMILY_REQUEST_LIST, &Membership::tellInvitations);
    on(FAMILY_APPLY, [this](const Value& c) { apply(alliances_.find(c["uid"].toInt())); });
    on(FAMILY_APPLY_NAME, [this](const Value& c) { apply(alliances_.named(c["name"].toText())); });
    on(FAMILY_AGREE, &Membership::answerInvitation);
    on(FAMILY_CREATE, &Membership::found);
    on(FAMILY_MEMBER_ESC, &Membership::leave);
    on(ALLIANCE_CD, [this](const Value&) {
      lord.tell(ALLIANCE_CD, {{"time", inSeconds(leftUntil(mayJoinAt_))}});
    });
    on(ROLE_VIEW_PLAYER_INFO, &Membership::tellLord);

    from(MEMBER, FAMILY_INIT, &Membership::tellAlliance);
    from(MEMBER, MSG_FAMILY_INIT_MEMBER_LIST, &Membership::tellMembers);
    from(MEMBER, ALLIANCE_LOG, &Membership::tellLog);
    from(VICE_CHIEF, FAMILY_NOTICE_EDIT, &Membership::rename);
    from(VICE_CHIEF, ALLIANCE_SETTING_LANGUAGE, &Membership::setLanguage);
    from(VICE_CHIEF, ALLIANCE_SETTING_FLAG, &Membership::setFlag);
    from(VICE_CHIEF, FAMILY_RECRUIT_OPEN, &Membership::setOpen);
    from(VICE_CHIEF, FAMILY_SET_RESTRI, &Membership::setConditions);
    from(MEMBER, ALLIANCE_POLICY_LIST, &Membership::tellPolicies);
    from(VICE_CHIEF, ALLIANCE_POLICY_PUBLISH, &Membership::publish);

    from(VICE_CHIEF, FAMILY_SET_DEGREE, &Membership::appoint);
    from(LEADER, FAMILY_SET_CANCELL, &Membership::keepLead);
    from(VICE_CHIEF, FAMILY_KICK, &Membership::sendAway);
    from(OFFICER, FAMILY_REQUEST_INIT, &Membership::tellCandidates);
    from(OFFICER, FAMILY_REQUEST, &Membership::invite);
    from(OFFICER, FAMILY_INVITE_NAME, &Membership::inviteByName);
    from(OFFICER, FAMILY_INVITE_ALL, &Membership::inviteAll);
    from(VICE_CHIEF, FAMILY_INVITE_LIST, &Membership::tellApplicants);
    from(VICE_CHIEF, FAMILY_APPLY_INVITE, &Membership::answerApplicant);

    on(FAMILY_HELP_LIST, &Membership::tellHelp);
    from(MEMBER, FAMILY_HELP, &Membership::askForHelp);
    on(FAMILY_SET_HELP, [this](const Value& c) { help(c["roleUid"].toInt(), c["uid"].toInt()); });
    on(FAMILY_HELP_ALL, &Membership::helpAll);

    from(MEMBER, FAMILY_CAPTIVE_LIST, &Membership::tellCaptives);
    on(FAMILY_CAPTIVE_REVERT, &Membership::payRansom);
    from(VICE_CHIEF, MSG_EXILE, &Membership::exile);
  }

  void signIn() override {
    land_.tellCaptor(lord);
    Value asked = Value::list();  // these buildings don't offer it again
    // helpers is set as soon as help is asked for, even while nobody has helped yet.
    for (const Lord::Job& job : lord.jobs)
      if (job.helpers) asked.push(job.plot);
    lord.tell(MsgType::BULID_ID_LIST, {{"list", asked}});
    // A member sees whom he can help, anybody else who has invited him.
    alliances_.of(lord) ? tellHelp() : tellInvitations();
  }
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::joined) tellHelp();
  }
  // Adds up three sources: what the alliance has learnt, its policies in force and its captives.
  // The result depends on the time, so members have to be recounted when a policy begins and when
  // it ends; publish() sees to both.
  void grant(Bonuses& grant) const override {
    const Alliance* own = alliances_.of(lord);
    if (!own) return;
    const Bonuses learnt = own->learnt();
    for (const auto& [name, value] : learnt.all()) grant.add(name, value);
    for (const auto& [id, since] : own->published)
      if (serverNow() < since + inForce) grant.addAll(row("family_policy", id)["property"], true);
    for (const auto& [uid, city] : land_.cities)  // captives send workers
      if (city.captor == own->uid && city.lord->townCentre()["era"].toInt() > 1) grant.add("farmer", 1);
  }

  void tellAlliance(const Alliance& own) const {
    lord.tell(MsgType::FAMILY_MEMBER, card(lord));
    lord.tell(MsgType::FAMILY_INIT, told(own));
  }
  void tellMembers(const Alliance& own) const {
    Value list = Value::list();
    for (const Lord* member : alliances_.members(own)) list.push(card(*member));
    // Zero says that no handover is pending.
    lord.tell(MsgType::MSG_FAMILY_INIT_MEMBER_LIST,
              {{"list", list}, {"abdicate", own.heir ? leftUntil(own.handover) : 0}});
  }

  void tellCaptives(const Alliance& own) const {
    Value list = Value::list();
    for (const auto& [uid, city] : land_.cities)
      if (city.captor == own.uid)
        list.push(Value::table({{"clv", city.lord->townCentre()["id"]},
                                {"name", city.lord->name},
                                {"fname", city.lord->familyName},
                                {"landSize", land_.sizeOf(*city.lord)},
                                {"x", city.tile.x},
                                {"y", city.tile.y}}));
    lord.tell(MsgType::FAMILY_CAPTIVE_LIST, {{"list", list}});
  }

 private:
  enum Door : int64_t { open = 1, closed };
  // A policy works for inForce; aTerm is how long the same one can't be published again.
  static constexpr int64_t inForce = Alliance::inForce, aTerm = hour;

  // He himself is left out, since nobody helps with his own jobs.
  std::vector<Lord*> allies() const {
    std::vector<Lord*> allies;
    for (Lord* one : lord.world.lords)
      if (one != &lord && areAllies(*one, lord)) allies.push_back(one);
    return allies;
  }
  int64_t countOf(const Alliance& one, AllianceRank rank) const {
    return std::ranges::count(alliances_.members(one), rank, [](Lord* member) { return rankOf(*member); });
  }
  /// How many may hold a rank that is for few.
  static int64_t mostOf(const Alliance& one, AllianceRank rank) {
    // Any rank but VICE_CHIEF gets the limit for officers, so ask only for these two.
    return row("family_base", one.level())[rank == VICE_CHIEF ? "depLeader" : "official"].toInt();
  }

  // ---- what is told
  Value told(const Alliance& one) const {
    // The leader comes first among the members, and an alliance without members gets an empty
    // owner's name. The notice and "appalyStatus" depend on the lord of this feature, so the same
    // alliance is told differently by different lords.
    const auto members = alliances_.members(one);
    return Value::table({{"uid", one.uid},
                         {"name", one.name},
                         {"shorName", one.shortName},
                         {"ownerName", members.empty() ? Value("") : members[0]->name},
                         {"level", one.level()},
                         {"exp", one.exp()},
                         {"levelExp", one.levelExp()},
                         {"power", alliances_.power(one)},
                         {"memberNumber", members.size()},
                         {"maxMember", one.mostMembers()},
                         {"notice", allianceOf(lord) == one.uid ? one.notice : ""},  // long, for members
                         {"language", one.language},
                         {"nationIcon", one.flag},
                         {"recruit", one.isOpen ? open : closed},
                         {"minLevel", one.minLevel},
                         {"minPower", one.minPower},
                         {"depLeader", countOf(one, VICE_CHIEF)},
                         {"maxDepLeader", mostOf(one, VICE_CHIEF)},
                         {"officials", countOf(one, OFFICER)},
                         {"maxOfficial", mostOf(one, OFFICER)},
                         {"appalyStatus", one.applicants.contains(lord.uid) ? applied : 0}});
  }
  void tellAlliances() const {
    Value list = Value::list();
    for (const auto& [uid, one] : alliances_.all) list.push(told(one));
    lord.tell(MsgType::FAMILY_LIST, {{"list", list}, {"type", 0}});
  }
  /// Who has invited him.
  void tellInvitations() const {
    Value list = Value::list();
    for (const auto& [uid, one] : alliances_.all)
      if (one.invited.contains(lord.uid)) list.push(told(one));
    // Type 0 is the plain list; hasInvited() sends the same message with type 1 and says who
    // invites.
    lord.tell(MsgType::FAMILY_REQUEST_LIST, {{"list", list}, {"type", 0}});
  }
  void tellLog(const Alliance& own) const {
    Value list = Value::list();
    for (const Alliance::Event& event : own.log) list.push(event.told());
    lord.tell(MsgType::ALLIANCE_LOG, {{"list", list}});
  }
  /// A member, or who may become one.
  static Value card(const Lord& one) {
    return Value::table({{"uid", one.uid},
                         {"name", one.name},
                         {"nickName", one.name},
                         {"level", one.level},
                         {"leve", one.level},
                         {"power", one.fightPower},
                         {"degree", rankOf(one)},
                         {"contribution", one.owned(CONTRIBUTION)},
                         {"lastlogout", one.lastSeen()},
                         {"x", one.x},
                         {"y", one.y}});
  }
  /// Players without an alliance.
  static bool isFree(const Lord* one) { return one->hasBegun() && !allianceOf(*one); }
  // Those already invited stay in the list, with status 1 instead of 0.
  void tellCandidates(const Alliance& own) const {
    Value list = Value::list();
    for (const Lord* one : lord.world.lords)
      if (isFree(one)) list.push(with(card(*one), {{"status", int64_t(own.invited.contains(one->uid))}}));
    lord.tell(MsgType::FAMILY_REQUEST_INIT, {{"list", list}});
  }
  void tellApplicants(const Alliance& own) const { showApplicants(lord, own); }
  // Static and with a reader of its own, because apply() shows the list to other members than the
  // lord of this feature.
  static void showApplicants(const Lord& reader, const Alliance& own) {
    Value list = Value::list();
    for (const int64_t uid : own.applicants)
      if (const Lord* one = reader.world.lord(uid)) list.push(card(*one));
    reader.tell(MsgType::FAMILY_INVITE_LIST, {{"list", list}});
  }
  void tellLord(const Value& c) const {
    const Lord* one = lord.world.lord(c["uid"].toInt());
    if (!one) return lord.refuse("PLAYER_NOT_OPEN_WORLD");
    Value card = Value::table({{"uid", one->uid}, {"name", one->name}, {"fightPower", one->fightPower}});
    // Rank 0 means no alliance, and then its name and the degree are left out.
    if (const int64_t rank = rankOf(*one))
      card = with(card, {{"familyName", one->familyName}, {"degree", rank}});
    lord.tell(MsgType::ROLE_VIEW_PLAYER_INFO, card);
  }

  // ---- joining
  static constexpr int64_t applied = 2;
  // The leader is the first member, so the alliance must have at least one.
  bool isLeaderCaptive(const Alliance& alliance) const {
    return land_.isCaptive(*alliances_.members(alliance)[0]);
  }

  /// Why he can't join now; empty if he can.
  std::string_view obstacle(const Lord& one, const Alliance& alliance) const {
    // The first reason that fits is told, his own captivity before the leader's and that before
    // lack of room. Membership and the wait after leaving aren't looked at here. The views point
    // to literals, so they can be kept.
    return land_.isCaptive(one)            ? "CAPTIVE_CANT_ADDINFAMILY"
           : isLeaderCaptive(alliance)     ? "OWNER_CAPTIVE_NOT_REQUEST"
           : !alliances_.hasRoom(alliance) ? "FAMILY_MAX_PLAYER"
                                           : "";
  }
  // The deed comes after joining, because hearOf() answers it with the help list, which needs his
  // new allies.
  void enter(Lord& one, Alliance& alliance) {
    alliances_.join(one, alliance);
    one.did({Deed::joined});
  }
  /// Who has left an alliance joins no other one for a while, and is told for how long.
  bool hasToWait() const {
    // Rounds up to whole minutes, so 90 seconds are told as 2 and the last second still as 1. The
    // refusal is sent from here; a caller has nothing more to tell.
    const int64_t left = leftUntil(mayJoinAt_);
    if (left) lord.refuseSaying(fmt::format("tid94656@{}", (left + minute - 1) / minute));
    return left;
  }
  // He becomes an applicant first, and an open alliance then takes him in at once. Otherwise those
  // who lead it are shown the new list and have to decide.
  void apply(Alliance* alliance) {
    if (allianceOf(lord)) return lord.refuse("HAVE_FAMILY");
    if (!alliance) return lord.refuseSaying("tid94659");
    if (hasToWait()) return;
    if (const auto why = obstacle(lord, *alliance); !why.empty()) return lord.refuse(why);
    // Applying again shows the list once more but sends no second mail.
    const bool isNew = alliance->applicants.insert(lord.uid).second;
    lord.tell(MsgType::FAMILY_APPLY, {{"uid", alliance->uid}, {"status", applied}});
    // All three must hold. With a sufficient level but too little power, even an open alliance
    // leaves the decision to its leaders.
    if (alliance->isOpen && lord.level >= alliance->minLevel && lord.fightPower >= alliance->minPower)
      return enter(lord, *alliance);
    for (Lord* member : alliances_.members(*alliance)) {
      if (!leadsAlliance(rankOf(*member))) continue;
      showApplicants(*member, *alliance);
      if (isNew) mailTo(*member, notice("tid94634", "tid94635@" + lord.name));
    }
  }
  void answerApplicant(Alliance& own, const Value& c) {
    constexpr int64_t accept = 1;
    const int64_t uid = c["uid"].toInt();
    // Only a uid that is still among the applicants is looked up, so nobody can be taken in who
    // hasn't asked.
    Lord* applicant = own.applicants.contains(uid) ? lord.world.lord(uid) : nullptr;
    const bool isWanted = c["RefuseAggree"].toInt() == accept;
    if (!applicant) {  // others were faster
      if (isWanted) lord.warn("REQUEST_END");
      return lord.tell(MsgType::FAMILY_APPLY_INVITE, {{"uid", uid}});
    }
    // A refusal needs no further checks. Status 0 takes back the "applied" that he was told by
    // apply().
    if (!isWanted) {
      alliances_.forgetApplicant(own, *applicant);
      return applicant->tell(MsgType::FAMILY_APPLY, {{"uid", own.uid}, {"status", 0}});
    }
    // He stays an applicant, so he can be accepted later when the obstacle is gone.
    if (const auto why = obstacle(*applicant, own); !why.empty()) return lord.refuse(why);
    enter(*applicant, own);
    mailTo(*applicant, notice("tid94638", "tid94639@" + own.name));
  }

  // Invites him and tells him at once; false, with nothing changed, if there is no such lord or he
  // isn't free. Inviting somebody twice leaves one entry but tells him again.
  bool hasInvited(Alliance& own, const Lord* one) const {
    if (!one || !isFree(one)) return false;
    own.invited.insert(one->uid);
    Value all = Value::list({told(own)});  // the new one first
    for (const auto& [uid, other] : alliances_.all)
      if (uid != own.uid && other.invited.contains(one->uid)) all.push(told(other));
    one->tell(MsgType::FAMILY_REQUEST_LIST, {{"type", 1},
                                             {"uid", own.uid},
                                             {"reqHead", lord.head},
                                             {"reqDegree", rankOf(lord)},
                                             {"reqName", lord.name},
                                             {"reqTitle", lord.title},
                                             {"list", all}});
    return true;
  }
  void invite(Alliance& own, const Value& c) const {
    if (!hasInvited(own, lord.world.lord(c["uid"].toInt()))) return lord.refuse("HAVE_FAMILY");
    lord.tell(MsgType::FAMILY_REQUEST, {{"uid", c["uid"]}, {"status", 1}});
  }
  void inviteByName(Alliance& own, const Value& c) const {
    // The lord is looked up here as well, so that an unknown name and a lord who has an alliance
    // get different refusals.
    const Lord* one = lord.world.lordNamed(c["name"].text());
    if (!one || !one->hasBegun()) return lord.refuse("NOT_FOUND_PLAYER");
    if (!hasInvited(own, one)) return lord.refuse("HAVE_FAMILY");
    lord.tell(MsgType::FAMILY_INVITE_NAME);
  }
  void inviteAll(Alliance& own) const {
    const auto isNew = [&own](const Lord* one) { return isFree(one) && !own.invited.contains(one->uid); };
    // Checked before paying, so that no gems are spent when nobody new can be reached. If nobody
    // has been invited so far, there are no free players at all; else the invited have yet to
    // answer.
    if (std::ranges::none_of(lord.world.lords, isNew))
      return lord.refuse(own.invited.empty() ? "NOT_FOUND_PLAYER" : "FRIEND_NEED_VAILD_WAIT");
    if (!lord.pay({{GEMS, invitingPrice}})) return;
    // hasInvited() itself passes over those who aren't free, so its result isn't needed. Those
    // invited earlier are told again.
    for (const Lord* one : lord.world.lords) hasInvited(own, one);
    tellCandidates(own);
  }
  // An invitation spares him the alliance's least level and power, but not the wait after leaving,
  // nor the obstacles. If one of these stops him the invitation stays, and he can accept it later.
  void answerInvitation(const Value& c) {
    Alliance* alliance = alliances_.find(c["uid"].toInt());
    if (allianceOf(lord)) return lord.refuse("HAVE_FAMILY");
    if (!alliance || !alliance->invited.contains(lord.uid)) return lord.refuse("REQUEST_END");
    // Refusing removes this invitation alone, and he is shown the remaining ones.
    if (!c["agree"].toBool()) return alliance->invited.erase(lord.uid), tellInvitations();
    if (hasToWait()) return;
    const auto why = obstacle(lord, *alliance);
    why.empty() ? enter(lord, *alliance) : lord.refuse(why);
  }

  // One Chinese character or three Latin letters are thus enough for a name, and three Chinese
  // characters or nine letters fill a short name.
  static constexpr size_t leastOfName = 3, mostOfShortName = 9;  // bytes, three for a Chinese character
  static bool isGoodName(const std::string& name) { return name.size() >= leastOfName && isName(name); }
  // A number is a valid choice if the table has a row for it.
  static bool isChoice(std::string_view kind, const Value& id) { return bool(row(kind, id.toInt())); }

  void found(const Value& c) {
    const std::string name = c["name"].toText();
    constexpr int64_t badName = 450, tooFewGems = 408;
    // The alert is for the player, the error answers the order. Where hasToWait() has already told
    // him the reason, the alert is left out.
    const auto refuse = [this](const char* alert, int64_t id) {
      if (alert) lord.refuse(alert);
      lord.tell(MsgType::FAMILY_CREATE_ERROR, {{"alertId", id}});
    };
    if (allianceOf(lord)) return refuse("HAVE_FAMILY", badName);
    if (hasToWait()) return refuse(nullptr, badName);
    if (!isGoodName(name)) return refuse("FAMILY_NAME_NOT_MATCH", badName);
    if (alliances_.named(name)) return refuse("FAMILY_NAME_REPEAT", badName);
    // Paid after all other checks, so a bad or taken name costs nothing.
    if (!lord.pay({{GEMS, foundingPrice}})) return refuse(nullptr, tooFewGems);
    Alliance& own = alliances_.found(lord, name);
    own.notice = c["notice"].toText();
    own.language = c["language"].toInt();
    // An unknown flag doesn't stop the founding; the alliance keeps the one it has.
    if (isChoice("family_banner_list", c["nationIcon"])) own.flag = c["nationIcon"].toInt();
    lord.tell(MsgType::FAMILY_CREATE, told(own));
    // He hasn't come in through enter(), so the deed is reported here.
    lord.did({Deed::joined});
  }
  void leave() {
    const Alliance* own = alliances_.of(lord);
    // While the leader is captive his members can't leave, but he himself can.
    if (own && rankOf(lord) != LEADER && isLeaderCaptive(*own)) return lord.refuse("OWNER_CAPTIVE_NOT_ESC");
    lord.tell(MsgType::FAMILY_MEMBER_ESC, {{"isSuccess", true}});
    // Half an hour until he may join again, if he had an alliance at all. sendAway() sets no such
    // wait, so whoever is sent away can join another at once.
    if (own) mayJoinAt_ = serverNow() + hour / 2;
    alliances_.leave(lord);
  }

  // ---- leading
  void rename(Alliance& own, const Value& c) {
    enum : int64_t { ofName = 1, ofShortName, ofNotice };
    constexpr int64_t badName = 450;
    const int64_t what = c["type"].toInt();
    const std::string text = c["content"].toText();
    // A notice is free and not checked. Names have to be well formed and not taken; finding his
    // own alliance under the name is no obstacle.
    if (what != ofNotice) {
      const Alliance* other = alliances_.named(text);
      const bool isGood =
          what == ofShortName ? isName(text) && text.size() <= mostOfShortName : isGoodName(text);
      if (!isGood || (other && other != &own))
        return lord.tell(MsgType::FAMILY_NOT_INFOR_HINT, {{"alertId", badName}});
      // The name costs 500 gems, the short name 200, and both are paid once the text has been
      // accepted.
      if (!lord.pay({{GEMS, what == ofName ? 500 : 200}})) return;
    }
    (what == ofName ? own.name : what == ofShortName ? own.shortName : own.notice) = text;
    if (what != ofNotice) alliances_.renamed(own);
    lord.tell(MsgType::FAMILY_NOTICE_EDIT, {{"notice", true}});
    alliances_.changed(own, &lord);
  }
  void setLanguage(Alliance& own, const Value& c) const {
    // 0 stands for all languages and has no row in the table, so it is let through before the
    // check.
    const bool isForAll = c["language"].toInt() == 0;
    if (!isForAll && !isChoice("language", c["language"])) return lord.refuse("UNKNOWN_DEFTYPE");
    own.language = c["language"].toInt();
    lord.tell(MsgType::ALLIANCE_SETTING_LANGUAGE, c);
    alliances_.changed(own, &lord);
  }
  void setFlag(Alliance& own, const Value& c) const {
    if (!isChoice("family_banner_list", c["nationIcon"])) return lord.refuse("UNKNOWN_DEFTYPE");
    own.flag = c["nationIcon"].toInt();
    lookAnew(lord.world);
    lord.tell(MsgType::ALLIANCE_SETTING_FLAG, c);
    alliances_.changed(own, &lord);
  }
  void setOpen(Alliance& own, const Value& c) const {
    // Any number but 1 closes the alliance.
    own.isOpen = c["recruit"].toInt() == open;
    lord.tell(MsgType::FAMILY_RECRUIT_OPEN, c);
    alliances_.changed(own, &lord);
  }
  // These matter to apply() while the alliance is open. Those who have applied already are not
  // judged again.
  void setConditions(Alliance& own, const Value& c) const {
    own.minLevel = c["minLevel"].toInt();
    own.minPower = c["minPower"].toInt();
    lord.tell(MsgType::FAMILY_SET_RESTRI, {{"isSuccess", true}});
    alliances_.changed(own, &lord);
  }
  void sendAway(Alliance& own, const Value& c) {
    Lord* member = lord.world.lord(c["uid"].toInt());
    // The uid comes from the player, so both are checked here: that he belongs to this alliance,
    // and that the lord's rank commands his.
    if (!member || !areAllies(*member, lord)) return lord.refuse("FAMILY_NOT_IN");
    if (!commands(rankOf(lord), rankOf(*member))) return lord.refuse("FAMILY_NOT_DEGREE");
    alliances_.leave(*member, true);
    if (!member->home) mailTo(*member, notice(own.name, "tid94290"));  // others are told at once
  }
  // A smaller number is a higher rank, from LEADER to MEMBER. The lord must command the member,
  // and only the leader gives ranks that lead.
  void appoint(Alliance& own, const Value& c) {
    Lord* member = lord.world.lord(c["uid"].toInt());
    // The cast accepts any number, so the range is checked below, before the rank is used for a
    // limit or stored.
    const auto rank = AllianceRank(c["degree"].toInt());
    const bool isForFew = rank == VICE_CHIEF || rank == OFFICER;
    if (!member || !areAllies(*member, lord)) return lord.refuse("FAMILY_NOT_IN");
    if (!commands(rankOf(lord), rankOf(*member)) || rank < LEADER || rank > MEMBER ||
        (leadsAlliance(rank) && rankOf(lord) != LEADER))
      return lord.refuse("FAMILY_NOT_DEGREE");
    // With a limit of 2 and two holders, a third is refused.
    if (isForFew && countOf(own, rank) >= mostOf(own, rank)) return lord.refuse("THE_DEGREE_HAVE_PERSON");
    // A captive leader would keep everybody from joining and the members from leaving.
    if (rank == LEADER && land_.isCaptive(*member)) return lord.refuse("CAPTIVE_CANT_SETOWNER");
    if (rank == LEADER) {
      // Nothing changes hands yet, and the log gets its entry when the time is up.
      handOver(own, *member);
    } else {
      // Noted before the appointment, because it compares the new rank with the old one.
      own.note(rank < rankOf(*member) ? LOG_PROMOTED : LOG_DEMOTED,
               {lord.name, member->name, std::to_string(rank)});
      alliances_.appoint(*member, rank);
    }
    alliances_.changed(own);
  }
  /// He can still think better of it.
  void handOver(Alliance& own, const Lord& heir) {
    // Twenty seconds in which keepLead() can call it off.
    constexpr int64_t time = 20'000;
    own.heir = heir.uid;
    own.handover = serverNow() + time;
    // Remembers the uid rather than the alliance, which may be gone by then. The time tells this
    // handover from a later one: appointed at second 0 and again at second 5, the first call comes
    // at 20, finds 25 as the time and does nothing.
    lord.world.after(time, [this, uid = own.uid, at = own.handover] {
      Alliance* alliance = alliances_.find(uid);
      Lord* next = alliance ? lord.world.lord(alliance->heir) : nullptr;
      if (!next || alliance->handover != at || allianceOf(*next) != uid) return;
      alliance->heir = 0;
      alliance->note(LOG_PROMOTED, {lord.name, next->name, std::to_string(LEADER)});
      // The old leader steps down before the new one is appointed, so there are never two. If he
      // has left meanwhile, there is nothing to take from him.
      if (allianceOf(lord) == uid) alliances_.appoint(lord, MEMBER);
      alliances_.appoint(*next, LEADER);
      alliances_.changed(*alliance);
    });
  }
  // The call ordered by handOver() still comes, but with heir 0 it finds nobody to appoint. This
  // relies on no lord having uid 0.
  void keepLead(Alliance& own) const {
    own.heir = 0;
    alliances_.changed(own);
  }

  // ---- policies
  void tellPolicies(const Alliance& own) const { lord.tell(MsgType::ALLIANCE_POLICY_LIST, policiesOf(own)); }
  Value policiesOf(const Alliance& own) const {
    Value running = Value::list();
    // Tells two times for each policy: how long it still works, and how long until it can be
    // published again. Twenty minutes after publishing, the second is 2400 seconds.
    for (const auto& [id, since] : own.published)
      running.push(Value::table({{"defId", id},
                                 {"dTime", inSeconds(leftUntil(since + inForce))},
                                 {"countdown", inSeconds(leftUntil(since + aTerm))}}));
    return Value::table(
        {{"level", own.level()}, {"degree", rankOf(lord)}, {"policy", own.points}, {"list", running}});
  }
  void publish(Alliance& own, const Value& c) {
    const int64_t id = c["id"].toInt();
    const Value& policy = row("family_policy", id);
    // contains() comes first because the brackets would add an entry for a policy that was never
    // published.
    if (own.published.contains(id) && serverNow() < own.published[id] + aTerm)
      return lord.refuse("POLICY_IS_COLDING");
    // An unknown policy has an empty row, and that is tested before its level and cost are read.
    if (!policy || own.level() < policy["familyLv"].toInt() || own.points < policy["cost"].toInt())
      return lord.refuse("POINT_NOTENOUGHT");
    own.points -= policy["cost"].toInt();
    own.published[id] = serverNow();
    own.note(LOG_POLICY, {lord.name, nameOf("family_policy", id)});
    // Runs now to add the bonus and again when it ends to take it away; grant() decides by the
    // time. It looks the alliance up by uid, since that may no longer exist at the second run.
    const auto recount = [this, uid = own.uid] {
      if (const Alliance* alliance = alliances_.find(uid))
        for (Lord* member : alliances_.members(*alliance)) member->recount();
    };
    recount();
    lord.world.after(inForce, recount);
    // policiesOf() fills in the publisher's rank, so each member's own is put over it.
    for (const Lord* member : alliances_.members(own))
      member->tell(MsgType::ALLIANCE_POLICY_PUBLISH, with(policiesOf(own), {{"degree", rankOf(*member)}}));
  }

  // ---- help: what somebody has asked it for lasts as long as the job
  static constexpr int64_t mostHelpers = 10;
  // The numbers are sent to the client as types, so their order matters.
  enum Kind : int64_t { research, upgrade, building, healing };

  // Healing is whatever remains, so a new kind of job needs a case of its own. askForHelp() keeps
  // out those that end with CITY_P_SOLDIER_FINISH.
  static Kind kindOf(const Lord::Job& job) {
    using enum MsgType;
    return job.end == CITY_TECH_FINISH               ? research
           : job.end == CITY_BUILDING_UPLEVEL_FINISH ? upgrade
           : job.isSite()                            ? building
                                                     : healing;
  }
  // The job must have been offered for help, as its helpers are read without a check. Its plot and
  // its lord's uid together name it, and help() finds it by these two.
  static Value request(Lord& one, const Lord::Job& job) {
    return Value::table({{"uid", job.plot},
                         {"bid", job.plot},
                         {"defId", kindOf(job) == research ? job.what : one.buildings[job.plot]},
                         {"roleUid", one.uid},
                         {"name", one.name},
                         {"helpNumber", job.helpers->size()},
                         {"countHelpNumber", mostHelpers},
                         {"type", kindOf(job)}});
  }
  // Each ally helps once with a job, and ten helpers are the most.
  bool canHelp(const Lord::Job& job) const {
    return job.helpers && std::ssize(*job.helpers) < mostHelpers && !job.helpers->contains(lord.uid);
  }
  void tellHelp() {
    Value asked = Value::list(), own = Value::list();
    for (Lord* ally : allies())
      for (const Lord::Job& job : ally->jobs)
        if (canHelp(job)) asked.push(request(*ally, job));
    for (const Lord::Job& job : lord.jobs)
      if (job.helpers) own.push(request(lord, job));
    lord.tell(MsgType::FAMILY_HELP_LIST, {{"help", asked}, {"behelp", own}});
  }
  /// One of them, or all. Each helper takes off a hundredth, but at least a minute.
  void help(int64_t whom = 0, int64_t plot = 0) {
    // A job of 10 hours is shortened by 6 minutes, one of 30 minutes by a whole minute instead of
    // 18 seconds. The ally's "help" property adds to that: with 0.5 the 6 minutes become 9. With
    // whom as 0, every job that he can help with is meant.
    constexpr int64_t least = minute, part = 100;
    Value done = Value::list();
    for (Lord* ally : allies())
      for (Lord::Job& job : ally->jobs) {
        if (!canHelp(job) || (whom && (ally->uid != whom || job.plot != plot))) continue;
        done.push(request(*ally, job));
        // Entered before the job is shortened, so that canHelp() turns him down the next time.
        job.helpers->insert(lord.uid);
        ally->tell(MsgType::FAMILY_HELP_HINT,
                   {{"name", lord.name}, {"ptype", kindOf(job)}, {"bid", job.plot}});
        ally->shorten(job, int64_t(double(std::max(job.time / part, least)) * (1 + ally->property("help"))));
      }
    lord.tell(MsgType::BULID_HELP_REMOVE, {{"list", done}});
    tellHelp();  // some work has ended without it
    // One deed for the whole round, carrying the number of jobs helped; none if there was nothing
    // to do.
    if (done.size()) lord.did({Deed::helped, 0, int64_t(done.size())});
  }
  void helpAll() {
    help();
    lord.tell(MsgType::FAMILY_HELP_ALL);
  }
  /// His town centre asks again whenever he helps others there.
  void askForHelp(Alliance&, const Value& c) {
    Lord::Job* job = lord.jobOn(c["index"].toInt());
    if (!job || job->end == MsgType::CITY_P_SOLDIER_FINISH) return lord.refuse("TASK_IS_NOT_RUNNING");
    lord.tell(MsgType::FAMILY_HELP, c);
    // Asking again gets its answer but must stop here: a new set of helpers would forget the old
    // ones and let them help twice.
    if (job->helpers) return;
    job->helpers.emplace();
    for (const Lord* ally : allies()) ally->tell(MsgType::FAMILY_HELP_CREATE);
  }

  // ---- captives
  void release(const Lord& captive) {
    land_.capture(captive, 0);
    lord.world.part<Marches>().sendStrangersHome();
  }
  // The ransom can be paid in parts, which add up in the city until the price is reached. Each
  // payment that isn't enough is answered with the new state.
  void payRansom(const Value& c) {
    if (!land_.isCaptive(lord)) return land_.tellCaptor(lord);  // he is free already
    const int64_t food = c["food"].toInt(), wood = c["wood"].toInt(), stone = c["stone"].toInt(),
                  gold = c["gold"].toInt();
    if (!lord.pay({{FOOD, food}, {WOOD, wood}, {STONE, stone}, {GOLD, gold}})) return;
    City& city = land_.cities.at(lord.uid);
    // Gold counts double: 100 food, 50 wood and 25 gold make 200.
    city.ransom += food + wood + stone + 2 * gold;
    if (city.ransom < City::ransomPrice) return land_.tellCaptor(lord);
    // Fetched before release(), which clears the captor in the city. The alliance that holds a
    // captive has to exist, as the pointer isn't checked.
    Alliance& captor = *alliances_.find(city.captor);
    release(lord);
    captor.note(LOG_FREED, {lord.name, allianceOf(lord) ? lord.familyName : Value("tid90627")});
    for (Lord* member : alliances_.members(captor))
      if (leadsAlliance(rankOf(*member))) mailTo(*member, notice("tid94657", "tid94658@" + lord.name));
  }
  /// A captive has to live elsewhere, and is free there.
  void exile(const Alliance&, const Value& c) {
    Lord* captive = lord.world.lord(c["uid"].toInt());
    // The city is looked for before at() below, which would throw for a lord without one.
    if (!captive || !land_.cities.contains(captive->uid) || !land_.isCaptiveOf(*captive, lord))
      return lord.refuse("NOT_CAPTIVE");
    constexpr int64_t away = 60;
    const Tile home = land_.cities.at(captive->uid).tile;
    // The new site is sought 60 tiles away along y, in the direction of the throne's row and
    // perhaps beyond it: with the throne at y 100, a city at 130 goes near 70 and one at 80 near
    // 140.
    lord.world.part<Marches>().moveCity(
        *captive, land_.siteNear({home.x, home.y > Kingdom::throne.y ? home.y - away : home.y + away}));
    release(*captive);
    captive->tell(MsgType::MSG_BE_EXILE);
    lord.tell(MsgType::MSG_EXILE);
  }

  // Nothing else needs keeping here, since alliances and captives aren't this feature's own.
  void keep(Memory& memory) override { memory("mayJoinAt", mayJoinAt_); }
  Land& land_ = lord.world.part<Land>();
  int64_t mayJoinAt_ = 0;  // another alliance, once he has left one
};

const Registered<Membership> membership;

}  // namespace

// Tells the alliance before its members, and nothing to a lord who has none.
void tellAlliance(Lord& lord) {
  const Alliance* own = lord.world.part<Alliances>().of(lord);
  if (!own) return;
  lord.feature<Membership>().tellAlliance(*own);
  lord.feature<Membership>().tellMembers(*own);
}

// The captor is the uid of an alliance, not of a lord. Members who aren't at home are passed over.
void tellCaptives(World& world, int64_t captor) {
  Alliances& alliances = world.part<Alliances>();
  if (const Alliance* own = alliances.find(captor))
    for (Lord* member : alliances.members(*own))
      if (member->home) member->feature<Membership>().tellCaptives(*own);
}
