// Soldiers and traps are made, one after the other, promoted together, and dismissed.
#include <sstream>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t trainingTime = 2;  // what gems pay for

class Barracks final : public Feature {
 public:
  explicit Barracks(Lord& lord) : Feature(lord) {
    const Value army = lord.takeFromAccount(MsgType::CITY_P_SOLDIER_INIT);
    for (const Value& one : army["soldier"].items()) lord.soldiers[one["defId"].toInt()] = one["num"].toInt();
    on(MsgType::CITY_P_SOLDIER_VIEW, [this](const Value& c) { show(c["bid"].toInt()); });
    on(MsgType::CITY_P_SOLDIER, [this](const Value& c) { train(c); });
    on(MsgType::CITY_UP_SOLDIER_INIT, [this](const Value& c) { offerPromotion(c); });
    on(MsgType::CITY_UP_SOLDIER, [this](const Value& c) { promote(c); });
    on(MsgType::MSG_CITY_SOLIDER_DEL, [this](const Value& c) {
      const int64_t defId = c["sid"].toInt(), num = c["num"].toInt();
      num > 0 && num <= this->lord.soldiers[defId] ? this->lord.addSoldiers(defId, -num)
                                                   : this->lord.refuse("SOLDIER_NOT_ENOUGH");
    });
  }
  void signIn() override {
    Value soldiers = Value::list();
    for (const auto& [defId, num] : lord.soldiers)
      soldiers.push(Value::table({{"defId", defId}, {"num", num}}));
    lord.tell(MsgType::CITY_P_SOLDIER_INIT,
              Value::table({{"soldier", soldiers}, {"prod", lord.running(MsgType::CITY_P_SOLDIER_FINISH)}}));
  }

 private:
  /// Milliseconds for one.
  static int64_t unitTime(const Value& soldier) {
    return std::max<int64_t>(soldier["traintime"].toInt() * 20, 100);
  }
  /// The most that a building makes at a time, as its "info" ends: "12,220,460".
  static int64_t mostOf(const Value& building) {
    const std::string info = building["info"].toText();
    return std::atoll(info.substr(info.rfind(',') + 1).c_str());
  }

  /// What a building shows, "101:0,102:6": a soldier, and the level that it takes; 0 once it is reached.
  static Amounts kindsOf(const Value& building) {
    Amounts kinds;
    std::istringstream shown(building["show"].toText());
    char sign;
    for (int64_t defId, level; shown >> defId >> sign >> level; shown >> sign)
      kinds.emplace_back(defId, level);
    return kinds;
  }

  void show(int64_t plot) {
    const Value& building = lord.building(plot);
    Value kinds = Value::list();
    int64_t there = 0;
    for (const auto& [defId, level] : kindsOf(building)) {
      kinds.push(Value::table({{"defid", defId}, {"num", unitTime(row("cfg_soldier", defId))}}));
      there += lord.soldiers[defId];
    }
    const int64_t most = mostOf(building);
    lord.tell(MsgType::CITY_P_SOLDIER_VIEW, Value::table({{"bindex", plot},
                                                          {"tranum", most},
                                                          {"totalNum", most},
                                                          {"wonderMax", 100 * most},
                                                          {"curWonder", there},
                                                          {"list", kinds}}));
  }

  void train(const Value& c) {
    const int64_t plot = c["bid"].toInt(), defId = c["sid"].toInt(), num = c["num"].toInt();
    const Value& soldier = row("cfg_soldier", defId);
    const bool atOnce = c["quick"].toBool();
    if (!soldier || num <= 0) return lord.refuse("SOLDIER_NOT_ENOUGH");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const Amounts cost = costOf(soldier, num);
    const int64_t time = unitTime(soldier);
    if (atOnce ? !lord.payAtOnce(cost, trainingTime, double(time * num) / 1000) : !lord.pay(cost)) return;
    const Value batch = Value::table({{"buildIndex", plot}, {"defId", defId}, {"num", num}, {"time", time}});
    lord.tell(MsgType::CITY_P_SOLDIER, batch);
    lord.begin({.end = MsgType::CITY_P_SOLDIER_FINISH,
                .plot = plot,
                .time = atOnce ? 0 : time,
                .content = batch,
                .done = [this](const Lord::Job& job) { finishOne(job); }});
  }

