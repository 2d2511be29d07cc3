// Events between servers (practice/features/StrangeLand.h): the way there and back, and the fight for the
// throne. FlagBattle.h has the other one.
#include "practice/features/StrangeLand.h"

#include <fmt/format.h>

#include <algorithm>

#include "folders.h"
#include "practice/Alliances.h"
#include "practice/features/FlagBattle.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/features/activities/Tournament.h"
#include "practice/features/contests/Scores.h"
#include "practice/news.h"
#include "practice/tables.h"
#include "tables/places.h"

bool isAbroad(const Lord& lord) { return lord.world.part<StrangeLand>().visitors.contains(&lord); }
// A lord who is not abroad yields 0, and isAt compares that number with the event it is asked
// about.
int64_t eventOf(const Lord& lord) {
  const auto& visitors = lord.world.part<StrangeLand>().visitors;
  const auto known = visitors.find(&lord);
  return known == visitors.end() ? 0 : known->second.event;
}

StrangeLand::StrangeLand(World& world) : world_(world) { open(); }

void StrangeLand::keep(Memory& memory) {
  // The copy is handed over instead of begins itself. If it comes back different, the kept state
  // is of another day's battle, so sides and places are not read and those that open() has just
  // set up stay. The battle must therefore come before the comparison.
  int64_t battle = begins;
  memory("battle", battle)("before", before)("marks", marks);
  if (battle == begins) memory("sides", sides)("places", places_);
}

// ---------------------------------------------------------------- the battle of servers

/// The own server and the next three of the list that players choose from.
void StrangeLand::open() {
  const Value all = dataFrom(PRACTICE_DIR + "/data/account.json")["/servers"]["cn"];
  const auto own =
      std::ranges::find(all.items(), world_.sid, [](const Value& one) { return one["sid"].toInt(); });
  sides.clear();
  for (size_t i = 0; i < 4; ++i) {
    // The list is read as a ring: with 10 servers and the own one at index 8, the sides are 8, 9,
    // 0 and 1. The own server thus becomes sides[0], and the rest of the code relies on side 0
    // being ours.
    const Value& server = all[(size_t(own - all.items().begin()) + i) % all.size()];
    sides.push_back({server["sid"].toInt(), server["name"].toText()});
  }
  begins = today() * day;
  ends = begins + day;
  // Scores are filed under the start of the battle, so each day has a ranking of its own. close()
  // needs the same begins to find it again.
  world_.part<Scores>().open(ranking, begins);
  places_.clear();
  // The right side is evaluated before the new entry exists, so size() counts the forts placed so
  // far. They go to sides 1, 2, 3, 1 and so on, and none to side 0.
  for (const Value& fort : rows("netbattle_fortdata").items())
    places_[Land::fortTile(fort)] = {1 + places_.size() % 3, serverNow()};
  // Added after the forts, as an entry made earlier would count in the size that deals them out.
  places_[throne] = {1, serverNow()};
  for (const Lord* lord : world_.lords) invite(*lord);
  reign();
  world_.after(ends - serverNow(), [this] { close(); });
}

// The order matters: standing, ranking and messages all read the sides, places and begins of the
// battle that ends, and open() at the end replaces them and sets the timer for the next close().
void StrangeLand::close() {
  before = standing();
  // The standing is sorted, so the index of the own server plus 1 is its place: found at index 1,
  // it is second. Each lord in the ranking gets the prize for that place and another for his own.
  const int64_t ofServer = std::ranges::find(before, sides[0].id, &Side::id) - before.begin() + 1;
  for (int64_t place = 0; const auto& [lord, points] : world_.part<Scores>().ranked(ranking, begins)) {
    sendPrize(*lord, ofServer, sides[0].name);
    sendPrize(*lord, ++place, "tid94604");
    // The first band whose points he reaches counts, so the bands must run from the highest demand
    // down for him to get the best one. Whoever reaches none gets no gift.
    const auto best =
        std::ranges::find_if(prizeBands(), [&](const PrizeBand& band) { return points >= pointsFor(band); });
    if (best != prizeBands().end()) sendGift(*lord, "tid94604", best->prize);
  }
  Value list = Value::list();
  for (const Side& side : before)
    list.push(Value::table({{"id", side.id}, {"sn", ""}, {"nm", side.name}, {"sc", side.points}}));
  tellVisitors(battleOfServers, MsgType::CROSS_THRONE_END, Value::table({{"list", list}}));
  open();
}

