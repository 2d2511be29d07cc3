// Points that lords collect in the contests of a world, and what the first places win.
#pragma once

#include "practice/Activity.h"
#include "tables/rankings.h"

/// The best first, with their points.
using Ranking = std::vector<std::pair<Lord*, int64_t>>;
Ranking sorted(Ranking all);
/// From 1 on; 0: none.
int64_t placeOf(const Lord& lord, const Ranking& ranking);

/// What the lords of each alliance have together, by its uid.
std::map<int64_t, int64_t> byAlliance(const Ranking& lords);
/// All lords who have some of it.
Ranking rankedBy(const World& world, const std::function<int64_t(Lord&)>& amount);

class Scores {
 public:
  explicit Scores(World&) {}

  void add(int64_t ranking, int64_t begin, Lord& lord, int64_t points) {
    all_[ranking][begin][&lord] += points;
  }
  /// `ranking`: a list that WORLD_RANK_LIST asks for. `begin`: of the contest, in server time.
  Ranking ranked(int64_t ranking, int64_t begin) const;
  /// From now on it is the latest, though nobody has points yet.
  void open(int64_t ranking, int64_t begin) { all_[ranking][begin]; }
  /// Of the contest that runs, or of so many before it.
  Ranking latest(int64_t ranking, size_t before = 0) const;
  void keep(Memory& memory) { memory("all", all_); }

  /// Whoever has bought or spent fewer gems has no place.
  static constexpr int64_t leastGems = 50;

 private:
  std::map<int64_t, std::map<int64_t, std::map<Lord*, int64_t, ByAge>>> all_;
};

/// Who has dug most in a category of the mines.
constexpr int64_t minersOf(int64_t category) { return RankType::DIGORE_MERITS + 10'000 * category; }

/// Whose mines the lords of this world have attacked, by uid.
struct MineFoes {
  explicit MineFoes(World&) {}
  struct Foe {
    std::string name;
    int64_t attacks = 0, mines = 0;
    void keep(Memory& memory) { memory("name", name)("attacks", attacks)("mines", mines); }
  };
  std::map<int64_t, Foe> attacked;
  void keep(Memory& memory) { memory("attacked", attacked); }
};

/// A lord's points in such a ranking: so many for each of what he does.
class Score {
 public:
  Score(Lord& lord, int64_t ranking, int64_t begin, const Value& condition, int64_t each = 1)
      : lord_(lord), ranking_(ranking), begin_(begin), each_(each), count_(lord, condition) {
    scores_.open(ranking, begin);
  }
  int64_t points() const { return count_.value() * each_; }
  int64_t place() const { return placeOf(lord_, scores_.ranked(ranking_, begin_)); }
  /// How many points that has brought.
  int64_t hearOf(const Deed& deed);
  /// It is over: his place may win a prize.
  void finish(const std::string& contest) const;
  void keep(Memory& memory) { memory("count", count_)("told", told_); }

 private:
  Lord& lord_;
  int64_t ranking_, begin_, each_, told_ = 0;
  Count count_;
  Scores& scores_ = lord_.world.part<Scores>();
};

/// What places win, in all contests alike.
struct PrizeBand {
  int64_t first, last;
  Amounts prize;
};
const std::vector<PrizeBand>& prizeBands();
/// By mail; what for is the id of a text (res/text/en/mail.txt). `forAll`: the last band is for all who are
/// left.
void sendPrize(Lord& lord, int64_t place, const std::string& contest, bool forAll = false);
void sendGift(Lord& lord, const std::string& title, const Amounts& goods,
              const std::string& text = "tid94603");
