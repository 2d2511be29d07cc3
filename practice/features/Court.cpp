// The court of the kingdom (practice/features/Kingdom.h): its officers, the treasury and the policies.
#include <fmt/format.h>

#include <algorithm>

#include "practice/Feature.h"
#include "practice/features/Items.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"

namespace {

// Amounts stand in the order of resources, here and in the treasury's stock, so one index serves
// for both.
Value tableOf(const std::array<int64_t, 4>& amounts) {
  Value table = Value::table();
  for (size_t i = 0; i < amounts.size(); ++i) table.set(resources[i].name, amounts[i]);
  return table;
}
/// "1,2": whose holders may publish it, or what they are granted.
bool lists(const Value& ids, int64_t id) {
  // The commas on both sides keep id 1 from being found in "11,12".
  return ("," + ids.toText() + ",").find("," + std::to_string(id) + ",") != std::string::npos;
}

// Each lord has a Court of his own, but officers, stock, crystals and policies lie in the one
// Kingdom they share. Whoever changes these also calls changed, so that the others get their view
// anew.
class Court final : public Feature {
 public:
  explicit Court(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(KINGDOM_TYPE_DETAIL, [this](const Value& c) { tell(c["type"].toInt()); });
    on(KINGDOM_CHANGE_MOTTO, &Court::changeMotto);
    on(KINGDOM_NAME_CHECK, &Court::checkCandidate);
    on(KINGDOM_ADMIN_OFFICER, &Court::appoint);
    on(KINGDOM_GIVEN_SALARY, &Court::drawSalary);
    on(KINGDOM_FOUNDATION_DONATE, &Court::tellDonations);
    on(KINGDOM_DONATE_ITEM, [this](const Value& c) { donate(c["defId"].toInt(), c["count"].toInt()); });
    on(KINGDOM_GIVEN_ITEM, &Court::give);
    on(KINGDOM_NATIONAL_POLICY_PUBLISH, [this](const Value& c) {
      publish(row("kingdom_policy", c["defId"].toInt()), c["name"].toText(), c["gem"].toBool());
    });
  }
  void newDay() override { hasDrawn_ = false; }
  /// What his office brings him, and policies all.
  void grant(Bonuses& grant) const override {
    // Office 0 means none, and the officer's buffs are skipped.
    if (const int64_t office = kingdom_.officeOf(lord))
      for (const Value& buff : rows("kingdom_buff").items())
        if (lists(row("kingdom_officer", office)["buffId"], buff["id"].toInt()))
          grant.addAll(buff["property"]);
    // Published policies work for every lord, with or without an office. Times are in milliseconds
    // and durations in seconds. An entry outlives its effect because publish reads the cooldown
    // from it, so the end is tested here.
    for (const auto& [id, time] : kingdom_.published)
      if (const Value& buff = buffOf(id); serverNow() < time + 1000 * buff["duration"].toInt())
        grant.add(buff["stype"].text(), buff["effect"].toNumber(), true);
  }
  /// A tenth of what is plundered goes to the crown, from nobody's pocket.
  void hearOf(const Deed& deed) override {
    // The plundered resource has to be reported before wonAttack, which closes the sum. The index
    // needs the resource ids to follow one another from FOOD. Of 1234 plundered, 123 are counted.
    if (deed.kind == Deed::plundered) tribute_[size_t(deed.what - FOOD)] += deed.count / 10;
    if (deed.kind != Deed::wonAttack) return;
    // Emptied even when there is no king, or the amounts would be added to those of the next
    // attack.
    const auto tribute = std::exchange(tribute_, {});
    if (!kingdom_.king()) return;
    for (size_t i = 0; i < tribute.size(); ++i) kingdom_.stock[i] += tribute[i];
    // For wonAttack, deed.what is the loser's id, not a resource as above.
    const Lord& victim = *lord.world.lord(deed.what);
    note(fmt::format("2002,{},{},{},{}", lord.name, lord.familyName, victim.name, victim.familyName),
         tribute);
  }

 private:
  enum Type : int64_t { OFFICERS = 1, TREASURY, POLICIES };

