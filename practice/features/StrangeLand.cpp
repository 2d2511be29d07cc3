// Events between servers (practice/features/StrangeLand.h): the way there and back, and the fight for the
// throne. FlagBattle.h has the other one.
#include "practice/features/StrangeLand.h"

#include <fmt/format.h>

#include <algorithm>

#include "folders.h"
#include "practice/Alliances.h"
#include "practice/features/FlagBattle.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

StrangeLand::StrangeLand(World& world) : world_(world) { open(); }

// ---------------------------------------------------------------- the battle of servers

/// The own server and the next three of the list that players choose from.
void StrangeLand::open() {
  const Value all = dataFrom(PRACTICE_DIR + "/data/account.json")["/servers"]["cn"];
  const auto own =
      std::ranges::find(all.items(), world_.sid, [](const Value& one) { return one["sid"].toInt(); });
  sides.clear();
  for (size_t i = 0; i < 4; ++i) {
    const Value& server = all[(size_t(own - all.items().begin()) + i) % all.size()];
    sides.push_back({server["sid"].toInt(), server["name"].toText()});
  }
  begins = today() * day;
  ends = begins + day;
  since_ = serverNow();
  take(1);
  world_.after(ends - serverNow(), [this] { close(); });
}

void StrangeLand::close() {
  for (int64_t place = 0; const auto& [lord, points] : world_.part<Scores>().ranked(ranking, begins))
    sendPrize(*lord, ++place, "tid94604");
  before = standing();
  Value list = Value::list();
  for (const Side& side : before)
    list.push(Value::table({{"id", side.id}, {"sn", ""}, {"nm", side.name}, {"sc", side.points}}));
  tellVisitors(battleOfServers, MsgType::CROSS_THRONE_END, Value::table({{"list", list}}));
  open();
}

std::vector<StrangeLand::Side> StrangeLand::standing() const {
  std::vector<Side> all = sides;
  all[holder_].points += (serverNow() - since_) / minute;
  std::ranges::stable_sort(all, std::greater(), &Side::points);
  return all;
}

/// For a while; then the next of the others are stronger.
void StrangeLand::take(size_t side) {
  sides[holder_].points += (serverNow() - since_) / minute;
  holder_ = side;
  since_ = serverNow();
  world_.after(hour / 2, [this, turn = ++turn_] {
    if (turn == turn_) take(1 + holder_ % (sides.size() - 1));
  });
}

// ---------------------------------------------------------------- the map

bool StrangeLand::isAt(const Lord& lord, int64_t event) const {
  const auto known = visitors.find(&lord);
  return known != visitors.end() && known->second == event;
}

/// His armies are at home at once.
void StrangeLand::leave(const Lord& lord) {
  Marches& marches = world_.part<Marches>();
  for (const March* march : marches.of(lord))
    if (march->isAbroad) marches.comeHome(march->id);
  visitors.erase(&lord);
}

bool StrangeLand::hears(const Lord& lord, const Value& order) const {
  return visitors.contains(&lord) && tileOf(order, "ox", "oy") == camp;
}
bool StrangeLand::isSeen(const Lord& lord, Tile tile) const {
  constexpr int64_t size = 100;
  return visitors.contains(&lord) && tile.x <= size && tile.y <= size;
}

/// His camp, and what is fought for.
Value StrangeLand::view(const Lord& lord) const {
  constexpr int64_t cityPoint = 100, cityPart = 102, thronePoint = 106, hostile = 1, own = 2, allied = 4;
  const int64_t whole = 10'000;
  Value points = Value::list();
  if (isAt(lord, battleOfServers))
    points.push(Value::table({{"x", throne.x},
                              {"y", throne.y},
                              {"type", thronePoint},
                              {"state", isThroneOurs() ? allied : hostile},
                              {"name", "tid91900"},
                              {"cityDefense", whole},
                              {"cityMaxDefense", whole}}));
  for (const Tile part : {Tile{0, 0}, {1, 0}, {0, 1}, {1, 1}})
    points.push(Value::table({{"x", camp.x - part.x},
                              {"y", camp.y - part.y},
                              {"type", part == Tile() ? cityPoint : cityPart},
                              {"uid", lord.uid},
                              {"state", own}}));
  Value view = Value::table({{"list", Value::list({world_.part<Land>().card(lord)})}, {"plist", points}});
  if (isAt(lord, flags)) view.set("flist", world_.part<FlagBattle>().all(lord));
  return view;
}

