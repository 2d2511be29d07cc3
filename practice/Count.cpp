/*
 * Turns a condition such as "tradeArmy:barrack|101" into a number that tells how far a lord has
 * come. The word before the colon picks a row of a fixed table: the kind of deed that moves the
 * count, and the function that reckons it from the lord's deeds or from what he has now. A Count
 * stores no progress but only the total at its start, and value() reckons anew at each call. The
 * lord must therefore outlive it.
 */
#include "practice/Count.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <stdexcept>

#include "practice/Battle.h"
#include "practice/Land.h"
#include "practice/tables.h"
#include "tables/places.h"

namespace {

using Parts = std::vector<std::string>;

// Empty parts in the middle are kept, but a mark at the end adds none: "a||b" gives three parts,
// "a|" one. Empty text gives no parts.
std::vector<std::string> split(const std::string& text, char mark) {
  std::vector<std::string> parts;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find(mark, at), text.size());
    parts.push_back(text.substr(at, end - at));
    at = end + 1;
  }
  return parts;
}
// A missing part and one that is no number, like "any", both give 0, which the functions below
// take as no restriction.
int64_t number(const Parts& parts, size_t index) {
  return index < parts.size() ? std::atoll(parts[index].c_str()) : 0;
}

/// What `measure` says of each sum of that kind, together.
template <class Measure>
int64_t sum(const Lord& lord, Deed::Kind kind, Measure measure) {
  const auto known = lord.deeds.find(kind);
  double sum = 0;
  if (known != lord.deeds.end())
    for (const auto& [what, one] : known->second) sum += double(measure(what, one));
  // Rounds down only once everything is added, so that fractions are not lost: two buildings of 90
  // seconds are 1.5 + 1.5 = 3 minutes, not 1 + 1.
  return int64_t(std::floor(sum));
}

// ---- what stands

int64_t highest(const Lord& lord, Deed::Kind, const Parts& parts) {
  // Needs a type behind the colon: without one, at(0) throws as soon as the lord has a building.
  int64_t level = 0;
  for (const auto& [plot, id] : lord.buildings)
    if (const Value& building = row("building", id); building["type"].text() == parts.at(0))
      level = std::max(level, building["level"].toInt());
  return level;
}
int64_t built(const Lord& lord, Deed::Kind, const Parts& parts) {
  return std::ranges::count_if(lord.buildings, [&](const auto& one) {
    return parts.empty() || row("building", one.second)["type"].text() == parts[0];
  });
}
/// "college|1,150101|2,250101": a row of each culture, or its techid. Without, all different ones.
int64_t known(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  // Brings the rows of one technology down to their common techid. An id for which the table gives
  // no techid stands for itself, which is why conditions may name either.
  const auto techOf = [](int64_t id) { return row("tech_update", id)["techid"].toInt(id); };
  const auto all = lord.deeds.find(kind);
  std::set<int64_t> techs;
  if (all != lord.deeds.end())
    for (const auto& [what, one] : all->second) techs.insert(techOf(what));
  // With fewer than two parts the result is how many different technologies are known. Otherwise
  // the first part is skipped, and the result is 1 if one of the others is known, else 0.
  if (parts.size() < 2) return std::ssize(techs);
  return std::any_of(parts.begin() + 1, parts.end(), [&](const std::string& one) {
    // Of "1,150101" this reads 150101. Without a comma find() gives npos, and npos + 1 is 0, so
    // the whole part is read.
    return techs.contains(techOf(std::atoll(one.substr(one.find(',') + 1).c_str())));
  });
}
/// "capLand:3": land of that level or better.
int64_t landsOfLevel(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  // Without a level the limit is 0. It counts conquests, so land that has been lost since still
  // counts, unlike in landLevels().
  return sum(lord, kind, [&](int64_t what, const DeedSum& one) {
    return row("map_event_data", what)["landlv"].toInt() >= number(parts, 0) ? one.count : 0;
  });
}
int64_t landLevels(const Lord& lord, Deed::Kind, const Parts&) {
  int64_t levels = 0;
  // Reckoned from the map as it is now, so the sum falls when the lord loses land.
  for (const auto& [tile, place] : lord.world.part<Land>().owned())
    if (place.owner == &lord) levels += Land::ground(tile)["landlv"].toInt();
  return levels;
}
/// Some have always been in one.
int64_t isMember(const Lord& lord, Deed::Kind kind, const Parts&) {
  // The deed keeps this true for somebody who has left his alliance again.
  return lord.familyUid || lord.deeds.contains(kind);
}
int64_t owned(const Lord& lord, Deed::Kind, const Parts& parts) { return lord.owned(number(parts, 0)); }

