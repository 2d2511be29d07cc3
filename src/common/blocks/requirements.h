// What something costs or needs, as a list of the layout "ra.csb" shows it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/blocks/TableList.h"

struct Requirement {
  std::string icon, text;
  bool isMet = true;
  std::string_view button;  // the id of what leads to it while it is not met
  Callback<void()> go;
};

/// The food, wood, stone and gold of a configuration row. `getMore`: openResources.
std::vector<Requirement> neededResources(const Value& row, Callback<void(std::string_view kind)> getMore);

/// Rows that are all in view; the layout includes "ra.csb", their template.
class RequirementList {
 public:
  RequirementList(View& window, std::string_view table);

  /// Whether all of them are met.
  bool show(std::vector<Requirement> requirements);

 private:
  TableList<Requirement> rows_;
};
