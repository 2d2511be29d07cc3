// The opponents. They use lines as the player does, and no skills.
#pragma once

namespace LineGame {

class BuildingCtrl;
class GameMgr;

class AIMgr {
 public:
  AIMgr(GameMgr& game, double difficulty);

  /// From time to time each of their buildings has a turn.
  void update(double seconds);
  /// A turn: drops lines that are of no more use, and draws one at most.
  void think(BuildingCtrl& building) const;

 private:
  double thinkInterval() const;

  GameMgr& game_;
  const double difficulty_;
  double untilTurn_;
};

}  // namespace LineGame
