// The alliances of a server and all that their members share. Who is a member, and with what rank, each
// lord's own Role says.
#pragma once

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "practice/Feature.h"
#include "practice/Land.h"
#include "tables/alliance.h"

struct Alliance {
  int64_t uid;
  std::string name, shortName, notice = {};
  int64_t language = 0, flag = 1;
  bool isOpen = false;  // takes everybody at once who has that:
  int64_t minLevel = 0, minPower = 0;
  std::set<int64_t> applicants = {}, invited = {};  // lords
  int64_t heir = 0, handover = 0;                   // who gets the lead, and when
  struct Event {
    int64_t kind = 0, time = 0;  // a row of union_log, and seconds
    std::vector<Value> words = {};
    Value told() const { return Value::table({{"id", kind}, {"time", time}, {"info", Value::list(words)}}); }
    void keep(Memory& memory) { memory("kind", kind)("time", time)("words", words); }
  };
  std::deque<Event> log = {};  // the newest first
  void note(AllianceEvent kind, std::vector<Value> words);

  int64_t points = 100;                       // for policies
  std::map<int64_t, int64_t> published = {};  // when which policy was
  static constexpr int64_t inForce = 600'000;

  struct Tech {
    int64_t id = 0;       // the level in force, or the first one that is given for
    bool active = false;  // it is in force
    int64_t point = 0;    // given for the next level
    void keep(Memory& memory) { memory("id", id)("active", active)("point", point); }
  };
  std::map<int64_t, Tech> techs = {};  // by techid
  /// What those in force bring.
  Bonuses learnt() const;
  int64_t recommended = 0;
  int64_t given = 0;  // so far, by which it grows

  int64_t level() const;
  int64_t mostMembers() const;
  /// Given since it has reached its level, and what takes it to the next one.
  int64_t exp() const { return given - pointsOfLevel * level() * (level() - 1) / 2; }
  int64_t levelExp() const { return pointsOfLevel * level(); }
  static constexpr int64_t pointsOfLevel = 5'000;
  void keep(Memory& memory) {
    memory("uid", uid)("name", name)("shortName", shortName)("notice", notice)("language", language);
    memory("flag", flag)("open", isOpen)("minLevel", minLevel)("minPower", minPower)("invited", invited);
    memory("applicants", applicants)("log", log)("points", points)("published", published)("techs", techs);
    memory("recommended", recommended)("given", given);
  }
};

class Alliances {
 public:
  explicit Alliances(World& world) : world_(world) {}

  std::map<int64_t, Alliance> all;
  /// Null for a number that none has.
  Alliance* find(int64_t uid);
  /// Null: in none.
  Alliance* of(const Lord& lord);
  /// 0: he is in none.
  int64_t flagOf(const Lord& lord);
  /// Null for a name that is free, long or short.
  Alliance* named(const std::string& name);
  /// The leader first.
  std::vector<Lord*> members(const Alliance& alliance) const;
  /// Of all of them.
  int64_t power(const Alliance& alliance) const;
  bool hasRoom(const Alliance& alliance) const;

  Alliance& found(Lord& leader, const std::string& name);
  void join(Lord& lord, Alliance& alliance);
  /// He goes, or is sent away.
  void leave(Lord& lord, bool isSent = false);
  void appoint(Lord& lord, int64_t rank);
  /// He has his answer, or one from elsewhere.
  void forgetApplicant(Alliance& alliance, const Lord& lord) const;
  /// Members who look at it see it change, but for the one whom somebody else tells.
  void changed(const Alliance& alliance, const Lord* by = nullptr) const;
  /// The same of a lord, if he is in one.
  void changedMember(const Lord& lord);
  /// Their names are others now.
  void renamed(const Alliance& alliance);
  void keep(Memory& memory) { memory("all", all)("last", last_); }

 private:
  void place(Lord& lord, const Alliance* alliance, int64_t rank, bool isSent = false);
  void goOn(Alliance& alliance, Lord& without);
  void dissolve(const Alliance& alliance, Lord& last);

  World& world_;
  int64_t last_ = 0;
};

/// A feature of which only members can order something.
class AllianceFeature : public Feature {
 public:
  using Feature::Feature;

 protected:
  /// An order that members give from that rank on up.
  template <class T, class Function>
  void from(AllianceRank lowest, MsgType type, Function T::*order) {
    on(type, [this, lowest, order](const Value& c) {
      Alliance* own = alliances_.of(lord);
      if (!own) return lord.refuse("NOT_HAVE_FAMILY");
      rankOf(lord) <= lowest ? call(order, c, *own) : lord.refuse("FAMILY_NOT_DEGREE");
    });
  }

  Alliances& alliances_ = lord.world.part<Alliances>();
};
