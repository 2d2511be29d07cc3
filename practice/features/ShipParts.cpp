// Parts that refit warships, and the workshop that makes what they need.
#include <algorithm>
#include <map>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "tables/process.h"

namespace {

constexpr int64_t places = 6;

// parts_ is what counts; the list of parts in each warship is a copy that refit() makes from it.
// Whatever changes a mounted part has to end in tellPlaces() or refit(), or duels would go on with
// the old parts.
class ShipParts final : public Feature {
 public:
  explicit ShipParts(Lord& owner) : Feature(owner) {
    if (lord.isOld()) {
      for (const int64_t part :
           {111, 111, 121, 122, 131, 143, 151, 211, 221, 221, 232, 241, 261, 311, 321, 331, 411, 421, 441})
        add(part);
      // Ids count from 1 in the order of the list above, so these are its fifth and eleventh
      // parts, 131 and 232, now mounted on ship type 2 at places 1 and 2. Whoever changes the list
      // must adjust these.
      parts_[5] = {131, 2, 1};
      parts_[11] = {232, 2, 2};
    }
    using enum MsgType;
    on(MSG_SHIP_REFIT, &ShipParts::tellPlaces);
    on(MSG_SHIP_REFIT_BAG, [this](const Value& c) { tellParts(c["t"], c["i"]); });
    on(MSG_SHIP_REFIT_EQUIP, &ShipParts::putIn);
    on(MSG_SHIP_REFIT_UNEQUIP, &ShipParts::takeOut);
    on(MSG_SHIP_REFIT_LEVELUP, &ShipParts::improve);
    on(MSG_SHIP_REFIT_BREAK, &ShipParts::breakThem);

    on(MSG_SHIP_REFIT_FACTORY_ORDER, &ShipParts::tellOrders);
    on(MSG_SHIP_REFIT_FACTORY_ORDER_START, [this](const Value& c) { make(c["orderType"].toInt()); });
    on(MSG_SHIP_REFIT_FACTORY_ORDER_QUICK, [this](const Value& c) { hurry(c["orderType"].toInt()); });
    on(MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE, [this](const Value& c) { fetch(c["orderType"].toInt()); });
  }

  // Brings the copies in the warships up to date even if he never opens the workshop.
  void signIn() override { refit(); }

 private:
  struct Part {
    // `ship` is a type and not a ship's id, so a part stays mounted when the ship rises in level.
    // Both are 0 while the part lies in the bag.
    int64_t defId = 0, ship = 0, place = 0;  // the last two: where it is used
    void keep(Memory& memory) { memory("defId", defId)("ship", ship)("place", place); }
  };

  // lastId_ only grows, so the id of a broken part is not given out again.
  void add(int64_t defId) { parts_[++lastId_] = {defId}; }
  /// His first ship comes with a plain one of each type.
  void beginWithSome() {
    // Asks for the last id and not for an empty bag: a lord who has broken up all his parts
    // doesn't get the first ones again.
    if (lastId_ || lord.warships.empty()) return;
    for (const int64_t part : {111, 211, 311, 411}) add(part);
  }

