#pragma once

#include "common/blocks/TableList.h"

/// Who has drawn what, the newest at the end; `fades`: older ones are paler. The layout includes
/// "drawRecords".
class DrawRecords {
 public:
  explicit DrawRecords(View& window, bool fades = false);
  /// It scrolls to the end when something new has come.
  void show(const Value& history);

 private:
  struct Record {
    std::string name;
    int64_t itemId, count;
    bool operator==(const Record&) const = default;
  };
  TableList<Record> records_;
};
