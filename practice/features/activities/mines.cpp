// The mine war: three categories of mines. Strangers dig in some of them; who comes from another server has
// to be driven out.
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
      if (!lord.payEither({ITEM_SPEED_UP, 1}, {GEMS, constant(price).toInt()})) return;
      lord.tell(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, c);
      arriveHome(c["id"].toInt());
    });
    on(ACTIVITY_DIGORE_TURNOVER_CAPTAIN,
       [this](const Value& c) { handOver(c["index"].toInt(), size_t(c["leaderIndex"].toInt())); });
  }
  /// Who has signed up can fight at once.
  Value view() override {
    if (!std::exchange(isPeopled_, true)) newDay();
    Value list = Value::list();
    for (int64_t number = 1; number <= 3; ++number)
      list.push(Value::table({{"id", number},
                              {"level", 25 - 8 * number},
                              {"maxLv", number == 1 ? 0 : 32 - 8 * number},
                              {"levelAchieve", number == 1},
                              {"size", 180 * number + (category_ == number)},
                              {"max", number == 3 ? 99'999 : 500},
                              {"fightPower", number == 3 ? 0 : 4'200'000 / number},
                              {"inReg", category_ == number},
                              {"inFight", category_ == number}}));
    return Value::table({{"status", category_ ? 2 : 1},
                         {"countdown", 7200},
                         {"score", pointsFor(lord, SHOP_DIGORE)},
                         {"list", list}});
  }
  /// Neighbours dig in some mines, lords of another server in others.
  void newDay() override {
    constexpr const char* strangers[] = {"Bram", "Ysolde", "Tariq", "Petra"};
    std::vector<Lord*> neighbours;
    for (Lord* one : lord.world.lords)
      if (one->isNeighbour()) neighbours.push_back(one);
    for (int64_t mine = 1, next = 0; mine < mines; mine += 3) {
      auto& diggers = diggers_[size_t(mine)];
      if (!diggers.empty()) continue;
      for (int64_t i = 0; i <= mine % 4; ++i, ++next) {
        const Army army{{101, 300 + 50 * i}, {301, 120}};
        if (mine % 2 || neighbours.empty()) {
          diggers.push_back({9000 + i, strangers[i], army});
          continue;
        }
        Lord& digger = *neighbours[size_t(next) % neighbours.size()];
        diggers.push_back({digger.uid, digger.info()["name"].toText(), army});
        lord.world.part<Scores>().add(merits, begins, digger, 400 + 50 * i);
      }
    }
  }

 private:
  static constexpr int64_t merits = 103;  // the ranking
  static constexpr int64_t mines = 15, onPage = 5;
  enum Status : int64_t { setsOut = 2000, comesHome, digs };
  struct Party {
    int64_t id, mine, status;
    Army army;
    int64_t until;
    Amounts loot;
  };
  struct Digger {
    int64_t uid;
    std::string name;
    Army army;
  };

  void join(int64_t number, bool joins) {
    category_ = joins ? number : 0;
    lord.tell(MsgType::ACTIVITY_DIGORE_JOIN, view()["list"][number - 1]);
    show();
  }

  bool isOwn(int64_t mine) const { return partyIn(mine) != nullptr; }
  bool isHostile(int64_t mine) const { return mine % 2 && !diggers_[size_t(mine)].empty() && !isOwn(mine); }
  const std::string& serverOf(int64_t mine) const {
    return lord.world.part<StrangeLand>().fight(StrangeLand::battleOfServers).sides[isHostile(mine)].name;
  }
  static int64_t kindOf(int64_t mine) { return mine % 4 + 1; }
  static bool isMine(int64_t mine) { return mine >= 0 && mine < mines; }
  const Party* partyIn(int64_t mine) const {
    for (const auto& [number, party] : parties_)
      if (party.mine == mine && party.status == digs) return &party;
    return nullptr;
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
                              {"num", 1500 * (mine + 1)},
                              {"lastUpdate", 300},
                              {"protectTime", mine == 4 ? 900 : 0}}));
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
      const int64_t size = sizeOf(army);
      Value soldiers = Value::list();
      for (const auto& [kind, count] : army) soldiers.push(Value::table({{"n", kind}, {"v", count}}));
      list.push(Value::table({{"roleUid", digger.uid},
                              {"server", serverOf(mine)},
                              {"name", digger.name},
                              {"carray", size * 3},
                              {"totalCarray", size * 10},
                              {"soliderNum", size},
                              {"data", size * 2},
                              {"itemNum", size / 4},
                              {"list", soldiers}}));
    }
    lord.tell(MsgType::ACTIVITY_DIGORE_DETAIL, {{"id", category_},
                                                {"page", mine / onPage + 1},
                                                {"index", mine},
                                                {"defId", kindOf(mine)},
                                                {"num", 1500 * (mine + 1)},
                                                {"server", isHostile(mine) ? serverOf(mine) : ""},
                                                {"size", list.size()},
                                                {"status", own               ? 3
                                                           : isHostile(mine) ? 2
                                                                             : 1},
                                                {"protectTime", mine == 4 ? 900 : 0},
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
    Party party{.id = ++last_, .mine = c["index"].toInt()};
    for (const Value& kind : c["army"].items()) {
      const int64_t id = kind["id"].toInt(), count = kind["num"].toInt();
      if (count <= 0 || lord.soldiers[id] < count) return lord.refuse("SOLDIER_NOT_ENOUGH");
      party.army[id] += count;
    }
    if (party.army.empty() || parties_.size() > 1 || !isMine(party.mine))
      return lord.refuse("SOLDIER_NOT_ENOUGH");
    for (const auto& [id, count] : party.army) lord.addSoldiers(id, -count);
    set(parties_[party.id] = party, setsOut, walk, &Mines::arrive);
  }
  void arrive(int64_t number) {
    Party& party = parties_.at(number);
    if (isOwn(party.mine) || (isHostile(party.mine) && !conquer(party))) return callBack(number);
    auto& diggers = diggers_[size_t(party.mine)];
    diggers.insert(diggers.begin(), {lord.uid, lord.info()["name"].toText(), {}});
    set(party, digs, hour, &Mines::callBack);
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
    battle.fight();
    battle.report(MINES);
    lord.tell(MsgType::ACTIVITY_MAIL_NEW, {{"mailType", int64_t(MINES)}, {"num", 1}});
    for (const Digger& digger : diggers) {
      auto& foe = lord.world.part<MineFoes>().attacked[digger.uid];
      foe.name = digger.name;
      ++foe.attacks;
      foe.mines += battle.won;
    }
    if (battle.won) diggers.clear();
    return battle.won;
  }
  void callBack(int64_t number) {
    const auto known = parties_.find(number);
    if (known == parties_.end() || known->second.status == comesHome) return;
    Party& party = known->second;
    if (party.status == digs) {
      constexpr int64_t goods[] = {WOOD, FOOD, STONE, GOLD};
      const Value& ore = row("ore_res", kindOf(party.mine));
      const double part = 1 - double(leftUntil(party.until)) / hour;
      party.loot = {{goods[ore["resource"].toInt() - 1], int64_t(ore["yield"].toNumber() * part)}};
      std::erase_if(diggers_[size_t(party.mine)], [&](const Digger& one) { return one.uid == lord.uid; });
    }
    set(party, comesHome, walk, &Mines::arriveHome);
    showPage();
  }
  void arriveHome(int64_t number) {
    const auto known = parties_.find(number);
    if (known == parties_.end()) return;
    Party& party = known->second;
    for (const auto& [id, count] : party.army) lord.addSoldiers(id, count);
    for (const auto& [good, amount] : party.loot) {
      if (!amount) continue;
      lord.give({{good, amount}});
      lord.world.part<Scores>().add(merits, begins, lord, amount);
      pointsFor(lord, SHOP_DIGORE) += amount;
    }
    party.until = 0;
    lord.tell(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE, told(party));
    parties_.erase(known);
  }

  void keep(Memory& memory) override { memory("category", category_); }

  static constexpr int64_t walk = 8'000;
  int64_t category_ = 0, page_ = 1, last_ = 0;
  bool isPeopled_ = false;
  std::map<int64_t, Party> parties_;
  std::array<std::vector<Digger>, mines> diggers_;
};

const Running<Mines> mines{{.id = 57, .group = 3, .days = forEver}};

}  // namespace