// ---- deeds

/// "gather:9002": only of that.
int64_t count(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  const int64_t only = number(parts, 0);
  return sum(lord, kind,
             [&](int64_t what, const DeedSum& one) { return only && what != only ? 0 : one.count; });
}
int64_t times(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  const int64_t only = number(parts, 0);
  return sum(lord, kind,
             [&](int64_t what, const DeedSum& one) { return only && what != only ? 0 : one.times; });
}
/// "itemUse:101": anything of its sort.
int64_t used(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  // The item named is only an example of its sort: all items with the same useType count. If its
  // row has no useType, every item does.
  const Value sort = row("etc", number(parts, 0))["useType"];
  return sum(lord, kind, [&](int64_t what, const DeedSum& one) {
    return !sort || row("etc", what)["useType"] == sort ? one.count : 0;
  });
}
/// "dailyBuilding:center": only those.
int64_t raised(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  return sum(lord, kind, [&](int64_t what, const DeedSum& one) {
    return parts.empty() || row("building", what)["type"].text() == parts[0] ? one.count : 0;
  });
}
/// One may bring several resources, each of which is told.
int64_t raids(const Lord& lord, Deed::Kind kind, const Parts&) {
  // Takes the resource that was plundered most often instead of the sum: with food 3 times and
  // wood 2 times the result is 3, not 5, as the same raid may have brought both.
  int64_t most = 0;
  if (const auto known = lord.deeds.find(kind); known != lord.deeds.end())
    for (const auto& [what, one] : known->second) most = std::max(most, one.times);
  return most;
}
int64_t minutes(const Lord& lord, Deed::Kind kind, const Parts&) {
  return sum(lord, kind, [](int64_t, const DeedSum& one) { return one.seconds / 60; });
}
/// "barrack|101", "wonder|any", "any": soldiers, not traps.
int64_t trained(const Lord& lord, Deed::Kind kind, const Parts& parts) {
  // A number in the second part means just that id, even a trap, since it is checked first. "any"
  // reads as 0 and leads on to the general rules: no traps, and for "wonder" only ids above 600.
  const auto isMeant = [&](int64_t id) {
    constexpr int64_t fromWonder = 600;
    if (const int64_t only = number(parts, 1)) return id == only;
    if (isTrap(id)) return false;
    return parts.empty() || parts[0] != "wonder" || id > fromWonder;
  };
  return sum(lord, kind, [&](int64_t what, const DeedSum& one) { return isMeant(what) ? one.count : 0; });
}
/// Better soldiers count for more.
int64_t ranks(const Lord& lord, Deed::Kind kind, const Parts&) {
  // Ten soldiers of level 3 count 30.
  return sum(lord, kind, [](int64_t what, const DeedSum& one) {
    return one.count * row("cfg_soldier", what)["lv"].toInt();
  });
}
int64_t monsterLevels(const Lord& lord, Deed::Kind kind, const Parts&) {
  return sum(lord, kind, [](int64_t what, const DeedSum& one) {
    // A monster whose row has no level counts as level 1.
    return one.count * row("boss_data", what)["level"].toInt(1);
  });
}
int64_t guardians(const Lord& lord, Deed::Kind kind, const Parts&) {
  return sum(lord, kind, [](int64_t what, const DeedSum& one) {
    return row("boss_data", what)["type"].toInt() == BOSS_OF_RUNES ? one.count : 0;
  });
}

}  // namespace

// `stands` marks what is measured by the lord's present state or whole past; such a count never
// subtracts a start value. A row that names only a deed is reckoned by count().
struct Count::Word {
  Deed::Kind by;  // what moves it
  int64_t (*reckon)(const Lord&, Deed::Kind, const Parts&) = count;
  bool stands = false;
};

