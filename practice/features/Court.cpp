// The kingdom, which the lord rules: his officers, the treasury and the policies.
#include <fmt/format.h>

#include <array>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

Value tableOf(const std::array<int64_t, 4>& amounts) {
  Value table = Value::table();
  for (size_t i = 0; i < amounts.size(); ++i) table.set(resources[i].name, amounts[i]);
  return table;
}

class Court final : public Feature {
 public:
  explicit Court(Lord& lord) : Feature(lord) {
    using enum MsgType;
    on(KINGDOM_TYPE_DETAIL, [this](const Value& c) { tell(c["type"].toInt()); });
    on(KINGDOM_CHANGE_MOTTO, [this](const Value& c) {
      if (!isFree_ && !this->lord.pay({{GEMS, row("throne_def", 1)["changeNeed"].toInt()}})) return;
      isFree_ = false;
      motto_ = c["kingWorlds"].toText();
      this->lord.tell(KINGDOM_CHANGE_MOTTO,
                      Value::table({{"result", 1}, {"kingWorlds", motto_}, {"updateAble", isFree_}}));
    });
    on(KINGDOM_NAME_CHECK, [this](const Value& c) {
      if (isOfficer(c["name"].toText())) return this->lord.refuse("HE_HAVE_WORLDDEGREE");
      this->lord.tell(KINGDOM_NAME_CHECK);
    });
    on(KINGDOM_ADMIN_OFFICER, [this](const Value& c) { appoint(c); });
    on(KINGDOM_GIVEN_SALARY, [this](const Value&) { drawSalary(); });
    on(KINGDOM_FOUNDATION_DONATE, [this](const Value&) { tellDonations(); });
    on(KINGDOM_DONATE_ITEM, [this](const Value& c) { donate(c["defId"].toInt(), c["count"].toInt()); });
    on(KINGDOM_GIVEN_ITEM, [this](const Value& c) { give(c); });
    on(KINGDOM_NATIONAL_POLICY_PUBLISH, [this](const Value& c) { publish(c); });
  }

 private:
  enum Type : int64_t { OFFICERS = 1, TREASURY, POLICIES };
  static constexpr int64_t KING = 1, day = 86'400;

  void tell(int64_t type) const {
    lord.tell(MsgType::KINGDOM_TYPE_DETAIL, type == OFFICERS   ? court()
                                            : type == TREASURY ? treasury(TREASURY)
                                                               : policies());
  }