  // ---- places on ships
  static int64_t typeOf(const Value& shipId) { return row("ship_data", shipId.toInt())["type"].toInt(); }
  /// Null: nothing is there.
  const std::pair<const int64_t, Part>* partAt(int64_t ship, int64_t place) const {
    // A plain search will do, as putIn() empties a place before it fills it and so leaves one part
    // there at most.
    const auto known = std::ranges::find_if(
        parts_, [&](const auto& one) { return one.second.ship == ship && one.second.place == place; });
    return known == parts_.end() ? nullptr : &*known;
  }
  void clear(int64_t ship, int64_t place) {
    // The part keeps its id and kind and goes back to the bag.
    if (const auto* used = partAt(ship, place)) parts_[used->first] = {used->second.defId};
  }
  void putIn(const Value& c) {
    const auto part = parts_.find(c["comboSkillId"].toInt());
    const int64_t place = c["armourIndex"].toInt(), ship = typeOf(c["shipId"]);
    // Place 1 is open at any time, 2 to 6 only behind a filled one. For 0 and below there is no
    // part before it, so these are refused as well.
    const bool isOpen = place == 1 || (place <= places && partAt(ship, place - 1));
    if (part == parts_.end() || !lord.warships.contains(ship) || !isOpen)
      return lord.refuse("ITEM_NOT_ENOUGH");
    // Goes first, so that the part mounted there returns to the bag. It erases nothing, so `part`
    // stays valid, even if it is the very part being cleared.
    clear(ship, place);
    part->second.ship = ship;
    part->second.place = place;
    tellPlaces();
  }
  void takeOut(const Value& c) {
    // If nothing is there, nothing changes and the places are merely told again.
    clear(typeOf(c["shipId"]), c["armourIndex"].toInt());
    tellPlaces();
  }
  void improve(const Value& c) {
    const auto part = parts_.find(c["shipComboSkillId"].toInt());
    if (part == parts_.end()) return lord.refuse("ITEM_NOT_FOUND");
    const Value& level = row("ship_refix_skill", part->second.defId);
    // Comes before the payment, so nothing is taken for a part that can't be improved.
    if (!level["nextId"].toInt()) return lord.refuse("ALREADY_MAX_LEVEL");
    if (!lord.pay(contentsOf(level["needItem"]))) return;
    // Only the kind moves on. Id and place stay, so a mounted part can be improved where it is,
    // and tellPlaces() carries the new kind over to the ship.
    part->second.defId = level["nextId"].toInt();
    lord.tell(MsgType::MSG_SHIP_REFIT_LEVELUP,
              {{"armourId", part->first}, {"shipComboSkillId", part->second.defId}, {"shipId", c["shipId"]}});
    tellPlaces();
  }
  void refit() {
    beginWithSome();
    for (auto& [type, ship] : lord.warships) {
      // Built anew in the order of places, with empty ones left out. An index in this list is
      // therefore not a place.
      ship.parts.clear();
      for (int64_t place = 1; place <= places; ++place)
        if (const auto* used = partAt(type, place)) ship.parts.push_back(used->second.defId);
    }
  }
  /// A place opens once the one before it is filled.
  void tellPlaces() {
    refit();
    // Sent in place of a part's id when there is none. With only place 1 filled, 2 is told as 0
    // and 3 to 6 as -1.
    constexpr int64_t open = 0, closed = -1;
    Value ships = Value::table();
    for (const auto& [type, ship] : lord.warships) {
      Value all = Value::table();
      int64_t next = open;
      for (int64_t place = 1; place <= places; ++place) {
        const auto* used = partAt(type, place);
        all.set(std::to_string(place),
                Value::table({{"id", used ? used->first : next}, {"defid", used ? used->second.defId : 0}}));
        next = used ? open : closed;
      }
      ships.set(std::to_string(ship.defId), all);
    }
    lord.tell(MsgType::MSG_SHIP_REFIT, ships);
  }

  // ---- the bag
  void tellParts(const Value& ship, const Value& place) const {
    // `ship` and `place` are sent back as they came; callers that answer no such request pass 0. A
    // location of 0 means that the part isn't mounted.
    Value list = Value::list();
    for (const auto& [id, part] : parts_)
      list.push(Value::table({{"id", id}, {"defid", part.defId}, {"location", part.ship}}));
    lord.tell(MsgType::MSG_SHIP_REFIT_BAG, {{"t", ship}, {"i", place}, {"shipArmours", list}});
  }
  void breakThem(const Value& c) {
    std::map<int64_t, int64_t> got;
    const auto qualities = c["qualities"].items();
    // The test also gathers what the parts yield, which works because it is asked once for each
    // part. A batch takes parts of level 1 in the listed qualities, otherwise the one with the
    // given id goes. Mounted parts are spared either way.
    std::erase_if(parts_, [&](const auto& one) {
      const Value& level = row("ship_refix_skill", one.second.defId);
      const bool isMeant = c["batch"].toBool() ? level["level"].toInt() == 1 &&
                                                     std::ranges::count(qualities, level["quality"]) > 0
                                               : one.first == c["shipArmourId"].toInt();
      if (!isMeant || one.second.ship) return false;
      // Summed by item, so two parts that yield 10 of the same make one entry of 20.
      for (const auto& [item, count] : contentsOf(level["decompose"])) got[item] += count;
      return true;
    });
    if (got.empty()) return lord.refuse("ITEM_NOT_FOUND");
    lord.give({got.begin(), got.end()}, PROCESS_FOUND);
    tellParts(0, 0);
  }

