// What happened in a duel, step by step, as the player reads it.
#pragma once

#include <string>
#include <vector>

#include "common/blocks/TableList.h"

struct DetailLine {
  std::string text;  // markup
  bool isIndented = false;
};
/// `details`: what the server tells of each step; steps that nobody knows are left out.
std::vector<DetailLine> detailLines(const Value& details);
void fillDetail(Row& row, const DetailLine& line);
