/*
 * Reads the kingdom's treasury and turns values of court tables into names, ids and pictures.
 */
#include "rules/court.h"

#include <fmt/format.h>

#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"

Stock treasuryStock() {
  const auto& treasury = kingdomState().kingdon_foundationData;
  return treasury ? treasury->stock : Stock();
}

std::string officeName(const Value& id) {
  return cfgStore().row(CfgType::KINGDOM_OFFICER, id)["name"].toText();
}

std::vector<int64_t> idsOf(const Value& list) {
  // Held in a local, because the loop reads the pieces as views.
  const std::string text = list.toText();
  std::vector<int64_t> ids;
  // Order and duplicates are kept: "2,1,2" gives 2, 1, 2.
  for (std::string_view id : me::splitStr(text, ',')) ids.push_back(Value(id).toInt());
  return ids;
}

std::string policyIcon(const Value& policy) { return fmt::format("guoce_tb_{}.png", policy["icon"].toInt()); }
