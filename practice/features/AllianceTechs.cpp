// What the alliance researches: its members give for a level, a leader starts it, and all may speed it up.
#include "practice/features/AllianceTechs.h"

#include <algorithm>

#include "practice/Activity.h"
#include "practice/Alliances.h"
#include "practice/tables.h"
#include "tables/formulas.h"

namespace {

constexpr int64_t researchTime = 3;  // what gems pay for
// Each gift adds twenty minutes to the wait, and a lord is turned away only once four hours or
// more are left. Twelve gifts at one instant reach that limit; as soon as a moment of it has run
// off, another is taken.
constexpr int64_t cooldownOfGift = 20 * minute, longestRest = 4 * hour;

// Progress lies with the alliance, as one entry for each technology, while a running study is a
// job of the member who began it. So give() and study() change own.techs, and studyOf() searches
// the jobs of all members to learn whether something is under way. next() decides which level is
// being paid for, and give(), study() and isAnyPaid() all rely on it. A lord keeps only his own
// wait, his count of gifts and his speed-ups of the day.
class AllianceTechs final : public AllianceFeature {
 public:
  explicit AllianceTechs(Lord& owner) : AllianceFeature(owner) {
    using enum MsgType;
    // The result is dropped, because tellTechs() builds the list from the alliance's own entries.
    lord.takeFromAccount(FAMILY_TECH);
    if (const Value known = lord.takeFromAccount(FAMILY_TECH_GIVEN))
      lord.purse[CONTRIBUTION] = known["gongxian"].toInt();
    from(MEMBER, FAMILY_TECH, &AllianceTechs::tellAll);
    on(FAMILY_TECH_CLEAR_TIME, &AllianceTechs::rest);
    from(MEMBER, FAMILY_TECH_GIVEN, &AllianceTechs::give);
    from(VICE_CHIEF, FAMILY_TECH_UPDATING, &AllianceTechs::study);
    from(VICE_CHIEF, FAMILY_TECH_UPDATING_SPEED, &AllianceTechs::finish);
    from(MEMBER, ALLIANCE_TECH_SPEED_UP, &AllianceTechs::speedUp);
    from(MEMBER, MSG_ALLIANCE_TECH_TAG, &AllianceTechs::recommend);
    // Asked anew each time, so it follows both his rank and the state of the techs.
    lord.gifts["up_tech"] = [this] { return leadsAlliance(rankOf(lord)) && isAnyPaid(); };
  }
  void signIn() override {
    tellTechs();
    tellGiven();
  }

  void newDay() override { speedUps_ = mostSpeedUps; }
  void tellGiven() const {
    lord.tell(MsgType::FAMILY_TECH_GIVEN,
              {{"countDown", leftUntil(mayGiveAt_)}, {"gongxian", lord.owned(CONTRIBUTION)}});
  }

 private:
  static constexpr int64_t mostSpeedUps = 10;
  using Tech = Alliance::Tech;

  /// All members; leaders may have something to start now, or no longer.
  void tell(const Alliance& own, MsgType type, const Value& content) const {
    // The gifts are looked at after the change that is being told, since "up_tech" depends on
    // points and running studies.
    for (Lord* member : alliances_.members(own)) {
      member->tell(type, content);
      lookForGifts(*member);
    }
  }

  // The techs and the gift state go to this lord alone, but tellStudies() in between reaches every
  // member.
  void tellAll(const Alliance&) const {
    tellTechs();
    tellStudies();
    tellGiven();
  }
  void tellTechs() const {
    Value list = Value::list();
    // Without an alliance an empty list is still sent.
    if (const Alliance* own = alliances_.of(lord))
      for (const auto& [techid, tech] : own->techs) list.push(entry(tech));
    lord.tell(MsgType::FAMILY_TECH, {{"list", list}});
    lord.tell(MsgType::ALLIANCE_TECH_SPEED_UP_TIMES_LEFT, {{"cTimes", speedUps_}});
  }
  /// Each is the work of the member who has begun it.
  void tellStudies() const {
    const Alliance* own = alliances_.of(lord);
    if (!own) return;
    Value list = Value::list();
    for (const Lord* member : alliances_.members(*own)) {
      const Value running = member->running(MsgType::FAMILY_FINISH_UPDATING);
      for (const Value& study : running.items()) list.push(study);
    }
    tell(*own, MsgType::FAMILY_TECH_UPDATING,
         Value::table({{"list", list}, {"markTechId", own->recommended}}));
  }
  static Value entry(const Tech& tech) {
    return Value::table({{"id", tech.id}, {"active", tech.active ? 1 : 0}, {"point", tech.point}});
  }
  /// The row of the level that comes next.
  static const Value& next(const Alliance& own, int64_t techid) {
    // A technology without an entry starts at its first row, 9701 for 97. One that is not yet
    // active is still being paid for at its present row; an active one moves on to "nextid".
    // Callers test the row before they use it, as there may be no further level.
    const auto tech = own.techs.find(techid);
    if (tech == own.techs.end()) return row("tech_family", techid * 100 + 1);
    const Value& present = row("tech_family", tech->second.id);
    return tech->second.active ? row("tech_family", present["nextid"].toInt()) : present;
  }

