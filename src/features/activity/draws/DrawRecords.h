#pragma once

#include "common/blocks/TableList.h"

/// Who has drawn what, the newest at the end; `fades`: older ones are paler. The layout includes
/// "drawRecords".
class DrawRecords {
 public:
  explicit DrawRecords(View& window, bool fades = false);
  void show(const Value& history);
  /// Others have drawn; `c`: the content of TIME_TURNPLARE_RECODE.
  void add(const Value& c);

 private:
  struct Record {
    std::string name;
    int64_t itemId, count;
  };
  TableList<Record> records_;
};
