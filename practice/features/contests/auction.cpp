// Lots for the lords of all servers, new ones each day. Whoever is topped gets his gems back.
#include <algorithm>

#include "practice/features/contests/Scores.h"

namespace {

// The lots of a world, shared by the Auction of each lord. A day's lots are opened, bid for and
// closed at 23:00, when the holders get their goods and the next day's are opened.
class Lots {
 public:
  explicit Lots(World& world) : world_(world) { open(); }

  struct Lot {
    int64_t item, price, from, to;
    Lord* holder = nullptr;
    bool isHidden = false;
    void keep(Memory& memory) {
      memory("item", item)("price", price)("from", from)("to", to)("holder", holder)("hidden", isHidden);
    }
    Value told(int64_t index) const {
      return Value::table({{"index", index},
                           {"id", item},
                           {"price", price},
                           {"startTime", from},
                           {"endTime", to},
                           {"state", 0},
                           {"uid", holder ? holder->uid : 0},
                           {"name", holder && !isHidden ? holder->name : ""},
                           {"level", 1},
                           {"shunxu", index}});
    }
  };
  const std::vector<Lot>& all() const { return lots_; }
  void keep(Memory& memory) {
    // The constructor has already opened lots, so the saved ones are read into a copy and
    // compared. If they are of the same day they replace the new ones; if not, their holders get
    // what they won and the new ones stay.
    std::vector<Lot> known = lots_;
    memory("lots", known);
    if (!memory.reads || known.empty()) return;
    if (known[0].from != lots_[0].from) return award(known);  // of an earlier day
    lots_ = known;
  }

  void bid(Lord& lord, int64_t index, int64_t price, bool isHidden) {
    if (index < 1 || index > std::ssize(lots_)) return lord.refuse("AUCTION_END");
    Lot& lot = lots_[size_t(index - 1)];
    if (lot.from > serverNow() || lot.to <= serverNow()) return lord.refuse("AUCTION_END");
    if (price <= lot.price) return lord.refuse("AUCTION_DISCOUNT_PRICE");
    if (!lord.pay({{GEMS, price}}, false)) return;  // he may get them back
    // The former holder gets his gems back before the price is overwritten, as it is the only
    // record of what he paid. One who tops himself needs the whole new price first.
    if (lot.holder) lot.holder->give({{GEMS, lot.price}});
    lot.price = price;
    lot.holder = &lord;
    lot.isHidden = isHidden;
    lord.tell(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE, {{"id", index}});
    world_.tell(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC, lot.told(index));
    constexpr int64_t aWhile = minute;
    lord.schedule({.time = aWhile, .done = [this, index, price](const Lord::Job&) { answer(index, price); }});
  }

 private:
  void open() {
    constexpr int64_t untilEvening = 23 * hour;
    int64_t midnight = today() * day;
    // At 23:00 close() comes here again. Without this step the same day would be opened once more
    // with no time left until its close.
    if (serverNow() >= midnight + untilEvening) midnight += day;  // then the next day's can be seen
    lots_ = {{302, 20, midnight, midnight + 20 * hour},
             {7101, 40, midnight, midnight + 22 * hour},
             {303, 60, midnight, midnight + 23 * hour},
             {7104, 60, midnight + 12 * hour, midnight + 23 * hour}};
    world_.after(midnight + untilEvening - serverNow(), [this] { close(); });
  }
  static void award(const std::vector<Lot>& lots) {
    for (const Lot& lot : lots) {
      if (!lot.holder) continue;
      // The spending is reported only now that the price is final, since a topped bid is paid
      // back.
      lot.holder->did({Deed::spent, GEMS, lot.price});
      sendGift(*lot.holder, "tid94613", {{lot.item, 1}});
    }
  }
  void close() {
    // Before open(), which replaces the lots together with their holders.
    award(lots_);
    open();
  }
  /// A lord whom nobody plays tops a bid once, while the lot is worth more to him.
  void answer(int64_t index, int64_t price) {
    if (index > std::ssize(lots_)) return;
    const Lot& lot = lots_[size_t(index - 1)];
    const auto other = std::ranges::find_if(world_.lords, &Lord::isNeighbour);
    constexpr int64_t mostPaid = 100;
    // If the price has changed, a newer bid has its own answer coming. A bid of 99 is topped with
    // 109, one of 100 is left alone.
    if (lot.price != price || price >= mostPaid || other == world_.lords.end() || *other == lot.holder)
      return;
    (*other)->give({{GEMS, price + 10}});
    // The gems given just above pay for this. The bid sets off another answer, which ends there if
    // this lord still holds the lot.
    bid(**other, index, price + 10, false);
  }

  World& world_;
  std::vector<Lot> lots_;
};

class Auction final : public Activity {
 public:
  Auction(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    on(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE, [this](const Value& c) {
      lots_.bid(lord, c["id"].toInt(), c["price"].toInt(), c["isAnonymity"].toBool());
    });
  }
  Value view() override {
    Value list = Value::list();
    // Numbers count from 1, and bid() takes 1 off again.
    for (const Lots::Lot& lot : lots_.all()) list.push(lot.told(int64_t(list.size()) + 1));
    return Value::table({{"list", list}});
  }

 private:
  Lots& lots_ = lord.world.part<Lots>();
};

const Running<Auction> auction{{.id = ACTIVITY_ID_CROSS_AUCTION}};

}  // namespace