/// Whoever holds the throne has left a garrison.
Battle StrangeLand::battle(const Lord& lord, Tile at) const {
  if (isAt(lord, flags) && FlagBattle::rowOf(at)) return world_.part<FlagBattle>().battle(at);
  if (!isAt(lord, battleOfServers) || at != throne) return {.at = at, .defenders = {{}}};
  return {.at = throne,
          .name = "tid91900",
          .over = Battle::THRONE,
          .defenders = {{.name = sides[holder_].name,
                         .army = isThroneOurs() ? Army() : Army{{103, 1500}, {303, 900}}}}};
}

std::string_view StrangeLand::obstacle(const Lord& lord, Tile at) const {
  const FlagBattle& battle = world_.part<FlagBattle>();
  const bool isFlag = isAt(lord, flags) && FlagBattle::rowOf(at);
  if (!isFlag && (at != throne || !isAt(lord, battleOfServers))) return "CAN_NOT_ATTACK";
  if (isFlag && (!battle.isOpenTo(lord) || battle.untilStart())) return "ACTIVITY_NO_OPEN";
  return (isFlag ? battle.isOurs(at, lord) : isThroneOurs()) ? "CROSS_CAN_NOT_ATTACK_THE_SAME_CAMP" : "";
}

void StrangeLand::arrive(March& march) {
  Lord& lord = *march.lord;
  if (!obstacle(lord, march.to).empty()) return;  // an ally was faster
  const bool isFlag = isAt(lord, flags);
  Battle battle = this->battle(lord, march.to);
  battle.attackers = {{.lord = &lord, .army = march.army, .home = camp, .source = &march.army}};
  battle.fight();
  battle.taken = battle.won;
  battle.report();
  lord.recount();
  FlagBattle& ofFlags = world_.part<FlagBattle>();
  world_.part<Scores>().add(isFlag ? FlagBattle::ranking : ranking, isFlag ? ofFlags.begins() : begins, lord,
                            int64_t(battle.attackers[0].kills) / (isFlag ? 100 : 1));
  lord.hear({MsgType::CROSS_TREAT_QUICK});  // for his wounded
  if (!battle.won) return;
  if (isFlag) return ofFlags.take(march.to, lord);
  const Side beaten = sides[holder_];
  take(0);
  tellVisitors(battleOfServers, MsgType::CROSS_THRONE_OCCUPY,
               Value::table({{"mstShortName", "S" + std::to_string(sides[0].id)},
                             {"mstName", sides[0].name},
                             {"shortName", "S" + std::to_string(beaten.id)},
                             {"name", beaten.name},
                             {"win", 1}}));
}

void StrangeLand::tellVisitors(int64_t event, MsgType type, const Value& content) const {
  for (const auto& [lord, own] : visitors)
    if (own == event) lord->tellThere(type, content);
}

namespace {

class CrossEvents final : public Feature {
 public:
  explicit CrossEvents(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(CROSS_SEVER_PROMOTION_LIST, &CrossEvents::tellEvents);
    on(CROSS_SEVER_FIGHT_RECORD,
       [this](const Value&) { tellServers(CROSS_SEVER_FIGHT_RECORD, land_.standing()); });
    on(CROSS_RANK, [this](const Value&) { tellServers(CROSS_RANK, land_.before); });
    on(CROSS_SEVER_SCORE_RANK, &CrossEvents::tellRanking);

    // ---- the flag battle
    on(CROSS_FLAG_JOIN, &CrossEvents::join);
    for (const MsgType question : {CROSS_FLAG_GROUP_LIST, CROSS_FLAG_RANK})
      on(question, [this, question](const Value&) { tellCamps(question); });
    for (const MsgType question : {CROSS_FLAG_MY_GROUP, CROSS_FLAG_MY_RANK})
      on(question, [this, question](const Value&) { tellOwnCamp(question); });
    on(CROSS_FLAG_REWARD, [this](const Value& c) { tellFlagPrizes(c["type"].toInt()); });

    // ---- there
    on(MSG_CROSS_PLAYER_ENTRY, &CrossEvents::visit);
    on(CROSS_SEVER_ONEXIT, &CrossEvents::leave);
    on(CROSS_TREAT_QUICK, [this](const Value&) {  // an army has fought there
      treatsUntil_ = serverNow() + 10 * minute;
      offerTreatment();
    });
    on(CROSS_TREAT_QUICK_START, &CrossEvents::heal);
    on(MAP_MARK_KING, &CrossEvents::mark);
  }
  void signIn() override {
    if (!lord.there) land_.leave(lord);  // he has ended the game there, and begins at home
    if (!std::exchange(watches_, true)) watch();
  }
  void newDay() override { treatments_ = 3; }

