// What is in the bag is used, opened and taken apart.
#include "practice/features/Items.h"

#include <algorithm>

#include "practice/Alliances.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Looks.h"
#include "practice/features/Map.h"
#include "practice/features/Runes.h"
#include "practice/features/Vip.h"
#include "practice/tables.h"
#include "tables/process.h"

namespace {

// Carries out what the items in the bag do. A request is paid for first, and applyItems then works
// out the effect by the item's use; what cannot be used that way is given back. The same function
// serves other callers, who must have taken the items before. Buffs are the one effect that lasts
// in this feature: they are listed with their end, count in grant until then, and are told to the
// client together with those of the alliance and the crown.
constexpr int64_t USE_TRUCE = 25;  // the client needs no name for it

class Items final : public Feature {
 public:
  explicit Items(Lord& owner) : Feature(owner) {
    // Buffs that the account brings along are started with the time they have left, already in
    // milliseconds.
    const Value running = lord.takeFromAccount(MsgType::ROLE_BUFF_UPDATE);
    for (const Value& buff : running["list"].items()) run(buff["id"].toInt(), buff["countDown"].toInt());
    on(MsgType::ROLE_BACKPACK_USE, &Items::use);
    on(MsgType::ROLE_BACKPACK_QUICK_ITEM_USE, &Items::useMany);
    on(MsgType::ROLE_BACKPACK_ITEM_BREAK, &Items::takeApart);
    on(MsgType::MSG_BAG_ITEM_REDDOT_UPDATE, [this](const Value& c) { lord.lookAt(c["uid"].toInt()); });
    on(MsgType::USE_CITY_BUFF_ITEM, [this](const Value& c) { beginBuff(c["id"].toInt()); });
  }
  void signIn() override {
    // Set directly, without comparing, so that a client that has just come in gets the list even
    // if nothing changed.
    told_ = running();
    tell();
  }
  void recounted() override { tellBuffs(); }
  void grant(Bonuses& grant) const override {
    for (const auto& [id, until] : buffs_)
      if (const Value& buff = row("city_buff", id); until > serverNow()) {
        // The effect counts as a number for the buff's own kind; the lines below read it once more
        // as named gifts.
        grant.add(buff["stype"].text(), buff["effect"].toNumber(), true);
        // "house:12": houses up to that level cost nothing, and stand at once.
        Bonuses gifts;
        gifts.addAll(buff["effect"]);
        for (const auto& [type, level] : gifts.all()) grant.add("Free:" + type, level);
      }
  }
  /// One of each kind rules the city.
  void beginBuff(int64_t defId) {
    const Value &item = row("etc", defId), &buff = row("city_buff", item["useEffect"].toInt());
    // Both are needed: a row that the item's effect points to, and a use that says it is a buff.
    if (!buff || item["useType"].toInt() != USE_BUFF) return lord.refuse("CANT_USE_ETC");
    if (!lord.payEither({defId, 1}, {GEMS, item["diamondPrice"].toInt(100)})) return;
    // The old buff goes only after the payment, so a failed one costs him nothing. It is replaced,
    // not prolonged: the time it had left is lost.
    std::erase_if(buffs_, [&](const auto& one) {
      const Value& other = row("city_buff", one.first);
      return other["type"] == buff["type"] && other["stype"] == buff["stype"];
    });
    run(buff["id"].toInt(), buff["duration"].toInt() * 1000);
    lord.recount();
    // Calling this again after a recount does no harm, as an unchanged list is not sent.
    tellBuffs();
    lord.tell(MsgType::USE_CITY_BUFF_ITEM, {{"id", defId}});
    lord.did({Deed::used, defId});
  }