void StrangeLand::invite(const Lord& lord) const {
  constexpr int64_t grownUp = 15, isOpen = 1;
  if (lord.townCentre()["level"].toInt() < grownUp) return;
  lord.tell(MsgType::CROSS_SEVER_STATUS, {{"st", isOpen},
                                          {"status", int64_t(visitors.contains(&lord))},
                                          {"cid", int64_t(battleOfServers)},
                                          {"time", leftUntil(ends)}});
}

int64_t StrangeLand::earned(Tile at, const Place& place) {
  constexpr int64_t ofFort = 10;  // minutes for a point
  // The throne gives a point a minute, a fort one in ten: held for 25 minutes they give 25 and 2.
  // The division drops the rest, and a change of holder starts the count anew.
  return (serverNow() - place.since) / minute / (at == throne ? 1 : ofFort);
}

// Works on a copy: what the present holders have earned is added here but not stored in sides.
// take() adds it there once a place changes hands, and storing it here too would count it twice.
std::vector<StrangeLand::Side> StrangeLand::standing() const {
  std::vector<Side> all = sides;
  // place.side is an index in the order of sides, so this must be done before the sorting. The
  // sort is stable, and with equal points the earlier side, ours first, stays ahead.
  for (const auto& [at, place] : places_) all[place.side].points += earned(at, place);
  std::ranges::stable_sort(all, std::greater(), &Side::points);
  return all;
}

void StrangeLand::take(Tile at, size_t side) {
  Place& place = places_.at(at);
  // Copied, because place refers to the entry that is overwritten below. The points of the last
  // holder have to be added before that too, since they depend on the old time.
  const size_t last = place.side;
  sides[last].points += earned(at, place);
  place = {side, serverNow()};
  // If another side takes the place, the armies that stand guard there have lost it and go back.
  // When side 0 takes it, nobody is sent away.
  if (side)
    for (March* guard : world_.part<Marches>().guards(at, true)) world_.part<Marches>().turnBack(*guard);
  if (at == throne) {
    const Side &winner = sides[side], &loser = sides[last];
    if (!side || !last)  // what others win from each other is no news
      tellVisitors(battleOfServers, MsgType::CROSS_THRONE_OCCUPY,
                   Value::table({{"mstShortName", "S" + std::to_string(winner.id)},
                                 {"mstName", winner.name},
                                 {"shortName", "S" + std::to_string(loser.id)},
                                 {"name", loser.name},
                                 {"win", 1}}));  // 0 would send them home
    // Each change on the throne starts a new reign, which frees the captives and sets the clock
    // anew. The message below is for forts alone.
    return reign();
  }
  tellVisitors(battleOfServers, MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
               told(at, sides[side].name, isOurs(at)));
}

/// For a while; then the next of the others are stronger, and take a fort as well that nobody guards. Whom
/// the last ruler has captured is free.
void StrangeLand::reign() {
  // Captor 0 means free, which works because side 0 is the own server and does not capture its own
  // lords. capture() changes a field of the visit and not the map, so the loop can go on.
  for (const auto& [lord, visit] : visitors)
    if (visit.captor) capture(*lord, 0);
  // A timer that has been set is not taken back, so each reign has a number and an outdated timer
  // does nothing. If the throne falls after 10 minutes, the timer due at 30 finds a newer turn,
  // and the one that counts is due at 40.
  world_.after(hour / 2, [this, turn = ++turn_] {
    if (turn != turn_) return;
    // Goes round the other sides and leaves out 0: with four sides, 0 leads to 1, 1 to 2, 2 to 3
    // and 3 to 1. It is worked out before either place changes hands, so fort and throne go to the
    // same side.
    const size_t next = 1 + places_.at(throne).side % (sides.size() - 1);
    const auto ours = std::ranges::find_if(places_, [&](const auto& one) {
      return one.first != throne && isOurs(one.first) &&
             world_.part<Marches>().guards(one.first, true).empty();
    });
    if (ours != places_.end()) take(ours->first, next);
    // This ends in reign() again, which sets the next timer; that is how the turns go on without a
    // player.
    take(throne, next);
  });
}

// ---------------------------------------------------------------- the map

