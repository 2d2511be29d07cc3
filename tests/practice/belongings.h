// What a lord has, so that it can be compared: "gem", "soldiers 101", "runes 104 star". It is read from what
// he leaves to a new release (practice/Memory.h), so whatever lasts is seen.
#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "model/constants.h"
#include "practice/Lord.h"
#include "practice/Marches.h"
#include "practice/World.h"
#include "practice/features/Shops.h"
#include "tables/goods.h"

/// How much of what.
using Belongings = std::map<std::string, int64_t>;

/// What there is more of than before, and what is gone: "gem +20, item 104 -1".
struct Change {
  Change(const Belongings& before, const Belongings& after) {
    Belongings all = after;
    for (const auto& [name, count] : before) all[name] -= count;
    for (const auto& [name, count] : all) {
      if (!count) continue;
      most = std::max(most, count);
      if (name == "gem" || name == "paygem") gems += count;
      gains |= count > 0;
      loses |= count < 0;
      text += fmt::format("{}{} {:+}", text.empty() ? "" : ", ", name, count);
    }
  }
  int64_t most = 0, gems = 0;
  bool gains = false, loses = false;
  std::string text;
};

/// Adds all numbers in it but those that only say how it is used.
inline void count(const Value& thing, const std::string& name, Belongings& found) {
  static const std::set<std::string_view> uses{
      "applicants", "defId",    "endure",   "equipLoc",        "flag",     "id",          "index",
      "invited",    "kind",     "language", "lines",           "locValue", "lock",        "log",
      "lord",       "minLevel", "minPower", "nextRuneSkillId", "open",     "owner",       "pages",
      "partner",    "place",    "plan",     "recommended",     "redPoint", "runeSkillId", "shield",
      "ship",       "slot",     "state",    "status",          "staus",    "tile",        "time",
      "uid",        "until",    "words"};
  found[name] += thing.kind() == Value::Kind::table ? 1 : thing.toInt();
  for (const auto& [field, one] : thing.fields()) {
    if (uses.contains(field)) continue;
    if (!field.empty() || one.size() != 2) {
      count(one, field.empty() ? name : name + ' ' + std::string(field), found);
      continue;
    }
    const Value& number = one[1].has("defId") ? one[1]["defId"] : one[0];
    count(one[1], name + ' ' + number.toText(), found);
  }
}

/// What is worth something, by the names under which it is kept.
inline const std::set<std::string_view> treasures{
    "backpack", "books", "buildings", "cards", "dead",   "guards", "levels",   "looks",  "own",
    "parts",    "runes", "soldiers",  "techs", "vaults", "vigour", "warships", "wounded"};

/// All of it, whichever of his features keeps it.
inline void countTreasures(const Value& kept, Belongings& found) {
  for (const auto& [name, one] : kept.fields())
    if (treasures.contains(name))
      count(one, std::string(name), found);
    else if (one.kind() == Value::Kind::table)
      countTreasures(one, found);
}

inline Belongings belongingsOf(Lord& lord) {
  Belongings all{{"gems spent", lord.done(Deed::spent).count},  // these two bring rewards
                 {"items used", lord.done(Deed::used).count},
                 {"points of the wheel", pointsFor(lord, SHOP_TURNPLATE)},
                 {"points of the mines", pointsFor(lord, SHOP_DIGORE)}};
  for (const auto& [id, amount] : lord.purse) all[std::string(purseName(id))] = amount;
  for (const March* march : lord.world.part<Marches>().of(lord))
    for (const auto& [id, count] : march->army) all["soldiers " + std::to_string(id)] += count;
  Value kept = Value::table();
  Memory memory(lord.world, kept, false);
  lord.keep(memory);
  countTreasures(kept, all);
  return all;
}

/// What the world has for him as well: his mails, his city, his land, his alliance.
inline Belongings allOf(Lord& lord) {
  Belongings all = belongingsOf(lord);
  for (const Value& part : lord.world.parts().items())
    for (const auto& [name, things] : part.fields())
      for (const Value& one : things.items()) {
        const Value& thing = one[1];
        const bool isHis = thing.has("shortName")                ? thing["uid"] == lord.familyUid
                           : name == "boxes" || name == "cities" ? one[0] == lord.uid
                                                                 : thing["owner"] == lord.uid;
        if (isHis) count(thing, std::string(name), all);
      }
  return all;
}