  void tell(int64_t type) const {
    lord.tell(MsgType::KINGDOM_TYPE_DETAIL, type == OFFICERS   ? court()
                                            : type == TREASURY ? treasury()
                                                               : policies());
  }
  /// Others who look at it see it change.
  void changed(Type type) const {
    // Each one's own Court builds the answer, because the salary and the office in it depend on
    // the reader.
    for (Lord* one : lord.others()) one->feature<Court>().tell(type);
  }
  bool isKing() const { return kingdom_.king() == &lord; }
  void changeMotto(const Value& c) {
    if (!isKing()) return lord.refuse("NO_RIGHT_UPDATE_KINGWOLDS");
    // While the motto is free the payment is never tried; the first change uses that up.
    if (!kingdom_.isMottoFree && !lord.pay({{GEMS, row("throne_def", 1)["changeNeed"].toInt()}})) return;
    kingdom_.isMottoFree = false;
    kingdom_.motto = c["kingWorlds"].toText();
    lord.tell(MsgType::KINGDOM_CHANGE_MOTTO,
              {{"result", 1}, {"kingWorlds", kingdom_.motto}, {"updateAble", false}});
    lord.world.tell(MsgType::WORLD_THRONE_CREATE, kingdom_.told());
    changed(OFFICERS);
  }

  // ---- officers
  Value officers() const {
    Value list = Value::list();
    for (const auto& [office, one] : kingdom_.officers)
      list.push(Value::table({{"degree", office},
                              {"uid", one->uid},
                              {"name", one->name},
                              {"shortName", one->shorName},
                              {"fightPower", one->fightPower},
                              {"wigth", one->level}}));
    return list;
  }
  Value court() const {
    Value defs = Value::list();
    for (const Value& office : rows("kingdom_officer").items())
      defs.push(Value::table({{"id", office["id"]}, {"buffId", office["buffId"]}}));
    return Value::table({{"type", OFFICERS},
                         {"list", officers()},
                         {"defs", defs},
                         {"countDown", inSeconds(leftUntil(kingdom_.reignEnds))},
                         {"kingWorlds", kingdom_.motto},
                         {"updateAble", kingdom_.isMottoFree}});
  }
  void checkCandidate(const Value& c) {
    // The same test gives both refusals: one is null if the name is unknown, and otherwise he
    // already holds an office.
    if (const Lord* one = lord.world.lordNamed(c["name"].text()); !one || kingdom_.officeOf(*one))
      return lord.refuse(one ? "HE_HAVE_WORLDDEGREE" : "NOT_FOUND_PLAYER");
    lord.tell(MsgType::KINGDOM_NAME_CHECK);
  }
  // Appoints or dismisses, for the king alone. The king's own office can't be handed out or taken
  // away here.
  void appoint(const Value& c) {
    constexpr int64_t appoints = 1;
    const int64_t office = c["degree"].toInt();
    Lord* one = lord.world.lordNamed(c["target"].text());
    if (!isKing() || !row("kingdom_officer", office) || office == Kingdom::KING)
      return lord.refuse("NO_RIGHT");
    if (c["type"].toInt() != appoints) {  // whoever holds it: the king may have picked somebody else since
      // extract takes the officer out and hands him back, so from here on one is the former holder
      // and not the named lord. If the office was vacant, one stays as it was.
      if (const auto officer = kingdom_.officers.extract(office)) one = officer.mapped();
    } else if (!one || kingdom_.officeOf(*one)) {
      return lord.refuse(one ? "HE_HAVE_WORLDDEGREE" : "NOT_FOUND_PLAYER");
    } else if (!kingdom_.officers.try_emplace(office, one).second) {
      // try_emplace leaves a present holder in place, so an office must be vacated before it is
      // given again.
      return lord.refuse("THE_DEGREE_HAVE_PERSON");
    } else {
      mailTo(*one,
             notice("tid94650", fmt::format("tid94651@{}@{}", lord.name, nameOf("kingdom_officer", office))));
    }
    lord.tell(MsgType::KINGDOM_ADMIN_OFFICER, {{"list", officers()}});
    changed(OFFICERS);
    // Null when a vacant office was cleared under an unknown name.
    if (!one) return;
    // His bonuses depend on the office, which grant reads from the kingdom, so this has to come
    // after the officers have changed.
    one->recount();
    for (const Type type : {TREASURY, POLICIES}) one->feature<Court>().tell(type);  // he may do more there
  }