bool StrangeLand::isAt(const Lord& lord, int64_t event) const { return eventOf(lord) == event; }

void StrangeLand::enter(const Lord& lord, int64_t event) {
  // Someone at another event leaves it first, with his armies and his city there. For someone from
  // home, leave() finds no visit and stops early.
  if (!isAt(lord, event)) leave(lord);
  // If he is already at this event, as after a broken link, try_emplace keeps his visit, with the
  // same city and captor. Otherwise he gets a free site.
  visitors.try_emplace(&lord, Visit{event, freeSite()});
  changedCity(lord);
  world_.part<Marches>().countRallies();
}

/// Side by side, the first one in the middle.
Tile StrangeLand::freeSite() const {
  constexpr int64_t inRow = 20, rows = 3, apart = 4;
  Tile site;
  for (int64_t i = 0; i < inRow * rows; ++i) {
    // The sites alternate left and right of the middle: i = 0, 1, 2, 3 gives x = 50, 46, 54, 42.
    // After 20 sites the next row begins 4 tiles lower in y, at 36 and then 32.
    const int64_t aside = (i % inRow + 1) / 2 * (i % 2 ? -apart : apart);
    site = {50 + aside, 40 - i / inRow * apart};
    // Visitors of both events are compared, so a site is not shared between events either. If all
    // 60 are taken, the loop runs out and the last site tried is returned.
    if (std::ranges::none_of(visitors, [site](const auto& one) { return one.second.city == site; })) break;
  }
  return site;
}

// In the battle of servers all visitors are on the same side; in the flag battle the camp decides
// as well. A visitor is his own friend here, so loops that mean only others have to leave him out
// themselves.
bool StrangeLand::areFriends(const Lord& a, const Lord& b) const {
  const auto first = visitors.find(&a), second = visitors.find(&b);
  return first != visitors.end() && second != visitors.end() && first->second.event == second->second.event &&
         (first->second.event != flags || FlagBattle::campOf(a) == FlagBattle::campOf(b));
}

// Any tile of the city counts, not just its main one. The pointer leads into visitors and holds
// only until that lord leaves; nullptr means that no friend's city is there.
const StrangeLand::Visit* StrangeLand::friendAt(const Lord& lord, Tile tile) const {
  for (const auto& [one, visit] : visitors)
    if (one != &lord && areFriends(*one, lord) && std::ranges::count(Land::partsOf(visit.city), tile))
      return &visit;
  return nullptr;
}

/// His armies are at home at once.
void StrangeLand::leave(const Lord& lord) {
  Marches& marches = world_.part<Marches>();
  for (const March* march : marches.of(lord)) {
    if (!march->isAbroad) continue;
    // Copied, because dissolving a rally may remove the march itself. That is also why the id is
    // looked up again before the army is brought home.
    const int64_t id = march->id;
    if (march->team == id) marches.dissolve(id);
    if (marches.all.contains(id)) marches.comeHome(id);
  }
  const auto known = visitors.find(&lord);
  // Checked only after the armies, so those still marked as abroad come home even if the visit is
  // already gone.
  if (known == visitors.end()) return;
  const Tile city = known->second.city;
  // Armies of others that guard his city would stand on an empty tile, so they are sent back.
  for (March* guest : marches.guards(city, true)) marches.turnBack(*guest);
  // The friends have to be told before the visit is erased, as areFriends() finds nobody who is
  // not in visitors.
  for (const auto& [one, visit] : visitors)
    if (one != &lord && areFriends(*one, lord))
      for (const Tile part : Land::partsOf(city))
        one->tellThere(MsgType::MSG_WORLD_REMOVE, Value::table({{"x", part.x}, {"y", part.y}}));
  visitors.erase(known);
  marches.countRallies();
}

// An order is meant for this map if it starts from the tile of his city here.
bool StrangeLand::hears(const Lord& lord, const Value& order) const {
  const auto known = visitors.find(&lord);
  return known != visitors.end() && tileOf(order, "ox", "oy") == known->second.city;
}
bool StrangeLand::isSeen(const Lord& lord, Tile tile) const {
  constexpr int64_t size = 100;
  return visitors.contains(&lord) && tile.x <= size && tile.y <= size;
}