const Count::Word& Count::word(std::string_view name) {
  // Several words may share a deed and differ in the reckoning: "strike" takes how often a monster
  // was struck, "damage" how much health it lost. "integralWheel" and "relicSearch" ignore their
  // own parts and ask count() for one kind of luck.
  static const std::map<std::string_view, Word> words{
      {"upBuilding", {Deed::raised, highest, true}},
      {"creBuilding", {Deed::built, built, true}},
      {"studyTech", {Deed::researched, known, true}},
      {"capLand", {Deed::conquered, landsOfLevel, true}},
      {"joinUnions", {Deed::joined, isMember, true}},
      {"landLevels", {Deed::conquered, landLevels, true}},
      {"strike", {Deed::struck, times}},
      {"store", {Deed::harvested, owned, true}},

      {"battle", {Deed::won}},
      {"battleByRoad", {Deed::tookFort}},
      {"buildMinutes", {Deed::raised, minutes}},
      {"buildStation", {Deed::settled}},
      {"collect", {Deed::gathered}},
      {"compose", {Deed::composed}},
      {"conquer", {Deed::conquered, landsOfLevel}},
      {"dailyBuilding", {Deed::raised, raised}},
      {"dailyTech", {Deed::researched}},
      {"damage", {Deed::struck}},
      {"detect", {Deed::scouted}},
      {"dig", {Deed::dug}},
      {"donate", {Deed::donated}},
      {"event", {Deed::beaten}},
      {"explore", {Deed::found}},
      {"farmerAllot", {Deed::moved}},
      {"gather", {Deed::harvested, times}},
      {"help", {Deed::healed}},
      {"integralWheel",
       {Deed::drew, [](const Lord& lord, Deed::Kind kind,
                       const Parts&) { return count(lord, kind, {std::to_string(Deed::wheel)}); }}},
      {"itemUse", {Deed::used, used}},
      {"login", {Deed::signedIn}},
      {"monsterLevels", {Deed::beaten, monsterLevels}},
      {"pay", {Deed::bought, count}},
      {"pillage", {Deed::plundered, raids}},
      {"pvpCenterVic", {Deed::wonAttack, times}},
      {"pvpDefVic", {Deed::wonDefence, times}},
      {"pvpKillNum", {Deed::killed}},
      {"rally", {Deed::rallied, times}},
      {"readReport", {Deed::read}},
      {"refine", {Deed::refined}},
      {"relicComp", {Deed::strengthened}},
      {"relicFight", {Deed::beaten, guardians}},
      {"relicSearch",
       {Deed::drew, [](const Lord& lord, Deed::Kind kind,
                       const Parts&) { return count(lord, kind, {std::to_string(Deed::runes)}); }}},
      {"sail", {Deed::sailed}},
      {"soldierRanks", {Deed::trained, ranks}},
      {"soldierUpLevel", {Deed::promoted}},
      {"spend", {Deed::spent}},
      {"studyMinutes", {Deed::researched, minutes}},
      {"task", {Deed::finished}},
      {"taxation", {Deed::taxed}},
      {"tradeArmy", {Deed::trained, trained}},
      {"unionHelp", {Deed::helped}},
      {"upTech", {Deed::researched}},
  };
  const auto known = words.find(name);
  // Thrown while a Count is made, so a condition with an unknown word shows at once and not as a
  // count that stays at 0.
  if (known == words.end()) throw std::logic_error("practice: no deed fulfils \"" + std::string(name) + "\"");
  return known->second;
}

Count::Count(const Lord& lord, const Value& condition, Since since) : lord_(&lord) {
  const std::string text = condition.toText();
  // Without a colon the whole text is the word, and there are no parts; "gather:" comes to the
  // same.
  const size_t colon = std::min(text.find(':'), text.size());
  word_ = &word(text.substr(0, colon));
  if (colon < text.size()) parts_ = split(text.substr(colon + 1), '|');
  // Must come last, as total() needs the word and the parts. If 120 soldiers were trained before
  // and 150 are now, value() is 30; with `birth` it is 150.
  if (since == now && !word_->stands) before_ = total();
}

int64_t Count::total() const { return word_->reckon(*lord_, word_->by, parts_); }
// Compares the kind alone, so it is also true for a deed that the parts exclude, such as another
// soldier; only value() tells whether anything has changed.
bool Count::hears(const Deed& deed) const { return deed.kind == word_->by; }
