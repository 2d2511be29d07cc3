// Letters, mails with gifts, and reports. Who is written to answers, unless he is a player.
#include "practice/features/Mails.h"

#include <fmt/format.h>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

enum Kind : int64_t { PERSONAL = 1, SYSTEM, FIGHT, SPY, ALLIANCE, DUEL = 10 };
enum Role : int64_t { ATTACK = 1, DEFENCE, RALLY };
enum Prize : int64_t { LAND = 1, STRONGHOLD = 4, GENERAL = 5, CITY_RALLY = 15 };

Value list(std::initializer_list<Value> items) { return Value::list(items); }
Value army(std::initializer_list<std::array<int64_t, 5>> units) {
  Value army = Value::list();
  for (const auto& [id, alive, dead, beaten, wounded] : units)
    army.push(list({id, alive, dead, beaten, wounded}));
  return army;
}

class Mails final : public Feature {
 public:
  explicit Mails(Lord& lord) : Feature(lord) {
    using enum MsgType;
    lord.takeFromAccount(ROLE_MAIL_INFO);
    fill();
    on(ROLE_MAIL_INFO, [this](const Value& c) { tellAll(c["type"].toInt()); });
    on(ROLE_MAIL_GET, [this](const Value& c) {
      for (auto& [uid, mail] : mails_)
        if ((uid == c["uid"].toInt() || c["uid"].toInt() == -1) &&
            mail["type"].toInt() == c["type"].toInt() && mail["status"].toInt() == 0) {
          mail.set("status", -1);
          if (c["type"].toInt() == FIGHT) this->lord.did({Deed::read});
        }
    });
    on(ROLE_MAIL_DELETE, [this](const Value& c) {
      mails_.erase(c["uid"].toInt());
      this->lord.tell(ROLE_MAIL_DELETE, c);
    });
    on(ROLE_MAIL_GET_ITEM, [this](const Value& c) {
      if (take(c["uid"].toInt())) this->lord.tell(ROLE_MAIL_GET_ITEM, c);
    });
    on(ROLE_MAIL_ALL_GET_ITEM, [this](const Value&) {
      Value uids = Value::list();
      for (const auto& [uid, mail] : mails_)
        if (take(uid)) uids.push(uid);
      this->lord.tell(ROLE_MAIL_ALL_GET_ITEM, Value::table({{"uids", uids}}));
    });
    on(MSG_SHIP_REFIT_PVP_MAILINFO, [this](const Value& c) {
      const auto duel = mails_.find(c["mailUid"].toInt());
      if (duel != mails_.end())
        this->lord.tell(MSG_SHIP_REFIT_PVP_MAILINFO, duel->second["content"]["report"]);
    });
    on(ROLE_MAIL_BATTTLE_REPORT, [this](const Value& c) { tellBattle(c); });
    on(ROLE_MAIL_SPY_REPORT, [this](const Value& c) {
      this->lord.tell(
          ROLE_MAIL_SPY_REPORT,
          Value::table(
              {{"uid", c["uid"]},
               {"npc", false},
               {"item", list({list({FOOD, 184'200}), list({WOOD, 96'500}), list({GOLD, 12'040})})},
               {"army", list({list({101, 1200}), list({201, 640}), list({301, 310})})},
               {"trap", Value::table({{"num", 1200}})},
               {"tower", list({this->lord.building(this->lord.plotOf("tower"))["id"], "Attack", 2600})},
               {"property", list({list({"AtkBigType1Plus", 0.155}), list({"AtkBigType2Plus", 0.2})})}}));
    });
    on(ROLE_MAIL_NEW, [this](const Value& seen) {  // from scouts, or of a duel of warships
      if (seen.has("type")) {
        Value duel = about(true, seen["defender"].toText(), 12, {{"rType", 1}, {"win", seen["win"]}});
        duel.set("report", seen["report"]);
        add(seen["type"].toInt(), {{"content", duel}});
        return tellNew();
      }
      Value report = seen.copy();
      report.set("rType", 1);
      report.set("success", true);
      report.set("attacker", this->lord.info()["name"]);
      add(SPY, {{"content", report}});
      tellNew();
    });
    on(CHAT_MAIL, [this](const Value& c) { write(c["name"].toText(), c["content"].toText()); });
    on(ROLE_MAIL_ADD, [this](const Value& c) {  // from another player
      const int64_t uid = letters(c["name"].toText(), c);
      say(uid, 1, c["text"].toText());
      mails_.at(uid).set("status", 0);
      tellNew();
    });
    on(UNION_MAIL, [this](const Value& c) {
      add(ALLIANCE,
          {{"source", this->lord.info()["name"]}, {"title", c["title"]}, {"content", list({c["content"]})}});
      tellResult(UNION_MAIL, delivered);
      tellNew();
    });
  }

  void signIn() override { tellNew(); }

 private:
  static constexpr int64_t delivered = 559, nobody = 557, unwelcome = 997;
  static constexpr const char* friends[] = {"Isolde", "Tovar", "Kenji", "Maren", "Odo", "Sanna"};
  static constexpr const char* hermit = "Vilgard";  // wants no letters
  const Value general = rows("hero")[8];

  int64_t add(int64_t type, std::initializer_list<Value::Field> fields, int64_t age = 0) {
    Value mail = Value::table(fields);
    mail.set("uid", ++lastUid_);
    mail.set("type", type);
    if (!mail.has("status")) mail.set("status", 0);
    mail.set("time", serverNow() / 1000 - age);
    mails_[lastUid_] = mail;
    return lastUid_;
  }

  void fill() {
    for (int64_t i = 290; i > 0; i--)
      add(SYSTEM,
          {{"title", fmt::format("Market news {}", i)},
           {"status", -1},
           {"content", list({"Prices at the harbour: stone is dear, wood is cheap."})}},
          100'000 + 3600 * i);
    for (int64_t i = 3; i > 0; i--)
      add(SYSTEM,
          {{"title", i == 1 ? "A gift for the harvest feast" : "Thanks for your help"},
           {"content",
            list({"Well done, my lord. The people of the kingdom have put together what they could "
                  "spare. You find the carts at 512,488."})},
           {"item", list({list({FOOD, 5000 * i}), list({GEMS, 20 * i}), list({104, i})})}},
          4000 * i);
    add(ALLIANCE,
        {{"source", "Isolde"},
         {"title", "Tonight at the river"},
         {"content", list({"Everybody brings spears. We meet at 505,470 & march together!"})}},
        5000);
    talk("Tovar", {{1, "Do you still trade <stone> & wood?"}}, 9000);
    talk("Isolde",
         {{1, "Will you come to the harvest feast at the river?"},
          {0, "Of course. Where do we meet?"},
          {1, "At the bridge, 505,470."}},
         2400);

    battle(DEFENCE, "Vilgard", {.over = STRONGHOLD, .damage = 1200, .taken = true, .age = 40'000});
    battle(RALLY, "Winter Wolves",
           {.over = CITY_RALLY, .damage = 18'400, .won = true, .taken = true, .age = 9000});
    battle(ATTACK, general["name"].toText(), {.over = GENERAL, .damage = 640, .won = true, .age = 3000});
    battle(ATTACK, "Harun", {.over = LAND, .won = true, .taken = true, .age = 600});
    for (const int64_t role : {2, 1})
      add(SPY,
          {{"content",
            about(role == 1, "Zofia", 14, {{"x", 531}, {"y", 466}, {"rType", role}, {"success", true}})}},
          1200 * role);
  }

  /// The lord and somebody else, of whom one attacks.
  Value about(bool attacks, const std::string& other, int64_t level,
              std::initializer_list<Value::Field> what) {
    Value& own = lord.info();
    Value report = Value::table(what);
    const auto tell = [&](const char* attacker, const char* defender, const Value& ours,
                          const Value& theirs) {
      report.set(attacker, attacks ? ours : theirs);
      report.set(defender, attacks ? theirs : ours);
    };
    tell("attacker", "defender", own["name"], other);
    tell("alv", "dlv", own["level"].toInt(1), level);
    tell("atkHead", "dfdHead", own["head"].toInt(1), 4);
    tell("atkCountry", "defCountry", own["country"].toInt(1), 3);
    return report;
  }

  struct Battle {
    Prize over;
    int64_t damage = 0;
    bool won = false, taken = false;
    int64_t age = 0;
  };
  void battle(int64_t role, const std::string& enemy, const Battle& battle) {
    add(FIGHT,
        {{"content", about(role != DEFENCE, enemy, battle.over == GENERAL ? general["id"].toInt() : 13,
                           {{"x", 520 + role},
                            {"y", 471},
                            {"nm", battle.over == LAND ? "Old quarry" : ""},
                            {"rType", role},
                            {"win", int(battle.won)},
                            {"loseArmy", 1},
                            {"ft", int64_t(battle.over)},
                            {"zm", battle.damage},
                            {"tp", int(battle.taken)},
                            {"llv", 3},
                            {"atcNum", 4},
                            {"defNum", 2}})}},
        battle.age);
  }

  int64_t talk(const std::string& name, const std::vector<std::pair<int, const char*>>& lines, int64_t age) {
    Value content = Value::list();
    int64_t at = serverNow() / 1000 - age - 600;
    for (const auto& [who, text] : lines) content.push(fmt::format("{}|{}|{}", who, at += 60, text));
    return add(
        PERSONAL,
        {{"source", name},
         {"roleUid",
          700'001 + (std::ranges::find(friends, name) - friends)},  // as among the alliance's members
         {"content", content},
         {"mine", Value::table({{"name", lord.info()["name"]}, {"head", lord.info()["head"].toInt(1)}})},
         {"sender",
          Value::table(
              {{"name", name}, {"head", 3}, {"nationIcon", 2}, {"shorName", "OAK"}, {"degree", 3}})}},
        age);
  }

  void tellAll(int64_t type) {
    Value mails = Value::list();
    if (type <= ALLIANCE || type == DUEL) {
      for (const auto& [uid, mail] : mails_)
        if (mail["type"].toInt() == type) mails.push(mail);
    } else {  // of an activity
      for (const auto& [uid, mail] : mails_)
        if (mail["type"].toInt() == FIGHT) mails.push(mail);
    }
    lord.tell(MsgType::ROLE_MAIL_INFO, Value::table({{"type", type}, {"list", mails}}));
  }
  /// How many of each kind he has not read.
  void tellNew() {
    std::map<int64_t, int64_t> counts;
    for (const auto& [uid, mail] : mails_) counts[mail["type"].toInt()] += mail["status"].toInt() == 0;
    Value news = Value::list();
    for (const auto& [type, count] : counts) news.push(list({type, count}));
    lord.tell(MsgType::ROLE_MAIL_NEW, Value::table({{"list", news}}));
  }
  void tellResult(MsgType command, int64_t result) {
    lord.tell(command, Value::table({{"alertId", result}}));
  }

  /// Nothing is given twice.
  bool take(int64_t uid) {
    const auto mail = mails_.find(uid);
    if (mail == mails_.end() || mail->second["item"].size() == 0 || mail->second["status"].toInt() == -2)
      return false;
    mail->second.set("status", -2);
    lord.give(amountsFrom(mail->second["item"]));
    return true;
  }

  /// What he and the other have written to each other. `player`: {uid, head} of one who plays himself.
  int64_t letters(const std::string& name, const Value& player) {
    for (const auto& [uid, mail] : mails_)
      if (mail["type"].toInt() == PERSONAL && mail["source"].toText() == name) return uid;
    const int64_t uid = talk(name, {}, 0);
    if (player) {
      mails_.at(uid).set("roleUid", player["uid"]);
      mails_.at(uid).set("sender", Value::table({{"name", name}, {"head", player["head"]}}));
    }
    return uid;
  }

  void write(const std::string& name, const std::string& text) {
    if (name == hermit) return tellResult(MsgType::CHAT_MAIL, unwelcome);
    const auto cardOf = [](Lord& lord) {
      return Value::table({{"uid", lord.uid}, {"name", lord.info()["name"]}, {"head", lord.info()["head"]}});
    };
    Lord* player = nullptr;
    for (Lord* other : lord.others())
      if (other->info()["name"].toText() == name) player = other;
    if (!player && std::ranges::find(friends, name) == std::end(friends))
      return tellResult(MsgType::CHAT_MAIL, nobody);
    const int64_t uid = letters(name, player ? cardOf(*player) : Value());
    say(uid, 0, text);
    tellResult(MsgType::CHAT_MAIL, delivered);
    tellNew();
    lord.did({Deed::wrote});
    if (player) {
      Value letter = cardOf(lord);
      letter.set("text", text);
      player->hear({MsgType::ROLE_MAIL_ADD, letter});
      return;
    }
    lord.begin({.time = 1500, .done = [this, uid](const Lord::Job&) {
                  if (!mails_.contains(uid)) return;
                  say(uid, 1, "Thank you for writing! I will be there.");
                  mails_.at(uid).set("status", 0);
                  tellNew();
                }});
  }
  void say(int64_t uid, int who, const std::string& text) {
    Value& mail = mails_.at(uid);
    Value lines = mail["content"].copy();
    lines.push(fmt::format("{}|{}|{}", who, serverNow() / 1000, text));
    mail.set("content", lines);
    mail.set("time", serverNow() / 1000);
  }

  void tellBattle(const Value& c) {
    const int64_t uid = c["uid"].toInt();
    if (!mails_.contains(uid)) return;
    Value report = battleReport(c["index"].toInt(), lord.info()["name"]);
    report.set("uid", uid);
    report.set("mtype", c["type"]);
    report.set("success", mails_.at(uid)["content"]["win"].toInt() == 1);
    lord.tell(MsgType::ROLE_MAIL_BATTTLE_REPORT, report);
  }

  std::map<int64_t, Value> mails_;
  int64_t lastUid_ = 0;
};

const Registered<Mails> registered;

}  // namespace

Value battleReport(int64_t index, const Value& ownName) {
  Value report = Value::table({{"index", index}});
  if (index == 1) {
    const auto side = [](int64_t x, int64_t alive, int64_t wounded, int64_t dead, int64_t kill) {
      return Value::table(
          {{"x", x},
           {"y", 480},
           {"alive", alive},
           {"disabled", wounded},
           {"lose", dead},
           {"kill", kill},
           {"property", list({list({"AtkBigType1Plus", 0.12}), list({"AtkBigType2Plus", 0.08})})}});
    };
    report.set("attacker", side(512, 1480, 96, 52, 611));
    report.set("defender", side(537, 220, 180, 431, 148));
    report.set("attackerShip", Value::table({{"id", rows("ship_data")[0]["id"]},
                                             {"endure", 700},
                                             {"maxEndure", 1000},
                                             {"killSolider", 120},
                                             {"killShip", 1},
                                             {"costEndure", 300},
                                             {"exp", 240}}));
    Value runes = Value::list();
    for (const size_t rune : {3, 17, 30}) runes.push(Value::table({{"id", rows("rune_data")[rune]["id"]}}));
    report.set("attackerRune", runes);
    for (const auto& [good, amount] :
         {std::pair{"food", 12'400}, {"wood", 8200}, {"stone", 1100}, {"gold", 640}})
      report.set(good, amount);
    report.set("itemList", list({list({104, 2}), list({80, 1})}));
  } else {
    const Value ours = army({{101, 900, 40, 380, 60}, {201, 400, 10, 160, 26}, {301, 180, 2, 71, 10}}),
                theirs = army({{101, 140, 300, 90, 110}, {301, 80, 131, 58, 70}});
    const auto groups = [](const Value& first, const Value& second, const Value& army) {
      return list({Value::table({{"name", first}, {"army", army}}),
                   Value::table({{"name", second}, {"army", army}})});
    };
    report.set("attacker", ours);
    report.set("defender", theirs);
    report.set("teamAttacker", groups(ownName, "Isolde", ours));
    report.set("teamDefneder", groups("Winter Wolves", "Ysolde", theirs));
  }
  return report;
}