  // ---- promotions, to the highest kind that can be trained

  struct Promotion {
    int64_t from, to, most, time;
    Amounts price;  // of one
  };
  Promotion promotionOf(const Value& c) {
    const int64_t from = c["sid"].toInt();
    const Value& old = row("cfg_soldier", from);
    Promotion promotion{
        from, 0, std::min(mostOf(lord.building(c["bid"].toInt())), lord.soldiers[from]), 0, {}};
    for (const auto& [defId, level] : kindsOf(lord.building(c["bid"].toInt())))
      if (level == 0 && defId > from) promotion.to = defId;
    const Value& next = row("cfg_soldier", promotion.to);
    promotion.time = unitTime(next) / 2;
    for (auto [id, column] : {std::pair{FOOD, "food"}, {WOOD, "wood"}, {STONE, "stone"}, {GOLD, "gold"}})
      promotion.price.emplace_back(id, std::max<int64_t>(next[column].toInt() - old[column].toInt(), 0));
    return promotion;
  }

  void offerPromotion(const Value& c) {
    const Promotion one = promotionOf(c);
    if (!one.to) return lord.refuse("SOLDIER_NOT_ENOUGH");
    lord.tell(MsgType::CITY_UP_SOLDIER_INIT, Value::table({{"bid", c["bid"]},
                                                           {"oid", one.from},
                                                           {"nid", one.to},
                                                           {"onum", lord.soldiers[one.from]},
                                                           {"nnum", lord.soldiers[one.to]},
                                                           {"tranum", one.most},
                                                           {"time", one.time},
                                                           {"needFood", one.price[0].second},
                                                           {"needWood", one.price[1].second},
                                                           {"needStone", one.price[2].second},
                                                           {"needGold", one.price[3].second}}));
  }

  void promote(const Value& c) {
    const int64_t plot = c["bid"].toInt(), num = c["num"].toInt();
    const Promotion one = promotionOf(c);
    if (!one.to || num <= 0 || num > one.most) return lord.refuse("SOLDIER_NOT_ENOUGH");
    if (lord.jobOn(plot)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    const bool atOnce = c["quick"].toBool();
    const int64_t time = one.time * num;
    Amounts price = one.price;
    for (auto& [id, count] : price) count *= num;
    if (atOnce ? !lord.payAtOnce(price, trainingTime, double(time) / 1000) : !lord.pay(price)) return;
    lord.addSoldiers(one.from, -num);
    const Value batch = Value::table({{"buildIndex", plot},
                                      {"defId", one.to},
                                      {"oid", one.from},
                                      {"num", num},
                                      {"time", time},
                                      {"type", 1}});
    lord.tell(MsgType::CITY_P_SOLDIER, batch);
    lord.begin({.end = MsgType::CITY_P_SOLDIER_FINISH,
                .plot = plot,
                .time = atOnce ? 0 : time,
                .content = batch,
                .done = [this](const Lord::Job& job) {
                  lord.addSoldiers(job.content["defId"].toInt(), job.content["num"].toInt());
                  Value end = job.content.copy();
                  end.set("num", 0);
                  lord.tell(MsgType::CITY_P_SOLDIER_FINISH, end);
                  lord.did({Deed::promoted, job.content["defId"].toInt(), job.content["num"].toInt()});
                }});
  }

  /// Or all, if somebody has paid for it.
  void finishOne(const Lord::Job& job) {
    const int64_t units = job.content["num"].toInt(), made = job.time > 0 ? 1 : units;
    Lord::Job rest = job;
    rest.until += rest.time;
    rest.content = job.content.copy();
    rest.content.set("num", units - made);
    lord.addSoldiers(job.content["defId"].toInt(), made);
    lord.tell(MsgType::CITY_P_SOLDIER_FINISH, rest.content);
    lord.did({Deed::trained, job.content["defId"].toInt(), made});
    if (units > made) lord.begin(std::move(rest));
  }
};

const Registered<Barracks> registered;

}  // namespace
