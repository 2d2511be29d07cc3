// The season pass of the holy land: tasks of their own bring its points.
#include <algorithm>
#include <array>

#include "practice/Activity.h"
#include "practice/tables.h"
#include "tables/tasks.h"

namespace {

// Finished tasks of the day and the week turn into points, points into levels, and levels open the
// rows of a free track and a paid one. The constructor ties the client's messages to the methods
// below and puts two passes up for sale. Claimed rows stay claimed, while boxes and the day's
// points start anew with newDay. endDay has to come before newDay, as it reads which boxes were
// opened before these are forgotten.
class HolyLand final : public Activity {
 public:
  HolyLand(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    using enum MsgType;
    on(MSG_HOLELAND_INFO, [this](const Value&) { lord.tell(MSG_HOLELAND_INFO, all()); });
    on(MSG_HILELAND_GETGIFT, [this](const Value& c) { claim(c); });
    on(MSG_HOLELAND_BOX, [this](const Value& c) { openBox(c["type"].toInt()); });
    // Index 1 is box number 2, the one that needs a pass.
    on(MSG_HOLELAND_BOXINFO, [this](const Value&) {
      lord.tell(MSG_HOLELAND_BOXINFO, {{"reward", listOf(boxes[1])}});
    });
    on(MSG_HILELAND_BUYLEVEL, [this](const Value& c) {
      // Levels above the top are neither sold nor charged: at level 97 a request for 10 buys 3 for
      // 180. The clamp relies on level_ never being above the highest.
      const int64_t levels = std::clamp<int64_t>(c["num"].toInt(), 0, highest - level_);
      if (!lord.pay({{PAID_GEMS, 60 * levels}})) return;
      level_ += levels;
      lord.tell(MSG_HILELAND_BUYLEVEL, state());
    });
    sell(3002, "$4.99", 1);
    sell(3003, "$19.99", 2);
  }
  void hearOf(const Deed& deed) override {
    if (deed.kind != Deed::finished) return;
    const Value& task = row("task_list", deed.what);  // its award is "0|30"
    // Other finished tasks bring nothing. An award of 30 counts 45 with the greater pass;
    // fractions are cut off.
    if (const int64_t type = task["type"].toInt(); type == TASK_OF_WEEK || type == TASK_OF_DAY)
      score(int64_t(double(contentsOf(task["awards"])[0].second) * addition()));
  }
  Amounts unclaimed() const override {
    Amounts all;
    for (const int64_t kind : {1, 2})
      for (const auto& [number, status] : track(kind))
        if (status == 1) addTo(all, rewardOf(kind, number));
    return all;
  }
  /// Its button bears no red point.
  bool hasGift() const override { return false; }
  /// The pass has paid for its box; the others lie there for whoever comes.
  void endDay() override {
    // The insertion comes last, so the box is marked just when it is sent, and one that he opened
    // himself isn't sent again.
    if (pass_ && lord.hasPlayedSince(today() * day) && opened_.insert(2).second) send(boxes[1]);
  }
  void newDay() override {
    opened_.clear();
    today_ = 0;
  }