  /// Something waits for a leader to start it.
  bool isAnyPaid() const {
    const Alliance* own = alliances_.of(lord);
    // A level counts as paid when its points are full and no member is studying it yet.
    return own && std::ranges::any_of(own->techs, [&](const auto& tech) {
             const Value& level = next(*own, tech.first);
             return level && tech.second.point >= level["point"].toInt() && !studyOf(tech.first);
           });
  }
  /// Others have to be in force first: "97:5,98:5", with their levels.
  static bool isOpen(const Alliance& own, const Value& level) {
    // With "97:5", technology 97 must be active at level 5 or higher. An empty list asks for
    // nothing, so the level is open.
    return std::ranges::all_of(contentsOf(level["needtekId"]), [&own](const auto& need) {
      const auto tech = own.techs.find(need.first);
      return tech != own.techs.end() && tech->second.active &&
             row("tech_family", tech->second.id)["level"].toInt() >= need.second;
    });
  }

  int64_t contributionOf(const Value& level) const {
    return contributionFor(level, lord.property("LianMengMetalAdd"));
  }
  // All refusals come before the payment, and nothing of the alliance or of his wait changes until
  // it has succeeded.
  void give(Alliance& own, const Value& c) {
    const int64_t techid = c["techId"].toInt();
    if (leftUntil(mayGiveAt_) >= longestRest) return lord.refuse("FAMILY_TECH_UPRESOURCE_COUNTDOWN");
    const Value& level = next(own, techid);
    const Resource* resource = findResource(c["resourceId"].toInt());
    if (!level || !resource || !isOpen(own, level)) return lord.refuse("FAMILY_TECH_UNLOCK");
    // Points are closed while the level is studied, and once they are full.
    if (const auto tech = own.techs.find(techid);
        studyOf(techid) || (tech != own.techs.end() && tech->second.point >= level["point"].toInt()))
      return lord.refuse("FAMILY_TECH_UPING");
    if (!lord.pay({{resource->id, level[resource->name].toInt()}})) return;
    // Every third gift counts three times. The count is kept between sessions, so gifts 3, 6 and 9
    // are the big ones; with a "getpoint" of 10 they bring 30 points.
    constexpr int64_t times[] = {1, 1, 3};
    const int64_t bet = times[gifts_++ % std::size(times)], points = level["getpoint"].toInt() * bet;
    // An existing entry is left as it is, so a level in force stays active while points for the
    // next one gather on it.
    auto& tech = own.techs.try_emplace(techid, Tech{level["id"].toInt()}).first->second;
    // What exceeds the need of the level is lost to it: 95 of 100 and a gift of 30 make 100. The
    // alliance's total below still grows by the full 30.
    tech.point = std::min(tech.point + points, level["point"].toInt());
    // The wait is added to what is left of the old one: 50 minutes become 70, while a wait that is
    // over starts again at 20.
    mayGiveAt_ = std::max(mayGiveAt_, serverNow()) + cooldownOfGift;
    // Read before the total grows, so that a rise can be noticed and noted.
    const int64_t before = own.level();
    own.given += points;
    if (own.level() > before) own.note(LOG_NEW_LEVEL, {});
    // The cap is that of the level after this gift, so it has to follow the change of the total.
    own.points = std::min(own.points + bet, row("family_base", own.level())["maxPolicy"].toInt());
    lord.give({{CONTRIBUTION, contributionOf(level)}});  // members are told, and see that it has grown
    tell(own, MsgType::UPDATE_FAMILY_TECH, entry(tech));
    lord.tell(MsgType::FAMILY_TECH_GIVEN_BET, {{"bet", bet}, {"point", points}});
    lord.did({Deed::donated});
  }

  /// He may give again at once.
  void rest() {
    if (!lord.pay({{GEMS, 20}})) return;
    // Zero lies in the past, so the next gift starts a fresh wait of twenty minutes.
    mayGiveAt_ = 0;
    lord.tell(MsgType::FAMILY_TECH_CLEAR_TIME);
  }
  /// Leaders do, and every member while it is studied.
  void recommend(Alliance& own, const Value& c) {
    // The number is that of a row, not of a technology, hence the lookup of "techid" below. Zero
    // takes the mark away, and the right to do so is judged by the one marked now.
    const int64_t wanted = c["techid"].toInt(), id = wanted ? wanted : own.recommended;
    if (!leadsAlliance(rankOf(lord)) && !studyOf(row("tech_family", id)["techid"].toInt()))
      return lord.refuse("FAMILY_NOT_DEGREE");
    own.recommended = wanted;
    tell(own, MsgType::MSG_ALLIANCE_TECH_TAG, Value::table({{"techid", own.recommended}}));
  }

