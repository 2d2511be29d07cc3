// The trials of the heroes, level by level.
#include "practice/features/HeroLevels.h"

#include "practice/Battle.h"
#include "practice/features/Mails.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"
#include "tables/gameConstants.h"

namespace {

// Runs a daily climb through numbered levels, where a fight is a battle against the guards of a
// stage. It must aim at the level after the last one won; a win moves the run on through win,
// which also raises the lasting record by way of rise. After a loss the next try uses up a
// revival. sweep passes levels below the record without fighting. newDay resets the run but leaves
// the record, and run packs the present state for the answers.
class HeroLevels final : public Feature {
 public:
  explicit HeroLevels(Lord& owner) : Feature(owner) {
    if (lord.isOld()) rise(12);
    using enum MsgType;
    on(MSG_HEROLEVEL_INDEXDATA, &HeroLevels::tellProgress);
    on(MSG_HEROLEVEL_CONQUER, [this](const Value&) { lord.tell(MSG_HEROLEVEL_CONQUER, run()); });
    on(MSG_HEROLEVEL_SAODANG_RESULT, &HeroLevels::sweep);
  }

  /// A new run each day.
  void newDay() override {
    lord.upgradLv = position_ = 0;
    revives_ = mostRevives;
    won_ = true;
    history_ = Value::table();
    lord.tell(MsgType::MSG_HEROLEVEL_RESET);
  }

  /// The stronger side wins; the army comes home unharmed.
  void fight(int64_t level, int64_t position, const Army& army) {
    const Value& row = stage(level, position);
    // A stage that does not exist reads as false. After a loss, another try needs a revival that
    // is left.
    if (!row || level != lord.upgradLv + 1 || (!won_ && !revives_)) return lord.refuse("CAN_NOT_COMPLIETE");
    // The price is read before the revival is used up: with 3 left the retry is free, with 2 or 1
    // it costs 20 gems, and with 0 it is refused above. If he can't pay, no revival is lost.
    if (!lord.pay({{STAMINA, constant(STAMINA_FOR_HERO).toInt()}, {GEMS, won_ ? 0 : gemsToRevive()}})) return;
    if (!won_) --revives_;
    Battle battle{.at = {level, position},
                  .over = Battle::FIND,
                  .attackers = {{.lord = &lord, .army = army}},
                  .defenders = {{.name = "tid94616", .army = guardsFrom(row["npc"])}},
                  .isTrial = true};
    battle.fight();
    won_ = battle.won;
    Value changed = Value::table();
    if (won_) {
      win(level, position);
      for (const char* reward : {"basereward", "bonusreward"})
        for (const auto& item : contentsOf(row[reward])) battle.loot.push_back(item);
      lord.give(battle.loot);
      changed.set(std::to_string(level), history_[std::to_string(level)]);
    }
    battle.report(TRIAL);
    lord.tell(MsgType::MSG_HEROLEVEL_CONQUER_RESULT,
              with(run(), {{"history", changed}, {"ItemList", listOf(battle.loot)}}));
  }

 private:
  Value run() const {
    return Value::table({{"currentLv", lord.upgradLv},
                         {"currentPosi", position_},
                         {"max", lord.upgradMax},
                         {"revert", revives_},
                         {"revertGem", gemsToRevive()},
                         {"isWin", won_},
                         {"cleanAble", lord.upgradLv < lord.upgradMax - 2},
                         {"history", history_}});
  }
  /// Whoever has lost tries the level again: the first time for free.
  int64_t gemsToRevive() const { return revives_ < mostRevives ? 20 : 0; }
  static const Value& stage(int64_t level, int64_t position) {
    // It outlives the call, so a reference to it can be returned when no row fits.
    static const Value none;
    for (const Value& row : rows("herolevel_base").items())
      if (row["level"].toInt() == level && row["posi"].toInt() == position) return row;
    return none;
  }

  void tellProgress() {
    const Ranking best = scores_.latest(RankType::HERO_LEVEL_RANK);
    const int64_t own = placeOf(lord, best);
    Value list = Value::list();
    for (const auto& [one, level] : best)
      list.push(
          Value::table({{"item", Value::list({one->uid, level, one->name, one->level, lord.world.sid})}}));
    // A place of 0 goes out as -1.
    const Value ranks = Value::table({{"rank", own ? own : -1}, {"list", list}});
    lord.tell(MsgType::MSG_HEROLEVEL_INDEXDATA,
              {{"currentLv", lord.upgradLv}, {"max", lord.upgradMax}, {"rank", ranks}, {"worldRank", ranks}});
  }

  void win(int64_t level, int64_t position) {
    constexpr int64_t wonNow = 2;
    Value marks = Value::list({0, 0, 0});
    // Positions count from 1 and marks from 0, so a win at position 2 leaves 0, 2, 0.
    marks.set(size_t(position - 1), wonNow);
    history_.set(std::to_string(level), marks);
    lord.upgradLv = level;
    position_ = position;
    won_ = true;
    rise(level);
  }

  /// All levels that he has won in earlier runs.
  void sweep() {
    constexpr int64_t perLevel = 1;
    // The top two levels stay out: with a record of 20 and level 5 reached, he passes levels 6 to
    // 18 for 13 stamina.
    const int64_t from = lord.upgradLv, last = lord.upgradMax - 2, stamina = (last - from) * perLevel;
    if (from >= last) return lord.refuse("CAN_NOT_COMPLIETE");
    if (!lord.pay({{STAMINA, stamina}})) return;
    // Adds up equal items across the levels, so an id is given and shown once with its total.
    std::map<int64_t, int64_t> sums;
    while (lord.upgradLv < last) {
      // The second position is taken where the level has one, otherwise the first.
      const int64_t next = lord.upgradLv + 1, position = stage(next, 2) ? 2 : 1;
      win(next, position);
      for (const auto& [id, count] : contentsOf(stage(next, position)["basereward"])) sums[id] += count;
    }
    const Amounts found(sums.begin(), sums.end());
    lord.give(found);
    lord.tell(MsgType::MSG_HEROLEVEL_SAODANG_RESULT,
              with(run(), {{"power", stamina}, {"battleNum", last - from}, {"itemList", listOf(found)}}));
  }

  void rise(int64_t level) {
    // The ranking is fed with the gain alone: exchange stores the new record and returns the old
    // one, so going from 12 to 15 adds 3. A level at or below the record changes nothing.
    if (level > lord.upgradMax)
      scores_.add(RankType::HERO_LEVEL_RANK, 0, lord, level - std::exchange(lord.upgradMax, level));
  }

  void keep(Memory& memory) override {
    memory("level", lord.upgradLv)("position", position_)("highest", lord.upgradMax)("revives", revives_)(
        "won", won_)("history", history_);
  }
  static constexpr int64_t mostRevives = 3;
  Scores& scores_ = lord.world.part<Scores>();
  int64_t position_ = 0, revives_ = mostRevives;
  bool won_ = true;
  Value history_ = Value::table();
};

const Registered<HeroLevels> heroLevels;

}  // namespace

void fightLevel(Lord& lord, int64_t level, int64_t position, const Army& army) {
  lord.feature<HeroLevels>().fight(level, position, army);
}