 private:
  bool leads() const { return leadsAlliance(rankOf(lord)); }
  bool hasJoined() const { return flags_.joined.contains(&lord); }
  /// He hears when the flag battle goes on.
  void watch() {
    lord.world.after(flags_.left(), [this] {
      if (lord.home) tellEvents();
      watch();
    });
  }

  void tellEvents() const {
    constexpr int64_t arena = 2, isOpen = 1, cantTakePart = 1;
    const auto event = [](int64_t id, int64_t status, int64_t time) {
      return Value::table({{"id", id}, {"status", status}, {"time", time}, {"ext", 0}});
    };
    const bool isLate = flags_.phase() == FlagBattle::fights && !hasJoined();
    const Value flags = with(event(StrangeLand::flags, flags_.phase(), flags_.left()),
                             {{"join", hasJoined()}, {"ext", isLate ? cantTakePart : 0}});
    lord.tell(
        MsgType::CROSS_SEVER_PROMOTION_LIST,
        {{"list",
          Value::list({event(StrangeLand::battleOfServers, isOpen, leftUntil(land_.ends)),
                       event(arena, isOpen, leftUntil(lord.world.part<Tournaments>().endFor.at(&lord)())),
                       flags})}});
  }
  void tellServers(MsgType answer, const std::vector<StrangeLand::Side>& standing) const {
    std::vector<std::string> all;
    for (const auto& [id, name, points] : standing) all.push_back(fmt::format("{}:{}:{}", id, name, points));
    Value list = Value::list();
    if (!all.empty())
      list.push(Value::table({{"name", "tid47090"}, {"data", fmt::format("{}", fmt::join(all, ","))}}));
    lord.tell(answer, {{"list", list}});
  }
  void tellRanking() {
    Value list = Value::list();
    const std::string& server = land_.sides[0].name;
    for (const auto& [one, points] : lord.world.part<Scores>().ranked(StrangeLand::ranking, land_.begins))
      list.push(Value::table(
          {{"item", Value::list({one->uid, points, one->name, one->world.sid, server, one->level})}}));
    lord.tell(MsgType::CROSS_SEVER_SCORE_RANK, {{"list", list}});
  }

