// Events between servers (practice/features/StrangeLand.h): who takes part, the fight, and the way there and
// back.
#include "practice/features/StrangeLand.h"

#include <fmt/format.h>

#include <algorithm>

#include "folders.h"
#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

/// Lists of lords by their points.
int64_t rankingOf(int64_t event) { return event == StrangeLand::flags ? 301 : 101; }

}  // namespace

StrangeLand::StrangeLand(World& world) : world_(world) { open(); }

/// The own server and the next three of the list that players choose from.
void StrangeLand::open() {
  const Value all = dataFrom(PRACTICE_DIR + "/data/account.json")["/servers"]["cn"];
  const auto own =
      std::ranges::find(all.items(), world_.sid, [](const Value& one) { return one["sid"].toInt(); });
  servers_ = {.holder = 1};
  for (size_t i = 0; i < 4; ++i) {
    const Value& server = all[(size_t(own - all.items().begin()) + i) % all.size()];
    servers_.sides.push_back({server["sid"].toInt(), server["name"].toText()});
  }
  camps_ = {.sides = {{1, "tid47084"}, {2, "tid47085"}, {3, "tid47086"}}};  // crimson, azure, golden
  begins = today() * day;
  ends = begins + day;
  world_.after(ends - serverNow(), [this] { close(); });
}

void StrangeLand::close() {
  Scores& scores = world_.part<Scores>();
  for (const auto& [event, name] : {std::pair{battleOfServers, "tid94604"}, {flags, "tid94605"}})
    for (int64_t place = 0; const auto& [lord, points] : scores.ranked(rankingOf(event), begins))
      sendPrize(*lord, ++place, name);
  before = servers_.standing();
  Value list = Value::list();
  for (const Side& side : before)
    list.push(Value::table({{"id", side.id}, {"sn", ""}, {"nm", side.name}, {"sc", side.points}}));
  tellVisitors(MsgType::CROSS_THRONE_END, Value::table({{"list", list}}));
  open();
}

std::vector<StrangeLand::Side> StrangeLand::Fight::standing() const {
  std::vector<Side> all = sides;
  all[holder].points += (serverNow() - since) / minute;
  std::ranges::stable_sort(all, std::greater(), &Side::points);
  return all;
}

size_t StrangeLand::sideOf(const Lord& lord, int64_t event) const {
  return event == flags ? size_t(lord.uid) % camps_.sides.size() : 0;
}

bool StrangeLand::isOurs(const Lord& lord) const {
  const int64_t event = visitors.at(&lord);
  return (event == flags ? camps_ : servers_).holder == sideOf(lord, event);
}

bool StrangeLand::hears(const Lord& lord, const Value& order) const {
  return visitors.contains(&lord) && tileOf(order, "ox", "oy") == camp;
}
bool StrangeLand::isSeen(const Lord& lord, Tile tile) const {
  constexpr int64_t size = 100;
  return visitors.contains(&lord) && tile.x <= size && tile.y <= size;
}

/// His camp, and the throne.
Value StrangeLand::view(const Lord& lord) const {
  constexpr int64_t cityPoint = 100, cityPart = 102, thronePoint = 106, hostile = 1, own = 2, allied = 4;
  const int64_t whole = 10'000;
  Value points = Value::list({Value::table({{"x", throne.x},
                                            {"y", throne.y},
                                            {"type", thronePoint},
                                            {"state", isOurs(lord) ? allied : hostile},
                                            {"name", "tid91900"},
                                            {"cityDefense", whole},
                                            {"cityMaxDefense", whole}})});
  for (const Tile part : {Tile{0, 0}, {1, 0}, {0, 1}, {1, 1}})
    points.push(Value::table({{"x", camp.x - part.x},
                              {"y", camp.y - part.y},
                              {"type", part == Tile() ? cityPoint : cityPart},
                              {"uid", lord.uid},
                              {"state", own}}));
  return Value::table({{"list", Value::list({world_.part<Land>().card(lord)})}, {"plist", points}});
}

/// For an hour; then the next ones are stronger.
void StrangeLand::take(int64_t event, size_t side) {
  Fight& fight = this->fight(event);
  fight.sides[fight.holder].points += (serverNow() - fight.since) / minute;
  fight.holder = side;
  fight.since = serverNow();
  world_.after(hour, [this, event, turn = ++fight.turn] {
    const Fight& now = this->fight(event);
    if (now.turn == turn) take(event, (now.holder + 1) % now.sides.size());
  });
}

/// Before it: whoever holds the throne has left a garrison.
Battle StrangeLand::battle(const Lord& lord) const {
  const int64_t event = visitors.at(&lord);
  const Fight& fight = event == flags ? camps_ : servers_;
  const std::string& holder = fight.sides[fight.holder].name;
  return {.at = throne,
          .name = "tid91900",
          .over = Battle::THRONE,
          .defenders = {{.name = holder, .army = isOurs(lord) ? Army() : Army{{103, 1500}, {303, 900}}}}};
}

