// Healing the wounded: which pools there are, and what it takes.
#pragma once

#include <optional>

#include "model/economy.h"
#include "model/state/soldiers.h"
#include "rules/ArmyChoice.h"

/// Wounded on the player's own server, on the cross server and in its flag battle. The servers know them by
/// these numbers.
enum TreatPool { TREAT_POOL_SERVER, TREAT_POOL_NETSERVER, TREAT_POOL_NETSERVER_FLAG };

const ById<woundedSoldierData>& woundedOf(int pool);
/// What the hospital on that plot heals of them; null if nothing.
std::shared_ptr<const treatJobData> treatmentOf(int pool, int64_t plot);

/// The pool that comes first: somebody is being healed, or else waits for it. Nothing: nobody is wounded.
std::optional<int> poolToTreat();

/// Chooses as many as the player can pay for; those of the lowest id come first, and stand last in the list.
void preselectByResources(ArmyChoice& wounded, int pool);
/// What healing the chosen ones takes. The lord's discount goes for his own server alone.
PriceRequest treatPrice(const ArmyChoice& wounded, int pool);
