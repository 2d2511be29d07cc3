// What the buildings do that train, research or keep an allowance, and where the player could act.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/TextId.h"
#include "model/time.h"

struct OverviewRow {
  enum Kind { header, training, research, treatment, tax, runeSearch, heroLevels, guardPatrol, sailing };

  Kind kind = header;
  int64_t plot = 0;
  TextId name;             // of a header
  std::string_view icon;   // and its picture
  int place = 0;           // within its section, from 0
  TextId status;           // what keeps it busy; none: the player may go there and begin
  Deadline until;          // if that takes time
  std::string count = "";  // "3/5", of an allowance
  bool isWork = false;     // the player should know that he may begin
};

/// Sections without rows are left out.
std::vector<OverviewRow> overviewRows();
