/*
 * Joins the server's honour data with the HORNOR_TECH table into ranks of technologies.
 * honourRanks() builds the list anew at each call, and the search and the refund both walk such a
 * list, so they leave out the same entries as it does.
 */
#include "rules/honour.h"

#include <algorithm>

#include "model/CfgStore.h"
#include "model/state/techs.h"
#include "model/text.h"

const Value& HonourTech::next() const {
  // Static, because a reference to it is returned.
  static const Value none;
  if (lv >= maxLv) return none;
  // At level 0 the row is already that of the first level, hence itself the next.
  return lv == 0 ? row : cfgStore().row(CfgType::HORNOR_TECH, row["nextid"]);
}

std::vector<HonourRank> honourRanks() {
  const Value& known = techState().hornor_tech;
  std::vector<HonourRank> ranks;
  for (const Value& entry : known["rankList"].items()) {
    HonourRank rank{.need = entry["rankNeed"].toInt()};
    const bool isOpen = known["totalHonour"].toInt() >= rank.need;
    for (const Value& tech : entry["techList"].items())
      if (const Value& row = cfgStore().row(CfgType::HORNOR_TECH, tech["defId"]))
        rank.techs.push_back({row, tech["lv"].toInt(), tech["maxLv"].toInt(), isOpen});
    // Stable, so equal sort numbers keep the server's order.
    std::ranges::stable_sort(rank.techs, {}, [](const HonourTech& tech) { return tech.row["sort"].toInt(); });
    ranks.push_back(std::move(rank));
  }
  return ranks;
}

HonourTech findHonourTech(int64_t id) {
  for (const HonourRank& rank : honourRanks())
    for (const HonourTech& tech : rank.techs)
      if (tech.id() == id) return tech;
  // An unknown id gives a closed technology with maxLv 0, for which canRise() is false.
  return {};
}

std::map<int64_t, int64_t> honourRefund() {
  std::map<int64_t, int64_t> refund;
  for (const HonourRank& rank : honourRanks())
    for (const HonourTech& tech : rank.techs) {
      const Value back = tech.lv > 0 ? parsePairs(tech.row["backItem"].toText()) : Value();
      // Amounts of one item add up: 10 and 5 become 15.
      for (const Value& pair : back.items()) refund[pair[0].toInt()] += pair[1].toInt();
    }
  return refund;
}