/// What the map says of a lord.
Value StrangeLand::card(const Lord& lord) const {
  // Needs a visitor, since at() throws for anyone else. A captor of 0 gives an empty name, which
  // shows the city as free.
  const size_t captor = visitors.at(&lord).captor;
  return with(world_.part<Land>().card(lord), {{"cityMasterName", captor ? sides[captor].name : ""}});
}

// Both callers pass friends only, so there is no hostile state; the viewer's own city is told
// apart from those of allies.
static Value pointOf(const Lord& owner, Tile city, Tile part, const Lord& viewer) {
  return Value::table({{"x", part.x},
                       {"y", part.y},
                       {"type", part == city ? POINT_CITY : POINT_CITY_PART},
                       {"uid", owner.uid},
                       {"state", &owner == &viewer ? OCC_STATE_OWN : OCC_STATE_ALLIED}});
}

// He hears of his own city too, as he counts as his own friend. The card is the same for all, but
// the state in each point depends on who looks.
void StrangeLand::changedCity(const Lord& lord) const {
  const Tile city = visitors.at(&lord).city;
  const Value about = card(lord);
  for (const auto& [one, visit] : visitors)
    if (areFriends(*one, lord))
      for (const Tile part : Land::partsOf(city))
        one->tellThere(MsgType::WORLD_POINT, withAll(pointOf(lord, city, part, *one), about));
}

void StrangeLand::capture(const Lord& lord, size_t side) {
  // Set first, as both messages below read it back: one tells him, the other shows his friends the
  // captor's name on the city.
  visitors.at(&lord).captor = side;
  tellCaptor(lord);
  changedCity(lord);
}

void StrangeLand::tellCaptor(const Lord& lord) const {
  const size_t captor = visitors.at(&lord).captor;
  captor ? lord.tellThere(MsgType::FAMILY_CAPTIVE, Value::table({{"name", sides[captor].name}}))
         : lord.tellThere(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS, Value::table());
}

/// Cities, and what is fought for.
Value StrangeLand::view(const Lord& lord) const {
  const int64_t whole = 10'000;
  Value points = Value::list();
  if (isAt(lord, battleOfServers))
    points.push(Value::table({{"x", throne.x},
                              {"y", throne.y},
                              {"type", POINT_THRONE},
                              {"state", isOurs(throne) ? OCC_STATE_ALLIED : OCC_STATE_HOSTILE},
                              {"name", "tid91900"},
                              {"cityDefense", whole},
                              {"cityMaxDefense", whole}}));
  Value owners = Value::list();
  for (const auto& [one, visit] : visitors) {
    if (!areFriends(*one, lord)) continue;
    owners.push(card(*one));
    for (const Tile part : Land::partsOf(visit.city)) points.push(pointOf(*one, visit.city, part, lord));
  }
  Value view = Value::table({{"list", owners}, {"plist", points}});
  Value forts = Value::list();
  // Forts and the throne belong to the battle of servers; in the flag battle the same list carries
  // what FlagBattle gives instead.
  if (isAt(lord, battleOfServers))
    for (const auto& [at, place] : places_)
      if (at != throne) forts.push(told(at, sides[place.side].name, isOurs(at)));
  view.set("flist", isAt(lord, flags) ? world_.part<FlagBattle>().all(lord) : forts);
  return view;
}

Value StrangeLand::told(Tile fort, const std::string& holder, bool isOurs) {
  constexpr int64_t whole = 100;
  Value told = Value::table({{"x", fort.x},
                             {"y", fort.y},
                             {"type", int64_t(!holder.empty())},
                             {"state", isOurs ? OCC_STATE_ALLIED : OCC_STATE_HOSTILE},
                             {"defense", whole},
                             {"srcDefense", whole}});
  return holder.empty() ? told : with(told, {{"name", holder}, {"mine", int64_t(isOurs)}});
}