 private:
  /// Whoever claims all tasks of a week at once still gets their points.
  static constexpr int64_t highest = 100, perLevel = 40, mostToday = 900;
  // Boxes are numbered from one elsewhere, so box n is entry n - 1.
  static inline const std::array<Amounts, 3> boxes{
      // each once a day
      {{{GEMS, 4}, {102, 2}}, {{302, 1}, {GEMS, 20}, {80, 10}}, {{GEMS, 2}, {FOOD, 3'000}}}};
  double addition() const { return pass_ == 2 ? 1.5 : 1; }

  // A lesser pass leaves the greater one on sale, while the greater one ends both offers. It also
  // lifts him ten levels, at most to the top: 95 becomes 100.
  void sell(int64_t offer, const char* price, int64_t kind) {
    const auto isLeft = [this, kind] { return pass_ < kind; };
    lord.offers[offer] = {.price = price, .isLeft = isLeft, .sold = [this, kind] {
                            pass_ = std::max(pass_, kind);
                            if (kind == 2) level_ = std::min(level_ + 10, highest);
                          }};
  }
  /// The rows of the track: a HOLELAND row and how far its reward is.
  Amounts track(int64_t kind) const {
    // Each pair is a row and its status: 2 claimed, 1 ready, 0 closed. Either pass opens the
    // second track, at the same levels as the first.
    Amounts list;
    for (const Value& row : rows("holeland").items()) {
      const int64_t number = row["id"].toInt();
      const bool isOpen = row["level"].toInt() <= level_ && (kind == 1 || pass_);
      list.emplace_back(number, claimed_.contains({kind, number}) ? 2 : isOpen ? 1 : 0);
    }
    return list;
  }
  static Amounts rewardOf(int64_t kind, int64_t number) {
    return contentsOf(row("holeland", number)[kind == 1 ? "reward1" : "reward2"]);
  }
  Value state() const {
    Value states = Value::list();
    // 1 means that the box can be opened; box 2 without a pass shows 0 like an opened one.
    for (int64_t box = 1; box <= 3; ++box) states.push(opened_.contains(box) || (box == 2 && !pass_) ? 0 : 1);
    return Value::table({{"level", level_},
                         {"score", score_},
                         {"buy", pass_},
                         {"clickAll", !unclaimed().empty()},
                         {"boxState", states},
                         {"normal", listOf(track(1))},
                         {"high", listOf(track(2))}});
  }
  Value all() const {
    return with(state(), {{"season", 1},
                          {"maxScore", perLevel},
                          {"dailyScroll", today_},
                          {"dailyMaxScroll", mostToday},
                          {"leftTime", left() / 1000},
                          {"addition", addition()}});
  }

  void claim(const Value& c) {
    Amounts gain;
    for (int64_t kind = 1; kind <= 2; ++kind)
      for (const auto& [number, status] : track(kind)) {
        // Either everything that is ready or the one row named by track and number.
        const bool isWanted = c["all"].toBool() || (c["type"].toInt() == kind && c["id"].toInt() == number);
        if (!isWanted || status != 1) continue;
        // The loop runs over a list that track has built, so marking rows as claimed doesn't
        // disturb it.
        claimed_.insert({kind, number});
        addTo(gain, rewardOf(kind, number));
      }
    if (gain.empty()) return lord.refuse("NOT_GET_REWARD_CONDITION");
    award(lord, gain);
    lord.tell(MsgType::MSG_HILELAND_GETGIFT, state());
  }
  void openBox(int64_t box) {
    // The insertion stands last, so a refused request doesn't mark a box.
    if (box < 1 || box > 3 || (box == 2 && !pass_) || !opened_.insert(box).second)
      return lord.refuse("NOT_GET_REWARD_CONDITION");
    award(lord, boxes[size_t(box - 1)]);
    lord.tell(MsgType::MSG_HOLELAND_BOX, state());
  }
  void score(int64_t points) {
    // What goes beyond the day's limit is lost: at 880, 30 points count as 20. With 35 on the
    // level these make 55, which is one level and 15 left over.
    points = std::min(points, mostToday - today_);
    today_ += points;
    score_ += points;
    // The level has to be raised before the remainder is taken, or the full levels in the score
    // would be gone.
    level_ = std::min(level_ + score_ / perLevel, highest);
    score_ %= perLevel;
    lord.tell(MsgType::MSG_HOLELAND_SCORE, {{"level", level_}, {"curScore", score_}, {"dailyScore", today_}});
  }

  void keep(Memory& memory) override {
    memory("level", level_)("score", score_)("today", today_)("pass", pass_)("claimed", claimed_)("opened",
                                                                                                  opened_);
  }
  int64_t level_ = 1, score_ = 0, today_ = 0, pass_ = 0;
  // Track and row together, as both tracks use the same row numbers.
  std::set<std::pair<int64_t, int64_t>> claimed_;
  std::set<int64_t> opened_;
};

const Running<HolyLand> holyLand{{.id = ACTIVITY_ID_HOLY_LAND, .group = ownButton, .days = 28}};

}  // namespace