 private:
  void use(const Value& c) {
    const int64_t defId = lord.itemAt(c["itemUid"].toInt()), count = c["amount"].toInt();
    if (!defId || count <= 0) return lord.refuse("ITEM_NOT_FOUND");
    // This has to be refused before the payment, while he still has the item.
    if (isLookForGood(row("etc", defId))) return lord.refuseSaying("tid90108");
    if (!lord.pay({{defId, count}})) return;
    lord.tell(MsgType::ROLE_BACKPACK_USE, {{"items", apply(defId, count, c["constId"].toInt())}});
  }
  /// He has it for good already, and can only take the item apart.
  bool isLookForGood(const Value& item) const {
    if (item["useType"].toInt() != USE_CITY_LOOK) return false;
    const auto look = lord.looks.find(contentsOf(item["useEffect"])[0].first);
    return look != lord.looks.end() && look->second.until == Look::forever;
  }
  /// What is good for something else comes back, and counts for nothing.
  Value apply(int64_t defId, int64_t count, int64_t chosen = 0) {
    // Taken after the payment, so left + count is what he had. With 5 items and 3 used, 2 are
    // left; if all 3 come back he has 5 again, and no deed is reported.
    const int64_t left = lord.owned(defId);
    Value gained = listOf(applyItems(lord, defId, count, chosen));
    if (lord.owned(defId) < left + count) lord.did({Deed::used, defId, count});
    return gained;
  }

  void useMany(const Value& c) {
    // All items are looked at before any is paid for, so one that has no use refuses the whole
    // request and nothing is lost.
    Amounts used;
    for (const Value& one : c["items"].items()) {
      used.emplace_back(one["id"].toInt(), one["num"].toInt());
      if (!row("etc", used.back().first)["useType"].toInt()) return lord.refuse("CANT_USE_ETC");
    }
    if (!lord.pay(used)) return;
    for (const auto& [id, count] : used)
      if (count) apply(id, count);  // a look for good would be his without one
    lord.tell(MsgType::ROLE_BACKPACK_QUICK_ITEM_USE, c);
  }

  void takeApart(const Value& c) {
    const int64_t defId = lord.itemAt(c["itemUid"].toInt()), count = c["amount"].toInt();
    const Amounts parts = contentsOf(row("etc", defId)["breakEffect"], count);
    // Without parts there is nothing to gain, and a count of zero or less would turn the exchange
    // around.
    if (parts.empty() || count <= 0) return lord.refuse("ITEM_CANT_BREAK");
    if (!lord.pay({{defId, count}})) return;
    lord.give(parts);
    lord.tell(MsgType::ROLE_BACKPACK_ITEM_BREAK, c);
  }

  void run(int64_t buff, int64_t time) {
    buffs_.emplace_back(buff, serverNow() + time);
    // The recount at the end removes the bonuses. The job of a buff that was replaced still runs,
    // but only counts again, since grant goes by the times in buffs_.
    lord.schedule({.time = time, .done = [this](const Lord::Job&) { lord.recount(); }});
  }

  /// His own, and what his alliance and the crown have published.
  Amounts running() const {
    Amounts all = buffs_;
    // A lord without an alliance gets a null pointer here and skips its policies.
    if (const Alliance* own = lord.world.part<Alliances>().of(lord))
      for (const auto& [policy, since] : own->published)
        all.emplace_back(row("family_policy", policy)["buffId"].toInt(), since + Alliance::inForce);
    for (const auto& [policy, since] : lord.world.part<Kingdom>().published) {
      const int64_t buff = row("kingdom_policy", policy)["buffId"].toInt();
      // A policy of the crown lasts as long as its buff, given in seconds; one of the alliance
      // lasts for a fixed time.
      all.emplace_back(buff, since + 1000 * row("city_buff", buff)["duration"].toInt());
    }
    // Also drops his own that have run out, which stay in buffs_ until one of their kind replaces
    // them.
    std::erase_if(all, [](const auto& one) { return one.second <= serverNow(); });
    return all;
  }
  void tellBuffs() {
    Amounts now = running();
    // The ends are compared and not the time left, so the passing of time alone does not count as
    // a change.
    if (now == told_) return;
    told_ = std::move(now);
    tell();
  }
  void tell() const {
    Value list = Value::list();
    for (const auto& [id, until] : told_)
      list.push(Value::table({{"id", id}, {"countDown", leftUntil(until)}}));
    lord.tell(MsgType::ROLE_BUFF_UPDATE, {{"list", list}});
  }

  void keep(Memory& memory) override { memory("buffs", buffs_); }
  Amounts buffs_;  // rows of "city_buff", and until when
  // These include buffs that grant does not count, as it goes through buffs_ only.
  Amounts told_;   // of all that run
};

const Registered<Items> items;

}  // namespace

