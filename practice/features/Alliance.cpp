// Alliances: those that a lord may join, and his own, with members who come and go as he says.
#include <fmt/format.h>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/alliance.h"

namespace {

constexpr int64_t foundingPrice = 100, invitingPrice = 200, ownAlliance = 9001;

struct Player {
  const char* name;
  int64_t level, power;
};
constexpr Player players[] = {
    {"Isolde", 21, 912'400}, {"Tovar", 24, 1'204'800}, {"Kenji", 19, 640'100}, {"Maren", 17, 420'900},
    {"Odo", 15, 301'200},    {"Sanna", 22, 980'300},   {"Radek", 12, 154'700}, {"Liv", 14, 260'000},
    {"Bram", 11, 122'500},   {"Yuna", 18, 511'600},    {"Itzel", 16, 377'000}, {"Ansel", 9, 64'200},
    {"Greta", 13, 201'300},  {"Pavel", 10, 88'100},    {"Ylva", 20, 733'900},  {"Dario", 8, 41'700},
    {"Noor", 12, 149'000},   {"Elin", 7, 30'400},      {"Marek", 15, 288'800}, {"Tomas", 6, 21'100}};
constexpr int64_t members = 12;  // those after them apply, and the last are without an alliance
constexpr int64_t applicants = 15;

struct Other {
  const char* name;
  const char* shortName;
  int64_t level, members, power, language;
  bool open;  // takes everybody at once
};
constexpr Other others[] = {{"Oakheart", "OAK", 8, 54, 24'150'000, 1, false},
                            {"Silver Tide", "TID", 6, 41, 15'820'000, 1, true},
                            {"Winter Wolves", "WLF", 10, 70, 38'400'000, 0, false},
                            {"Sun Road", "SUN", 4, 23, 6'100'000, 2, false},
                            {"红叶", "RED", 5, 30, 9'700'000, 3, false}};

class Alliance final : public Feature {
 public:
  explicit Alliance(Lord& lord) : Feature(lord) {
    lord.takeFromAccount(MsgType::MSG_FAMILY_INIT_MEMBER_LIST);
    using enum MsgType;
    // ---- joining
    on(FAMILY_LIST, [this](const Value&) { tellOthers(FAMILY_LIST, std::size(others)); });
    on(FAMILY_REQUEST_LIST, [this](const Value&) { tellOthers(FAMILY_REQUEST_LIST, isMember() ? 0 : 2); });
    on(FAMILY_APPLY, [this](const Value& c) { apply(c["uid"].toInt() - 1); });
    on(FAMILY_APPLY_NAME, [this](const Value& c) {
      apply(std::ranges::find(others, c["name"].toText(), &Other::name) - others);
    });
    on(FAMILY_AGREE, [this](const Value& c) { agree(c["uid"].toInt() - 1, c["agree"].toBool()); });
    on(FAMILY_CREATE, [this](const Value& c) { found(c); });
    answer(ALLIANCE_CD, [](const Value&) { return Value::table({{"time", 0}}); });
    on(FAMILY_MEMBER_ESC, [this](const Value&) {
      this->lord.tell(FAMILY_MEMBER_ESC, Value::table({{"isSuccess", true}}));
      enter({});
    });

    // ---- the alliance
    on(FAMILY_INIT, [this](const Value&) { tellAlliance(); });
    on(FAMILY_NOTICE_EDIT, [this](const Value& c) { rename(c["type"].toInt(), c["content"].toText()); });
    on(ALLIANCE_SETTING_LANGUAGE, [this](const Value& c) { set(ALLIANCE_SETTING_LANGUAGE, "language", c); });
    on(ALLIANCE_SETTING_FLAG, [this](const Value& c) { set(ALLIANCE_SETTING_FLAG, "nationIcon", c); });
    on(FAMILY_RECRUIT_OPEN, [this](const Value& c) { set(FAMILY_RECRUIT_OPEN, "recruit", c); });
    on(FAMILY_SET_RESTRI, [this](const Value& c) {
      for (const char* limit : {"minLevel", "minPower"}) alliance_.set(limit, c[limit]);
      this->lord.tell(FAMILY_SET_RESTRI, Value::table({{"isSuccess", true}}));
    });
    answer(ALLIANCE_LOG, [this](const Value&) { return Value::table({{"list", log_}}); });
    answer(ALLIANCE_POLICY_LIST, [this](const Value&) { return policies(); });
    on(ALLIANCE_POLICY_PUBLISH, [this](const Value& c) { publish(c["id"].toInt()); });

    // ---- members, and who may become one
    on(MSG_FAMILY_INIT_MEMBER_LIST, [this](const Value&) { tellMembers(); });
    on(FAMILY_SET_DEGREE, [this](const Value& c) { appoint(c["uid"].toInt(), c["degree"].toInt()); });
    on(FAMILY_SET_CANCELL, [this](const Value&) {
      heir_ = 0;
      tellMembers();
    });
    on(FAMILY_KICK, [this](const Value& c) {
      members_.erase(c["uid"].toInt());
      note(11, {nameOf(c["uid"].toInt())});
      this->lord.tell(MSG_FAMILY_UPDATA_MEMBER_LIST, Value::table({{"uid", c["uid"]}}));
    });
    answer(FAMILY_REQUEST_INIT, [this](const Value&) { return listOf(applicants, std::size(players)); });
    answer(FAMILY_REQUEST, [this](const Value& c) {
      invited_.insert(c["uid"].toInt());
      return Value::table({{"uid", c["uid"]}, {"status", 1}});
    });
    answer(FAMILY_INVITE_NAME, [](const Value& c) { return c; });
    on(FAMILY_INVITE_ALL, [this](const Value&) {
      if (!this->lord.pay({{GEMS, invitingPrice}})) return;
      for (size_t i = applicants; i < std::size(players); i++) invited_.insert(uidOf(i));
      this->lord.tell(FAMILY_REQUEST_INIT, listOf(applicants, std::size(players)));
    });
    answer(FAMILY_INVITE_LIST, [this](const Value&) { return listOf(members, applicants); });
    on(FAMILY_APPLY_INVITE, [this](const Value& c) {
      constexpr int64_t accept = 1;
      const int64_t uid = c["uid"].toInt();
      answered_.insert(uid);
      if (c["RefuseAggree"].toInt() == accept) {
        members_[uid] = MEMBER;
        note(2, {nameOf(uid)});
      }
      this->lord.tell(FAMILY_APPLY_INVITE, Value::table({{"uid", uid}}));
    });
    answer(ROLE_VIEW_PLAYER_INFO, [this](const Value& c) {
      const int64_t uid = c["uid"].toInt();
      for (Lord* other : this->lord.others())
        if (other->uid == uid) return other->info();
      return Value::table({{"name", nameOf(uid)},
                           {"fightPower", uid == this->lord.uid ? this->lord.info()["fightPower"].toInt()
                                                                : playerOf(uid).power},
                           {"familyName", alliance_["name"].toText("Silver Tide")},
                           {"degree", members_.contains(uid) ? members_.at(uid) : int64_t(MEMBER)}});
    });

    // ---- help
    on(FAMILY_HELP_LIST, [this](const Value&) { tellHelp(); });
    on(FAMILY_HELP, [this](const Value& c) {
      const Lord::Job* job = this->lord.jobOn(c["index"].toInt());
      own_.push(Value::table({{"uid", c["index"]},
                              {"defId", this->lord.building(c["index"].toInt())["id"]},
                              {"roleUid", this->lord.uid},
                              {"name", this->lord.info()["name"]},
                              {"helpNumber", 3},
                              {"countHelpNumber", 10},
                              {"type", job && job->end == CITY_TECH_FINISH ? 0 : 1}}));
      this->lord.tell(FAMILY_HELP, Value::table({{"index", c["index"]}}));
    });
    on(FAMILY_SET_HELP, [this](const Value& c) { help(c); });
    on(FAMILY_HELP_ALL, [this](const Value&) {
      help({});
      this->lord.tell(FAMILY_HELP_ALL);
    });

    // ---- captives
    answer(FAMILY_CAPTIVE_LIST, [this](const Value&) {
      Value list = Value::list();
      for (size_t i = 0; isMember() && i < 4; i++)
        list.push(Value::table({{"clv", 10'104 + int64_t(i) * 7},
                                {"name", std::array{"Vilgard", "Ysolde", "Harun", "Zofia"}[i]},
                                {"fname", i % 2 ? "" : "Winter Wolves"},
                                {"landSize", 40 + int64_t(i) * 33},
                                {"x", 590 + int64_t(i) * 9},
                                {"y", 470 + int64_t(i) * 5}}));
      return Value::table({{"list", list}});
    });
    on(FAMILY_CAPTIVE_REVERT, [this](const Value& c) {
      const int64_t food = c["food"].toInt(), wood = c["wood"].toInt(), stone = c["stone"].toInt(),
                    gold = c["gold"].toInt();
      if (std::min({food, wood, stone, gold}) < 0) return this->lord.refuse("RESOURCE_NOT_ENOUGH");
      if (!this->lord.pay({{FOOD, food}, {WOOD, wood}, {STONE, stone}, {GOLD, gold}})) return;
      ransom_ += food + wood + stone + 2 * gold;
      ransom_ >= ransomPrice ? this->lord.tell(FAMILY_CAPTIVE_REVERT_SUCCESS) : tellCaptor();
    });
  }

 private:
  static constexpr int64_t ransomPrice = 20'000;

  void answer(MsgType type, std::function<Value(const Value&)> content) {
    on(type, [this, type, content](const Value& c) { lord.tell(type, content(c)); });
  }

  // ---- players
  static int64_t uidOf(size_t player) { return 700'001 + int64_t(player); }
  static const Player& playerOf(int64_t uid) {
    return players[size_t(std::clamp<int64_t>(uid - uidOf(0), 0, std::size(players) - 1))];
  }
  std::string nameOf(int64_t uid) {
    return uid == lord.uid ? lord.info()["name"].toText() : std::string(playerOf(uid).name);
  }
  Value entryOf(int64_t uid) {
    const Player& player = playerOf(uid);
    const bool isLord = uid == lord.uid;
    const int64_t nth = isLord ? 0 : uid - uidOf(0);
    return Value::table({{"uid", uid},
                         {"name", nameOf(uid)},
                         {"nickName", nameOf(uid)},
                         {"level", isLord ? lord.info()["level"].toInt() : player.level},
                         {"leve", player.level},
                         {"power", isLord ? lord.info()["fightPower"].toInt() : player.power},
                         {"degree", members_.contains(uid) ? members_.at(uid) : 0},
                         {"contribution", isLord ? lord.owned(CONTRIBUTION) : player.power / 700},
                         {"lastlogout", isLord || nth % 3 == 0 ? 0 : serverNow() - nth * 5'400'000},
                         {"x", isLord ? lord.info()["x"].toInt(612) : 600 + nth * 7 % 60},
                         {"y", isLord ? lord.info()["y"].toInt(488) : 470 + nth * 11 % 50},
                         {"status", invited_.contains(uid) ? 1 : 0}});
  }
  Value listOf(size_t from, size_t to) {
    Value list = Value::list();
    for (size_t i = from; i < to && isMember(); i++)
      if (!answered_.contains(uidOf(i)) && !members_.contains(uidOf(i))) list.push(entryOf(uidOf(i)));
    return Value::table({{"list", list}});
  }

  // ---- alliances
  bool isMember() const { return bool(alliance_); }
  Value allianceAt(size_t alliance) const {
    const Other& one = others[alliance];
    const int64_t uid = int64_t(alliance) + 1;
    return Value::table({{"uid", uid},
                         {"name", one.name},
                         {"shorName", one.shortName},
                         {"ownerName", players[alliance].name},
                         {"level", one.level},
                         {"exp", 4200},
                         {"levelExp", 12'000},
                         {"power", one.power},
                         {"memberNumber", one.members},
                         {"maxMember", row("family_base", one.level)["maxMember"]},
                         {"language", one.language},
                         {"nationIcon", uid},
                         {"recruit", one.open ? 1 : 2},
                         {"notice", ""},
                         {"appalyStatus", applied_.contains(uid) ? 2 : 0}});
  }
  void tellOthers(MsgType type, size_t count) const {
    Value list = Value::list();
    for (size_t i = 0; i < count; i++) list.push(allianceAt(i));
    lord.tell(type, Value::table({{"list", list}, {"type", 0}}));
  }

  void apply(int64_t alliance) {
    constexpr int64_t waits = 2;
    if (alliance < 0 || alliance >= std::ssize(others) || isMember())
      return lord.refuse("FAMILY_APPLY_FAILD");
    applied_.insert(alliance + 1);
    lord.tell(MsgType::FAMILY_APPLY, Value::table({{"uid", alliance + 1}, {"status", waits}}));
    if (others[alliance].open) join(size_t(alliance));
  }
  void agree(int64_t alliance, bool yes) {
    if (alliance < 0 || alliance >= std::ssize(others) || isMember())
      return lord.refuse("FAMILY_APPLY_FAILD");
    yes ? join(size_t(alliance)) : tellOthers(MsgType::FAMILY_REQUEST_LIST, 0);
  }
  void join(size_t alliance) {
    enter(allianceAt(alliance));
    for (size_t i = 0; i < 6; i++) members_[uidOf(i)] = i == 0 ? LEADER : MEMBER;
    members_[lord.uid] = MEMBER;
    tellPlace();
    lord.did({Deed::joined});
  }

  void found(const Value& c) {
    const std::string name = c["name"].toText();
    constexpr int64_t badName = 450, tooFewGems = 408;
    const auto refuse = [this](const char* alert, int64_t id) {
      if (alert) lord.refuse(alert);
      lord.tell(MsgType::FAMILY_CREATE_ERROR, Value::table({{"alertId", id}}));
    };
    if (isMember()) return refuse("HAVE_FAMILY", badName);
    if (name.size() < 3) return refuse("FAMILY_NAME_NOT_MATCH", badName);
    if (isTaken(name)) return refuse("FAMILY_NAME_REPEAT", badName);
    if (!lord.pay({{GEMS, foundingPrice}})) return refuse(nullptr, tooFewGems);
    std::string shortName;
    for (const char letter : name.substr(0, 3)) shortName += char(std::toupper(uint8_t(letter)));
    enter(Value::table({{"uid", ownAlliance},
                        {"name", name},
                        {"shorName", uint8_t(name[0]) < 0x80 ? shortName : name.substr(0, 3)},
                        {"ownerName", lord.info()["name"]},
                        {"level", 5},
                        {"exp", 3100},
                        {"levelExp", 8000},
                        {"notice", c["notice"]},
                        {"language", c["language"]},
                        {"nationIcon", c["nationIcon"]},
                        {"recruit", 2},
                        {"minLevel", 5},
                        {"minPower", 20'000}}));
    // Friends who have only waited for him.
    for (size_t i = 0; i < members; i++) members_[uidOf(i)] = i < 1 ? VICE_CHIEF : i < 3 ? OFFICER : MEMBER;
    members_[lord.uid] = LEADER;
    note(1, {nameOf(lord.uid)});
    note(6, {"Kenji", "618,492", "a barbarian camp"});
    note(16, {"Tovar", "TID", "Vilgard", "", "Northwatch", "(600,450)"});
    note(2, {"Isolde"});
    lord.tell(MsgType::FAMILY_CREATE, alliance());
    tellPlace();
    lord.did({Deed::joined});
  }
  static bool isTaken(const std::string& name) {
    return std::ranges::any_of(others,
                               [&](const Other& one) { return name == one.name || name == one.shortName; });
  }

  void rename(int64_t what, const std::string& text) {
    enum { ofName = 1, ofShortName, ofNotice };
    constexpr int64_t badName = 450;
    if (what != ofNotice) {
      if (isTaken(text))
        return lord.tell(MsgType::FAMILY_NOT_INFOR_HINT, Value::table({{"alertId", badName}}));
      if (!lord.pay({{GEMS, what == ofName ? 500 : 200}})) return;
    }
    alliance_.set(what == ofName ? "name" : what == ofShortName ? "shorName" : "notice", text);
    lord.tell(MsgType::FAMILY_NOTICE_EDIT, Value::table({{"notice", true}}));
    tellPlace();
  }
  void set(MsgType type, const char* field, const Value& c) {
    alliance_.set(field, c[field]);
    lord.tell(type, Value::table({{field, c[field]}}));
  }

  /// From now on the lord is in that alliance, or in none.
  void enter(Value alliance) {
    alliance_ = std::move(alliance);
    members_.clear();
    heir_ = 0;
    log_ = Value::list();
    own_ = Value::list();
    if (!isMember()) tellPlace();
  }
  void tellPlace() {
    const Value place = Value::table({{"familyUid", alliance_["uid"].toInt()},
                                      {"familyName", alliance_["name"].toText()},
                                      {"familyDegree", isMember() ? members_[lord.uid] : 0}});
    for (const auto& [field, value] : place.fields()) lord.info().set(field, value);
    lord.info().set("shorName", alliance_["shorName"].toText());
    lord.tell(MsgType::FAMILY_UPDATA_INFO, place);
    lord.recount();  // its technologies are for members
  }
  Value alliance() {
    const Value& limits = row("family_base", alliance_["level"].toInt());
    int64_t power = 0, viceChiefs = 0, officers = 0;
    for (const auto& [uid, rank] : members_) {
      power += entryOf(uid)["power"].toInt();
      viceChiefs += rank == VICE_CHIEF;
      officers += rank == OFFICER;
      if (rank == LEADER) alliance_.set("ownerName", nameOf(uid));
    }
    Value content = alliance_.copy();
    for (const auto& [field, value] :
         std::initializer_list<Value::Field>{{"maxMember", limits["maxMember"]},
                                             {"maxDepLeader", limits["depLeader"]},
                                             {"maxOfficial", limits["official"]},
                                             {"depLeader", viceChiefs},
                                             {"officials", officers}})
      content.set(field, value);
    if (alliance_["uid"].toInt() == ownAlliance) {
      content.set("power", power);
      content.set("memberNumber", int64_t(members_.size()));
    }
    return content;
  }
  void tellAlliance() {
    if (!isMember()) return lord.refuse("NOT_IN_FAMILY");
    lord.tell(MsgType::FAMILY_MEMBER, entryOf(lord.uid));
    lord.tell(MsgType::FAMILY_INIT, alliance());
  }

  // ---- ranks
  void tellMembers() {
    Value list = Value::list();
    for (const auto& [uid, rank] : members_) list.push(entryOf(uid));
    const int64_t left = heir_ ? std::max<int64_t>(handover_ - serverNow(), 0) : 0;
    if (heir_ && left == 0) {
      members_[lord.uid] = MEMBER;
      members_[std::exchange(heir_, 0)] = LEADER;
      tellPlace();
      return tellMembers();
    }
    lord.tell(MsgType::MSG_FAMILY_INIT_MEMBER_LIST, Value::table({{"list", list}, {"abdicate", left}}));
  }
  void appoint(int64_t uid, int64_t rank) {
    const Value now = alliance();
    if (!members_.contains(uid) || members_[lord.uid] > VICE_CHIEF || rank < LEADER || rank > MEMBER ||
        (rank == VICE_CHIEF && now["depLeader"].toInt() >= now["maxDepLeader"].toInt()) ||
        (rank == OFFICER && now["officials"].toInt() >= now["maxOfficial"].toInt()))
      return lord.refuse("FAMILY_NOT_DEGREE");
    if (rank == LEADER) {
      heir_ = uid;
      handover_ = serverNow() + 20'000;
    } else {
      note(rank < members_[uid] ? 3 : 4, {nameOf(lord.uid), nameOf(uid), std::to_string(rank)});
      members_[uid] = rank;
    }
    lord.tell(MsgType::FAMILY_INIT, alliance());
    tellMembers();
  }

  // ---- what is noted, and policies
  void note(int64_t kind, std::initializer_list<std::string> words) {
    Value info = Value::list();
    for (const std::string& word : words) info.push(word);
    log_.push(Value::table({{"id", kind}, {"time", serverNow() / 1000}, {"info", info}}));
  }
  Value policies() {
    Value running = Value::list();
    for (const auto& [id, since] : published_)
      running.push(Value::table({{"defId", id},
                                 {"dTime", std::max<int64_t>(600 - (serverNow() - since) / 1000, 0)},
                                 {"countdown", std::max<int64_t>(3600 - (serverNow() - since) / 1000, 0)}}));
    return Value::table({{"level", alliance_["level"]},
                         {"degree", isMember() ? members_[lord.uid] : 0},
                         {"policy", points_},
                         {"list", running}});
  }
  void publish(int64_t id) {
    const Value& policy = row("family_policy", id);
    if (!policy || points_ < policy["cost"].toInt()) return lord.refuse("FAMILY_TECH_POINT_NOT_ENOUGH");
    points_ -= policy["cost"].toInt();
    published_[id] = serverNow();
    note(18, {nameOf(lord.uid), policy["name"].toText()});
    lord.tell(MsgType::ALLIANCE_POLICY_PUBLISH, policies());
  }

  // ---- help
  void tellHelp() {
    Value asked = Value::list();
    for (size_t i = 0; isMember() && i < 4; i++)
      if (!helped_.contains(uidOf(i + 3)))
        asked.push(Value::table({{"uid", 4001 + int64_t(i)},
                                 {"defId", i == 1 ? 150'107 : 10'112 + int64_t(i) * 100},
                                 {"roleUid", uidOf(i + 3)},
                                 {"name", nameOf(uidOf(i + 3))},
                                 {"helpNumber", 2 * int64_t(i)},
                                 {"countHelpNumber", 10},
                                 {"type", i == 1 ? 0 : 1}}));
    lord.tell(MsgType::FAMILY_HELP_LIST, Value::table({{"help", asked}, {"behelp", own_}}));
  }
  /// One of them, or all.
  void help(const Value& whom) {
    Value done = Value::list();
    for (size_t i = 0; i < 4; i++) {
      const int64_t role = uidOf(i + 3);
      if ((whom && whom["roleUid"].toInt() != role) || !helped_.insert(role).second) continue;
      done.push(Value::table({{"bid", 4001 + int64_t(i)},
                              {"defId", i == 1 ? 150'107 : 10'112 + int64_t(i) * 100},
                              {"roleUid", role}}));
    }
    lord.tell(MsgType::BULID_HELP_REMOVE, Value::table({{"list", done}}));
    if (done.size()) lord.did({Deed::helped, 0, int64_t(done.size())});
  }

  void tellCaptor() const {
    lord.tell(
        MsgType::FAMILY_CAPTIVE,
        Value::table(
            {{"camp", "WLF "}, {"name", "Vilgard"}, {"resource", ransom_}, {"maxResource", ransomPrice}}));
  }

  Value alliance_;                      // nothing: in none
  std::map<int64_t, int64_t> members_;  // ranks by player
  std::set<int64_t> applied_, invited_, answered_, helped_;
  int64_t heir_ = 0, handover_ = 0;  // who gets the lead, and when
  Value log_ = Value::list(), own_ = Value::list();
  int64_t points_ = 450, ransom_ = 0;
  std::map<int64_t, int64_t> published_;  // policies and when
};

const Registered<Alliance> registered;

}  // namespace
