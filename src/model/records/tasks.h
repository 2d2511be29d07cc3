#pragma once

#include "model/records/Record.h"
#include "tables/tasks.h"

/// Functions that open as the player gets on, most with a button of their own.
enum ButtonId : int64_t {
  BTN_ID_MONTH = 1,  // month cards
  BTN_ID_PROMOTION = 2,
  BTN_ID_BATTLE = 3,  // conquest
  BTN_ID_ARCH = 4,    // archaeology
  BTN_ID_FUNC5 = 5,
  BTN_ID_FUNC6 = 6,
  BTN_ID_TAX = 7,  // in the options of the town centre
  BTN_ID_FUNC8 = 8,
  BTN_ID_RANK = 9,
  BTN_ID_PAY = 10,
  BTN_ID_ELEVEN = 11,  // the discount shop, while it is open
  BTN_ID_POPULARIZE = 12,
  BTN_ID_HIDDEN = 13,
  BTN_ID_RELIC = 14,
  BTN_ID_WORLD_TASK = 16,  // the tasks, on the world map
  BTN_ID_SERVER_TASK = 17,
  BTN_ID_TASK = 18,
  BTN_ID_REPORT = 19,
  BTN_ID_ALLOT = 20,  // of workers
  BTN_ID_COM_ARCH = 21,
  BTN_ID_ACTIVITY_GROUP3 = 22,
  BTN_ID_TEXT_CHECK = 27,  // what players write is checked
  BTN_ID_FUNC32 = 32,
};

struct taskData : defData<CfgType::TASK_LIST> {
  enum : int64_t { acceptAble = 1, running = 2, completeAble = 3, completed = 4 };

  int64_t id = c["id"].toInt();
  int64_t progress = c["progress"].toInt();
  Value item = c["item"];  // list of [item id, current, required]
  Value value = c["value"], count = c["count"], awards = c["awards"];
  Value quick = c["quick"];  // gems that finish it at once, if that is possible
  int64_t sortIndex = progress == completeAble ? 99999 : getDef()["sortid"].toInt();  // the highest first
};
