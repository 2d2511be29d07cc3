// The mine war: three categories of mines, each the same for all who have signed up for it. Neighbours dig
// there like players; who comes from another server has to be driven out. One war follows the other, and one
// signs up for the next.
#include <algorithm>
#include <array>

#include "practice/Activity.h"
#include "practice/Battle.h"
#include "practice/features/Mails.h"
#include "practice/features/Shops.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/Warships.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"
#include "tables/gameConstants.h"
#include "tables/shops.h"

namespace {

// Lords sign up for a war that starts on the next half hour, send armies to mines and get goods
// and points for what these dig. Each lord has a Mines of his own, while the mines themselves lie
// in a part of the world, found by the war's beginning and category. A party sets out, digs and
// comes home; each step is a scheduled job that starts the next. The first lord to begin a war
// fills its mines, and at the end all loads are counted before the prizes are given.
constexpr int64_t mineCount = 15;
struct Digger {
  int64_t uid;
  std::string name;
  Army army;
  // The load is worked out from this time whenever it is asked for; nothing adds it up along the
  // way.
  int64_t since;
  Lord* lord = nullptr;  // none: from another server
};
struct MineField {
  /// Of each mine. The first is the captain.
  std::array<std::vector<Digger>, mineCount> diggers;
  std::array<int64_t, mineCount> safeUntil{};
  // Without it a mine's total would fall whenever an army leaves.
  std::array<int64_t, mineCount> carriedOff{};  // by those who have left
  bool isFilled = false;
};
class Mines;
struct MineFields {
  explicit MineFields(World&) {}
  // Each Mines enters itself when made and leaves when destroyed, so the pointers stay good.
  // Sign-ups are counted from here.
  std::set<const Mines*> lords;
  std::map<std::pair<int64_t, int64_t>, MineField> all;  // by the war's beginning and category
};

class Mines final : public Activity {
 public:
  Mines(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    using enum MsgType;
    fields_.lords.insert(this);
    on(ACTIVITY_DIGORE_JOIN, [this](const Value& c) { join(c["id"].toInt(), c["reg"].toBool()); });
    on(ACTIVITY_DIGORE_SHOW, [this](const Value& c) {
      if (!fights()) return lord.refuse("ACTIVITY_NO_OPEN");
      // Fifteen mines at five a page make pages 1 to 3; other numbers go to the nearest.
      page_ = std::clamp<int64_t>(c["page"].toInt(), 1, mineCount / onPage);
      showPage();
      Value list = Value::list();
      for (const auto& [number, party] : parties_) list.push(told(party));
      lord.tell(ACTIVITY_DIGORE_ARMY_LIST, {{"list", list}});
    });
    on(ACTIVITY_DIGORE_DETAIL, [this](const Value& c) { showMine(c["index"].toInt()); });
    on(ACTIVITY_DIGORE_EXPED, [this](const Value& c) { send(c); });
    on(ACTIVITY_DIGORE_ARMY_CALLBACK, [this](const Value& c) {
      parties_.contains(c["id"].toInt()) ? callBack(c["id"].toInt()) : lord.refuse("NOT_FOUND_ARMY");
    });
    on(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, [this](const Value& c) {
      const auto party = parties_.find(c["id"].toInt());
      // An army that digs has to be called back first, but one still on its way out can be hurried
      // home as well.
      if (party == parties_.end() || party->second.status == digs) return lord.refuse("ARMY_NOT_RETURNING");
      if (!lord.payEither({ITEM_SPEED_UP, 1}, {GEMS, constant(PRICE_OF_SPEED).toInt()})) return;
      lord.tell(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, c);
      // Ends the party at once. The job that was to bring it home finds it gone and does nothing.
      arriveHome(c["id"].toInt());
    });
    // A negative number becomes a huge one in size_t, which handOver turns away as beyond the
    // diggers.
    on(ACTIVITY_DIGORE_TURNOVER_CAPTAIN,
       [this](const Value& c) { handOver(c["index"].toInt(), size_t(c["leaderIndex"].toInt())); });
  }
  ~Mines() override { fields_.lords.erase(this); }
  Value view() override {
    Value list = Value::list();
    // The highest level of a category is one below the least of the category before: 16 for the
    // second and 8 for the third. 0 stands for no upper limit.
    for (int64_t number = 1; number <= 3; ++number)
      list.push(Value::table({{"id", number},
                              {"level", leastLevel(number)},
                              {"maxLv", number == 1 ? 0 : leastLevel(number - 1) - 1},
                              {"levelAchieve", admits(number)},
                              {"size", 180 * number + signedUp(number)},
                              {"max", number == 3 ? 99'999 : 500},
                              {"fightPower", number == 3 ? 0 : 4'200'000 / number},
                              {"inReg", category_ == number},
                              {"inFight", category_ == number}}));
    return Value::table({{"status", fights() ? 2 : 1},
                         {"countdown", inSeconds(leftUntil(fights() ? begin_ + war : next()))},
                         {"score", pointsFor(lord, SHOP_DIGORE)},
                         {"list", list}});
  }

 private:
  static constexpr int64_t onPage = 5;
  // The usual way is setsOut, digs, comesHome. A party that is called back early or turned away at
  // the mine skips digs and brings no loot.
  enum Status : int64_t { setsOut = 2000, comesHome, digs };
  struct Party {
    int64_t id, mine, status;
    Army army;
    // How long the present step takes and when it ends. Both are overwritten with the next step.
    int64_t time, until;  // of what it does
    Amounts loot;
    int64_t ship;
    int64_t size = 0;  // as it set out
  };

  // ---- the war
  static constexpr int64_t war = 30 * minute;
  // Strictly later than now: 75 minutes lead to 90, and exactly 90 to 120.
  static int64_t next() { return (serverNow() / war + 1) * war; }
  // category_ goes back to 0 with the reward, and that is what ends the war for him.
  bool fights() const { return category_ && serverNow() >= begin_; }
  /// Lords of this world; the others come from elsewhere.
  int64_t signedUp(int64_t number) const {
    // The war has to match too, as a lord may still hold the category of another one.
    const int64_t begin = fights() ? begin_ : next();
    return std::ranges::count_if(
        fields_.lords, [=](const Mines* one) { return one->category_ == number && one->begin_ == begin; });
  }
  // 17, 9 and 1 for the three categories.
  static int64_t leastLevel(int64_t number) { return 25 - 8 * number; }
  bool admits(int64_t number) const {
    const int64_t level = lord.townCentre()["level"].toInt(1);
    return level >= leastLevel(number) && (number == 1 || level < leastLevel(number - 1));
  }

  void join(int64_t number, bool joins) {
    if (fights()) return lord.refuse("SIGN_UP_END");
    // Leaving needs a valid number but no fitting level.
    if (number < 1 || number > 3 || (joins && !admits(number))) return lord.refuse("NOT_MATCH_LVLIMIT");
    category_ = joins ? number : 0;
    // Signing up, leaving and signing up again for the same war leaves begin_ as it was, so just
    // one job waits for it.
    if (std::exchange(begin_, next()) != next()) wait();
    lord.tell(MsgType::ACTIVITY_DIGORE_JOIN, view()["list"][number - 1]);
    show();
  }
  void wait() {
    lord.world.after(leftUntil(begin_), [this] {
      // Asked when the time has come, since he may have withdrawn in the meantime.
      if (category_) begin();
    });
  }
  /// Who comes first finds neighbours in some mines, and lords of another server in others.
  void begin() {
    auto& all = fields_.all;
    // The war before this one stays, as armies and counts may still refer to it; older ones go.
    std::erase_if(all, [this](const auto& one) { return one.first.first < begin_ - war; });
    // All who signed up come here, but the flag lets only the first one fill the mines.
    if (!std::exchange(field().isFilled, true)) fill();
    lord.world.after(leftUntil(begin_ + war), [this] { end(); });
  }
  void fill() const {
    lord.world.part<Scores>().open(minersOf(category_), begin_);
    constexpr const char* strangers[] = {"Bram", "Ysolde", "Tariq", "Petra"};
    // All four of them would be as strong as his best march.
    Army theirs = strongestOf(lord.world.part<Marches>().allOf(lord), lord.marchSize());
    // A quarter of each kind and one more, so that no kind falls to zero: 1000 become 251.
    for (auto& [soldier, count] : theirs) count = 1 + count / std::ssize(strangers);
    std::vector<int64_t> open;  // to neighbours, who leave the first one to players
    for (int64_t mine = 1; mine < mineCount; ++mine) {
      // Mines 1, 7 and 13 are foreign and get two, four and two diggers. More than four can't
      // occur, which is what the list of names holds.
      const bool isForeign = mine % 6 == 1;
      if (!isForeign) open.push_back(mine);
      for (int64_t i = 0; isForeign && i <= mine % 4; ++i)
        diggersOf(mine).push_back({9000 + i, strangers[i], theirs, begin_});
    }
    // They send two armies each, like players, and choose no better than chance.
    const auto chance = [](size_t most) { return size_t(serverChance()()) % most; };
    size_t next = chance(open.size());
    for (Lord* one : lord.world.lords) {
      if (!one->isNeighbour()) continue;
      // Half for each of the two armies, so together they don't exceed what the neighbour has.
      const Army half = strongestOf(one->soldiers, sizeOf(one->soldiers) / 2);
      // The second way lies 1 to 10 steps beyond the first on a round of 11 open mines, so both
      // armies never choose the same one.
      for (const size_t way : {next, next + 1 + chance(open.size() - 1)}) {
        constexpr int64_t forPlayers = 2;
        const int64_t mine = open[way % open.size()];
        // An army that would leave fewer than two places for players stays away; it doesn't look
        // for another mine.
        if (std::ssize(diggersOf(mine)) + forPlayers < placesIn(mine))
          diggersOf(mine).push_back({one->uid, one->name, half, begin_, one});
      }
      ++next;
    }
    constexpr size_t taken = 7;
    // Mine 7 is foreign and starts under protection, so no army can be sent there for the first 15
    // minutes.
    field().safeUntil[taken] = begin_ + safety;
  }
  /// All come home, and once everybody's load is counted, the best are rewarded.
  void end() {
    // Goes over a copy, as callBack changes the parties.
    for (const auto& [number, party] : std::map(parties_))
      if (party.status == digs) callBack(number);
    // Each lord's end comes by here, but the exchange empties the mine, so the neighbours are
    // counted once. Players are counted through their own parties in callBack, even if somebody
    // else has cleared the mine before.
    for (int64_t mine = 0; mine < mineCount; ++mine)
      for (const Digger& one : std::exchange(diggersOf(mine), {}))
        if (one.lord && one.lord->isNeighbour())
          lord.world.part<Scores>().add(minersOf(category_), begin_, *one.lord, dug(mine, one.army, war));
    // A moment later, so that the ends of the other lords, due at the same time, have added their
    // loads before anyone is ranked.
    lord.world.after(1, [this] { reward(); });
  }
  void reward() {
    // Needs category_, which is therefore cleared afterwards.
    sendPrize(lord, placeOf(lord, lord.world.part<Scores>().ranked(minersOf(category_), begin_)), "tid94618");
    category_ = 0;
  }

  // ---- the mines
  bool isOwn(int64_t mine) const { return partyIn(mine) != nullptr; }
  // A field that isn't there yet is created empty by the access.
  MineField& field() const { return fields_.all[{begin_, category_}]; }
  std::vector<Digger>& diggersOf(int64_t mine) const { return field().diggers[size_t(mine)]; }
  // The first digger speaks for all, since foreigners and lords of this world never share a mine:
  // one has to drive them out before digging.
  bool isHostile(int64_t mine) const { return !diggersOf(mine).empty() && !diggersOf(mine)[0].lord; }
  const std::string& serverOf(int64_t mine) const {
    // The answer serves as an index: 0 is this world's side, 1 the foreign one.
    return lord.world.part<StrangeLand>().sides[isHostile(mine)].name;
  }
  static int64_t kindOf(int64_t mine) { return mine % 4 + 1; }
  static int64_t placesIn(int64_t mine) { return row("ore_res", kindOf(mine))["numLimit"].toInt(); }
  static int64_t goodOf(int64_t mine) {
    constexpr int64_t goods[] = {WOOD, FOOD, STONE, GOLD};
    // The table counts goods from one, in the order of the list above.
    return goods[row("ore_res", kindOf(mine))["resource"].toInt() - 1];
  }
  static bool isMine(int64_t mine) { return mine >= 0 && mine < mineCount; }
  const Party* partyIn(int64_t mine) const {
    // Parties on their way there or back don't count, so two may head for the same mine; arrive
    // sends the second one home.
    for (const auto& [number, party] : parties_)
      if (party.mine == mine && party.status == digs) return &party;
    return nullptr;
  }

  /// What an army has dug after some time. It can't carry more than its load.
  static int64_t loadOf(const Army& army) {
    int64_t load = 0;
    for (const auto& [kind, count] : army) load += count * row("cfg_soldier", kind)["carry"].toInt();
    return load;
  }
  static int64_t dug(int64_t mine, const Army& army, int64_t time) {
    // Yield is meant by the hour. Multiplying before dividing keeps parts of an hour: 6000 an hour
    // make 2000 in 20 minutes.
    return std::min(loadOf(army), row("ore_res", kindOf(mine))["yield"].toInt() * time / hour);
  }
  int64_t dug(const Party& party) const {
    // The time of the step less what is left of it. This holds for a party that digs; otherwise
    // time and until describe its walk.
    return dug(party.mine, party.army, party.time - leftUntil(party.until));
  }
  static int64_t dugBy(const Digger& digger, int64_t mine) {
    return dug(mine, digger.army, serverNow() - digger.since);
  }
  int64_t dugIn(int64_t mine) const {
    // Each mine starts with a stock that grows with its number, 7500 for mine 4.
    int64_t sum = 1500 * (mine + 1) + field().carriedOff[size_t(mine)];
    for (const Digger& digger : diggersOf(mine)) sum += dugBy(digger, mine);
    return sum;
  }

  /// The one that the lord looks at.
  void showPage() const {
    Value list = Value::list();
    // Page 2 covers mines 5 to 9.
    for (int64_t mine = (page_ - 1) * onPage; mine < page_ * onPage; ++mine) {
      const auto& diggers = diggersOf(mine);
      list.push(Value::table({{"index", mine},
                              {"id", kindOf(mine)},
                              {"server", diggers.empty() ? "" : serverOf(mine)},
                              {"player", diggers.size()},
                              {"mine", isOwn(mine)},
                              {"mineServer", !isHostile(mine)},
                              {"num", dugIn(mine)},
                              {"lastUpdate", 300},
                              {"protectTime", inSeconds(leftUntil(field().safeUntil[size_t(mine)]))}}));
    }
    lord.tell(MsgType::ACTIVITY_DIGORE_SHOW,
              {{"id", category_}, {"pageSize", mineCount / onPage}, {"updateTime", 30}, {"list", list}});
  }

  void showMine(int64_t mine) const {
    if (!fights()) return lord.refuse("ACTIVITY_NO_OPEN");
    if (!isMine(mine)) return lord.refuse("INDEX_ERROR");
    const Party* own = partyIn(mine);
    Value list = Value::list();
    for (const Digger& digger : diggersOf(mine)) {
      const int64_t found = dugBy(digger, mine);
      Value soldiers = Value::list();
      for (const auto& [kind, count] : digger.army) soldiers.push(Value::table({{"n", kind}, {"v", count}}));
      list.push(Value::table({{"roleUid", digger.uid},
                              {"server", serverOf(mine)},
                              {"name", digger.name},
                              {"carray", found},
                              {"totalCarray", loadOf(digger.army)},
                              {"soliderNum", sizeOf(digger.army)},
                              {"data", goodOf(mine) == GOLD ? found : 0},
                              {"itemNum", goodOf(mine) == STONE ? found : 0},
                              {"list", soldiers}}));
    }
    lord.tell(MsgType::ACTIVITY_DIGORE_DETAIL,
              {{"id", category_},
               {"page", mine / onPage + 1},
               {"index", mine},
               {"defId", kindOf(mine)},
               {"num", dugIn(mine)},
               {"server", list.size() ? serverOf(mine) : ""},
               {"size", list.size()},
               {"status", own               ? 3
                          : isHostile(mine) ? 2
                                            : 1},
               {"protectTime", inSeconds(leftUntil(field().safeUntil[size_t(mine)]))},
               {"armyId", own ? own->id : 0},
               {"list", list}});
  }

  void handOver(int64_t mine, size_t next) {
    if (!isMine(mine)) return lord.refuse("INDEX_ERROR");
    auto& diggers = diggersOf(mine);
    // The size is tested first, so an empty mine is refused before its captain is looked at.
    if (next >= diggers.size() || diggers[0].uid != lord.uid) return lord.refuse("MINING_NOT_LEADER");
    std::swap(diggers[0], diggers[next]);
    lord.tell(MsgType::ACTIVITY_DIGORE_TURNOVER_CAPTAIN, {{"leaderIndex", next}});
  }

  // ---- armies
  static Value told(const Party& party) {
    return Value::table({{"id", party.id},
                         {"page", party.mine / onPage + 1},
                         {"index", party.mine},
                         {"alive", sizeOf(party.army)},
                         {"total", party.size},
                         {"status", party.status},
                         {"countdown", inSeconds(leftUntil(party.until))}});
  }
  /// `then` happens when it is over, unless the army does something else by then.
  void set(Party& party, Status status, int64_t time, void (Mines::*then)(int64_t)) {
    // The status is set before the job is made, and the job remembers it. If the party has been
    // called back or is gone by then, the old job does nothing.
    party.status = status;
    party.time = time;
    party.until = serverNow() + time;
    lord.tell(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE, told(party));
    // Takes the number and not the party, which may have been erased when the job is done.
    lord.schedule({.time = time, .done = [this, number = party.id, status, then](const Lord::Job&) {
                     const auto known = parties_.find(number);
                     if (known == parties_.end() || known->second.status != status) return;
                     // With nothing left of its time, dug counts the whole step even if the job
                     // was hurried.
                     known->second.until = serverNow();  // also where somebody has hurried it
                     (this->*then)(number);
                   }});
  }
  void send(const Value& c) {
    if (!fights()) return lord.refuse("ACTIVITY_NO_OPEN");
    Party party{.id = ++last_, .mine = c["index"].toInt(), .ship = c["shipType"].toInt()};
    for (const Value& kind : c["army"].items()) {
      const int64_t id = kind["id"].toInt(), count = kind["num"].toInt();
      if (count <= 0 || lord.soldiers[id] < count || isTrap(id)) return lord.refuse("SOLDIER_NOT_ENOUGH");
      party.army[id] += count;
    }
    if (const auto alert = obstacleToSail(lord, party.ship); !alert.empty()) return lord.refuse(alert);
    const auto ship = lord.warships.find(party.ship);
    // A ship that he has adds its bonus to the march; without one the plain march size holds.
    const int64_t most =
        lord.marchSize() + (ship == lord.warships.end() ? 0 : int64_t(ship->second.bonus("BingliAdd")));
    party.size = sizeOf(party.army);
    // Two armies may be out at once, those walking home included.
    if (parties_.size() > 1) return lord.refuse("MINING_ARMY_MAX");
    if (party.army.empty() || party.size > most || !isMine(party.mine))
      return lord.refuse("SOLDIER_NOT_ENOUGH");
    // Protection matters for foreign mines only, as elsewhere he joins the diggers without a
    // fight. The number of the mine has been checked above, before it is used as an index here.
    if (isHostile(party.mine) && leftUntil(field().safeUntil[size_t(party.mine)]))
      return lord.refuse("CAN_NOT_ATTACK");
    for (const auto& [id, count] : party.army) {  // they are his all the time
      // What leaves the soldiers at home is counted as digging until arriveHome turns it back.
      lord.digging[id] += count;
      lord.addSoldiers(id, -count);
    }
    setSail(lord, party.ship, Warship::withArmy);
    set(parties_[party.id] = party, setsOut, walk, &Mines::arrive);
  }
  void arrive(int64_t number) {
    Party& party = parties_.at(number);
    // The order matters: he fights only while the war is on and he has no other army there, and
    // places are counted after the fight, when a conquered mine is empty.
    if (!fights() || isOwn(party.mine) || (isHostile(party.mine) && !conquer(party)) ||
        std::ssize(diggersOf(party.mine)) >= placesIn(party.mine))
      return callBack(number);
    auto& diggers = diggersOf(party.mine);
    const auto isNeighbour = [](const Digger& one) { return one.lord->isNeighbour(); };  // they let him lead
    // Before the first neighbour but behind earlier players. The captain is thus the player who
    // came first, if there is one.
    diggers.insert(std::ranges::find_if(diggers, isNeighbour),
                   {lord.uid, lord.name, party.army, serverNow(), &lord});
    set(party, digs, leftUntil(begin_ + war), &Mines::callBack);
    showPage();
  }
  /// Whether all who dig there are driven out.
  bool conquer(Party& party) {
    auto& diggers = diggersOf(party.mine);
    // Taken before the fight, as the diggers' armies and the list itself change with it.
    const int64_t taken = dugIn(party.mine);
    Battle battle{
        .at = {category_, party.mine},
        .over = Battle::FIND,
        .attackers = {{.lord = &lord, .army = party.army, .source = &party.army, .ship = party.ship}}};
    // The battle holds pointers to the diggers' armies, so the list must not change before the
    // fight is over.
    for (Digger& digger : diggers)
      battle.defenders.push_back({.name = digger.name, .army = digger.army, .source = &digger.army});
    // Taken out with the full army and put back with what is left of it, so that the fallen drop
    // out of the count.
    for (const auto& [id, count] : party.army) lord.digging[id] -= count;
    battle.fight();
    for (const auto& [id, count] : party.army) lord.digging[id] += count;
    lord.recount();
    battle.report(MINES);
    lord.tell(MsgType::ACTIVITY_MAIL_NEW, {{"mailType", int64_t(MINES)}, {"num", 1}});
    // Counted before the mine is cleared, while it is still known who was there. Attacks count in
    // any case, mines just when he has won.
    for (const Digger& digger : diggers) {
      auto& foe = lord.world.part<MineFoes>().attacked[digger.uid];
      foe.name = digger.name;
      ++foe.attacks;
      foe.mines += battle.won;
    }
    if (battle.won) {
      diggers.clear();
      // The diggers are gone by now, so the difference is exactly what they had dug, and the
      // mine's total stays the same.
      field().carriedOff[size_t(party.mine)] += taken - dugIn(party.mine);
      field().safeUntil[size_t(party.mine)] = serverNow() + safety;
    }
    return battle.won;
  }
  void callBack(int64_t number) {
    const auto known = parties_.find(number);
    // At the war's end both the digging job and end may come here; the second one finds the party
    // on its way home and adds nothing.
    if (known == parties_.end() || known->second.status == comesHome) return;
    Party& party = known->second;
    if (party.status == digs) {
      // Worked out before set overwrites the time of digging with that of the walk.
      const int64_t found = dug(party);
      if (found) party.loot = {{goodOf(party.mine), found}};
      // The digger leaves the list below, so his load moves here and the total doesn't jump.
      field().carriedOff[size_t(party.mine)] += found;
      lord.world.part<Scores>().add(minersOf(category_), begin_, lord, found);
      pointsFor(lord, SHOP_DIGORE) += found;
      // He has one army at most in a mine, so this removes no other of his.
      std::erase_if(diggersOf(party.mine), [&](const Digger& one) { return one.lord == &lord; });
    }
    set(party, comesHome, walk, &Mines::arriveHome);
    showPage();
  }
  void arriveHome(int64_t number) {
    const auto known = parties_.find(number);
    if (known == parties_.end()) return;
    Party& party = known->second;
    for (const auto& [id, count] : party.army) {
      // Turns back what send did, with the soldiers that are left.
      lord.digging[id] -= count;
      lord.addSoldiers(id, count);
    }
    moor(lord, party.ship);
    lord.give(party.loot);
    // Tells the client that nothing is left to wait for. The party has to be erased after that, as
    // it is still read.
    party.until = 0;
    lord.tell(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE, told(party));
    parties_.erase(known);
  }

  void keep(Memory& memory) override {
    // Parties aren't kept, so a loaded lord has none out, and his war goes on from its beginning
    // and category.
    memory("begin", begin_)("category", category_);
    if (memory.reads) wait();  // or fight on, with all armies at home
  }

  MineFields& fields_ = lord.world.part<MineFields>();
  static constexpr int64_t walk = 8'000, safety = 15 * minute;
  // It stays when he withdraws, so signing up again for the same war is recognised.
  int64_t begin_ = 0;  // of the war for which he has signed up
  int64_t category_ = 0, page_ = 1, last_ = 0;
  std::map<int64_t, Party> parties_;
};

const Running<Mines> mines{{.id = ACTIVITY_ID_DIGORE, .group = festivalGroup, .days = forEver}};

}  // namespace
