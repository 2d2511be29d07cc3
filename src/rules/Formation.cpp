/*
 * Keeps the lines as the player edits them beside the lines as last saved. take loads both from
 * the server's content, takeSaved confirms a single line, and discard goes back to the saved ones.
 * Soldiers are one pool, so what a line may use is the owned number less what the other lines
 * hold. Runes exist in two states, as saved and as owned when take last ran, and the set of chosen
 * ids decides which of them rune returns.
 */
#include "rules/Formation.h"

#include <algorithm>

#include "model/state/runes.h"

namespace {

using Rune = std::shared_ptr<const runeData>;

/// Those that can be worn.
std::map<int64_t, Rune> ownRunes() {
  constexpr int64_t universal = 99;
  std::map<int64_t, Rune> runes;
  // Keyed by the rune's own id, so one that is worn in several plans appears once. The backpack is
  // added last and wins where an id occurs twice.
  const auto add = [&](const ById<runeData>& list) {
    for (const auto& [key, rune] : list)
      if (rune->getDef()["type"].toInt() != universal) runes[rune->id] = rune;
  };
  for (const auto& [plan, worn] : runeState().runeEquiped) add(worn);
  add(runeState().runeBackpack);
  return runes;
}

/// A slot on the wire is counted from 1; nothing for one that does not exist.
template <class Slots>
int64_t* slotAt(Slots& slots, const Value& number) {
  // Of five slots, 1 gives index 0 and 5 gives index 4, while 0 and 6 give null.
  const int64_t slot = number.toInt();
  return slot >= 1 && slot <= std::ssize(slots) ? &slots[size_t(slot - 1)] : nullptr;
}

template <class Slots>
Value filledOf(const Slots& slots) {
  // The reverse of slotAt: empty slots are skipped and loc counts from 1, so {0, 7} becomes one
  // entry with id 7 and loc 2.
  Value list = Value::list();
  for (size_t i = 0; i < slots.size(); ++i)
    if (slots[i]) list.push(Value::table({{"id", slots[i]}, {"loc", i + 1}}));
  return list;
}

}  // namespace

void Formation::take(const Value& content) {
  lines = {};
  savedRunes_.clear();
  chosenRunes_.clear();
  ownRunes_ = ownRunes();
  for (const Value& told : content["armys"].items()) {
    const int64_t id = told["id"].toInt(-1);
    if (id < 0 || id >= FORMATION_LINES) continue;
    FormationLine& line = lines[size_t(id)];
    line.ship = told["ship"].toInt();
    for (const Value& some : told["army"].items())
      if (some[1].toInt() > 0) line.soldiers[some[0].toInt()] = some[1].toInt();
    // Here the uid is the key and the slot is the value, so the uid has to be turned from text
    // into a number.
    for (const auto& [uid, slot] : told["heros"].fields())
      if (int64_t* hero = slotAt(line.heroes, slot)) *hero = Value(uid).toInt();
    for (const Value& rune : told["runes"].items())
      if (int64_t* place = slotAt(line.runes, rune["index"])) *place = rune["id"].toInt();
  }
  // Copied only after all lines are filled, so that no line counts as edited after loading.
  saved_ = lines;
  keepRunes(content);
}

// What is marked as saved is the line as it stands here, not one read from the content. Edits to
// the other lines remain edits. Without a valid updateId no line is marked, but the soldiers and
// runes are still refreshed.
void Formation::takeSaved(const Value& content) {
  if (const int64_t line = content["updateId"].toInt(-1); line >= 0 && line < FORMATION_LINES)
    saved_[size_t(line)] = lines[size_t(line)];
  keepRunes(content);
}

// The soldier counts are replaced as a whole, while saved runes are added or overwritten by id;
// take clears them beforehand.
void Formation::keepRunes(const Value& content) {
  owned_.clear();
  for (const Value& some : content["mySoldiers"].items()) owned_[some["id"].toInt()] = some["num"].toInt();
  for (const Value& line : content["armys"].items())
    for (const Value& rune : line["runes"].items())
      savedRunes_[rune["id"].toInt()] = std::make_shared<runeData>(runeData{rune});
}

// The saved lines are swapped too, so a line stays edited or unedited wherever it moves.
void Formation::exchange(int64_t a, int64_t b) {
  if (std::min(a, b) < 0 || std::max(a, b) >= FORMATION_LINES) return;
  std::swap(lines[size_t(a)], lines[size_t(b)]);
  std::swap(saved_[size_t(a)], saved_[size_t(b)]);
}

void Formation::discard() {
  lines = saved_;
  // Without this, rune would go on returning the current state of runes that the saved lines hold
  // in their older one.
  chosenRunes_.clear();
}

