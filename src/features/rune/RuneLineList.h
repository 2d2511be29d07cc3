#pragma once

#include "common/blocks/TableList.h"
#include "rules/runeBonuses.h"

/// Shows what runes give in a table of the layout, which includes "runeLine".
class RuneLineList {
 public:
  /// `empty`: what stands there while there is nothing to show.
  RuneLineList(View& window, std::string_view table, std::string empty = "");
  void show(RuneLines lines) { rows_.setRecords(std::move(lines), 0); }
  TableView& table() const { return rows_.table(); }

 private:
  TableList<RuneLine> rows_;
};
