// The throne in the middle of the world, and the court of whoever sits on it.
#pragma once

#include <array>

#include "practice/Marches.h"

class Kingdom {
 public:
  explicit Kingdom(World& world) : world_(world) {}

  // ---- the throne: alliances may fight for it while three of them hold forts
  static constexpr Tile throne{600, 600};
  enum State : int64_t { closed, contested, held, ruled };
  State state() const;
  /// Whether armies may come for it.
  bool isOpen() const { return state() == contested || state() == held; }
  /// Whose armies stand there; null: nobody's.
  Lord* holder() const;
  /// An army has taken it. Each minute turns some of the people to its alliance, until all want its leader
  /// for their king.
  void occupied(const Lord& winner);
  /// If the throne can be fought for from now on, all hear of it.
  void announce(State before) const;
  static constexpr int64_t allHearts = 100;
  std::map<int64_t, int64_t> hearts;  // by alliance

  /// Rows of THRONE_STRATEGY.
  enum Strategy : int64_t { drums = 1, oil, feast, peace };
  /// When that alliance has done it.
  std::map<int64_t, std::map<int64_t, int64_t>> launched;
  bool isInForce(Strategy strategy, int64_t alliance) const;
  /// The latest last, as WORLD_THRONE_INIT has it.
  Value log = Value::list();
  Value told() const;

  // ---- the court
  enum Office : int64_t { KING = 1 };
  std::map<int64_t, Lord*> officers = {};  // by office
  Lord* king() const { return officers.contains(KING) ? officers.at(KING) : nullptr; }
  int64_t officeOf(const Lord& lord) const;  // 0: none
  int64_t reignEnds = 0;
  std::string motto = {};
  bool isMottoFree = true;
  std::array<int64_t, 4> stock{600'000, 500'000, 200'000, 100'000};  // what earlier kings have left
  int64_t crystals = 0;
  Value history = Value::list();
  std::map<int64_t, int64_t> published = {};  // when which policy was
  void keep(Memory& memory);

 private:
  void crown(int64_t alliance);
  void fillTreasury(const std::string& giver);
  void endReign();
  void changed();
  void count();

  World& world_;
  bool counts_ = false;
};
