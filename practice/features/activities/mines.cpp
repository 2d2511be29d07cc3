// The mine war: three categories of mines. Strangers dig in some of them; who comes from another server has
// to be driven out. One war follows the other, and one signs up for the next.
#include <algorithm>
#include <array>

#include "model/constants.h"
#include "practice/Activity.h"
#include "practice/Battle.h"
#include "practice/features/Mails.h"
#include "practice/features/Shops.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

class Mines final : public Activity {
 public:
  Mines(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    using enum MsgType;
    on(ACTIVITY_DIGORE_JOIN, [this](const Value& c) { join(c["id"].toInt(), c["reg"].toBool()); });
    on(ACTIVITY_DIGORE_SHOW, [this](const Value& c) {
      page_ = std::clamp<int64_t>(c["page"].toInt(), 1, mines / onPage);
      showPage();
      Value list = Value::list();
      for (const auto& [number, party] : parties_) list.push(told(party));
      lord.tell(ACTIVITY_DIGORE_ARMY_LIST, {{"list", list}});
    });
    on(ACTIVITY_DIGORE_DETAIL, [this](const Value& c) { showMine(c["index"].toInt()); });
    on(ACTIVITY_DIGORE_EXPED, [this](const Value& c) { send(c); });
    on(ACTIVITY_DIGORE_ARMY_CALLBACK, [this](const Value& c) { callBack(c["id"].toInt()); });
    on(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, [this](const Value& c) {
      constexpr int64_t price = 32;
      const auto party = parties_.find(c["id"].toInt());
      if (party == parties_.end() || party->second.status == digs) return lord.refuse("ARMY_NOT_RETURNING");
      if (!lord.payEither({ITEM_SPEED_UP, 1}, {GEMS, constant(price).toInt()})) return;
      lord.tell(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, c);
      arriveHome(c["id"].toInt());
    });
    on(ACTIVITY_DIGORE_TURNOVER_CAPTAIN,
       [this](const Value& c) { handOver(c["index"].toInt(), size_t(c["leaderIndex"].toInt())); });
  }
  Value view() override {
    Value list = Value::list();
    for (int64_t number = 1; number <= 3; ++number)
      list.push(Value::table({{"id", number},
                              {"level", leastLevel(number)},
                              {"maxLv", number == 1 ? 0 : leastLevel(number - 1) - 1},
                              {"levelAchieve", admits(number)},
                              {"size", 180 * number + (category_ == number)},
                              {"max", number == 3 ? 99'999 : 500},
                              {"fightPower", number == 3 ? 0 : 4'200'000 / number},
                              {"inReg", category_ == number},
                              {"inFight", category_ == number}}));
    return Value::table({{"status", fights() ? 2 : 1},
                         {"countdown", leftUntil(fights() ? begin_ + war : next()) / 1000},
                         {"score", pointsFor(lord, SHOP_DIGORE)},
                         {"list", list}});
  }

 private:
  static constexpr int64_t merits = 103;  // the ranking
  static constexpr int64_t mines = 15, onPage = 5;
  enum Status : int64_t { setsOut = 2000, comesHome, digs };
  struct Party {
    int64_t id, mine, status;
    Army army;
    int64_t time, until;  // of what it does
    Amounts loot;
  };
  struct Digger {
    int64_t uid;
    std::string name;
    Army army;
  };

  // ---- the war
  static constexpr int64_t war = 30 * minute;
  static int64_t next() { return (serverNow() / war + 1) * war; }
  bool fights() const { return category_ && serverNow() >= begin_; }
  static int64_t leastLevel(int64_t number) { return 25 - 8 * number; }
  bool admits(int64_t number) const {
    const int64_t level = lord.townCentre()["level"].toInt(1);
    return level >= leastLevel(number) && (number == 1 || level < leastLevel(number - 1));
  }

  void join(int64_t number, bool joins) {
    if (fights()) return lord.refuse("ACTIVITY_NO_OPEN");
    if (number < 1 || number > 3 || (joins && !admits(number)))
      return lord.refuse("NOT_GET_REWARD_CONDITION");
    category_ = joins ? number : 0;
    if (std::exchange(begin_, next()) != next()) wait();
    lord.tell(MsgType::ACTIVITY_DIGORE_JOIN, view()["list"][number - 1]);
    show();
  }
  void wait() {
    lord.world.after(leftUntil(begin_), [this] {
      if (category_) begin();
    });
  }
  /// Neighbours dig in some mines, lords of another server in others.
  void begin() {
    constexpr const char* strangers[] = {"Bram", "Ysolde", "Tariq", "Petra"};
    std::vector<Lord*> neighbours;
    for (Lord* one : lord.world.lords)
      if (one->isNeighbour()) neighbours.push_back(one);
    diggers_ = {};
    for (int64_t mine = 1, next = 0; mine < mines; mine += 3)
      for (int64_t i = 0; i <= mine % 4; ++i, ++next) {
        auto& diggers = diggers_[size_t(mine)];
        const Army army{{101, 300 + 50 * i}, {301, 120}};
        if (mine % 2 || neighbours.empty()) {
          diggers.push_back({9000 + i, strangers[i], army});
          continue;
        }
        Lord& digger = *neighbours[size_t(next) % neighbours.size()];
        diggers.push_back({digger.uid, digger.name, army});
        lord.world.part<Scores>().add(merits, begin_, digger, 100 + 50 * i);
      }
    constexpr size_t taken = 7;
    safeUntil_ = {};
    safeUntil_[taken] = begin_ + safety;
    lord.world.after(war, [this] { end(); });
  }
  /// All come home, and the best are rewarded.
  void end() {
    for (const auto& [number, party] : std::map(parties_))
      if (party.status == digs) callBack(number);
    sendPrize(lord, placeOf(lord, lord.world.part<Scores>().ranked(merits, begin_)), "tid94618");
    category_ = 0;
    diggers_ = {};
  }

  // ---- the mines
  bool isOwn(int64_t mine) const { return partyIn(mine) != nullptr; }
  bool isHostile(int64_t mine) const { return mine % 2 && !diggers_[size_t(mine)].empty() && !isOwn(mine); }
  const std::string& serverOf(int64_t mine) const {
    return lord.world.part<StrangeLand>().sides[isHostile(mine)].name;
  }
  static int64_t kindOf(int64_t mine) { return mine % 4 + 1; }
  static int64_t goodOf(int64_t mine) {
    constexpr int64_t goods[] = {WOOD, FOOD, STONE, GOLD};
    return goods[row("ore_res", kindOf(mine))["resource"].toInt() - 1];
  }
  static bool isMine(int64_t mine) { return mine >= 0 && mine < mines; }
  const Party* partyIn(int64_t mine) const {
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
    return std::min(loadOf(army), row("ore_res", kindOf(mine))["yield"].toInt() * time / hour);
  }
  int64_t dug(const Party& party) const {
    return dug(party.mine, party.army, party.time - leftUntil(party.until));
  }
  int64_t dugBy(const Digger& digger, int64_t mine) const {
    const Party* own = digger.uid == lord.uid ? partyIn(mine) : nullptr;
    return own ? dug(*own) : dug(mine, digger.army, serverNow() - begin_);
  }
  int64_t dugIn(int64_t mine) const {
    int64_t sum = 1500 * (mine + 1);
    for (const Digger& digger : diggers_[size_t(mine)]) sum += dugBy(digger, mine);
    return sum;
  }

  /// The one that the lord looks at.
  void showPage() const {
    Value list = Value::list();
    for (int64_t mine = (page_ - 1) * onPage; mine < page_ * onPage; ++mine) {
      const auto& diggers = diggers_[size_t(mine)];
      list.push(Value::table({{"index", mine},
                              {"id", kindOf(mine)},
                              {"server", diggers.empty() ? "" : serverOf(mine)},
                              {"player", diggers.size()},
                              {"mine", isOwn(mine)},
                              {"mineServer", !isHostile(mine)},
                              {"num", dugIn(mine)},
                              {"lastUpdate", 300},
                              {"protectTime", leftUntil(safeUntil_[size_t(mine)]) / 1000}}));
    }
    lord.tell(MsgType::ACTIVITY_DIGORE_SHOW,
              {{"id", category_}, {"pageSize", mines / onPage}, {"updateTime", 30}, {"list", list}});
  }

  void showMine(int64_t mine) const {
    if (!isMine(mine)) return;
    const Party* own = partyIn(mine);
    Value list = Value::list();
    for (const Digger& digger : diggers_[size_t(mine)]) {
      const Army& army = own && digger.uid == lord.uid ? own->army : digger.army;
      const int64_t found = dugBy(digger, mine);
      Value soldiers = Value::list();
      for (const auto& [kind, count] : army) soldiers.push(Value::table({{"n", kind}, {"v", count}}));
      list.push(Value::table({{"roleUid", digger.uid},
                              {"server", serverOf(mine)},
                              {"name", digger.name},
                              {"carray", found},
                              {"totalCarray", loadOf(army)},
                              {"soliderNum", sizeOf(army)},
                              {"data", goodOf(mine) == GOLD ? found : 0},
                              {"itemNum", goodOf(mine) == STONE ? found : 0},
                              {"list", soldiers}}));
    }
    lord.tell(MsgType::ACTIVITY_DIGORE_DETAIL, {{"id", category_},
                                                {"page", mine / onPage + 1},
                                                {"index", mine},
                                                {"defId", kindOf(mine)},
                                                {"num", dugIn(mine)},
                                                {"server", list.size() ? serverOf(mine) : ""},
                                                {"size", list.size()},
                                                {"status", own               ? 3
                                                           : isHostile(mine) ? 2
                                                                             : 1},
                                                {"protectTime", leftUntil(safeUntil_[size_t(mine)]) / 1000},
                                                {"armyId", own ? own->id : 0},
                                                {"list", list}});
  }

  /// The first of them is the captain.
  void handOver(int64_t mine, size_t next) {
    if (!isMine(mine)) return;
    auto& diggers = diggers_[size_t(mine)];
    if (next >= diggers.size() || diggers[0].uid != lord.uid) return lord.refuse("NOT_GET_REWARD_CONDITION");
    std::swap(diggers[0], diggers[next]);
    lord.tell(MsgType::ACTIVITY_DIGORE_TURNOVER_CAPTAIN, {{"leaderIndex", next}});
  }

  // ---- armies
  static Value told(const Party& party) {
    const int64_t size = sizeOf(party.army);
    return Value::table({{"id", party.id},
                         {"page", party.mine / onPage + 1},
                         {"index", party.mine},
                         {"alive", size},
                         {"total", size},
                         {"status", party.status},
                         {"countdown", leftUntil(party.until) / 1000}});
  }
  /// `then` happens when it is over, unless the army does something else by then.
  void set(Party& party, Status status, int64_t time, void (Mines::*then)(int64_t)) {
    party.status = status;
    party.time = time;
    party.until = serverNow() + time;
    lord.tell(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE, told(party));
    lord.begin({.time = time, .done = [this, number = party.id, status, then](const Lord::Job&) {
                  const auto known = parties_.find(number);
                  if (known == parties_.end() || known->second.status != status) return;
                  known->second.until = serverNow();  // also where somebody has hurried it
                  (this->*then)(number);
                }});
  }
  void send(const Value& c) {
    if (!fights()) return lord.refuse("ACTIVITY_NO_OPEN");
    Party party{.id = ++last_, .mine = c["index"].toInt()};
    for (const Value& kind : c["army"].items()) {
      const int64_t id = kind["id"].toInt(), count = kind["num"].toInt();
      if (count <= 0 || lord.soldiers[id] < count || isTrap(id)) return lord.refuse("SOLDIER_NOT_ENOUGH");
      party.army[id] += count;
    }
    if (party.army.empty() || sizeOf(party.army) > lord.marchSize() || parties_.size() > 1 ||
        !isMine(party.mine))
      return lord.refuse("SOLDIER_NOT_ENOUGH");
    if (isHostile(party.mine) && leftUntil(safeUntil_[size_t(party.mine)]))
      return lord.refuse("CAN_NOT_ATTACK");
    for (const auto& [id, count] : party.army) {  // they are his all the time
      lord.digging[id] += count;
      lord.addSoldiers(id, -count);
    }
    set(parties_[party.id] = party, setsOut, walk, &Mines::arrive);
  }
  void arrive(int64_t number) {
    Party& party = parties_.at(number);
    if (!fights() || isOwn(party.mine) || (isHostile(party.mine) && !conquer(party))) return callBack(number);
    auto& diggers = diggers_[size_t(party.mine)];
    diggers.insert(diggers.begin(), {lord.uid, lord.name, {}});
    set(party, digs, leftUntil(begin_ + war), &Mines::callBack);
    showPage();
  }
  /// Whether all who dig there are driven out.
  bool conquer(Party& party) {
    auto& diggers = diggers_[size_t(party.mine)];
    Battle battle{.at = {category_, party.mine},
                  .over = Battle::FIND,
                  .attackers = {{.lord = &lord, .army = party.army, .source = &party.army}}};
    for (Digger& digger : diggers)
      battle.defenders.push_back({.name = digger.name, .army = digger.army, .source = &digger.army});
    for (const auto& [id, count] : party.army) lord.digging[id] -= count;
    battle.fight();
    for (const auto& [id, count] : party.army) lord.digging[id] += count;
    lord.recount();
    battle.report(MINES);
    lord.tell(MsgType::ACTIVITY_MAIL_NEW, {{"mailType", int64_t(MINES)}, {"num", 1}});
    for (const Digger& digger : diggers) {
      auto& foe = lord.world.part<MineFoes>().attacked[digger.uid];
      foe.name = digger.name;
      ++foe.attacks;
      foe.mines += battle.won;
    }
    if (battle.won) {
      diggers.clear();
      safeUntil_[size_t(party.mine)] = serverNow() + safety;
    }
    return battle.won;
  }
  void callBack(int64_t number) {
    const auto known = parties_.find(number);
    if (known == parties_.end() || known->second.status == comesHome) return;
    Party& party = known->second;
    if (party.status == digs) {
      const int64_t found = dug(party);
      if (found) party.loot = {{goodOf(party.mine), found}};
      lord.world.part<Scores>().add(merits, begin_, lord, found);
      pointsFor(lord, SHOP_DIGORE) += found;
      std::erase_if(diggers_[size_t(party.mine)], [&](const Digger& one) { return one.uid == lord.uid; });
    }
    set(party, comesHome, walk, &Mines::arriveHome);
    showPage();
  }
  void arriveHome(int64_t number) {
    const auto known = parties_.find(number);
    if (known == parties_.end()) return;
    Party& party = known->second;
    for (const auto& [id, count] : party.army) {
      lord.digging[id] -= count;
      lord.addSoldiers(id, count);
    }
    lord.give(party.loot);
    party.until = 0;
    lord.tell(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE, told(party));
    parties_.erase(known);
  }

  void keep(Memory& memory) override {
    memory("begin", begin_)("category", category_);
    if (!memory.reads) return;
    if (fights()) category_ = 0;  // that war is over
    wait();
  }

  static constexpr int64_t walk = 8'000, safety = 15 * minute;
  int64_t begin_ = 0;  // of the war for which he has signed up
  int64_t category_ = 0, page_ = 1, last_ = 0;
  std::map<int64_t, Party> parties_;
  std::array<std::vector<Digger>, mines> diggers_;
  std::array<int64_t, mines> safeUntil_{};
};

const Running<Mines> mines{{.id = 57, .group = 3, .days = forEver}};

}  // namespace