  // ---- the treasury
  Value treasury() const {
    // The salary is 1 only for an officer who hasn't drawn it today, and 0 for everybody else.
    return with(tableOf(kingdom_.stock), {{"type", TREASURY},
                                          {"crystal", kingdom_.crystals},
                                          {"salary", int64_t(kingdom_.officeOf(lord) && !hasDrawn_)},
                                          {"exHistory", kingdom_.history}});
  }
  /// `line`: what comes after the time.
  void note(const std::string& line, const std::array<int64_t, 4>& amounts) {
    // A line is the time in seconds, the kind of entry with its own fields, then four amounts, all
    // with commas between them. A salary may read "time,2003,5,5,5,5".
    addLatest(kingdom_.history, fmt::format("{},{},{}", serverNow() / 1000, line, fmt::join(amounts, ",")));
  }
  /// A hundredth of what is there, and as much again for the king.
  void drawSalary() {
    if (!kingdom_.officeOf(lord)) return lord.refuse("NO_RIGHT");
    // Marks the day as used while testing it. The office is checked first, so a lord without one
    // doesn't lose the salary of an office he gets later that day.
    if (std::exchange(hasDrawn_, true)) return lord.refuse("ALREADY_RECIEVE_REWARD");
    std::array<int64_t, 4> salary{}, paid{};
    for (size_t i = 0; i < salary.size(); ++i) {
      // Rounded down: of 12,345 an officer gets 123. The king gets 246, which leaves 12,099.
      salary[i] = kingdom_.stock[i] / 100;
      paid[i] = salary[i] * (isKing() ? 2 : 1);
      lord.give({{resources[i].id, paid[i]}});
      kingdom_.stock[i] -= paid[i];
    }
    note("2003", paid);
    Value content = Value::table({{"salary", tableOf(salary)}});
    // The king's second share is told apart from the first, while the history has the sum of both.
    if (isKing()) content.set("ext", tableOf(salary));
    lord.tell(MsgType::KINGDOM_GIVEN_SALARY, content);
    tell(TREASURY);
    changed(TREASURY);
  }
  void tellDonations() const {
    Value list = Value::list();
    // Lists only what he owns, so an item disappears from it once he has given the last.
    for (const Value& item : rows("kingdom_donate").items())
      if (const int64_t count = lord.owned(item["id"].toInt()); count > 0)
        list.push(Value::table({{"defId", item["id"]}, {"count", count}}));
    lord.tell(MsgType::KINGDOM_FOUNDATION_DONATE, {{"list", list}});
  }
  void donate(int64_t defId, int64_t count) {
    const Value& worth = row("kingdom_donate", defId);
    // A count below one is turned away before pay and before the multiplications, where a negative
    // one would lower the treasury.
    if (!worth || count <= 0) return lord.refuse("CANT_DONATE_ITEM");
    if (!lord.pay({{defId, count}})) return;
    kingdom_.crystals += worth["nationCoin"].toInt() * count;
    std::array<int64_t, 4> income{};
    // 0 for an item that holds no resource: income then stays at zero and only crystals are added.
    // Three items with an effect of 1000 add 3000 to their resource.
    if (const int64_t resource = resourceOf(defId)) {
      income[size_t(resource - FOOD)] = row("etc", defId)["useEffect"].toInt() * count;
      kingdom_.stock[size_t(resource - FOOD)] += income[size_t(resource - FOOD)];
    }
    lord.give({{CONTRIBUTION, worth["playerCon"].toInt() * count}});
    note(fmt::format("2001,{},{} x {}", lord.name, count, nameOf("etc", defId)), income);
    tellDonations();
    tell(TREASURY);
    changed(TREASURY);
    changed(POLICIES);  // the crystals pay for them
  }
  // The king hands resources from the treasury to a named lord. They go from the shared stock to
  // that lord, and the history records both names.
  void give(const Value& c) {
    Lord* one = lord.world.lordNamed(c["target"].text());
    if (!isKing() || !one) return lord.refuse(one ? "NO_RIGHT" : "NOT_FOUND_PLAYER");
    std::array<int64_t, 4> amounts{};
    Amounts gift;
    for (size_t i = 0; i < amounts.size(); ++i) {
      amounts[i] = c[resources[i].name].toInt();
      // All four amounts are checked before any is taken, so a refusal at the last one leaves the
      // stock whole.
      if (amounts[i] < 0 || amounts[i] > kingdom_.stock[i]) return lord.refuse("RESOURCE_NOT_ENOUGH");
      gift.emplace_back(resources[i].id, amounts[i]);
    }
    for (size_t i = 0; i < amounts.size(); ++i) kingdom_.stock[i] -= amounts[i];
    one->give(gift);
    mailTo(*one, notice("tid94652", "tid94653@" + lord.name));
    note(fmt::format("2004,{},{},{}", lord.name, one->name, one->familyName), amounts);
    lord.tell(MsgType::KINGDOM_GIVEN_ITEM, treasury());
    changed(TREASURY);
  }

