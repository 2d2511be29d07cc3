/*
 * Runs the garrisons and the soldiers sent between buildings. update() serves archers and lines,
 * then produce() adds recruits at home or queues them on the lines. A line releases them in
 * batches as troops, whose arrival calls onUnitsArrive() on the target; there units are added or
 * taken, and capture() changes the camp. The unit count fixes the level and with it the line
 * limit, so lines are trimmed after losses.
 */
#include "rules/lineBattle/BuildingCtrl.h"

#include <algorithm>

#include "rules/lineBattle/GameMgr.h"

namespace LineGame {

// ---------------------------------------------------------------- lines

void DragLineCtrl::update(GameMgr& game, double seconds) {
  // Falls on while the queue is empty, so the first group after a pause leaves at once.
  wait_ -= seconds;
  if (queue_.empty() || wait_ > 0) return;
  wait_ = send_soldier_time;
  Group& first = queue_.front();
  // Refers to the table's row and not to the group, so it survives pop_front().
  const SoldierRow& soldier = *first.soldier;
  // A group of 7 with batches of 3 leaves as 3, 3 and 1.
  const int64_t count = std::min(first.num, send_soldier_batch);
  first.num -= count;
  if (first.num == 0) queue_.pop_front();

  // They arrive even if the line is gone by then, and for whoever holds the two buildings.
  TroopCtrl& troop = game.createTroop(source.getCamp(), count, soldier, source.getExitPoint(target),
                                      target.getExitPoint(source));
  // Holds the buildings but not the line, which may be deleted before. Friends add their def, foes
  // take their atk.
  troop.onArrive = [&source = source, &target = target, &soldier] {
    const bool isFriend = source.getCamp() == target.getCamp();
    target.onUnitsArrive(source, &soldier, isFriend ? soldier.def : soldier.atk);
  };
}

std::optional<DRAG_LINE_STYLE> DragLineCtrl::style() const {
  using enum DRAG_LINE_STYLE;
  const int64_t from = source.getCamp(), to = target.getCamp();
  if (!target.hasLineTo(source)) return from == CAMP_PLAYER ? BLUE : from == CAMP_ENEMY_2 ? YELLOW : RED;
  // Of two opposite lines one shows both colours: the player's, or else that of CAMP_ENEMY. From
  // CAMP_ENEMY_2 to the player there is thus none, while the way back is BLUE_YELLOW.
  if (from == CAMP_PLAYER) {
    if (to == CAMP_PLAYER) return isSkillLine ? std::nullopt : std::optional(BLUE_BLUE);
    return to == CAMP_ENEMY_2 ? BLUE_YELLOW : BLUE_RED;
  }
  if (from == CAMP_ENEMY && to != CAMP_PLAYER) return RED_YELLOW;
  return {};
}

int64_t BuildingCtrl::countLines() const {
  return std::ranges::count(lines_, false, [](const auto& line) { return line->isSkillLine; });
}

DragLineCtrl* BuildingCtrl::getLineTo(const BuildingCtrl& target) const {
  const auto found = std::ranges::find(lines_, &target, [](const auto& line) { return &line->target; });
  return found == lines_.end() ? nullptr : found->get();
}

void BuildingCtrl::addLine(std::unique_ptr<DragLineCtrl> line) {
  lines_.push_back(std::move(line));
  // Checked after adding: with a limit of 2, a third line pushes out the first. Skill lines do not
  // count and stay.
  if (countLines() > getLineLimit())
    removeLine(**std::ranges::find(lines_, false, [](const auto& held) { return held->isSkillLine; }));
}

void BuildingCtrl::removeLine(const DragLineCtrl& line) {
  const auto found = std::ranges::find(lines_, &line, &std::unique_ptr<DragLineCtrl>::get);
  if (found == lines_.end()) return;
  // Moved out before erasing, so the line still exists while the guide is told, though the list no
  // longer has it.
  const auto removed = std::move(*found);
  lines_.erase(found);
  if (GuideMgr* guide = game.getGuideMgr()) guide->lineRemoved(*removed);
}

void BuildingCtrl::trimLines(int64_t most) {
  while (countLines() > most) {
    // Searched from the back: losses cost the newest line, whereas addLine() gives up the oldest.
    const auto newest =
        std::find_if(lines_.rbegin(), lines_.rend(), [](auto& line) { return !line->isSkillLine; });
    removeLine(**newest);
  }
}

// ---------------------------------------------------------------- the building

BuildingCtrl::BuildingCtrl(GameMgr& game, const PosRow& pos)
    : game(game),
      pos(pos),
      type(game.tables().getBuilding(pos.type)),
      upgrades_(game.tables().upgrades),
      camp_(pos.belong) {
  addUnits(pos.def);
  // Comes last, as ArrowCtrl reads the game and the camp. A neutral tower gets its archers in
  // capture().
  if (type.isTower() && camp_ != CAMP_NEUTRAL) arrows_.emplace(*this);
}

Vec2 BuildingCtrl::getExitPoint(const BuildingCtrl& other) const {
  const Vec2 way = other.getPosition() - getPosition();
  // Lies soldieroffset along the way: an offset of 20 over a distance of 100 is a fifth of it. The
  // minimum of 1 avoids dividing by zero.
  return getPosition() + way * (type.soldieroffset / std::max(way.length(), 1.0));
}

const SoldierRow& BuildingCtrl::getSoldier() const {
  return game.tables().getSoldier(type.soldiertype, game.getCampLevel(camp_));
}

void BuildingCtrl::update(double seconds) {
  if (arrows_) arrows_->update(seconds);
  for (const auto& line : lines_)
    if (!line->isSkillLine) line->update(game, seconds);
  // Lines were served above, so groups still queued leave even where nothing is produced.
  if (camp_ == CAMP_NEUTRAL || type.isTower()) return;
  sinceTick_ += seconds;
  if (sinceTick_ < type.speed[size_t(getLevel() - 1)]) return;
  // Time beyond the interval is dropped, so one update produces once at most.
  sinceTick_ = 0;
  produce();
}

/// Soldiers who find no room in a full building go on with the next group.
void BuildingCtrl::produce() {
  const GuideMgr* guide = game.getGuideMgr();
  const bool sends = countLines() > 0;
  // In a guided battle nobody is recruited at home, and lines get soldiers only with the guide's
  // leave.
  if (guide && !(sends && guide->canSendSoldiers(*this))) return;
  // No soldier is named, so recruits beyond a full garrison are lost and not kept in overflow_.
  if (!sends) onUnitsArrive(*this, nullptr, type.update);
  // Emptied even if nothing is sent, so that passing soldiers do not pile up while there is no
  // line.
  const auto waiting = std::exchange(overflow_, {});
  if (!sends) return;
  const auto sendAlongLines = [this](const SoldierRow& soldier, int64_t count) {
    // Every line gets the full count, not a share of it.
    for (const auto& line : lines_)
      if (!line->isSkillLine) line->queueSoldiers(soldier, count);
  };
  const int64_t own = std::min(type.num[size_t(getLevel() - 1)], type.maxsoldiernum);
  sendAlongLines(getSoldier(), own);
  // With a maximum of 10, 6 own soldiers leave room for 4: of waiting groups of 3 and 4 go 3 and
  // 1, and the other 3 are lost.
  int64_t room = type.maxsoldiernum - own;
  for (const auto& [soldier, count] : waiting) {
    const int64_t more = std::min(count, room);
    if (more > 0) sendAlongLines(*soldier, more);
    room -= more;
  }
}

// ---------------------------------------------------------------- the garrison

const UpgradeRow& BuildingCtrl::row() const {
  // The last row whose hp is not above the units: with 0, 10 and 30, 25 units give the second.
  // Rows must rise by hp and start no higher than 0, or there is nothing before the bound.
  return *std::prev(std::ranges::upper_bound(upgrades_, units_, {}, &UpgradeRow::hp));
}

int64_t BuildingCtrl::addUnits(int64_t count) {
  const int64_t all = units_ + count;
  // With a top of 50, adding 10 to 45 keeps 50 and returns 5.
  units_ = std::min(all, upgrades_.back().hp);
  return all - units_;
}

int64_t BuildingCtrl::subUnits(int64_t count) {
  const int64_t left = units_ - count;
  // Taking 5 from 3 leaves 0 and returns 2, the strength left over for the new garrison.
  units_ = std::max<int64_t>(left, 0);
  return units_ - left;
}

void BuildingCtrl::onUnitsArrive(const BuildingCtrl& from, const SoldierRow* soldier, int64_t amount,
                                 bool strikeOnly) {
  if (from.camp_ == camp_) {
    const int64_t rest = addUnits(amount);
    if (soldier && rest > 0) overflow_[soldier] += rest;
    if (GuideMgr* guide = game.getGuideMgr()) guide->reinforced(*this);
  } else {
    const int64_t rest = subUnits(amount);
    // Equal strength is enough: the building then changes hands with an empty garrison.
    if (!strikeOnly && units_ == 0) capture(from, rest);
    trimLines(getLineLimit());
  }
}

void BuildingCtrl::capture(const BuildingCtrl& by, int64_t rest) {
  // Set first, because isPlayers() and checkGameOver() go by the new camp.
  camp_ = by.camp_;
  trimLines(0);
  if (isPlayers()) {
    game.onEvent({.kind = Event::captured, .at = getPosition()});
    if (GuideMgr* guide = game.getGuideMgr()) guide->captured(*this, by);
  }
  addUnits(rest);
  // A tower taken from another side keeps its archers; one that was neutral gets them now.
  if (type.isTower() && !arrows_) arrows_.emplace(*this);
  game.checkGameOver();
}

}  // namespace LineGame
