// What the buildings do that train, research or keep an allowance, and where the player could act.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "model/time.h"

struct OverviewRow {
  enum Kind { header, training, research, treatment, tax, runeSearch, heroLevels, guardPatrol, sailing };

  Kind kind = header;
  int64_t plot = 0;
  std::string_view name, icon;   // of a header: the id of its text, and a picture
  int place = 0;                 // within its section, from 0
  std::string_view status = "";  // the id of what keeps it busy; empty: the player may go there and begin
  Deadline until;                // if that takes time
  std::string count = "";        // "3/5", of an allowance
  bool isWork = false;           // the player should know that he may begin
};

/// Sections without rows are left out.
std::vector<OverviewRow> overviewRows();