/// Whoever holds a place has left a garrison.
Battle StrangeLand::battle(const Lord& lord, Tile at) const {
  // Flags come first, as they are not in places_. A tile that is neither flag nor place gives a
  // battle with one empty defender and no name.
  if (isAt(lord, flags) && FlagBattle::rowOf(at)) return world_.part<FlagBattle>().battle(at);
  const auto place = places_.find(at);
  if (!isAt(lord, battleOfServers) || place == places_.end()) return {.at = at, .defenders = {{}}};
  const bool isThrone = at == throne;
  const Value& fort = row("netbattle_fortdata", at.x * 10'000 + at.y);
  // The throne has a fixed garrison, while that of a fort comes from its row, whose key is made
  // from the tile: x = 50, y = 40 gives 500040. A place that is ours has no garrison.
  const Army garrison = isThrone ? Army{{103, 1500}, {303, 900}} : guardsFrom(fort["capNpc"]);
  return {.at = at,
          .name = isThrone ? "tid91900" : nameOf("netbattle_fortdata", fort["id"].toInt()),
          .over = isThrone ? Battle::THRONE : Battle::FORT,
          .defenders = {{.name = sides[place->second.side].name, .army = isOurs(at) ? Army() : garrison}}};
}

// An empty answer means that nothing stands in the way. To stay, the place must be a friend's city
// or ours; to attack, it must belong to somebody else. A friend's city is checked first, because
// it is not among the places.
std::string_view StrangeLand::obstacle(const Lord& lord, Tile at, bool stays) const {
  if (friendAt(lord, at)) return stays ? "" : "CAN_NOT_ATTACK";
  const FlagBattle& battle = world_.part<FlagBattle>();
  const bool isFlag = isAt(lord, flags) && FlagBattle::rowOf(at);
  if (!isFlag && (!places_.contains(at) || !isAt(lord, battleOfServers))) return "CAN_NOT_ATTACK";
  if (isFlag && (!battle.isOpenTo(lord) || battle.untilStart())) return "ACTIVITY_NO_OPEN";
  const bool isOurs = isFlag ? battle.isOurs(at, lord) : this->isOurs(at);
  if (stays) return isOurs ? "" : "NOT_MINE_LAND";
  return isOurs ? "CROSS_CAN_NOT_ATTACK_THE_SAME_CAMP" : "";
}

void StrangeLand::giveUp(const Lord& lord, Tile at) {
  // The throne can't be given up. A fort given up goes to side 1 through take(), which stores the
  // points earned until then and sends the guards back.
  if (at == throne || !isOurs(lord, at)) return lord.refuse("NOT_USER_FORTRESS");
  isAt(lord, flags) ? world_.part<FlagBattle>().giveUp(at) : take(at, 1);
}

void StrangeLand::fight(const std::vector<March*>& armies) {
  // There must be at least one army; the first one gives the lord and the target for all of them.
  Lord& lord = *armies.front()->lord;
  const Tile at = armies.front()->to;
  if (!obstacle(lord, at).empty()) return;  // an ally was faster
  const bool isFlag = isAt(lord, flags);
  FlagBattle& ofFlags = world_.part<FlagBattle>();
  Battle battle = this->battle(lord, at);
  for (March* march : armies) battle.attackers.push_back(march->troop());
  battle.fight();
  // Set before the report is made, together with isAbroad, so that both are there when it is
  // written.
  battle.taken = battle.won;
  battle.isAbroad = true;
  battle.report();
  for (const Troop& troop : battle.attackers) {
    troop.lord->recount();
    // Kills count in full in the battle of servers and by the hundred in the flag battle, where
    // 250 kills give 2 points. Each event has its own ranking and start.
    world_.part<Scores>().add(isFlag ? FlagBattle::ranking : ranking, isFlag ? ofFlags.begins() : begins,
                              *troop.lord, int64_t(troop.kills) / (isFlag ? 100 : 1));
    offerTreatment(*troop.lord);
    // Only those who are beaten at the throne are captured. obstacle() has ruled out that it is
    // ours, so the ruler here is not side 0, which would mean free.
    if (battle.won || at != throne) continue;
    const size_t ruler = places_.at(at).side;  // who comes after them
    capture(*troop.lord, ruler);
    tellNews(*troop.lord, NOTICE_CAPTURED,
             {battle.name, sides[ruler].name, troop.lord->name, troop.lord->familyName});
  }
  if (!battle.won) return;
  if (isFlag) return ofFlags.take(at, lord);
  // On the throne this starts a new reign, which also frees those captured in earlier attacks.
  take(at, 0);
}

void StrangeLand::tellVisitors(int64_t event, MsgType type, const Value& content) const {
  for (const auto& [lord, visit] : visitors)
    if (visit.event == event) lord->tellThere(type, content);
}

namespace {

// One lord's side of the events: it answers his orders and keeps his free treatments. What is
// shared between lords lies in StrangeLand and FlagBattle, to which it holds references.
class CrossEvents final : public Feature {
 public:
  explicit CrossEvents(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(CROSS_SEVER_PROMOTION_LIST, &CrossEvents::showEvents);
    on(CROSS_SEVER_FIGHT_RECORD,
       [this](const Value&) { tellServers(CROSS_SEVER_FIGHT_RECORD, land_.standing()); });
    // The result of the last battle that ended, while the record above shows the one going on.
    // Until a battle has been closed there is none, and the list is empty.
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
    on(CROSS_TREAT_QUICK_START, &CrossEvents::heal);
    on(MAP_MARK_KING, &CrossEvents::mark);
  }
  void signIn() override {
    if (!lord.there && !lord.goesOn) land_.leave(lord);  // he has ended the game there, and begins at home
    land_.invite(lord);
    // watch() sets its own next timer, so it must be started once; a second start at a later
    // sign-in would send everything twice.
    if (!std::exchange(watches_, true)) watch();
  }
  void newDay() override { treatments_ = 3; }
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::raised && deed.what == lord.townCentre()["id"].toInt())
      land_.invite(lord);  // he may be grown up now
  }
  void hasFought() {
    constexpr int64_t lasts = 10 * minute;
    treatsUntil_ = serverNow() + lasts;
    offerTreatment();
    // Whether he may still heal is worked out anew then. If he has fought again meanwhile,
    // treatsUntil_ has moved on and the offer stays; otherwise this message withdraws it.
    lord.world.after(lasts, [this] { offerTreatment(); });  // which may be over then
  }
  void tellEvents() const {
    constexpr int64_t arena = 2, waits = 0, isOpen = 1, cantTakePart = 1;
    const auto event = [](int64_t id, int64_t status, int64_t time) {
      return Value::table({{"id", id}, {"status", status}, {"time", time}, {"ext", 0}});
    };
    const Tournament& tournament = lord.world.part<Tournament>();
    const bool isOver = tournament.now.stage == Tournament::OVER;
    // Whoever has not signed up can't take part once the fight is on, and is told so through
    // "ext".
    const bool isLate = flags_.phase() == FlagBattle::fights && !hasJoined();
    const Value flags = with(event(StrangeLand::flags, flags_.phase(), flags_.left()),
                             {{"join", hasJoined()}, {"ext", isLate ? cantTakePart : 0}});
    lord.tell(MsgType::CROSS_SEVER_PROMOTION_LIST,
              {{"list", Value::list({event(StrangeLand::battleOfServers, isOpen, leftUntil(land_.ends)),
                                     event(arena, isOver ? waits : isOpen,
                                           isOver ? 1000 * tournament.left()
                                                  : leftUntil(tournament.startOf(Tournament::OVER))),
                                     flags})}});
  }

 private:
  bool mayMark() const { return leadsAlliance(rankOf(lord)) || lord.world.part<Kingdom>().officeOf(lord); }
  bool hasJoined() const { return flags_.joined.contains(&lord); }
  void showEvents() const {
    lord.world.part<Tournament>().visit(lord);
    tellEvents();
  }
  /// He hears when the flag battle goes on.
  void watch() {
    // Wakes when the present phase is over, then waits for the next one. The timer goes on while
    // he is away, and just the message is left out.
    lord.world.after(flags_.left(), [this] {
      if (lord.home) showEvents();
      watch();
    });
  }

  void tellServers(MsgType answer, const std::vector<StrangeLand::Side>& standing) const {
    std::vector<std::string> all;
    // Servers go out as one text, such as "1:A:30,2:B:12". The names in the binding follow the
    // order of the fields of Side.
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
    if (flags_.phase() != FlagBattle::signUp) return lord.refuse("SIGN_UP_END");
    // Signing up or off twice changes nothing. The casts are there because both branches need the
    // same type.
    c["join"].toBool() ? void(flags_.joined.insert(&lord)) : void(flags_.joined.erase(&lord));
    lord.tell(MsgType::CROSS_FLAG_JOIN, {{"join", hasJoined()}});
    lord.tell(MsgType::ACTIVITY_UPDATE_DETAIL,
              {{"activityId", int64_t(ACTIVITY_ID_NET_BATTLE_DUOQI)}, {"join", hasJoined()}});
  }
  void tellCamps(MsgType answer) const {
    Value list = Value::list();
    for (const FlagBattle::Camp& camp : flags_.standing()) {
      // The standing is in another order than camps, while members() wants the index in camps, so
      // the camp is looked up by its name.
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
      // Places count from 1, so the third is at index 2; 0 means that he is not in the ranking.
      // Such members are still listed, with 0 points.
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
    if (event == StrangeLand::flags && !flags_.isOpenTo(lord)) {
      land_.leave(lord);
      return lord.tell(MsgType::CROSS_SEVER_SHUT_DOWN);
    }
    // Must come before the lines below, which look up his city and his captor among the visitors.
    land_.enter(lord, event);
    const auto [x, y] = StrangeLand::throne;
    const Tile city = land_.visitors.at(&lord).city;
    Value thrones = Value::list();
    if (event == StrangeLand::battleOfServers)
      thrones.push(Value::table(
          {{"x", x}, {"y", y}, {"my", int64_t(land_.isOurs(StrangeLand::throne))}, {"name", "tid91900"}}));
    lord.tell(MsgType::MSG_CROSS_PLAYER_ENTRY, Value::table({{"x", city.x},
                                                             {"y", city.y},
                                                             {"ts", thrones},
                                                             {"familyDegree", mayMark()},
                                                             {"lansize", 0},
                                                             {"maxLansize", 0},
                                                             {"moveCity", 1}}));
    // Sent on each entry, so a captive who comes back after a broken link learns again who holds
    // him.
    land_.tellCaptor(lord);
    tellMarks(lord);
    tellReportsThere(lord);  // some may have come while his link was broken
    if (event == StrangeLand::flags && flags_.untilStart())
      lord.tell(MsgType::CROSS_FLAG_READY, {{"countdown", flags_.untilStart()}});
  }
  void leave() {
    land_.leave(lord);
    lord.tell(MsgType::CROSS_SEVER_ONEXIT);
  }
  void mark(const Value& c) {
    if (!isAbroad(lord)) return lord.refuse("NOT_VAILD_POINT");
    // A negative x removes his mark, even if he may no longer set one. Each lord has one mark, and
    // a new one replaces it.
    if (c["x"].toInt() < 0)
      land_.marks.erase(&lord);
    else if (mayMark())
      land_.marks[&lord] = with(c.copy(), {{"event", eventOf(lord)}});
    else
      return lord.refuse("ONLY_COMMANDER_CAN_MARK");
    // All visitors are told, whatever their event; tellMarks() picks out the marks that belong to
    // the reader's.
    for (const auto& [one, visit] : land_.visitors) tellMarks(*one);
  }
  void tellMarks(const Lord& reader) const {
    Value list = Value::list();
    for (const auto& [one, mark] : land_.marks) {
      if (!land_.isAt(reader, mark["event"].toInt(StrangeLand::battleOfServers))) continue;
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
  bool mayHeal() const { return treatments_ > 0 && leftUntil(treatsUntil_) && sizeOf(lord.wounded); }
  void offerTreatment() const {
    lord.tell(MsgType::CROSS_TREAT_QUICK, {{"show", int64_t(mayHeal())},
                                           {"cid", 1},
                                           {"times", treatments_},
                                           {"countdown", inSeconds(leftUntil(treatsUntil_))}});
  }
  void heal() {
    if (!mayHeal()) return lord.refuse("NO_CAN_TREAT_SOLDIER");
    --treatments_;
    // One limit for all kinds together, used up in the order of the map: with a march size of 5000
    // it is 500, so of 300 and 400 wounded, 300 and 200 are healed.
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
  void keep(Memory& memory) override { memory("treatments", treatments_)("treatsUntil", treatsUntil_); }
  // treatsUntil_ is a point in time and not a duration, so it stays right when kept and read back.
  int64_t treatments_ = 3, treatsUntil_ = 0;
  bool watches_ = false;
};

const Registered<CrossEvents> crossEvents;

}  // namespace

// The class is hidden in this file, so others come in through these two. This one begins a new
// period for healing, unlike the method of the same name, which merely tells how things stand.
void offerTreatment(Lord& lord) { lord.feature<CrossEvents>().hasFought(); }
void tellCrossEvents(Lord& lord) { lord.feature<CrossEvents>().tellEvents(); }
