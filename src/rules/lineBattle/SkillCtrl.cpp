/*
 * Gathers power over time and spends all of it on one building, as a volley of arrows or as
 * soldiers who walk from the main building. Aiming puts the battle into the SKILL state, and
 * endAim brings it back and casts. A cast of soldiers stays in casts_ while update sends them out
 * in batches and march leads each from stop to stop. Lines along their ways are renewed from
 * casts_ at each update.
 */
#include "rules/lineBattle/SkillCtrl.h"

#include <algorithm>

#include "rules/lineBattle/GameMgr.h"

namespace LineGame {

int64_t SkillCtrl::getPowerMax() const { return row_ ? row_->powermax : 0; }
// Without a skill the maximum is 0, so nothing can be gathered.
void SkillCtrl::addPower(int64_t power) { power_ = std::min(power_ + power, getPowerMax()); }

bool SkillCtrl::isMainHeld() const {
  const BuildingCtrl* main = game_.getMainBuilding(CAMP_PLAYER);
  return main && main->isPlayers();
}

// ---------------------------------------------------------------- power

/// Who has fewer buildings than the others waits longer.
double SkillCtrl::chargePeriod() const {
  const int64_t own = game_.countBuildings(CAMP_PLAYER),
                others = game_.countBuildings(CAMP_ENEMY) + game_.countBuildings(CAMP_ENEMY_2);
  // With 2 own buildings against 4 among 8 in all, `behind` is 2 / 8 = 0.25, and a quarter of
  // chargetimefixrate is added to the wait.
  const double behind = double(std::max<int64_t>(0, others - own)) / double(game_.getBuildings().size());
  // The lower bound keeps the period above zero, without which the loop in update would not end.
  return std::max(0.01, row_->chargetime + row_->chargetimefixrate * behind);
}

void SkillCtrl::update(double seconds) {
  if (!row_) return;
  charged_ += seconds;
  // A long step pays out several periods: 5 seconds at a period of 2 give two charges and keep 1
  // second.
  for (const double period = chargePeriod(); charged_ >= period; charged_ -= period, ++charges_) addPower(1);

  untilSend_ -= seconds;
  // Ahead of the early return, so that the lines of the last cast still go once casts_ is empty.
  refreshSkillLines();
  if (casts_.empty() || untilSend_ > 0) return;
  untilSend_ = send_soldier_time;
  for (Cast& cast : casts_)
    for (int64_t n = std::min(cast.left, send_soldier_batch); n > 0; --n, --cast.left) march(cast, 0);
  // `left` at zero is not enough: soldiers on their way hold a reference to their Cast. The list
  // keeps its address steady until the last has arrived.
  std::erase_if(casts_, [](const Cast& cast) { return cast.arriving == 0; });
}

// ---------------------------------------------------------------- aiming

TextId SkillCtrl::beginAim() {
  if (!isMainHeld()) return "mainBuildingLost"_text;
  if (power_ <= 0) return "skillWithoutPower"_text;
  game_.setState(GAME_STATE::SKILL);
  return {};
}

TextId SkillCtrl::endAim(BuildingCtrl* target) {
  // In the lesson an aim at nothing leaves the battle standing, so the player can try again.
  if (guide_ != Guide::aims) game_.setState(GAME_STATE::PLAY);
  if (!target) return {};
  const TextId refusal = cast(*target);
  // The lesson never holds the player where he can't go on.
  if (guide_ == Guide::aims) {
    guide_ = Guide::off;
    game_.setState(GAME_STATE::PLAY);
  }
  return refusal;
}

std::vector<BuildingCtrl*> SkillCtrl::getSkillTargets() const {
  std::vector<BuildingCtrl*> targets;
  for (const auto& building : game_.getBuildings()) {
    BuildingCtrl& b = *building;
    if (guide_ == Guide::aims && b.pos.id != guide_skill_pos_id) continue;
    // Arrows may go to whatever isn't the player's; soldiers may also go to his own buildings, if
    // a route leads there.
    if (row_->skilltype == SKILL_ARROWS ? !b.isPlayers() : !findSkillRoute(b).empty()) targets.push_back(&b);
  }
  return targets;
}

void SkillCtrl::startSkillGuide(const BuildingCtrl& target) {
  if (guide_ != Guide::waits) return;
  // Set before the targets are asked for, because getSkillTargets narrows them to the lesson's
  // building only while it aims.
  guide_ = Guide::aims;
  if (!row_ || !isMainHeld() || !std::ranges::count(getSkillTargets(), &target)) {
    guide_ = Guide::off;  // nothing to be learnt without a skill that reaches it
    return;
  }
  // A full charge, so that there is power to cast with.
  addPower(getPowerMax());
  game_.setState(GAME_STATE::SKILL);
}

// ---------------------------------------------------------------- casting

/// From the main building, through the player's own.
std::vector<BuildingCtrl*> SkillCtrl::findSkillRoute(const BuildingCtrl& target) const {
  const bool sendsSoldiers = row_->skilltype == SKILL_INFANTRY || row_->skilltype == SKILL_CAVALRY;
  BuildingCtrl* main = game_.getMainBuilding(CAMP_PLAYER);
  if (!sendsSoldiers || !main || main == &target) return {};
  // The stops between must belong to the main building's camp, but the target need not, as findWay
  // tests for the end first.
  return game_
      .findWay(
          *main, [&](const BuildingCtrl& b) { return &b == &target; },
          [&](const BuildingCtrl& b) { return b.getCamp() == main->getCamp(); })
      .stops;
}

TextId SkillCtrl::cast(BuildingCtrl& target) {
  if (!isMainHeld()) return "mainBuildingLost"_text;
  // Power 3 with num 5 makes 15 arrows or soldiers.
  const int64_t total = power_ * row_->num;
  if (row_->skilltype == SKILL_ARROWS) {
    fireVolley(target, total);
  } else {
    auto way = findSkillRoute(target);
    // Refused before power_ is cleared, so a failed cast costs nothing.
    if (way.empty()) return "noRoadLeadsThere"_text;
    const SoldierRow& soldier = game_.tables().getSoldier(row_->skilltype, game_.getCampLevel(CAMP_PLAYER));
    casts_.push_back({soldier, total, total, std::move(way)});
  }
  power_ = 0;
  game_.onEvent({.kind = Event::cast, .at = target.getPosition(), .skill = row_->skilltype});
  return {};
}

/// One soldier walks to the next stop. Whoever falls on the way goes on from there all the same.
void SkillCtrl::march(Cast& cast, size_t from) {
  // `from` must have a stop after it; a route that was found has at least two.
  BuildingCtrl &source = *cast.way[from], &target = *cast.way[from + 1];
  TroopCtrl& troop = game_.createTroop(CAMP_PLAYER, 1, cast.soldier, source.getExitPoint(target),
                                       target.getExitPoint(source));
  // onRemove comes for a soldier who arrives as well as for one who falls. On a way of three
  // stops, 0 leads on to 1, and the end of the second stretch counts as the arrival.
  troop.onRemove = [this, &cast, &target, from] {
    if (from + 2 < cast.way.size()) return march(cast, from + 1);
    --cast.arriving;
    const SoldierRow& soldier = cast.soldier;
    // The owner is looked at on arrival, since the building may have changed hands meanwhile.
    target.onUnitsArrive(*cast.way.front(), &soldier, target.isPlayers() ? soldier.def : soldier.atk);
  };
}

/// Takes soldiers away once the last arrow is down, but no building.
void SkillCtrl::fireVolley(BuildingCtrl& target, int64_t arrows) {
  constexpr double speed = 400;
  const auto scattered = [this](const BuildingCtrl& around, int64_t span) {
    // A span of 60 gives offsets from -30 to 29.
    const auto off = [&] { return double(span / 2 - game_.random(span)); };
    return around.getPosition() + Vec2{off(), off()};
  };
  const BuildingCtrl& main = *game_.getMainBuilding(CAMP_PLAYER);
  const int64_t damage = game_.tables().getTower(game_.getCampLevel(CAMP_PLAYER)).atk * arrows;
  // Shared by the callbacks of all arrows: each counts itself off, and the last one down delivers
  // the damage of the whole volley at once.
  const auto inFlight = std::make_shared<int64_t>(arrows);
  for (int64_t i = 0; i < arrows; ++i)
    game_.shoot({scattered(main, 60), scattered(target, 80), speed,
                 [&main, &target, damage, inFlight] {
                   if (--*inFlight == 0 && main.getCamp() != target.getCamp())
                     target.onUnitsArrive(main, nullptr, damage, true);
                 },
                 double(game_.random(100)) / 500});
}

/// The ways of soldiers who are still on them show as lines that send nobody.
void SkillCtrl::refreshSkillLines() {
  const auto isUsed = [this](const BuildingCtrl& from, const BuildingCtrl& to) {
    return std::ranges::any_of(casts_, [&](const Cast& cast) {
      const auto at = std::ranges::find(cast.way, &from);
      return at != cast.way.end() && at + 1 != cast.way.end() && *(at + 1) == &to;
    });
  };
  // makeLine returns false for a line that is already there, so `linked` is sent only for new
  // ones.
  for (const Cast& cast : casts_)
    for (size_t i = 0; i + 1 < cast.way.size(); ++i)
      if (game_.makeLine(*cast.way[i], cast.way[i + 1], true)) game_.onEvent({.kind = Event::linked});
  for (const auto& building : game_.getBuildings()) {
    // Gathered first, because removeLine changes the list being read.
    std::vector<const DragLineCtrl*> unused;
    for (const auto& line : building->getLines())
      if (line->isSkillLine && !isUsed(*building, line->target)) unused.push_back(line.get());
    for (const DragLineCtrl* line : unused) building->removeLine(*line);
  }
}

}  // namespace LineGame
