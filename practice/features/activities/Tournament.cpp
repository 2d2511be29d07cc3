/*
 * Runs a timetable of parts on one lord's clock, and works out players and matches anew whenever
 * they are asked for. visit() opens a tournament if none runs, enter() schedules advance() for the
 * end of a part, and advance() enters the next part or opens another tournament. No bracket is
 * stored: players() and matches() call each other back to the last 32. That holds together because
 * strangers are computed without chance, from number_, their own numbers and the armies of the
 * entrants.
 */
#include "practice/features/activities/Tournament.h"

#include <algorithm>

namespace {

/// From the sign-up until its results go. All that is told of its times follows from this.
struct TournamentPart {
  int64_t stage;
  Tournament::Phase phase;
  int64_t time, round = 1;
};
// In order of time, as an index here is also one into starts_ and is what part_ saves. There are
// 19 parts, 32 minutes in all.
const std::vector<TournamentPart> tournamentParts = [] {
  using enum Tournament::Phase;
  using enum Tournament::Stage;
  std::vector<TournamentPart> parts{{SIGN_UP, running, 10 * minute}};
  for (int64_t round = 1; round <= Tournament::rounds; ++round)
    parts.push_back({PRESELECTION, running, minute, round});
  for (int64_t stage = LAST_32; stage <= FINAL; ++stage) {
    parts.push_back({stage, before, 2 * minute});  // for bets
    parts.push_back({stage, running, minute});
    // The final needs no such part, since OVER follows at once and isFought() counts earlier
    // stages as fought.
    if (stage < FINAL) parts.push_back({stage, after, minute});
  }
  parts.push_back({OVER, after, 10 * minute});
  return parts;
}();

}  // namespace

// One more than there are parts, for the end of the last one.
Tournament::Tournament(World&) : starts_(tournamentParts.size() + 1) {}

// ---------------------------------------------------------------- its timetable

void Tournament::visit(Lord& lord) {
  if (!leader_) {
    leader_ = &lord;
    open();
  }
  isSeen_ = true;
}

void Tournament::leave(const Lord& lord) {
  entrants.erase(&lord);
  if (leader_ == &lord) leader_ = nullptr;
}

// Writes for the leader alone; reads from the first memory that has a timetable, while nobody
// leads. If its length no longer fits the parts, leader_ stays null and the next visit opens a new
// tournament.
void Tournament::keepFor(Lord& leader, Memory& memory) {
  if (memory.reads ? leader_ || !memory.has("starts") : leader_ != &leader) return;
  std::vector<int64_t> starts = starts_;
  memory("number", number_)("starts", starts)("part", part_)("seen", isSeen_);
  if (!memory.reads || starts.size() != starts_.size()) return;
  leader_ = &leader;
  starts_ = starts;
  enter(std::min(part_, tournamentParts.size() - 1));
}

// Groups and bets end with the old tournament, while lines and best stay for the next sign-up.
// isSeen_ is cleared here, so visit() must set it after this call.
void Tournament::open() {
  int64_t time = starts_[0] = serverNow();
  for (size_t i = 0; i < tournamentParts.size(); ++i) starts_[i + 1] = time += tournamentParts[i].time;
  isSeen_ = false;
  ++number_;
  for (auto& [lord, entrant] : entrants) {
    entrant.group = 0;
    entrant.bets.clear();
    entrant.betsLeft = Entrant::mostBets;
  }
  enter(0);
}

void Tournament::enter(size_t part) {
  part_ = part;
  now = {tournamentParts[part].stage, tournamentParts[part].phase};
  // Needs leader_ and an up-to-date starts_[part + 1], so advance() moves the times before it
  // comes here.
  leader_->schedule({.done = [this](const Lord::Job&) { advance(); }, .until = starts_[part + 1]});
}

void Tournament::advance() {
  // Where somebody has hurried it, all that follows comes earlier, too.
  const int64_t early = starts_[part_ + 1] - serverNow();
  for (size_t i = part_ + 1; i < starts_.size(); ++i) starts_[i] -= early;
  // A copy, because enter() and open() overwrite now.
  const Progress ended = now;
  // Nobody came after the sign-up opened, so no further job is scheduled and the next visit starts
  // afresh.
  if (ended.stage == SIGN_UP && !isSeen_) {
    leader_ = nullptr;
    return;
  }
  part_ + 1 < tournamentParts.size() ? enter(part_ + 1) : open();
  // Called last, so they see the new part; after OVER, groups and bets are already cleared.
  for (const auto& [lord, entrant] : entrants) entrant.ended(ended);
}