void StrangeLand::tellVisitors(MsgType type, const Value& content) const {
  for (const Lord* lord : world_.lords)
    if (visitors.contains(lord)) lord->tell(type, content);
}

namespace {

class CrossEvents final : public Feature {
 public:
  explicit CrossEvents(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(CROSS_SEVER_PROMOTION_LIST, [this](const Value&) { tellEvents(); });
    on(CROSS_SEVER_FIGHT_RECORD, [this](const Value&) {
      tellServers(CROSS_SEVER_FIGHT_RECORD, land_.fight(StrangeLand::battleOfServers).standing());
    });
    on(CROSS_RANK, [this](const Value&) { tellServers(CROSS_RANK, land_.before); });
    on(CROSS_SEVER_SCORE_RANK, [this](const Value&) {
      Value list = Value::list();
      const std::string& server = land_.fight(StrangeLand::battleOfServers).sides[0].name;
      for (const auto& [one, points] : ranking(StrangeLand::battleOfServers))
        list.push(Value::table({{"item", Value::list({one->uid, points, one->info()["name"], one->world.sid,
                                                      server, one->info()["level"]})}}));
      lord.tell(CROSS_SEVER_SCORE_RANK, {{"list", list}});
    });

    // ---- the flag battle
    on(CROSS_FLAG_JOIN, [this](const Value& c) {
      joinedAt_ = c["join"].toBool() ? serverNow() : 0;
      lord.tell(CROSS_FLAG_JOIN, {{"join", joinedAt_ > 0}});
    });
    for (const MsgType question : {CROSS_FLAG_GROUP_LIST, CROSS_FLAG_RANK})
      on(question, [this, question](const Value&) { tellCamps(question); });
    for (const MsgType question : {CROSS_FLAG_MY_GROUP, CROSS_FLAG_MY_RANK})
      on(question, [this, question](const Value&) { tellOwnCamp(question); });
    on(CROSS_FLAG_REWARD, [this](const Value&) {
      Value bands = Value::list();
      for (const PrizeBand& band : prizeBands())
        bands.push(Value::table({{"bg", band.first}, {"ed", band.last}, {"rw", listOf(band.prize)}}));
      const Value all = Value::table({{"title", "tid47082"}, {"list", bands}});
      lord.tell(CROSS_FLAG_REWARD, {{"list", Value::list({all})}});
    });

    // ---- there
    on(MSG_CROSS_PLAYER_ENTRY, [this](const Value&) { visit(); });
    on(CROSS_SEVER_ONEXIT, [this](const Value&) {
      land_.visitors.erase(&lord);
      lord.tell(CROSS_SEVER_ONEXIT);
    });
    on(CROSS_THRONE_OCCUPY, [this](const Value& c) { attack(c); });  // Marches.cpp has seen the army off
    on(CROSS_TREAT_QUICK_START, [this](const Value&) { heal(); });
    on(MAP_MARK_KING, [this](const Value& c) {
      if (c["x"].toInt() < 0)
        land_.marks.erase(&lord);
      else if (leads())
        land_.marks[&lord] = c;
      for (const auto& [one, event] : land_.visitors) tellMarks(*one);
    });
  }
  void newDay() override {
    joinedAt_ = 0;
    treatments_ = 3;
  }

 private:
  bool leads() const { return leadsAlliance(rankOf(lord)); }
  Ranking ranking(int64_t event) const {
    return lord.world.part<Scores>().ranked(rankingOf(event), land_.begins);
  }

  void tellEvents() const {
    constexpr int64_t arena = 2, signUp = 1, fights = 5;
    const bool isDrawn = joinedAt_ && serverNow() > joinedAt_ + minute;
    const int64_t endOfTournament = lord.world.part<Tournaments>().endFor.at(&lord)();
    const auto event = [&](int64_t id, int64_t status) {
      return Value::table({{"id", id},
                           {"status", status},
                           {"time", leftUntil(id == arena ? endOfTournament : land_.ends)},
                           {"ext", 0},
                           {"join", joinedAt_ > 0}});
    };
    lord.tell(MsgType::CROSS_SEVER_PROMOTION_LIST,
              {{"list", Value::list({event(StrangeLand::battleOfServers, signUp), event(arena, signUp),
                                     event(StrangeLand::flags, isDrawn ? fights : signUp)})}});
  }
  void tellServers(MsgType answer, const std::vector<StrangeLand::Side>& standing) const {
    std::vector<std::string> all;
    for (const auto& [id, name, points] : standing) all.push_back(fmt::format("{}:{}:{}", id, name, points));
    Value list = Value::list();
    if (!all.empty())
      list.push(Value::table({{"name", "tid47090"}, {"data", fmt::format("{}", fmt::join(all, ","))}}));
    lord.tell(answer, {{"list", list}});
  }

