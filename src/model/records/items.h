#pragma once

#include <optional>
#include <string>
#include <utility>

#include "model/records/Record.h"
#include "model/time.h"

/// So many of one item, in one place.
struct itemData : defData<CfgType::ETC> {
  int64_t uid = c["uid"].toInt();
  int64_t count = c["count"].toInt();
  int64_t incremental = 0;  // of these came with the last message
  bool isnew = false;       // not looked at yet
  bool redPoint = c["redPoint"].toBool();
  int64_t locValue = c["locValue"].toInt();  // 2: a book that is equipped
  Value locData = c["locData"], remateTime = c["remateTime"];
  int64_t equipLoc = c["equipLoc"].toInt(), level = c["level"].toInt();  // of a book
};

/// What a shop takes for its goods.
enum SellType : int64_t {
  SELL_GEM = 1,
  SELL_CONTRIBUTION = 2,  // to the alliance
  SELL_ITEM = 4,          // the price is a list of item and count
  SELL_PAYGEM = 5,
  SELL_TURNPLATE = 6,  // score of the treasure strip
  SELL_SCORE = 100,    // points of the shop itself; the price is a list as well
};

/// Goods of a shop.
struct shopItemData : defData<CfgType::ETC> {
  shopItemData(Value row = {}) : defData(std::move(row), "itemDefId") {}

  int64_t id = c["id"].toInt();
  int64_t shopId = 0;                        // a ShopId
  int64_t sellType = c["sellType"].toInt();  // a SellType
  Value price = c["price"];
  double agio = c["agio"].toNumber(), agioBefore = c["agioBefore"].toNumber();
  int64_t buyed = c["buyed"].toInt(), limit = c["limit"].toInt();
  int64_t amount = c["amount"].toInt();                                // what one purchase brings
  int64_t worldMax = c["worldMax"].toInt(), tote = c["tote"].toInt();  // for all players, and what is left
  int64_t itemtype = c["itemtype"].toInt();  // use type; the VIP shop's: the level that may buy
  int64_t sort = c["sort"].toInt();
  bool isTimed = c["countdown"].toNumber() > 0;
  Deadline countdown = Deadline::seconds(c["countdown"]);  // until it is sold no more

  /// How much of what the shop takes.
  double cost() const { return (price.kind() == Value::Kind::list ? price[1] : price).toNumber(); }
  /// What the player has of it; nothing for an unknown kind.
  std::optional<int64_t> getOwnedCurrency() const;
  /// Offers to recharge where gems are lacking. `other`: in place of the price of one.
  bool canAfford(std::optional<double> other = {}) const;
  std::string getCostIcon() const;
};

/// How much may be bought in a shop as a whole, and the points that the player has there.
struct shopLimitData : Record {
  int64_t buyed = c["buyed"].toInt(), limit = c["limit"].toInt();
  int64_t score = c["score"].toInt();
};

/// The discount shop. Its prices follow what was bought.
struct elevenShopData : Record {
  Deadline time{c["time"]};  // until it closes
  Value list = c["list"];
  double comsumeAgio = c["comsumeAgio"].toNumber(), comsume = c["comsume"].toNumber();
};

/// What the market's caravan brings.
struct packageData : Record {
  enum Status : int64_t { none, underWay, arrived, gone };

  int64_t id = c["id"].toInt(), status = c["status"].toInt();
  Value award = c["award"];  // list of [item, count]
  Deadline times{c["times"]};
};

/// A relic book of the open menu.
struct bookAtlasData {
  int64_t id, open;  // 1: it may be made
};
