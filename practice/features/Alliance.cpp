// Founding an alliance, joining and leading it, and how its members help each other (practice/Alliances.h).
#include <algorithm>

#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/tables.h"

namespace {

constexpr int64_t foundingPrice = 100, invitingPrice = 200;

class Membership final : public AllianceFeature {
 public:
  explicit Membership(Lord& owner) : AllianceFeature(owner) {
    using enum MsgType;
    for (const MsgType old : {FAMILY_INIT, FAMILY_MEMBER, MSG_FAMILY_INIT_MEMBER_LIST})
      lord.takeFromAccount(old);
    // ---- joining
    on(FAMILY_LIST,
       [this](const Value&) { tellAlliances(FAMILY_LIST, [](const Alliance&) { return true; }); });
    on(FAMILY_REQUEST_LIST, [this](const Value&) {
      tellAlliances(FAMILY_REQUEST_LIST,
                    [this](const Alliance& one) { return one.invited.contains(lord.uid); });
    });
    on(FAMILY_APPLY, [this](const Value& c) { apply(alliances_.find(c["uid"].toInt())); });
    on(FAMILY_APPLY_NAME, [this](const Value& c) { apply(alliances_.named(c["name"].toText())); });
    on(FAMILY_AGREE,
       [this](const Value& c) { answer(alliances_.find(c["uid"].toInt()), c["agree"].toBool()); });
    on(FAMILY_CREATE, [this](const Value& c) { found(c); });
    on(ALLIANCE_CD, [this](const Value&) { lord.tell(ALLIANCE_CD, {{"time", 0}}); });
    on(FAMILY_MEMBER_ESC, [this](const Value&) {
      const Alliance* own = alliances_.of(lord);
      if (own && rankOf(lord) != LEADER && isLeaderCaptive(*own)) return lord.refuse("OWNER_CAPTIVE_NOT_ESC");
      lord.tell(FAMILY_MEMBER_ESC, {{"isSuccess", true}});
      alliances_.leave(lord);
    });

    // ---- the alliance
    ofMembers(FAMILY_INIT, [this](Alliance& own, const Value&) { tellAlliance(own); });
    ofLeaders(FAMILY_NOTICE_EDIT, [this](Alliance& own, const Value& c) {
      rename(own, c["type"].toInt(), c["content"].toText());
    });
    ofLeaders(ALLIANCE_SETTING_LANGUAGE, [this](Alliance& own, const Value& c) {
      own.language = c["language"].toInt();
      lord.tell(ALLIANCE_SETTING_LANGUAGE, c);
    });
    ofLeaders(ALLIANCE_SETTING_FLAG, [this](Alliance& own, const Value& c) {
      own.flag = c["nationIcon"].toInt();
      lord.tell(ALLIANCE_SETTING_FLAG, c);
    });
    ofLeaders(FAMILY_RECRUIT_OPEN, [this](Alliance& own, const Value& c) {
      own.isOpen = c["recruit"].toInt() == open;
      lord.tell(FAMILY_RECRUIT_OPEN, c);
    });
    ofLeaders(FAMILY_SET_RESTRI, [this](Alliance& own, const Value& c) {
      own.minLevel = c["minLevel"].toInt();
      own.minPower = c["minPower"].toInt();
      lord.tell(FAMILY_SET_RESTRI, {{"isSuccess", true}});
    });
    ofMembers(ALLIANCE_LOG, [this](Alliance& own, const Value&) {
      lord.tell(ALLIANCE_LOG, {{"list", own.log}});
    });
    ofMembers(ALLIANCE_POLICY_LIST,
              [this](Alliance& own, const Value&) { tellPolicies(ALLIANCE_POLICY_LIST, own); });
    ofLeaders(ALLIANCE_POLICY_PUBLISH,
              [this](Alliance& own, const Value& c) { publish(own, c["id"].toInt()); });

    // ---- members, and who may become one
    ofMembers(MSG_FAMILY_INIT_MEMBER_LIST, [this](Alliance& own, const Value&) { tellMembers(own); });
    ofMembers(FAMILY_SET_DEGREE, [this](Alliance& own, const Value& c) {
      appoint(own, lord.world.lord(c["uid"].toInt()), c["degree"].toInt());
    });
    ofLeaders(FAMILY_SET_CANCELL, [this](Alliance& own, const Value&) {
      own.heir = 0;
      tellMembers(own);
    });
    ofMembers(FAMILY_KICK, [this](Alliance&, const Value& c) {
      Lord* member = lord.world.lord(c["uid"].toInt());
      if (!member || !areAllies(*member, lord) || !commands(rankOf(lord), rankOf(*member)))
        return lord.refuse("FAMILY_NOT_DEGREE");
      alliances_.leave(*member, true);
    });
    ofMembers(FAMILY_REQUEST_INIT, [this](Alliance& own, const Value&) { tellCandidates(own); });
    ofMembers(FAMILY_REQUEST, [this](Alliance& own, const Value& c) {
      if (!invite(own, lord.world.lord(c["uid"].toInt()))) return lord.refuse("FAMILY_APPLY_FAILD");
      lord.tell(FAMILY_REQUEST, {{"uid", c["uid"]}, {"status", 1}});
    });
    ofMembers(FAMILY_INVITE_NAME, [this](Alliance& own, const Value& c) {
      const auto known = std::ranges::find_if(
          lord.world.lords, [&](Lord* one) { return one->info()["name"].text() == c["name"].text(); });
      if (known == lord.world.lords.end() || !invite(own, *known)) return lord.refuse("FAMILY_APPLY_FAILD");
      lord.tell(FAMILY_INVITE_NAME, c);
    });
    ofLeaders(FAMILY_INVITE_ALL, [this](Alliance& own, const Value&) {
      if (!lord.pay({{GEMS, invitingPrice}})) return;
      for (Lord* one : lord.world.lords) invite(own, one);
      tellCandidates(own);
    });
    ofMembers(FAMILY_INVITE_LIST, [this](Alliance& own, const Value&) { tellApplicants(lord, own); });
    ofMembers(FAMILY_APPLY_INVITE, [this](Alliance& own, const Value& c) {
      constexpr int64_t accept = 1;
      if (!callsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE");
      Lord* applicant = lord.world.lord(c["uid"].toInt());
      const bool isKnown = own.applicants.erase(c["uid"].toInt()) > 0 && applicant && !allianceOf(*applicant);
      lord.tell(FAMILY_APPLY_INVITE, {{"uid", c["uid"]}});
      if (!isKnown || c["RefuseAggree"].toInt() != accept) return;
      if (!alliances_.hasRoom(own)) return lord.refuse("FAMILY_MAX_PLAYER");
      enter(*applicant, own);
    });
    on(ROLE_VIEW_PLAYER_INFO, [this](const Value& c) {
      Lord* one = lord.world.lord(c["uid"].toInt());
      if (!one) return lord.refuse("PLAYER_NOT_OPEN_WORLD");
      const Value& info = one->info();
      Value card =
          Value::table({{"uid", one->uid}, {"name", info["name"]}, {"fightPower", info["fightPower"]}});
      if (const int64_t rank = rankOf(*one))
        card = with(card, {{"familyName", info["familyName"]}, {"degree", rank}});
      lord.tell(ROLE_VIEW_PLAYER_INFO, card);
    });

    // ---- help
    on(FAMILY_HELP_LIST, [this](const Value&) { tellHelp(); });
    ofMembers(FAMILY_HELP, [this](Alliance&, const Value& c) {
      Lord::Job* job = lord.jobOn(c["index"].toInt());
      if (!job || job->helpers) return lord.refuse("FAMILY_HELP_NOT_TIMES");
      job->helpers.emplace();
      lord.tell(FAMILY_HELP, c);
      for (const Lord* ally : allies()) ally->tell(FAMILY_HELP_CREATE);
    });
    on(FAMILY_SET_HELP, [this](const Value& c) { help(c["roleUid"].toInt(), c["uid"].toInt()); });
    on(FAMILY_HELP_ALL, [this](const Value&) {
      help();
      lord.tell(FAMILY_HELP_ALL);
    });

    // ---- captives
    ofMembers(FAMILY_CAPTIVE_LIST, [this](Alliance& own, const Value&) {
      Value list = Value::list();
      for (const auto& [uid, city] : land_.cities)
        if (city.captor == own.uid)
          list.push(Value::table({{"clv", city.lord->townCentre()["id"]},
                                  {"name", city.lord->info()["name"]},
                                  {"fname", city.lord->info()["familyName"]},
                                  {"landSize", land_.sizeOf(*city.lord)},
                                  {"x", city.tile.x},
                                  {"y", city.tile.y}}));
      lord.tell(FAMILY_CAPTIVE_LIST, {{"list", list}});
    });
    on(FAMILY_CAPTIVE_REVERT, [this](const Value& c) {
      const int64_t food = c["food"].toInt(), wood = c["wood"].toInt(), stone = c["stone"].toInt(),
                    gold = c["gold"].toInt();
      if (!lord.pay({{FOOD, food}, {WOOD, wood}, {STONE, stone}, {GOLD, gold}})) return;
      City& city = land_.cities.at(lord.uid);
      city.ransom += food + wood + stone + 2 * gold;
      if (city.ransom >= City::ransomPrice) city.captor = 0;
      land_.tellCaptor(lord);
    });
  }

  void signIn() override {
    if (land_.cities.at(lord.uid).captor) land_.tellCaptor(lord);
  }
  void grant(Bonuses& grant) const override {
    const Alliance* own = alliances_.of(lord);
    if (!own) return;
    for (const auto& [techid, tech] : own->techs)
      if (tech.active) grant.addAll(row("tech_family", tech.id)["property"]);
    for (const auto& [id, since] : own->published)
      if (serverNow() < since + inForce) grant.addAll(row("family_policy", id)["property"]);
    for (const auto& [uid, city] : land_.cities)  // captives send workers
      if (city.captor == own->uid && city.lord->townCentre()["era"].toInt() > 1) grant.add("farmer", 1);
  }

 private:
  static constexpr int64_t open = 1, closed = 2, inForce = 600'000, aTerm = hour;

  void ofLeaders(MsgType type, Command command) {
    ofMembers(type, [this, command](Alliance& own, const Value& c) {
      leadsAlliance(rankOf(lord)) ? command(own, c) : lord.refuse("FAMILY_NOT_DEGREE");
    });
  }

  static int64_t rankOf(Lord& one) { return one.info()["familyDegree"].toInt(); }
  std::vector<Lord*> allies() const {
    std::vector<Lord*> allies;
    for (Lord* one : lord.world.lords)
      if (one != &lord && areAllies(*one, lord)) allies.push_back(one);
    return allies;
  }

  // ---- what is told
  Value told(const Alliance& one) const {
    const Value& limits = row("family_base", one.level());
    const auto members = alliances_.members(one);
    int64_t viceChiefs = 0, officers = 0;
    for (Lord* member : members) {
      viceChiefs += rankOf(*member) == VICE_CHIEF;
      officers += rankOf(*member) == OFFICER;
    }
    return Value::table({{"uid", one.uid},
                         {"name", one.name},
                         {"shorName", one.shortName},
                         {"ownerName", members.empty() ? Value("") : members[0]->info()["name"]},
                         {"level", one.level()},
                         {"exp", one.exp()},
                         {"levelExp", one.levelExp()},
                         {"power", alliances_.power(one)},
                         {"memberNumber", members.size()},
                         {"maxMember", limits["maxMember"]},
                         {"notice", one.notice},
                         {"language", one.language},
                         {"nationIcon", one.flag},
                         {"recruit", one.isOpen ? open : closed},
                         {"minLevel", one.minLevel},
                         {"minPower", one.minPower},
                         {"depLeader", viceChiefs},
                         {"maxDepLeader", limits["depLeader"]},
                         {"officials", officers},
                         {"maxOfficial", limits["official"]},
                         {"appalyStatus", one.applicants.contains(lord.uid) ? applied : 0}});
  }
  void tellAlliances(MsgType type, const std::function<bool(const Alliance&)>& fits) const {
    Value list = Value::list();
    for (const auto& [uid, one] : alliances_.all)
      if (fits(one)) list.push(told(one));
    lord.tell(type, {{"list", list}, {"type", 0}});
  }
  void tellAlliance(const Alliance& own) {
    lord.tell(MsgType::FAMILY_MEMBER, card(lord));
    lord.tell(MsgType::FAMILY_INIT, told(own));
  }
  /// A member, or who may become one.
  static Value card(Lord& one) {
    const Value& info = one.info();
    return Value::table({{"uid", one.uid},
                         {"name", info["name"]},
                         {"nickName", info["name"]},
                         {"level", info["level"].toInt(1)},
                         {"leve", info["level"].toInt(1)},
                         {"power", info["fightPower"]},
                         {"degree", rankOf(one)},
                         {"contribution", one.owned(CONTRIBUTION)},
                         {"lastlogout", one.lastSeen()},
                         {"x", info["x"]},
                         {"y", info["y"]}});
  }
  void tellMembers(Alliance& own) {
    Value list = Value::list();
    for (Lord* member : alliances_.members(own)) list.push(card(*member));
    lord.tell(MsgType::MSG_FAMILY_INIT_MEMBER_LIST,
              {{"list", list}, {"abdicate", own.heir ? leftUntil(own.handover) : 0}});
  }
  /// Players without an alliance.
  void tellCandidates(const Alliance& own) const {
    Value list = Value::list();
    for (Lord* one : lord.world.lords) {
      if (!one->hasBegun() || allianceOf(*one)) continue;
      list.push(with(card(*one), {{"status", own.invited.contains(one->uid) ? 1 : 0}}));
    }
    lord.tell(MsgType::FAMILY_REQUEST_INIT, {{"list", list}});
  }
  static void tellApplicants(const Lord& reader, const Alliance& own) {
    Value list = Value::list();
    for (const int64_t uid : own.applicants)
      if (Lord* one = reader.world.lord(uid)) list.push(card(*one));
    reader.tell(MsgType::FAMILY_INVITE_LIST, {{"list", list}});
  }

  // ---- joining
  static constexpr int64_t applied = 2;
  bool isLeaderCaptive(const Alliance& alliance) const {
    return land_.isCaptive(*alliances_.members(alliance)[0]);
  }

  void enter(Lord& one, Alliance& alliance) {
    alliances_.join(one, alliance);
    one.did({Deed::joined});
  }
  void apply(Alliance* alliance) {
    if (!alliance || allianceOf(lord)) return lord.refuse("FAMILY_APPLY_FAILD");
    if (land_.isCaptive(lord)) return lord.refuse("CAPTIVE_CANT_ADDINFAMILY");
    if (isLeaderCaptive(*alliance)) return lord.refuse("OWNER_CAPTIVE_NOT_REQUEST");
    if (!alliances_.hasRoom(*alliance)) return lord.refuse("FAMILY_MAX_PLAYER");
    alliance->applicants.insert(lord.uid);
    lord.tell(MsgType::FAMILY_APPLY, {{"uid", alliance->uid}, {"status", applied}});
    if (alliance->isOpen && lord.info()["level"].toInt(1) >= alliance->minLevel &&
        lord.info()["fightPower"].toInt() >= alliance->minPower)
      return enter(lord, *alliance);
    for (Lord* member : alliances_.members(*alliance))
      if (callsAlliance(rankOf(*member))) tellApplicants(*member, *alliance);
  }
  void answer(Alliance* alliance, bool yes) {
    if (!alliance || allianceOf(lord) || !alliance->invited.erase(lord.uid))
      return lord.refuse("FAMILY_APPLY_FAILD");
    if (!yes) return void(lord.hear({MsgType::FAMILY_REQUEST_LIST, {}}));
    alliances_.hasRoom(*alliance) ? enter(lord, *alliance) : lord.refuse("FAMILY_MAX_PLAYER");
  }
  bool invite(Alliance& own, Lord* one) const {
    if (!one || !one->hasBegun() || allianceOf(*one)) return false;
    if (!own.invited.insert(one->uid).second) return true;
    const Value& info = lord.info();
    one->tell(MsgType::FAMILY_REQUEST_LIST, {{"type", 1},
                                             {"uid", own.uid},
                                             {"reqHead", info["head"]},
                                             {"reqDegree", info["familyDegree"]},
                                             {"reqName", info["name"]},
                                             {"reqTitle", info["title"]},
                                             {"list", Value::list({told(own)})}});
    return true;
  }

  void found(const Value& c) {
    const std::string name = c["name"].toText();
    constexpr int64_t badName = 450, tooFewGems = 408;
    const auto refuse = [this](const char* alert, int64_t id) {
      if (alert) lord.refuse(alert);
      lord.tell(MsgType::FAMILY_CREATE_ERROR, {{"alertId", id}});
    };
    if (allianceOf(lord)) return refuse("HAVE_FAMILY", badName);
    if (name.size() < 3 || !isName(name)) return refuse("FAMILY_NAME_NOT_MATCH", badName);
    if (alliances_.named(name)) return refuse("FAMILY_NAME_REPEAT", badName);
    if (!lord.pay({{GEMS, foundingPrice}})) return refuse(nullptr, tooFewGems);
    Alliance& own = alliances_.found(lord, name);
    own.notice = c["notice"].toText();
    own.language = c["language"].toInt();
    own.flag = c["nationIcon"].toInt(1);
    lord.tell(MsgType::FAMILY_CREATE, told(own));
    lord.did({Deed::joined});
  }

  // ---- leading
  void rename(Alliance& own, int64_t what, const std::string& text) {
    enum { ofName = 1, ofShortName, ofNotice };
    constexpr int64_t badName = 450;
    if (what != ofNotice) {
      const Alliance* other = alliances_.named(text);
      if (!isName(text) || (other && other != &own))
        return lord.tell(MsgType::FAMILY_NOT_INFOR_HINT, {{"alertId", badName}});
      if (!lord.pay({{GEMS, what == ofName ? 500 : 200}})) return;
    }
    (what == ofName ? own.name : what == ofShortName ? own.shortName : own.notice) = text;
    if (what != ofNotice) alliances_.renamed(own);
    lord.tell(MsgType::FAMILY_NOTICE_EDIT, {{"notice", true}});
  }
  void appoint(Alliance& own, Lord* member, int64_t rank) {
    const Value now = told(own);
    if (!member || !areAllies(*member, lord) || !commands(rankOf(lord), rankOf(*member)) || rank < LEADER ||
        rank > MEMBER || (rank <= VICE_CHIEF && rankOf(lord) != LEADER) ||
        (rank == VICE_CHIEF && now["depLeader"].toInt() >= now["maxDepLeader"].toInt()) ||
        (rank == OFFICER && now["officials"].toInt() >= now["maxOfficial"].toInt()))
      return lord.refuse("FAMILY_NOT_DEGREE");
    if (rank == LEADER && land_.isCaptive(*member)) return lord.refuse("CAPTIVE_CANT_SETOWNER");
    if (rank == LEADER) {
      handOver(own, *member);
    } else {
      Alliances::note(own, rank < rankOf(*member) ? 3 : 4,
                      {lord.info()["name"], member->info()["name"], std::to_string(rank)});
      alliances_.appoint(*member, rank);
    }
    lord.tell(MsgType::FAMILY_INIT, told(own));
    tellMembers(own);
  }
  /// He can still think better of it.
  void handOver(Alliance& own, const Lord& heir) {
    constexpr int64_t time = 20'000;
    own.heir = heir.uid;
    own.handover = serverNow() + time;
    lord.world.after(time, [this, uid = own.uid, at = own.handover] {
      Alliance* alliance = alliances_.find(uid);
      Lord* next = alliance ? lord.world.lord(alliance->heir) : nullptr;
      if (!next || alliance->handover != at || allianceOf(*next) != uid) return;
      alliance->heir = 0;
      if (allianceOf(lord) == uid) alliances_.appoint(lord, MEMBER);
      alliances_.appoint(*next, LEADER);
    });
  }

  void tellPolicies(MsgType type, const Alliance& own) {
    Value running = Value::list();
    for (const auto& [id, since] : own.published)
      running.push(Value::table({{"defId", id},
                                 {"dTime", leftUntil(since + inForce) / 1000},
                                 {"countdown", leftUntil(since + aTerm) / 1000}}));
    lord.tell(
        type,
        Value::table(
            {{"level", own.level()}, {"degree", rankOf(lord)}, {"policy", own.points}, {"list", running}}));
  }
  void publish(Alliance& own, int64_t id) {
    const Value& policy = row("family_policy", id);
    if (!policy || own.level() < policy["familyLv"].toInt() || own.points < policy["cost"].toInt() ||
        (own.published.contains(id) && serverNow() < own.published[id] + aTerm))
      return lord.refuse("FAMILY_TECH_POINT_NOT_ENOUGH");
    own.points -= policy["cost"].toInt();
    own.published[id] = serverNow();
    Alliances::note(own, 18, {lord.info()["name"], nameOf("family_policy", id)});
    const auto recount = [this, uid = own.uid] {
      if (const Alliance* alliance = alliances_.find(uid))
        for (Lord* member : alliances_.members(*alliance)) member->recount();
    };
    recount();
    lord.world.after(inForce, recount);
    tellPolicies(MsgType::ALLIANCE_POLICY_PUBLISH, own);
  }

  // ---- help: what somebody has asked it for lasts as long as the job
  static constexpr int64_t mostHelpers = 10;
  enum Kind : int64_t { research, upgrade, building, healing };

  static Kind kindOf(const Lord::Job& job) {
    using enum MsgType;
    return job.end == CITY_TECH_FINISH               ? research
           : job.end == CITY_BUILDING_UPLEVEL_FINISH ? upgrade
           : job.isSite()                            ? building
                                                     : healing;
  }
  static Value request(Lord& one, const Lord::Job& job) {
    return Value::table({{"uid", job.plot},
                         {"bid", job.plot},
                         {"defId", kindOf(job) == research ? job.content["techDefId"]
                                                           : row("building", one.buildings[job.plot])["id"]},
                         {"roleUid", one.uid},
                         {"name", one.info()["name"]},
                         {"helpNumber", job.helpers->size()},
                         {"countHelpNumber", mostHelpers},
                         {"type", kindOf(job)}});
  }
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
    constexpr int64_t least = minute, part = 100;
    Value done = Value::list();
    for (Lord* ally : allies())
      for (Lord::Job& job : ally->jobs) {
        if (!canHelp(job) || (whom && (ally->uid != whom || job.plot != plot))) continue;
        done.push(request(*ally, job));
        job.helpers->insert(lord.uid);
        ally->tell(MsgType::FAMILY_HELP_HINT,
                   {{"name", lord.info()["name"]}, {"ptype", kindOf(job)}, {"bid", job.plot}});
        ally->shorten(job, int64_t(double(std::max(job.time / part, least)) * (1 + ally->property("help"))));
      }
    lord.tell(MsgType::BULID_HELP_REMOVE, {{"list", done}});
    if (done.size()) lord.did({Deed::helped, 0, int64_t(done.size())});
  }

  Land& land_ = lord.world.part<Land>();
};

const Registered<Membership> membership;

}  // namespace
