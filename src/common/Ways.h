#pragma once

#include <initializer_list>
#include <string_view>
#include <vector>

#include "engine/ui/TextId.h"

/// How the player gets to what a table names: where an item comes from (`class` of an ITEM_FROM row), or
/// where a task is done (`comConType`). Each feature tells the ways to its own windows by a constant:
///
///   static const Ways ways{{"sailwin", openSailing}};
struct Way {
  std::string_view kind;
  void (*go)();
  TextId (*whyNot)() = nullptr;  // nothing: it can be gone
  bool closes = false;           // the window that shows the way
};

class Ways {
 public:
  Ways(std::initializer_list<Way> ways) { all().insert(all().end(), ways); }
  /// Null if nobody knows.
  static const Way* find(std::string_view kind);
  static void go(std::string_view kind) {
    if (const Way* way = find(kind)) way->go();
  }

 private:
  static std::vector<Way>& all();
};