  // ---- officers
  Value officers() const {
    Value list = Value::list();
    const auto add = [&](int64_t degree, const Value& uid, const Value& name, const Value& power,
                         const Value& level) {
      list.push(Value::table({{"degree", degree},
                              {"uid", uid},
                              {"name", name},
                              {"shortName", "OAK"},
                              {"fightPower", power},
                              {"wigth", level}}));
    };
    add(KING, lord.uid, lord.info()["name"], lord.info()["fightPower"], lord.info()["level"]);
    for (const auto& [degree, name] : officers_)
      add(degree, 600 + degree, name, 900'000 / degree, 30 - degree);
    return list;
  }
  bool isOfficer(const std::string& name) const {
    return name == lord.info()["name"].toText() ||
           std::ranges::any_of(officers_, [&](const auto& officer) { return officer.second == name; });
  }
  Value court() const {
    Value defs = Value::list();
    for (const Value& office : rows("kingdom_officer").items())
      defs.push(Value::table({{"id", office["id"]}, {"buffId", office["buffId"]}}));
    return Value::table({{"type", OFFICERS},
                         {"list", officers()},
                         {"defs", defs},
                         {"countDown", 6 * day},
                         {"kingWorlds", motto_},
                         {"updateAble", isFree_}});
  }
  void appoint(const Value& c) {
    constexpr int64_t appoints = 1;
    const int64_t degree = c["degree"].toInt();
    const std::string name = c["target"].toText();
    if (c["type"].toInt() != appoints)
      std::erase_if(officers_, [&](const auto& officer) { return officer.second == name; });
    else if (isOfficer(name))
      return lord.refuse("HE_HAVE_WORLDDEGREE");
    else if (degree == KING || !officers_.try_emplace(degree, name).second)
      return lord.refuse("THE_DEGREE_HAVE_PERSON");
    lord.tell(MsgType::KINGDOM_ADMIN_OFFICER, Value::table({{"list", officers()}}));
  }

  // ---- the treasury
  Value treasury(int64_t type) const {
    Value c = tableOf(stock_);
    for (const auto& [key, value] : {std::pair<const char*, Value>{"type", type},
                                     {"crystal", crystals_},
                                     {"salary", hasDrawn_ ? 0 : 1},
                                     {"exHistory", history_}})
      c.set(key, value);
    return c;
  }
  /// `line`: what comes after the time.
  void note(const std::string& line, const std::array<int64_t, 4>& amounts) {
    history_.push(fmt::format("{},{},{}", serverNow() / 1000, line, fmt::join(amounts, ",")));
  }
  void drawSalary() {
    constexpr std::array<int64_t, 4> salary{60'000, 50'000, 20'000, 10'000},
        ofTheKing{20'000, 20'000, 8'000, 5'000};
    if (hasDrawn_) return lord.refuse("ITEM_NOT_ENOUGH");
    hasDrawn_ = true;
    for (size_t i = 0; i < salary.size(); ++i) {
      lord.give({{resources[i].id, salary[i] + ofTheKing[i]}});
      stock_[i] -= salary[i] + ofTheKing[i];
    }
    note("2003", salary);
    lord.tell(MsgType::KINGDOM_GIVEN_SALARY,
              Value::table({{"salary", tableOf(salary)}, {"ext", tableOf(ofTheKing)}}));
    tell(TREASURY);
  }
  void tellDonations() const {
    Value list = Value::list();
    for (const Value& item : rows("kingdom_donate").items())
      if (const int64_t count = lord.owned(item["id"].toInt()); count > 0)
        list.push(Value::table({{"defId", item["id"]}, {"count", count}}));
    lord.tell(MsgType::KINGDOM_FOUNDATION_DONATE, Value::table({{"list", list}}));
  }
  void donate(int64_t defId, int64_t count) {
    const Value& worth = row("kingdom_donate", defId);
    if (!worth || count <= 0) return lord.refuse("ITEM_NOT_ENOUGH");
    if (!lord.pay({{defId, count}})) return;
    crystals_ += worth["nationCoin"].toInt() * count;
    note(fmt::format("2001,{},{} x {}", lord.info()["name"].toText(), count,
                     row("etc", defId)["name"].toText()),
         {});
    tellDonations();
    tell(TREASURY);
  }
  void give(const Value& c) {
    std::array<int64_t, 4> amounts{};
    for (size_t i = 0; i < amounts.size(); ++i) {
      amounts[i] = c[resources[i].name].toInt();
      if (amounts[i] < 0 || amounts[i] > stock_[i]) return lord.refuse("RESOURCE_NOT_ENOUGH");
    }
    for (size_t i = 0; i < amounts.size(); ++i) stock_[i] -= amounts[i];
    note(fmt::format("2004,{},{},Oakheart", lord.info()["name"].toText(), c["target"].toText()), amounts);
    lord.tell(MsgType::KINGDOM_GIVEN_ITEM, treasury(TREASURY));
  }

  // ---- policies
  struct Policy {
    int64_t rests = 0, ends = 0;  // until when
  };
  static Value priceOf(int64_t id) {
    return Value::table({{"food", 100'000 * id},
                         {"wood", 80'000 * id},
                         {"stone", 30'000 * id},
                         {"gold", 900'000 * (id % 4 == 0)}});
  }
  Value policies() const {
    const auto left = [](int64_t until) { return std::max<int64_t>(until - serverNow(), 0) / 1000; };
    Value list = Value::list();
    for (const Value& policy : rows("kingdom_policy").items()) {
      const int64_t id = policy["id"].toInt();
      const auto known = policies_.find(id);
      const Policy state = known == policies_.end() ? Policy() : known->second;
      Value entry = priceOf(id);
      entry.set("defId", id);
      entry.set("gem", 100 * id);
      entry.set("countdown", left(state.rests));
      entry.set("dTime", left(state.ends));
      list.push(entry);
    }
    return Value::table({{"type", POLICIES}, {"myDegree", KING}, {"crystal", crystals_}, {"list", list}});
  }
  void publish(const Value& c) {
    const int64_t id = c["defId"].toInt();
    const Value& policy = row("kingdom_policy", id);
    if (!policy) return lord.refuse("NO_RIGHT_PUBLISH_POLICY");
    Policy& state = policies_[id];
    if (state.rests > serverNow()) return lord.refuse("POLICY_IS_COLDING");
    const Value price = priceOf(id);
    if (c["gem"].toBool()) {
      if (!lord.pay({{GEMS, 100 * id}})) return;
    } else {
      for (size_t i = 0; i < stock_.size(); ++i)
        if (price[resources[i].name].toInt() > stock_[i]) return lord.refuse("RESOURCE_NOT_ENOUGH");
      for (size_t i = 0; i < stock_.size(); ++i) stock_[i] -= price[resources[i].name].toInt();
    }
    state.rests = serverNow() + policy["coldtime"].toInt() * 1000;
    state.ends = serverNow() +
                 std::max<int64_t>(row("city_buff", policy["buffId"].toInt())["duration"].toInt(), day) * 500;
    lord.tell(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, policies());
  }

  std::map<int64_t, std::string> officers_{{2, "Isolde"}, {3, "Tovar"}, {5, "Kenji"}};
  std::string motto_ = "Strong walls, full barns, open gates.";
  bool isFree_ = true, hasDrawn_ = false;
  std::array<int64_t, 4> stock_{2'400'000, 1'850'000, 620'000, 310'000};
  int64_t crystals_ = 1'240;
  const int64_t now_ = serverNow() / 1000;
  Value history_ = Value::list(
      {fmt::format("{},2002,Tovar,Oakheart,Vilgard,Wolfpack,400000,300000,90000,60000", now_ - 3 * day),
       fmt::format("{},2005,Chancellor,Isolde,Royal Granaries,24 h,100000,80000,30000,0", now_ - 2 * day),
       fmt::format("{},2006,Marshal,Tovar,King's Roads,300", now_ - 30'000),
       fmt::format("{},2001,Kenji,30 x Food 1K,30000,0,0,0", now_ - 5'000)});
  std::map<int64_t, Policy> policies_{{2, {(now_ + 40'000) * 1000, (now_ + 15'000) * 1000}}};
};

const Registered<Court> registered;

}  // namespace
