#pragma once

#include <string>
#include <vector>

#include "common/blocks/TableList.h"

/// Who leads in a contest, with the player's own place, to which a button leads. The layout includes
/// "rankList".
///
///   ranks_.show(std::move(entries), c["rank"].toInt());
class RankList {
 public:
  struct Entry {  // in the order of their places
    std::string name, value, detail = "";
  };
  explicit RankList(View& panel);

  /// `own`: the player's place; 0 if he has none.
  void show(std::vector<Entry> entries, int64_t own);
  /// His place has changed since.
  void showOwn(int64_t own);

 private:
  View& panel_;
  TableList<Entry> ranks_;
};
