/*
 * Lists the artifacts of the configuration and writes their picture names and titles.
 */
#include "rules/artifacts.h"

#include "model/CfgStore.h"
#include "rules/icons.h"

std::vector<Value> allArtifacts() {
  std::vector<Value> all;
  // Ids must run on without a gap: rows 1, 2 and 4 give two.
  for (int64_t id = 1;; id++) {
    const Value& row = cfgStore().row(CfgType::GOD_WEAPON, id);
    if (!row) return all;
    all.push_back(row);
  }
}

std::string artifactPicture(const Value& row) { return "god_weapon_" + row["icon"].toText() + ".png"; }

std::string artifactTitle(const Value& row, const Value& level) {
  return row["name"].toText() + " " + getLvPrefix() + level["level"].toText();
}