// Tells which resource an item holds, or 0 if none. The uses for plain and for sealed resources
// must each be numbered in the order of kinds, without gaps, because the distance from the first
// is the index.
int64_t resourceOf(int64_t defId) {
  constexpr int64_t kinds[] = {GOLD, FOOD, WOOD, STONE};
  const int64_t useType = row("etc", defId)["useType"].toInt();
  if (useType >= USE_GOLD && useType <= USE_STONE) return kinds[useType - USE_GOLD];
  return useType >= USE_SEALED_GOLD && useType <= USE_SEALED_STONE ? kinds[useType - USE_SEALED_GOLD] : 0;
}

// Applies items that have been paid for already. It returns only what the caller should show as
// gained, which is a resource or a choice; for the rest the list is empty, even when something was
// given. A plain effect grows with the number: 3 items of 500 give 1500.
Amounts applyItems(Lord& lord, int64_t defId, int64_t count, int64_t chosen) {
  const Value& item = row("etc", defId);
  const int64_t useType = item["useType"].toInt(), effect = item["useEffect"].toInt() * count;
  const std::string text = item["useEffect"].toText();
  if (const int64_t resource = resourceOf(defId)) {
    lord.give({{resource, effect}});
    // Sealed resources are given like the others and then added to what the vault hides. The test
    // is enough because only the two groups of resources get this far, and the sealed ones have
    // the higher numbers.
    if (useType >= USE_SEALED_GOLD) lord.hide(resource, lord.vaults[resource] + effect);
    return {{resource, effect}};
  }
  switch (useType) {
    case USE_PACK:
      lord.give(contentsOf(text, count));
      break;
    case USE_CHOICE:
    case USE_CULTURE_CHOICE:
      // The choices are separated by another mark than contentsOf is given elsewhere, so it is
      // changed in the copy first.
      for (std::string part = text; char& mark : part)
        if (mark == '|') mark = ',';
      for (const auto& one : contentsOf(text, count))
        if (one.first == chosen) {
          lord.give({one});
          return useType == USE_CHOICE ? Amounts{one} : Amounts{};
        }
      // He chose nothing that is offered, so the items go back.
      lord.give({{defId, count}});
      break;
    case USE_TRUCE:
      // The table has seconds, and the truce is counted in milliseconds.
      addTruce(lord, effect * 1000);
      break;
    case USE_VIP_POINTS:
      addVip(lord, effect);
      break;
    case USE_VIP_TIME:
      addVip(lord, 0, effect * 1000);
      break;
    case USE_STAMINA:
      lord.give({{STAMINA, effect}}, PROCESS_ITEM);
      break;
    case USE_CITY_LOOK:
      for (const auto& [skin, seconds] : contentsOf(text)) {
        // Looks for a time add up, so 3 of 86,400 seconds give 259,200. For good, one of the 3 is
        // used and 2 come back.
        const bool isForGood = seconds == Look::forever;  // then one is enough
        giveLook(lord, skin, isForGood ? seconds : seconds * count);
        if (isForGood && count > 1) lord.give({{defId, count - 1}});
      }
      break;
    case USE_RUNE:
      for (const auto& [kind, stars] : contentsOf(text)) unpackRunes(lord, kind, stars, count);
      break;
    case USE_SOLDIERS:
      for (const auto& [soldier, num] : contentsOf(text, count)) {
        lord.addSoldiers(soldier, num);
        lord.tell(MsgType::MSG_SOLDIER_ADDS,
                  {{"list", Value::list({Value::table({{"defId", soldier}, {"num", num}})})}});
      }
      break;
    case USE_BUFF:  // one begins; more would only take its place
      // All are returned first because beginBuff takes its own payment of one; otherwise he would
      // pay twice.
      lord.give({{defId, count}});
      lord.feature<Items>().beginBuff(defId);
      break;
    default:  // good for something else
      // Giving them back undoes the payment, and apply sees from the unchanged number that nothing
      // was used.
      lord.give({{defId, count}});
  }
  return {};
}
