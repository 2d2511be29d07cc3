// The kingdom's court. A policy and an office are rows of their tables, as a `Value`.
#pragma once

#include <string>
#include <vector>

#include "model/CfgStore.h"
#include "tables/goods.h"

/// Of the kingdom; nothing before the server has told.
Stock treasuryStock();

std::string officeName(const Value& id);
/// "1,2" as a table has it.
std::vector<int64_t> idsOf(const Value& list);
std::string policyIcon(const Value& policy);