bool Formation::isOutdated(int line) const {
  return std::ranges::any_of(lines[size_t(line)].runes, [this](int64_t id) {
    const auto saved = savedRunes_.find(id), own = ownRunes_.find(id);
    // An empty slot or a rune known on one side only gives nothing to compare and does not make
    // the line outdated.
    if (saved == savedRunes_.end() || own == ownRunes_.end()) return false;
    const runeData &before = *saved->second, &now = *own->second;
    return before.glv != now.glv || before.star != now.star || before.apt != now.apt ||
           before.runeSkillId != now.runeSkillId;
  });
}

// ---------------------------------------------------------------- soldiers

int64_t Formation::leftFor(int line, int64_t kind) const {
  const auto countIn = [kind](const std::map<int64_t, int64_t>& soldiers) {
    const auto some = soldiers.find(kind);
    return some == soldiers.end() ? 0 : some->second;
  };
  // With 500 owned and 200 and 100 in the other lines, 200 are left. This line's own soldiers are
  // not subtracted. If the others hold more than is owned, the result is 0.
  int64_t left = countIn(owned_);
  for (int other = 0; other < FORMATION_LINES; ++other)
    if (other != line) left -= countIn(lines[size_t(other)].soldiers);
  return std::max<int64_t>(left, 0);
}

ArmyChoice Formation::army(int line) const {
  std::map<int64_t, int64_t> chosen = lines[size_t(line)].soldiers;
  // Adds the owned kinds that the line does not use, with nobody chosen; try_emplace leaves the
  // line's own counts alone. A kind in the line that is no longer owned keeps its row, so chosen
  // can be above num here, which lacking reports.
  for (const auto& [kind, count] : owned_) chosen.try_emplace(kind, 0);
  ArmyChoice army;
  for (const auto& [kind, count] : chosen) {
    army.rows.push_back({soldierNumData(kind, leftFor(line, kind))});
    army.rows.back().chosen = count;
  }
  std::ranges::stable_sort(army.rows, std::greater(),
                           [](const ArmyChoice::Row& row) { return row.getDef()["fight"].toNumber(); });
  return army;
}

// Kinds with nobody chosen are not stored, just as take drops them. An entry with 0 would make the
// line differ from its saved state and count as edited.
void Formation::setArmy(int line, const ArmyChoice& army) {
  auto& soldiers = lines[size_t(line)].soldiers;
  soldiers.clear();
  for (const ArmyChoice::Row& row : army.rows)
    if (row.chosen > 0) soldiers[row.defId] = row.chosen;
}

// Of several such kinds, the one with the lowest number is returned.
int64_t Formation::lacking(int line) const {
  for (const auto& [kind, count] : lines[size_t(line)].soldiers)
    if (count > leftFor(line, kind)) return kind;
  return 0;
}

// ---------------------------------------------------------------- ships, heroes and runes

int Formation::lineOf(int64_t ship) const {
  // Asking for ship 0 finds the first line without a ship.
  const auto line = std::ranges::find(lines, ship, &FormationLine::ship);
  return line == lines.end() ? -1 : int(line - lines.begin());
}

// The 0 of an empty slot gets into the set as well, so its size is not the number of cards.
std::set<int64_t> Formation::heroesInUse() const {
  std::set<int64_t> uids;
  for (const FormationLine& line : lines) uids.insert(line.heroes.begin(), line.heroes.end());
  return uids;
}

// Goes by the lines as edited, so a rune taken out of a slot is free at once, before anything is
// saved.
std::vector<Rune> Formation::freeRunes() const {
  std::vector<Rune> runes;
  for (const auto& [id, rune] : ownRunes_)
    if (std::ranges::none_of(
            lines, [id = id](const FormationLine& line) { return std::ranges::count(line.runes, id) > 0; }))
      runes.push_back(rune);
  return runes;
}

// Marking the id makes rune return its current state from now on. Other slots are not touched, so
// a rune that stands elsewhere stays there too.
void Formation::setRune(int line, size_t slot, int64_t id) {
  lines[size_t(line)].runes[slot] = id;
  chosenRunes_.insert(id);
}

// A saved rune that was not chosen again comes back as it was saved, even if the player no longer
// owns it. Otherwise the owned one counts, and null means that there is none.
Rune Formation::rune(int64_t id) const {
  const auto saved = savedRunes_.find(id), own = ownRunes_.find(id);
  if (saved != savedRunes_.end() && !chosenRunes_.contains(id)) return saved->second;
  return own == ownRunes_.end() ? nullptr : own->second;
}

// The keys differ from those that take reads: hero and rune here, heros and runes there, and
// soldiers go out as tables but come in as pairs.
Value Formation::toValue(int line) const {
  const FormationLine& told = lines[size_t(line)];
  Value army = Value::list();
  for (const auto& [kind, count] : told.soldiers) army.push(Value::table({{"id", kind}, {"num", count}}));
  return Value::table({{"id", line},
                       {"ship", told.ship},
                       {"army", army},
                       {"hero", filledOf(told.heroes)},
                       {"rune", filledOf(told.runes)}});
}