  // ---- camps
  std::vector<Lord*> campOf(size_t side) const {
    std::vector<Lord*> camp;
    for (Lord* one : lord.world.lords)
      if (one->hasBegun() && land_.sideOf(*one, StrangeLand::flags) == side) camp.push_back(one);
    return camp;
  }
  void tellCamps(MsgType answer) const {
    Value list = Value::list();
    for (const auto& [id, name, points] : land_.fight(StrangeLand::flags).standing())
      list.push(Value::table({{"item", Value::list({name, campOf(size_t(id - 1)).size(), points})}}));
    const Value group = Value::table({{"title", "tid47082"}, {"list", list}});
    lord.tell(answer, {{"list", Value::list({group})}});
  }
  void tellOwnCamp(MsgType answer) const {
    const size_t side = land_.sideOf(lord, StrangeLand::flags);
    const Ranking ranking = this->ranking(StrangeLand::flags);
    Ranking all;
    for (Lord* one : campOf(side)) {
      const auto known = std::ranges::find(ranking, one, &Ranking::value_type::first);
      all.emplace_back(one, known == ranking.end() ? 0 : known->second);
    }
    Value list = Value::list();
    for (const auto& [one, points] : sorted(all))
      list.push(Value::table(
          {{"uid", one->uid},
           {"item",
            Value::list({one->info()["name"], land_.fight(StrangeLand::flags).sides[side].name, points})}}));
    lord.tell(answer, {{"title", "tid47082"}, {"list", list}});
  }

  // ---- there
  void visit() {
    land_.visitors[&lord] = lord.changed["journey"]["event"].toInt(StrangeLand::battleOfServers);
    const auto [x, y] = StrangeLand::throne;
    lord.tell(
        MsgType::MSG_CROSS_PLAYER_ENTRY,
        Value::table(
            {{"x", StrangeLand::camp.x},
             {"y", StrangeLand::camp.y},
             {"ts", Value::list({Value::table({{"x", x}, {"y", y}, {"my", int64_t(land_.isOurs(lord))}})})},
             {"familyDegree", leads()},
             {"lansize", 0},
             {"maxLansize", 0},
             {"moveCity", 1}}));
    tellMarks(lord);
  }
  void tellMarks(const Lord& reader) const {
    Value list = Value::list();
    for (const auto& [one, mark] : land_.marks) {
      const Value& own = one->changed.at("ROLE_INFO");
      list.push(Value::table({{"x", mark["x"]},
                              {"y", mark["y"]},
                              {"familyName", own["shorName"]},
                              {"playerName", own["name"]},
                              {"txt", mark["content"]},
                              {"mine", one == &reader}}));
    }
    reader.tell(MsgType::MAP_MARK_KING, {{"list", list}});
  }

  void attack(const Value& c) {
    Battle battle = land_.battle(lord);
    if (tileOf(c) != StrangeLand::throne || land_.isOurs(lord)) return lord.refuse("CAN_NOT_ATTACK");
    Army army;
    for (const Value& kind : c["army"].items()) army[kind["id"].toInt()] += kind["num"].toInt();
    for (const auto& [id, count] : army) lord.addSoldiers(id, -count);
    battle.attackers = {{.lord = &lord, .army = army, .home = StrangeLand::camp, .source = &army}};
    battle.fight();
    battle.report();
    for (const auto& [id, count] : army) lord.addSoldiers(id, count);
    const int64_t event = land_.visitors.at(&lord);
    lord.world.part<Scores>().add(rankingOf(event), land_.begins, lord, int64_t(battle.attackers[0].kills));
    if (battle.won) {
      const StrangeLand::Side beaten = land_.fight(event).sides[land_.fight(event).holder],
                              own = land_.fight(event).sides[land_.sideOf(lord, event)];
      land_.take(event, land_.sideOf(lord, event));
      if (event == StrangeLand::battleOfServers)
        land_.tellVisitors(MsgType::CROSS_THRONE_OCCUPY,
                           Value::table({{"mstShortName", "S" + std::to_string(own.id)},
                                         {"mstName", own.name},
                                         {"shortName", "S" + std::to_string(beaten.id)},
                                         {"name", beaten.name},
                                         {"win", 1}}));
    }
    offerTreatment();
  }
  /// On the spot, for free.
  void offerTreatment() const {
    constexpr int64_t seconds = 600;
    lord.tell(MsgType::CROSS_TREAT_QUICK, {{"show", int64_t(treatments_ > 0 && sizeOf(lord.wounded) > 0)},
                                           {"cid", 1},
                                           {"times", treatments_},
                                           {"countdown", seconds}});
  }
  void heal() {
    if (treatments_ <= 0 || !sizeOf(lord.wounded)) return lord.refuse("NO_CAN_TREAT_SOLDIER");
    --treatments_;
    int64_t most = lord.marchSize() / 10;
    for (auto& [id, count] : lord.wounded) {
      const int64_t healed = std::min(count, most);
      most -= healed;
      count -= healed;
      if (!healed) continue;
      lord.addSoldiers(id, healed);
      lord.did({Deed::healed, id, healed});
    }
    offerTreatment();
  }

  StrangeLand& land_ = lord.world.part<StrangeLand>();
  int64_t joinedAt_ = 0, treatments_ = 3;
};

const Registered<CrossEvents> crossEvents;

}  // namespace
