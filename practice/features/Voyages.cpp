// Ships that sail for goods.
#include <map>
#include <random>

#include "practice/Feature.h"
#include "practice/features/Warships.h"
#include "practice/tables.h"
#include "tables/formulas.h"
#include "tables/process.h"

namespace {

class Voyages final : public Feature {
 public:
  explicit Voyages(Lord& owner) : Feature(owner) {
    draw();
    using enum MsgType;
    on(MSG_SHIP_EXPEDITION_INIT, &Voyages::tellAll);
    on(MSG_SHIP_EXPEDITION_REFRESH, [this](const Value&) {
      constexpr int64_t price = 100;
      if (refreshed_ > 0 && !lord.pay({{GEMS, price}})) return;
      ++refreshed_;
      std::erase_if(voyages_, [](const auto& one) { return one.second.status == waiting; });
      draw();
      tellAll();
    });
    on(MSG_SHIP_EXPEDITION, [this](const Value& c) { send(c["id"].toInt(), c["type"].toInt()); });
    on(MSG_SHIP_EXPEDITION_SPEED, [this](const Value& c) {
      const int64_t id = c["id"].toInt();
      const auto voyage = voyages_.find(id);
      if (voyage == voyages_.end() || voyage->second.status != sailing)
        return lord.refuse("TASK_IS_NOT_RUNNING");
      const int64_t seconds = left(id) / 1000;
      const double each = gemsForOne(constant(PRICE_BUILD_TIME), double(seconds));
      if (lord.pay({{GEMS, gemsToReturn(each, seconds)}})) end(id, finished);
    });
    on(MSG_SHIP_EXPEDITION_CANCEL, [this](const Value& c) {
      if (!end(c["id"].toInt(), waiting)) lord.refuse("TASK_IS_NOT_RUNNING");
    });
    on(NSG_SHIP_EXPEDITION_REWARD, [this](const Value& c) { reward(c["id"].toInt()); });
  }
  /// The harbour shows who has come back.
  void signIn() override { tellAll(); }
  void newDay() override {
    sent_ = refreshed_ = 0;
    draw();
    tellAll();
  }

 private:
  enum Status : int64_t { waiting, sailing, finished };
  static constexpr int64_t most = 10;  // a day
  struct Voyage {
    int64_t status = waiting, ship = 0;
    void keep(Memory& memory) { memory("status", status)("ship", ship); }
  };

  /// There are always a few to choose from, the first ones easy.
  void draw() {
    const Value& all = rows("ship_expedition");
    for (size_t at = 0; voyages_.size() < 6; at += 1 + chance_() % 4)
      voyages_.try_emplace(all[at % all.size()]["id"].toInt());
  }
  int64_t left(int64_t id) const {
    for (const Lord::Job& job : lord.jobs)
      if (job.end == MsgType::MSG_SHIP_EXPEDITION_UPDATE && job.what == id) return job.left();
    return 0;
  }
  Value about(int64_t id) const {
    const Voyage& voyage = voyages_.at(id);
    return Value::table({{"id", id}, {"sd", voyage.ship}, {"st", voyage.status}, {"tm", left(id)}});
  }
  void tellAll() const {
    Value list = Value::list();
    for (const auto& [id, voyage] : voyages_) list.push(about(id));
    lord.tell(MsgType::MSG_SHIP_EXPEDITION_INIT,
              {{"tm", sent_}, {"max", most}, {"fs", refreshed_}, {"list", list}});
  }

  void send(int64_t id, int64_t type) {
    const auto ship = lord.warships.find(type);
    const int64_t shots = row("ship_expedition", id)["ammo"].toInt();
    if (!voyages_.contains(id) || voyages_.at(id).status != waiting) return lord.refuse("TASK_NOT_FOUND");
    if (ship == lord.warships.end()) return lord.refuse("SHIP_NOT_FOUND");
    if (sent_ >= most) return lord.refuse("EXPEDITION_TIME_MAX");
    if (ship->second.status != Warship::ready) return lord.refuse("SHIP_IS_NOT_FREE");
    if (ship->second.endure < shots) return lord.refuse("SHIP_ENDURE_NOT_ENOUGHT");
    ++sent_;
    voyages_.at(id) = {sailing, type};
    lord.schedule({.end = MsgType::MSG_SHIP_EXPEDITION_UPDATE,
                   .time = row("ship_expedition", id)["time"].toInt() * 1000,
                   .what = id,
                   .done = [this, id](const Lord::Job&) { end(id, finished); }});
    ship->second.endure -= shots;
    setSail(lord, type, Warship::atSea);
    lord.tell(MsgType::MSG_SHIP_EXPEDITION_UPDATE, about(id));
    lord.tell(MsgType::MSG_SHIP_EXPEDITION, {{"tm", sent_}});
  }

  /// It comes home, or was called back; false if it isn't at sea.
  bool end(int64_t id, int64_t status) {
    const auto voyage = voyages_.find(id);
    if (voyage == voyages_.end() || voyage->second.status != sailing) return false;
    lord.jobs.remove_if([&](const Lord::Job& job) {
      return job.end == MsgType::MSG_SHIP_EXPEDITION_UPDATE && job.what == id;
    });
    voyage->second.status = status;
    if (status == waiting) moor(lord, std::exchange(voyage->second.ship, 0));
    lord.tell(MsgType::MSG_SHIP_EXPEDITION_UPDATE, about(id));
    return true;
  }

  void reward(int64_t id) {
    const auto voyage = voyages_.find(id);
    if (voyage == voyages_.end() || voyage->second.status != finished) return lord.refuse("TASK_NOT_FINISH");
    const int64_t ship = voyage->second.ship;
    moor(lord, ship);
    voyages_.erase(voyage);
    const Value& about = row("ship_expedition", id);
    Amounts goods = contentsOf(about["reward"]);
    if (double(serverChance()() % 100) < extraRewardChance(about, ship, lord.warships.at(ship).power()))
      for (const auto& extra : contentsOf(about["extreward"])) goods.push_back(extra);
    for (auto& [item, count] : goods)
      count = int64_t(double(count) * (1 + lord.property("HangHaiBonus")) + 1e-6);
    lord.give(goods, PROCESS_FOUND);
    lord.tell(MsgType::NSG_SHIP_EXPEDITION_REWARD, {{"id", id}});
    lord.did({Deed::sailed, id});
  }

  void keep(Memory& memory) override { memory("voyages", voyages_)("sent", sent_)("refreshed", refreshed_); }
  std::map<int64_t, Voyage> voyages_;  // by ship_expedition row
  int64_t sent_ = 0, refreshed_ = 0;
  std::mt19937 chance_{7};
};

const Registered<Voyages> voyages;

}  // namespace