  // ---- the workshop
  enum Order : int64_t { fittings = 1, fineFittings };
  // Throws for an order that isn't in running_, so callers check that first.
  int64_t left(int64_t id) const { return leftUntil(running_.at(id)); }
  // One gem for each 36 seconds begun: 1 ms costs 1, 36,000 ms still 1, 36,001 ms 2, and an hour
  // 100.
  int64_t price(int64_t id) const { return (left(id) + 35'999) / 36'000; }
  static Amounts productOf(int64_t id) {
    // By order id, from 1 to 4. A further row in ship_refit_skill_order needs a product here too,
    // or the index runs past the end.
    const Amounts products[] = {{{3101, 20}}, {{3102, 4}}, {{3131, 3}}, {{3114, 10}}};
    return products[size_t(id - 1)];
  }
  void make(int64_t id) {
    const Value& order = row("ship_refit_skill_order", id);
    // An order stays in running_ after it has finished, until fetch() takes it out, so the same
    // one can't be started over goods that still wait.
    if (!order || running_.contains(id)) return lord.refuse("BUILDING_PRODUCTION_BUSY");
    if (!lord.pay(contentsOf(order["needItem"]))) return;
    const int64_t time = order["needTime"].toInt() * 1000;
    // In milliseconds of the server's clock, while the table has seconds. The job keeps its own
    // copy to recognise the order that it was scheduled for.
    const int64_t until = running_[id] = serverNow() + time;
    lord.schedule({.time = time, .done = [this, id, until](const Lord::Job&) {
                     // It may have been hurried, and the same ordered anew.
                     if (running_.contains(id) && running_[id] == until) running_[id] = 0;
                     tellOrders();
                   }});
    tellOrders();
  }
  void hurry(int64_t id) {
    if (!running_.contains(id)) return lord.refuse("TASK_IS_NOT_RUNNING");
    if (!lord.pay({{GEMS, price(id)}})) return;
    // 0 instead of erasing it: the order counts as finished but still has to be fetched.
    running_[id] = 0;
    tellOrders();
  }
  void fetch(int64_t id) {
    // The order of the two tests matters, as left() throws for an unknown id.
    if (!running_.contains(id) || left(id) > 0) return lord.refuse("TASK_NOT_FINISH");
    running_.erase(id);
    lord.give(productOf(id), PROCESS_FOUND);
    if (id == fittings || id == fineFittings) {  // and a part to use them on
      const auto any = [](uint64_t count) { return int64_t(serverChance()() % count); };
      // Plain fittings bring quality 1 or 2, fine ones 3 to 6. The lower of two draws counts
      // there, so 6 comes up once in 16 times and 3 in 7 of 16.
      const int64_t type = 1 + any(4),
                    quality = id == fittings ? 1 + any(2) : 3 + std::min(any(4), any(4));  // rarely the best
      // Type, quality and level make up the id: type 2 of quality 5 gives 251, at level 1.
      add(type * 100 + quality * 10 + 1);
      tellParts(0, 0);
    }
    tellOrders();
  }
  void tellOrders() const {
    enum : int64_t { idle = -1, finished, running };
    Value list = Value::list();
    for (const Value& order : rows("ship_refit_skill_order").items()) {
      const int64_t id = order["id"].toInt();
      // Guards the calls of left() and price() below, which must not be made for an order that
      // isn't running.
      const bool isOrdered = running_.contains(id);
      list.push(Value::table({{"id", id},
                              {"status", !isOrdered     ? idle
                                         : left(id) > 0 ? running
                                                        : finished},
                              {"time", isOrdered ? left(id) : 0},
                              {"gem", isOrdered ? price(id) : 0},
                              {"item", listOf(productOf(id))}}));
    }
    lord.tell(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER, {{"list", list}});
  }

  void keep(Memory& memory) override { memory("parts", parts_)("running", running_)("lastId", lastId_); }
  std::map<int64_t, Part> parts_;
  std::map<int64_t, int64_t> running_;  // until when, by order
  int64_t lastId_ = 0;
};

const Registered<ShipParts> shipParts;

}  // namespace
