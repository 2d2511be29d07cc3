// The tournaments of the arena, one after the other as long as somebody looks at them: who meets whom, when,
// and who wins. The lords of this world take part in the same one as those of other servers.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "practice/Battle.h"

class Tournament {
 public:
  explicit Tournament(World&);

  static constexpr int64_t divisions = 3, lines = 3;
  static constexpr int64_t rounds = 3, size = 32 << rounds;  // of the preselection, which leaves 32

  // ---- its timetable
  enum Stage : int64_t { SIGN_UP = 1, PRESELECTION, LAST_32, LAST_16, LAST_8, LAST_4, FINAL, OVER };
  enum Phase : int64_t { before, running, after };
  /// How far it has come; past ones went without the lords of this world.
  struct Progress {
    int64_t stage = SIGN_UP;
    Phase phase = running;
    bool isPast = false;
    bool isFought(int64_t ofStage) const { return ofStage < stage || (ofStage == stage && phase == after); }
  };
  Progress now;
  /// When a stage is fought; the sign-up, when it is open.
  int64_t startOf(int64_t stage, int64_t round = 1) const;
  int64_t endOf(int64_t stage) const;
  int64_t length() const { return starts_.back() - starts_.front(); }
  int64_t left() const { return inSeconds(leftUntil(starts_[part_ + 1])); }
  int64_t roundsFought() const;
  /// Whoever comes when none runs finds the sign-up open.
  void visit(Lord& lord);

  // ---- the lords of this world
  struct WornRune {
    int64_t id = 0, index = 0;
    void keep(Memory& memory) { memory("id", id)("index", index); }
  };
  struct Line {
    int64_t ship = 0;
    Army army = {};
    Value heroes = Value::table();
    std::vector<WornRune> runes = {};
    Bonuses bonuses = {};  // of all three, as they were when the sign-up ended
    void keep(Memory& memory) {
      memory("ship", ship)("army", army)("heros", heroes)("runes", runes)("bonuses", bonuses);
    }
  };
  using Bets = std::array<int64_t, 2>;  // on the attacker and the defender
  struct Entrant {
    int64_t group = 0;  // his division; 0: he only looks on
    std::map<int64_t, Line> lines = {};
    Army best = {};  // that he could have sent when he chose his lines
    /// As strong as those with nearly all that his lines have besides soldiers.
    Army equals() const;
    static constexpr int64_t mostBets = 5;
    int64_t betsLeft = mostBets;
    std::map<int64_t, Bets> bets = {};  // by match
    /// A part of it is over.
    std::function<void(const Progress& part)> ended = [](const Progress&) {};
  };
  std::map<const Lord*, Entrant, ByAge> entrants;
  void leave(const Lord& lord);
  /// The tournament goes on from where it was; its leader's memory has it.
  void keepFor(Lord& leader, Memory& memory);

  // ---- who meets whom
  struct Player {
    int64_t id;
    std::string name;
    std::array<Army, lines> armies;
    const Lord* lord = nullptr;  // of this world
    std::array<Bonuses, lines> bonuses = {};
    int64_t power() const;
  };
  struct Match {
    int64_t id, stage;
    Player attacker, defender;
    Battle fight(size_t line) const;
    /// Lines, by the attacker.
    int64_t won() const;
    const Player& winner() const { return won() > 1 ? attacker : defender; }
    bool isOf(const Lord& lord) const { return attacker.lord == &lord || defender.lord == &lord; }
  };
  Player player(const Lord& lord) const;
  /// The best that a lord of this world could have sent into that division; `another`: who may still come.
  /// Players of other servers are up to as strong.
  Army bestOf(int64_t group, Army another = {}) const;
  Match preselection(const Lord& lord, int64_t round) const;
  /// One that is lost is the last.
  int64_t winsIn(int64_t rounds, const Lord& lord) const;
  bool isOut(const Lord& lord) const;
  /// `withLords`: of this tournament; the one before went without them.
  std::vector<Match> matches(int64_t group, int64_t stage, bool withLords) const;
  /// Which stage and place a match's number says.
  Match match(int64_t id) const;
  bool isFought(const Match& match) const { return match.id >= ofPast || now.isFought(match.stage); }
  Bets betsOn(const Match& match) const;

 private:
  static constexpr int64_t ofPast = 10'000;  // added to the numbers of matches of the tournament before

  /// One of 32 from other servers.
  Player stranger(int64_t group, int64_t number, bool withLords, const Army& best) const;
  void open();
  void enter(size_t part);
  void advance();
  std::vector<Player> players(int64_t group, int64_t stage, bool withLords) const;

  Lord* leader_ = nullptr;  // who has opened it, and whose clock it follows; null: none runs
  size_t part_ = 0;
  std::vector<int64_t> starts_;  // of its parts, and the end
  bool isSeen_ = false;
  int64_t number_ = 0;
};
