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
};

/// Goods of a shop.
struct shopItemData : defData<CfgType::ETC> {
  shopItemData(Value row = {}) : defData(std::move(row), "itemDefId") {}

  int64_t id = c["id"].toInt();
  int64_t sellType = c["sellType"].toInt();  // a SellType
  Value price = c["price"];
  double agio = c["agio"].toNumber(), agioBefore = c["agioBefore"].toNumber();
  int64_t buyed = c["buyed"].toInt(), limit = c["limit"].toInt();
  int64_t amount = c["amount"].toInt(), tote = c["tote"].toInt();
  int64_t itemtype = c["itemtype"].toInt();  // use type; the VIP shop's: the level that may buy
  int64_t sort = c["sort"].toInt();
  Deadline countdown = Deadline::seconds(c["countdown"]);

  /// What the player has of what the shop takes; nothing for an unknown kind.
  std::optional<int64_t> getOwnedCurrency() const;
  /// Offers to recharge where gems are lacking. `other`: in place of the price of one.
  bool canAfford(const Value& other = {}) const;
  std::string getCostIcon() const;
};

/// How much may be bought in a shop as a whole.
struct shopLimitData : Record {
  int64_t buyed = c["buyed"].toInt(), limit = c["limit"].toInt();
};

/// The discount shop. Its prices follow what was bought.
struct elevenShopData : Record {
  Deadline time{c["time"]};  // until it closes
  Value list = c["list"];
  double comsumeAgio = c["comsumeAgio"].toNumber(), comsume = c["comsume"].toNumber();
};

/// The market's free package.
struct packageData : Record {
  int64_t id = c["id"].toInt();
  int64_t status = c["status"].toInt();  // 2: to be claimed
  Value award = c["award"];              // list of [item, count]
  Deadline times{c["times"]};
};

/// A relic book of the open menu.
struct bookAtlasData {
  int64_t id, open;  // 1: it may be made
};
