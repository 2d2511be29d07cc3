// The campaign of line battles: which stages are won, and what they bring.
#include <algorithm>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t perMap = 15;

// Progress is the number of finished maps and the stages won on the current one. Only report
// changes them, and it answers each battle with the list of won stages.
class Campaign final : public Feature {
 public:
  explicit Campaign(Lord& owner) : Feature(owner) {
    on(MsgType::MINI_GAME_STAGE_INIT, [this](const Value&) {
      // Set only the first time, so opening the screen again doesn't restart the clock that
      // isCredible reads.
      if (!since_) since_ = serverNow();
      lord.tell(MsgType::MINI_GAME_STAGE_INIT,
                {{"mapId", mapId()}, {"points", listOf(won_)}, {"max", openStages()}});
    });
    on(MsgType::MINI_GAME_STAGE_UPDATE,
       [this](const Value& c) { report(c["id"].toInt(), c["time"].toInt(), c["win"].toBool()); });
  }

 private:
  int64_t mapId() const {
    const std::string order = row("country", lord.country)["miniGameMapOrder"].toText();
    // Each id is one digit followed by a comma: with 2 maps finished, position 4 of the example
    // holds 5.
    return Value(std::string_view(order).substr(size_t(2 * finished_), 1)).toInt(1);  // "4,3,5,1,2,6"
  }
  /// The town centre opens them.
  int64_t openStages() const {
    const int64_t level = lord.townCentre()["level"].toInt();
    // report compares a gate's number with this count, which relies on the gates being ordered by
    // centerLv.
    return std::ranges::count_if(rows("mini_game_gate_award").items(),
                                 [&](const Value& gate) { return gate["centerLv"].toInt() <= level; });
  }

  /// Whoever begins has the land of his own culture; then comes what lies beside his.
  bool isWithinReach(int64_t stage) const {
    const Value& land = row("mini_game_map", stage);
    const int64_t country = lord.country;
    if (land["mapId"].toInt() != mapId()) return false;
    // won_ is emptied with each new map, so this rule for the first stage applies there again.
    if (won_.empty())
      return std::ranges::count(contentsOf(land["areaAscription"]), std::pair(country, country));
    return std::ranges::any_of(numbersOf(land["areaAdjacent"]),
                               [this](int64_t beside) { return std::ranges::count(won_, beside); });
  }
  /// The battle itself only the player has seen. But it took its time, and nobody wins one sooner.
  bool isCredible(int64_t seconds) const {
    constexpr int64_t shortest = 10;
    // A battle said to last 40 seconds needs 40,000 milliseconds since the last report or the
    // first opening.
    return seconds >= shortest && 1000 * seconds <= serverNow() - since_;
  }

  void report(int64_t stage, int64_t seconds, bool hasWon) {
    // Gates run on across maps: with 2 maps finished and 4 stages won, the next is 2 * 15 + 4 + 1
    // = 35.
    const int64_t before = std::ssize(won_), gate = finished_ * perMap + before + 1;
    const bool isNews = hasWon && !std::ranges::count(won_, stage),
               counts = isNews && gate <= openStages() && isWithinReach(stage) && isCredible(seconds);
    // Has to follow isCredible, which measures from the old value. Lost and refused battles
    // restart the clock too.
    since_ = serverNow();
    if (isNews && !counts) lord.refuse("CAN_NOT_COMPLIETE");
    if (!counts) return lord.tell(MsgType::MINI_GAME_STAGE_UPDATE, {{"points", listOf(won_)}});
    won_.push_back(stage);
    const Amounts reward = contentsOf(row("mini_game_gate_award", gate)["reward"]);
    lord.give(reward);
    Value answer = Value::table({{"points", listOf(won_)}, {"pointRward", listOf(reward)}});
    for (const char* name : {"box5", "box10", "box15"}) {
      const std::string box = row("mini_game_map_award", finished_ + 1)[name].toText();
      const size_t end = box.find(';');
      // The text before the first semicolon is the number of won stages that earns the box; the
      // rest is its goods. This must run before finished_ grows, as the row belongs to the current
      // map.
      if (end == box.npos || Value(box.substr(0, end)).toInt() != before + 1) continue;
      const Amounts goods = contentsOf(box.substr(end + 1));
      lord.give(goods);
      answer.set("mapRward", listOf(goods));
    }
    if (before + 1 == perMap) {
      constexpr int64_t maps = 6;
      // On the last map finished_ stays at 5 and won_ stays full, which makes nextMapId -1.
      if (finished_ + 1 < maps) ++finished_, won_.clear();
      answer.set("nextMapId", won_.empty() ? mapId() : -1);
    }
    lord.tell(MsgType::MINI_GAME_STAGE_UPDATE, answer);
  }

  void keep(Memory& memory) override { memory("finished", finished_)("won", won_); }
  int64_t finished_ = 0;  // maps
  std::vector<int64_t> won_;
  int64_t since_ = 0;  // when a battle could begin
};

const Registered<Campaign> campaign;

}  // namespace
