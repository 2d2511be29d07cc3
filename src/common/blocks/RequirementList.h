// What something needs, as a list of the layout "ra.csb" shows it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/blocks/TableList.h"

struct Requirement {
  std::string icon, text;
  bool isMet = true;
  TextId button;  // what leads to it while it is not met; none: nothing does
  Callback<void()> go = {};
  int64_t item = 0;  // which a tap on the picture explains
};

/// The layout includes "ra.csb", the template of its rows.
class RequirementList {
 public:
  RequirementList(View& window, std::string_view table);

  /// Whether all of them are met.
  bool show(std::vector<Requirement> requirements);

 private:
  TableList<Requirement> rows_;
};