  // ---- policies
  static const Value& buffOf(int64_t policy) {
    // A policy has its price and cooldown in its own row; effect and duration come from the buff
    // it points to.
    return row("city_buff", row("kingdom_policy", policy)["buffId"].toInt());
  }
  Value policies() const {
    Value list = Value::list();
    for (const Value& policy : rows("kingdom_policy").items()) {
      const int64_t id = policy["id"].toInt();
      const auto known = kingdom_.published.find(id);
      // `day` takes the place of the elapsed seconds if the policy was never published; where it
      // is at least the cooldown, max makes the countdown 0. Published 600 seconds ago with a
      // cooldown of 3600, a policy has 3000 left.
      const int64_t since = known == kingdom_.published.end() ? day : (serverNow() - known->second) / 1000;
      list.push(
          with(policy.copy(), {{"defId", id},
                               {"countdown", std::max<int64_t>(policy["coldtime"].toInt() - since, 0)},
                               {"dTime", std::max<int64_t>(buffOf(id)["duration"].toInt() - since, 0)}}));
    }
    return Value::table({{"type", POLICIES},
                         {"myDegree", kingdom_.officeOf(lord)},
                         {"crystal", kingdom_.crystals},
                         {"list", list}});
  }
  /// `name`: which he gives it in the treasury's history; empty: its own.
  void publish(const Value& policy, std::string name, bool forGems) {
    // Right and cooldown are tested before the price, which comes from the officer's own gems or
    // from the treasury's resources.
    const int64_t id = policy["id"].toInt(), office = kingdom_.officeOf(lord);
    if (!office || !lists(policy["office"], office)) return lord.refuse("NO_RIGHT_PUBLISH_POLICY");
    if (const auto known = kingdom_.published.find(id);
        known != kingdom_.published.end() && serverNow() < known->second + 1000 * policy["coldtime"].toInt())
      return lord.refuse("POLICY_IS_COLDING");
    std::ranges::replace(name, ',', ' ');  // the history has its fields between them
    const std::string what = fmt::format("{},{},{}", nameOf("kingdom_officer", office), lord.name,
                                         name.empty() ? nameOf("kingdom_policy", id) : name);
    const int64_t lasts = 1000 * buffOf(id)["duration"].toInt();
    if (forGems) {
      if (!lord.pay({{GEMS, policy["gem"].toInt()}})) return;
      // The treasury gives nothing here, so the four amounts in the history are zero.
      note(fmt::format("2006,{},{}", what, policy["gem"].toInt()), {});
    } else {
      std::array<int64_t, 4> price{};
      for (size_t i = 0; i < price.size(); ++i) price[i] = policy[resources[i].name].toInt();
      // The whole price is compared with the stock before the next loop takes any of it, so a
      // policy is never paid for in part.
      for (size_t i = 0; i < price.size(); ++i)
        if (price[i] > kingdom_.stock[i]) return lord.refuse("RESOURCE_NOT_ENOUGH");
      for (size_t i = 0; i < price.size(); ++i) kingdom_.stock[i] -= price[i];
      note(fmt::format("2005,{},tid95300@{}~", what, lasts / hour), price);
    }
    // Has to precede recount, because grant reads the time from here. Publishing again overwrites
    // it, which starts duration and cooldown anew.
    kingdom_.published[id] = serverNow();
    // Holds the world and not this feature, since it runs a second time when the policy ends.
    const auto recount = [&world = lord.world] {
      for (Lord* one : world.lords) one->recount();
    };
    recount();
    // By then grant's comparison with the end no longer holds, so this second recount takes the
    // effect away from everyone.
    lord.world.after(lasts, recount);
    lord.tell(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, policies());
    changed(TREASURY);
    changed(POLICIES);
  }

  // Only the salary mark is kept; tribute_ is needed just between the deeds of one attack.
  void keep(Memory& memory) override { memory("hasDrawn", hasDrawn_); }
  Kingdom& kingdom_ = lord.world.part<Kingdom>();
  std::array<int64_t, 4> tribute_{};  // of the attack that is told
  bool hasDrawn_ = false;             // his salary of today
};

const Registered<Court> court;

}  // namespace
