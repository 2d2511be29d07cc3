// A march before it sets out: who goes, how many may, how long it takes, what it costs and how it may end.
#pragma once

#include <memory>
#include <optional>

#include "rules/ArmyChoice.h"
#include "rules/march/MarchOrder.h"
#include "rules/march/marchKinds.h"

struct mapCellData;

/// What an army is worth that messages or tables list as [soldier, count].
double strengthOf(const Value& army);

class MarchPlan {
 public:
  explicit MarchPlan(MarchOrder order);

  const MarchOrder order;
  const MarchKind& kind = marchKind(order.status);
  std::optional<int64_t> room = order.room;  // less as soon as others have joined the rally
  ArmyChoice army;
  int64_t fillMode = FILL_COSTLY;
  int64_t percent = 100;          // of the capacity that is filled
  int64_t digs = 1;               // finds that an archaeologist stays for
  int64_t shipType = 0, pet = 0;  // what goes along; 0: none

  std::shared_ptr<const mapCellData> target() const;
  double distance() const;  // tiles
  /// How much stronger defenders are for being so far away.
  double defenceByDistance() const;

  // ---- who goes
  /// Most that may go, in all and with the chosen part of it.
  int64_t capacity() const;
  int64_t limit() const;
  /// Chooses anew: as the player likes it, or as many as it takes to carry what they go for.
  void fill();
  bool hasGoal() const;
  /// An army as the player has saved it, without its ship. Returns the kinds of which too few are at
  /// home.
  std::vector<int64_t> fillFromTeam(int64_t teamId);

  /// What the chosen ship's technology gives: "Speed", "BingliAdd" or "Carry".
  double shipBonus(std::string_view property) const;

  // ---- what comes of it
  int64_t load() const;
  double seconds() const;
  int64_t stamina() const;  // that it costs
  bool hasStamina() const;

  // ---- archaeology
  static constexpr int64_t digCounts[] = {1, 20, 50, 100, 200};
  /// What an army has to carry for one.
  static int64_t loadOfDig();
  /// What all who are there could carry, and for how many finds that and the lord's stamina would do.
  int64_t mostLoad() const;
  int64_t mostDigs() const;
  /// Seconds that the work itself takes; nothing if nobody knows.
  std::optional<double> digTime() const;

  /// How the army compares with what awaits it.
  enum Forecast { hidden, unknown, bad, fair, good };
  Forecast forecast() const;

  /// What stands between the order and the march, in this order. Some are questions, others must be mended
  /// first.
  enum Step {
    nobody,       // is chosen
    outnumbered,  // by the defenders
    battle,       // will cost soldiers
    heroLost,     // the level, for good
    heroReverts,  // the level's loss, free of charge
    heroRevertsForGems,
    tired,      // the lord
    lightLoad,  // carries too little for what is found
    lateForRally,
    ready,
  };
  /// The first one that applies, from the given one on.
  Step next(Step from = nobody) const;
  /// Sends it, whatever `next` says.
  void send() const;

 private:
  double carryFactor() const;
  int64_t goal() const;  // the load that they go for; 0: none
};