// A stage or round that is not in the timetable gives the end of the tournament.
int64_t Tournament::startOf(int64_t stage, int64_t round) const {
  const auto part = std::ranges::find_if(tournamentParts, [&](const TournamentPart& one) {
    return one.stage == stage && one.phase != before && one.round == round;
  });
  return starts_[size_t(part - tournamentParts.begin())];
}
// Counts back to the last running part of the stage, so the preselection ends with its third
// round. Ask only for SIGN_UP to FINAL, which have such a part.
int64_t Tournament::endOf(int64_t stage) const {
  size_t part = tournamentParts.size();
  while (tournamentParts[part - 1].stage != stage || tournamentParts[part - 1].phase != running) --part;
  return starts_[part];
}
int64_t Tournament::roundsFought() const {
  return now.stage == PRESELECTION ? tournamentParts[part_].round - 1 : now.stage > PRESELECTION ? rounds : 0;
}

// ---------------------------------------------------------------- who meets whom

int64_t Tournament::Player::power() const {
  double sum = 0;
  for (const Army& army : armies) sum += strengthOf(army);
  return int64_t(sum);
}

Battle Tournament::Match::fight(size_t line) const {
  const auto troop = [line](const Player& player) {
    return Troop{.name = player.name, .army = player.armies[line], .bonuses = player.bonuses[line]};
  };
  Battle battle{.attackers = {troop(attacker)}, .defenders = {troop(defender)}};
  battle.fight();
  return battle;
}

/// Whoever stands in a later match has won all earlier ones, so they are asked for again and again, and
/// fought once.
int64_t Tournament::Match::won() const {
  using Side = std::pair<std::array<Army, lines>, std::array<Bonuses, lines>>;
  static std::map<std::pair<Side, Side>, int64_t> known;
  constexpr size_t enough = 5000;
  // Before the insertion, as clearing later would invalidate the iterator used below.
  if (known.size() > enough) known.clear();
  const auto [match, isNew] =
      known.try_emplace({{attacker.armies, attacker.bonuses}, {defender.armies, defender.bonuses}});
  for (size_t line = 0; isNew && line < lines; ++line) match->second += fight(line).won;
  return match->second;
}

// The lord must be an entrant, and his lines numbered 0 to 2; a line he has not set stays empty.
Tournament::Player Tournament::player(const Lord& lord) const {
  Player player{lord.uid, lord.name, {}, &lord};
  for (const auto& [line, saved] : entrants.at(&lord).lines) {
    player.armies[size_t(line)] = saved.army;
    player.bonuses[size_t(line)] = saved.bonuses;
  }
  return player;
}

/// Who comes from the preselection into the last 32 has beaten three of those who do not.
Tournament::Match Tournament::preselection(const Lord& lord, int64_t round) const {
  const Entrant& own = entrants.at(&lord);
  Player other = stranger(std::max<int64_t>(own.group, 1), 10 + round, false, own.equals());
  // The rounds get harder: of 1000 soldiers 400, 600 and then 800 come.
  for (Army& army : other.armies)
    for (auto& [soldier, count] : army) count = count * (1 + round) / 5;
  return {.id = round, .stage = PRESELECTION, .attacker = player(lord), .defender = other};
}
int64_t Tournament::winsIn(int64_t rounds, const Lord& lord) const {
  int64_t wins = 0;
  while (wins < rounds && preselection(lord, wins + 1).won() > 1) ++wins;
  return wins;
}
// Up to the preselection, one lost round is enough. Later he must be in a match of the current
// stage, and have won it once it is fought.
bool Tournament::isOut(const Lord& lord) const {
  const int64_t group = entrants.at(&lord).group;
  if (!group) return false;
  if (now.stage <= PRESELECTION) return winsIn(roundsFought(), lord) < roundsFought();
  return std::ranges::none_of(matches(group, std::min<int64_t>(now.stage, FINAL), true),
                              [&](const Match& one) {
                                return now.isFought(one.stage) ? one.winner().lord == &lord : one.isOf(lord);
                              });
}

/// Ships, heroes and runes bring a lead, but no title by themselves.
Army Tournament::Entrant::equals() const {
  constexpr double lead = 0.04;
  double strength = 0, bare = 0;
  for (const auto& [id, line] : lines) {
    strength += powerOf({.army = line.army, .bonuses = line.bonuses});
    bare += strengthOf(line.army);
  }
  Army equals = best;
  // With a strength of 1200 against 1000 without bonuses, best grows by about 1.16, which is 1.2
  // less the lead.
  if (strength > bare)
    for (auto& [soldier, count] : equals)
      count = int64_t(double(count) * std::max(strength / bare - lead, 1.0));
  return equals;
}