  // ---- camps
  void join(const Value& c) {
    if (flags_.phase() != FlagBattle::signUp) return lord.refuse("ACTIVITY_NO_OPEN");
    c["join"].toBool() ? void(flags_.joined.insert(&lord)) : void(flags_.joined.erase(&lord));
    lord.tell(MsgType::CROSS_FLAG_JOIN, {{"join", hasJoined()}});
  }
  void tellCamps(MsgType answer) const {
    Value list = Value::list();
    for (const FlagBattle::Camp& camp : flags_.standing()) {
      const auto place =
          size_t(std::ranges::find(flags_.camps, camp.name, &FlagBattle::Camp::name) - flags_.camps.begin());
      list.push(
          Value::table({{"item", Value::list({camp.name, flags_.members(place).size(), camp.points})}}));
    }
    const Value group = Value::table({{"title", "tid47082"}, {"list", list}});
    lord.tell(answer, {{"list", Value::list({group})}});
  }
  void tellOwnCamp(MsgType answer) const {
    const size_t camp = FlagBattle::campOf(lord);
    const Ranking ranking = lord.world.part<Scores>().ranked(FlagBattle::ranking, flags_.begins());
    Ranking all;
    for (Lord* one : flags_.members(camp)) {
      const int64_t place = placeOf(*one, ranking);
      all.emplace_back(one, place ? ranking[size_t(place - 1)].second : 0);
    }
    Value list = Value::list();
    for (const auto& [one, points] : sorted(all))
      list.push(Value::table(
          {{"uid", one->uid}, {"item", Value::list({one->name, flags_.camps[camp].name, points})}}));
    lord.tell(answer, {{"title", "tid47082"}, {"list", list}});
  }
  /// For camps and lords by their places, and for points.
  void tellFlagPrizes(int64_t tier) const {
    constexpr int64_t forPoints = 3;
    Value bands = Value::list();
    if (tier == forPoints)
      for (const auto& [least, gems] : FlagBattle::gifts)
        bands.push(Value::table({{"bg", least}, {"ed", least}, {"rw", listOf(Amounts{{GEMS, gems}})}}));
    else
      for (const PrizeBand& band : prizeBands())
        if (tier != 1 || band.first <= std::ssize(flags_.camps))
          bands.push(Value::table({{"bg", band.first}, {"ed", band.last}, {"rw", listOf(band.prize)}}));
    const Value all = Value::table({{"title", "tid47082"}, {"list", bands}});
    lord.tell(MsgType::CROSS_FLAG_REWARD, {{"list", Value::list({all})}});
  }

  // ---- there
  void visit() {
    const int64_t event = lord.noted["event"].toInt(StrangeLand::battleOfServers);
    if (event == StrangeLand::flags && !flags_.isOpenTo(lord))
      return lord.tell(MsgType::CROSS_SEVER_SHUT_DOWN);
    land_.visitors[&lord] = event;
    const auto [x, y] = StrangeLand::throne;
    Value thrones = Value::list();
    if (event == StrangeLand::battleOfServers)
      thrones.push(
          Value::table({{"x", x}, {"y", y}, {"my", int64_t(land_.isThroneOurs())}, {"name", "tid91900"}}));
    lord.tell(MsgType::MSG_CROSS_PLAYER_ENTRY, Value::table({{"x", StrangeLand::camp.x},
                                                             {"y", StrangeLand::camp.y},
                                                             {"ts", thrones},
                                                             {"familyDegree", leads()},
                                                             {"lansize", 0},
                                                             {"maxLansize", 0},
                                                             {"moveCity", 1}}));
    tellMarks(lord);
    if (event == StrangeLand::flags && flags_.untilStart())
      lord.tell(MsgType::CROSS_FLAG_READY, {{"countdown", flags_.untilStart()}});
  }
  void leave() {
    land_.leave(lord);
    lord.tell(MsgType::CROSS_SEVER_ONEXIT);
  }
  void mark(const Value& c) {
    if (c["x"].toInt() < 0)
      land_.marks.erase(&lord);
    else if (leads())
      land_.marks[&lord] = c;
    for (const auto& [one, event] : land_.visitors) tellMarks(*one);
  }
  void tellMarks(const Lord& reader) const {
    Value list = Value::list();
    for (const auto& [one, mark] : land_.marks) {
      list.push(Value::table({{"x", mark["x"]},
                              {"y", mark["y"]},
                              {"familyName", one->shorName},
                              {"playerName", one->name},
                              {"txt", mark["content"]},
                              {"mine", one == &reader}}));
    }
    reader.tell(MsgType::MAP_MARK_KING, {{"list", list}});
  }

  /// On the spot, for free.
  void offerTreatment() const {
    lord.tell(MsgType::CROSS_TREAT_QUICK, {{"show", int64_t(treatments_ > 0 && sizeOf(lord.wounded) > 0)},
                                           {"cid", 1},
                                           {"times", treatments_},
                                           {"countdown", leftUntil(treatsUntil_) / 1000}});
  }
  void heal() {
    if (treatments_ <= 0 || !leftUntil(treatsUntil_) || !sizeOf(lord.wounded))
      return lord.refuse("NO_CAN_TREAT_SOLDIER");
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
  FlagBattle& flags_ = lord.world.part<FlagBattle>();
  int64_t treatments_ = 3, treatsUntil_ = 0;
  bool watches_ = false;
};

const Registered<CrossEvents> crossEvents;

}  // namespace