  void study(Alliance& own, const Value& c) {
    const int64_t techid = c["techId"].toInt();
    const bool atOnce = c["quick"].toBool();
    const Value& level = next(own, techid);
    const int64_t id = level["id"].toInt();
    const auto tech = own.techs.find(techid);
    if (studyOf(techid)) return lord.refuse("FAMILY_TECH_UPING");
    if (!level || tech == own.techs.end() || tech->second.point < level["point"].toInt())
      return lord.refuse("FAMILY_TECH_POINT_NOT_ENOUGH");
    const double seconds = level["time"].toNumber();
    // No resources are asked for, as the gifts have already filled the level; gems pay for the
    // time alone.
    if (atOnce && !lord.payAtOnce({}, researchTime, seconds)) return;
    own.note(LOG_RESEARCH_BEGUN, {nameOf("tech_family", techid)});
    // The job keeps the alliance's uid and looks it up at the end, because the alliance may be
    // gone by then. The level is held by reference to its table row, which has to outlive the job.
    // Setting the entry to that row, active and with no points, makes next() move on; members are
    // recounted only after that.
    lord.schedule(
        {.end = MsgType::FAMILY_FINISH_UPDATING,
         .time = atOnce ? 0 : int64_t(1000 * secondsOfAllianceStudy(level, lord.property("GuildTechTime"))),
         .what = id,
         .content = Value::table({{"id", id}}),
         .done = [this, uid = own.uid, techid, &level](const Lord::Job& job) {
           Alliance* alliance = alliances_.find(uid);
           if (!alliance) return;
           alliance->techs[techid] = {level["id"].toInt(), true, 0};
           alliance->note(LOG_RESEARCH_DONE, {nameOf("tech_family", techid), level["level"]});
           tell(*alliance, job.end, Value::table({{"id", level["id"]}, {"point", 0}}));
           for (Lord* member : alliances_.members(*alliance)) member->recount();
         }});
    // A study done at once is announced by its end, so there is nothing running to show.
    if (!atOnce) tellStudies();
  }

  // The lord must be in an alliance, as it is used unchecked. The pointer leads into a member's
  // list of jobs, so use it before that list changes.
  Lord::Job* studyOf(int64_t techid) const {
    for (Lord* member : alliances_.members(*alliances_.of(lord)))
      for (Lord::Job& job : member->jobs)
        if (job.end == MsgType::FAMILY_FINISH_UPDATING &&
            row("tech_family", job.what)["techid"].toInt() == techid)
          return &job;
    return nullptr;
  }
  void finish(Alliance&, const Value& c) {
    Lord::Job* job = studyOf(c["techId"].toInt());
    if (!job) return lord.refuse("TASK_IS_NOT_RUNNING");
    // The price follows the time still left, turned from milliseconds into seconds. An end at zero
    // makes the job overdue, and its own completion does the rest.
    if (lord.payAtOnce({}, researchTime, double(job->left()) / 1000)) job->until = 0;
  }
  void speedUp(Alliance&, const Value& c) {
    Lord::Job* job = studyOf(c["techId"].toInt());
    const Resource* resource = findResource(c["rid"].toInt());
    if (!job || !resource || speedUps_ == 0) return lord.refuse("TASK_IS_NOT_RUNNING");
    const Value& level = row("tech_family", job->what);
    if (!lord.pay({{resource->id, level[resource->name].toInt()}})) return;
    --speedUps_;
    // The row gives seconds and the job counts milliseconds: 600 takes 600000 off. The end may
    // thereby fall before now.
    job->until -= level["timeshort"].toInt() * 1000;
    lord.give({{CONTRIBUTION, contributionOf(level)}});
    lord.tell(MsgType::ALLIANCE_TECH_SPEED_UP,
              {{"gongxian", contributionOf(level)}, {"timeshort", level["timeshort"]}});
    lord.tell(MsgType::ALLIANCE_TECH_SPEED_UP_TIMES_LEFT, {{"cTimes", speedUps_}});
    tellStudies();
  }

  void keep(Memory& memory) override {
    memory("mayGiveAt", mayGiveAt_)("gifts", gifts_)("speedUps", speedUps_);
  }
  int64_t mayGiveAt_ = 0, gifts_ = 0, speedUps_ = mostSpeedUps;
};

const Registered<AllianceTechs> allianceTechs;

}  // namespace

// Lets other features report a changed contribution without knowing the class; the alliance's view
// of the member is refreshed too.
void tellContribution(Lord& lord) {
  lord.feature<AllianceTechs>().tellGiven();
  lord.world.part<Alliances>().changedMember(lord);
}