Army Tournament::bestOf(int64_t group, Army another) const {
  Army best = std::move(another);
  for (const auto& [lord, entrant] : entrants)
    if (entrant.group == group)
      if (Army equals = entrant.equals(); strengthOf(equals) > strengthOf(best)) best = std::move(equals);
  static const Army usual[] = {{{105, 25'000}}, {{104, 8'000}}, {{102, 2'000}}};  // where none of them is
  return sizeOf(best) ? best : usual[group - 1];
}

Tournament::Player Tournament::stranger(int64_t group, int64_t number, bool withLords,
                                        const Army& best) const {
  constexpr std::array names{"Vilgard", "Itzel", "Kenji", "Ysolde",  "Yusuf",  "Tovar", "Maren",  "Hakon",
                             "Suri",    "Odo",   "Sanna", "Ximena",  "Ragna",  "Tariq", "Emeric", "Liv",
                             "Akira",   "Berit", "Cyrus", "Dalia",   "Einar",  "Farah", "Goran",  "Hana",
                             "Ivar",    "Jora",  "Kamal", "Leofric", "Mirela", "Njal",  "Oriel",  "Petra"};
  constexpr double parts[lines] = {0.55, 0.35, 0.1};  // two lines win a match, so the third one gets few
  const int64_t shift = group * 5 + (number_ + 31 - !withLords) * 3;  // others than last time
  // From 1 down to 0.38. As 11 and 32 share no factor, the 32 strangers of a division all differ
  // in strength.
  const double strength = 1 - double((number * 11 + shift) % 32) / 50;
  Player player{group * 100 + number, names[size_t(number + group * 2 + shift) % names.size()], {}};
  for (int64_t line = 0; line < lines; ++line)
    for (const auto& [soldier, count] : best)  // at least one, or a single soldier would win it all
      player.armies[size_t(line)][soldier] =
          1 + int64_t(double(count) * strength * parts[(line + number) % lines]);
  return player;
}

std::vector<Tournament::Player> Tournament::players(int64_t group, int64_t stage, bool withLords) const {
  if (stage > LAST_32) {
    std::vector<Player> winners;
    for (const Match& one : matches(group, stage - 1, withLords)) winners.push_back(one.winner());
    return winners;
  }
  const Army best = bestOf(group);
  std::vector<Player> all;
  for (int64_t i = 0; i < 32; ++i) all.push_back(stranger(group, i, withLords, best));
  size_t place = 2;
  for (const auto& [lord, entrant] : entrants) {
    if (!withLords || entrant.group != group || winsIn(rounds, *lord) < rounds) continue;
    all[place] = player(*lord);
    // The first two get 2 and 19, in different halves, and can meet only in the final. Places
    // repeat only after 32 lords.
    place = (place + 17) % all.size();  // friends meet late
  }
  return all;
}

std::vector<Tournament::Match> Tournament::matches(int64_t group, int64_t stage, bool withLords) const {
  const std::vector<Player> all = players(group, stage, withLords);
  std::vector<Match> matches;
  for (size_t i = 0; i + 1 < all.size(); i += 2)
    matches.push_back(
        {(withLords ? 0 : ofPast) + group * 1000 + stage * 100 + int64_t(i) / 2, stage, all[i], all[i + 1]});
  return matches;
}

// Reverses the numbering in matches(): 2405 is division 2, stage 4, place 5, and 12405 the same in
// the tournament before. Numbers out of range are forced to some existing match.
Tournament::Match Tournament::match(int64_t id) const {
  const auto all = matches(std::clamp<int64_t>(id % ofPast / 1000, 1, divisions),
                           std::clamp<int64_t>(id / 100 % 10, LAST_32, FINAL), id < ofPast);
  return all[size_t(std::max<int64_t>(id % 100, 0)) % all.size()];
}

Tournament::Bets Tournament::betsOn(const Match& match) const {
  // Stakes that are there from the start, the same at each call: a power of 1000 gives 70 for the
  // attacker or 61 for the defender.
  Bets all{40 + match.attacker.power() % 97, 40 + match.defender.power() % 89};
  for (const auto& [lord, entrant] : entrants)
    if (const auto own = entrant.bets.find(match.id); own != entrant.bets.end())
      for (const size_t side : {0, 1}) all[side] += own->second[side];
  return all;
}
