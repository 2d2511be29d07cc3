// What the alliance researches: its members give for a level, a leader starts it, and all may speed it up.
#include <algorithm>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t researchTime = 3;  // what gems pay for
constexpr int64_t cooldownOfGift = 20 * 60'000;

class AllianceTechs final : public Feature {
 public:
  explicit AllianceTechs(Lord& lord) : Feature(lord) {
    using enum MsgType;
    const Value techs = lord.takeFromAccount(FAMILY_TECH);
    for (const Value& tech : techs["list"].items())
      techs_[row("tech_family", tech["id"].toInt())["techid"].toInt()] = {
          tech["id"].toInt(), tech["active"].toBool(), tech["point"].toInt()};
    lord.give({{CONTRIBUTION, lord.takeFromAccount(FAMILY_TECH_GIVEN)["gongxian"].toInt()}});
    on(FAMILY_TECH, [this](const Value&) {
      tellTechs();
      tellStudies();
    });
    on(FAMILY_TECH_GIVEN, [this](const Value& c) { give(c); });
    on(FAMILY_TECH_CLEAR_TIME, [this](const Value&) {
      if (!this->lord.pay({{GEMS, 20}})) return;
      mayGiveAt_ = 0;
      this->lord.tell(FAMILY_TECH_CLEAR_TIME);
    });
    on(FAMILY_TECH_UPDATING, [this](const Value& c) { study(c["techId"].toInt(), c["quick"].toBool()); });
    on(FAMILY_TECH_UPDATING_SPEED, [this](const Value& c) { finish(c["techId"].toInt()); });
    on(ALLIANCE_TECH_SPEED_UP, [this](const Value& c) { speedUp(c); });
    on(MSG_ALLIANCE_TECH_TAG, [this](const Value& c) {
      recommended_ = c["techid"].toInt();
      this->lord.tell(MSG_ALLIANCE_TECH_TAG, Value::table({{"techid", recommended_}}));
    });
  }
  void signIn() override {
    tellTechs();
    tellGiven();
  }

  void grant(Bonuses& grant) const override {
    if (!lord.info()["familyUid"].toInt()) return;
    for (const auto& [techid, tech] : techs_)
      if (tech.active) grant.addAll(row("tech_family", tech.id)["property"]);
  }

 private:
  struct Tech {
    int64_t id = 0;       // the level in force, or the first one that is given for
    bool active = false;  // it is in force
    int64_t point = 0;    // given for the next level
  };

  void tellTechs() const {
    Value list = Value::list();
    for (const auto& [techid, tech] : techs_) list.push(entry(tech));
    lord.tell(MsgType::FAMILY_TECH, Value::table({{"list", list}}));
    lord.tell(MsgType::ALLIANCE_TECH_SPEED_UP_TIMES_LEFT, Value::table({{"cTimes", speedUps_}}));
  }
  void tellStudies() const {
    lord.tell(MsgType::FAMILY_TECH_UPDATING,
              Value::table(
                  {{"list", lord.running(MsgType::FAMILY_FINISH_UPDATING)}, {"markTechId", recommended_}}));
  }
  void tellGiven() const {
    lord.tell(MsgType::FAMILY_TECH_GIVEN,
              Value::table({{"countDown", std::max<int64_t>(mayGiveAt_ - serverNow(), 0)},
                            {"gongxian", lord.owned(CONTRIBUTION)}}));
  }
  static Value entry(const Tech& tech) {
    return Value::table({{"id", tech.id}, {"active", tech.active ? 1 : 0}, {"point", tech.point}});
  }
  /// The row of the level that comes next.
  const Value& next(int64_t techid) const {
    const auto tech = techs_.find(techid);
    if (tech == techs_.end()) return row("tech_family", techid * 100 + 1);
    const Value& present = row("tech_family", tech->second.id);
    return tech->second.active ? row("tech_family", present["nextid"].toInt()) : present;
  }

  void give(const Value& c) {
    const int64_t techid = c["techId"].toInt();
    const Value& level = next(techid);
    if (!level || !lord.pay({{c["resourceId"].toInt(), c["num"].toInt()}})) return;
    constexpr int64_t times[] = {1, 1, 3};
    const int64_t bet = times[gifts_++ % std::size(times)], points = level["getpoint"].toInt() * bet * 10;
    auto& tech = techs_.try_emplace(techid, Tech{level["id"].toInt()}).first->second;
    tech.point = std::min(tech.point + points, level["point"].toInt());
    lord.give({{CONTRIBUTION, level["getgongxian"].toInt()}});
    mayGiveAt_ = std::max(mayGiveAt_, serverNow()) + cooldownOfGift;
    lord.tell(MsgType::UPDATE_FAMILY_TECH, entry(tech));
    tellGiven();
    lord.tell(MsgType::FAMILY_TECH_GIVEN_BET, Value::table({{"bet", bet}, {"point", points}}));
    lord.did({Deed::donated});
  }

  void study(int64_t techid, bool atOnce) {
    const Value& level = next(techid);
    const int64_t id = level["id"].toInt();
    if (!level || techs_[techid].point < level["point"].toInt()) return lord.refuse("LEVEL_NOT_ENOUGH");
    const double seconds = level["time"].toNumber();
    if (atOnce && !lord.payAtOnce({}, researchTime, seconds)) return;
    lord.begin({.end = MsgType::FAMILY_FINISH_UPDATING,
                .time = atOnce ? 0 : int64_t(seconds * 1000),
                .content = Value::table({{"id", id}}),
                .done = [this, techid, id](const Lord::Job& job) {
                  techs_[techid] = {id, true, 0};
                  lord.recount();
                  lord.tell(job.end, Value::table({{"id", id}, {"point", 0}}));
                }});
    if (!atOnce) tellStudies();
  }

  Lord::Job* studyOf(int64_t techid) {
    const auto job = std::ranges::find_if(lord.jobs, [&](const Lord::Job& one) {
      return one.end == MsgType::FAMILY_FINISH_UPDATING &&
             row("tech_family", one.content["id"].toInt())["techid"].toInt() == techid;
    });
    return job == lord.jobs.end() ? nullptr : &*job;
  }
  void finish(int64_t techid) {
    Lord::Job* job = studyOf(techid);
    if (job && lord.payAtOnce({}, researchTime, double(job->left()) / 1000)) job->until = 0;
  }
  void speedUp(const Value& c) {
    Lord::Job* job = studyOf(c["techId"].toInt());
    if (!job || speedUps_ == 0 || !lord.pay({{c["rid"].toInt(), c["rAmount"].toInt()}})) return;
    const Value& level = row("tech_family", job->content["id"].toInt());
    --speedUps_;
    job->until -= level["timeshort"].toInt() * 1000;
    lord.give({{CONTRIBUTION, level["getgongxian"].toInt()}});
    lord.tell(MsgType::ALLIANCE_TECH_SPEED_UP,
              Value::table({{"gongxian", level["getgongxian"]}, {"timeshort", level["timeshort"]}}));
    lord.tell(MsgType::ALLIANCE_TECH_SPEED_UP_TIMES_LEFT, Value::table({{"cTimes", speedUps_}}));
    tellStudies();
  }

  std::map<int64_t, Tech> techs_;  // by techid
  int64_t mayGiveAt_ = 0, gifts_ = 0, speedUps_ = 10, recommended_ = 0;
};

const Registered<AllianceTechs> registered;

}  // namespace
