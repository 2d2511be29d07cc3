#pragma once

#include <string>

#include "model/records/Record.h"

/// Ways to pay that the payment server knows.
enum PayMode : int64_t {
  PAY_MODE_APPLE = 1,
  PAY_MODE_ALIPAY = 2,
  PAY_MODE_WECHAT = 3,
  PAY_MODE_COMMON_ORDER = 9,
  PAY_MODE_COMMON_ORDER_REGION = 10,
};

/// An order that the payment server has opened.
struct payOrder : Record {
  std::string orderId = c["orderId"].toText();
  std::string itemId = c["itemId"].toText();  // the product in the phone's store
  int64_t id = c["id"].toInt();               // of the offer
  int64_t payMode = c["payMode"].toInt(PAY_MODE_APPLE);
};

/// An offer to recharge.
struct rechargeData : Record {
  int64_t id = c["id"].toInt(), type = c["type"].toInt();
  std::string gid = c["gid"].toText();  // the product in the phone's store
  std::string rmb = c["rmb"].toText();  // the price as it is shown
  bool isStorePrice = false;            // the phone's store gave it, which knows better than the server
  Value icon = c["icon"], items = c["items"];
  int64_t kxgold = c["kxgold"].toInt(), kxgive = c["kxgive"].toInt();  // paid gems, and more for free
  Value limit = c["limit"], limitgivegold = c["limitgivegold"];
};

/// A month or week card.
struct monthWeekData : Record {
  int64_t id = c["id"].toInt();
  Value content = c["content"], title = c["title"], items = c["items"], data = c["data"];
  Value day = c["day"], total = c["total"], limit = c["limit"], rnm = c["rnm"];
  Value type = c["type"], status = c["status"];
};

/// A way to tell others of the game, and what it brings.
struct popularizeItemData : Record {
  int64_t id = c["id"].toInt();
  std::string link = c["link"].toText(), image = c["image"].toText(), text = c["text"].toText();
  Value hortations = c["hortations"], type = c["type"];
  int64_t status = c["status"].toInt();
};
